// Collections, dispatch notes and the register of carriers have a customer's data of their own, which may be others on
// purpose. Where they are still his, and haven't gone out, they follow a correction of his register. (A bill is asked
// about when it is sent, and an invoice takes its payer anew when it goes out.)
#pragma once

#include "data/query.h"

void CorrigeCopias(const Query &cliente); // with the save of his register

using ColunasCopiadas = QList<std::pair<QString, QString>>; // the copy's, the customer's
ColunasCopiadas CopiadasNaMinuta(const QString &lado); // "REMETENTE" or "DESTINATARIO"; his state comes beside them
