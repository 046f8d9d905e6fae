// The tax file of a carrier with many bills: three lines a bill, from the first field to the closed file.
#include "base/paths.h"
#include "sped/spedfiscal.h"

#include <benchmark/benchmark.h>

#include <QFile>
#include <QTemporaryDir>

#include <malloc.h>

using namespace Sped;

namespace {

double residentBytes()
{
    QFile statm(QStringLiteral("/proc/self/statm"));
    if (!statm.open(QIODevice::ReadOnly)) return 0;
    return statm.readAll().split(' ').value(1).toDouble() * 4096;
}

void fill(TBrSPEDFiscal &sped, qint64 bills)
{
    for (qint64 i = 0; i < bills; ++i) {
        auto &d100 = sped.novo<RegistroD100>();
        d100.IND_OPER = tpSaidaPrestacao;
        d100.COD_PART = QString::number(i % 5000);
        d100.COD_MOD = QStringLiteral("57");
        d100.SER = QStringLiteral("1");
        d100.NUM_DOC = QString::number(i);
        d100.CHV_CTE = QStringLiteral("31240311222333000181570010000001231102030405");
        d100.DT_DOC = d100.DT_A_P = sped.DT_INI;
        d100.VL_DOC = d100.VL_SERV = d100.VL_BC_ICMS = Money::fromCents(50000 + i);
        d100.VL_ICMS = Money::fromCents(6000);
        d100.COD_MUN_ORIG = QStringLiteral("3106200");
        d100.COD_MUN_DEST = QStringLiteral("3550308");
        auto &d130 = sped.novo<RegistroD130>();
        d130.COD_MUN_ORIG = d100.COD_MUN_ORIG;
        d130.COD_MUN_DEST = d100.COD_MUN_DEST;
        d130.VEIC_ID = QStringLiteral("ABC1D23");
        d130.VL_LIQ_FRT = d130.VL_FRT = d100.VL_DOC;
        auto &d190 = sped.novo<RegistroD190>();
        d190.CST_ICMS = QStringLiteral("000");
        d190.CFOP = QStringLiteral("6353");
        d190.ALIQ_ICMS = 12;
        d190.VL_OPR = d190.VL_BC_ICMS = d100.VL_DOC;
        d190.VL_ICMS = d100.VL_ICMS;
    }
}

// `parts`: how often the block is written on the way; 1 keeps all registers until the end.
void writesLines(benchmark::State &state)
{
    const QTemporaryDir folder;
    Paths::setProgramFolder(folder.path());
    const qint64 bills = state.range(0) / 3, parts = state.range(1);
    double bytes = 0;
    for (auto _ : state) {
        TBrSPEDFiscal sped;
        sped.DT_INI = {2024, 3, 1};
        sped.DT_FIN = {2024, 3, 31};
        sped.Arquivo = folder.filePath("sped.txt");
        malloc_trim(0);
        const double before = residentBytes();
        sped.IniciaGeracao();
        for (qint64 part = 0; part < parts; ++part) {
            fill(sped, bills / parts);
            bytes = std::max(bytes, residentBytes() - before);
            sped.WriteBloco('D', false);
        }
        sped.SaveFileTXT();
    }
    state.counters["bytes/register"] = bytes / double(state.range(0));
    state.counters["lines/s"] =
        benchmark::Counter(double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate);
}

} // namespace

BENCHMARK(writesLines)
    ->ArgNames({"lines", "parts"})
    ->Args({1000000, 1})
    ->Args({2000000, 1})
    ->Args({1000000, 100})
    ->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
