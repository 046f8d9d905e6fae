// A clerk has the customer on the telephone: a price must be there before he has let go of the key.
#include "app/DataModulo.h"
#include "pricing/RealizaCalculoTabela.h"

#include <QCoreApplication>
#include <QFile>
#include <QElapsedTimer>
#include "data/statement.h"
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

namespace {

// 5,000 rules, on as many routes as asked for.
void price(benchmark::State &state)
{
    QTemporaryDir folder;
    const QString file = folder.filePath("FRELVANO.FDB");
    QFile::copy(BINARY_DIR "/db/FRELVANO.FDB", file);
    TDados data;
    data.IB_Frelvano.setAddress({.database = file});
    data.IB_Frelvano.execute(R"(execute block (ROTAS integer = :rotas) as declare I integer = 1; begin
        while (I <= ROTAS) do begin insert into ROTA (COD_ROTA, DESCRICAO) values (:I, 'ROTA ' || :I); I = I + 1; end
        I = 0;
        while (I < 5000) do begin
            insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, DESCRICAO, INICIO, FIM,
                VALOR, MARGEM_SEGURANCA, PESO, NF, TIPO_MERCADORIA, VARIAVEL, DIVISOR, CALCULA_NO_FINAL, COBRAR_SEMPRE, FRETE_FINAL)
            values (100 + :I, 0, 1 + mod(:I, :ROTAS), 1 + mod(:I, 8), 'FRETE PESO POR TONELADA', :I + 0.01, :I + 1, 150.5, 30,
                iif(mod(:I, 3) = 0, 'F', 'T'), iif(mod(:I, 3) = 0, 'T', 'F'), 'F', 'T', 1000, 'F', 'F', 'F');
            I = I + 1;
        end
    end)", {{"rotas", qlonglong(state.range(0))}});
    data.qrFilial.select("select * from FILIAL");
    data.qrFilial.open();
    const MercadoriasFrete goods;
    const char *sqls[] = {"select R.COD_ITEM_CTRC, I.DESCRICAO, R.COD_TIPO_MERCADORIA, R.INICIO, R.FIM, R.VALOR, R.MARGEM_SEGURANCA, R.DIVISOR, R.FLAG, R.PESO, R.NF, R.TIPO_MERCADORIA, R.VARIAVEL, R.CALCULA_NO_FINAL, R.COBRAR_SEMPRE, R.FRETE_FINAL from TABELA_COMPOSICAO R join ITENS_CTRC I on I.COD_ITEM_CTRC = R.COD_ITEM_CTRC where R.COD_TABELA = 0 and R.COD_ROTA = 1 order by R.ORDEM_CALCULO, R.COD_TABELA_COMPOSICAO",
      "select R.COD_ITEM_CTRC, R.COD_TIPO_MERCADORIA, R.INICIO, R.FIM, R.VALOR, R.MARGEM_SEGURANCA, R.DIVISOR, R.FLAG, R.PESO, R.NF, R.TIPO_MERCADORIA, R.VARIAVEL, R.CALCULA_NO_FINAL, R.COBRAR_SEMPRE, R.FRETE_FINAL from TABELA_COMPOSICAO R where R.COD_TABELA = 0 and R.COD_ROTA = 1",
      "select R.COD_ITEM_CTRC from TABELA_COMPOSICAO R where R.COD_TABELA = 0 and R.COD_ROTA = 1",
      "select count(*) from TABELA_COMPOSICAO R where R.COD_TABELA = 0 and R.COD_ROTA = 1"};
    if (state.range(0) == 1)
    for (const char *sql : sqls) for (int withRow = 0; withRow < 2; ++withRow) {
        QElapsedTimer t; t.start();
        int n = 0;
        for (int i = 0; i < 30; ++i) { Statement q(data.IB_Frelvano, sql); for (q.open(); q.fetch();) { if (withRow) n += q.row().size(); } }
        fprintf(stderr, "%d %.2f ms %.60s\n", withRow, t.nsecsElapsed() / 30e6, sql);
    }
    for (auto _ : state) benchmark::DoNotOptimize(CalculaComposicaoFrete(0, 1, 1, 12500, 830, goods, "90730003000173"));
}
BENCHMARK(price)->Arg(1)->Arg(100)->ArgName("rotas")->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
