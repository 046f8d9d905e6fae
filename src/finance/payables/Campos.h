// Fields that several windows of the payables and cash side have.
#pragma once

#include "ui/lookup.h"

// An amount without which nothing is saved; zero counts as none.
MoneyEdit &ValorObrigatorio(MoneyEdit &valor, const QString &recusa);

// A due date of the past may be meant: asks. False: the cursor is back in it.
bool AceitaVencimento(DateEdit &vencimento, const QString &vencida);

// The number of a branch or an account: its check digit has a field of its own beside it.
Edit &SemDigito(Edit &numero);

// The code beside a lookup box: its list's key. An item of the chart of accounts is found by its dotted code, too.
CodeEdit &CodigoDe(CodeEdit &codigo, LookupBox &escolha);

// Picks an item of the chart of accounts in its tree. `tipo` tells which side is wanted just then: 'E', 'S' or none.
Button &BotaoNiveis(Button &botao, LookupBox &plano, std::function<QChar()> tipo);
