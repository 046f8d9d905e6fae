// An invoice is one thing with its bills, its value and its payment. Where two branches have decided apart, the head
// office's decision stands whole, and somebody does in the invoice's window what the other one had meant.
#pragma once

#include "admin/sync/Linha.h"

namespace Cobranca {

// Stands among an invoice's columns for the bills that it charges.
inline const QString itens = QStringLiteral("DUPLICATA_ITENS");

// What makes sense only together: who changes one of these columns has decided on all.
QStringList Juntas(const QString &tabela);
// What goes with a decision on a column, but decides nothing itself: a slip follows the value of its invoice.
QStringList Seguem(const QString &tabela, const QString &coluna);
QStringList Calculadas(const QString &tabela); // each database works them out from the row that it had
bool SegueItens(const QString &coluna); // of an invoice
std::optional<Linha> DuplicataDoItem(const Linha &item);
// The invoices that a change is about by one of their bills: the one that gets it, and the one that has it now.
std::vector<Linha> DuplicatasDe(const SqlChange &mudanca, const Linha &linha);
// The change puts a bill on an invoice that is cancelled: nobody would ever charge it.
bool PoeEmCancelada(const SqlChange &mudanca, const Linha &linha);

// What has to be done before the row can be as the change has it. Empty when nothing has, or it is about something
// else.
QString Falta(const SqlChange &mudanca, const Linha &linha);
// The bills of an invoice that was just cancelled, or is in force again.
void Conclui(const SqlChange &mudanca, const Linha &linha);
// The change charges a bill that nobody else does: what it had been meanwhile is no matter.
bool Livre(const SqlChange &mudanca, const Linha &linha);
// The invoice of the change still charges the bill, whatever the bill names.
bool AindaCobra(const SqlChange &mudanca, const Linha &linha);
// The bills that an invoice lets go by this change, also those that its branch had not seen on it.
std::vector<Linha> Soltos(const SqlChange &mudanca, const Linha &linha);
// The bill names an invoice that no longer charges it: nobody ever would.
bool Perdido(const Linha &ctrc);
// It is as the change wanted it, whoever did it and when; or its invoice no longer charges the bill.
bool Resolvida(const SqlChange &mudanca, const Linha &linha);

} // namespace Cobranca
