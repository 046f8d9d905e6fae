// Loading a bill and building the MDF-e of 200 must take as long in a company of a million bills as in one of a
// thousand.
#include "atwork.h"
#include "issuing/DMCTE.h"
#include "operations/manifests/CadManifesto.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int loaded = 200;

// The last 200 bills of the company's past travel on manifest 999999; the one before them is free.
struct Company : AtWork
{
    explicit Company(const benchmark::State &state)
        : AtWork(state.range(0)), free(firstGrownBill + state.range(0) - loaded - 1)
    {
        Connection &company = Dados->IB_Frelvano;
        company.execute("update or insert into MANIFESTO (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO, SERIE, "
                        "DATA_CADASTRO, DATA_VIAGEM, COD_ROTA, CPF_MOTORISTA, PLACA_VEICULO1) "
                        "values (999999, 1, 58, '1', current_date, current_date, 1, '90040050050', "
                        "'SRC1A02')"); // no weight limit
        company.execute("update CTRC set CANCELADO = 'F', COD_ROTA = 1, "
                        "COD_MANIFESTO = iif(CODIGO > :livre, 999999, null), "
                        "COD_FILIAL_MANIFESTO = iif(CODIGO > :livre, 1, null), "
                        "MODELO_MANIFESTO = iif(CODIGO > :livre, 58, null) "
                        "where COD_FILIAL = 1 and CODIGO between :livre and :ultimo",
                        {{"livre", free}, {"ultimo", free + loaded}});
    }
    const qint64 free;
};

void addBill(benchmark::State &state)
{
    Message::Script agrees;
    const Company company(state);
    TfrmCadManifesto form;
    form.BtEditarClick();
    form.btnEditar2Click();
    for (auto _ : state) {
        form.edtCodCTRC.setText(QString::number(company.free));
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
    const Company company(state);
    for (auto _ : state)
        if (!TDMCTE().MDFe_Gerar_XML(999999, 1)) state.SkipWithError("not built");
}

} // namespace

BENCHMARK(addBill)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
BENCHMARK(buildMDFe)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMillisecond);
