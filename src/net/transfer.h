// One exchange with a server over libcurl, whatever the protocol. The server's certificate is always checked, by the
// roots of the system and those in Autoridades.pem in the program's folder; a silent server is given up; another thread
// may stop it; and what goes wrong is told in the user's words.
//
// It blocks: windows run it beside their own thread (app/forms/TelaEspera.h).
#pragma once

#include <QByteArray>
#include <QElapsedTimer>
#include <QString>

#include <curl/curl.h>

#include <functional>
#include <memory>
#include <stdexcept>
#include <stop_token>

class NetError : public std::runtime_error
{
public:
    // Undecided: everything was handed over, and no answer came. It may have been taken.
    enum Kind { Unreachable, Untrusted, LoginRefused, Refused, Stopped, Undecided };

    NetError(Kind kind, const QString &message, CURLcode code = CURLE_FAILED_INIT, const QString &detail = {})
        : std::runtime_error(message.toStdString()), m_kind(kind), m_code(code), m_detail(detail)
    {
    }
    Kind kind() const { return m_kind; }
    QString message() const { return QString::fromUtf8(what()); }
    // For who has words of his own: libcurl's reason, and what the server or libcurl said.
    CURLcode code() const { return m_code; }
    const QString &detail() const { return m_detail; }

private:
    Kind m_kind;
    CURLcode m_code;
    QString m_detail;
};

class Transfer
{
public:
    // `patience`: seconds to connect, and afterwards without a word.
    explicit Transfer(std::stop_token stop = {}, int patience = 30);
    Transfer(const Transfer &) = delete;
    Transfer &operator=(const Transfer &) = delete;

    template <class Value> Transfer &set(CURLoption option, Value value)
    {
        curl_easy_setopt(m_curl.get(), option, value);
        return *this;
    }
    template <class Value> Value info(CURLINFO what) const // of the latest run
    {
        Value value{};
        curl_easy_getinfo(m_curl.get(), what, &value);
        return value;
    }
    // Puts our own certificate into the SSL_CTX of each connection, for a server that asks who we are.
    std::function<void(void *tls)> identify;

    // What the next runs send. `verdict`: seconds to wait for the answer to the whole, when others take less.
    Transfer &upload(const QByteArray &content, int verdict = 0);
    bool hasSent() const { return m_sent > 0; } // some of it, in the latest run
    bool hasSentAll() const { return hasSent() && m_sent == m_upload.size(); }

    // What the server sent. The connection stays open for the next run. Throws NetError.
    QByteArray run(const QByteArray &url);

    // "smtps://servidor:465", from what a person typed as the server's name. Throws NetError.
    static QByteArray url(const char *scheme, const QString &host, int port);

private:
    static CURLcode secure(CURL *, void *tls, void *transfer);
    static size_t read(char *bytes, size_t, size_t room, void *transfer);
    static size_t write(char *bytes, size_t, size_t size, void *transfer);
    static int said(CURL *, curl_infotype kind, char *text, size_t size, void *transfer);
    static size_t answer(char *bytes, size_t, size_t size, void *transfer);
    static int progress(void *transfer, curl_off_t, curl_off_t down, curl_off_t, curl_off_t up);

    std::stop_token m_stop;
    int m_patience, m_verdict = 0;
    QElapsedTimer m_lastMove;
    curl_off_t m_moved = 0;
    bool m_silent = false, m_refusalGoesOn = false;
    QByteArray m_upload, m_received, m_refusal, m_recipient;
    qsizetype m_sent = 0;
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> m_curl;
};
