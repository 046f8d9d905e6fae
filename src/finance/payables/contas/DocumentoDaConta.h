// The paper that a payable is entered from, and whether somebody has entered it already.
#pragma once

#include "ui/lookup.h"

bool MesmoBoleto(const QString &um, const QString &outro); // by its code; the number of a nota is that of many payables

// The payables that have this document already, a paid one first. Empty: none, or it is a slip shared out among them.
QList<DataRow> ContasDoDocumento(const QString &numero, Money valor, QDate vencimento, const QVariant &fornecedor,
                                 const QVariant &conta);
// The slip's code or the document's number of a payable may be there already, other than as `conta`; and by its code a
// bank's slip may be of less, or be due earlier. Asks; false: the cursor is back in it.
bool AceitaDocumento(Edit &numero, Money valor, QDate vencimento, const QVariant &fornecedor,
                     const QVariant &conta = {});
