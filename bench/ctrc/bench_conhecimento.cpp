// The bill of lading's window must be as quick in a company of a million bills as in one of a thousand.
//     QT_QPA_PLATFORM=offscreen BENCH_COMPANIES=FOLDER bench_ctrc
// The companies are made below FOLDER at the first run, which takes minutes, and used again by later ones.
#include "app/IniConf.h"
#include "base/paths.h"
#include "base/settings.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "folders.h"
#include "ui/application.h"

#include <QProcess>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

namespace {

void fill(Connection &company, qlonglong bills)
{
    company.execute(QStringLiteral(R"(
        execute block (N integer = :n) as declare I integer = 1; declare DIA date; begin
            while (I <= N) do begin
                DIA = current_date - (N - I) / 270;
                insert into CTRC (CODIGO, COD_FILIAL, SERIE_CTRC, MODELO, COD_ROTA, CANCELADO, DATA_EMISSAO, DATA_ENTREGA,
                                  VALOR_TOTAL, CHAVE_ACESSO, COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO)
                values (:I, 1, '1', 57, 1, 'F', :DIA, :DIA + 2, 100 + mod(:I * 31, 90000) / 100.00, lpad(:I, 44, '0'),
                        '9072000200014801', '9073000300017301');
                insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA) values (1, :I, 1, :I);
                I = I + 1;
            end
            update PARAMETROS_CTRC set NUMERO = :N;
            update CLIENTE set PERMITE_USAR_OUTRA_TAB_CALCULO = 'F';
        end)"),
                    {{"n", bills}});
    Query indexes(company);
    indexes.select("select trim(RDB$INDEX_NAME) as NOME from RDB$INDICES where RDB$RELATION_NAME containing 'CTRC'")
        .open();
    for (bool more = indexes.first(); more; more = indexes.next())
        company.execute("set statistics index \"" + indexes.string("NOME") + u'"');
}

struct Company
{
    Message::Script said;
    TDados data;

    explicit Company(const benchmark::State &state)
    {
        static const QTemporaryDir temporary;
        const QString folder =
            qEnvironmentVariable("BENCH_COMPANIES", temporary.path()) + u'/' + QString::number(state.range(0));
        if (!QFile::exists(folder)) QProcess::execute(inSource("scripts/create-databases"), {folder, "--demo"});
        Paths::setProgramFolder(folder + u'/');
        Settings::reload();
        data.DefineEnderecos(IniConf::le());
        if (data.IB_Frelvano.value("select first 1 1 from CTRC").isNull()) fill(data.IB_Frelvano, state.range(0));
        data.AbreTabelas();
    }
    ~Company() { data.Desconecta(); }
};

void openWindow(benchmark::State &state)
{
    const Company company(state);
    for (auto _ : state) {
        TfrmCadCTRC window;
        window.show();
        Application::processEvents();
    }
}

void newAndCancel(benchmark::State &state)
{
    const Company company(state);
    TfrmCadCTRC window;
    for (auto _ : state) {
        window.BtInserirClick();
        window.BtCancelarClick();
    }
}

void type(TfrmCadCTRC &window)
{
    window.BtInserirClick();
    window.edtCnpjOrigem.Repete({{"COD_CLIENTE", "9072000200014801"}});
    window.edtCnpjDestino.Repete({{"COD_CLIENTE", "9073000300017301"}});
    window.edtTomadorServico.setValue("REMETENTE");
    window.cdsRegraMercadoria.append({{"Descricao", "DIVERSOS"}, {"Quantidade", 1}, {"Regra", "F"}});
    Dados->IB_Frelvano.execute(
        "insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA, VALOR, PESO, VOLUMES) "
        "values (1, :ctrc, 1, :ctrc, 10000, 500, 4)",
        {{"ctrc", window.edtCodigo.value()}});
    const ModalScript closedAtOnce;
    window.btnNotasFiscaisClick();
}

void saveAndGoBack(benchmark::State &state)
{
    const Company company(state);
    TfrmCadCTRC window;
    for (auto _ : state) {
        state.PauseTiming();
        type(window);
        state.ResumeTiming();
        if (!window.BtGravarClick()) return state.SkipWithError(qPrintable(company.said.last()));
        window.btnVoltarClick();
    }
}

void find(benchmark::State &state, int ordering, int digits)
{
    const Company company(state);
    TfrmCadCTRC window;
    window.PegaIndice(ordering);
    qint64 number = 0;
    for (auto _ : state) {
        number = (number + 7919) % state.range(0);
        window.edPesquisa.setText(QString::number(number + 1).rightJustified(digits, u'0'));
        window.BtEditarClick();
        if (window.edtCodigo.number() != number + 1) return state.SkipWithError("not found");
        window.btnVoltarClick();
    }
}

void everyOrdering(benchmark::State &state)
{
    const Company company(state);
    TfrmCadCTRC window;
    for (auto _ : state)
        for (int item = 1; item <= int(window.TbPrincipal.orderings().size()); ++item)
            for (int direction : {1, -1}) window.PegaIndice(item * direction);
}

void sizes(benchmark::internal::Benchmark *run)
{
    run->Arg(1000)->Arg(1000000)->Iterations(20)->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

} // namespace

BENCHMARK(openWindow)->Apply(sizes);
BENCHMARK(newAndCancel)->Apply(sizes);
BENCHMARK(saveAndGoBack)->Apply(sizes);
BENCHMARK_CAPTURE(find, byNumber, -1, 0)->Apply(sizes);
BENCHMARK_CAPTURE(find, byKey, 9, 44)->Apply(sizes);
BENCHMARK(everyOrdering)->Apply(sizes);

int main(int argc, char **argv)
{
    Application application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
