// The products in stock, for those who choose one.
#pragma once

#include "data/query.h"

namespace Listas {
Query &Produtos(Query &lista); // by DESCRICAO
Query &GruposDeProduto(Query &lista);
} // namespace Listas
