#include "finance/payables/contas/ContaPagar.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "base/clock.h"

QList<Parcela> GeraParcelas(Money valor, int quantas, bool dividir, QDate primeira, Intervalo intervalo)
{
    if (quantas <= 0) return {};
    const Money cada = dividir ? (valor / quantas).rounded(2) : valor;
    QList<Parcela> todas;
    for (QDate dia = primeira; todas.size() < quantas; dia = dia.addMonths(intervalo.meses).addDays(intervalo.dias))
        todas << Parcela{dia, cada};
    if (dividir) todas.first().valor += valor - cada * quantas;
    return todas;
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
    QVariantMap comuns;
    for (const char *coluna : {"COD_PLANO_CONTA", "FORNECEDOR_CNPJ", "COD_CENTRO_CUSTO", "COD_TIPO_DOCUMENTO",
                               "COD_CONTAS_FINANCEIRO_GRUPO"})
        comuns[coluna] = modelo.value(coluna);
    const QString descricao = modelo.string("DESCRICAO");

    TransactionGuard tudo(contas.connection());
    const AtEnd desiste([&contas] { contas.cancel(); });
    qint64 codigo =
        ProximoCodigo("CONTAS_FINANCEIRO", "CODIGO"); // stays free, for whoever is typing a new one just now
    for (const Parcela &parcela : parcelas) {
        const QString numero = primeiroNumero ? QStringLiteral(" - PARC %1").arg((*primeiroNumero)++) : QString();
        contas.insert();
        IniciaConta(contas);
        for (auto coluna = comuns.cbegin(); coluna != comuns.cend(); ++coluna) contas.set(coluna.key(), *coluna);
        contas.set("DESCRICAO", descricao.left(contas.column("DESCRICAO").size - numero.size()) + numero);
        contas.set("DATA_VENCIMENTO", parcela.vencimento);
        contas.set("DATA_PREVISAO", parcela.vencimento);
        contas.set("VALOR_A_PAGAR", QVariant::fromValue(parcela.valor));
        contas.set("CODIGO_DE_BARRAS", parcela.codigoDeBarras.toUpper());
        PostaComCodigoLivre(contas, "CODIGO", codigo + 1);
        codigo = contas.integer("CODIGO");
    }
    tudo.commit();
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
    for (const char *coluna : {"VALOR_MULTA", "VALOR_JUROS", "VALOR_OUTRAS_DESPESAS", "VALOR_DESCONTO",
                               "VALOR_PAGAMENTO", "DATA_REALIZADO", "COD_USUARIO_PAGAMENTO"})
        conta.set(coluna, {});
}

QList<Choice> SituacoesDaConta() { return {"Todas", "Vencidas", "A Vencer", "Pagas", "Não Pagas"}; }

void FiltraSituacao(Condicao &condicao, SituacaoDaConta situacao)
{
    const QVariantMap hoje{{"hoje", Clock::today()}};
    switch (situacao) {
    case SituacaoDaConta::Todas: return;
    case SituacaoDaConta::Vencidas:
        return condicao.junta("DATA_REALIZADO is null and DATA_VENCIMENTO < :hoje", hoje, " - Vencidas");
    case SituacaoDaConta::AVencer:
        return condicao.junta("DATA_REALIZADO is null and DATA_VENCIMENTO >= :hoje", hoje, " - A Vencer");
    case SituacaoDaConta::Pagas: return condicao.junta("DATA_REALIZADO is not null", {}, " - Pagas");
    case SituacaoDaConta::NaoPagas: return condicao.junta("DATA_REALIZADO is null", {}, " - Não Pagas");
    }
}
