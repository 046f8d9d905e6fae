// The XML signature of a document. A document that is written again appends it with the values it already has.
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

    // The element, in one line whatever the document's indentation: a blank in SignedInfo would break the signature.
    QString XML(QStringView atributos = {}, bool comCertificado = true) const;
    void GerarXML(TGerador &Gerador) const; // appends it to a document

    void ler(const TLeitor &Leitor); // the first signature in the reader's group

    // What is signed: SignedInfo in canonical form, with the namespaces that it inherits ("" or " xmlns:a=...").
    QString SignedInfoCanonico(QStringView espacosHerdados = {}) const;

    bool operator==(const TSignature &) const = default;
};

// What the signature in a text was made with; throws for a digest that isn't used here.
TSSLDgst LerAlgoritmoAssinatura(const QString &xml);

// The empty element, for the signer to fill in.
QString ModeloAssinatura(const QString &URI, bool AddX509Data = true, const QString &IdSignature = {},
                         TSSLDgst Digest = TSSLDgst::dgstSHA1);
