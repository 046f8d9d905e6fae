#include "cte/documento.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"
#include "esquemas.h"
#include "exemplos.h"

#include <QRegularExpression>

#include <functional>

using namespace cte;

namespace {

class Documento : public testing::TestWithParam<Exemplo>
{
};

INSTANTIATE_TEST_SUITE_P(Cada, Documento, testing::ValuesIn(exemplos()),
                         [](const auto &info) { return info.param.nome; });

TCTe lido(const QString &xml)
{
    TCTe cte;
    TCTeR leitor(cte);
    leitor.Leitor.Arquivo = xml;
    leitor.LerXml();
    return cte;
}

QString escrito(TCTe cte)
{
    TCTeW escritor(cte);
    escritor.GerarXml();
    return escritor.Gerador.ArquivoFormatoXML;
}

} // namespace

TEST_P(Documento, ValidatesAgainstTheOfficialSchemas)
{
    EXIGE_ESQUEMAS();
    TCTe cte = GetParam().documento;
    TCTeW escritor(cte);
    EXPECT_TRUE(escritor.GerarXml()) << qPrintable(escritor.Gerador.ListaDeAlertas.join(u'\n'));
    const QString xml = escritor.Gerador.ArquivoFormatoXML;
    EXPECT_TRUE(valeNoEsquema(xml, GetParam().esquema));
    if (!GetParam().modal) return;
    const QString modal = DocumentoComNamespace(xml, GetParam().modal, espacoDeNomes.toString());
    EXPECT_TRUE(valeNoEsquema(modal, GetParam().esquemaModal));
}

TEST_P(Documento, ReadsBackEqualAndWritesTheSameBytesAgain)
{
    TCTe cte = GetParam().documento;
    cte.procCTe = {TdfeTipoAmbiente::taProducao,
                   "SP-1",
                   chaveDeTeste(123, cte.ide.modelo),
                   QDateTime(QDate(2023, 2, 9), QTime(10, 16)),
                   "135230000000001",
                   "AAECAwQFBgcICQoLDA0ODxAREhM=",
                   100,
                   "Autorizado & válido",
                   "CTe135230000000001",
                   5,
                   "AVISO"};
    TCTeW escritor(cte);
    escritor.GerarXml();
    const QString xml = escritor.Gerador.ArquivoFormatoXML;
    const TCTe volta = lido(xml);
    EXPECT_TRUE(volta == cte);
    EXPECT_EQ(xml, escrito(volta));
}

