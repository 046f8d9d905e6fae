// Requests to web servers, over checked TLS only (transfer.h). One object is one visit: it keeps the servers' cookies
// and its connection from one request to the next.
//
//     Https site(stop);
//     const Https::Reply reply = site.get(address, {"Authorization: " + token});
//     if (reply.status == 200) ... reply.body
#pragma once

#include "net/transfer.h"

#include <QStringList>

class Https : public Transfer
{
public:
    explicit Https(std::stop_token stop = {}, int patience = 30);

    struct Reply
    {
        int status;
        QByteArray body;
    };
    // The reply, whatever its status; without one they throw NetError. `headers` are whole lines. A redirection is
    // followed by a GET: a body goes to its own address only, the headers to their own server only.
    Reply get(const QString &url, const QStringList &headers = {});
    Reply post(const QString &url, const QByteArray &body, const QStringList &headers = {}); // a form, if not said

    void setCookie(const QString &url, const QByteArray &cookie); // "flag=1", as if that server had set it
    int status() const;                                           // the latest; also of a reply that broke off

private:
    Reply follow(const QString &url, const QStringList &headers);
    QByteArray request(const QByteArray &url, const QStringList &headers);
};
