#include "net/mailmessage.h"

#include "base/clock.h"
#include "base/paths.h"

#include <QFile>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QUrl>
#include <QUuid>

#include <algorithm>
#include <stdexcept>

namespace {

constexpr int lineLength = 76;

// ---- Headers ------------------------------------------------------------------------------------------------------

bool isPlain(const QString &text)
{
    return text.size() <= 60 && !text.contains(u"=?")
           && std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u' ' && c <= u'~'; });
}

// Any text within a header: =?UTF-8?B?...?=, in words that each hold whole characters and fit a line.
QByteArray encodedWords(const QString &text)
{
    QByteArrayList words;
    QByteArray word;
    for (char32_t character : text.toUcs4()) {
        if (QChar::category(character) == QChar::Other_Control) character = U' '; // whoever reads it gets one line
        const QByteArray next = QString::fromUcs4(&character, 1).toUtf8();
        if (word.size() + next.size() > 39) words << std::exchange(word, {});
        word += next;
    }
    words << word;
    for (QByteArray &part : words) part = "=?UTF-8?B?" + part.toBase64() + "?=";
    return words.join("\r\n ");
}

QByteArray headerText(const QString &text) { return isPlain(text) ? text.toLatin1() : encodedWords(text); }

QByteArray quoted(const QString &text)
{
    if (!isPlain(text)) return encodedWords(text);
    return '"' + text.toLatin1().replace('\\', "\\\\").replace('"', "\\\"") + '"';
}

QByteArray mailbox(const QString &address, const QString &name = {})
{
    const QByteArray checked = MailMessage::checked(address).toLatin1();
    if (checked.isEmpty()) return encodedWords(address); // no server will take it; the text stays readable
    return name.isEmpty() ? checked : quoted(name) + " <" + checked + '>';
}

QByteArray addressHeader(const char *name, const QStringList &addresses)
{
    QByteArrayList list;
    for (const QString &address : addresses) list << mailbox(address);
    return list.isEmpty() ? QByteArray() : name + (": " + list.join(",\r\n ")) + "\r\n";
}

// ---- Parts: each one its headers, an empty line and its content ----------------------------------------------------

// Quoted-printable: readable as it stands, and no line too long.
QByteArray textPart(const char *type, QString text)
{
    text.replace("\r\n", "\n").replace('\r', '\n');
    QByteArray part = QByteArray("Content-Type: text/") + type
                      + "; charset=utf-8\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\n";
    const QByteArray bytes = text.toUtf8();
    int column = 0;
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const char c = bytes[i];
        if (c == '\n') {
            part += "\r\n";
            column = 0;
            continue;
        }
        const bool endsLine = i + 1 == bytes.size() || bytes[i + 1] == '\n';
        const bool asItIs = (c > ' ' && c <= '~' && c != '=') || ((c == ' ' || c == '\t') && !endsLine);
        const int width = asItIs ? 1 : 3;
        if (column + width >= lineLength) {
            part += "=\r\n";
            column = 0;
        }
        if (asItIs) part += c;
        else part += '=' + QByteArray(1, c).toHex().toUpper();
        column += width;
    }
    return part + "\r\n";
}

QByteArray filePart(const MailMessage::Attachment &file)
{
    QByteArray type = QMimeDatabase().mimeTypeForFileNameAndData(file.name, file.content).name().toLatin1();
    if (type.startsWith("message/")) type = "application/octet-stream"; // a stored message is a file like others here
    const QByteArray name =
        isPlain(file.name) ? "=" + quoted(file.name) : "*=UTF-8''" + QUrl::toPercentEncoding(file.name);
    QByteArray part = "Content-Type: " + type + "\r\nContent-Transfer-Encoding: base64\r\n"
                      + "Content-Disposition: attachment;\r\n filename" + name + "\r\n\r\n";
    const QByteArray content = file.content.toBase64();
    part.reserve(part.size() + content.size() + content.size() / lineLength * 2 + 4);
    for (qsizetype i = 0; i < content.size(); i += lineLength)
        part.append(content.constData() + i, qMin<qsizetype>(lineLength, content.size() - i)).append("\r\n");
    return part;
}

QByteArray multipart(const char *type, const QByteArrayList &parts)
{
    if (parts.size() == 1) return parts[0];
    const QByteArray boundary = "=_" + QUuid::createUuid().toByteArray(QUuid::Id128); // no encoded text has "=_"
    QByteArray whole = QByteArray("Content-Type: multipart/") + type + ";\r\n boundary=\"" + boundary + "\"\r\n\r\n";
    for (const QByteArray &part : parts) whole += "--" + boundary + "\r\n" + part;
    return whole + "--" + boundary + "--\r\n";
}

} // namespace

void MailMessage::attach(const QString &path)
{
    QFile file(Paths::real(path));
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(QStringLiteral("%1: %2").arg(path, file.errorString()).toStdString());
    attachments.push_back({QFileInfo(file).fileName(), file.readAll()});
}

QByteArray MailMessage::toRfc822() const
{
    QByteArrayList bodies{textPart("plain", text)};
    if (!html.isEmpty()) bodies << textPart("html", html);
    QByteArrayList parts{multipart("alternative", bodies)};
    for (const Attachment &file : attachments) parts << filePart(file);

    const QString domain = checked(from).section(u'@', 1);
    const QByteArray id = QUuid::createUuid().toByteArray(QUuid::WithoutBraces) + '@' + domain.toLatin1();
    return "Date: " + Clock::now().toString(Qt::RFC2822Date).toLatin1() + "\r\n" + "From: " + mailbox(from, fromName)
           + "\r\n" + addressHeader("To", to) + addressHeader("Cc", copies) + addressHeader("Reply-To", replyTo)
           + "Subject: " + headerText(subject) + "\r\n" + "Message-ID: <" + id + ">\r\n" + "MIME-Version: 1.0\r\n"
           + multipart("mixed", parts);
}

QStringList MailMessage::split(const QString &addresses)
{
    // Old entries have "ana@x.br / rui@x.br": no domain has a slash, though a name before the "@" may.
    static const QRegularExpression slash(QStringLiteral(R"re((@[^;,\s<>"/\\]*>?)\s*[/\\])re"));
    // A name with its address, a text in quotes, or a word.
    static const QRegularExpression item(
        QStringLiteral(R"re((?:"[^"]*"\s*|[^;,\n<>"@]*)<([^<>]+)>|"([^"]+)"|([^;,\s<>"]+))re"));
    const QString text = QString(addresses).replace(slash, QStringLiteral("\\1;"));
    QStringList items;
    for (const QRegularExpressionMatch &match : item.globalMatch(text))
        items << match.captured(match.lastCapturedIndex()).trimmed();
    return items;
}

QString MailMessage::checked(const QString &address)
{
    static const QRegularExpression valid(
        QRegularExpression::anchoredPattern(QStringLiteral("[\\w.!#$%&'*+/=?^`{|}~-]+@[\\w-]+(\\.[\\w-]+)*")));
    const qsizetype at = address.lastIndexOf(u'@') + 1;
    const QString whole = address.left(at) + QString::fromLatin1(QUrl::toAce(address.mid(at)));
    return valid.match(whole).hasMatch() ? whole : QString();
}
