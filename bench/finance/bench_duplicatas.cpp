// Invoicing 10,000 bills must take at most three times its bare statements, and the invoice window must open and find
// one among 200,000 invoices about as quickly as among 1,000.
#include "finance/invoices/Duplicata.h"
#include "finance/invoices/cadastro/CadDuplicatas.h"
#include "finance/invoices/faturamento/Faturamento.h"

#include <QCoreApplication>
#include <benchmark/benchmark.h>

namespace {

constexpr int bills = 10000, payers = 500;

Connection &database() { return Dados->IB_Frelvano; }

void forEach(qint64 from, qint64 to, const QString &statement)
{
    database().execute(QStringLiteral("execute block as declare I integer = %1; begin while (I <= %2) do begin %3; "
                                      "I = I + 1; end end")
                           .arg(from)
                           .arg(to)
                           .arg(statement));
}

void customers()
{
    if (!database().value("select 1 from CLIENTE where COD_CLIENTE = 'C1'").isNull()) return;
    database().execute("insert into CONVENIO_COBRANCA (COD_CONVENIO, DESCRICAO) values (90, 'BANCO')");
    database().execute("insert into GRUPO_FATURAMENTO (COD_GRUPO_FATURAMENTO, DESCRICAO, DIA_VENCIMENTO, "
                       "COD_TIPO_COBRANCA_FATURAMENTO, COD_CONVENIO_COBRANCA) values (90, 'DIA 10', 10, 1, 90)");
    forEach(0, payers - 1,
            "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_GRUPO_FATURAMENTO) "
            "values ('C' || :I, 10000000000000 + :I, 'CLIENTE ' || :I, 90)");
}

// So many more that are not billed; gives the first one's number.
qint64 freshBills()
{
    customers();
    const qint64 first = database().value("select coalesce(max(CODIGO), 0) + 1 from CTRC").toLongLong();
    forEach(first, first + bills - 1,
            QStringLiteral("insert into CTRC (CODIGO, COD_FILIAL, DATA_EMISSAO, VALOR_TOTAL, CIF_FOB, "
                           "COD_CLIENTE_ORIGEM, COD_PAGADOR) values (:I, 1, '2024-01-05', 100, 'C', "
                           "'C' || mod(:I, %1), 'C' || mod(:I, %1))")
                .arg(payers));
    return first;
}

void auditEntry(qint64 key)
{
    Dados->IB_ConexaoAuxiliar.value("execute procedure PROC_GRAVA_AUDITORIA('false', 'MARIA', 'DUPLICATA_ITENS', "
                                    ":frase, null, '', '', 'INSERT', '', '1', :chave, 'Itens da duplicata', '1', 'PC')",
                                    {{"frase", QString(140, u'X')}, {"chave", key}});
}

// Invoice, item and link; with `audited` also the entry that each bill gets in the audit trail.
void bareStatements(benchmark::State &state, bool audited)
{
    const qint64 first = freshBills();
    for (auto _ : state) {
        TransactionGuard all(database()), trail(Dados->IB_ConexaoAuxiliar);
        qint64 invoice = Duplicatas::ProximoNumero();
        for (int payer = 0; payer < payers; ++payer, ++invoice) {
            database().execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, VALOR) values (:d, 1, "
                               ":c, 2000)",
                               {{"d", invoice}, {"c", QStringLiteral("C%1").arg(payer)}});
            for (qint64 bill = first + payer; bill < first + bills; bill += payers) {
                const QVariantMap item{{"d", invoice}, {"b", bill}};
                database().execute("insert into DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, "
                                   "COD_FILIAL_DUPLICATA) values (:b, 1, :d, 1)",
                                   item);
                database().execute("update CTRC set COD_DUPLICATA = :d, COD_FILIAL_DUPLICATA = 1 "
                                   "where CODIGO = :b and COD_FILIAL = 1",
                                   item);
                if (audited) auditEntry(bill);
            }
        }
        all.commit();
        trail.commit();
    }
}

void invoicing(benchmark::State &state)
{
    freshBills();
    for (auto _ : state)
        if (Duplicatas::Gera(*Duplicatas::Preve({{2024, 1, 1}, {2024, 1, 31}}), {})->ctrcs != bills)
            state.SkipWithError("not all were billed");
}

void openAndFind(benchmark::State &state)
{
    customers();
    const qint64 invoices = state.range(0);
    forEach(Duplicatas::ProximoNumero(), invoices,
            QStringLiteral("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, NOME_CLIENTE, VALOR, "
                           "DATA_VENCIMENTO) values (:I, 1, 'C' || mod(:I, %1), 'CLIENTE ' || mod(:I, %1), 100, "
                           "current_date)")
                .arg(payers));
    for (auto _ : state) {
        TfrmCadDuplicata form;
        form.show();
        QCoreApplication::processEvents();
        form.edPesquisa.setText(QString::number(invoices * 7 / 10));
        form.edPesquisaChange();
        form.BtEditarClick();
        QCoreApplication::processEvents();
        if (form.chave().numero != invoices * 7 / 10) state.SkipWithError("not found");
    }
}

} // namespace

BENCHMARK_CAPTURE(bareStatements, unaudited, false)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(bareStatements, audited, true)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(invoicing)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(openAndFind)->Arg(1000)->Arg(200000)->Iterations(10)->Unit(benchmark::kMillisecond);
