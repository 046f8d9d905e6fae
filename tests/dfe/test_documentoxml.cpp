#include "dfe/documentoxml.h"
#include "folders.h"

#include "autoridade.h"
#include "cte_exemplo.h"
#include "dfe/certificado.h"
#include "dfe/excecao.h"
#include "dfe/leitor.h"
#include "oficiais.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

namespace {

const Certificado &empresa()
{
    static const Certificado certificado(Autoridade::pfxDaEmpresa(), "1234");
    return certificado;
}

QString assinarCTe(const QString &xml, TSSLDgst digest = TSSLDgst::dgstSHA1)
{
    return DocumentoXml::assinar(xml, "CTe", "infCte", digest, empresa());
}

// As it is sent: written, signed, and written again with its signature and QR code.
QString cteCompleto(TSSLDgst digest = TSSLDgst::dgstSHA1)
{
    TGerador gerador;
    Exemplo::escreverCTe(gerador);
    TLeitor leitor;
    leitor.Grupo = assinarCTe(gerador.ArquivoFormatoXML, digest);
    TSignature assinatura;
    assinatura.ler(leitor);
    Exemplo::escreverCTe(gerador, 123, &assinatura);
    EXPECT_EQ(gerador.ListaDeAlertas, QStringList());
    return gerador.ArquivoFormatoXML;
}

// What others say of a signature: xmlsec1, with the authority that gave out the certificate.
void esperarAceita(const QString &xml, const char *elemento)
{
    const QString xmlsec = QStandardPaths::findExecutable("xmlsec1");
    if (xmlsec.isEmpty()) GTEST_SKIP() << "xmlsec1 is not installed";
    QTemporaryDir pasta;
    QFile documento(pasta.filePath("d.xml")), autoridade(pasta.filePath("ac.pem"));
    ASSERT_TRUE(documento.open(QIODevice::WriteOnly) && autoridade.open(QIODevice::WriteOnly));
    documento.write(xml.toUtf8());
    autoridade.write(Autoridade::padrao().pem());
    documento.close();
    autoridade.close();
    QProcess processo;
    processo.setProcessChannelMode(QProcess::MergedChannels);
    processo.start(
        xmlsec, {"--verify", "--id-attr:Id", elemento, "--trusted-pem", autoridade.fileName(), documento.fileName()});
    processo.waitForFinished();
    EXPECT_EQ(processo.exitCode(), 0) << processo.readAll().toStdString();
}

} // namespace

TEST(Assinatura, OthersAcceptIt)
{
    TGerador gerador;
    Exemplo::escreverCTe(gerador);
    for (TSSLDgst digest : {TSSLDgst::dgstSHA1, TSSLDgst::dgstSHA256, TSSLDgst::dgstSHA512}) {
        const QString assinado = assinarCTe(gerador.ArquivoFormatoXML, digest);
        EXPECT_TRUE(assinado.endsWith("</Signature></CTe>"));
        esperarAceita(assinado, "http://www.portalfiscal.inf.br/cte:infCte");
        QString erro;
        EXPECT_TRUE(DocumentoXml::assinaturaConfere(assinado, "infCte", erro)) << erro.toStdString();
    }
}

TEST(Assinatura, SurvivesWritingTheDocumentAgain)
{
    for (TSSLDgst digest : {TSSLDgst::dgstSHA1, TSSLDgst::dgstSHA256}) {
        const QString completo = cteCompleto(digest);
        EXPECT_EQ(completo.count("<infCTeSupl>"), 1);
        esperarAceita(completo, "http://www.portalfiscal.inf.br/cte:infCte");
    }
}

TEST(Assinatura, MayHaveReferencesInItsBase64)
{
    QString erro;
    const QString xml = cteCompleto().replace("<X509Certificate>MII", "<X509Certificate>MII&#13;\n");
    ASSERT_TRUE(xml.contains("&#13;"));
    EXPECT_TRUE(DocumentoXml::assinaturaConfere(xml, "infCte", erro)) << erro.toStdString();
}

TEST(Assinatura, ReplacesTheOneThatIsThere)
{
    TGerador gerador;
    Exemplo::escreverCTe(gerador);
    const QString uma = assinarCTe(gerador.ArquivoFormatoXML);
    EXPECT_EQ(assinarCTe(uma), uma);
    EXPECT_EQ(assinarCTe(uma, TSSLDgst::dgstSHA256).count("<Signature "), 1);
}

