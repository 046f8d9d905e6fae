#include "dfe/certificado.h"

#include "base/validator.h"
#include "dfe/excecao.h"

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/rsa.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <array>

namespace {

const uchar *cru(QByteArrayView bytes) { return reinterpret_cast<const uchar *>(bytes.data()); }
uchar *cru(QByteArray &bytes) { return reinterpret_cast<uchar *>(bytes.data()); }

const char *nomeDoDigest(TSSLDgst digest)
{
    constexpr const char *nomes[] = {"md2", "md4", "md5", "rmd160", "sha", "sha1", "sha256", "sha512"};
    return nomes[size_t(digest)];
}

// Looked up once: each look-up costs more than a short digest.
const EVP_MD *algoritmo(TSSLDgst digest)
{
    static const auto achados = [] {
        std::array<const EVP_MD *, 8> todos{};
        for (size_t i = 0; i < todos.size(); ++i)
            todos[i] =
                EVP_MD_fetch(nullptr, TSSLDgst(i) == TSSLDgst::dgstSHA ? "sha1" : nomeDoDigest(TSSLDgst(i)), nullptr);
        ERR_clear_error();
        return todos;
    }();
    if (const EVP_MD *achado = achados[size_t(digest)]) return achado;
    throw EBrDFeException(QStringLiteral("Erro ao carregar o digest: ") + QString::fromLatin1(nomeDoDigest(digest)));
}

QString hexadecimal(const uchar *bytes, int tamanho)
{
    return QString::fromLatin1(QByteArray(reinterpret_cast<const char *>(bytes), tamanho).toHex().toUpper());
}

QString nome(const X509_NAME *nome)
{
    const std::shared_ptr<BIO> texto(BIO_new(BIO_s_mem()), BIO_free_all);
    X509_NAME_print_ex(texto.get(), nome, 0, XN_FLAG_SEP_CPLUS_SPC | ASN1_STRFLGS_UTF8_CONVERT);
    char *inicio;
    const long tamanho = BIO_get_mem_data(texto.get(), &inicio);
    return QString::fromUtf8(inicio, tamanho);
}

// The holder's number among the certificate's alternative names: 2.16.76.1.3.3 holds a company's, 2.16.76.1.3.1 a
// person's, after the date of birth.
QString documentoDoTitular(X509 *certificado)
{
    const std::shared_ptr<GENERAL_NAMES> nomes(
        static_cast<GENERAL_NAMES *>(X509_get_ext_d2i(certificado, NID_subject_alt_name, nullptr, nullptr)),
        GENERAL_NAMES_free);
    constexpr unsigned long textos = B_ASN1_OCTET_STRING | B_ASN1_IA5STRING | B_ASN1_DIRECTORYSTRING;
    const auto valor = [&](const char *oid) -> QString {
        for (int i = 0; i < sk_GENERAL_NAME_num(nomes.get()); ++i) {
            const GENERAL_NAME *item = sk_GENERAL_NAME_value(nomes.get(), i);
            char este[64] = "";
            if (item->type != GEN_OTHERNAME) continue;
            OBJ_obj2txt(este, sizeof este, item->d.otherName->type_id, 1);
            const ASN1_TYPE *conteudo = item->d.otherName->value;
            if (qstrcmp(este, oid) != 0 || !(ASN1_tag2bit(conteudo->type) & textos)) continue;
            const ASN1_STRING *texto = conteudo->value.asn1_string;
            return QString::fromLatin1(reinterpret_cast<const char *>(ASN1_STRING_get0_data(texto)),
                                       ASN1_STRING_length(texto))
                .trimmed();
        }
        return {};
    };
    if (!nomes) return {};
    const QString empresa = valor("2.16.76.1.3.3");
    return empresa.isEmpty() ? valor("2.16.76.1.3.1").mid(8, 11) : empresa.left(14);
}

// While it lives, this thread's OpenSSL knows the ciphers of old files too, which the rest of the program has no use
// for.
class CifrasAntigas
{
public:
    CifrasAntigas() : m_antes(OSSL_LIB_CTX_set0_default(biblioteca())) {}
    ~CifrasAntigas() { OSSL_LIB_CTX_set0_default(m_antes); }
    CifrasAntigas(const CifrasAntigas &) = delete;
    CifrasAntigas &operator=(const CifrasAntigas &) = delete;

private:
    static OSSL_LIB_CTX *biblioteca()
    {
        static OSSL_LIB_CTX *unica = [] {
            OSSL_LIB_CTX *nova = OSSL_LIB_CTX_new();
            OSSL_PROVIDER_load(nova, "default");
            OSSL_PROVIDER_load(nova, "legacy");
            return nova;
        }();
        return unica;
    }

