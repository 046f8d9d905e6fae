#include "dfe/distribuicao.h"
#include "dfe/mensagens.h"
#include "folders.h"

#include "dfe/documentoxml.h"
#include "dfe/excecao.h"
#include "dfe/gzip.h"
#include "oficiais.h"

#include <gmock/gmock.h>

#include <zlib.h>

namespace {

const QString espaco = QStringLiteral("http://www.portalfiscal.inf.br/cte");

QByteArray gzip(const QByteArray &texto)
{
    z_stream fluxo{};
    deflateInit2(&fluxo, 9, Z_DEFLATED, 16 + MAX_WBITS, 9, Z_DEFAULT_STRATEGY);
    QByteArray pronto(texto.size() + 100, Qt::Uninitialized);
    fluxo.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(texto.constData()));
    fluxo.avail_in = uInt(texto.size());
    fluxo.next_out = reinterpret_cast<Bytef *>(pronto.data());
    fluxo.avail_out = uInt(pronto.size());
    deflate(&fluxo, Z_FINISH);
    pronto.resize(qsizetype(fluxo.total_out));
    deflateEnd(&fluxo);
    return pronto;
}

void esperarValida(const QString &xml, const char *esquema)
{
    EXIGE_ESQUEMAS();
    QString erro;
    EXPECT_TRUE(DocumentoXml::validar(xml, inSchemas(esquema), erro)) << erro.toStdString();
}

} // namespace

TEST(Status, AsksAndReads)
{
    TConsStatServ pedido("3.00", espaco, "Cte", false);
    pedido.tpAmb = TdfeTipoAmbiente::taHomologacao;
    EXPECT_TRUE(pedido.GerarXML());
    EXPECT_EQ(pedido.Gerador.ArquivoFormatoXML, "<consStatServCte xmlns=\"" + espaco
                                                    + "\" versao=\"3.00\"><tpAmb>2</tpAmb>"
                                                      "<xServ>STATUS</xServ></consStatServCte>");
    esperarValida(pedido.Gerador.ArquivoFormatoXML, "cte/consStatServCTe_v3.00.xsd");

    TRetConsStatServ resposta("Cte");
    resposta.Leitor.Arquivo = "<x><retConsStatServCte versao=\"3.00\"><tpAmb>2</tpAmb><cStat>107</cStat>"
                              "<xMotivo>Serviço &amp; operação</xMotivo><tMed>2</tMed></retConsStatServCte></x>";
    EXPECT_TRUE(resposta.LerXml());
    EXPECT_EQ(resposta.cStat, 107);
    EXPECT_EQ(resposta.xMotivo, "Serviço & operação");
    resposta.Leitor.Arquivo = "<html/>";
    EXPECT_FALSE(resposta.LerXml());
}

TEST(Recibo, GivesOneProtocolADocument)
{
    TConsReciDFe pedido("3.00", "CTe", espaco);
    pedido.nRec = "351000000000001";
    EXPECT_TRUE(pedido.GerarXML());
    esperarValida(pedido.Gerador.ArquivoFormatoXML, "cte/consReciCTe_v3.00.xsd");
    pedido.nRec = "35100";
    EXPECT_FALSE(pedido.GerarXML());

    TRetConsReciDFe resposta("CTe");
    const QString texto =
        "<retConsReciCTe versao=\"3.00\"><cStat>%1</cStat><protCTe versao=\"3.00\"><infProt Id=\"A\"><chCTe>1"
        "</chCTe><cStat>100</cStat></infProt></protCTe><protCTe><infProt><chCTe>2</chCTe><cStat>204</cStat>"
        "</infProt></protCTe></retConsReciCTe>";
    resposta.Leitor.Arquivo = texto.arg(104);
    EXPECT_TRUE(resposta.LerXML());
    ASSERT_EQ(resposta.ProtDFe.size(), 2u);
    EXPECT_EQ(resposta.ProtDFe[0].Id, "A");
    EXPECT_EQ(resposta.ProtDFe[1].cStat, 204);
    EXPECT_TRUE(resposta.ProtDFe[1].XMLprotDFe.startsWith("<protCTe><infProt><chCTe>2"));
    resposta.Leitor.Arquivo = texto.arg(103); // received, not processed
    EXPECT_TRUE(resposta.LerXML());
    EXPECT_TRUE(resposta.ProtDFe.empty());
}

