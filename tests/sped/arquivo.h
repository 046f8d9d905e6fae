// Reads a tax file back and checks it by its text alone, as the tax authority does.
#pragma once

#include "sped/spedfiscal.h"

#include <QStringList>

#include <ostream>

// Writes the file and gives its lines, after checking how they begin and end.
QStringList gravado(Sped::TBrSPEDFiscal &sped);

// The lines of one kind of register, without its code.
QStringList linhas(const QStringList &arquivo, const QString &codigo);

// Counts every register, block and total anew, and looks for each register's parent.
void confereArquivo(const QStringList &arquivo);
