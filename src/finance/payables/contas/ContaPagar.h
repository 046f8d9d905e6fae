// What happens to a payable, a row of CONTAS_FINANCEIRO: it is repeated in instalments, paid, and opened again.
// The row carries its own payment; it is open while it has no DATA_REALIZADO.
#pragma once

#include "app/forms/Filtros.h"

// ---- Instalments ----

struct Parcela
{
    QDate vencimento;
    Money valor;
    QString codigoDeBarras{};
    bool operator==(const Parcela &) const = default;
};

struct Intervalo
{
    int meses = 0, dias = 0;
};

// Divided, they add up to `valor`, and the first takes the cents that are left; otherwise each is the whole of it.
// A date follows from the one before: 31 January, 28 February, 28 March.
QList<Parcela> GeraParcelas(Money valor, int quantas, bool dividir, QDate primeira, Intervalo intervalo);

Money Total(const QList<Parcela> &parcelas);

// Adds them to `contas`, all or none, each a payable like the current row of `modelo`. With a first number their
// descriptions end in " - PARC 1".
void LancaParcelas(Query &contas, const DataSet &modelo, const QList<Parcela> &parcelas,
                   std::optional<qint64> primeiroNumero = {});

// ---- The row, while it is being edited ----

struct Pagamento
{
    QDate data;
    Money multa{}, juros{}, outros{}, desconto{}, total{};
    QVariant forma{}, contaBancaria{};
    bool aVista = false;
};

void IniciaConta(DataSet &conta); // entered today, by the logged user, in the working branch
void RegistraPagamento(DataSet &conta, const Pagamento &pagamento);
void EstornaPagamento(DataSet &conta); // how and from where it was paid stays on record

inline bool ContaPaga(const DataSet &conta) { return !conta.isNull("DATA_REALIZADO"); }

// ---- Lists ----

enum class SituacaoDaConta { Todas, Vencidas, AVencer, Pagas, NaoPagas };
QList<Choice> SituacoesDaConta();
void FiltraSituacao(Condicao &condicao, SituacaoDaConta situacao);
