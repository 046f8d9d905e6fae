// Loading a bill and building the MDF-e of 200 must take as long in a company of a million bills as in one of a
// thousand: run it once with each as BENCH_BILLS. BENCH_FOLDER keeps the carrier and its bills for the next run.
#include "app/IniConf.h"
#include "base/paths.h"
#include "base/settings.h"
#include "folders.h"
#include "issuing/DMCTE.h"
#include "operations/manifests/CadManifesto.h"
#include "sefaz/sefaz.h"
#include "ui/application.h"

#include <QProcess>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

namespace {

constexpr int loaded = 200;
qint64 bills = 0;

// The last 200 travel on manifest 999999; the one before them is free.
void fill(Connection &company)
{
    company.execute(R"(
        execute block (N integer = :n) as declare I integer; begin
            select coalesce(max(CODIGO), 0) + 1 from CTRC where COD_FILIAL = 1 into I;
            while (I <= N) do begin
                insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, VALOR_TOTAL) values (:I, 1, current_date, 250);
                I = I + 1;
            end
        end)", {{"n", bills}});
    company.execute("update or insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO, SERIE, "
                    "DATA_CADASTRO, DATA_VIAGEM, COD_ROTA, CPF_MOTORISTA, PLACA_VEICULO1) "
                    "values (999999, 1, 58, '1', current_date, current_date, 1, '90040050050', "
                    "'SRC1A02')"); // no weight limit
    const QVariantMap free{{"livre", bills - loaded}};
    company.execute("update CTRC set PROTOCOLO_TRANSMISSAO = '1', CANCELADO = 'F', "
                    "COD_CLIENTE_ORIGEM = '9072000200014801', "
                    "COD_CLIENTE_DESTINO = '9073000300017301', COD_ROTA = 1, CIDADE_ENTREGA = 'CURITIBA', "
                    "COD_IBGE_CIDADE_ENTREGA = '4106902', CHAVE_ACESSO = lpad(CODIGO, 44, '3') "
                    "where COD_FILIAL = 1 and CODIGO >= :livre", free);
    company.execute("update CTRC set COD_MANIFESTO = 999999, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 58 "
                    "where COD_FILIAL = 1 and CODIGO > :livre", free);
    company.execute("insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, VALOR, PESO, VOLUMES) "
                    "select 1, C.CODIGO, 1, 1000, 10, 1 from CTRC C where C.COD_FILIAL = 1 and not exists "
                    "(select 1 from NOTAS_FISCAIS_CTRC N where N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = 1)");
    company.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
}

void addBill(benchmark::State &state)
{
    Message::Script agrees;
    TfrmCadManifesto form;
    form.BtEditarClick();
    form.btnEditar2Click();
    for (auto _ : state) {
        form.edtCodCTRC.setText(QString::number(bills - loaded));
        form.BitBtn5Click();
        state.PauseTiming();
        if (form.qryTotais.integer("QTE_CTRC") != loaded + 1) qFatal("not loaded: %s", qPrintable(agrees.last()));
        form.BitBtn6Click();
        state.ResumeTiming();
    }
    form.BtCancelarClick();
}

void buildMDFe(benchmark::State &state)
{
    for (auto _ : state)
        if (!TDMCTE().MDFe_Gerar_XML(999999, 1)) state.SkipWithError("not built");
}

} // namespace

BENCHMARK(addBill)->Unit(benchmark::kMillisecond);
BENCHMARK(buildMDFe)->Unit(benchmark::kMillisecond);

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    benchmark::Initialize(&argc, argv);
    const QTemporaryDir temporary;
    const QString folder = qEnvironmentVariable("BENCH_FOLDER", temporary.path());
    bills = qEnvironmentVariable("BENCH_BILLS", "1000").toLongLong();
    QProcess::execute(inSource("scripts/create-databases"), {folder, "--demo"});
    Paths::setProgramFolder(folder);
    Settings::reload();
    const Sefaz authority;
    TDados data;
    data.DefineEnderecos(IniConf::le());
    fill(data.IB_Frelvano);
    data.AbreTabelas();
    benchmark::RunSpecifiedBenchmarks();
}
