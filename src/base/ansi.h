// Windows-1252, the character set of bank files, tax files and printers.
#pragma once

#include <QByteArray>
#include <QString>

namespace Ansi {

// One byte a character; what the set does not hold becomes `unknown`.
QByteArray encode(QStringView text, char unknown = '?');
QString decode(QByteArrayView bytes);
QString decodeUnlessUtf8(QByteArrayView bytes); // for what comes from outside and doesn't say which of the two it is

// Text from chats and web pages without what nobody sees in it: odd blanks and hyphens, accents beside their letters.
QString plain(const QString &text);

} // namespace Ansi
