// The box of routes and the code beside it, as quotes, collections, bills and manifests have them.
#pragma once

#include "app/DataModulo.h"
#include "base/anothercopy.h"
#include "ui/lookup.h"

inline CodeEdit &CodigoDaRota(CodeEdit &codigo, LookupBox &rota)
{
    return codigo.of(rota, "COD_ROTA", "O código Informado não é válido", "Rota não Disponível");
}

// Said of a bill; a box says by itself where its list is filled.
inline QString SelecioneRota()
{
    const bool nenhuma = Dados->IB_Frelvano.value("select first 1 1 from ROTA").isNull();
    return QStringLiteral("Selecione a rota")
           + (nenhuma ? "\r\nCadastre antes a primeira (Cadastro, Transporte, Rotas)." + inAnotherCopy : "");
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

// With which a new record begins. The settings have one for all branches: where it doesn't leave, there is none.
inline QVariant RotaUsual(const Query &parametros)
{
    return Dados->IB_Frelvano.value("select COD_ROTA from ROTA where COD_ROTA = :rota "
                                    "and (COD_FILIAL_ORIGEM = :filial or COD_FILIAL_ORIGEM is null)",
                                    {{"rota", parametros.value("COD_ROTA")},
                                     {"filial", Dados->qrFilial.value("COD_FILIAL")}});
}
