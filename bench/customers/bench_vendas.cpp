// A company of a million bills over ten years, a twentieth of them one customer's. Showing him may take twice as long
// as showing one who has none; the seller's pages and the best customers of a month twice as long as their bare
// queries.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "app/principal/IntervaloData.h"
#include "atwork.h"
#include "base/clock.h"
#include "customers/CadCliente.h"
#include "data/statement.h"
#include "report/preview/dadosrelatorio.h"

#include <QCoreApplication>
#include <benchmark/benchmark.h>

namespace {

constexpr auto seller = "90010020055", bigCustomer = "1000000000100001", withoutBills = "SEM FRETES";

// The user is the seller, who has every tenth customer.
struct Company : AtWork
{
    Company() : AtWork(1000000)
    {
        Dados->IB_Frelvano.execute("update VENDEDOR set COD_USUARIO = :usuario where CPF_VENDEDOR = :cpf",
                                   {{"cpf", seller}, {"usuario", Dados->qrUsuario.value("COD_USUARIO")}});
        Dados->IB_Frelvano.execute("update or insert into CLIENTE (COD_CLIENTE, CNPJ, TIPO_CADASTRO, RAZAOSOCIAL) "
                                   "values (:codigo, '52998224725', 'F', :codigo)",
                                   {{"codigo", withoutBills}});
    }
};

template <class Kind> Kind &named(const QWidget &parent, const QString &name)
{
    return dynamic_cast<Kind &>(*parent.findChild<QWidget *>(name));
}

void readAll(benchmark::State &state, const QString &sql, const QVariantMap &values)
{
    int rows = 0;
    for (auto _ : state) {
        Statement statement(Dados->IB_Frelvano, sql);
        statement.bind(values);
        statement.open();
        for (rows = 0; statement.fetch(); ++rows) benchmark::DoNotOptimize(statement.row());
    }
    state.counters["rows"] = rows;
}

// `bills`: on to the page of this month's.
void showCustomer(benchmark::State &state, const char *code, bool bills)
{
    const Company company;
    TfrmCadCliente form;
    form.show();
    for (auto _ : state) {
        form.TbPrincipal.locate("COD_CLIENTE", code);
        form.BtEditarClick();
        if (bills) form.pgcOutros.activate(form.conhecimentos);
        QCoreApplication::processEvents();
        form.btnVoltarClick();
    }
}

void sellersPage(benchmark::State &state, const char *name, const char *period, bool bare)
{
    const Company company;
    const auto form = FormRegistry::create<TfrmTelaComum>("TfrmMinhaAreaVendedor");
    form->show();
    Page &page = named<Page>(*form, name);
    named<Pages>(*form, "pgcPaginas").activate(page);
    auto &choice = named<RadioGroup>(page, "rdgPeriodo");
    choice.setValue(period);
    const Dias days = *period ? *PeriodoDe(period) : Dias();
    if (bare)
        return readAll(state, page.findChild<Query *>()->sql(),
                       {{"cpf", seller}, {"de", days.inicio}, {"ate", days.fim}});
    for (auto _ : state) {
        state.PauseTiming();
        choice.setValue("semana");
        QCoreApplication::processEvents();
        state.ResumeTiming();
        choice.setValue(period);
        QCoreApplication::processEvents();
    }
}

// The hundred best of the last thirty days, up to where the preview would open.
void bestCustomers(benchmark::State &state, bool bare)
{
    const Company company;
    const QDate to = Clock::today(), from = to.addDays(-30);
    if (bare)
        return readAll(state, "select first 100 * from PROC_MELHORES_CLIENTES_CTRC(:de, :ate) order by QTD_TOTAL desc",
                       {{"de", from}, {"ate", to}});
    const auto form = FormRegistry::create<TfrmTelaComum>("TfrmRelatMelhoresClientes");
    named<DateEdit>(*form, "edtDataMovimentacaoInicio").setDate(from);
    named<DateEdit>(*form, "edtDataMovimentacaoFim").setDate(to);
    named<RadioGroup>(*form, "rdgListar").setIndex(1);
    TDadosRelatorio::programa().mostra = [](TfrmVisualizarRelatorio &) {};
    for (auto _ : state) form->BtGravarClick();
}

} // namespace

#define MEASURE(...) BENCHMARK_CAPTURE(__VA_ARGS__)->Unit(benchmark::kMillisecond)->UseRealTime()
#define PAGE(name, page, period)                                                                                       \
    MEASURE(sellersPage, name##_bare, page, period, true);                                                             \
    MEASURE(sellersPage, name, page, period, false)

MEASURE(showCustomer, without_bills, withoutBills, false);
MEASURE(showCustomer, big, bigCustomer, false);
MEASURE(showCustomer, without_bills_page, withoutBills, true);
MEASURE(showCustomer, big_page, bigCustomer, true);
PAGE(best_ever, "tabMelhoresClientes", "");
PAGE(best_of_month, "tabMelhoresClientes", "mês");
PAGE(idle, "tabSemMovimentacao", "mês");
PAGE(commission, "tabComissao", "mês");
MEASURE(bestCustomers, bare, true);
MEASURE(bestCustomers, report, false);
