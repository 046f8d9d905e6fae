// What the lines of the stock's entries and issues move is counted by itself, by the branch that writes them. Where the
// head office doesn't make of a line what the branch had made of it, the stock is put right.
#pragma once

#include "admin/sync/Linha.h"
#include "base/money.h"

namespace EstoqueDosItens {

bool Move(const QString &tabela);

struct Item
{
    Linha linha;
    QString produto{};
    Money movido{}; // nothing while the line isn't there
};
// The line that a change writes or deletes, or those that go with its document, as they stand now.
std::vector<Item> De(const SqlChange &mudanca, const Linha &linha);

// After the change, which may not have been made: what the stock lacks, a script for each of those that differ.
// `contada`: who has made it has moved the stock, too.
QStringList Acertos(const SqlChange &mudanca, const std::vector<Item> &antes, bool contada);

} // namespace EstoqueDosItens
