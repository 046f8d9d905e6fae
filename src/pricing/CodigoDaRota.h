// The box of routes and the code beside it, as quotes, collections, bills and manifests have them.
#pragma once

#include "data/query.h"
#include "ui/lookup.h"

inline CodeEdit &CodigoDaRota(CodeEdit &codigo, LookupBox &rota)
{
    return codigo.of(rota, "COD_ROTA", "O código informado não é válido", "Rota não disponível");
}

// Offered are the working branch's. A record may have another one: it is another branch's, or the route has changed
// hands. `rotas` has its condition as `where`.
inline void MostraRota(const LookupBox &rota, Query &rotas, const QVariant &doRegistro)
{
    if (doRegistro.isNull() || !rota.isEmpty()) return;
    Sql oferecidas = rotas.where();
    if (!oferecidas.values.contains("doRegistro"))
        oferecidas.text = '(' + oferecidas.text + ") or COD_ROTA = :doRegistro";
    oferecidas.values["doRegistro"] = doRegistro;
    rotas.where(oferecidas.text, oferecidas.values).reopen();
}
