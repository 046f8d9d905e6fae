// Writing and reading a bill of lading, for one invoice and for 990, and what one costs on its whole way through the
// component: written, signed, given its QR code, validated. That must stay below twice the bare signature with an RSA
// key of 2048 bits, and leave nothing behind.
#include "../../tests/cte/exemplos.cpp"
#include "../../tests/dfe/autoridade.h"
#include "cte/componente.h"
#include "cte/documento.h"
#include "dfe/certificado.h"
#include "folders.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

TCTe documento(int notas)
{
    TCTe cte = exemplo("substituto"); // an ordinary one
    cte.signature = {};
    cte.compl_.ObsCont = {{"PLACA", "ABC1D23"}};
    cte.infCTeNorm.infDoc.infNFe.clear();
    for (int i = 1; i <= notas; ++i) cte.infCTeNorm.infDoc.infNFe.push_back({chaveDeTeste(i, 55), "", {}, {}, {}});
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

void AssinaturaRSA(benchmark::State &estado)
{
    const Certificado certificado(Autoridade::pfxDaEmpresa(), "1234");
    for (auto _ : estado) benchmark::DoNotOptimize(certificado.assinar("documento", TSSLDgst::dgstSHA1));
}
BENCHMARK(AssinaturaRSA)->Unit(benchmark::kMicrosecond);

void configurar(TBrCTe &cte)
{
    cte.Configuracoes.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
    cte.Configuracoes.Certificados.Senha = QString("1234");
    cte.Configuracoes.Geral.setSSLLib(TSSLLib::libOpenSSL);
    cte.Configuracoes.Arquivos.Salvar = false;
    cte.Configuracoes.Arquivos.setPathSchemas(inSchemas("cte"));
}

void umCTe(TBrCTe &cte, const TCTe &modelo)
{
    cte.Conhecimentos.Clear();
    Conhecimento &conhecimento = cte.Conhecimentos.Add();
    conhecimento.CTe = modelo;
    conhecimento.Assinar();
    conhecimento.Validar();
}

void TudoDeUmCTe(benchmark::State &estado)
{
    TBrCTe cte;
    configurar(cte);
    const TCTe modelo = documento(1);
    umCTe(cte, modelo); // certificate and schemas are read once
    for (auto _ : estado) umCTe(cte, modelo);
}
BENCHMARK(TudoDeUmCTe)->Unit(benchmark::kMicrosecond);

void MemoriaDeDezMil(benchmark::State &estado)
{
    TBrCTe cte;
    configurar(cte);
    const TCTe modelo = documento(20);
    for (int i = 0; i < 100; ++i) umCTe(cte, modelo);
    const size_t antes = mallinfo2().uordblks;
    for (auto _ : estado)
        for (int i = 0; i < 10000; ++i) umCTe(cte, modelo);
    estado.counters["bytes a mais"] = double(mallinfo2().uordblks) - double(antes);
}
BENCHMARK(MemoriaDeDezMil)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace

BENCHMARK_MAIN();
