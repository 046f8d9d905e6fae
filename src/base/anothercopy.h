#pragma once

#include <QString>

// Said of a register that only the menu opens, which the window covers.
inline const QString inAnotherCopy = QStringLiteral("\r\nEsta tela pode ficar aberta: abra o programa outra vez.");
