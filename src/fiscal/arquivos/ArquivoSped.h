// The SPED Fiscal file (EFD ICMS/IPI) of a branch's month: which registers a road carrier fills, and from what.
#pragma once

#include "fiscal/Apuracao.h"
#include "fiscal/arquivos/Geracao.h"

void GeraArquivoSped(const QString &arquivo, const Periodo &periodo, bool retificadora, const Apuracao &apuracao,
                     Geracao &geracao);
