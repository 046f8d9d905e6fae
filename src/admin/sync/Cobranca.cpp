#include "admin/sync/Cobranca.h"

#include "app/DataModulo.h"

namespace {

struct Situacao
{
    bool cancelado = false;
    QString numero{}, filial{}; // of the invoice that charges it

    bool cobrado() const { return !numero.isEmpty(); }
    QString duplicata() const { return numero + " da filial " + filial; }
};

// What an update of a bill writes; nothing of another change.
Situacao nova(const SqlChange &change)
{
    const auto written = [&](const char *column) {
        const QString *value = change.value(column);
        return value && value->compare(u"null", Qt::CaseInsensitive) != 0 ? Linha::semAspas(*value) : QString();
    };
    if (change.table != u"CTRC" || change.kind != SqlChange::Update) return {};
    return {written("CANCELADO") == u"T", written("COD_DUPLICATA"), written("COD_FILIAL_DUPLICATA")};
}

Situacao atual(const Linha &ctrc)
{
    const DataRow now = Dados->IB_Frelvano.row(
        "select CANCELADO, COD_DUPLICATA, COD_FILIAL_DUPLICATA from CTRC where " + ctrc.onde());
    return {now["CANCELADO"] == "T", now["COD_DUPLICATA"].toString(), now["COD_FILIAL_DUPLICATA"].toString()};
}

} // namespace

QString Cobranca::falta(const SqlChange &mudanca, const Linha &linha)
{
    const Situacao wanted = nova(mudanca);
    if (!wanted.cancelado && !wanted.cobrado()) return {};
    const Situacao now = atual(linha);
    if (wanted.cancelado && now.cobrado())
        return "Este conhecimento foi cancelado, mas está na duplicata " + now.duplicata() +
               ". Tire-o dela e use esta alteração.";
    if (wanted.cobrado() && now.cancelado)
        return "Este conhecimento foi cancelado, mas está na duplicata " + wanted.duplicata() + ". Tire-o dela.";
    if (wanted.cobrado() && now.cobrado() && wanted.duplicata() != now.duplicata())
        return "O cliente paga este conhecimento duas vezes: na duplicata " + now.duplicata() + " e na " +
               wanted.duplicata() + ". Tire-o da segunda; ou tire-o da primeira e use esta alteração.";
    return {};
}

bool Cobranca::livre(const SqlChange &mudanca, const Linha &linha)
{
    if (!nova(mudanca).cobrado()) return false;
    const Situacao now = atual(linha);
    return !now.cancelado && !now.cobrado();
}

bool Cobranca::desistiu(const SqlChange &mudanca, const Linha &linha)
{
    const Situacao wanted = nova(mudanca);
    return wanted.cobrado() &&
           !Dados->IB_Frelvano
                .value("select 1 from DUPLICATA D join CTRC C on C." + linha.onde().replace(" and ", " and C.") +
                           " where D.COD_DUPLICATA = :numero and D.COD_FILIAL = :filial and (D.CANCELADO = 'T' "
                           "or not exists (select 1 from DUPLICATA_ITENS I where I.COD_CTRC = C.CODIGO "
                           "and I.COD_FILIAL_CTRC = C.COD_FILIAL and I.COD_DUPLICATA = D.COD_DUPLICATA "
                           "and I.COD_FILIAL_DUPLICATA = D.COD_FILIAL))",
                       {{"numero", wanted.numero}, {"filial", wanted.filial}})
                .isNull();
}
