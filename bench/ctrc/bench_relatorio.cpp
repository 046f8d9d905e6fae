// No filter of the report of bills may walk all of a million: beside the bills that it lists, each counts those that
// the server has read.
#include "app/FormRegistry.h"
#include "atwork.h"
#include "base/clock.h"
#include "escritorio/tela.h"
#include "report/preview/dadosrelatorio.h"
#include "ui/files.h"

#include <benchmark/benchmark.h>

namespace {

qint64 billsRead()
{
    Connection watcher;
    watcher.setAddress(Dados->IB_Frelvano.address());
    return watcher
        .value("select R.MON$RECORD_SEQ_READS + R.MON$RECORD_IDX_READS from MON$ATTACHMENTS A "
               "join MON$TABLE_STATS T on T.MON$STAT_ID = A.MON$STAT_ID and T.MON$TABLE_NAME = 'CTRC' "
               "join MON$RECORD_STATS R on R.MON$STAT_ID = T.MON$RECORD_STAT_ID "
               "where A.MON$ATTACHMENT_ID = :id",
               {{"id", Dados->IB_Frelvano.value("select current_connection from RDB$DATABASE")}})
        .toLongLong();
}

using Choice = std::function<void(Tela &)>;
Choice typed(const Tela::Valores &values)
{
    return [=](Tela &dialog) { dialog.digita(values); };
}
Choice chosen(const char *group, int option)
{
    return [=](Tela &dialog) { dialog.escolhe(group, option); };
}
Choice lastWeek(const QString &fields)
{
    return [=](Tela &dialog) {
        dialog.digita({{fields + "Inicio", Clock::today().addDays(-7)}, {fields + "Fim", Clock::today()}});
    };
}

const Choice lastYear = [](Tela &dialog) {
    dialog.digita({{"edtDataInicio", Clock::today().addYears(-1)}, {"edtDataFim", Clock::today()}});
};

// What selects a good part of all bills is summed by town instead of printed.
const Choice summed = chosen("rdgTipo", 4);

void filter(benchmark::State &state, const QList<Choice> &choices)
{
    const Conversa said;
    const AtWork company(1000000);
    const auto window = FormRegistry::create<Window>("TfrmRelatCTRC");
    Tela dialog(*window);
    for (const Choice &choose : choices) choose(dialog);
    TDadosRelatorio::programa().mostra = [](TfrmVisualizarRelatorio &) {};
    FileDialog::Script files;
    files.answer(inBuild("bench_relatorio.csv"));
    const qint64 before = billsRead();
    for (auto _ : state) dialog.grava();
    state.counters["read"] = double(billsRead() - before);

    Query &rows = *window->findChild<Query *>("qrRelat");
    const bool isSummed = rows.sql().contains("group by");
    for (bool more = rows.first(); more; more = rows.next())
        state.counters["listed"] += isSummed ? double(rows.integer("QUANTIDADE")) : 1;
}

} // namespace

#define FILTER(name, ...) BENCHMARK_CAPTURE(filter, name, {__VA_ARGS__})->Iterations(1)->Unit(benchmark::kMillisecond)
FILTER(issued, lastWeek("edtData"));
FILTER(issued_by_number, lastWeek("edtData"), chosen("rdgOrdem", 2));
FILTER(issued_by_day, lastWeek("edtData"), chosen("rdgOrdem", 4));
FILTER(issued_detailed, lastWeek("edtData"), chosen("rdgTipo", 1));
FILTER(issued_in_a_year_for_excel, chosen("rdgTipo", 5), lastYear);
FILTER(issued_and_all_else, lastWeek("edtData"), chosen("rdgCifFob", 0), chosen("rdgCancelados", 1),
       chosen("rdgBloqueados", 2), typed({{"edtRota", 1}, {"edtFilial", 1}, {"edtGrupoFaturamento", 1}}));
FILTER(travelled, lastWeek("edtManifesto"));
FILTER(invoiced, typed({{"cbxFaturamento", "Faturados entre:"}}), lastWeek("edtFatura"));
FILTER(not_invoiced, summed, typed({{"cbxFaturamento", "Não Faturados"}}));
FILTER(not_paid, summed, typed({{"cbxFaturamento", "Faturados e Não Pagos"}}));
FILTER(invoice, typed({{"edtFatura", 5000}}));
FILTER(customer, typed({{"edtCnpj", "90720002000148"}}));
FILTER(customer_by_number, typed({{"edtCnpj", "90720002000148"}}), chosen("rdgOrdem", 2));
FILTER(blocked, chosen("rdgBloqueados", 1), chosen("rdgOrdem", 2));
FILTER(cancelled, summed, chosen("rdgCancelados", 0));
FILTER(cfop, summed, typed({{"cbxCondicaoCfop", "="}, {"edtCfop", 6352}}));
FILTER(route, summed, typed({{"edtRota", 1}}));
FILTER(branch, summed, typed({{"edtFilial", 2}}));
// These two read all bills when nothing else narrows them. Their columns have so few values that an index would save
// little here, and would slow every query that names a period as well.
FILTER(group, summed, chosen("rdgCifFob", 0), typed({{"edtGrupoFaturamento", 2}}));
FILTER(fob, summed, chosen("rdgCifFob", 1));
