// What one CT-e costs on its way: written, signed, written again, validated. The measure of it all is the bare
// signature with an RSA key of 2048 bits: together they must stay below twice that.
#include "../../tests/dfe/autoridade.h"
#include "../../tests/dfe/cte_exemplo.h"
#include "dfe/certificado.h"
#include "dfe/documentoxml.h"
#include "dfe/leitor.h"
#include "folders.h"

#include <benchmark/benchmark.h>

namespace {

const Certificado &empresa()
{
    static const Certificado certificado(Autoridade::pfxDaEmpresa(), "1234");
    return certificado;
}

const QString esquema = inSchemas("cte/cte_v3.00.xsd");

QString escrito()
{
    TGerador gerador;
    Exemplo::escreverCTe(gerador);
    return gerador.ArquivoFormatoXML;
}

void AssinaturaRSA(benchmark::State &estado)
{
    const Certificado &certificado = empresa();
    for (auto _ : estado) benchmark::DoNotOptimize(certificado.assinar("documento", TSSLDgst::dgstSHA1));
}

void Escrever(benchmark::State &estado)
{
    TGerador gerador;
    for (auto _ : estado) Exemplo::escreverCTe(gerador);
}

void Ler(benchmark::State &estado)
{
    TLeitor leitor;
    leitor.Arquivo = escrito();
    QString valor;
    for (auto _ : estado)
        for (const char *grupo : {"ide", "emit", "rem", "dest", "vPrest", "infCTeNorm"}) {
            leitor.rExtrai(1, grupo);
            for (const char *campo : {"xNome", "cMun", "CEP", "vRec", "proPred"}) leitor.ler(campo, valor);
        }
}

void Assinar(benchmark::State &estado)
{
    const QString xml = escrito();
    for (auto _ : estado)
        benchmark::DoNotOptimize(DocumentoXml::assinar(xml, "CTe", "infCte", TSSLDgst::dgstSHA1, empresa()));
}

void Validar(benchmark::State &estado)
{
    const QString assinado = DocumentoXml::assinar(escrito(), "CTe", "infCte", TSSLDgst::dgstSHA1, empresa());
    QString erro;
    for (auto _ : estado)
        if (!DocumentoXml::validar(assinado, esquema, erro)) estado.SkipWithError(erro.toUtf8().constData());
}

void TudoDeUmCTe(benchmark::State &estado)
{
    TGerador gerador;
    QString erro;
    for (auto _ : estado) {
        Exemplo::escreverCTe(gerador);
        TLeitor leitor;
        leitor.Grupo = DocumentoXml::assinar(gerador.ArquivoFormatoXML, "CTe", "infCte", TSSLDgst::dgstSHA1, empresa());
        TSignature assinatura;
        assinatura.ler(leitor);
        Exemplo::escreverCTe(gerador, 123, &assinatura);
        if (!DocumentoXml::validar(gerador.ArquivoFormatoXML, esquema, erro))
            estado.SkipWithError(erro.toUtf8().constData());
    }
}

} // namespace

BENCHMARK(AssinaturaRSA);
BENCHMARK(Escrever);
BENCHMARK(Ler);
BENCHMARK(Assinar);
BENCHMARK(Validar);
BENCHMARK(TudoDeUmCTe);

BENCHMARK_MAIN();
