// Saving a bill and leafing from it must take as long in a company of a million bills as in one of a thousand.
// BENCH_BILLS_1000 and BENCH_BILLS_1000000 may name databases that have their bills already; they are changed.
#include "data/query.h"
#include "folders.h"

#include <QFile>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

#include <list>
#include <map>

namespace {

void fill(Connection &company, qlonglong bills)
{
    company.execute(QStringLiteral(R"(
        execute block (N integer = :n) as declare I integer = 1; declare DIA date; begin
            while (I <= N) do begin
                DIA = dateadd(I / 270 day to date '2017-01-01');
                insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, DATA_ENTREGA, VALOR_TOTAL)
                values (:I, 1, :DIA, iif(:I < :N - 100, :DIA + 2, null), 100 + mod(:I * 31, 90000) / 100.00);
                I = I + 1;
            end
        end)"), {{"n", bills}});
}

Connection &company(int64_t bills)
{
    static QTemporaryDir folder;
    static std::map<int64_t, Connection> made;
    Connection &connection = made[bills];
    if (connection.isOpen()) return connection;
    const QString given = qEnvironmentVariable("BENCH_BILLS_" + QByteArray::number(qlonglong(bills)));
    const QString file = folder.filePath(QString::number(bills) + QStringLiteral(".fdb"));
    connection.setAddress({.database = given.isEmpty() ? file : given});
    if (given.isEmpty() && QFile::copy(inBuild("db/FRELVANO.FDB"), file)) fill(connection, bills);
    connection.open();
    return connection;
}

void openBills(Query &list, const char *order)
{
    list.select(QStringLiteral("select * from CTRC where COD_FILIAL = 1 order by ") + QLatin1String(order)).open();
}

// Each list is used, and so read again, inside the transaction.
void commitWithFiveLists(benchmark::State &state)
{
    Connection &connection = company(state.range(0));
    std::list<Query> lists;
    for (int i = 0; i < 5; ++i) openBills(lists.emplace_back(connection), "DATA_EMISSAO");
    for (auto _ : state) {
        state.PauseTiming();
        connection.transaction().start();
        for (Query &list : lists) list.first();
        connection.execute(QStringLiteral("update CTRC set COLETA = 'X' where CODIGO = 1 and COD_FILIAL = 1"));
        state.ResumeTiming();
        connection.transaction().commit();
    }
}

// From the last bill five back and five forward, as the buttons do it.
void leaf(benchmark::State &state, const char *order)
{
    Connection &connection = company(state.range(0));
    Query list(connection);
    openBills(list, order);
    list.locate(QStringLiteral("CODIGO"), connection.value(QStringLiteral("select max(CODIGO) from CTRC where COD_FILIAL = 1")));
    for (auto _ : state)
        for (const Query::Step direction : {Query::Step::Back, Query::Step::Forward})
            for (int i = 0; i < 5; ++i) {
                if (!list.step(direction)) state.SkipWithError("no neighbour");
                benchmark::DoNotOptimize(list.canStep(direction));
            }
}

void openOrdered(benchmark::State &state, const char *order)
{
    Query list(company(state.range(0)));
    for (auto _ : state) {
        openBills(list, order);
        list.close();
    }
}

void sizes(benchmark::internal::Benchmark *run) { run->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond); }

} // namespace

BENCHMARK(commitWithFiveLists)->Apply(sizes)->Iterations(50);
BENCHMARK_CAPTURE(leaf, byNumber, "CODIGO")->Apply(sizes);
BENCHMARK_CAPTURE(leaf, byDay, "DATA_EMISSAO")->Apply(sizes);
BENCHMARK_CAPTURE(openOrdered, number, "CODIGO")->Apply(sizes);
BENCHMARK_CAPTURE(openOrdered, lastDay, "DATA_EMISSAO desc")->Apply(sizes);
BENCHMARK_CAPTURE(openOrdered, lastDelivery, "DATA_ENTREGA desc")->Apply(sizes);
BENCHMARK_CAPTURE(openOrdered, total, "VALOR_TOTAL")->Apply(sizes);
BENCHMARK_CAPTURE(openOrdered, key, "CHAVE_ACESSO")->Apply(sizes);
BENCHMARK_CAPTURE(openOrdered, lastSender, "COD_CLIENTE_ORIGEM desc")->Apply(sizes);
