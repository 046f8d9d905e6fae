// A certification authority for tests: it gives out servers' certificates and companies' PKCS#12 files, as those of the
// fiscal documents are.
#pragma once

#include <QByteArray>
#include <QString>

#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/x509v3.h>

#include <memory>

class Autoridade
{
public:
    using Chave = std::shared_ptr<EVP_PKEY>;
    using Papel = std::shared_ptr<X509>;
    struct Emitido
    {
        Papel certificado;
        Chave chave;
    };

    explicit Autoridade(const char *nome = "AC TESTE RFB v5") : m_raiz(emitir(nome, {}, 3650, nullptr)) {}

    // One for the whole test program: keys take their time.
    static Autoridade &padrao()
    {
        static Autoridade unica;
        return unica;
    }

    // `alternativo` in OpenSSL's own notation, such as "IP:127.0.0.1".
    Emitido emitir(const QString &nome, const QByteArray &alternativo = {}, int dias = 365) const
    {
        return emitir(nome, alternativo, dias, &m_raiz);
    }

    QByteArray pem() const
    {
        const std::shared_ptr<BIO> texto(BIO_new(BIO_s_mem()), BIO_free_all);
        PEM_write_bio_X509(texto.get(), m_raiz.certificado.get());
        return conteudo(texto.get());
    }

    // `antigo`: with the ciphers that files of old had.
    QByteArray pfx(const Emitido &emitido, const QByteArray &senha, bool antigo = false) const
    {
        const std::shared_ptr<OSSL_LIB_CTX> biblioteca(OSSL_LIB_CTX_new(), OSSL_LIB_CTX_free);
        OSSL_PROVIDER *padrao = OSSL_PROVIDER_load(biblioteca.get(), "default");
        OSSL_PROVIDER *velha = OSSL_PROVIDER_load(biblioteca.get(), "legacy");
        const std::shared_ptr<STACK_OF(X509)> outros(sk_X509_new_null(), [](STACK_OF(X509) * p) { sk_X509_free(p); });
        sk_X509_push(outros.get(), m_raiz.certificado.get());
        const int cifra = antigo ? NID_pbe_WithSHA1And40BitRC2_CBC : NID_aes_256_cbc;
        const std::shared_ptr<PKCS12> arquivo(PKCS12_create_ex(senha.constData(), "empresa", emitido.chave.get(),
                                                               emitido.certificado.get(), outros.get(), cifra, cifra, 0,
                                                               0, 0, biblioteca.get(), nullptr),
                                              PKCS12_free);
        const std::shared_ptr<BIO> bytes(BIO_new(BIO_s_mem()), BIO_free_all);
        i2d_PKCS12_bio(bytes.get(), arquivo.get());
        OSSL_PROVIDER_unload(velha);
        OSSL_PROVIDER_unload(padrao);
        return conteudo(bytes.get());
    }

    // The certificate of the company that the sample documents belong to.
    static const QByteArray &pfxDaEmpresa()
    {
        static const QByteArray arquivo =
            padrao().pfx(padrao().emitir("TRANSPORTADORA TRES IRMAOS LTDA:11222333000181"), "1234");
        return arquivo;
    }

    const Emitido &raiz() const { return m_raiz; }

private:
    static QByteArray conteudo(BIO *bio)
    {
        char *inicio;
        const long tamanho = BIO_get_mem_data(bio, &inicio);
        return QByteArray(inicio, tamanho);
    }

    static Emitido emitir(const QString &nome, const QByteArray &alternativo, int dias, const Emitido *por)
    {
        static const Chave dosServidores(EVP_RSA_gen(2048), EVP_PKEY_free);
        Emitido novo{{X509_new(), X509_free},
                     alternativo.isEmpty() ? Chave(EVP_RSA_gen(2048), EVP_PKEY_free) : dosServidores};
        X509 *x = novo.certificado.get();
        static long serie = 0x4A00;
        X509_set_version(x, X509_VERSION_3);
        ASN1_INTEGER_set(X509_get_serialNumber(x), ++serie);
        X509_gmtime_adj(X509_getm_notBefore(x), -3600);
        X509_time_adj_ex(X509_getm_notAfter(x), dias, 0, nullptr);
        X509_set_pubkey(x, novo.chave.get());
        X509_NAME *titular = X509_get_subject_name(x);
        const auto campo = [&](const char *qual, const QString &valor) {
            X509_NAME_add_entry_by_txt(titular, qual, MBSTRING_UTF8,
                                       reinterpret_cast<const uchar *>(valor.toUtf8().constData()), -1, -1, 0);
        };
        campo("C", "BR");
        campo("O", "ICP-Brasil");
        campo("CN", nome);
        X509_set_issuer_name(x, por ? X509_get_subject_name(por->certificado.get()) : titular);
        const auto extensao = [&](int qual, const char *valor) {
            X509V3_CTX contexto;
            X509V3_set_ctx(&contexto, por ? por->certificado.get() : x, x, nullptr, nullptr, 0);
            if (X509_EXTENSION *e = X509V3_EXT_conf_nid(nullptr, &contexto, qual, valor)) {
                X509_add_ext(x, e, -1);
                X509_EXTENSION_free(e);
            }
        };
        extensao(NID_basic_constraints, por ? "critical,CA:FALSE" : "critical,CA:TRUE");
        if (!alternativo.isEmpty()) extensao(NID_subject_alt_name, alternativo.constData());
        X509_sign(x, por ? por->chave.get() : novo.chave.get(), EVP_sha256());
        return novo;
    }

    Emitido m_raiz;
};
