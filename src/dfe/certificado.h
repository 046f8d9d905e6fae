// A company's certificate and its private key, as a PKCS#12 file holds them; the digests and signatures made with it.
#pragma once

#include "dfe/signature.h"

#include <QByteArray>
#include <QDateTime>
#include <QString>

#include <memory>
#include <vector>

using EVP_PKEY = struct evp_pkey_st;
using X509 = struct x509_st;

enum class TSSLTipoCertificado : quint8 { tpcDesconhecido, tpcA1, tpcA3 }; // A1: the key is a file, A3: a card or token
enum class TSSLHashOutput : quint8 { outHexa, outBase64, outBinary };

struct TDadosCertificado
{
    QString ThumbPrint, NumeroSerie;        // upper-case hexadecimal
    QString SubjectName, RazaoSocial, CNPJ; // a CNPJ, or the CPF of a person
    QString IssuerName, Certificadora;
    QDateTime DataVenc;
    QString DERBase64;
    TSSLTipoCertificado Tipo = TSSLTipoCertificado::tpcDesconhecido;

    // What the names say about holder and issuer.
    void setSubjectName(const QString &nome);
    void setIssuerName(const QString &nome);
};

class Certificado
{
public:
    // Old files are encrypted in ways that OpenSSL no longer takes by itself; they open all the same.
    Certificado(const QByteArray &pfx, const QByteArray &senha);
    explicit Certificado(const QString &derBase64); // public part only; throws when it is no certificate
    ~Certificado();

    const TDadosCertificado &dados() const { return m_dados; }
    bool temChave() const { return m_chave != nullptr; }

    // RSA signature (PKCS#1 v1.5) of the text's digest. One thread at a time.
    QByteArray assinar(QByteArrayView texto, TSSLDgst digest) const;
    bool conferir(QByteArrayView texto, TSSLDgst digest, const QByteArray &assinatura) const;

    // Makes a TLS context (SSL_CTX) present this certificate, with the authorities between it and its root.
    void apresentar(void *contextoTLS) const;

private:
    struct OpenSSL; // what it keeps open
    void preencher();

    std::shared_ptr<X509> m_certificado;
    std::shared_ptr<EVP_PKEY> m_chave;
    std::vector<std::shared_ptr<X509>> m_autoridades;
    mutable std::unique_ptr<OpenSSL> m_contexto;
    TDadosCertificado m_dados;
};

namespace Digest {

QByteArray calcular(QByteArrayView texto, TSSLDgst digest); // raw bytes; throws for a digest that OpenSSL lacks
QByteArray hmac(QByteArrayView texto, QByteArrayView chave, TSSLDgst digest);
QByteArray apresentar(const QByteArray &bytes, TSSLHashOutput saida);

} // namespace Digest