    OSSL_LIB_CTX *m_antes;
};

std::shared_ptr<X509> lerCertificado(QByteArrayView der)
{
    const uchar *inicio = cru(der);
    return {d2i_X509(nullptr, &inicio, long(der.size())), X509_free};
}

QByteArray emDer(const X509 *certificado)
{
    QByteArray der(i2d_X509(certificado, nullptr), Qt::Uninitialized);
    uchar *fim = cru(der);
    i2d_X509(certificado, &fim);
    return der;
}

} // namespace

// ---- What a certificate says --------------------------------------------------------------------------------------

void TDadosCertificado::setSubjectName(const QString &nome)
{
    SubjectName = nome;
    RazaoSocial.clear();
    CNPJ.clear();
    const qsizetype inicio = nome.indexOf(u"CN=");
    if (inicio < 0) return;
    const QString comum = nome.mid(inicio + 3);
    const qsizetype doisPontos = comum.indexOf(u':'), virgula = comum.indexOf(u',');
    RazaoSocial = comum.left(doisPontos >= 0 ? doisPontos : virgula);
    if (doisPontos < 0) return;
    for (const QChar c : comum.mid(doisPontos + 1, 14))
        if (c.isDigit()) CNPJ += c;
    if (!Validator::cnpj(CNPJ) && !Validator::cpf(CNPJ)) CNPJ.clear();
}

void TDadosCertificado::setIssuerName(const QString &nome)
{
    IssuerName = nome;
    const qsizetype inicio = nome.indexOf(u"CN=");
    const QString comum = inicio < 0 ? QString() : nome.mid(inicio + 3);
    const qsizetype geracao = comum.indexOf(u"RFB"); // "AC EXEMPLO RFB v5"
    Certificadora = comum.left(geracao >= 0 ? geracao : comum.indexOf(u',')).trimmed();
}

// ---- The certificate ----------------------------------------------------------------------------------------------

struct Certificado::OpenSSL
{
    std::array<std::shared_ptr<EVP_PKEY_CTX>, 8> assinatura; // ready to sign, by digest
};

Certificado::Certificado(const QByteArray &pfx, const QByteArray &senha)
{
    QByteArray derDaChave;
    QString motivo;
    {
        const CifrasAntigas cifras;
        const uchar *inicio = cru(pfx);
        const std::shared_ptr<PKCS12> arquivo(d2i_PKCS12(nullptr, &inicio, long(pfx.size())), PKCS12_free);
        EVP_PKEY *chave = nullptr;
        X509 *certificado = nullptr;
        STACK_OF(X509) *outros = nullptr;
        if (!arquivo) motivo = QStringLiteral("O arquivo não é um certificado .pfx ou .p12, ou está danificado.");
        else if (PKCS12_parse(arquivo.get(), senha.constData(), &chave, &certificado, &outros) != 1)
            motivo = QStringLiteral("Provavelmente a senha está errada.");
        else motivo = QStringLiteral("O arquivo não contém a chave privada: exporte-o de novo com ela.");
        if (certificado && chave) {
            m_certificado = lerCertificado(emDer(certificado));
            derDaChave.resize(i2d_PrivateKey(chave, nullptr));
            uchar *fim = cru(derDaChave);
            i2d_PrivateKey(chave, &fim);
        }
        for (int i = 0; i < sk_X509_num(outros); ++i)
            m_autoridades.push_back(lerCertificado(emDer(sk_X509_value(outros, i))));
        EVP_PKEY_free(chave);
        X509_free(certificado);
        sk_X509_pop_free(outros, X509_free);
    }
    // The key belongs to the program's own OpenSSL, where TLS can use it too.
    const uchar *inicio = cru(derDaChave);
    m_chave.reset(d2i_AutoPrivateKey(nullptr, &inicio, long(derDaChave.size())), EVP_PKEY_free);
    OPENSSL_cleanse(derDaChave.data(), size_t(derDaChave.size()));
    ERR_clear_error();
    if (!m_certificado || !m_chave)
        throw EBrDFeException(QStringLiteral("Erro ao ler informações do certificado.\r\n") + motivo);
    preencher();
    m_dados.Tipo = TSSLTipoCertificado::tpcA1;
}

Certificado::Certificado(const QString &derBase64)
    : m_certificado(lerCertificado(QByteArray::fromBase64(derBase64.toLatin1())))
{
    ERR_clear_error();
    if (!m_certificado) throw EBrDFeException(QStringLiteral("Certificado digital não carregado."));
    preencher();
}

Certificado::~Certificado() = default;

