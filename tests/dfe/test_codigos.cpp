#include "dfe/conversao.h"
#include "dfe/eventos.h"
#include "dfe/excecao.h"

#include <gtest/gtest.h>

TEST(Codigos, AnUnknownCodeIsTheFirstMember)
{
    bool ok;
    EXPECT_EQ(CodigoParaTpAmb(ok, u"2"), TdfeTipoAmbiente::taHomologacao);
    EXPECT_TRUE(ok);
    for (const char16_t *codigo : {u"3", u"", u" 1"}) {
        EXPECT_EQ(CodigoParaTpAmb(ok, codigo), TdfeTipoAmbiente::taProducao);
        EXPECT_FALSE(ok);
    }
    EXPECT_EQ(CodigoParaTpModal(ok, u"1"), TcteModal::mdRodoviario);
    EXPECT_FALSE(ok) << "no comparison as numbers";
    EXPECT_EQ(CodigoParaTIndicador(ok, u""), TIndicador::tiSim);
    EXPECT_EQ(TpEmisParaCodigo(TdfeTipoEmissao::teSVCSP), "8");
    EXPECT_EQ(CodigoUFParaSigla(35), "SP");
    EXPECT_EQ(CodigoUFParaSigla(99), "");
}

TEST(Codigos, NamesTheKindOfADistributedDocument)
{
    EXPECT_EQ(CodigoParaSchemaDFe("resNFe_v1.01.xsd"), TSchemaDFe::schresNFe);
    EXPECT_EQ(CodigoParaSchemaDFe("RESNFE_v1.01.xsd"), TSchemaDFe::schresNFe);
    EXPECT_EQ(CodigoParaSchemaDFe("procEventoCTe_v3.00.xsd"), TSchemaDFe::schprocEventoCTe);
    EXPECT_THROW(CodigoParaSchemaDFe("SCHresNFe"), EBrDFeException);
    try {
        CodigoParaSchemaDFe("abc");
        FAIL();
    } catch (const EBrDFeException &erro) {
        EXPECT_EQ(erro.message(), "\"schabc\" não é um valor TSchemaDFe válido.");
    }
}

TEST(Codigos, EventsReadThroughTheirFamily)
{
    EXPECT_EQ(TpEventoParaCodigo(TdfeTpEvento::teCancelamento), "110111");
    EXPECT_EQ(TpEventoParaCodigo(TdfeTpEvento::teNaoMapeado), "-99999");
    EXPECT_EQ(TpEventoParaCodigo(TdfeTpEvento::teAlteracaoPagtoServMDFe), "110118");
    EXPECT_EQ(TpEventoParaDescricao(TdfeTpEvento::teCancSubst), "CancelamentoPorSubstituicao");
    EXPECT_EQ(TpEventoParaDescricao(TdfeTpEvento::teComprEntrega), "");

    RegistrarConversorEvento([](bool &ok, QStringView s) { ok = s == u"110112"; return TdfeTpEvento::teCancSubst; }, "Teste");
    RegistrarConversorEvento([](bool &ok, QStringView) { ok = false; return TdfeTpEvento::teEPEC; }, "TESTE");
    bool ok;
    EXPECT_EQ(CodigoParaTpEventoDFe(ok, u"110112", "teste"), TdfeTpEvento::teCancSubst) << "the first one stays";
    EXPECT_TRUE(ok);
    EXPECT_EQ(CodigoParaTpEventoDFe(ok, u"110112", "outra"), TdfeTpEvento::teNaoMapeado);
    EXPECT_FALSE(ok);
}
