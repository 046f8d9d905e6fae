// A path as it is stored: what lies in the installation's folder is named from there, so that a copy of the folder has
// its own.
#pragma once

#include "base/paths.h"

inline QString NaInstalacao(const QString &caminho)
{
    const QString pasta = Paths::programFolder();
    if (caminho == pasta) return QStringLiteral("./");
    return caminho.startsWith(pasta) ? caminho.mid(pasta.size()) : caminho;
}
