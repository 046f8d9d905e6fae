#include "base/paths.h"
#include "cte/documento.h"
#include "cte/evento.h"
#include "cte/mensagens.h"
#include "dfe/emissao/mensagens.h"
#include "esquemas.h"
#include "exemplos.h"

#include <QTemporaryDir>

using namespace cte;

namespace {

const QString protocolo =
    "<protCTe versao=\"3.00\"><infProt Id=\"CTe135\"><tpAmb>1</tpAmb><verAplic>SP</verAplic><chCTe>" + chaveDeTeste(123)
    + "</chCTe><dhRecbto>2023-02-09T10:16:00-03:00</dhRecbto><nProt>135230000000001</nProt>"
      "<digVal>AAECAwQFBgcICQoLDA0ODxAREhM=</digVal><cStat>100</cStat><xMotivo>Autorizado</xMotivo></infProt>"
      "<infFisco><cMsg>200</cMsg><xMsg>AVISO</xMsg></infFisco></protCTe>";

QString escrito(const char *nome)
{
    TCTe cte = exemplo(nome);
    TCTeW escritor(cte);
    escritor.GerarXml();
    return escritor.Gerador.ArquivoFormatoXML;
}

QString gravado(const QTemporaryDir &pasta, const QString &nome, const QString &texto)
{
    QFile arquivo(pasta.filePath(nome));
    arquivo.open(QIODevice::WriteOnly);
    arquivo.write(texto.toUtf8());
    return arquivo.fileName();
}

} // namespace

// ---- The document with its protocol --------------------------------------------------------------------------------

TEST(Processado, HoldsTheDocumentOnceAndItsLatestProtocol)
{
    const std::pair<const char *, const char *> casos[] = {
        {"rodoviario", "procCTe"}, {"pessoas", "procCTeOS"}, {"guia", "procGTVe"}};
    for (const auto &[nome, esquema] : casos) {
        TProcCTe proc;
        proc.Versao = "3.00";
        proc.XML_DFe = "<?xml version=\"1.0\"?>" + escrito(nome);
        proc.XML_prot = "<protCTe>antigo</protCTe>";
        ASSERT_TRUE(proc.GerarXML());
        proc.XML_DFe = proc.Gerador.ArquivoFormatoXML;
        proc.XML_prot = protocolo;
        ASSERT_TRUE(proc.GerarXML());
        const QString xml = proc.Gerador.ArquivoFormatoXML;
        EXPECT_EQ(xml.count("<?xml"), 1);
        EXPECT_EQ(xml.count("<protCTe"), 1);
        EXPECT_TRUE(xml.contains(protocolo));
        if (QFileInfo(pastaDosEsquemas()).isDir()) EXPECT_TRUE(valeNoEsquema(xml, esquema));
    }
    TProcCTe incompleto;
    incompleto.XML_DFe = escrito("rodoviario");
    EXPECT_FALSE(incompleto.GerarXML());
}

TEST(Processado, FindsTheProtocolInASavedAnswer)
{
    QTemporaryDir pasta;
    Paths::setProgramFolder(pasta.path());
    const QString documento = gravado(pasta, "cte.xml", escrito("rodoviario"));
    const QString outro = QString(protocolo).replace(chaveDeTeste(123), chaveDeTeste(1));
    const auto com = [&](QString TProcCTe::*resposta, const QString &texto) {
        TProcCTe proc;
        proc.Versao = "3.00";
        proc.PathDFe = documento;
        proc.nProt = "135230000000009";
        if (resposta) proc.*resposta = gravado(pasta, "resposta.xml", texto);
        const bool certo = proc.GerarXML();
        return std::pair(certo ? proc.XML_prot : proc.Gerador.ListaDeAlertas.join(u'\n'), certo);
    };
    EXPECT_EQ(com(&TProcCTe::PathRetConsReciDFe, "<ret>" + outro + outro + protocolo + "</ret>"),
              std::pair(protocolo, true));
    EXPECT_EQ(com(&TProcCTe::PathRetConsReciDFe, "<ret>" + outro + outro + "</ret>").first.count("Número do protocolo"),
              2);
    EXPECT_EQ(com(&TProcCTe::PathRetConsSitDFe, "<ret><cStat>101</cStat>" + protocolo + "</ret>"),
              std::pair(protocolo, true));
    EXPECT_TRUE(com(nullptr, "").first.contains("<nProt>135230000000009</nProt>"));
    EXPECT_FALSE(com(&TProcCTe::PathRetConsSitDFe, "<ret><cStat>217</cStat></ret>").second);
}

