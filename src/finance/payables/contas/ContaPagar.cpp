#include "finance/payables/contas/ContaPagar.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "base/clock.h"

QList<Parcela> GeraParcelas(Money valor, int quantas, bool dividir, QDate primeira, Intervalo intervalo)
{
    if (quantas <= 0) return {};
    const Money each = dividir ? (valor / quantas).rounded(2) : valor;
    QList<Parcela> all;
    for (QDate due = primeira; all.size() < quantas; due = due.addMonths(intervalo.meses).addDays(intervalo.dias))
        all << Parcela{due, each};
    if (dividir) all.first().valor += valor - each * quantas;
    return all;
}

Money Total(const QList<Parcela> &parcelas)
{
    Money total;
    for (const Parcela &parcela : parcelas) total += parcela.valor;
    return total;
}

void LancaParcelas(Query &contas, const DataSet &modelo, const QList<Parcela> &parcelas,
                   std::optional<qint64> primeiroNumero)
{
    QVariantMap alike;
    for (const char *column : {"COD_PLANO_CONTA", "FORNECEDOR_CNPJ", "COD_CENTRO_CUSTO", "COD_TIPO_DOCUMENTO",
                               "COD_CONTAS_FINANCEIRO_GRUPO"})
        alike[column] = modelo.value(column);
    const QString description = modelo.string("DESCRICAO");

    TransactionGuard whole(contas.connection());
    const AtEnd tidy([&contas] { contas.cancel(); });
    qint64 code = ProximoCodigo("CONTAS_FINANCEIRO", "CODIGO"); // stays free, for whoever is typing a new one just now
    for (const Parcela &parcela : parcelas) {
        const QString number = primeiroNumero ? QStringLiteral(" - PARC %1").arg((*primeiroNumero)++) : QString();
        contas.insert();
        IniciaConta(contas);
        for (auto column = alike.cbegin(); column != alike.cend(); ++column) contas.set(column.key(), *column);
        contas.set("DESCRICAO", description.left(contas.column("DESCRICAO").size - number.size()) + number);
        contas.set("DATA_VENCIMENTO", parcela.vencimento);
        contas.set("DATA_PREVISAO", parcela.vencimento);
        contas.set("VALOR_A_PAGAR", QVariant::fromValue(parcela.valor));
        contas.set("CODIGO_DE_BARRAS", parcela.codigoDeBarras.toUpper());
        PostaComCodigoLivre(contas, "CODIGO", code + 1);
        code = contas.integer("CODIGO");
    }
    whole.commit();
}

void IniciaConta(DataSet &conta)
{
    conta.set("TABELA_RELACIONADA", "CONTAS_PAGAR");
    conta.set("ENTRADA_SAIDA", "S");
    conta.set("DATA_EMISSAO", Clock::today());
    conta.set("COD_USUARIO_EMISSAO", Dados->qrUsuario.value("COD_USUARIO"));
    conta.set("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
}

void RegistraPagamento(DataSet &conta, const Pagamento &pagamento)
{
    if (ContaPaga(conta)) throw std::logic_error("Esta conta já está paga");
    conta.set("DATA_REALIZADO", pagamento.data);
    conta.set("VALOR_MULTA", QVariant::fromValue(pagamento.multa));
    conta.set("VALOR_JUROS", QVariant::fromValue(pagamento.juros));
    conta.set("VALOR_OUTRAS_DESPESAS", QVariant::fromValue(pagamento.outros));
    conta.set("VALOR_DESCONTO", QVariant::fromValue(pagamento.desconto));
    conta.set("VALOR_PAGAMENTO", QVariant::fromValue(pagamento.total));
    conta.set("COD_USUARIO_PAGAMENTO", Dados->qrUsuario.value("COD_USUARIO"));
    conta.set("COD_FORMA_PAGAMENTO", pagamento.forma);
    conta.set("COD_CONTA_BANCARIA", pagamento.contaBancaria);
    if (conta.isNull("DATA_PREVISAO")) conta.set("DATA_PREVISAO", pagamento.data);
    if (!pagamento.aVista) return;
    conta.set("DATA_CREDITO", pagamento.data);
    conta.set("VALOR_CREDITADO", QVariant::fromValue(pagamento.total));
}

void EstornaPagamento(DataSet &conta)
{
    for (const char *column : {"VALOR_MULTA", "VALOR_JUROS", "VALOR_OUTRAS_DESPESAS", "VALOR_DESCONTO",
                               "VALOR_PAGAMENTO", "DATA_REALIZADO", "COD_USUARIO_PAGAMENTO"})
        conta.set(column, {});
}

QList<Choice> SituacoesDaConta() { return {"Todas", "Vencidas", "A Vencer", "Pagas", "Não Pagas"}; }

void FiltraSituacao(Condicao &condicao, SituacaoDaConta situacao)
{
    const QVariantMap today{{"hoje", Clock::today()}};
    switch (situacao) {
    case SituacaoDaConta::Todas: return;
    case SituacaoDaConta::Vencidas:
        return condicao.junta("DATA_REALIZADO is null and DATA_VENCIMENTO < :hoje", today, " - Vencidas");
    case SituacaoDaConta::AVencer:
        return condicao.junta("DATA_REALIZADO is null and DATA_VENCIMENTO >= :hoje", today, " - A Vencer");
    case SituacaoDaConta::Pagas: return condicao.junta("DATA_REALIZADO is not null", {}, " - Pagas");
    case SituacaoDaConta::NaoPagas: return condicao.junta("DATA_REALIZADO is null", {}, " - Não Pagas");
    }
}
