// A list of 100,000 rows: how soon its first page is seen, how fast it becomes a PDF, how much memory its pages take.
#include "data/memorytable.h"
#include "report/paintercanvas.h"
#include "report/report.h"

#include <QApplication>
#include <QFileInfo>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

const char *const listing = R"(
<report title="Conhecimentos emitidos">
  <pageheader height="8"><text size="11" bold="yes">{Title}</text>
    <text x="70%" align="right">Página {Page} de {Pages}</text></pageheader>
  <group by="FILIAL">
    <band height="6"><text bold="yes">{FILIAL}: {Count()} conhecimentos, {Sum(TOTAL):#,0.00}</text></band>
    <table data="Bills">
      <column w="16" field="NUMERO" format="000,000">CTRC</column>
      <column w="17" field="EMISSAO" format="dd/mm/yyyy">Emissão</column>
      <column w="*" field="CLIENTE">Cliente</column>
      <column w="32" field="CIDADE">Cidade</column>
      <column w="20" field="PESO" format="#,0.00" sum="yes">Peso</column>
      <column w="22" field="TOTAL" format="#,0.00" sum="yes">Frete</column>
    </table>
    <totals>Total da filial</totals>
  </group>
  <totals>Total geral</totals>
</report>)";

MemoryTable &bills()
{
    static MemoryTable table({{.name = "FILIAL"},
                              {.name = "NUMERO", .type = Column::Type::Integer},
                              {.name = "EMISSAO", .type = Column::Type::Date},
                              {.name = "CLIENTE"},
                              {.name = "CIDADE"},
                              {.name = "PESO", .type = Column::Type::Money},
                              {.name = "TOTAL", .type = Column::Type::Money}});
    if (table.fetchedRows() == 0)
        for (int i = 0; i < 100000; ++i)
            table.append({{"FILIAL", QStringLiteral("FILIAL %1").arg(i / 25000 + 1)},
                          {"NUMERO", i + 1},
                          {"EMISSAO", QDate(2026, 1, 1).addDays(i / 300)},
                          {"CLIENTE", QStringLiteral("INDÚSTRIA E COMÉRCIO %1 LTDA").arg(i % 977)},
                          {"CIDADE", QStringLiteral("BELO HORIZONTE")},
                          {"PESO", QVariant::fromValue(Money::fromCents(i * 37 % 900000))},
                          {"TOTAL", QVariant::fromValue(Money::fromCents(i * 53 % 300000))}});
    return table;
}

void FirstPage(benchmark::State &state)
{
    bills();
    for (auto _ : state) {
        Report report = Report::fromText(QString::fromUtf8(listing));
        const Document document = report.data("Bills", bills()).prepare();
        QImage image(820, 1160, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        PainterCanvas canvas(painter, 820 / 210.0);
        document.draw(0, canvas);
        state.counters["pages"] = document.pageCount();
    }
}

void Pdf(benchmark::State &state)
{
    const Document document = Report::fromText(QString::fromUtf8(listing)).data("Bills", bills()).prepare();
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("lista.pdf"));
    for (auto _ : state) document.savePdf(path);
    state.counters["bytes/page"] = double(QFileInfo(path).size()) / document.pageCount();
    state.counters["pages/s"] =
        benchmark::Counter(double(state.iterations() * document.pageCount()), benchmark::Counter::kIsRate);
}

void Memory(benchmark::State &state)
{
    bills();
    for (auto _ : state) {
        malloc_trim(0);
        const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
        const Document document = Report::fromText(QString::fromUtf8(listing)).data("Bills", bills()).prepare();
        state.counters["bytes/row"] =
            double(mallinfo2().uordblks + mallinfo2().hblkhd - before) / bills().fetchedRows();
    }
}

BENCHMARK(FirstPage)->Unit(benchmark::kMillisecond);
BENCHMARK(Pdf)->Unit(benchmark::kMillisecond);
BENCHMARK(Memory)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace

int main(int count, char **arguments)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(count, arguments);
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
