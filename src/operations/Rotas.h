// The routes that a branch's clerks choose from. The list is open, and nothing is chosen in it.
#pragma once

#include "data/query.h"

// `condicao` tells which routes are those of :codFilial, the working branch; usually those that begin there.
Query &RotasDaFilial(Query &lista, const QString &condicao = QStringLiteral("ROTA.COD_FILIAL_ORIGEM = :codFilial"));
