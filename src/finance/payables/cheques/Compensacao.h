// What follows when the bank pays one of our cheques.
#pragma once

#include "data/dataset.h"

// The last seven digits of an account's number, by which statements and cheques are matched.
QString ChaveDaConta(const QString &conta);

// Marks the issued cheques of that number and account as cleared, and settles what they pay. Banks write the number
// with leading zeros, which ours may lack.
void BaixaCheques(const QString &NumCheque, const QString &Conta, QDate dataCompensacao);

// Settles a payable of the older table CONTAS_PAGAR with the VALOR and COD_CONTA of an issued cheque.
void BaixaContaAntiga(qint64 contaPagar, const DataSet &cheque, QDate dataCompensacao);