TEST(Cadastro, AsksByOneNumberAndReadsAllRecords)
{
    TConsCad pedido;
    pedido.Versao = "2.00";
    pedido.UF = "SP";
    pedido.CNPJ = "11222333000181";
    EXPECT_TRUE(pedido.GerarXML());
    EXPECT_TRUE(
        pedido.Gerador.ArquivoFormatoXML.endsWith("<UF>SP</UF><CNPJ>11222333000181</CNPJ></infCons></ConsCad>"));
    pedido.IE = "110042490114";
    EXPECT_TRUE(pedido.GerarXML());
    EXPECT_FALSE(pedido.Gerador.ArquivoFormatoXML.contains("CNPJ"));

    TRetConsCad resposta;
    resposta.Leitor.Arquivo =
        "<retConsCad versao=\"2.00\"><infCons><cStat>111</cStat><UF>SP</UF><infCad><IE>1</IE><CNPJ>222333000181"
        "</CNPJ></infCad><infCad><IE>2</IE><CNPJ>33000167000101</CNPJ></infCad></infCons></retConsCad>";
    EXPECT_TRUE(resposta.LerXML());
    EXPECT_EQ(resposta.versao, "2.00");
    EXPECT_EQ(resposta.IE, "1");
    ASSERT_EQ(resposta.InfCad.size(), 2u);
    EXPECT_EQ(resposta.InfCad[0].CNPJ, "00222333000181");
    resposta.Leitor.Arquivo = "<retConsCad versao=\"2.00\"><infCons><cStat>259</cStat></infCons></retConsCad>";
    EXPECT_TRUE(resposta.LerXML());
    EXPECT_EQ(resposta.InfCad.size(), 1u);
}

TEST(Distribuicao, AsksForWhatIsGiven)
{
    const QString ns = "http://www.portalfiscal.inf.br/nfe";
    const auto pedir = [&](const char *nsu, const char *chave, const char *ult) {
        TDistDFeInt pedido("1.01", ns, {"", "consChNFe", "chNFe", true});
        pedido.cUFAutor = 35;
        pedido.CNPJCPF = "11222333000181";
        pedido.NSU = nsu;
        pedido.Chave = chave;
        pedido.ultNSU = ult;
        pedido.GerarXML();
        esperarValida(pedido.Gerador.ArquivoFormatoXML, "nfe/distDFeInt_v1.01.xsd");
        const QString xml = pedido.Gerador.ArquivoFormatoXML;
        return xml.mid(xml.indexOf("</CNPJ>") + 7).remove("</distDFeInt>")
               + (pedido.Gerador.ListaDeAlertas.isEmpty() ? "" : "!");
    };
    EXPECT_EQ(pedir("15", "", "99"), "<consNSU><NSU>000000000000015</NSU></consNSU>");
    EXPECT_EQ(pedir("", "", "abc"), "<distNSU><ultNSU>000000000000000</ultNSU></distNSU>");
    EXPECT_EQ(pedir("", "", "000002147483650"), "<distNSU><ultNSU>000002147483650</ultNSU></distNSU>");
    EXPECT_EQ(pedir("", "35230211222333000181550010000001231102030402", ""),
              "<consChNFe><chNFe>35230211222333000181550010000001231102030402</chNFe></consChNFe>!");
}