TEST(DocumentoEscrito, FollowsTheRulesOfItsLayout)
{
    struct Caso
    {
        const char *exemplo;
        std::function<void(TCTe &)> muda;
        QStringList tem, naoTem;
        QString alerta;
    };
    ConfFusoHorario().setModoDeteccao(TTimeZoneModoDeteccao::tzDFe); // not the machine's
    const auto dezMais = [](auto &itens) { itens.assign(11, itens.front()); };
    const Caso casos[] = {
        // A party abroad has no number, and its town is the same for all.
        {"rodoviario",
         [](TCTe &c) { c.dest.enderDest.cPais = 249; },
         {"<dest><CNPJ>00000000000000</CNPJ>", "<cMun>9999999</cMun><xMun>EXTERIOR</xMun>",
          "<UF>EX</UF><cPais>0249</cPais>"},
         {},
         ""},
        {"rodoviario", [](TCTe &c) { c.rem.enderReme.cPais = 0; }, {"<cPais>1058</cPais>"}, {"<cPais>0000"}, ""},
        {"rodoviario",
         [](TCTe &c) { c.ide.tpAmb = TdfeTipoAmbiente::taHomologacao; },
         {"<xNome>CT-E EMITIDO EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL</xNome>",
          "<xNome>TRANSPORTES EXEMPLO LTDA"},
         {"REMETENTE SA", "DESTINATARIO<"},
         ""},
        {"rodoviario",
         [](TCTe &c) { c.ide.tpServ = TcteTipoServico::tsIntermediario; },
         {"<infCarga>"},
         {"<infDoc>"},
         ""},
        {"rodoviario", [](TCTe &c) { c.rem.CNPJCPF = c.rem.xNome = ""; }, {"<exped>"}, {"<rem>"}, ""},
        {"rodoviario", [](TCTe &c) { c.vPrest.Comp[0].vComp = Money(); }, {"PEDAGIO"}, {"FRETE PESO"}, ""},
        {"rodoviario", [](TCTe &c) { c.compl_.xObs = "UMA\r\nDUAS"; }, {"<xObs>UMA;DUAS</xObs>"}, {}, ""},
        {"rodoviario", [](TCTe &c) { c.signature.X509Certificate = " "; }, {}, {"<Signature"}, ""},
        {"rodoviario",
         [](TCTe &c) {
             c.ide.tpEmis = TdfeTipoEmissao::teSVCRS;
             c.ide.xJust = "SERVICO FORA DO AR";
         },
         {},
         {"<dhCont>", "<xJust>"},
         ""},
        {"rodoviario",
         [](TCTe &c) {
             c.ide.tpEmis = TdfeTipoEmissao::teFSDA;
             c.ide.xJust = "SERVICO FORA DO AR";
             c.ide.dhCont = c.ide.dhEmi;
         },
         {"<dhCont>2023-02-09T10:15:20-03:00</dhCont><xJust>SERVICO"},
         {},
         ""},
        // Lists longer than the layout allows are written all the same.
        {"rodoviario",
         [&](TCTe &c) { dezMais(c.compl_.ObsCont); },
         {},
         {},
         "ObsCont(Observações de interesse do contribuinte) - Número de ocorrências maior que o máximo permitido - "
         "Máximo 10."},
        {"rodoviario", [&](TCTe &c) { dezMais(c.infCTeNorm.docAnt.emiDocAnt[0].idDocAnt); }, {}, {}, "- Máximo 02."},
        {"rodoviario",
         [](TCTe &c) { c.infCTeNorm.infDoc.infNFe[0].chave.chop(1); },
         {},
         {},
         "#298/chave(Chave de acesso das NF-e referenciadas) - Tamanho menor que o mínimo permitido"},
        {"aereo",
         [](TCTe &c) { c.infCTeNorm.aereo.natCarga = {}; },
         {"</dPrevAereo><natCarga></natCarga><tarifa>"}, // its schema asks for the group
         {},
         ""},
        // People carried for a company: the INSS is told even when there is none.
        {"pessoas", [](TCTe &c) { c.imp.infTribFed = {}; }, {"<infTribFed><vINSS>0.00</vINSS></infTribFed>"}, {}, ""},
        {"pessoas", [](TCTe &c) { c.infCTeNorm.rodoOS.veic.placa = ""; }, {"<rodoOS>"}, {"<veic>"}, ""},
        {"guia", [](TCTe &c) { c.origem.xLgr = ""; }, {"<destino>"}, {"<origem>"}, ""},
        // The layout before 3.00.
        {"rodoviario",
         [](TCTe &c) {
             c.infCTe.versao = 2;
             c.infCTeNorm.rodo.lota = TcteLotacao::ltSim;
             c.infCTeNorm.rodo.veic.resize(5);
             c.infCTeNorm.seg.resize(1);
         },
         {"<forPag>0</forPag>", "<dhEmi>2023-02-09T10:15:20</dhEmi>", "<toma03><toma>0</toma></toma03>", "<seg>",
          "versaoModal=\"2.00\"", "<lota>1</lota>"},
         {"<indIEToma>", "<indGlobalizado>", "<infRespTec>", "<vCargaAverb>"},
         "veic(Veiculos) - Número de ocorrências maior que o máximo permitido - Máximo 4."},
    };
    for (const Caso &caso : casos) {
        TCTe cte = exemplo(caso.exemplo);
        caso.muda(cte);
        TCTeW escritor(cte);
        const bool certo = escritor.GerarXml();
        const QString xml = escritor.Gerador.ArquivoFormatoXML, alertas = escritor.Gerador.ListaDeAlertas.join(u'\n');
        for (const QString &texto : caso.tem)
            EXPECT_TRUE(xml.contains(texto)) << qPrintable(texto) << " in\n" << qPrintable(xml);
        for (const QString &texto : caso.naoTem) EXPECT_FALSE(xml.contains(texto)) << qPrintable(texto);
        EXPECT_EQ(certo, alertas.isEmpty());
        EXPECT_TRUE(alertas.contains(caso.alerta)) << qPrintable(caso.alerta) << " in\n" << qPrintable(alertas);
    }
}

TEST(DocumentoEscrito, CompletesTheDocument)
{
    TCTe cte = exemplo("rodoviario");
    cte.ide.cCT = 0;
    cte.autXML = {{cte.emit_.CNPJ}, {cte.rem.CNPJCPF}, {"00000000000191"}}; // its parties may fetch it anyway
    TCTeW escritor(cte);
    escritor.IdCSRT = 1;
    escritor.CSRT = "G8063VRTNDMO886SFNK5LDUDEI24XJ22YIPO";
    EXPECT_TRUE(escritor.GerarXml());
    EXPECT_EQ(cte.infCTe.Id.size(), 47);
    EXPECT_EQ(cte.ide.cCT, cte.infCTe.Id.mid(38, 8).toInt());
    EXPECT_EQ(cte.ide.cDV, cte.infCTe.Id.right(1).toInt());
    EXPECT_EQ(cte.autXML.size(), 1u);
    EXPECT_TRUE(escritor.Gerador.ArquivoFormatoXML.contains("<idCSRT>001</idCSRT><hashCSRT>"));

    const QString xml = escritor.Gerador.ArquivoFormatoXML;
    escritor.GerarXml();
    EXPECT_EQ(xml, escritor.Gerador.ArquivoFormatoXML) << "the drawn code stays";
}

