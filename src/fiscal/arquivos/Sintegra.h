// The Sintegra file (Convênio ICMS 57/95) of a branch's month.
#pragma once

#include "fiscal/arquivos/Geracao.h"

void GeraArquivoSintegra(const QString &arquivo, const Periodo &periodo, bool retificadora, Geracao &geracao);
