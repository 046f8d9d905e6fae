// The code beside the box of routes, as quotes, collections, bills and manifests have it.
#pragma once

#include "ui/lookup.h"

inline CodeEdit &CodigoDaRota(CodeEdit &codigo, LookupBox &rota)
{
    return codigo.of(rota, "COD_ROTA", "O código Informado não é válido", "Rota não Disponível");
}
