// How the bills of lading of a period become invoices: one for each customer who pays.
#pragma once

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
    QVariant grupo{};         // of the payer; null: any
    QSet<QString> clientes{}; // the payers; none: all
};

struct CtrcAFaturar
{
    Chave chave;
    QDate emissao, entrega;
    QString rota, cifFob;
    Money valor, desconto;
};

struct Pendencia
{
    QString tipo, texto;
    QDate data{};
    QString usuario{};
};

struct Fatura
{
    // of DUPLICATA: the copy of the customer, his seller, and the agreement and kind of collection of his group
    QVariantMap colunas;
    std::optional<int> diaVencimento;
    QList<Pendencia> pendencias;
    QList<CtrcAFaturar> ctrcs{}; // none: he has only some that were charged already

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

// The group's day of next month, at most that month's last; without one, so many days after the mean day of issue.
QDate MontaDataVencimento(const Fatura &fatura, QDate hoje, int diasNaDataMedia);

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
