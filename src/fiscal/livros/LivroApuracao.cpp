// The ICMS assessment book: entries and exits by CFOP and by where they come from or go, then the tax that is due.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "fiscal/Apuracao.h"
#include "fiscal/livros/Livro.h"
#include "report/report.h"

namespace {

// An invoice's total has its IPI in it.
QString entradas()
{
    return R"(
        select N.CFOP_ENTRADA as CFOP, sum(N.VALOR_TOTAL_NF) as VALOR, sum(N.BASE_CALCULO) as BASE,
               sum(N.VALOR_ICMS) as IMPOSTO, sum(N.VALOR_ISENTO) as ISENTAS, sum(N.VALOR_OUTROS) as OUTRAS
        from NF_ENTRADA N where)"
           + entradasDoPeriodo + "group by 1";
}

// A CFOP that ends in 06 takes back what was charged before, so its total counts against the others. So does each
// annulment: that of a transport that began in another state has no such CFOP.
QString saidas()
{
    return R"(
        select C.COD_CFOP as CFOP,
               sum(C.VALOR_TOTAL * iif(mod(C.COD_CFOP, 100) = 6 or C.TIPO_CTRC = 'ANULAÇÃO', -1, 1)) as VALOR,
               sum(C.BASE_CALCULO) as BASE, sum(C.VALOR_ICMS) as IMPOSTO,
               sum(coalesce(C.VALOR_ISENTO, 0)) as ISENTAS, 0.00 as OUTRAS
        from CTRC C where)"
           + conhecimentosQueValem + "group by 1";
}

// One row for each kind, whose text begins with the first digit of its CFOPs.
QString subtotais(const QString &porCfop, const char *doEstado, const char *deOutros, const char *doExterior)
{
    return QStringLiteral(R"(
        select T.TIPO, coalesce(sum(VALOR), 0) as VALOR, coalesce(sum(BASE), 0) as BASE,
               coalesce(sum(IMPOSTO), 0) as IMPOSTO,
               coalesce(sum(ISENTAS), 0) as ISENTAS, coalesce(sum(OUTRAS), 0) as OUTRAS
        from (select '%1' as TIPO from RDB$DATABASE union all select '%2' from RDB$DATABASE
              union all select '%3' from RDB$DATABASE) T
        left join (%4) S on left(S.CFOP, 1) = left(T.TIPO, 1)
        group by 1 order by 1)")
        .arg(doEstado, deOutros, doExterior, porCfop);
}

} // namespace

class TfrmLivroApuracao : public TfrmLivro
{
public:
    TfrmLivroApuracao() : TfrmLivro("Livro de Apuração", "Informe a data inicial", "Informe a data final")
    {
        FormCreate();
    }

    QUERIES(qrRelatorioEntrada, qrSubTotais_Entrada, qrRelatorio_Saida, qrSubTotais_Saida)

protected:
    void Imprime(const Periodo &periodo) override
    {
        const std::optional<Apuracao> apuracao = RealizaCalculos(periodo);
        if (!apuracao) return;
        Abre(qrRelatorioEntrada, entradas() + " order by 1", periodo);
        Abre(qrSubTotais_Entrada, subtotais(entradas(), "1.000 do Estado", "2.000 Out. Estados", "3.000 do Exterior"),
             periodo);
        Abre(qrRelatorio_Saida, saidas() + " order by 1", periodo);
        Abre(qrSubTotais_Saida, subtotais(saidas(), "5.000 do Estado", "6.000 Out. Estados", "7.000 do Exterior"),
             periodo);

        Report livro("fiscal/livro_apuracao");
        livro.data("Entradas", qrRelatorioEntrada)
            .data("SubtotaisEntrada", qrSubTotais_Entrada)
            .data("Saidas", qrRelatorio_Saida)
            .data("SubtotaisSaida", qrSubTotais_Saida);
        const std::pair<const char *, Money> linhas[] = {
            {"TotalImposto", apuracao->TotalImposto_CTRC},
            {"EstornoCredito", apuracao->EstornoCredito},
            {"TotalDebito", apuracao->TotalImposto_CTRC + apuracao->EstornoCredito},
            {"Entradas", apuracao->Entradas},
            {"OutrosCreditos", apuracao->Outros_Creditos},
            {"EstornoDebito", apuracao->EstornoDebito},
            {"TotalCredito", apuracao->TotalCredito()},
            {"SaldoDevedor", apuracao->Recolher()},
            {"CredorSeguinte", apuracao->CredorSeguinte()}};
        for (const auto &[linha, valor] : linhas) livro.set(linha, QVariant::fromValue(valor));
        CabecalhoDoLivro(livro, periodo);
        VisualizarRelatorio(livro, false, livro.title(), {});
    }
};
REGISTER_FORM(TfrmLivroApuracao);
