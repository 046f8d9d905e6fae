#include "dfe/conversao.h"
#include "dfe/eventos.h"
#include "dfe/excecao.h"
#include "dfe/impostos.h"
#include "dfe/pagamentos.h"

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

    RegistrarConversorEvento(
        [](bool &ok, QStringView s) {
            ok = s == u"110112";
            return TdfeTpEvento::teCancSubst;
        },
        "Teste");
    RegistrarConversorEvento(
        [](bool &ok, QStringView) {
            ok = false;
            return TdfeTpEvento::teEPEC;
        },
        "TESTE");
    bool ok;
    EXPECT_EQ(CodigoParaTpEventoDFe(ok, u"110112", "teste"), TdfeTpEvento::teCancSubst) << "the first one stays";
    EXPECT_TRUE(ok);
    EXPECT_EQ(CodigoParaTpEventoDFe(ok, u"110112", "outra"), TdfeTpEvento::teNaoMapeado);
    EXPECT_FALSE(ok);
}

TEST(Codigos, TaxationReadsBackByItsOwnCodes)
{
    bool ok;
    EXPECT_EQ(CSTICMSParaCodigo(TdfeCSTIcms::cstPart90), "90");
    EXPECT_EQ(CSTICMSParaCodigo(TdfeCSTIcms::cstICMSOutraUF), "90");
    EXPECT_EQ(CodigoParaCSTICMS(u"90"), TdfeCSTIcms::cst90);
    EXPECT_EQ(CodigoParaCSTICMS(u"90PART"), TdfeCSTIcms::cstPart90);
    EXPECT_EQ(CodigoParaCSTICMS(u"91"), TdfeCSTIcms::cstICMSOutraUF);
    EXPECT_EQ(CodigoParaCSTICMS(ok, u"99"), TdfeCSTIcms::cstVazio);
    EXPECT_FALSE(ok);
    EXPECT_EQ(CSTICMSParaDescricao(TdfeCSTIcms::cstVazio), "VAZIO");
    EXPECT_EQ(CSOSNParaGrupoICMSSN(TdfeCSOSNIcms::csosn400), "102");
    EXPECT_EQ(CSOSNParaIdTag(TdfeCSOSNIcms::csosn203), "10f");

    EXPECT_EQ(CRTParaCodigo(TdfeCRT::crtRegimeNormal), "3") << "the last pair counts";
    EXPECT_EQ(CodigoParaCRT(ok, u""), TdfeCRT::crtRegimeNormal);
    EXPECT_TRUE(ok);
    EXPECT_EQ(ModBCSTParaCodigo(TdfeDeterminacaoBaseIcmsST(255)), "");
    EXPECT_EQ(int(CodigoParaModBCST(u"")), 255);
}

TEST(Codigos, PaymentsHaveNames)
{
    EXPECT_EQ(FormaPagamentoParaDescricao(TdfeFormaPagamento::fpOutro, "Fiado"), "Fiado");
    EXPECT_EQ(FormaPagamentoParaDescricao(TdfeFormaPagamento::fpOutro), "Outro");
    EXPECT_EQ(FormaPagamentoParaDescricao(TdfeFormaPagamento::fpDinheiro, "Fiado"), "Dinheiro");
    EXPECT_EQ(BandeiraCartaoParaDescricao(TdfeBandeiraCartao::naoInformada), "");
}
