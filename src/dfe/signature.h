// The XML signature of a document. The signer puts the Signature element into the document empty and fills it; a document
// that is written again appends it with the values it already has.
#pragma once

#include <QString>

class TGerador;
class TLeitor;

enum class TSSLDgst : quint8 { dgstMD2, dgstMD4, dgstMD5, dgstRMD160, dgstSHA, dgstSHA1, dgstSHA256, dgstSHA512 };

class TSignature
{
public:
    QString URI; // of the signed element, with its "#"
    QString DigestValue, SignatureValue, X509Certificate;
    TSSLDgst Digest = TSSLDgst::dgstSHA1; // what it was signed with

    void Clear() { *this = {}; }
    bool assinada() const { return !DigestValue.isEmpty() && !SignatureValue.isEmpty() && !X509Certificate.isEmpty(); }

    void GerarXML(TGerador &Gerador) const; // appends the element
    void ler(const TLeitor &Leitor);        // the first signature in the reader's group
};

// The empty element, for the signer to fill in.
QString ModeloAssinatura(const QString &URI, bool AddX509Data = true, const QString &IdSignature = {},
                         TSSLDgst Digest = TSSLDgst::dgstSHA1);
