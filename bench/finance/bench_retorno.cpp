// Settling 10,000 titles from a return file must take at most three times its bare statements.
#include "../../tests/finance/bank/retorno.h"
#include "app/RotinasSistema.h"
#include "base/paths.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/bank/ProcessaRetorno.h"
#include "finance/invoices/Duplicata.h"

#include <QDir>
#include <benchmark/benchmark.h>

namespace {

constexpr int titles = 10000;

Connection &database() { return Dados->IB_Frelvano; }

// So many more that are open, at the bank under agreement 91; gives the first one's number.
qint64 freshInvoices()
{
    database().execute("update or insert into CONVENIO_COBRANCA (COD_CONVENIO, DESCRICAO, COD_CEDENTE, "
                       "LOCAL_ARQ_RETORNO, PADRAO_ARQUIVO_RETORNO) "
                       "values (91, 'B', '1', 'Retornos', 'Retorno CNAB 400')");
    const qint64 first = Duplicatas::ProximoNumero();
    database().execute("execute block (I integer = :first, FIM integer = :end) as begin while (I < FIM) do begin "
                       "insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, NOME_CLIENTE, VALOR, ENVIADA_PARA_BANCO, "
                       "COD_CONVENIO_COBRANCA) values (:I, 1, 'CLIENTE ' || mod(:I, 500), 100, 'T', 91); "
                       "I = I + 1; end end",
                       {{"first", first}, {"end", first + titles}});
    return first;
}

// Each invoice is read, paid, and gets its custody item.
void bareSettling(benchmark::State &state)
{
    const qint64 first = freshInvoices();
    for (auto _ : state) {
        TransactionGuard all(database());
        database().execute("insert into DUPLICATA_MOVIMENTACAO (COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL) values (:d, 1)",
                           {{"d", first}});
        for (qint64 invoice = first; invoice < first + titles; ++invoice) {
            database().row("select COD_FILIAL, CNPJ, NOME_CLIENTE, DATA_PAGAMENTO, CANCELADO, VALOR from DUPLICATA "
                           "where COD_DUPLICATA = :d",
                           {{"d", invoice}});
            database().execute("update DUPLICATA set DATA_PAGAMENTO = current_date, VALOR_PAGO = 100, MULTA = 0, "
                               "JUROS = 0, VALOR_TARIFA = 2, COD_LOCAL_PAGAMENTO = 0, COD_FORMA_PAGAMENTO = 0 "
                               "where COD_DUPLICATA = :d and COD_FILIAL = 1",
                               {{"d", invoice}});
            database().execute("insert into DUPLICATA_MOVIMENTACAO_ITEM (COD_MOVIMENTACAO_ITEM, COD_FILIAL, "
                               "COD_DUPLICATA_MOVIMENTACAO, COD_DUPLICATA, COD_FILIAL_DUPLICATA, DATA_CAD, BLOQUEADO, "
                               "OBS) values (:d, 1, :m, :d, 1, current_date, 'T', 'ARQUIVO RETORNO a.ret')",
                               {{"d", invoice}, {"m", first}});
        }
        all.commit();
    }
}

// The window's whole run: the file is read and renamed, and the summary is kept. Only its preview is left out.
void settling(benchmark::State &state)
{
    PastaRetornos = Paths::real("Retornos/");
    QDir().mkpath(PastaRetornos);
    QList<TituloDoRetorno> paid;
    for (qint64 invoice = freshInvoices(); paid.size() < titles; ++invoice) paid << TituloDoRetorno{invoice, 100};
    Paths::writeWhole(PastaRetornos + "a.ret", ArquivoDeRetorno(LeConvenio(91), paid));
    const Message::Script said;
    const auto preview = std::exchange(TelasDoSistema().relatorio, [](auto &&...) {});
    TfrmProcessaRetorno form;
    for (auto _ : state) form.BtGravarClick();
    TelasDoSistema().relatorio = preview;
    if (form.cdsResumoRetorno.countRows() != titles) state.SkipWithError("not all were settled");
}

} // namespace

BENCHMARK(bareSettling)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(settling)->Iterations(1)->Unit(benchmark::kMillisecond);
