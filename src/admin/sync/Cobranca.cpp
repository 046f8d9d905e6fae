#include "admin/sync/Cobranca.h"

#include "app/DataModulo.h"

namespace {

// What an update of a bill writes there; empty for null.
QString novo(const SqlChange &change, const char *column)
{
    const bool isBill = change.table == u"CTRC" && change.kind == SqlChange::Update;
    const QString *value = isBill ? change.value(column) : nullptr;
    return value && value->compare(u"null", Qt::CaseInsensitive) != 0 ? Linha::semAspas(*value) : QString();
}

} // namespace

QString Cobranca::falta(const SqlChange &mudanca, const Linha &linha)
{
    const QString charges = novo(mudanca, "COD_DUPLICATA");
    const bool cancels = novo(mudanca, "CANCELADO") == u"T";
    if (charges.isEmpty() && !cancels) return {};
    const DataRow now = Dados->IB_Frelvano.row("select CANCELADO, COD_DUPLICATA from CTRC where " + linha.onde());
    const QString charged = now["COD_DUPLICATA"].toString();
    if (cancels)
        return charged.isEmpty() ? QString()
                                 : QStringLiteral("Este conhecimento foi cancelado nessa filial, mas está na duplicata "
                                                  "%1. Tire-o dela e use esta alteração.")
                                       .arg(charged);
    if (now["CANCELADO"] == "T")
        return QStringLiteral("Este conhecimento foi cancelado, mas está na duplicata %1. Tire-o dela.").arg(charges);
    return charged.isEmpty() || charged == charges
               ? QString()
               : QStringLiteral("O cliente paga este conhecimento duas vezes, nas duplicatas %1 e %2. Tire-o da %2; "
                                "ou tire-o da %1 e use esta alteração.")
                     .arg(charged, charges);
}

bool Cobranca::desistiu(const SqlChange &mudanca, const Linha &linha)
{
    const QString invoice = novo(mudanca, "COD_DUPLICATA");
    return !invoice.isEmpty() &&
           !Dados->IB_Frelvano
                .value("select 1 from DUPLICATA D join CTRC C on C." + linha.onde().replace(" and ", " and C.") +
                           " where D.COD_DUPLICATA = :numero and D.COD_FILIAL = :filial and (D.CANCELADO = 'T' "
                           "or not exists (select 1 from DUPLICATA_ITENS I where I.COD_CTRC = C.CODIGO "
                           "and I.COD_FILIAL_CTRC = C.COD_FILIAL and I.COD_DUPLICATA = D.COD_DUPLICATA "
                           "and I.COD_FILIAL_DUPLICATA = D.COD_FILIAL))",
                       {{"numero", invoice}, {"filial", novo(mudanca, "COD_FILIAL_DUPLICATA")}})
                .isNull();
}
