// INTEGRACAO_PENDENCIAS: what the database has refused so far, and is tried again at each exchange (TENTAR = 'T'), and
// what was not made, which somebody settles ('F').
#pragma once

#include "admin/sync/Pacote.h"

#include <QVariantMap>

namespace Pendencias {

inline const QString resolvida = QStringLiteral("Resolvida."); // a reason that only takes a change off the other list

bool Tem(const QString &identidade);
qint64 Anota(qint64 origem, const Mudanca &mudanca, const QString &motivo, bool tentar); // gives its code
void Apaga(qint64 codigo);
QStringList Pedidos(qint64 filial); // rows that the changes of that branch wait for

// ---- The window's side ----
QList<QVariantMap> Lista(); // in words
// Both say so on the other side's list. Usa throws std::runtime_error when the row has gone.
void Usa(qint64 codigo); // the change is made after all, and goes to all
void Descarta(qint64 codigo);

} // namespace Pendencias
