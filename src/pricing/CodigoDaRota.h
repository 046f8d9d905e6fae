// The box of routes and the code beside it, as quotes, collections, bills and manifests have them.
#pragma once

#include "app/DataModulo.h"
#include "base/anothercopy.h"
#include "ui/lookup.h"

// Said of a route that is missing where only the working branch's are offered: who helps out in another one looks for
// those of that one.
inline QString SoDestaFilial()
{
    if (Dados->qrFilial.countRows() < 2) return {};
    return "\r\n(aqui só há as que partem da filial " + Dados->qrFilial.string("APELIDO") + u')';
}

inline CodeEdit &CodigoDaRota(CodeEdit &codigo, LookupBox &rota)
{
    const bool daFilial = !qobject_cast<const Query *>(rota.list())->where().text.isEmpty();
    return codigo.of(rota, "COD_ROTA", "O código Informado não é válido",
                     "Rota não Disponível" + (daFilial ? SoDestaFilial() : QString()));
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

// With which a new record begins. The settings have one for all branches, and a customer his own: where it doesn't leave
// from this one, there is none.
inline QVariant RotaUsual(const Query &quem, const QString &coluna = "COD_ROTA")
{
    return Dados->IB_Frelvano.value("select COD_ROTA from ROTA where COD_ROTA = :rota "
                                    "and (COD_FILIAL_ORIGEM = :filial or COD_FILIAL_ORIGEM is null)",
                                    {{"rota", quem.value(coluna)}, {"filial", Dados->qrFilial.value("COD_FILIAL")}});
}
