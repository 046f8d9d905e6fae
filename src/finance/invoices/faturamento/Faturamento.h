// How the bills of lading of a period become invoices: one for each customer who pays.
#pragma once

#include "app/Anulado.h"
#include "finance/invoices/Duplicata.h"

#include <QSet>

#include <functional>
#include <optional>

namespace Duplicatas {

struct Criterio
{
    enum class Mercadorias { Entregues, NaoEntregues, Todas };

    QDate inicio, fim; // of issue
    Mercadorias mercadorias = Mercadorias::Todas;
    bool soManifestados = false;
    QVariant grupo{};          // of the payer; null: any
    QSet<QString> clientes{};  // the payers; none: all
    bool comPendencias = true; // of the payers

    bool operator==(const Criterio &) const = default;
};

struct CtrcAFaturar
{
    Chave chave;
    QDate emissao, entrega;
    QString rota, cifFob;
    Money valor, desconto;
    bool manifestado;
};

struct Pendencia
{
    QString tipo, texto;
    QDate data{};
    QString usuario{};
};

// What keeps a customer from being billed as he stands, for whoever bills him: what his register lacks, and what
// colleagues have noted.
QList<Pendencia> PendenciasDoCliente(const QString &codigo);

// Likewise of one of his bills, with these columns of C: the authority lacks it, or the annulment that would take it
// back, it complements what was annulled or replaced since, or it took the place of one that is blocked. `+ 0`: or all
// bills there are would be walked for each.
inline const QString colunasDePendencias =
    "iif(" + FaltaAutorizar("C") + ", 'T', 'F') as SEM_PROTOCOLO, "
    "(select first 1 A.CODIGO from CTRC A where A.ANULAR_COD = C.CODIGO and A.COD_FILIAL + 0 = C.COD_FILIAL "
    "and A.TIPO_CTRC = 'ANULAÇÃO' and not " + EstaCancelado("A") + " and " + FaltaAutorizar("A")
    + ") as ANULACAO_SEM_PROTOCOLO, "
    "(select max(V.CODIGO + 0) from CTRC V where V.CHAVE_ACESSO = nullif(C.CHAVE_ACESSO_CTE_COMPLEMENTADO, '') "
    "and CTRC_ANULADO_POR(V.CODIGO, V.COD_FILIAL) is not null) as COMPLEMENTADO_ANULADO, "
    "(select first 1 A.ANTERIOR || ', que está bloqueado: ' || B.MOTIVO from CTRC_ANTERIORES(C.CODIGO, C.COD_FILIAL) A "
    "join CTRC_BLOQUEADOS B on B.COD_CTRC = A.ANTERIOR and B.COD_FILIAL_CTRC = C.COD_FILIAL) as SUBSTITUI_BLOQUEADO";
QList<Pendencia> PendenciasDoCtrc(const DataSet &ctrc);

struct Fatura
{
    // of DUPLICATA: the copy of the customer, his seller, and the agreement and kind of collection of his group
    QVariantMap colunas;
    std::optional<int> diaVencimento;
    QList<Pendencia> pendencias;
    QList<CtrcAFaturar> ctrcs{}; // none: there are only bills to be told of

    QString cliente() const { return colunas["NOME_CLIENTE"].toString(); }
    bool cobravel() const; // without a group that names an agreement his bills stay as they are
    bool viraDuplicata() const { return !ctrcs.isEmpty() && cobravel(); }
};

struct Previsao
{
    QList<Fatura> faturas;   // by the customer's name
    QList<Chave> semPagador; // bills that don't say who pays

    int ctrcs() const;
    bool temPendencias() const;
};

// Told before each bill what is going on; false stops the run.
using Andamento = std::function<bool(const QString &passo)>;

// The bills of all branches that still count and are not billed or blocked. Nothing when it was stopped.
std::optional<Previsao> Preve(const Criterio &criterio, const Andamento &andamento = {});

// What colleagues have changed since a forecast was looked at: the bills that would now be invoiced besides, no longer,
// or otherwise, each kind on its line. Empty for none.
QString MudouDesde(const Previsao &vista, const Previsao &agora);

// Of the year before these days, what was blocked, not delivered or on another invoice when they were billed:
// "3 CTRC de antes do período continuam por faturar (120,00), o primeiro de 12/11/2026". Empty for none. Where only
// delivered goods are billed, or those of a manifest, it also says how many of them still lack that.
QString FicouPorFaturar(Criterio criterio, const Andamento &andamento = {});

// The group's day of next month, at most that month's last; without one, so many days after the mean day of issue.
QDate MontaDataVencimento(const Fatura &fatura, QDate hoje, int diasNaDataMedia);
// The first and the last one of the invoices that it would make; none: no days.
std::pair<QDate, QDate> Vencimentos(const Previsao &previsao);

struct Faturadas
{
    qint64 primeira = 0;
    int duplicatas = 0, ctrcs = 0;
    qint64 ultima() const { return primeira + duplicatas - 1; }
};
// All invoices or none: nothing when it was stopped, Recusa when a colleague has billed one of the bills meanwhile.
// A valid `vencimento` holds for all.
std::optional<Faturadas> Gera(const Previsao &previsao, QDate vencimento, const Andamento &andamento = {});

} // namespace Duplicatas
