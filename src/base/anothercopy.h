#pragma once

#include <QString>

// Said of a register that only the menu opens, which the window covers.
inline const QString inAnotherCopy = QStringLiteral("\r\nEsta tela pode ficar aberta: abra o programa outra vez.");

inline QString ifMissing(const QString &menu)
{
    if (menu.isEmpty()) return {};
    return QStringLiteral("\r\nSe falta, inclua em ") + menu + QLatin1Char('.') + inAnotherCopy;
}
