#include "nfe/componente.h"

#include "../dfe/oficiais.h"
#include "../dfe/pasta.h"
#include "distribuidor.h"

#include <gmock/gmock.h>

using namespace nfe;

namespace {

auto recusa(const char *texto) { return testing::ThrowsMessage<EBrDFeException>(testing::HasSubstr(texto)); }

class Notas : public testing::Test
{
protected:
    Notas()
    {
        NFe.Configuracoes.Arquivos.setPathSalvar("NFe\\IMPORTADAS\\");
        NFe.Configuracoes.WebServices.Ambiente = TdfeTipoAmbiente::taProducao;
        receita.atender(NFe);
    }
    static bool guardado(const QString &nome) { return QFile::exists(Paths::real("NFe\\IMPORTADAS\\" + nome)); }

    const QString cnpj = "11222333000181";
    PastaDoPrograma pasta;
    DistribuidorDeNFe receita;
    TBrNFe NFe;
    const TDistribuicaoDFe &servico = NFe.WebServices.DistribuicaoDFe;
};

} // namespace

TEST_F(Notas, AreLoadedWholeOrNotAtAll)
{
    NotaDeTeste uma, outra;
    outra.numero = 5000;
    outra.cStat = 0;
    const QString comPrefixo = uma.xml().replace(QRegularExpression("<(/?)(\\w)"), "<\\1n:\\2");
    ASSERT_TRUE(NFe.NotasFiscais.LoadFromString("<!-- <NFe></NFe> -->" + outra.xml() + "\r\n" + comPrefixo));
    ASSERT_EQ(NFe.NotasFiscais.Count(), 2u);
    EXPECT_EQ(NFe.NotasFiscais[0].NFe.procNFe.nProt, "");
    EXPECT_EQ(NFe.NotasFiscais[1].NFe.procNFe.nProt, NotaDeTeste::nProt);

    const std::pair<QString, const char *> casos[] = {{uma.resumo(), "não é o de uma NF-e"},
                                                      {uma.xml().left(3000), "XML incompleto"},
                                                      {uma.xml().chopped(100), "XML incompleto"},
                                                      {uma.xml().left(3000) + outra.xml(), "XML incompleto"},
                                                      {uma.xml() + outra.xml().remove("<nNF>5000</nNF>"), "nNF"}};
    for (const auto &[xml, erro] : casos) {
        EXPECT_THAT([&] { NFe.NotasFiscais.LoadFromString(xml); }, recusa(erro));
        EXPECT_THAT([&] { NFe.NotasFiscais.LoadFromFile(pasta.gravar("nota.xml", xml.toUtf8())); }, recusa(erro));
        EXPECT_EQ(NFe.NotasFiscais.Count(), 2u);
    }
}

TEST_F(Notas, OneIsFetchedByItsKeyIntoTheFolder)
{
    NotaDeTeste nota, outra;
    outra.numero = 5000;
    receita.publicar(outra);
    receita.publicar(nota);
    EXPECT_THAT([&] { NFe.DistribuicaoDFePorChaveNFe(35, cnpj, ""); }, recusa("Chave da NF-e inválida"));
    ASSERT_TRUE(NFe.DistribuicaoDFePorChaveNFe(35, cnpj, ChaveAcessoEmGrupos(nota.chave())));
    EXPECT_EQ(servico.URL(), "https://www1.nfe.fazenda.gov.br/NFeDistribuicaoDFe/NFeDistribuicaoDFe.asmx");
    EXPECT_THAT(servico.EnvelopeSoap().toStdString(),
                testing::ContainsRegex(
                    "Body><nfeDistDFeInteresse xmlns=\"[^\"]*/wsdl/NFeDistribuicaoDFe\"><nfeDadosMsg><dist"));
    EXPECT_FALSE(guardado(outra.chave() + "-nfe.xml"));
    NFe.NotasFiscais.LoadFromFile("NFe\\IMPORTADAS\\" + nota.chave() + "-nfe.XML");
    EXPECT_EQ(NFe.NotasFiscais[0].XMLOriginal(), nota.xml());

    EXIGE_ESQUEMAS();
    QString erro;
    const QString pedido = DocumentoComNamespace(servico.DadosMsg(), "distDFeInt", {});
    EXPECT_TRUE(DocumentoXml::validar(pedido, inSchemas("nfe/distDFeInt_v1.01.xsd"), erro)) << qPrintable(erro);
    EXPECT_TRUE(DocumentoXml::validar(servico.RetWS(), inSchemas("nfe/retDistDFeInt_v1.01.xsd"), erro))
        << qPrintable(erro);
}

TEST_F(Notas, ComeInNumberedOrderUntilThereAreNoMore)
{
    NotaDeTeste nota, resumida;
    resumida.numero = 5000;
    receita.publicar(nota);
    receita.publicarResumo(resumida);
    receita.publicarCancelamento(nota);
    receita.porResposta = 2;
    const TRetDistDFeInt &resposta = servico.retDistDFeInt;

    ASSERT_TRUE(NFe.DistribuicaoDFe(35, cnpj, "", "", ""));
    ASSERT_EQ(resposta.docZip.size(), 2u);
    EXPECT_EQ(resposta.docZip[0].resDFe.chDFe, nota.chave());
    EXPECT_EQ(resposta.docZip[0].resDFe.vNF, nota.vNF());
    EXPECT_EQ(resposta.docZip[1].resDFe.xNome, nota.emitente.xNome);
    EXPECT_TRUE(guardado(resumida.chave() + "-resNFe.xml"));

    ASSERT_TRUE(NFe.DistribuicaoDFePorUltNSU(35, cnpj, resposta.ultNSU));
    ASSERT_EQ(resposta.docZip.size(), 1u);
    EXPECT_EQ(resposta.docZip[0].resEvento.tpEvento, TdfeTpEvento::teCancelamento);
    EXPECT_EQ(resposta.docZip[0].resDFe.chDFe, "");

    EXPECT_TRUE(NFe.DistribuicaoDFePorUltNSU(35, cnpj, resposta.ultNSU));
    EXPECT_EQ(resposta.cStat, 137);
    receita.bloqueado = true;
    EXPECT_THAT([&] { NFe.DistribuicaoDFePorUltNSU(35, cnpj, "3"); }, recusa("Consumo Indevido"));
}

TEST_F(Notas, TheStatesRegisterGivesTheRegistration)
{
    receita.inscricoes["19131243000197"] = "0623079040081";
    TNFeConsultaCadastro &consulta = NFe.WebServices.ConsultaCadastro;
    consulta.UF = "MG";
    consulta.CNPJ = "19.131.243/0001-97";
    ASSERT_TRUE(consulta.Executar());
    EXPECT_EQ(consulta.RetConsCad.IE, "0623079040081");
    EXPECT_EQ(consulta.URL(), "https://nfe.fazenda.mg.gov.br/nfe2/services/CadConsultaCadastro4");
    EXPECT_TRUE(consulta.DadosMsg().contains("versao=\"2.00\""));

    consulta.UF = "AM";
    EXPECT_THAT([&] { consulta.Executar(); }, recusa("NfeConsultaCadastro"));
    EXPECT_EQ(consulta.RetConsCad.IE, "") << "that of the question before";
    consulta.UF = "SP";
    consulta.CNPJ = cnpj;
    EXPECT_THAT([&] { consulta.Executar(); }, recusa("nao cadastrado"));
}
