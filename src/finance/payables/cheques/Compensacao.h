// What follows when the bank pays one of our cheques.
#pragma once

#include "base/money.h"

#include <QDate>

// An account's number as banks write it, in sixteen digits: by it statement lines and cheques know their account.
QString ChaveDaConta(const QString &conta);

// SQL: a cheque's number or account, which one writes as it is printed, 000.123 or 22871-0, and the next one without
// zeros before it or signs in between.
inline QString SemZeros(const QString &valor)
{
    return QStringLiteral("trim(leading '0' from replace(replace(replace(replace(upper(%1), '.', ''), '-', ''), "
                          "'/', ''), ' ', ''))")
        .arg(valor);
}

// Marks the issued cheques of that number, account and amount as cleared.
void BaixaCheques(const QString &NumCheque, const QString &Conta, Money valor, QDate dataCompensacao);
