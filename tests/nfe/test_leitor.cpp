#include "nfe/leitor.h"

#include "../dfe/oficiais.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"
#include "nota.h"

#include <gmock/gmock.h>

#include <QRegularExpression>
#include <QStringEncoder>

using namespace nfe;

namespace {

TNFe lida(const QString &xml)
{
    TNFe nota;
    TNFeR leitor(nota);
    leitor.Leitor.Arquivo = xml;
    leitor.LerXml();
    return nota;
}

} // namespace

TEST(NotaDeTeste, IsValidByTheOfficialSchemas)
{
    EXIGE_ESQUEMAS();
    const QString pasta = inSchemas("nfe");
    NotaDeTeste nota;
    QString erro;
    EXPECT_TRUE(DocumentoXml::validar(nota.xml(), pasta + "/procNFe_v4.00.xsd", erro)) << qPrintable(erro);
    EXPECT_TRUE(DocumentoXml::validar(nota.resumo(), pasta + "/resNFe_v1.01.xsd", erro)) << qPrintable(erro);
    nota.cStat = nota.volumes = nota.duplicatas = nota.tpNF = 0;
    nota.entrega = "3548500";
    EXPECT_TRUE(DocumentoXml::validar(nota.xml(), pasta + "/nfe_v4.00.xsd", erro)) << qPrintable(erro);
}

TEST(LeitorDeNFe, GivesWhatABillOfLadingTakesIn)
{
    NotaDeTeste arquivo;
    arquivo.modFrete = 1;
    arquivo.destinatario.CNPJCPF = "52998224725";
    const TNFe nota = lida(arquivo.xml());
    const auto endereco = [](const TEndereco &e) {
        return QStringList{e.xLgr, e.nro, e.xCpl, e.xBairro, QString::number(e.cMun), e.xMun, QString::number(e.CEP),
                           e.fone}
            .join('|');
    };
    EXPECT_EQ(nota.infNFe.ID, arquivo.chave());
    EXPECT_EQ(std::tuple(nota.Ide.nNF, nota.Ide.serie, nota.Ide.modelo), std::tuple(4711, 1, 55));
    EXPECT_EQ(nota.Ide.dEmi, arquivo.emissao);
    EXPECT_EQ(QStringList({nota.Emit.CNPJCPF, nota.Emit.xFant, nota.Emit.IE}).join('|'),
              u"45997418000153|METAL SÃO JOÃO|110042490114");
    EXPECT_EQ(endereco(nota.Emit.enderEmit),
              u"AVENIDA DAS INDÚSTRIAS|1500|GALPÃO 3|DISTRITO INDUSTRIAL|3509502|Campinas|13054750|1932254100");
    EXPECT_EQ(nota.Dest.CNPJCPF, "52998224725");
    EXPECT_EQ(nota.Dest.EnderDest.cMun, 3106200);
    EXPECT_EQ(nota.Transp.modFrete, TModalidadeFrete::mfContaDestinatario);
    ASSERT_EQ(nota.Transp.Vol.size(), 1u);
    EXPECT_EQ(nota.Transp.Vol[0].qVol, 12);
    EXPECT_EQ(nota.Transp.Vol[0].pesoL, Money::fromCents(31250));
    EXPECT_EQ(nota.Transp.Vol[0].pesoB, Money(340)) << "340.000 is no 340 thousand";
    EXPECT_EQ(nota.Det.at(0).Prod.CFOP, "6101");
    EXPECT_EQ(nota.Total.ICMSTot.vNF, Money::fromCents(79065));
    EXPECT_EQ(nota.procNFe.nProt, NotaDeTeste::nProt);
}