TEST(Distribuicao, UnpacksDocumentsAndEvents)
{
    RegistrarConversorEvento(
        [](bool &ok, QStringView s) {
            ok = s == u"110111";
            return ok ? TdfeTpEvento::teCancelamento : TdfeTpEvento::teNaoMapeado;
        },
        "NFe");
    const auto zip = [](const char *nsu, const char *schema, const QByteArray &xml) {
        return QStringLiteral("<docZip NSU=\"%1\" schema=\"%2\">%3</docZip>")
            .arg(nsu, schema, QString::fromLatin1(gzip(xml).toBase64()));
    };
    const QString inicio =
        "<retDistDFeInt versao=\"1.01\"><cStat>138</cStat><ultNSU>000000000000012</ultNSU><loteDistDFeInt>";
    const QString fim = "</loteDistDFeInt></retDistDFeInt>";
    TRetDistDFeInt ret("NFe");
    ret.Leitor.Arquivo =
        inicio
        + zip("10", "resNFe_v1.01.xsd",
              "<resNFe versao=\"1.01\"><chNFe>35</chNFe><CNPJ>1</CNPJ><xNome>A &amp; B</xNome>"
              "<tpNF>1</tpNF><vNF>12.34</vNF><cSitNFe>3</cSitNFe></resNFe>")
        + zip("11", "procNFe_v4.00.xsd",
              "<nfeProc><NFe><infNFe Id=\"NFe35230211222333000181550010000001231102030402\"><ide><dEmi>"
              "2023-02-15</dEmi></ide><emit><CNPJ>2</CNPJ><xNome>C</xNome></emit><dest><CNPJ>3</CNPJ></"
              "dest><total><vNF>5.00</vNF></total>"
              "</infNFe></NFe><protNFe><infProt><nProt>9</nProt><cStat>101</cStat></infProt></protNFe></nfeProc>")
        + zip("12", "procEventoNFe_v1.00.xsd",
              "<procEventoNFe><evento><infEvento Id=\"ID1\"><chNFe>7</chNFe><tpEvento>110111"
              "</tpEvento><detEvento "
              "versao=\"1.00\"><xJust>Erro</xJust></detEvento></infEvento></evento><retEvento><infEvento>"
              "<cStat>135</cStat></infEvento></retEvento></procEventoNFe>")
        + fim;
    ASSERT_TRUE(ret.LerXml());
    EXPECT_EQ(ret.ultNSU, "000000000000012");
    ASSERT_EQ(ret.docZip.size(), 3u);
    EXPECT_EQ(ret.docZip[0].NSU, "10");
    EXPECT_EQ(ret.docZip[0].resDFe.xNome, "A & B");
    EXPECT_EQ(ret.docZip[0].resDFe.cSitDFe, TSituacaoDFe::snCancelado);
    EXPECT_TRUE(ret.docZip[0].XML.startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?><resNFe"));

    const TresDFe &nota = ret.docZip[1].resDFe;
    EXPECT_EQ(nota.chDFe, "35230211222333000181550010000001231102030402");
    EXPECT_EQ(nota.CNPJCPF + nota.xNome + nota.nProt, "2C9");
    EXPECT_EQ(nota.dhEmi.date(), QDate(2023, 2, 15));
    EXPECT_EQ(nota.vNF, Money(5));
    EXPECT_EQ(nota.cSitDFe, TSituacaoDFe::snCancelado);

    const TprocEvento &evento = ret.docZip[2].procEvento;
    EXPECT_EQ(evento.Id + evento.detEvento.xJust, "ID1Erro");
    EXPECT_EQ(evento.tpEvento, TdfeTpEvento::teCancelamento);
    EXPECT_EQ(evento.RetinfEvento.cStat, 135);

    // What can't be read keeps nothing else from arriving.
    ret.Leitor.Arquivo = inicio + "<docZip NSU=\"1\" schema=\"resNFe_v1\">AAAA</docZip>" + zip("2", "nada_v1", "<a/>")
                         + zip("3", "resNFe_v1.01.xsd", "<resNFe><xNome>A</xNome></resNFe>") + fim;
    ASSERT_TRUE(ret.LerXml());
    ASSERT_EQ(ret.docZip.size(), 3u);
    EXPECT_EQ(ret.docZip[0].NSU + ret.docZip[1].NSU, "12");
    EXPECT_EQ(ret.docZip[0].XML + ret.docZip[1].XML, "");
    EXPECT_EQ(ret.docZip[2].resDFe.xNome, "A");
    ret.Leitor.Arquivo = "<outra/>";
    EXPECT_FALSE(ret.LerXml());
}

TEST(Distribuicao, UnpacksNothingWithoutEnd)
{
    EXPECT_THROW(Descompactar(Compactar(QByteArray(20 << 20, ' '))), std::exception);
}

TEST(Distribuicao, TakesTheValueOfACTeFromItsService)
{
    TRetDistDFeInt ret("CTe");
    const QByteArray xml =
        "<cteProc><CTe><infCte Id=\"CTe35230211222333000181570010000001231102030406\"><vPrest><vTPrest>7.50</vTPrest>"
        "</vPrest></infCte></CTe></cteProc>";
    ret.Leitor.Arquivo = "<retDistDFeInt><docZip NSU=\"1\" schema=\"procCTe_v3.00.xsd\">"
                         + QString::fromLatin1(gzip(xml).toBase64()) + "</docZip></retDistDFeInt>";
    ASSERT_TRUE(ret.LerXml());
    EXPECT_EQ(ret.docZip[0].resDFe.chDFe, "35230211222333000181570010000001231102030406");
    EXPECT_EQ(ret.docZip[0].resDFe.vNF, Money::fromCents(750));
}
