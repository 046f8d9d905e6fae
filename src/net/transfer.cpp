#include "net/transfer.h"

#include "base/clock.h"
#include "base/paths.h"

#include <QFile>
#include <QUrl>

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <cstring>
#include <memory>
#include <utility>

namespace {

struct Failure
{
    CURLcode code;
    NetError::Kind kind;
    const char *text;
};
constexpr Failure failures[] = {
    {CURLE_COULDNT_RESOLVE_HOST, NetError::Unreachable, "O servidor não foi encontrado"},
    {CURLE_COULDNT_CONNECT, NetError::Unreachable, "O servidor não aceitou a conexão"},
    {CURLE_OPERATION_TIMEDOUT, NetError::Unreachable, "O servidor não respondeu a tempo"},
    {CURLE_GOT_NOTHING, NetError::Unreachable, "O servidor encerrou a conexão"},
    {CURLE_RECV_ERROR, NetError::Unreachable, "O servidor encerrou a conexão"},
    {CURLE_SEND_ERROR, NetError::Unreachable, "O servidor encerrou a conexão"},
    {CURLE_PARTIAL_FILE, NetError::Unreachable, "O servidor encerrou a conexão"},
    {CURLE_SSL_CONNECT_ERROR, NetError::Unreachable, "O servidor não aceitou uma conexão segura nesta porta"},
    {CURLE_USE_SSL_FAILED, NetError::Untrusted, "O servidor não oferece conexão segura nesta porta"},
    {CURLE_PEER_FAILED_VERIFICATION, NetError::Untrusted, "O certificado do servidor não é confiável"},
    {CURLE_SSL_CACERT_BADFILE, NetError::Untrusted, "Os certificados das autoridades não puderam ser lidos"},
    {CURLE_UNSUPPORTED_PROTOCOL, NetError::Untrusted, "O endereço não é de uma conexão segura"},
    {CURLE_LOGIN_DENIED, NetError::LoginRefused, "O servidor recusou o usuário ou a senha"},
    {CURLE_REMOTE_ACCESS_DENIED, NetError::Refused, "O servidor negou o acesso"},
    {CURLE_REMOTE_DISK_FULL, NetError::Refused, "O disco do servidor está cheio"},
    {CURLE_ABORTED_BY_CALLBACK, NetError::Stopped, "Cancelado pelo usuário"},
};

// "550 No such user" or "A002 NO [OVERQUOTA] ...", from mail and file servers.
bool isRefusal(const QByteArray &answer)
{
    const QByteArrayList words = answer.split(' ');
    const QByteArray &first = words[0], second = words.value(1);
    return second == "NO" || second == "BAD" || (first.size() == 3 && (first[0] == '4' || first[0] == '5'));
}

QString rootsFile() { return Paths::real(QStringLiteral("Autoridades.pem")); }

// It is put together by hand from the authorities' files: a certificate may begin on the last line of the one before.
bool loadRoots(X509_STORE *roots, const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return false;
    const QByteArray text = file.readAll().replace("-----BEGIN", "\n-----BEGIN");
    const std::shared_ptr<BIO> source(BIO_new_mem_buf(text.constData(), int(text.size())), BIO_free);
    int count = 0;
    for (; X509 *root = PEM_read_bio_X509_AUX(source.get(), nullptr, nullptr, nullptr); ++count) {
        X509_STORE_add_cert(roots, root);
        X509_free(root);
    }
    const bool isWhole = ERR_GET_REASON(ERR_peek_last_error()) == PEM_R_NO_START_LINE;
    ERR_clear_error();
    return count > 0 && isWhole;
}

} // namespace

Transfer::Transfer(std::stop_token stop, int patience)
    : m_stop(std::move(stop)), m_patience(patience), m_curl(nullptr, curl_easy_cleanup)
{
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (ready == CURLE_OK) m_curl.reset(curl_easy_init());
    if (!m_curl) throw NetError(NetError::Unreachable, QStringLiteral("A rede não está disponível"));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_CONNECTTIMEOUT, long(patience)).set(CURLOPT_SERVER_RESPONSE_TIMEOUT, long(patience));
    set(CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_2));
    set(CURLOPT_SSL_CTX_FUNCTION, secure).set(CURLOPT_SSL_CTX_DATA, this);
    set(CURLOPT_WRITEFUNCTION, write).set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_HEADERFUNCTION, answer).set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_NOPROGRESS, 0L).set(CURLOPT_XFERINFOFUNCTION, progress).set(CURLOPT_XFERINFODATA, this);
    set(CURLOPT_VERBOSE, 1L).set(CURLOPT_DEBUGFUNCTION, said).set(CURLOPT_DEBUGDATA, this);
}

Transfer &Transfer::upload(const QByteArray &content, int verdict)
{
    m_upload = content;
    m_sent = 0;
    m_verdict = qMax(verdict, m_patience);
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, long(m_verdict)); // progress() keeps the other answers to their time
    return set(CURLOPT_UPLOAD, 1L)
        .set(CURLOPT_READFUNCTION, read)
        .set(CURLOPT_READDATA, this)
        .set(CURLOPT_INFILESIZE_LARGE, curl_off_t(content.size()));
}

