// The money that goes in and out of the accounts: adjustments, the two sides of transfers, and paid payables. No
// balance is stored; it follows from an account's opening balance and its movements.
#pragma once

#include "data/memorytable.h"
#include "data/query.h"

// Stands for a table in a FROM clause: the rows of PROC_CONTA_BANC_MOV_DETALHADO with COD_CONTA_BANCARIA,
// DATA_REALIZACAO, ENTRADA_SAIDA, VALOR_ENTRADA, VALOR_SAIDA (negative), VALOR_REALIZACAO, DESCRICAO, COD_PLANO_CONTA
// and COD_FILIAL; ORIGEM and CODIGO tell those of one day apart. Unlike the procedure, it lets a condition on account
// or date use the indexes.
extern const QString MovimentosDasContas;

// The account's balance when that day begins; none before the date of its opening balance. That one is the balance when
// its own day begins, so that earlier movements are in it already.
std::optional<Money> SaldoAnterior(qint64 conta, QDate dia);

// Every item of the chart of accounts in the order of its codes, with DESCRICAO, Simbolo and VALOR: its own sum and
// those of the items below it. At the end what transfers leave: they have no item. `somas` has COD_PLANO_CONTA and
// VALOR.
void MontaDemonstrativo(MemoryTable &demonstrativo, DataSet &somas);

struct Transferencia
{
    qint64 origem, destino;
    QDate data;
    Money valor;
    QString motivo{}, observacao{};
};
// Adds the exit and the entry to `ajustes`, a query on CAIXA_AJUSTE: both or neither.
void GravaTransferencia(Query &ajustes, const Transferencia &transferencia);

void IniciaAjuste(DataSet &ajuste); // entered today, by the logged user, in the working branch
