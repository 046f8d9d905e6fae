// The bills of lading on an invoice. A bill is billed exactly while it names an invoice, and it names one at most; the
// items stay with a cancelled invoice, to show what it billed. All of these throw Recusa and then leave nothing behind.
#pragma once

#include "app/Anulado.h"
#include "finance/invoices/Duplicata.h"

namespace Duplicatas {

// These are steps of the caller's transaction. A cancelled invoice lists a bill without holding it.
void IncluiCtrc(Chave duplicata, Chave ctrc, const QString &auditoria, bool cancelada = false);
void RetiraCtrc(Chave duplicata, Chave ctrc, const QString &auditoria);

void LiberaCtrcs(Chave duplicata);      // those that still name it may be billed again
QString CtrcsEmOutras(Chave duplicata); // which of its bills stand on other invoices that aren't cancelled
void RetomaCtrcs(Chave duplicata);      // its bills name it again

// Two branches with databases of their own may have billed one bill before they heard of each other. It names one of
// the invoices; when that one lets it go, it is still on the other.
struct OutraCobranca
{
    Chave ctrc, duplicata;
};
QList<OutraCobranca> OutrasCobrancas(Chave duplicata); // of its bills
void PassaAsOutras(const QList<OutraCobranca> &outras); // the bills that name none any more

// "O CTRC 5 (80,00) substitui o CTRC 4 (100,00), já cobrado na duplicata 7", perhaps over other replacements; else empty.
QString JaCobrado(const DataSet &ctrc);

// "Duplicata 7: o CTRC 4 (100,00) foi substituído pelo CTRC 5 (80,00)", of what these still ask for.
QStringList CobramInvalidos(const QList<Chave> &duplicatas);

// SQL: nobody has blocked the bill `ctrc`.
inline QString semBloqueio(const QString &ctrc)
{
    return QStringLiteral("not exists (select 1 from CTRC_BLOQUEADOS B where B.COD_CTRC = %1.CODIGO "
                          "and B.COD_FILIAL_CTRC = %1.COD_FILIAL)").arg(ctrc);
}

struct Soma
{
    int quantidade = 0;
    Money valor, desconto; // to the cent
    bool operator==(const Soma &) const = default;
};
Soma SomaValoresCTRC(DataSet &ctrcs); // their cursor stays
QString PagosPorOutro(DataSet &ctrcs, const QString &cliente); // names those; or empty
// The bills of a customer's new invoice, and their sum as they stand now that they are its own: he still pays them all.
Soma IncluiOsPrimeiros(Chave duplicata, const QString &cliente, const QList<Chave> &ctrcs,
                       const std::function<QString(Chave)> &auditoria);

} // namespace Duplicatas
