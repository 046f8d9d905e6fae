// A batch must run in flat memory: after the first bills, more of them take no more of it.
#include "issuing/emissao.h"

#include <benchmark/benchmark.h>

#include <malloc.h>
#include <sys/resource.h>

namespace {

struct Transportadora : Emissao
{
    void TestBody() override {}
};

// The peak is the process's: run one size at a time. It includes the authority, which keeps every document.
void lote(benchmark::State &state)
{
    Transportadora transportadora;
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &) { transportadora.sefaz.esquecerPedidos(); };
    const int ctrcs = int(state.range(0));
    for (int numero = 1; numero <= ctrcs; ++numero) transportadora.novoCtrc(numero);
    const auto janela = transportadora.dialogo("TfrmValidarCTe");
    Programa::parte<RadioGroup>(*janela, "rdgTipo").setIndex(0);
    Programa::parte<Control>(*janela, "edtInicio").setValue(1);
    Programa::parte<Control>(*janela, "edtFim").setValue(ctrcs);
    const double antes = double(mallinfo2().uordblks);
    for (auto _ : state) Programa::parte<Button>(*janela, "btnTransmitir").click();
    if (!Programa::parte<Label>(*janela, "lblDetalhes").text().endsWith(QString("com %1 CT-es").arg(ctrcs)))
        state.SkipWithError("not all bills were done");
    rusage uso{};
    getrusage(RUSAGE_SELF, &uso);
    state.counters["peak MB"] = double(uso.ru_maxrss) / 1024;
    std::destroy_at(&transportadora.sefaz); // what is kept without it is the program's
    std::construct_at(&transportadora.sefaz);
    state.counters["kept MB"] = (double(mallinfo2().uordblks) - antes) / 1024 / 1024;
}

} // namespace

BENCHMARK(lote)->Arg(50)->Arg(500)->Iterations(1)->Unit(benchmark::kSecond);
