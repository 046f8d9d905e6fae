// The slips of a very large carrier: written into a remittance, and read back when the bank has answered.
#include "base/paths.h"
#include "boleto/BrBoleto.h"

#include <benchmark/benchmark.h>

#include <QFile>
#include <QTemporaryDir>

#include <malloc.h>

using namespace Boleto;

namespace {

double residentBytes()
{
    QFile statm(QStringLiteral("/proc/self/statm"));
    if (!statm.open(QIODevice::ReadOnly)) return 0;
    return statm.readAll().split(' ').value(1).toDouble() * 4096;
}

void preenche(TBrBoleto &b, TBrTipoCobranca banco, TBrLayoutRemessa layout, qint64 titulos)
{
    b.Banco.setTipoCobranca(banco);
    b.LayoutRemessa = layout;
    b.Cedente.Nome = "TRANSPORTES SERRA LTDA";
    b.Cedente.setCNPJCPF("11222333000181");
    b.Cedente.setAgencia("3069");
    b.Cedente.AgenciaDigito = "5";
    b.Cedente.setConta("98765");
    b.Cedente.ContaDigito = "4";
    b.Cedente.CodigoCedente = b.Cedente.Convenio = "1234567";
    for (qint64 i = 1; i <= titulos; ++i) {
        TBrTitulo &t = b.CriarTituloNaLista();
        t.setCarteira(banco == cobBancoDoBrasil ? "17" : "1");
        t.setNossoNumero(QString::number(i));
        t.NumeroDocumento = t.SeuNumero = QString::number(i);
        t.setVencimento({2025, 3, 15});
        t.DataDocumento = {2025, 2, 15};
        t.setValorDocumento(Money::fromCents(10000 + i));
        t.Sacado.CNPJCPF = "60746948000112";
        t.Sacado.NomeSacado = "MOVEIS DO VALE SA";
        t.Sacado.Logradouro = "RUA DAS FLORES";
        t.Sacado.CEP = "35500010";
        t.Sacado.UF = "MG";
    }
}

void conta(benchmark::State &state, double bytes)
{
    state.counters["bytes/title"] = bytes / double(state.range(2));
    state.counters["titles/s"] =
        benchmark::Counter(double(state.range(2)), benchmark::Counter::kIsIterationInvariantRate);
}

void escreve(benchmark::State &state)
{
    const QTemporaryDir pasta;
    Paths::setProgramFolder(pasta.path());
    malloc_trim(0);
    const double antes = residentBytes();
    TBrBoleto b;
    preenche(b, TBrTipoCobranca(state.range(0)), TBrLayoutRemessa(state.range(1)), state.range(2));
    b.DirArqRemessa = "Remessas";
    b.NomeArqRemessa = "Remessa 1.rem";
    for (auto _ : state) b.GerarRemessa(1);
    conta(state, residentBytes() - antes);
}

void le(benchmark::State &state)
{
    const bool e240 = state.range(1) == c240;
    const int largura = e240 ? 240 : 400;
    const auto linha = [largura](std::initializer_list<std::pair<int, const char *>> campos) {
        QByteArray texto(largura, ' ');
        for (const auto &[inicio, campo] : campos) texto.replace(inicio - 1, qsizetype(strlen(campo)), campo);
        return texto + "\r\n";
    };
    QByteArray texto, titulo;
    if (e240) {
        texto = linha({{1, "75600000"}, {18, "211222333000181"}, {53, "030695"}, {59, "0000000987654"}, {143, "2"}})
                + linha({{1, "75600011T01"}, {18, "2011222333000181"}});
        titulo = linha({{8, "3"}, {14, "T"}, {16, "06"}, {40, "0000142"}, {58, "1"}, {74, "10052025"}, {82, "000000000015050"},
                        {133, "2060746948000112"}, {149, "MOVEIS DO VALE"}, {214, "0600000000"}})
                 + linha({{8, "3"}, {14, "U"}, {78, "000000000015050000000000014900"}, {138, "1405202516052025"}});
    } else {
        texto = linha({{1, "02RETORNO"}, {32, "01234567"}, {77, "756"}, {95, "150525"}});
        titulo = linha({{1, "1"}, {38, "142/1"}, {63, "00000000142"}, {86, "001"}, {109, "06140525142"}, {147, "100525"},
                        {153, "0000000015050"}, {176, "1605250000250"}, {254, "0000000015050"}});
    }
    for (qint64 i = 0; i < state.range(2); ++i) texto += titulo;
    texto += e240 ? linha({{1, "75699999"}}) : linha({{1, "9201756"}});

    malloc_trim(0);
    const double antes = residentBytes();
    TBrBoleto b;
    preenche(b, TBrTipoCobranca(state.range(0)), c400, 0);
    b.LerRetorno(texto); // the first time, most goes into getting the memory from the system
    const double depois = residentBytes();
    for (auto _ : state) {
        b.ListadeBoletos.clear();
        b.LerRetorno(texto);
    }
    conta(state, depois - antes);
}

// A batch of CNAB 240 has at most 99,999 records, so its files are smaller.
BENCHMARK(escreve)
    ->ArgNames({"bank", "layout", "titles"})
    ->Args({cobBancoDoBrasil, c400, 100000})
    ->Args({cobBancoDoBrasil, c240, 20000})
    ->Args({cobBancoob, c400, 100000})
    ->Args({cobBancoob, c240, 20000})
    ->Args({cobCooperativaSicoob, c240, 20000})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(le)
    ->ArgNames({"bank", "layout", "titles"})
    ->Args({cobBancoob, c400, 100000})
    ->Args({cobBancoob, c240, 100000})
    ->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
