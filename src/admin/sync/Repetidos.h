// Two offices bill one shipper's nota, enter one supplier's document or pay one driver's trips before they hear of each
// other; or one of them records the month's book of entries meanwhile. In one database the second clerk would be asked;
// here both lists name the two until one of them is gone, or the book has the document, or somebody discards the line.
#pragma once

#include "admin/sync/Linha.h"

namespace Repetidos {

struct Repetido
{
    Linha outro;
    QString motivo;
};

// What an inclusion has entered: it may be a part of it.
std::optional<Linha> Lancamento(const SqlChange &inclusao);
std::optional<Repetido> De(const Linha &lancamento);

// What stands on the lists changes nothing. Of it: what has to be done, and nothing when one of the two is gone. Of
// another change: no answer.
QString Anotacao(const Linha &lancamento);
std::optional<QString> Falta(const SqlChange &anotacao, const Linha &lancamento);

} // namespace Repetidos
