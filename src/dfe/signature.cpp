#include "dfe/signature.h"

#include "dfe/excecao.h"
#include "dfe/gerador.h"
#include "dfe/leitor.h"

namespace {

struct Algoritmo
{
    QStringView assinatura, digest;
};

Algoritmo algoritmo(TSSLDgst digest)
{
    switch (digest) {
    case TSSLDgst::dgstSHA256:
        return {u"http://www.w3.org/2001/04/xmldsig-more#rsa-sha256", u"http://www.w3.org/2001/04/xmlenc#sha256"};
    case TSSLDgst::dgstSHA512:
        return {u"http://www.w3.org/2001/04/xmldsig-more#rsa-sha512", u"http://www.w3.org/2001/04/xmlenc#sha512"};
    default: return {u"http://www.w3.org/2000/09/xmldsig#rsa-sha1", u"http://www.w3.org/2000/09/xmldsig#sha1"};
    }
}

constexpr QStringView c14n = u"http://www.w3.org/TR/2001/REC-xml-c14n-20010315";
constexpr QStringView dsig = u"http://www.w3.org/2000/09/xmldsig#";

// The canonical form writes the closing tags of elements without content.
QString signedInfo(const TSignature &assinatura, QStringView atributos, bool canonico)
{
    const auto [metodo, digest] = algoritmo(assinatura.Digest);
    const auto vazio = [canonico](QStringView nome, QStringView algoritmo) -> QString {
        const QString inicio = u'<' + nome + u" Algorithm=\"" + algoritmo + u'"';
        return canonico ? QString(inicio + u"></" + nome + u'>') : QString(inicio + u" />");
    };
    return u"<SignedInfo" + atributos + u'>' + vazio(u"CanonicalizationMethod", c14n)
           + vazio(u"SignatureMethod", metodo) + u"<Reference URI=\"" + assinatura.URI + u"\"><Transforms>"
           + vazio(u"Transform", u"http://www.w3.org/2000/09/xmldsig#enveloped-signature") + vazio(u"Transform", c14n)
           + u"</Transforms>" + vazio(u"DigestMethod", digest) + u"<DigestValue>" + assinatura.DigestValue
           + u"</DigestValue></Reference></SignedInfo>";
}

} // namespace

QString TSignature::XML(QStringView atributos, bool comCertificado) const
{
    const QString certificado = u"<X509Data><X509Certificate>" + X509Certificate + u"</X509Certificate></X509Data>";
    return u"<Signature xmlns=\"" + dsig + u'"' + atributos + u'>' + signedInfo(*this, {}, false) + u"<SignatureValue>"
           + SignatureValue + u"</SignatureValue><KeyInfo>" + (comCertificado ? certificado : QString())
           + u"</KeyInfo></Signature>";
}

QString TSignature::SignedInfoCanonico(QStringView espacosHerdados) const
{
    return signedInfo(*this, QString(u" xmlns=\"" + dsig + u'"' + espacosHerdados), true);
}

void TSignature::GerarXML(TGerador &Gerador) const { Gerador.wTexto(XML()); }

void TSignature::ler(const TLeitor &Leitor)
{
    TLeitor elemento;
    elemento.Arquivo = Leitor.Grupo;
    elemento.rExtrai(1, "Signature");
    URI = elemento.rAtributo("URI", "<Reference");
    elemento.ler("DigestValue", DigestValue);
    elemento.ler("SignatureValue", SignatureValue);
    elemento.ler("X509Certificate", X509Certificate);
    try {
        Digest = LerAlgoritmoAssinatura(elemento.Grupo);
    } catch (const EBrDFeException &) {
        Digest = TSSLDgst::dgstSHA1;
    }
}

TSSLDgst LerAlgoritmoAssinatura(const QString &xml)
{
    TLeitor leitor;
    leitor.Grupo = xml;
    const QString metodo = leitor.rAtributo("Algorithm", "<SignatureMethod").section(u'#', 1).toLower();
    if (metodo.isEmpty())
        throw EBrDFeException(QStringLiteral("Não foi possível recuperar o \"Digest Algorithm\" do XML"));
    for (TSSLDgst digest : {TSSLDgst::dgstSHA1, TSSLDgst::dgstSHA256, TSSLDgst::dgstSHA512})
        if (algoritmo(digest).assinatura.endsWith(QString(u'#' + metodo))) return digest;
    throw EBrDFeException(u"Digest Algorithm, \"" + metodo + u"\" não suportado");
}

QString ModeloAssinatura(const QString &URI, bool AddX509Data, const QString &IdSignature, TSSLDgst Digest)
{
    TSignature vazia;
    if (!URI.isEmpty()) vazia.URI = u'#' + URI;
    vazia.Digest = Digest;
    return vazia.XML(IdSignature, AddX509Data);
}
