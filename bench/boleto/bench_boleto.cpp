// The slips of a very large carrier, at every bank: written into a remittance, and read back when it has answered.
#include "../../tests/boleto/cobranca.h"

#include <benchmark/benchmark.h>

using namespace Boleto;

namespace {

constexpr int titulos = 15000; // a batch of CNAB 240 has at most 99,999 records, and some banks' numbers five digits

void conta(benchmark::State &state)
{
    using benchmark::Counter;
    state.counters["s/title"] = Counter(titulos, Counter::kIsIterationInvariantRate | Counter::kInvert);
}

void escreve(benchmark::State &state, Contrato contrato, TBrLayoutRemessa layout)
{
    Exemplo b(contrato.banco, layout);
    for (int i = 1; i <= titulos; ++i) b.titulo(i, Money::fromCents(10000 + i));
    QBuffer saida;
    saida.open(QIODevice::WriteOnly);
    for (auto _ : state) {
        saida.seek(0);
        b.GerarRemessaStream(1, saida);
    }
    conta(state);
}

// Zeros are good in every field of every bank.
QByteArray retorno(int banco, TBrLayoutRemessa layout, const char *marca)
{
    const auto linha = [layout](std::initializer_list<std::pair<int, QByteArray>> campos) {
        QByteArray texto(layout == c240 ? 240 : 400, '0');
        for (const auto &[inicio, campo] : campos) texto.replace(inicio - 1, campo.size(), campo);
        return QByteArray(texto + "\r\n");
    };
    const QByteArray numero = QByteArray::number(banco).rightJustified(3, '0'), valor = "0000000015050";
    if (layout == c400)
        return linha({{1, "02RETORNO"}, {77, numero}})
               + linha({{1, marca}, {109, "06140525"}, {147, "100525" + valor}}).repeated(titulos) + linha({{1, "9"}});
    const QByteArray titulo = linha({{8, "3"}, {14, "T 06"}, {74, "1005202500" + valor}})
                              + linha({{8, "3"}, {14, "U"}, {80, valor}, {138, "1405202516052025"}});
    return linha({{1, numero}, {143, "2"}}) + linha({{8, "1T"}}) + titulo.repeated(titulos) + linha({{8, "9"}});
}

void le(benchmark::State &state, Contrato contrato, TBrLayoutRemessa layout)
{
    const QByteArray texto = retorno(contrato.numero, layout, contrato.banco == cobBancoCECRED ? "7" : "1");
    Exemplo b(contrato.banco);
    b.LeCedenteRetorno = true;
    b.LerRetorno(texto); // the first time, most goes into getting the memory from the system
    if (b.ListadeBoletos.size() != titulos) state.SkipWithError("not all titles were read");
    for (auto _ : state) {
        b.ListadeBoletos.clear();
        b.LerRetorno(texto);
    }
    conta(state);
}

} // namespace

int main(int argc, char **argv)
{
    for (const Contrato &contrato : contratos)
        for (const TBrLayoutRemessa layout : {c400, c240}) {
            const Exemplo b(contrato.banco, layout);
            const auto mede = [&](const char *oQue, auto funcao) {
                const QString nome = QString("%1/%2/%3 %4")
                                         .arg(oQue, layout == c240 ? "240" : "400")
                                         .arg(contrato.numero)
                                         .arg(b.Banco->Nome);
                benchmark::RegisterBenchmark(qPrintable(nome), funcao, contrato, layout)->Unit(benchmark::kMillisecond);
            };
            if (b.Banco->leiauteRemessa()) mede("escreve", escreve);
            if (layout == c240 ? b.Banco->retorno240 : b.Banco->retorno400) mede("le", le);
        }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