TEST(Assinatura, NoticesEveryChange)
{
    TGerador gerador;
    Exemplo::escreverCTe(gerador);
    const QString assinado = assinarCTe(gerador.ArquivoFormatoXML);
    QString erro;
    EXPECT_FALSE(DocumentoXml::assinaturaConfere(QString(assinado).replace("1250.50", "1250.51"), "infCte", erro));
    EXPECT_EQ(erro, "DigestValue não confere. Conteúdo de \"infCte\" foi alterado");

    // The digest made to fit the change: the signature itself tells.
    TLeitor leitor;
    leitor.Grupo = assinado;
    TSignature assinatura;
    assinatura.ler(leitor);
    Exemplo::escreverCTe(gerador, 124);
    const QString outro = assinarCTe(gerador.ArquivoFormatoXML);
    leitor.Grupo = outro;
    QString digestDoOutro;
    leitor.ler("DigestValue", digestDoOutro);
    QString forjado = outro;
    leitor.ler("SignatureValue", erro);
    forjado.replace(erro, assinatura.SignatureValue);
    EXPECT_FALSE(DocumentoXml::assinaturaConfere(forjado, "infCte", erro));
    EXPECT_EQ(erro, "");

    EXPECT_FALSE(DocumentoXml::assinaturaConfere("<CTe><infCte/></CTe>", "infCte", erro));
    EXPECT_EQ(erro, "Erro: Falha ao localizar o nó de Assinatura");
}

TEST(Assinatura, CoversWhatIsSentWhateverItsForm)
{
    const char *documentos[] = {
        // line breaks, inherited prefixes, an empty element and characters that the canonical form writes anew
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<ev xmlns=\"urn:x\" xmlns:b=\"urn:b\" xmlns:a=\"urn:a\">\r\n"
        "  <inf z=\"1\" Id=\"ID1\" a:y='\"'><x/>S\xc3\xa3o &quot;&#39; &amp;</inf>\r\n</ev>",
        "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?><ev xmlns=\"urn:x\"><inf Id=\"ID1\">\xc3\xa9</inf></ev>",
        "<ev xmlns=\"urn:x\"><inf>no identifier</inf></ev>",
    };
    for (const char *documento : documentos) {
        const QString assinado =
            DocumentoXml::assinar(QString::fromUtf8(documento), "ev", "inf", TSSLDgst::dgstSHA1, empresa());
        EXPECT_FALSE(assinado.contains('\n'));
        esperarAceita(assinado, "urn:x:inf");
        QString erro;
        EXPECT_TRUE(DocumentoXml::assinaturaConfere(assinado, "inf", erro)) << documento << erro.toStdString();
    }
    EXPECT_THROW(DocumentoXml::assinar("<ev><inf Id=\"1\"></ev>", "ev", "inf", TSSLDgst::dgstSHA1, empresa()),
                 EBrDFeException);
    EXPECT_THROW(DocumentoXml::assinar("<ev><inf Id=\"1\"/></ev>", "outro", "inf", TSSLDgst::dgstSHA1, empresa()),
                 EBrDFeException);
}

TEST(Documento, RefersToNothingOutside)
{
    QString erro;
    EXPECT_FALSE(DocumentoXml::assinaturaConfere(
        "<!DOCTYPE a [<!ENTITY e SYSTEM \"file:///etc/passwd\">]><a><inf>&e;</inf><Signature/></a>", "inf", erro));
    EXPECT_TRUE(erro.startsWith("Erro: Falha ao interpretar o XML")) << erro.toStdString();
}

TEST(Documento, IsValidatedByItsSchema)
{
    EXIGE_ESQUEMAS();
    const QString esquema = inSchemas("cte/cte_v3.00.xsd");

    const QString assinado = cteCompleto();
    QString erro;
    EXPECT_TRUE(DocumentoXml::validar(assinado, esquema, erro)) << erro.toStdString();
    EXPECT_FALSE(DocumentoXml::validar(QString(assinado).replace("<mod>57", "<mod>58"), esquema, erro));
    EXPECT_TRUE(erro.startsWith(" --> 18") && erro.contains("mod")) << erro.toStdString();
    EXPECT_FALSE(DocumentoXml::validar(assinado, inSource("CMakeLists.txt"), erro));
    EXPECT_TRUE(erro.startsWith("Erro: Schema inválido --> ")) << erro.toStdString();
}

TEST(Documento, StandsAloneWithItsNamespace)
{
    const QString declaracao = "<?xml version=\"1.0\"?>";
    EXPECT_EQ(DocumentoComNamespace(declaracao + "<env><CTe xmlns=\"a\"><x/></CTe></env>", "CTe", "b"),
              declaracao + "<CTe xmlns=\"a\"><x/></CTe>");
    EXPECT_EQ(DocumentoComNamespace("<env><CTe versao=\"1\"><x/></CTe></env>", "CTe", "b"),
              "<CTe xmlns=\"b\" versao=\"1\"><x/></CTe>");
    EXPECT_EQ(DocumentoComNamespace("<env><CTeOS/></env>", "CTe", "b"), "");
}
