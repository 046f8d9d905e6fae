// The bills of lading on an invoice. A bill is billed exactly while it names an invoice, and it names one at most; the
// items stay with a cancelled invoice, to show what it billed. All of these throw Recusa and then leave nothing behind.
#pragma once

#include "app/Anulado.h"
#include "finance/invoices/Duplicata.h"

namespace Duplicatas {

// These are steps of the caller's transaction. A cancelled invoice lists a bill without holding it.
void IncluiCtrc(Chave duplicata, Chave ctrc, const QString &auditoria, bool cancelada = false);
void RetiraCtrc(Chave duplicata, Chave ctrc, const QString &auditoria);

void LiberaCtrcs(Chave duplicata); // those that still name it may be billed again
// "CTRC 5 na duplicata 8": numbers of its bills that stand on invoices of other numbers that aren't cancelled.
QString CtrcsEmOutras(Chave duplicata);
void RetomaCtrcs(Chave duplicata); // its bills name it again

// SQL: nobody has blocked the bill `ctrc`.
inline QString semBloqueio(const QString &ctrc)
{
    return QStringLiteral("not exists (select 1 from CTRC_BLOQUEADOS B where B.COD_CTRC = %1.CODIGO "
                          "and B.COD_FILIAL_CTRC = %1.COD_FILIAL)")
        .arg(ctrc);
}

struct Soma
{
    int quantidade = 0;
    Money valor, desconto; // to the cent
    bool operator==(const Soma &) const = default;
};
Soma SomaValoresCTRC(DataSet &ctrcs);                          // their cursor stays
QString PagosPorOutro(DataSet &ctrcs, const QString &cliente); // names those; or empty
// The bills of a customer's new invoice, and their sum as they stand now that they are its own: he still pays them all.
Soma IncluiOsPrimeiros(Chave duplicata, const QString &cliente, const QList<Chave> &ctrcs,
                       const std::function<QString(Chave)> &auditoria);

} // namespace Duplicatas