TEST(LeitorDeNFe, ReadsItHoweverAnotherProgramWroteIt)
{
    const NotaDeTeste arquivo;
    const auto com = [&](const char *de, const char *por) {
        const QString xml = arquivo.xml().replace(QRegularExpression(de), por);
        EXPECT_NE(xml, arquivo.xml()) << de;
        return xml.toUtf8();
    };
    const QString xml = arquivo.xml();
    const std::pair<const char *, QByteArray> casos[] = {
        {"no declaration", com("<\\?.*?>", "")},
        {"byte-order mark", "\xEF\xBB\xBF" + xml.toUtf8()},
        {"Latin-1", QString(xml).replace("UTF-8", "ISO-8859-1").toLatin1()},
        {"UTF-16", QStringEncoder(QStringEncoder::Utf16LE, QStringEncoder::Flag::WriteBom)(xml)},
        {"indentation", com("(<\\w[^>]*>)", "\r\n\t\\1\r\n  ")},
        {"prefixes", com("<(/?)(\\w)", "<\\1ns2:\\2").replace("xmlns=", "xmlns:ns2=")},
        {"comments", com("<(\\w+)>", "<!-- <\\1>1</\\1> --><\\1><!--2-->")},
        {"CDATA", com(">([^<&]+)</", "><![CDATA[\\1]]></")},
        {"tags in CDATA", com("VENDA DE", "<![CDATA[</ide></infNFe><emit>]]>")},
        {"references", com("Ã", "&#195;").replace("Ú", "&#xDA;").replace("&amp;", "&#38;")},
        {"apostrophes", com("(\\w)=\"([^\"]*)\"", "\\1 = '\\2'")},
        {"a later layout", com("<(imposto|total|emit)>", "<\\1><IBSCBS><xNome>X</xNome><vNF>1</vNF><g/></IBSCBS>")},
        {"an earlier layout", com("<dhEmi>(.{10}).*?</dhEmi>", "<dEmi>\\1</dEmi>")},
    };
    for (const auto &[caso, bytes] : casos) {
        SCOPED_TRACE(caso);
        const TNFe nota = lida(TextoRecebido(bytes));
        EXPECT_EQ(nota.infNFe.ID, arquivo.chave());
        EXPECT_EQ(nota.Ide.nNF, 4711);
        EXPECT_EQ(nota.Ide.dEmi.date(), arquivo.emissao.date());
        EXPECT_EQ(nota.Emit.xNome, arquivo.emitente.xNome);
        EXPECT_EQ(nota.Transp.modFrete, TModalidadeFrete::mfContaEmitente);
        EXPECT_EQ(nota.Total.ICMSTot.vNF, arquivo.vNF());
        ASSERT_EQ(nota.Det.size(), 3u);
        EXPECT_EQ(nota.Det[2].nItem, 3);
        EXPECT_EQ(nota.Det[2].Prod.vUnCom, 125.5);
        EXPECT_EQ(nota.Det[2].Imposto.ICMS.vICMS, Money::fromCents(4518));
        EXPECT_EQ(nota.procNFe.cStat, 100);
    }
}

TEST(LeitorDeNFe, InventsNothingForWhatIsMissing)
{
    NotaDeTeste arquivo;
    arquivo.volumes = 0;
    const TNFe nota = lida(arquivo.xml().remove("<modFrete>0</modFrete>").replace("<chNFe>35", "<chNFe>31"));
    EXPECT_TRUE(nota.Transp.Vol.empty());
    EXPECT_EQ(nota.Transp.modFrete, TModalidadeFrete::mfSemFrete);
    EXPECT_EQ(nota.procNFe.nProt, "") << "the protocol is another invoice's";
}

TEST(LeitorDeNFe, SaysWhyItIsNoInvoice)
{
    const NotaDeTeste arquivo;
    const std::pair<QString, const char *> casos[] = {
        {"", "não é o de uma NF-e"},
        {"%PDF-1.4 << /Type >>", "não é o de uma NF-e"},
        {arquivo.resumo(), "não é o de uma NF-e"},
        {"<CTe><infCte><ide/><emit/><infDoc><infNFe><chave>1</chave></infNFe></infDoc></infCte></CTe>",
         "não é o de uma"},
        {arquivo.xml().left(3000), "XML incompleto"},
        {arquivo.xml().chopped(100), "XML incompleto"},
        {arquivo.xml().replace("Id=\"NFe35", "Id=\"NFe"), "chave de acesso"},
        {arquivo.xml().remove("<nNF>4711</nNF>"), "Tag <nNF>"},
        {arquivo.xml().replace("19131243000197", "12ABC34501DE35"), "letras não é aceito: 12ABC34501DE35"},
    };
    for (const auto &[xml, erro] : casos)
        EXPECT_THAT([&] { lida(xml); }, testing::ThrowsMessage<EBrDFeException>(testing::HasSubstr(erro)));
}
