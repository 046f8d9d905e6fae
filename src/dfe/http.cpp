#include "dfe/http.h"

#include "base/paths.h"
#include "dfe/certificado.h"

#include <QFile>

#include <curl/curl.h>
#include <openssl/ssl.h>

namespace {

// Known failures have the numbers and texts that users and support know them by.
struct Falha
{
    CURLcode curl;
    int codigo;
    const char *texto;
};
constexpr Falha falhas[] = {
    {CURLE_OPERATION_TIMEDOUT, TDFeHttp::tempoEsgotado, "TimeOut de Requisição"},
    {CURLE_COULDNT_RESOLVE_HOST, 12007, "O nome do servidor não pode ser resolvido"},
    {CURLE_COULDNT_RESOLVE_PROXY, 12007, "O nome do servidor não pode ser resolvido"},
    {CURLE_COULDNT_CONNECT, 12029, "Conexão com o Servidor falhou"},
    {CURLE_GOT_NOTHING, 12030,
     "A conexão com o servidor foi redefinida ou encerrada, ou um protocolo SSL incompatível "
     "foi encontrado"},
    {CURLE_RECV_ERROR, 12031, "A conexão com o servidor foi redefinida"},
    {CURLE_PEER_FAILED_VERIFICATION, 12045, "Certificado raiz não é confiável pelo provedor de confiança"},
    {CURLE_SSL_CONNECT_ERROR, 12157, "Erro relacionado ao Canal Seguro"},
    {CURLE_ABORTED_BY_CALLBACK, 12017, "Conexão foi abortada"},
};

size_t receberCorpo(char *bytes, size_t, size_t tamanho, void *resposta)
{
    static_cast<RespostaHttp *>(resposta)->corpo.append(bytes, qsizetype(tamanho));
    return tamanho;
}

size_t receberCabecalho(char *bytes, size_t, size_t tamanho, void *resposta)
{
    const QString linha = QString::fromLatin1(bytes, qsizetype(tamanho)).trimmed();
    QStringList &cabecalhos = static_cast<RespostaHttp *>(resposta)->cabecalhos;
    if (linha.startsWith(u"HTTP/")) cabecalhos.clear(); // the answer after a redirection counts
    if (!linha.isEmpty()) cabecalhos << linha;
    return tamanho;
}

int continuar(void *abortar, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
{
    return static_cast<std::atomic<bool> *>(abortar)->load();
}

CURLcode prepararTLS(CURL *, void *contexto, void *certificado)
{
    const QByteArray autoridades = QFile::encodeName(Paths::real(QStringLiteral("Autoridades.pem")));
    if (QFile::exists(QFile::decodeName(autoridades)))
        X509_STORE_load_file(SSL_CTX_get_cert_store(static_cast<SSL_CTX *>(contexto)), autoridades.constData());
    if (certificado) static_cast<const Certificado *>(certificado)->apresentar(contexto);
    return CURLE_OK;
}

} // namespace

void TDFeHttp::Abortar() { m_abortar = true; }

RespostaHttp TDFeHttp::trocar(const PedidoHttp &pedido)
{
    const std::lock_guard guarda(m_emUso);
    m_abortar = false;
    static const CURLcode pronta = curl_global_init(CURL_GLOBAL_DEFAULT);
    Q_UNUSED(pronta)
    // A connection of its own each time: over an old one that the server has just closed a document could go out twice.
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> conexao(curl_easy_init(), curl_easy_cleanup);
    CURL *curl = conexao.get();

    RespostaHttp resposta;
    char erro[CURL_ERROR_SIZE] = "";
    curl_easy_setopt(curl, CURLOPT_URL, pedido.URL.toUtf8().constData());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "https,http");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(curl, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "Synapse OpenSSL Br/1.0");
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(pedido.TimeOut));
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, erro);

    if (!pedido.ProxyHost.isEmpty()) {
        const QString porta = pedido.ProxyPort.toInt() > 0 ? u':' + pedido.ProxyPort : QString();
        curl_easy_setopt(curl, CURLOPT_PROXY, QString(pedido.ProxyHost + porta).toUtf8().constData());
    }
    if (!pedido.ProxyUser.trimmed().isEmpty()) {
        curl_easy_setopt(curl, CURLOPT_PROXYUSERNAME, pedido.ProxyUser.toUtf8().constData());
        curl_easy_setopt(curl, CURLOPT_PROXYPASSWORD, pedido.ProxyPass.constData());
    }

    curl_easy_setopt(curl, CURLOPT_SSLVERSION,
                     long(pedido.somenteTLS13 ? CURL_SSLVERSION_TLSv1_3 : CURL_SSLVERSION_TLSv1_2));
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, prepararTLS);
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_DATA, const_cast<Certificado *>(pedido.certificado.get()));

    curl_slist *linhas = curl_slist_append(nullptr, "Expect:"); // nobody waits for leave to send
    const auto cabecalho = [&](const QString &linha) {
        linhas = curl_slist_append(linhas, linha.toUtf8().constData());
    };
    if (!pedido.MimeType.isEmpty()) cabecalho(u"Content-Type: " + pedido.MimeType);
    if (!pedido.SoapAction.isEmpty()) cabecalho(u"SOAPAction: \"" + pedido.SoapAction + u'"');
    for (const QString &linha : pedido.cabecalhos) cabecalho(linha);
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> guardadas(linhas, curl_slist_free_all);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, linhas);

    if (pedido.metodo != "GET") {
        curl_easy_setopt(curl, CURLOPT_POST, 1L);
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, pedido.corpo.constData());
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(pedido.corpo.size()));
    }
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, receberCorpo);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &resposta);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, receberCabecalho);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &resposta);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, continuar);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &m_abortar);

    const CURLcode resultado = curl_easy_perform(curl);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    resposta.status = int(status);
    if (resultado == CURLE_OK) return resposta;

    resposta.erroInterno = resultado;
    resposta.descricao = QString::fromUtf8(*erro ? erro : curl_easy_strerror(resultado));
    for (const Falha &falha : falhas) {
        if (falha.curl != resultado) continue;
        resposta.erroInterno = falha.codigo;
        resposta.descricao = QStringLiteral("%1 (%2)").arg(QString::fromUtf8(falha.texto), resposta.descricao);
    }
    resposta.descricao.prepend(QStringLiteral("Erro: %1 - ").arg(resposta.erroInterno));
    return resposta;
}