QByteArray Transfer::run(const QByteArray &url)
{
    m_received.clear();
    m_refusal.clear();
    m_recipient.clear();
    m_refusalGoesOn = false;
    m_sent = 0;
    char reason[CURL_ERROR_SIZE] = "";
    set(CURLOPT_URL, url.constData()).set(CURLOPT_ERRORBUFFER, reason);
    m_lastMove.start();
    m_moved = 0;
    m_silent = false;
    CURLcode result = curl_easy_perform(m_curl.get());
    if (m_silent) result = CURLE_OPERATION_TIMEDOUT;
    // A router whose own line is down answers nobody who asks it for a name.
    if (result == CURLE_OPERATION_TIMEDOUT && info<curl_off_t>(CURLINFO_NAMELOOKUP_TIME_T) == 0)
        result = CURLE_COULDNT_RESOLVE_HOST;
    set(CURLOPT_ERRORBUFFER, nullptr);
    if (result == CURLE_OK) return std::move(m_received);

    // What the server said tells more than what libcurl does.
    const QByteArray problem = *reason ? reason : curl_easy_strerror(result);
    QString detail = QString::fromUtf8(m_refusal.isEmpty() ? problem : m_refusal);
    if (result == CURLE_SSL_CACERT_BADFILE && QFile::exists(rootsFile())) detail = rootsFile();
    if (result == CURLE_COULDNT_RESOLVE_HOST)
        detail += QStringLiteral(". Se este endereço está certo, o computador está sem internet");
    const long verdict = result == CURLE_PEER_FAILED_VERIFICATION ? info<long>(CURLINFO_SSL_VERIFYRESULT) : X509_V_OK;
    if (verdict == X509_V_ERR_CERT_NOT_YET_VALID || verdict == X509_V_ERR_CERT_HAS_EXPIRED)
        detail += QStringLiteral(". Para este computador hoje é %1: se não for, acerte a data dele")
                      .arg(Clock::today().toString(u"dd/MM/yyyy"));
    else if (verdict > X509_V_ERR_UNSPECIFIED)
        detail += QStringLiteral(". Se o servidor usa a cadeia ICP-Brasil ou outra que este computador não conhece, "
                                 "grave os certificados dela em ")
                  + rootsFile();
    for (const Failure &failure : failures) {
        if (failure.code != result || (failure.kind == NetError::Unreachable && !m_refusal.isEmpty())) continue;
        const QString text = QString::fromUtf8(failure.text);
        throw NetError(failure.kind,
                       failure.kind == NetError::Stopped ? text : QStringLiteral("%1 (%2)").arg(text, detail), result,
                       detail);
    }
    throw NetError(NetError::Refused, detail, result, detail);
}

QByteArray Transfer::url(const char *scheme, const QString &host, int port)
{
    QUrl url;
    url.setScheme(QLatin1String(scheme));
    url.setHost(host.trimmed());
    url.setPort(port > 0 && port < 65536 ? port : -1);
    if (host.trimmed().isEmpty())
        throw NetError(NetError::Unreachable, QStringLiteral("O servidor ainda não foi informado nos parâmetros"));
    if (!url.isValid() || url.host().isEmpty())
        throw NetError(NetError::Unreachable, QStringLiteral("\"%1\" não é o nome de um servidor").arg(host));
    return url.toEncoded();
}

// ---- What libcurl calls -------------------------------------------------------------------------------------------

CURLcode Transfer::secure(CURL *, void *tls, void *transfer)
{
    X509_STORE *roots = SSL_CTX_get_cert_store(static_cast<SSL_CTX *>(tls));
    const QString file = rootsFile();
    if (QFile::exists(file) && !loadRoots(roots, file)) return CURLE_SSL_CACERT_BADFILE;
    if (const auto &identify = static_cast<Transfer *>(transfer)->identify) identify(tls);
    return CURLE_OK;
}

size_t Transfer::read(char *bytes, size_t, size_t room, void *transfer)
{
    auto &self = *static_cast<Transfer *>(transfer);
    if (self.m_sent == 0) self.m_refusal.clear(); // whatever it was, the server wants the content
    const qsizetype size = qMin(qsizetype(room), self.m_upload.size() - self.m_sent);
    std::memcpy(bytes, self.m_upload.constData() + self.m_sent, size_t(size));
    self.m_sent += size;
    return size_t(size);
}

size_t Transfer::write(char *bytes, size_t, size_t size, void *transfer)
{
    static_cast<Transfer *>(transfer)->m_received.append(bytes, qsizetype(size));
    return size;
}

// A mail server's refusal doesn't say of whom it speaks.
int Transfer::said(CURL *, curl_infotype kind, char *text, size_t size, void *transfer)
{
    if (kind != CURLINFO_HEADER_OUT) return 0;
    const QByteArray line = QByteArray(text, qsizetype(size)).trimmed(), recipient = "RCPT TO:<";
    static_cast<Transfer *>(transfer)->m_recipient =
        line.startsWith(recipient) ? line.mid(recipient.size()).chopped(1) + ": " : QByteArray();
    return 0;
}

size_t Transfer::answer(char *bytes, size_t, size_t size, void *transfer)
{
    const QByteArray line = QByteArray(bytes, qsizetype(size)).trimmed();
    auto &self = *static_cast<Transfer *>(transfer);
    self.m_lastMove.start();
    const bool goesOn = line.mid(3, 1) == "-"; // "550-Esta caixa postal", "550 não existe"
    if (isRefusal(goesOn ? line.left(3) : line)) {
        self.m_refusal = self.m_refusalGoesOn ? self.m_refusal + ' ' + line.mid(4) : self.m_recipient + line;
        self.m_refusalGoesOn = goesOn;
    }
    return size;
}

// Called at least once a second. libcurl's own limit goes by the average speed of the latest seconds, and so waits
// longer.
int Transfer::progress(void *transfer, curl_off_t, curl_off_t down, curl_off_t, curl_off_t up)
{
    auto &self = *static_cast<Transfer *>(transfer);
    if (std::exchange(self.m_moved, down + up) != down + up) self.m_lastMove.start();
    const int patience = self.hasSentAll() ? self.m_verdict : self.m_patience;
    self.m_silent = patience > 0 && self.m_lastMove.hasExpired(patience * 1000LL);
    return self.m_silent || self.m_stop.stop_requested();
}
