#include "net/mailserver.h"

#include "net/mailmessage.h"

#include <QStringDecoder>
#include <QStringEncoder>

namespace {

void introduce(Transfer &transfer, const MailServer &server)
{
    using Login = MailServer::Login;
    const bool open = server.security == MailServer::Security::None;
    transfer.set(CURLOPT_USE_SSL, long(open ? CURLUSESSL_NONE : CURLUSESSL_ALL));
    // Kept, a connection takes its leave when nobody can stop it any more, and waits for the server's answer to that.
    transfer.set(CURLOPT_FORBID_REUSE, 1L);
    if (server.login == Login::None || server.user.isEmpty()) return;
    transfer.set(CURLOPT_USERNAME, server.user.toUtf8().constData())
        .set(CURLOPT_PASSWORD, server.password.toUtf8().constData());
    if (server.login != Login::Automatic)
        transfer.set(CURLOPT_LOGIN_OPTIONS, server.login == Login::Plain   ? "AUTH=PLAIN"
                                            : server.login == Login::Login ? "AUTH=LOGIN"
                                                                           : "AUTH=CRAM-MD5");
}

QByteArray address(const MailServer &server, const char *plain, const char *secure)
{
    return Transfer::url(server.security == MailServer::Security::Tls ? secure : plain, server.host, server.port);
}

QByteArray mailbox(const QString &address)
{
    const QString checked = MailMessage::checked(address);
    if (checked.isEmpty())
        throw NetError(NetError::Refused, QStringLiteral("\"%1\" não é um endereço de e-mail").arg(address));
    return checked.toLatin1();
}

// ---- Names of IMAP folders travel in an alphabet of their own: "&" begins and "-" ends what is not ASCII ------------

QByteArray encodeFolder(const QString &name)
{
    QByteArray result;
    QString special;
    const auto flush = [&] {
        if (special.isEmpty()) return;
        const QByteArray utf16 = QStringEncoder(QStringEncoder::Utf16BE)(std::exchange(special, {}));
        result += '&' + utf16.toBase64(QByteArray::OmitTrailingEquals).replace('/', ',') + '-';
    };
    for (const QChar c : name) {
        if (c < u' ' || c > u'~') {
            special += c;
            continue;
        }
        flush();
        result += c == u'&' ? QByteArray("&-") : QByteArray(1, c.toLatin1());
    }
    flush();
    return result;
}

QString decodeFolder(const QByteArray &name)
{
    QString result;
    for (qsizetype i = 0; i < name.size(); ++i) {
        const qsizetype end = name[i] == '&' ? name.indexOf('-', i) : -1;
        if (end < 0) {
            result += QLatin1Char(name[i]);
            continue;
        }
        const QByteArray special = QByteArray::fromBase64(name.mid(i + 1, end - i - 1).replace(',', '/'));
        result += special.isEmpty() ? QStringLiteral("&") : QStringDecoder(QStringDecoder::Utf16BE)(special);
        i = end;
    }
    return result;
}

QByteArray quoted(QByteArray text) { return '"' + text.replace('\\', "\\\\").replace('"', "\\\"") + '"'; }

// The last word of: * LIST (\HasNoChildren) "/" "Itens Enviados"
QByteArray folderOf(const QByteArray &line)
{
    if (!line.endsWith('"')) return line.mid(line.lastIndexOf(' ') + 1);
    QByteArray name;
    for (qsizetype i = line.size() - 2; i >= 0 && (line[i] != '"' || line[i - 1] == '\\'); --i) name.prepend(line[i]);
    return name.replace("\\\"", "\"").replace("\\\\", "\\");
}

} // namespace

void MailServer::send(const MailMessage &message, const QByteArray &rfc822, std::stop_token stop) const
{
    try {
        deliver(message, rfc822, stop);
    } catch (const NetError &error) {
        // It names one of them, and the others would be thought to have the message.
        if (error.kind() != NetError::Refused || message.recipients().size() < 2) throw;
        throw NetError(error.kind(), error.message() + "\r\nO e-mail não foi enviado a ninguém.", error.code(),
                       error.detail());
    }
}

void MailServer::deliver(const MailMessage &message, const QByteArray &rfc822, std::stop_token stop) const
{
    const QByteArray from = '<' + mailbox(message.from) + '>';
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> to(nullptr, curl_slist_free_all);
    for (const QString &recipient : message.recipients()) {
        const QByteArray address = '<' + mailbox(recipient) + '>';
        to.reset(curl_slist_append(to.release(), address.constData()));
    }
    if (!to) throw NetError(NetError::Refused, QStringLiteral("Falta o destinatário"));

    Transfer smtp(stop, patience);
    introduce(smtp, *this);
    smtp.set(CURLOPT_MAIL_FROM, from.constData()).set(CURLOPT_MAIL_RCPT, to.get()).upload(rfc822, verdict);
    for (int attempt = 1;; ++attempt) {
        try {
            smtp.run(address(*this, "smtp", "smtps"));
            return;
        } catch (const NetError &error) {
            const bool answered = error.kind() != NetError::Unreachable && error.kind() != NetError::Stopped;
            if (smtp.hasSentAll() && !answered)
                throw NetError(NetError::Undecided,
                               "Não se sabe se o e-mail foi entregue. Confira antes de enviá-lo de novo: "
                                   + error.message(),
                               error.code(), error.detail());
            if (attempt == attempts || error.kind() != NetError::Unreachable || smtp.hasSent()) throw;
        }
    }
}

QStringList MailServer::folders(std::stop_token stop) const
{
    Transfer imap(stop, patience);
    introduce(imap, *this);
    imap.set(CURLOPT_CUSTOMREQUEST, "LIST \"\" *");
    QStringList names;
    for (const QByteArray &line : imap.run(address(*this, "imap", "imaps")).split('\n'))
        if (line.startsWith("* LIST ")) names << decodeFolder(folderOf(line.trimmed()));
    return names;
}

void MailServer::keep(const QByteArray &rfc822, const QString &folder, std::stop_token stop) const
{
    const QByteArray server = address(*this, "imap", "imaps"), name = encodeFolder(folder);
    const QByteArray place = server + '/' + name.toPercentEncoding();
    const auto append = [&] {
        Transfer imap(stop, patience);
        introduce(imap, *this);
#ifdef CURLULFLAG_SEEN // a libcurl that has it leaves the copy unread otherwise
        imap.set(CURLOPT_UPLOAD_FLAGS, CURLULFLAG_SEEN);
#endif
        imap.upload(rfc822).run(place);
    };
    try {
        append();
    } catch (const NetError &error) {
        if (!error.message().contains(u"TRYCREATE")) throw; // the server's way to say that there is no such folder
        Transfer imap(stop, patience);
        introduce(imap, *this);
        imap.set(CURLOPT_CUSTOMREQUEST, ("CREATE " + quoted(name)).constData()).run(server);
        append();
    }
}
