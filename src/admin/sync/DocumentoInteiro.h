// Documents that are saved with all their lines anew. Of two that correct one, the lines of one side stand, with the
// sums that belong to them.
#pragma once

#include "admin/sync/Linha.h"

namespace DocumentoInteiro {

// Of a table of documents: those of its lines and the columns of its sums, which are decided together.
QStringList Juntos(const QString &tabela);
bool TemLinhasEm(const QString &tabela);
// The document whose line a change writes or deletes; nothing for any other change.
std::optional<Linha> Da(const SqlChange &linha);
bool TemOutraIgual(const SqlChange &inclusao); // it is there already, as another row

// Each price and each tax rule is decided on by itself. But where a route has two prices of one name both are charged,
// and of two rules for one payer none is used.
std::vector<Linha> ConcorremNaRota(const SqlChange &inclusao);

} // namespace DocumentoInteiro
