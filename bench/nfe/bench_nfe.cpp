// The longest NF-e there can be, from the bytes of its file into the model, against what libxml2 takes only to parse
// them. Reading must take less than twice that.
#include "../../tests/nfe/nota.h"
#include "dfe/auxiliar.h"
#include "nfe/componente.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>

namespace {

QByteArray arquivo()
{
    NotaDeTeste nota;
    nota.itens = 990;
    return nota.xml().toUtf8();
}

void SoLibxml2(benchmark::State &estado)
{
    const QByteArray bytes = arquivo();
    for (auto _ : estado) xmlFreeDoc(xmlReadMemory(bytes.constData(), int(bytes.size()), nullptr, nullptr, 0));
}
BENCHMARK(SoLibxml2)->Unit(benchmark::kMillisecond);

void LerNFeDe990Itens(benchmark::State &estado)
{
    const QByteArray bytes = arquivo();
    nfe::TBrNFe componente;
    for (auto _ : estado) {
        componente.NotasFiscais.Clear();
        componente.NotasFiscais.LoadFromString(TextoRecebido(bytes));
    }
    if (componente.NotasFiscais[0].NFe.Det.size() != 990) estado.SkipWithError("Items are missing");
}
BENCHMARK(LerNFeDe990Itens)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
