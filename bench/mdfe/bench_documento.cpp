// What a manifest of 20 bills of lading costs on its whole way through the component: written, signed, given its QR
// code, validated. That must stay below twice the bare signature with an RSA key of 2048 bits.
#include "../../tests/dfe/autoridade.h"
#include "../../tests/mdfe/exemplos.cpp"
#include "dfe/certificado.h"
#include "folders.h"
#include "mdfe/componente.h"

#include <benchmark/benchmark.h>

using namespace exemplos_mdfe;

namespace {

void Escrever(benchmark::State &estado)
{
    TMDFe documento = simples(int(estado.range(0)));
    TMDFeW escritor(documento);
    for (auto _ : estado) benchmark::DoNotOptimize(escritor.GerarXml());
}
BENCHMARK(Escrever)->Arg(20)->Arg(2000)->Unit(benchmark::kMicrosecond);

void Ler(benchmark::State &estado)
{
    const QString xml = texto(simples(int(estado.range(0))));
    for (auto _ : estado) benchmark::DoNotOptimize(lido(xml));
}
BENCHMARK(Ler)->Arg(20)->Arg(2000)->Unit(benchmark::kMicrosecond);

void AssinaturaRSA(benchmark::State &estado)
{
    const Certificado certificado(Autoridade::pfxDaEmpresa(), "1234");
    for (auto _ : estado) benchmark::DoNotOptimize(certificado.assinar("documento", TSSLDgst::dgstSHA1));
}
BENCHMARK(AssinaturaRSA)->Unit(benchmark::kMicrosecond);

void TudoDeUmMDFe(benchmark::State &estado)
{
    TBrMDFe mdfe;
    mdfe.Configuracoes.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
    mdfe.Configuracoes.Certificados.Senha = QString("1234");
    mdfe.Configuracoes.Geral.setSSLLib(TSSLLib::libOpenSSL);
    mdfe.Configuracoes.Arquivos.Salvar = false;
    mdfe.Configuracoes.Arquivos.setPathSchemas(inSchemas("mdfe"));
    const TMDFe modelo = simples(20);
    const auto um = [&] {
        mdfe.Manifestos.Clear();
        Manifesto &manifesto = mdfe.Manifestos.Add();
        manifesto.MDFe = modelo;
        manifesto.Assinar();
        manifesto.Validar();
    };
    um(); // certificate and schemas are read once
    for (auto _ : estado) um();
}
BENCHMARK(TudoDeUmMDFe)->Unit(benchmark::kMicrosecond);

} // namespace

BENCHMARK_MAIN();