TEST(DocumentoEscrito, TakesTownsFromTheTable)
{
    TCTe cte = exemplo("rodoviario");
    cte.rem.enderReme.cMun = 0;
    cte.dest.enderDest.cMun = 3106200;
    cte.dest.enderDest.xMun = cte.dest.enderDest.UF = "";
    cte.exped.enderExped.cMun = 4199999; // not in the table: the state stays
    cte.exped.enderExped.xMun = "";
    TCTeW escritor(cte);
    escritor.Opcoes.NormatizarMunicipios = true;
    escritor.GerarXml();
    const QString xml = escritor.Gerador.ArquivoFormatoXML;
    const auto parte = [&](const char *nome) {
        return TextoEntre(xml, QString("<%1>").arg(nome), QString("</%1>").arg(nome));
    };
    EXPECT_TRUE(parte("rem").contains("<cMun>3550308</cMun>"));
    EXPECT_TRUE(parte("dest").contains("<xMun>Belo Horizonte</xMun><CEP>01310100</CEP><UF>MG</UF>"));
    EXPECT_TRUE(parte("exped").contains("<xMun/><CEP>01310100</CEP><UF>SP</UF>"));
}

// ---- Reading -------------------------------------------------------------------------------------------------------

TEST(DocumentoLido, TakesWhatItFinds)
{
    QString xml = escrito(exemplo("rodoviario"));
    // Texts whose entities were resolved before, with what looks like markup in them.
    xml.replace("<xObs>PRIMEIRA &amp; SEGUNDA</xObs>", "<xObs>PESO < 10 & <B> > 5</xObs>");
    xml.replace("<fat>", "").replace("</fat>", "");
    xml.replace("<CST>00</CST>", "<CST>90</CST>"); // no code of that group
    xml.remove("<indGlobalizado>1</indGlobalizado>");
    const TCTe cte = lido("<?xml version='1.0'?><cteProc versao='3.00'>" + xml + "</cteProc>");
    EXPECT_EQ(cte.compl_.xObs, "PESO < 10 & <B> > 5");
    EXPECT_EQ(cte.infCTeNorm.cobr.fat.nFat, "F1");
    EXPECT_TRUE(cte.imp.ICMS.ICMS00.vBC.isZero());
    EXPECT_EQ(cte.ide.indGlobalizado, TIndicador::tiNao);
    EXPECT_EQ(cte.dest.xNome, "DESTINATARIO");

    // The papers of a container are not those of the document.
    TCTe agua = exemplo("aquaviario");
    agua.ide.tpServ = TcteTipoServico::tsIntermediario;
    EXPECT_TRUE(lido(escrito(agua)).infCTeNorm.infDoc == TInfDoc());
}

TEST(DocumentoLido, IsTheSameHoweverAnotherProgramWroteIt)
{
    const QString xml = escrito(exemplo("rodoviario"));
    const std::pair<const char *, const char *> trocas[] = {{"(<\\w[^>]*>)", "\r\n\t\\1\r\n  "},
                                                            {"<(/?)(\\w)", "<\\1ns2:\\2"},
                                                            {"<(\\w+)>", "<!-- <\\1>1</\\1> --><\\1><!--2-->"},
                                                            {">([^<&]+)</", "><![CDATA[\\1]]></"},
                                                            {">1", ">&#49;"},
                                                            {"<(imp|emit)>", "<\\1><novo><xNome>X</xNome></novo>"}};
    for (const auto &[de, para] : trocas)
        EXPECT_TRUE(lido(QString(xml).replace(QRegularExpression(de), para)) == lido(xml)) << para;
}

TEST(DocumentoLido, KnowsTheOldestLayout)
{
    const TCTe cte =
        lido("<CTe><infCte versao=\"1.04\" Id=\"CTe1\"><ide><cCT>1</cCT><CFOP>5353</CFOP><mod>57</mod></ide>"
             "<rem><xNome>REM</xNome><infNFe><chave>123</chave></infNFe><infNFe><chave>456</chave></infNFe>"
             "<infNF><nDoc>7</nDoc></infNF><locColeta><CNPJ>9</CNPJ></locColeta></rem>"
             "<infCTeNorm><rodo><dPrev>2012-03-04</dPrev></rodo></infCTeNorm></infCte></CTe>");
    EXPECT_EQ(cte.rem.CNPJCPF, "");
    EXPECT_EQ(cte.rem.locColeta.CNPJCPF, "9");
    ASSERT_EQ(cte.infCTeNorm.infDoc.infNFe.size(), 2u);
    EXPECT_EQ(cte.infCTeNorm.infDoc.infNFe[1].chave, "456");
    EXPECT_EQ(cte.infCTeNorm.infDoc.infNF.at(0).dPrev, QDate(2012, 3, 4));
}

TEST(DocumentoLido, RefusesWhatIsNoDocument)
{
    const QString xml = escrito(exemplo("rodoviario"));
    const std::pair<const char *, const char *> trocas[] = {{"Id=\"CTe", "Nome=\""},
                                                            {"infCte versao=\"3.00\"", "infCte"},
                                                            {"<mod>57</mod>", ""},
                                                            {"<CFOP>5353</CFOP>", "<CFOP>X</CFOP>"},
                                                            {"<cUnid>01</cUnid>", "<cUnid>17</cUnid>"},
                                                            {"<dIni>2023-02-10", "<dIni>2023-02-40"}};
    for (const auto &[de, para] : trocas) EXPECT_THROW(lido(QString(xml).replace(de, para)), EBrException) << de;
}
