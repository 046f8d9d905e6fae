// A grid shows its first rows, and a lookup box finds what one types, as quickly in a long list as in a short one.
#include "data/query.h"
#include "folders.h"
#include "ui/application.h"
#include "ui/grid.h"
#include "ui/lookup.h"

#include <QFile>
#include <QKeyEvent>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

#include <map>

namespace {

struct List
{
    explicit List(int64_t rows)
    {
        static QTemporaryDir folder;
        static std::map<int64_t, std::unique_ptr<Connection>> made;
        std::unique_ptr<Connection> &connection = made[rows];
        if (!connection) {
            const QString file = folder.filePath(QString::number(rows) + ".fdb");
            QFile::copy(inBuild("db/FRELVANO.FDB"), file);
            connection = std::make_unique<Connection>();
            connection->setAddress({.database = file});
            connection->execute("create table PESSOA (CODIGO integer not null primary key, NOME varchar(150), "
                                "CIDADE varchar(100))");
            connection->execute("execute block (N integer = :n) as declare I integer = 1; "
                                "begin while (I <= N) do begin insert into PESSOA "
                                "values (:I, 'Transportes ' || mod(:I * 7919, 1000003) || ' Ltda', 'Betim'); "
                                "I = I + 1; end end",
                                {{"n", qlonglong(rows)}});
            connection->execute("create index PESSOA_NOME on PESSOA (NOME)");
        }
        query = std::make_unique<Query>(*connection);
        query->select("select * from PESSOA").key("CODIGO").orderedBy("NOME").orderedBy("CODIGO");
        query->setOrderingItem(1);
    }
    std::unique_ptr<Query> query;
};

void showGrid(benchmark::State &state)
{
    List list(state.range(0));
    for (auto _ : state) {
        Grid grid;
        grid.shows(*list.query);
        list.query->open();
        grid.resize(900, 500);
        grid.show();
        QCoreApplication::processEvents();
        list.query->close();
    }
}

// Six letters, and the box is left.
void typeIntoLookup(benchmark::State &state, const char *text)
{
    List list(state.range(0));
    for (auto _ : state) {
        list.query->reopen();
        LookupBox box;
        box.lists(*list.query, "NOME");
        box.selectAll();
        for (const char *letter = text; *letter; ++letter) {
            QKeyEvent key(QEvent::KeyPress, 0, Qt::NoModifier, QString(QLatin1Char(*letter)));
            QCoreApplication::sendEvent(&box, &key);
        }
        QFocusEvent leaving(QEvent::FocusOut);
        QCoreApplication::sendEvent(&box, &leaving);
    }
}

BENCHMARK(showGrid)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(typeIntoLookup, there, "Transportes 99")->Arg(1000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(typeIntoLookup, notThere, "Transportes X")->Arg(1000)->Arg(100000)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    Application application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
