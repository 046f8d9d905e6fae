#include "net/https.h"

#include <QScopeGuard>
#include <QUrl>

namespace {

constexpr int mostRedirections = 10;

} // namespace

Https::Https(std::stop_token stop, int patience) : Transfer(std::move(stop), patience)
{
    set(CURLOPT_PROTOCOLS_STR, "https").set(CURLOPT_DEFAULT_PROTOCOL, "https");
    set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    set(CURLOPT_COOKIEFILE, ""); // no file: they are kept in memory
}

Https::Reply Https::get(const QString &url, const QStringList &headers)
{
    set(CURLOPT_HTTPGET, 1L);
    return follow(url, headers);
}

Https::Reply Https::post(const QString &url, const QByteArray &body, const QStringList &headers)
{
    set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size())).set(CURLOPT_COPYPOSTFIELDS, body.constData());
    return follow(url, headers);
}

void Https::setCookie(const QString &url, const QByteArray &cookie)
{
    const QByteArray line =
        "Set-Cookie: " + cookie + "; path=/; domain=" + QUrl(url).host(QUrl::FullyEncoded).toLatin1();
    set(CURLOPT_COOKIELIST, line.constData());
}

int Https::status() const { return int(info<long>(CURLINFO_RESPONSE_CODE)); }

Https::Reply Https::follow(const QString &url, const QStringList &headers)
{
    QByteArray body = request(url.toUtf8(), headers);
    for (int followed = 0; followed < mostRedirections; ++followed) {
        const QByteArray next = info<const char *>(CURLINFO_REDIRECT_URL);
        if (next.isEmpty()) break;
        const bool sameServer = QUrl::fromEncoded(next).authority() == QUrl(url).authority();
        set(CURLOPT_HTTPGET, 1L);
        body = request(next, sameServer ? headers : QStringList());
    }
    return {status(), body};
}

QByteArray Https::request(const QByteArray &url, const QStringList &headers)
{
    curl_slist *lines = curl_slist_append(nullptr, "Expect:"); // nobody waits for leave to send
    const auto release = qScopeGuard([&] {
        set(CURLOPT_HTTPHEADER, nullptr);
        curl_slist_free_all(lines);
    });
    for (QString line : headers)
        lines = curl_slist_append(lines, line.remove(u'\r').remove(u'\n').toUtf8().constData());
    return set(CURLOPT_HTTPHEADER, lines).run(url);
}
