// The lists that collections, dispatch notes and receptions choose from.
#pragma once

#include "data/query.h"

// Open, and nothing chosen. `condicao` tells which are those of :codFilial, the working branch.
Query &RotasDaFilial(Query &lista, const QString &condicao = QStringLiteral("ROTA.COD_FILIAL_ORIGEM = :codFilial"));

// Not opened yet. With UF, the state of the transport address, and PERMITE_COLETA and DESCRICAOSTATUS of his status.
Query &ClientesComSituacao(Query &lista);
