// A seller's percentage of what his customers pay. A customer's own goes before it.
#pragma once

#include "data/query.h"
#include "ui/edits.h"

Edit &PercentualComissao(MoneyEdit &campo); // its field in the seller's register and in the customer's

// For the save of one of them, before the row is written: a new percentage is for what is paid from today on, unless it
// corrects a wrong one. A customer's is agreed on with his seller, and is kept when he gets another. `chave` names the
// row and its duplicatas.
void MantemComissaoPaga(const Query &registro, const QString &chave);

// Duplicatas keep the seller whom their customer had. Those of one who gets his first seller have none, and those of
// one whose seller was entered by mistake have that one: asks whether they follow the customer. Gives them then, to be
// written with him.
QList<DataRow> DuplicatasDoVendedorDeAntes(const Query &cliente);
void DaAoVendedor(const QList<DataRow> &duplicatas, const QVariant &vendedor);
