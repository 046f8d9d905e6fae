// A bill is charged in one invoice, or cancelled. Where two branches have decided apart, no value settles it: somebody
// has to take the bill off an invoice.
#pragma once

#include "admin/sync/Linha.h"

namespace Cobranca {

// What has to be done before a bill can be as the change has it. Empty when nothing has, or it is about something else.
QString falta(const SqlChange &mudanca, const Linha &linha);
// The change charges a bill that nobody else does: what it had been meanwhile is no matter.
bool livre(const SqlChange &mudanca, const Linha &linha);
// The invoice of the change no longer charges the bill.
bool desistiu(const SqlChange &mudanca, const Linha &linha);

} // namespace Cobranca
