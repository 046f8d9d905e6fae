// Sending by SMTP, and keeping copies in folders by IMAP. All of it blocks, can be stopped from another thread, and
// throws NetError.
#pragma once

#include "net/transfer.h"

#include <QStringList>

struct MailMessage;

struct MailServer
{
    enum class Security { None, StartTls, Tls }; // never less than asked for
    enum class Login { Automatic, Plain, Login, CramMd5, None };

    QString host;
    int port = 0; // 0: the usual one
    Security security = Security::Tls;
    QString user, password;
    Login login = Login::Automatic;
    int patience = 30; // seconds
    int verdict = 600; // seconds for the answer to a whole message: some servers examine it first
    int attempts = 1;  // to reach it; what has begun to go out is never sent again

    // To every recipient, or to none. After NetError::Undecided nobody knows which.
    void send(const MailMessage &message, const QByteArray &rfc822, std::stop_token stop = {}) const;

    QStringList folders(std::stop_token stop = {}) const;
    // The folder is made when it isn't there.
    void keep(const QByteArray &rfc822, const QString &folder, std::stop_token stop = {}) const;

private:
    void deliver(const MailMessage &message, const QByteArray &rfc822, std::stop_token stop) const;
};
