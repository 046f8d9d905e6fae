// A list must open and answer the search box as quickly on a million rows as on a thousand, and reading it to the end
// must not fill the memory.
#include "data/query.h"
#include "folders.h"

#include <QFile>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

#include <map>

namespace {

double megabytesInUse()
{
    QFile status(QStringLiteral("/proc/self/statm"));
    if (!status.open(QIODevice::ReadOnly)) return 0;
    return status.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

// One table of each size, made when first asked for.
Connection &customers(int64_t rows)
{
    static QTemporaryDir folder;
    static std::map<int64_t, std::unique_ptr<Connection>> made;
    std::unique_ptr<Connection> &connection = made[rows];
    if (connection) return *connection;
    const QString file = folder.filePath(QString::number(rows) + QStringLiteral(".fdb"));
    QFile::copy(inBuild("db/FRELVANO.FDB"), file);
    connection = std::make_unique<Connection>();
    connection->setAddress({.database = file});
    connection->execute(QStringLiteral(R"(
        create table PESSOA (CODIGO integer not null primary key, NOME varchar(150), DOCUMENTO varchar(20),
            ENDERECO varchar(150), CIDADE varchar(100), VALOR numeric(15,4), DIA date, OBS blob sub_type text))"));
    connection->execute(QStringLiteral(R"(
        execute block (N integer = :n) as declare I integer = 1; begin
            while (I <= N) do begin
                insert into PESSOA values (:I, 'Transportes ' || mod(:I * 7919, 1000003) || ' Ltda',
                    10000000000000 + :I,
                    'Rua ' || :I, 'Betim', :I / 4.0000, dateadd(mod(:I, 3000) day to date '2018-01-01'), null);
                I = I + 1;
            end
        end)"),
                        {{"n", qlonglong(rows)}});
    connection->execute(QStringLiteral("create index PESSOA_NOME on PESSOA (NOME)"));
    return *connection;
}

void describe(Query &query)
{
    query.select(QStringLiteral("select * from PESSOA")).key(QStringLiteral("CODIGO"));
    query.orderedBy(QStringLiteral("CODIGO")).orderedBy(QStringLiteral("NOME"));
}

void open(benchmark::State &state)
{
    Query query(customers(state.range(0)));
    describe(query);
    query.setOrderingItem(2);
    for (auto _ : state) {
        query.open();
        query.close();
    }
}

// What somebody types, letter by letter.
void type(benchmark::State &state, int ordering, const char *text)
{
    Query query(customers(state.range(0)));
    describe(query);
    query.setOrderingItem(ordering);
    const QString typed = QString::fromLatin1(text);
    for (auto _ : state)
        for (qsizetype length = 1; length <= typed.size(); ++length) {
            query.search(query.orderings()[size_t(ordering - 1)].ascending, typed.left(length),
                         Query::Search::StartsWith);
            query.reopen();
        }
}

// Nothing but reading finds this; the rows are shown as they are met.
void contains(benchmark::State &state, const char *text)
{
    Query query(customers(state.range(0)));
    describe(query);
    query.setOrderingItem(1);
    query.search(QStringLiteral("NOME"), QString::fromLatin1(text), Query::Search::Contains);
    for (auto _ : state) query.reopen();
}

void locate(benchmark::State &state)
{
    Query query(customers(state.range(0)));
    describe(query);
    query.setOrderingItem(2);
    query.open();
    qlonglong code = 1;
    for (auto _ : state) {
        code = (code + 7919) % state.range(0) + 1;
        if (!query.locate(QStringLiteral("CODIGO"), code)) state.SkipWithError("not found");
    }
}

void page(benchmark::State &state)
{
    Query query(customers(state.range(0)));
    describe(query);
    const double before = megabytesInUse();
    for (auto _ : state) {
        query.open();
        while (query.hasMoreRows()) query.fetchMore(200);
        for (int row = query.fetchedRows(); row > 0; row -= 5000)
            benchmark::DoNotOptimize(query.displayText(row - 1, 1));
        state.counters["rows"] = query.fetchedRows();
        state.counters["MB_more"] = megabytesInUse() - before;
        query.close();
    }
}

} // namespace

BENCHMARK(open)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(type, name, 2, "transportes 77")->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(type, code, 1, "7701")->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(contains, common, "77")->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(contains, missing, "xyz")->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK(locate)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK(page)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
