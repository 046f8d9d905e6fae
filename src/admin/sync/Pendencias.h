// What the exchange between the branches left to be settled, in words.
#pragma once

#include <QVariantMap>

namespace Pendencias {

QList<QVariantMap> Lista(); // CODIGO, DESDE, FILIAL, REGISTRO, ALTERACAO, MOTIVO

void Usa(qint64 codigo);      // the change is made here after all, and goes to all branches
void Descarta(qint64 codigo); // what stands in the head office stands everywhere

} // namespace Pendencias
