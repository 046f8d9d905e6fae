// Writing and reading one bill of lading, and one for 990 invoices.
#include "cte/documento.h"

#include <benchmark/benchmark.h>

using namespace cte;

namespace {

TCTe documento(int notas)
{
    TCTe cte;
    cte.infCTe.versao = 3;
    cte.ide.cUF = 35;
    cte.ide.modelo = 57;
    cte.ide.cCT = 10203040;
    cte.ide.dhEmi = QDateTime(QDate(2023, 2, 9), QTime(10, 0));
    cte.emit_.CNPJ = "11222333000181";
    for (auto *parte : {&cte.emit_.xNome, &cte.rem.xNome, &cte.exped.xNome, &cte.receb.xNome, &cte.dest.xNome})
        *parte = "TRANSPORTES & CARGAS LTDA";
    cte.vPrest.Comp.assign(5, {"FRETE PESO", Money(100)});
    cte.infCTeNorm.infDoc.infNFe.assign(notas, {QString(44, u'1'), "", QDate(2023, 2, 12), {}, {}});
    return cte;
}

void Escrever(benchmark::State &estado)
{
    TCTe cte = documento(int(estado.range(0)));
    TCTeW escritor(cte);
    for (auto _ : estado) benchmark::DoNotOptimize(escritor.GerarXml());
}
BENCHMARK(Escrever)->Arg(1)->Arg(990)->Unit(benchmark::kMicrosecond);

void Ler(benchmark::State &estado)
{
    TCTe cte = documento(int(estado.range(0)));
    TCTeW escritor(cte);
    escritor.GerarXml();
    for (auto _ : estado) {
        TCTe lido;
        TCTeR leitor(lido);
        leitor.Leitor.Arquivo = escritor.Gerador.ArquivoFormatoXML;
        benchmark::DoNotOptimize(leitor.LerXml());
    }
}
BENCHMARK(Ler)->Arg(1)->Arg(990)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
