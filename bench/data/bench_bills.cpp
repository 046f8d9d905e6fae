// Saving a bill and leafing from it must take as long in a company of a million bills as in one of a thousand.
#include "company.h"
#include "data/query.h"

#include <benchmark/benchmark.h>

#include <list>
#include <map>

namespace {

Connection &company(int64_t bills)
{
    static std::map<int64_t, Connection> made;
    Connection &connection = made[bills];
    connection.setAddress({.database = companyFolder(bills) + QStringLiteral("FRELVANO.FDB")});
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
    list.locate(QStringLiteral("CODIGO"),
                connection.value(QStringLiteral("select max(CODIGO) from CTRC where COD_FILIAL = 1")));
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
