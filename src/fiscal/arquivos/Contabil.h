// The accountant's four files, 1.txt to 4.txt: every branch's entry invoices and bills that were issued in the period,
// cancelled ones too.
#pragma once

#include "fiscal/arquivos/Geracao.h"

void ExportaContabilidade(const QString &pasta, const Periodo &periodo, Geracao &geracao);
