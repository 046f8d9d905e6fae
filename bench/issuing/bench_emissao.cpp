// From the saved row to the filed XML and PDF, without the authority's time and the preview. It must take less than
// three times what the signature and the DACTE take alone.
#include "issuing/emissao.h"
#include "offscreen.h"

#include <QElapsedTimer>
#include <benchmark/benchmark.h>

namespace {

struct Transportadora : Emissao
{
    void TestBody() override {}
};

void criar(benchmark::State &state)
{
    Transportadora transportadora;
    for (auto _ : state) TDMCTE DMCTE;
}

void assinaturaEDacte(benchmark::State &state)
{
    Transportadora transportadora;
    transportadora.novoCtrc(1);
    TDMCTE DMCTE;
    DMCTE.CTe_GerarXml(1, 1);
    DMCTE.Cte.Configuracoes.Arquivos.Salvar = false;
    for (auto _ : state) {
        DMCTE.Cte.Conhecimentos.Assinar();
        DMCTE.Cte.Conhecimentos.ImprimirPDF();
    }
}

void daLinhaAoArquivo(benchmark::State &state)
{
    struct SemTela : cte::TBrCTeDACTEFR
    {
        void ImprimirDACTe(const cte::TCTe *) override {}
    } impressor;
    Transportadora transportadora;
    TDMCTE DMCTE;
    DMCTE.Cte.setDACTE(&impressor);
    qint64 esperando = 0;
    DMCTE.Cte.OnEspera = [&](const TBrDFe::Trabalho &trabalho) {
        QElapsedTimer relogio;
        relogio.start();
        trabalho({});
        esperando += relogio.nsecsElapsed();
    };
    int numero = 0;
    for (auto _ : state) {
        transportadora.novoCtrc(++numero);
        esperando = 0;
        QElapsedTimer relogio;
        relogio.start();
        DMCTE.CTe_GerarXml(numero, 1);
        DMCTE.CTe_ValidarXml();
        DMCTE.CTe_Transmitir(numero, 1);
        state.SetIterationTime(double(relogio.nsecsElapsed() - esperando) / 1e9);
    }
}

} // namespace

BENCHMARK(criar)->Unit(benchmark::kMillisecond);
BENCHMARK(assinaturaEDacte)->Unit(benchmark::kMillisecond)->Iterations(50);
BENCHMARK(daLinhaAoArquivo)->Unit(benchmark::kMillisecond)->Iterations(50)->UseManualTime();

int main(int argc, char **argv)
{
    OffscreenApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
