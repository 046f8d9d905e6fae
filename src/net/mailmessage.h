// An e-mail, and its text as servers and mail programs exchange it. Whatever was typed as an address, a name or a
// subject stays what it is: no text can add a header or a recipient.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <vector>

struct MailMessage
{
    struct Attachment
    {
        QString name;
        QByteArray content;
    };

    QString from, fromName;
    QStringList to, copies, blindCopies, replyTo; // addresses alone: "maria@empresa.com.br"
    QString subject, text;
    QString html; // the same text with its looks; may be empty
    std::vector<Attachment> attachments;

    void attach(const QString &path); // a stored path, see base/paths.h. Throws std::runtime_error
    QStringList recipients() const { return to + copies + blindCopies; }
    QByteArray toRfc822() const;

    // What people type into "Para": separated by semicolons, commas, blanks or lines.
    static QStringList split(const QString &addresses);
    // What a register has as address. Many a one says "NÃO TEM": then it is empty.
    static QString registered(const QString &text) { return text.contains(u'@') ? text.trimmed() : QString(); }
    // The address as a mail server takes it; empty when it can't be one.
    static QString checked(const QString &address);
};
