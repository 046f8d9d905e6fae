// The numbers of branches and accounts, which papers write with a check digit: "3069-5", "98.765 4". As a part of the
// number the digit would make it another account.
#pragma once

#include "ui/edits.h"

struct NumeroDeConta
{
    explicit NumeroDeConta(const QString &escrito);
    QString numero, digito; // without one when none is written, and what is no such number stays whole

    // One may be written with its digit and the other without, or with the digit run into the number.
    bool mesmo(const NumeroDeConta &outro) const;
};

// Of a record that is being saved: what AGENCIA and CONTA end in goes to AGENCIA_DV and CONTA_DV. False when another
// digit stands there, and the cursor is in it.
bool SeparaDigitos(DataSet &conta, Edit &agenciaDv, Edit &contaDv);
