#include "dfe/signature.h"

#include "dfe/gerador.h"
#include "dfe/leitor.h"

namespace {

struct Algoritmo { QStringView assinatura, digest; };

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

// One line whatever the document's indentation: a blank inside SignedInfo would break the signature.
QString elemento(const TSignature &assinatura, bool comCertificado, QStringView atributos)
{
    constexpr QStringView c14n = u"http://www.w3.org/TR/2001/REC-xml-c14n-20010315";
    const auto [metodo, digest] = algoritmo(assinatura.Digest);
    QString xml = u"<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\"" + atributos + u"><SignedInfo>"
                  u"<CanonicalizationMethod Algorithm=\"" + c14n + u"\" />"
                  u"<SignatureMethod Algorithm=\"" + metodo + u"\" />"
                  u"<Reference URI=\"" + assinatura.URI + u"\"><Transforms>"
                  u"<Transform Algorithm=\"http://www.w3.org/2000/09/xmldsig#enveloped-signature\" />"
                  u"<Transform Algorithm=\"" + c14n + u"\" /></Transforms>"
                  u"<DigestMethod Algorithm=\"" + digest + u"\" />"
                  u"<DigestValue>" + assinatura.DigestValue + u"</DigestValue></Reference></SignedInfo>"
                  u"<SignatureValue>" + assinatura.SignatureValue + u"</SignatureValue><KeyInfo>";
    if (comCertificado)
        xml += u"<X509Data><X509Certificate>" + assinatura.X509Certificate + u"</X509Certificate></X509Data>";
    return xml + u"</KeyInfo></Signature>";
}

} // namespace

void TSignature::GerarXML(TGerador &Gerador) const { Gerador.wTexto(elemento(*this, true, {})); }

void TSignature::ler(const TLeitor &Leitor)
{
    URI = Leitor.rAtributo("URI", "<Reference");
    Leitor.ler("DigestValue", DigestValue);
    Leitor.ler("SignatureValue", SignatureValue);
    Leitor.ler("X509Certificate", X509Certificate);
    const QString metodo = Leitor.rAtributo("Algorithm", "<SignatureMethod");
    Digest = metodo.endsWith(u"sha256")   ? TSSLDgst::dgstSHA256
             : metodo.endsWith(u"sha512") ? TSSLDgst::dgstSHA512
                                          : TSSLDgst::dgstSHA1;
}

QString ModeloAssinatura(const QString &URI, bool AddX509Data, const QString &IdSignature, TSSLDgst Digest)
{
    TSignature vazia;
    if (!URI.isEmpty()) vazia.URI = u'#' + URI;
    vazia.Digest = Digest;
    return elemento(vazia, AddX509Data, IdSignature);
}
