// A bank statement as a text file, and its way into EXTRATO_BANCARIO. After a line of titles each one is a movement:
//
//     10/03/2023;000123;"CHEQUE COMPENSADO";1.500,00D
//
// A blank ends a field just as ";" does, unless the field stands in quotes.
#pragma once

#include "base/money.h"

#include <QDate>
#include <QList>

struct LinhaDoExtrato
{
    QDate data;
    QString documento, historico;
    Money valor;
    QChar tipo; // 'D' debit, 'C' credit

    bool operator==(const LinhaDoExtrato &) const = default;
};

// Lines of text only, such as "SALDO ANTERIOR", are passed over. Throws std::runtime_error, with its number, for the
// first line that can't be read.
QList<LinhaDoExtrato> LeExtrato(const QByteArray &arquivo);

// Stores those lines that the account doesn't have yet and clears the cheques among them: all or nothing. Gives how
// many were new. `conta` is its COD_CONTA.
int GravaExtrato(const QList<LinhaDoExtrato> &linhas, const QString &conta);
