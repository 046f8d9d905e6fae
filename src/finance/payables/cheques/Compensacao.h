// What follows when the bank pays one of our cheques, or returns it.
#pragma once

#include "data/dataset.h"

// An account's number as banks write it, in sixteen digits: by it statement lines and cheques know their account.
QString ChaveDaConta(const QString &conta);

// SQL: a cheque's number or account, which one writes as it is printed, 000.123 or 22871-0, and the next one without
// zeros before it or signs in between.
inline QString SemZeros(const QString &valor)
{
    return QStringLiteral("trim(leading '0' from replace(replace(replace(replace(upper(%1), '.', ''), '-', ''), "
                          "'/', ''), ' ', ''))").arg(valor);
}
inline const QString sqlNumeroSemZeros = SemZeros("NUMERO");

// SQL: the payable that a received cheque has paid, "12, DIESEL"; null when it has paid none that still counts as paid.
inline const QString sqlContaPaga = QStringLiteral(
    "(select C.CODIGO || ', ' || C.DESCRICAO from CONTAS_FINANCEIRO C "
    "join FORMA_PAGAMENTO F on F.COD_FORMA_PAGAMENTO = C.COD_FORMA_PAGAMENTO and F.CONTROLAR_COMO_CHEQUE = 'T' "
    "where C.CODIGO = cast(iif(CADASTRO_CHEQUE.TABELA_RELACIONADA = 'CONTAS_FINANCEIRO', "
    "CADASTRO_CHEQUE.COD_TABELA_RELACIONADA, null) as integer) and C.DATA_REALIZADO is not null)");

// Marks the issued cheques of that number, account and amount as cleared, and settles what they pay. Without a day the
// bank returned them, and both are taken back.
void BaixaCheques(const QString &NumCheque, const QString &Conta, Money valor, QDate dataCompensacao);

// Settles a payable of the older table CONTAS_PAGAR with the VALOR and COD_CONTA of an issued cheque. Without a day it
// is open again.
void BaixaContaAntiga(qint64 contaPagar, const DataSet &cheque, QDate dataCompensacao);