// ---- Answers -------------------------------------------------------------------------------------------------------

TEST(Resposta, OfABatchGivesItsReceipt)
{
    TretEnvDFe ret;
    ret.Leitor.Arquivo =
        "<retEnviCte versao=\"3.00\"><tpAmb>2</tpAmb><cUF>35</cUF><verAplic>SP</verAplic><cStat>103</cStat>"
        "<xMotivo>Lote recebido</xMotivo><infRec><nRec>351000000000001</nRec>"
        "<dhRecbto>2023-02-09T10:16:00-03:00</dhRecbto><tMed>1</tMed></infRec></retEnviCte>";
    ASSERT_TRUE(ret.LerXml("retEnviCte"));
    EXPECT_EQ(std::tuple(ret.cStat, ret.cUF, ret.infRec.nRec, ret.infRec.tMed, ret.infRec.dhRecbto.time(), ret.tpAmb),
              std::tuple(103, 35, QString("351000000000001"), 1, QTime(10, 16), TdfeTipoAmbiente::taHomologacao));
    ret.Leitor.Arquivo = "<html>Service Unavailable</html>";
    EXPECT_FALSE(ret.LerXml("retEnviCte"));
}

TEST(Resposta, OfASituationGivesProtocolCancellationAndEvents)
{
    const QString evento =
        "<procEventoCTe><eventoCTe><infEvento Id=\"ID1\"><tpEvento>%1</tpEvento><detEvento versaoEvento=\"3.00\">"
        "<ev><descEvento>D</descEvento><nProt>7</nProt></ev></detEvento></infEvento></eventoCTe>"
        "<retEventoCTe "
        "versao=\"3.00\"><infEvento><cStat>135</cStat><nProt>8</nProt></infEvento></retEventoCTe></procEventoCTe>";
    TRetConsSitDFe ret(familia());
    ret.Leitor.Arquivo = "<retConsSitCTe versao=\"3.00\"><cStat>101</cStat><cUF>35</cUF>" + protocolo
                         + "<retCancCTe><infCanc Id=\"I\"><cStat>101</cStat><chCTe>" + chaveDeTeste(9)
                         + "</chCTe></infCanc></retCancCTe>" + evento.arg("110111") + evento.arg("240130")
                         + "</retConsSitCTe>";
    for (int vez = 0; vez < 2; ++vez) ASSERT_TRUE(ret.LerXml());
    EXPECT_EQ(ret.XMLprotDFe, protocolo);
    EXPECT_EQ(std::pair(ret.protDFe.nProt, ret.protDFe.xMsg), std::pair(QString("135230000000001"), QString("AVISO")));
    EXPECT_EQ(ret.chDFe, chaveDeTeste(9));
    ASSERT_EQ(ret.procEventoDFe.size(), 2u);
    EXPECT_EQ(ret.procEventoDFe[0].Pedido.tpEvento, TdfeTpEvento::teCancelamento);
    TEventoCTe lido;
    lido.LerXMLFromString(ret.procEventoDFe[1].XML);
    EXPECT_EQ(lido.Evento.at(0).InfEvento.detEvento.nProt, "7") << "an event of a kind that we never send";
    EXPECT_EQ(ret.procEventoDFe[1].retEvento.at(0).nProt, "8");

    ret.Leitor.Arquivo = "<retConsSitCTe><cStat>217</cStat>" + protocolo + "</retConsSitCTe>";
    ASSERT_TRUE(ret.LerXml());
    EXPECT_EQ(ret.protDFe, TProtCTe());
    EXPECT_TRUE(ret.procEventoDFe.empty());
}

TEST(Evento, TakesOneEmptyResultFromAnAnswerWithoutAny)
{
    TRetEventoCTe ret;
    ret.Leitor.Arquivo = "<retEventoCTe versao=\"3.00\"></retEventoCTe>";
    EXPECT_TRUE(ret.LerXml());
    EXPECT_EQ(ret.retEvento.size(), 1u);
    ret = {};
    ret.Leitor.Arquivo = "<html/>";
    EXPECT_FALSE(ret.LerXml());
    EXPECT_TRUE(ret.retEvento.empty());
}

