// A company of a million bills (or BENCH_BILLS) over ten years, a twentieth of them one customer's. Showing him may
// take twice as long as showing one who has none; the seller's pages and the best customers of a month twice as long
// as their bare queries.
#include "app/FormRegistry.h"
#include "app/UserControl.h"
#include "app/forms/TelaComum.h"
#include "app/principal/IntervaloData.h"
#include "base/clock.h"
#include "customers/CadCliente.h"
#include "data/statement.h"
#include "db/statistics.h"
#include "report/preview/dadosrelatorio.h"

#include <QCoreApplication>
#include <benchmark/benchmark.h>

namespace {

constexpr auto seller = "52998224725";

// Customers V0 to V5000, every tenth the seller's. V1 is the big one and V0 has nothing. Five bills make an invoice.
void fill(const benchmark::State &)
{
    Connection &company = Dados->IB_Frelvano;
    if (!Dados->UserControl1->TemUsuarios()) Dados->UserControl1->CriaAdministrador("MARIA", "MARIA", "abc", 1);
    Dados->qrUsuario.reopen();
    Dados->qrUsuario.locate("LOGIN", "MARIA");
    if (!company.value("select 1 from CLIENTE where COD_CLIENTE = 'V0'").isNull()) return;
    company.execute("insert into VENDEDOR (CPF_VENDEDOR, NOME, COD_USUARIO, PERCENTUAL_COMISSAO) "
                    "values (:cpf, 'MARIA', :usuario, 2.5)",
                    {{"cpf", seller}, {"usuario", Dados->qrUsuario.value("COD_USUARIO")}});
    company.execute(R"(
        execute block (N integer = :n, CPF varchar(20) = :cpf) as
        declare I integer = 0; declare DIA date; declare REMETENTE varchar(20);
        begin
            while (I <= 5000) do begin
                insert into CLIENTE (COD_CLIENTE, CNPJ, TIPO_CADASTRO, RAZAOSOCIAL, COD_STATUS, CPF_VENDEDOR,
                                     ULTIMA_MOVIMENTACAO)
                values ('V' || :I, 20000000000000 + :I, 'J', 'LOJA ' || :I, 1, iif(mod(:I, 10) = 1, :CPF, null),
                        current_date);
                I = I + 1;
            end
            I = 0;
            while (I < N) do begin
                DIA = current_date - cast((N - I) * 3650.0 / N as integer);
                REMETENTE = 'V' || iif(mod(I / 5, 20) = 0, 1, 2 + mod(I / 5 * 13, 4999));
                if (mod(I, 5) = 0) then
                    insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, DATA_EMISSAO, DATA_PAGAMENTO, VALOR,
                                           VALOR_PAGO)
                    values (1 + :I / 5, 1, :REMETENTE, :DIA, :DIA, 1250, 1250);
                insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, CANCELADO, CIF_FOB, COD_CLIENTE_ORIGEM,
                                  COD_CLIENTE_DESTINO, VALOR_TOTAL, VALOR_ICMS)
                values (1 + :I, 1, :DIA, 'F', 'C', :REMETENTE, 'V' || (2 + mod(:I * 7919, 4999)), 250, 30);
                insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA)
                values (1 + :I, 1, 1 + :I / 5, 1);
                I = I + 1;
            end
        end)", {{"n", qEnvironmentVariable("BENCH_BILLS", "1000000").toInt()}, {"cpf", seller}});
    refreshStatistics(company.address());
}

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
    const auto form = FormRegistry::create<TfrmTelaComum>("TfrmMinhaAreaVendedor");
    form->show();
    Page &page = named<Page>(*form, name);
    named<Pages>(*form, "pgcPaginas").activate(page);
    auto &choice = named<RadioGroup>(page, "rdgPeriodo");
    choice.setValue(period);
    const Periodo days = *period ? *PeriodoDe(period) : Periodo();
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

#define MEASURE(...) BENCHMARK_CAPTURE(__VA_ARGS__)->Setup(fill)->Unit(benchmark::kMillisecond)->UseRealTime()
#define PAGE(name, page, period)                                                                                       \
    MEASURE(sellersPage, name##_bare, page, period, true);                                                             \
    MEASURE(sellersPage, name, page, period, false)

MEASURE(showCustomer, without_bills, "V0", false);
MEASURE(showCustomer, big, "V1", false);
MEASURE(showCustomer, without_bills_page, "V0", true);
MEASURE(showCustomer, big_page, "V1", true);
PAGE(best_ever, "tabMelhoresClientes", "");
PAGE(best_of_month, "tabMelhoresClientes", "mês");
PAGE(idle, "tabSemMovimentacao", "mês");
PAGE(commission, "tabComissao", "mês");
MEASURE(bestCustomers, bare, true);
MEASURE(bestCustomers, report, false);
