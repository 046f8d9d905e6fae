// Two offices bill one shipper's nota, or enter one supplier's document, before they hear of each other. In one
// database the second clerk would be asked; here both lists name the two until one of them is gone or somebody discards
// the line.
#pragma once

#include "admin/sync/Linha.h"

namespace Repetidos {

struct Repetido
{
    Linha outro;
    QString motivo;
};

// The bill or the payable that an inclusion is about.
std::optional<Linha> Lancamento(const SqlChange &inclusao);
std::optional<Repetido> De(const Linha &lancamento);

// What stands on the lists changes nothing. Of it: what has to be done, as long as both are there.
QString Anotacao(const Linha &lancamento);
QString Falta(const SqlChange &anotacao, const Linha &lancamento);

} // namespace Repetidos