void Certificado::preencher()
{
    m_contexto = std::make_unique<OpenSSL>();
    X509 *certificado = m_certificado.get();
    const ASN1_INTEGER *serie = X509_get0_serialNumber(certificado);
    m_dados.NumeroSerie = hexadecimal(ASN1_STRING_get0_data(serie), ASN1_STRING_length(serie));
    uchar digest[EVP_MAX_MD_SIZE];
    unsigned tamanho = 0;
    X509_digest(certificado, EVP_sha1(), digest, &tamanho);
    m_dados.ThumbPrint = hexadecimal(digest, int(tamanho));
    m_dados.setSubjectName(nome(X509_get_subject_name(certificado)));
    m_dados.setIssuerName(nome(X509_get_issuer_name(certificado)));
    if (m_dados.CNPJ.isEmpty()) m_dados.CNPJ = documentoDoTitular(certificado);
    tm fim{};
    ASN1_TIME_to_tm(X509_get0_notAfter(certificado), &fim);
    m_dados.DataVenc = QDateTime(QDate(fim.tm_year + 1900, fim.tm_mon + 1, fim.tm_mday),
                                 QTime(fim.tm_hour, fim.tm_min, fim.tm_sec), Qt::UTC)
                           .toLocalTime();
    m_dados.DERBase64 = QString::fromLatin1(emDer(certificado).toBase64());
}

QByteArray Certificado::assinar(QByteArrayView texto, TSSLDgst digest) const
{
    const auto exigir = [](bool certo) {
        if (!certo) throw EBrDFeException(QStringLiteral("Falha ao assinar com a chave privada do certificado."));
    };
    exigir(temChave());
    const QByteArray resumo = Digest::calcular(texto, digest);
    auto &contexto = m_contexto->assinatura[size_t(digest)];
    if (!contexto) {
        contexto.reset(EVP_PKEY_CTX_new(m_chave.get(), nullptr), EVP_PKEY_CTX_free);
        exigir(EVP_PKEY_sign_init(contexto.get()) == 1
               && EVP_PKEY_CTX_set_rsa_padding(contexto.get(), RSA_PKCS1_PADDING) == 1
               && EVP_PKEY_CTX_set_signature_md(contexto.get(), algoritmo(digest)) == 1);
    }
    QByteArray assinatura(EVP_PKEY_get_size(m_chave.get()), Qt::Uninitialized);
    size_t tamanho = size_t(assinatura.size());
    exigir(EVP_PKEY_sign(contexto.get(), cru(assinatura), &tamanho, cru(resumo), size_t(resumo.size())) == 1);
    assinatura.resize(qsizetype(tamanho));
    return assinatura;
}

bool Certificado::conferir(QByteArrayView texto, TSSLDgst digest, const QByteArray &assinatura) const
{
    const QByteArray resumo = Digest::calcular(texto, digest);
    const std::shared_ptr<EVP_PKEY_CTX> contexto(EVP_PKEY_CTX_new(X509_get0_pubkey(m_certificado.get()), nullptr),
                                                 EVP_PKEY_CTX_free);
    const bool confere = contexto && EVP_PKEY_verify_init(contexto.get()) == 1
                         && EVP_PKEY_CTX_set_rsa_padding(contexto.get(), RSA_PKCS1_PADDING) == 1
                         && EVP_PKEY_CTX_set_signature_md(contexto.get(), algoritmo(digest)) == 1
                         && EVP_PKEY_verify(contexto.get(), cru(assinatura), size_t(assinatura.size()), cru(resumo),
                                            size_t(resumo.size()))
                                == 1;
    ERR_clear_error();
    return confere;
}

void Certificado::apresentar(void *contextoTLS) const
{
    auto *tls = static_cast<SSL_CTX *>(contextoTLS);
    SSL_CTX_use_certificate(tls, m_certificado.get());
    SSL_CTX_use_PrivateKey(tls, m_chave.get());
    for (const auto &autoridade : m_autoridades) SSL_CTX_add1_chain_cert(tls, autoridade.get());
}

// ---- Digests ------------------------------------------------------------------------------------------------------

QByteArray Digest::calcular(QByteArrayView texto, TSSLDgst digest)
{
    const EVP_MD *tipo = algoritmo(digest);
    QByteArray resumo(EVP_MD_get_size(tipo), Qt::Uninitialized);
    EVP_Digest(texto.data(), size_t(texto.size()), cru(resumo), nullptr, tipo, nullptr);
    return resumo;
}

QByteArray Digest::hmac(QByteArrayView texto, QByteArrayView chave, TSSLDgst digest)
{
    QByteArray resumo(EVP_MD_get_size(algoritmo(digest)), Qt::Uninitialized);
    HMAC(algoritmo(digest), chave.data(), int(chave.size()), cru(texto), size_t(texto.size()), cru(resumo), nullptr);
    return resumo;
}

QByteArray Digest::apresentar(const QByteArray &bytes, TSSLHashOutput saida)
{
    switch (saida) {
    case TSSLHashOutput::outHexa: return bytes.toHex().toUpper();
    case TSSLHashOutput::outBase64: return bytes.toBase64();
    default: return bytes;
    }
}
