// Windows-1252, the character set of bank files, tax files and printers.
#pragma once

#include <QByteArray>
#include <QString>

namespace Ansi {

// One byte a character; what the set does not hold becomes `unknown`.
QByteArray encode(QStringView text, char unknown = '?');
QString decode(QByteArrayView bytes);

} // namespace Ansi
