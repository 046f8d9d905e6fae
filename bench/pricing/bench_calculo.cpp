// A clerk has the customer on the telephone: a price must be there before he has let go of the key.
#include "app/DataModulo.h"
#include "folders.h"
#include "pricing/RealizaCalculoTabela.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

namespace {

// 5,000 rules, on as many routes as asked for; with or without goods that have a price of their own.
void price(benchmark::State &state)
{
    QTemporaryDir folder;
    const QString file = folder.filePath("FRELVANO.FDB");
    QFile::copy(inBuild("db/FRELVANO.FDB"), file);
    TDados data;
    data.IB_Frelvano.setAddress({.database = file});
    data.IB_Frelvano.execute(R"(execute block (ROTAS integer = :rotas) as declare I integer = 1; begin
        while (I <= ROTAS) do begin insert into ROTA (COD_ROTA, DESCRICAO) values (:I, 'ROTA ' || :I); I = I + 1; end
        I = 0;
        while (I < 5000) do begin
            insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, DESCRICAO,
                INICIO, FIM, VALOR, MARGEM_SEGURANCA, PESO, NF, TIPO_MERCADORIA, VARIAVEL, DIVISOR, CALCULA_NO_FINAL,
                COBRAR_SEMPRE, FRETE_FINAL)
            values (100 + :I, 0, 1 + mod(:I, :ROTAS), 1 + mod(:I, 8), 'FRETE PESO POR TONELADA',
                :I + 0.01, :I + 1, 150.5, 30,
                iif(mod(:I, 3) = 0, 'F', 'T'), iif(mod(:I, 3) = 0, 'T', 'F'), 'F', 'T', 1000, 'F', 'F', 'F');
            I = I + 1;
        end
    end)",
                             {{"rotas", qlonglong(state.range(0))}});
    data.qrFilial.select("select * from FILIAL");
    data.qrFilial.open();
    MercadoriasFrete goods;
    if (state.range(1)) {
        data.IB_Frelvano.execute("update TABELA_COMPOSICAO set TIPO_MERCADORIA = 'T', COD_TIPO_MERCADORIA = 1, "
                                 "INICIO = 0, FIM = 0 where COD_TABELA_COMPOSICAO = 100");
        goods.append({{"COD_TIPO_MERCADORIA", 1}, {"Regra", "T"}, {"Quantidade", 10}, {"Valor_Unitario", 1000}});
    }
    for (auto _ : state) benchmark::DoNotOptimize(CalculaComposicaoFrete(0, 1, 12500, 830, goods, "90730003000173"));
}
BENCHMARK(price)->ArgsProduct({{1, 100}, {0, 1}})->ArgNames({"rotas", "mercadorias"})->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