// ---- Requests ------------------------------------------------------------------------------------------------------

TEST(Pedido, OfVoidingNamesItsRange)
{
    TinutCTe inut;
    inut.cUF = 35;
    inut.ano = 2023;
    inut.CNPJ = "11.222.333/0001-81";
    inut.modelo = 57;
    inut.serie = 1;
    inut.nCTIni = 10;
    inut.nCTFin = 20;
    inut.xJust = "NUMEROS PULADOS";
    inut.Versao = "3.00";
    inut.signature = exemplo("rodoviario").signature;
    inut.signature.URI = "#ID";
    EXPECT_TRUE(inut.GerarXML());
    EXPECT_EQ(inut.IDInutilizacao, "ID351122233300018157001000000010000000020");
    const QString xml = inut.Gerador.ArquivoFormatoXML;
    inut.nCTFin = 9;
    EXPECT_FALSE(inut.GerarXML());
    EXPECT_TRUE(inut.Gerador.ListaDeAlertas.join(u'\n').contains("O número final não pode ser menor que o inicial"));

    inut.RetInutCTe.Leitor.Arquivo = "<retInutCTe versao=\"3.00\"><infInut><cStat>102</cStat><ano>23</ano><mod>57</mod>"
                                     "<nCTIni>10</nCTIni><nCTFin>20</nCTFin><nProt>135</nProt></infInut></retInutCTe>";
    ASSERT_TRUE(inut.RetInutCTe.LerXml());
    EXPECT_EQ(std::tuple(inut.RetInutCTe.nCTFin, inut.RetInutCTe.nProt), std::tuple(20, QString("135")));

    EXIGE_ESQUEMAS();
    EXPECT_TRUE(valeNoEsquema(xml, "inutCTe"));
}

TEST(Pedido, OfASituationNamesTheKey)
{
    TConsSitDFe consulta(familia());
    consulta.Versao = "3.00";
    consulta.chDFe = chaveDeTeste(1);
    EXPECT_TRUE(consulta.GerarXML());
    const QString xml = consulta.Gerador.ArquivoFormatoXML;
    consulta.chDFe.back() = consulta.chDFe.back() == u'0' ? u'1' : u'0';
    EXPECT_FALSE(consulta.GerarXML());
    EXPECT_TRUE(consulta.Gerador.ArquivoFormatoXML.contains(consulta.chDFe));

    EXIGE_ESQUEMAS();
    EXPECT_TRUE(valeNoEsquema(xml, "consSitCTe"));
}

// ---- Names by which services go ------------------------------------------------------------------------------------

TEST(Conversao, LeadsFromAServiceToItsSchema)
{
    const std::pair<const char *, const char *> casos[] = {{"ctestatusservico", "consStatServCTe"},
                                                           {"CTeConsultaProtocolo", "consSitCTe"},
                                                           {"RecepcaoEventoAN", "EventoCTe"},
                                                           {"CTeRecepcaoSinc", "CTe"},
                                                           {"CTeRecepcaoGTVe", "GTVe"}};
    bool ok;
    for (const auto &[servico, esquema] : casos) {
        const TLayOutCTe layout = ServicoParaTLayOutCTe(ok, QString(servico));
        EXPECT_TRUE(ok);
        EXPECT_EQ(TSchemaCTeParaCodigo(TLayOutCTeParaTSchemaCTe(layout)), esquema);
    }
    EXPECT_EQ(ServicoParaTLayOutCTe(ok, u"CTeConsulta"), TLayOutCTe::LayCTeRecepcao);
    EXPECT_FALSE(ok);
    EXPECT_EQ(TSchemaCTeParaCodigo(TSchemaCTe::schevCancCECTe), "evCancCECTe");
    EXPECT_EQ(CodigoParaTpEventoCTe(ok, u"110112"), TdfeTpEvento::teNaoMapeado);
    EXPECT_EQ(TpInfManuParaCodigoV200(TpInfManu::imPI967), "");
}
