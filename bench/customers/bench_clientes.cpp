// The register of a carrier with a million customers: the search must answer each letter about as quickly as the server
// gives the first rows, and a customer must open at once wherever he stands in the list.
#include "atwork.h"
#include "customers/CadCliente.h"
#include "data/statement.h"

#include <QCoreApplication>
#include <benchmark/benchmark.h>

namespace {

constexpr int customers = 1000000;

std::optional<AtWork> company;

// The made-up carrier with as many customers, kept like the companies of many bills.
void fill(const benchmark::State &)
{
    company.emplace(keptFolder("customers", copyCarrier));
    Connection &connection = Dados->IB_Frelvano;
    if (connection.value("select 1 from CLIENTE where CNPJ = '10000000000001'").toInt() == 1) return;
    connection.execute(R"(
        execute block as declare I integer = 1; declare N varchar(20); begin
            while (I <= 1000000) do begin
                N = 10000000000000 + I;
                insert into CLIENTE (COD_CLIENTE, CNPJ, SEQUENCIAL, TIPO_CADASTRO, RAZAOSOCIAL, NOMEFANTASIA, INSCRICAO,
                    TELEFONE1, EMAIL, EMAIL_PARA_CTE, COD_STATUS, COD_TABELA, COD_FILIAL, ENDERECO_ENTREGA_LOGRADOURO,
                    ENDERECO_ENTREGA_CIDADE, ENDERECO_ENTREGA_COD_UF, ENDERECO_ENTREGA_CEP)
                values (:N || '01', :N, 1, 'J', 'TRANSPORTES ' || mod(:I * 7919, 1000003) || ' LTDA', 'TR ' || :I,
                    'ISENTO', 11300000000 + :I, 'a' || :I || '@example.com', 'x' || :I || '@example.com',
                    mod(:I, 5) + 1, 0, 1, 'RUA ' || :I, 'CIDADE ' || mod(:I, 5000), 35, '01310100');
                I = I + 1;
            end
        end)");
}

// What the search sends, without the program around it: the first rows that a list shows.
void server(benchmark::State &state, const char *column, const char *text)
{
    const QString sql =
        QStringLiteral("SELECT CLIENTE.*, STATUS_CLIENTE.COR FROM CLIENTE LEFT JOIN STATUS_CLIENTE ON "
                       "STATUS_CLIENTE.COD_STATUS = CLIENTE.COD_STATUS WHERE CLIENTE.%1 starting with :texto "
                       "ORDER BY CLIENTE.%1")
            .arg(QLatin1String(column));
    const QString typed = QString::fromLatin1(text);
    for (auto _ : state)
        for (qsizetype length = 1; length <= typed.size(); ++length) {
            Statement statement(Dados->IB_Frelvano, sql);
            statement.bind({{"texto", typed.left(length)}});
            statement.open();
            for (int row = 0; row < 50 && statement.fetch(); ++row) benchmark::DoNotOptimize(statement.row());
        }
}

// The same letters in the register. `seen`: until the list is painted with them.
void type(benchmark::State &state, int ordering, const char *text, bool seen)
{
    TfrmCadCliente form;
    form.PegaIndice(ordering);
    form.show();
    QCoreApplication::processEvents();
    const QString typed = QString::fromLatin1(text);
    for (auto _ : state)
        for (qsizetype length = 1; length <= typed.size(); ++length) {
            form.edPesquisa.setText(typed.left(length));
            form.edPesquisaChange();
            if (seen) QCoreApplication::processEvents();
        }
}

void openRegister(benchmark::State &state)
{
    for (auto _ : state) {
        TfrmCadCliente form;
        form.show();
        QCoreApplication::processEvents();
    }
}

// As a bill of lading shows its sender.
void showOne(benchmark::State &state, bool edit)
{
    TfrmCadCliente form;
    int customer = 1;
    for (auto _ : state) {
        customer = (customer + 499979) % customers + 1;
        form.TbPrincipal.locate("COD_CLIENTE", QString::number(10000000000000 + customer) + "01");
        form.BtEditarClick();
        if (edit) {
            form.btnEditar2Click();
            form.BtCancelarClick();
        }
        if (form.edtCnpj.text().isEmpty()) state.SkipWithError("not shown");
    }
}

void amongAMillion(benchmark::internal::Benchmark *run)
{
    run->Setup(fill)->Teardown([](const benchmark::State &) { company.reset(); })->Unit(benchmark::kMillisecond);
}

} // namespace

#define SEARCH(name, ordering, column, text)                                                                           \
    BENCHMARK_CAPTURE(server, name, column, text)->Apply(amongAMillion);                                               \
    BENCHMARK_CAPTURE(type, name, ordering, text, false)->Apply(amongAMillion);                                        \
    BENCHMARK_CAPTURE(type, name##_painted, ordering, text, true)->Apply(amongAMillion)
SEARCH(name, 2, "RAZAOSOCIAL", "TRANSPORTES 77");
SEARCH(document, 1, "CNPJ", "1000077");
SEARCH(telephone, 3, "TELEFONE1", "113007");
BENCHMARK(openRegister)->Apply(amongAMillion);
BENCHMARK_CAPTURE(showOne, view, false)->Apply(amongAMillion);
BENCHMARK_CAPTURE(showOne, edit, true)->Apply(amongAMillion);
