// For some days a promotion puts another rate table in the place of one, on the routes that both have.
#pragma once

#include "pricing/Frete.h"

#include <optional>

namespace Promocao {

// The table that prices instead of this one today; null: this one does. Some promotions hold only for cargo that a band
// of theirs takes in; without a cargo they hold.
QVariant Tabela(const QVariant &tabela, qint64 rota, const std::optional<CargaDoFrete> &carga = {});

} // namespace Promocao
