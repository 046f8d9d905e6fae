// The bill of lading's window must be as quick in a company of a million bills as in one of a thousand.
#include "atwork.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "ui/application.h"

#include <benchmark/benchmark.h>

namespace {

struct Company : Message::Script, AtWork
{
    explicit Company(const benchmark::State &state) : AtWork(state.range(0)) {}
};

void openWindow(benchmark::State &state)
{
    const Company company(state);
    for (auto _ : state) {
        TfrmCadCTRC window;
        window.show();
        Application::processEvents();
    }
}

void newAndCancel(benchmark::State &state)
{
    Company company(state);
    TfrmCadCTRC window;
    for (auto _ : state) {
        window.BtInserirClick();
        company.answer(Message::Answer::Yes);
        window.BtCancelarClick();
    }
}

void type(TfrmCadCTRC &window)
{
    window.BtInserirClick();
    window.edtCnpjOrigem.Repete({{"COD_CLIENTE", "9072000200014801"}});
    window.edtCnpjDestino.Repete({{"COD_CLIENTE", "9073000300017301"}});
    window.edtTomadorServico.setValue("REMETENTE");
    window.cdsRegraMercadoria.append({{"Descricao", "DIVERSOS"}, {"Quantidade", 1}, {"Regra", "F"}});
    Dados->IB_Frelvano.execute(
        "insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA, VALOR, PESO, VOLUMES) "
        "values (1, :ctrc, 1, :ctrc, 10000, 500, 4)",
        {{"ctrc", window.edtCodigo.value()}});
    const ModalScript closedAtOnce;
    window.btnNotasFiscaisClick();
}

void saveAndGoBack(benchmark::State &state)
{
    const Company company(state);
    TfrmCadCTRC window;
    for (auto _ : state) {
        state.PauseTiming();
        type(window);
        state.ResumeTiming();
        if (!window.BtGravarClick()) return state.SkipWithError(qPrintable(company.last()));
        window.btnVoltarClick();
    }
}

void find(benchmark::State &state, int ordering, int digits)
{
    const Company company(state);
    TfrmCadCTRC window;
    window.PegaIndice(ordering);
    qint64 thousand = 0, turn = 0;
    for (auto _ : state) {
        thousand = (thousand + 7919000) % state.range(0);
        const qint64 number = firstGrownBill + thousand + ++turn;
        window.edPesquisa.setText(QString::number(number).rightJustified(digits, u'0'));
        window.BtEditarClick();
        if (window.edtCodigo.number() != number) return state.SkipWithError("not found");
        window.btnVoltarClick();
    }
}

void everyOrdering(benchmark::State &state)
{
    const Company company(state);
    TfrmCadCTRC window;
    for (auto _ : state)
        for (int item = 1; item <= int(window.TbPrincipal.orderings().size()); ++item)
            for (int direction : {1, -1}) window.PegaIndice(item * direction);
}

// The search box under one ordering, with a value that the oldest bills have or none.
void search(benchmark::State &state, int ordering, const QString &text)
{
    const Company company(state);
    TfrmCadCTRC window;
    window.PegaIndice(ordering);
    for (auto _ : state) {
        window.edPesquisa.setText(text);
        window.edPesquisaChange();
    }
}

void lookUpInvoices(benchmark::State &state)
{
    const Company company(state);
    TfrmCadCTRC window;
    const ModalScript closedAtOnce;
    for (auto _ : state) window.btnPesquisaNFClick();
}

void sizes(benchmark::internal::Benchmark *run)
{
    run->Arg(1000)->Arg(1000000)->Iterations(20)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

} // namespace

BENCHMARK(openWindow)->Apply(sizes);
BENCHMARK(newAndCancel)->Apply(sizes);
BENCHMARK(saveAndGoBack)->Apply(sizes);
BENCHMARK_CAPTURE(find, byNumber, -1, 0)->Apply(sizes);
BENCHMARK_CAPTURE(find, byKey, 9, 44)->Apply(sizes);
BENCHMARK(everyOrdering)->Apply(sizes);
BENCHMARK_CAPTURE(search, noNumber, -1, "abc")->Apply(sizes);
BENCHMARK_CAPTURE(search, day, 2, "01/01/2001")->Apply(sizes);
BENCHMARK_CAPTURE(search, sender, 3, "90720002000148")->Apply(sizes);
BENCHMARK_CAPTURE(search, receiver, -4, "90730003000173")->Apply(sizes);
BENCHMARK_CAPTURE(search, total, 5, "450,07")->Apply(sizes);
BENCHMARK_CAPTURE(search, manifest, -6, "1001")->Apply(sizes);
BENCHMARK_CAPTURE(search, delivery, -7, "01/01/2001")->Apply(sizes);
BENCHMARK_CAPTURE(search, cancelled, 8, "T")->Apply(sizes);
BENCHMARK(lookUpInvoices)->Apply(sizes);
