// A month of 50,000 bills: each file should take at most three times as long as fetching the rows that it is made of,
// and the book of exits should print 1,000 pages a second.
#include "app/FormRegistry.h"
#include "app/IniConf.h"
#include "app/forms/TelaComum.h"
#include "base/clock.h"
#include "base/paths.h"
#include "base/settings.h"
#include "fiscal/arquivos/ArquivoSped.h"
#include "fiscal/arquivos/Contabil.h"
#include "fiscal/arquivos/Sintegra.h"
#include "folders.h"
#include "offscreen.h"
#include "report/preview/dadosrelatorio.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>

namespace {

const Periodo month{{2026, 11, 1}, {2026, 11, 30}, 1};

const char *const bills = R"(
    execute block as declare I integer = 1; begin
        update PARAMETROS_CTRC set SERIE_CTRC = '1';
        update FILIAL set COD_UF = 35, ENDERECO_CIDADE_IBGE = '3509502';
        while (I <= 2000) do begin
            insert into CLIENTE (COD_CLIENTE, CNPJ, TIPO_CADASTRO, RAZAOSOCIAL, INSCRICAO, ENDERECO_ENTREGA_LOGRADOURO,
                ENDERECO_ENTREGA_CIDADE, ENDERECO_ENTREGA_CIDADE_IBGE, ENDERECO_ENTREGA_COD_UF, ENDERECO_ENTREGA_CEP)
            values (:I, '45997418000153', 'J', 'COMÉRCIO ' || :I || ' LTDA', 'ISENTO', 'RUA ' || :I,
                'SÃO PAULO', '3550308', 35, '01310100');
            I = I + 1;
        end
        I = 1;
        while (I <= 50000) do begin
            insert into CTRC (CODIGO, COD_FILIAL, SERIE_CTRC, CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, DATA_EMISSAO,
                CANCELADO, CIF_FOB, COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO, COD_PAGADOR, COD_IBGE_CIDADE_COLETA,
                COD_IBGE_CIDADE_ENTREGA, COD_CFOP, VALOR_TOTAL, BASE_CALCULO, ALIQUOTA, VALOR_ICMS)
            values (:I, 1, '1', lpad(:I, 44, '3'), :I, date '2026-11-01' + :I / 1700,
                iif(mod(:I, 97) = 0, 'T', 'F'), 'C', 1 + mod(:I, 2000), 1 + mod(:I * 7, 2000), 1 + mod(:I, 2000), '3550308',
                '3106200', 6353, 500, 500, 12, 60);
            insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA, SERIE, VALOR, PESO, VOLUMES)
            values (1, :I, 1, :I, '1', 5000, 120, 3);
            I = I + 1;
        end
    end)";

// Each bill once, with its two customers and the value of its load. The SPED file is made of one such row for each
// bill, Sintegra of two (records 70 and 71), the accountant's files of three (sender, recipient, the bill).
void fetch(benchmark::State &state)
{
    const QString sql = R"(
        select C.CODIGO, C.SERIE_CTRC, C.CHAVE_ACESSO, C.DATA_EMISSAO, C.CANCELADO, C.COD_CFOP, C.VALOR_TOTAL,
               C.BASE_CALCULO, C.ALIQUOTA, C.VALOR_ICMS, O.CNPJ, O.RAZAOSOCIAL, D.CNPJ, D.RAZAOSOCIAL,
               (select sum(VALOR))"
                        + notasDoConhecimento + R"()
        from CTRC C left join CLIENTE O on O.COD_CLIENTE = C.COD_CLIENTE_ORIGEM
        left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO where)"
                        + conhecimentosDoPeriodo;
    for (auto _ : state)
        for (Linhas rows(sql, month.parametros()); rows.proxima();) {
        }
}

void file(benchmark::State &state, void (*write)(const QString &, Geracao &))
{
    for (auto _ : state) {
        Geracao run;
        write(Paths::programFolder(), run);
    }
}
void sped(const QString &folder, Geracao &run)
{
    GeraArquivoSped(folder + "sped.txt", month, false, *RealizaCalculos(month), run);
}
void sintegra(const QString &folder, Geracao &run) { GeraArquivoSintegra(folder + "sintegra.txt", month, false, run); }
void accountant(const QString &folder, Geracao &run) { ExportaContabilidade(folder, month, run); }

// From "Ok" to the PDF.
void exitBook(benchmark::State &state)
{
    Message::Script said;
    ModalScript cancelled;
    TDadosRelatorio::programa().mostra = [&](TfrmVisualizarRelatorio &preview) {
        const Document &document = preview.Relatorio.document();
        document.savePdf(Paths::programFolder() + "livro.pdf");
        state.counters["pages"] = {double(document.pageCount()), benchmark::Counter::kIsIterationInvariantRate};
    };
    for (auto _ : state) FormRegistry::create<TfrmTelaComum>("TfrmLivroRegistroSaida")->BtGravarClick();
}

#define MEASURED MeasureProcessCPUTime()->Unit(benchmark::kMillisecond)->Iterations(2)
BENCHMARK(fetch)->MEASURED;
BENCHMARK_CAPTURE(file, sped, sped)->MEASURED;
BENCHMARK_CAPTURE(file, sintegra, sintegra)->MEASURED;
BENCHMARK_CAPTURE(file, accountant, accountant)->MEASURED;
BENCHMARK(exitBook)->MEASURED;

} // namespace

int main(int argc, char **argv)
{
    benchmark::Initialize(&argc, argv);
    OffscreenApplication application(argc, argv);
    const Clock::Fixed december(QDate(2026, 12, 10));
    const QTemporaryDir folder;
    for (const char *name : {"FRELVANO.FDB", "FRELVANO AUXILIAR.FDB", "CEP.FDB", "Ini.conf"})
        QFile::copy(inBuild("db/") + name, folder.filePath(name));
    Paths::setProgramFolder(folder.path() + u'/');
    Settings::reload();
    TDados data;
    data.DefineEnderecos(IniConf::le());
    data.IB_Frelvano.execute(bills);
    data.AbreTabelas();
    benchmark::RunSpecifiedBenchmarks();
    data.Desconecta();
}
