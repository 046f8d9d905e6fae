// For some days a promotion puts another rate table in the place of one, on the routes that both have.
#pragma once

#include "base/money.h"

#include <QVariant>

#include <optional>

namespace Promocao {

struct Carga
{
    Money peso, valorNota;
};

// The table that prices instead of this one today; null: this one does. Some promotions hold only for cargo that a band
// of theirs takes in; without a cargo they hold.
QVariant Tabela(const QVariant &tabela, qint64 rota, const std::optional<Carga> &carga = {});

} // namespace Promocao
