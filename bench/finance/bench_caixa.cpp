// The cash flow of a month among a million movements, against the plain sum of the account's rows; and a statement of
// 10,000 lines, against its bare inserts.
#include "data/statement.h"
#include "finance/bank/Extrato.h"
#include "finance/payables/caixa/Movimentos.h"
#include "finance/payables/relatorios/RelatMovimentoConta.h"
#include "report/preview/dadosrelatorio.h"

#include <benchmark/benchmark.h>

namespace {

// Ten years on two accounts; half are adjustments, half paid payables.
void fillMovements()
{
    Connection &database = Dados->IB_Frelvano;
    if (!database.row("select first 1 1 from CAIXA_AJUSTE").isEmpty()) return;
    database.execute(R"(
        execute block as declare I integer = 1; declare DIA date; begin
            insert into CONTA_BANCARIA (COD_CONTA_BANCARIA, DESCRICAO, SALDO_INICIAL_DATA)
                values (901, 'A', '2016-01-01');
            insert into CONTA_BANCARIA (COD_CONTA_BANCARIA, DESCRICAO, SALDO_INICIAL_DATA)
                values (902, 'B', '2016-01-01');
            while (I <= 500000) do begin
                DIA = date '2016-01-01' + I / 137;
                insert into CAIXA_AJUSTE (COD_CAIXA_AJUSTE, COD_CONTA_BANCARIA, DATA_MOVIMENTO, ENTRADA_SAIDA,
                                          VALOR_MOVIMENTO, JUSTIFICATIVA)
                values (:I, 901 + mod(:I, 2), :DIA, 'E', mod(:I, 997), 'DEPOSITO ' || :I);
                insert into CONTAS_FINANCEIRO (CODIGO, COD_CONTA_BANCARIA, DATA_REALIZADO, ENTRADA_SAIDA,
                                               VALOR_PAGAMENTO, DESCRICAO)
                values (:I, 901 + mod(:I, 2), :DIA, 'S', mod(:I, 991), 'CONTA ' || :I);
                I = I + 1;
            end
        end)");
}

void plainSum(benchmark::State &state)
{
    fillMovements();
    for (auto _ : state) {
        Dados->IB_Frelvano.value("select sum(VALOR_MOVIMENTO) from CAIXA_AJUSTE where COD_CONTA_BANCARIA = 901");
        Dados->IB_Frelvano.value("select sum(VALOR_PAGAMENTO) from CONTAS_FINANCEIRO where COD_CONTA_BANCARIA = 901");
    }
}

// The rows of the last month and the balance before it.
void monthAndBalance(benchmark::State &state)
{
    fillMovements();
    for (auto _ : state) {
        SaldoAnterior(901, {2025, 12, 1});
        Query month(Dados->IB_Frelvano);
        month
            .select("select * from " + MovimentosDasContas
                    + " where COD_CONTA_BANCARIA = 901 and DATA_REALIZACAO "
                      "between '2025-12-01' and '2025-12-31' order by DATA_REALIZACAO, ORIGEM, CODIGO")
            .open();
        state.counters["rows"] = month.countRows();
    }
}

// From "Ok" to the pages, for the last month: all other rows make its previous balance.
void cashFlow(benchmark::State &state)
{
    fillMovements();
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &preview) {
        state.counters["pages"] = preview.Relatorio.document().pageCount();
    };
    TfrmRelatMovimentoConta dialog;
    dialog.edtConta.setValue(901);
    dialog.edtDataInicio.setDate({2025, 12, 1});
    dialog.edtDataFim.setDate({2025, 12, 31});
    for (auto _ : state) dialog.BtGravarClick();
    TDadosRelatorio::programa().mostra = nullptr;
}

// Every twentieth line is a cheque.
QByteArray statement()
{
    QString text = "Data;Documento;Historico;Valor\r\n";
    for (int line = 0; line < 10000; ++line)
        text += QStringLiteral("%1/03/2026;%2;\"%3\";%4,50D\r\n")
                    .arg(line % 28 + 1)
                    .arg(line, 6, 10, QChar(u'0'))
                    .arg(line % 20 ? "PAGAMENTO DE BOLETO" : "CHEQUE COMPENSADO")
                    .arg(line % 900);
    return text.toLatin1();
}

void bareInserts(benchmark::State &state)
{
    const QList<LinhaDoExtrato> lines = LeExtrato(statement());
    for (auto _ : state) {
        TransactionGuard whole(Dados->IB_Frelvano);
        Statement insert(Dados->IB_Frelvano, "insert into EXTRATO_BANCARIO values ('1', :a, :b, :c, :d, 'D')");
        for (const LinhaDoExtrato &line : lines) {
            insert.bind(0, line.data);
            insert.bind(1, line.documento);
            insert.bind(2, line.historico);
            insert.bind(3, QVariant::fromValue(line.valor));
            insert.execute();
        }
        whole.commit();
    }
}

void importStatement(benchmark::State &state)
{
    const QByteArray file = statement();
    static int account = 1;
    for (auto _ : state) state.counters["new"] = GravaExtrato(LeExtrato(file), QString::number(++account));
}

} // namespace

BENCHMARK(importStatement)->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK(bareInserts)->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK(plainSum)->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK(monthAndBalance)->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK(cashFlow)->Unit(benchmark::kMillisecond)->Iterations(3);
