// Fields that several windows of the payables and cash side have.
#pragma once

#include "ui/lookup.h"

// An amount without which nothing is saved; zero counts as none.
MoneyEdit &ValorObrigatorio(MoneyEdit &valor, const QString &recusa);

// A due date of the past may be meant, and one more than a year ahead: asks. False: the cursor is back in it.
bool AceitaVencimento(DateEdit &vencimento,
                      const QString &vencida = QStringLiteral("A data de vencimento é menor que a data atual.\r\n"
                                                              "Deseja continuar?"));
// A day on which money went in or out that is still to come, or half a year before it was due, here `devido`: mostly it
// was another month's or year's. Asks likewise.
bool AceitaMovimento(DateEdit &dia, QDate devido);
bool AceitaMovimento(DateEdit &dia); // due today

// The cheques' register is left by Esc, and one too many leaves the window that needed the cheque, too: the money would
// still be in the account. Asks; `oQue` is what isn't stored yet.
bool AceitaSairComCheque(const QString &oQue);

// Beside the choice of where the money goes: a bank's statement has an exit as -100,00, which would come in here. Asks.
bool AceitaSentido(MoneyEdit &valor);

// The code beside a lookup box: its list's key. An item of the chart of accounts is found by its dotted code, too.
CodeEdit &CodigoDe(CodeEdit &codigo, LookupBox &escolha);

// Picks an item of the chart of accounts in its tree. `tipo` tells which side is wanted just then: 'E', 'S' or none.
Button &BotaoNiveis(Button &botao, LookupBox &plano, std::function<QChar()> tipo);
