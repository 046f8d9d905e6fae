// The book of entries, which is recorded and stamps its invoices; its preview; and the short list of the same invoices.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloRelatorio.h"
#include "base/clock.h"
#include "fiscal/livros/Livro.h"
#include "report/report.h"

namespace {

const char *const semInicio = "Informe a data inicial de entrada das notas";
const char *const semFim = "Informe a data final de entrada das notas";

QString notas()
{
    return R"(
        select N.DATA_ENTRADA, iif(char_length(N.MODELO) = 1, '0' || N.MODELO, N.MODELO) as MODELO,
               N.SERIE || ' ' || coalesce(N.SUB_SERIE, '') as SERIE_SUBSERIE, N.NUMERO_NOTA,
               iif(N.NUMERO_NOTA similar to '[0-9]{1,15}', cast(N.NUMERO_NOTA as bigint), null) as NUMERO,
               N.DATA_EMISSAO, N.FORNECEDOR as CNPJ, F.RAZAO_SOCIAL, N.VALOR_TOTAL_NF, N.CFOP_ENTRADA, N.BASE_CALCULO,
               N.VALOR_ICMS, N.VALOR_ISENTO, N.VALOR_OUTROS, N.OBS,
               case when N.VALOR_ICMS <> 0 then 1 when N.VALOR_ISENTO <> 0 then 2
                    when N.VALOR_OUTROS <> 0 then 3 else 0 end as CODOPERACAO
        from NF_ENTRADA N left join FORNECEDOR F on F.CNPJ = N.FORNECEDOR
        where)"
           + entradasDoPeriodo;
}

// A report over the invoices that came in between two days.
class TfrmRelatEntradas : public TfrmModeloRelatorio
{
public:
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)

protected:
    TfrmRelatEntradas(const QString &titulo, const QString &semInicio, const QString &semFim, const QString &palavras)
    {
        Titulo(titulo);
        Conteudo.section("Data de entrada")
            .row(edtDataInicio.label("De").required(semInicio), edtDataFim.label("Até").required(semFim));
        filtros.periodo(edtDataInicio, edtDataFim, "N.DATA_ENTRADA", palavras);
        FormCreate();
    }

    Listagem Lista(const QString &titulo, const QString &modelo) const
    {
        const Periodo periodo = Periodo::De(edtDataInicio.date(), edtDataFim.date());
        return {.titulo = titulo,
                .modelo = modelo,
                .sql = notas(),
                .ordem = "N.DATA_ENTRADA, N.NUMERO_NOTA",
                .parametros = periodo.parametros(),
                .completa = [periodo](Report &r) { CabecalhoDoLivro(r, periodo); }};
    }
};

} // namespace

class TfrmPreviaLivroEntrada : public TfrmRelatEntradas
{
public:
    TfrmPreviaLivroEntrada()
        : TfrmRelatEntradas("Prévia do livro de entradas", semInicio, semFim, "Data de entrada entre %1 e %2")
    {
    }
    Listagem Escolhida() override
    {
        return Lista("Prévia do Livro de Notas Fiscais de Entrada", "fiscal/livro_entradas");
    }
};
REGISTER_FORM(TfrmPreviaLivroEntrada);

class TfrmRelatNF_Entrada : public TfrmRelatEntradas
{
public:
    TfrmRelatNF_Entrada()
        : TfrmRelatEntradas("Notas fiscais de entrada", "Informe a data inicial", "Informe a data final",
                            "Com entradas entre %1 e %2")
    {
    }
    Listagem Escolhida() override { return Lista("Notas Fiscais Simples", "fiscal/notas_de_entrada"); }
};
REGISTER_FORM(TfrmRelatNF_Entrada);

class TfrmLivroRegistroEntrada : public TfrmLivro
{
public:
    TfrmLivroRegistroEntrada() : TfrmLivro("Livro de Registro de Entradas", semInicio, semFim)
    {
        DescreveLivros(qrLivros, "LIVRO_REGISTRO_ENTRADA");
        FormCreate();
    }

    QUERIES(qrRelatorio, qrLivros)

protected:
    void Imprime(const Periodo &periodo) override
    {
        if (IntervaloJaGerado(qrLivros, periodo) && !GeraDeNovo()) return;
        if (Abre(qrRelatorio, notas() + "order by N.DATA_ENTRADA desc, N.NUMERO_NOTA", periodo).isEmpty())
            return Message::warning("Não existem lançamentos no período informado");
        try {
            GeraLivroEntrada(periodo);
        } catch (const DatabaseError &error) { // a colleague has one of its invoices open, and may be at lunch
            if (!error.isLocked()) throw;
            return Message::warning("O livro não foi gravado, porque outro usuário está alterando uma nota de entrada "
                                    "deste período.");
        }
        qrRelatorio.reopen(); // exactly the invoices that have its number
        Report livro("fiscal/livro_entradas");
        CabecalhoDoLivro(livro.data(qrRelatorio), periodo);
        VisualizarRelatorio(livro, false, "Livro de Registro de Notas Fiscais de Entrada", {});
        accept();
    }

private:
    void GeraLivroEntrada(const Periodo &periodo)
    {
        TransactionGuard livroENotas(Dados->IB_Frelvano);
        if (!IntervaloJaGerado(qrLivros, periodo))
            Registra(qrLivros, periodo,
                     {{"HORA_LANCAMENTO", Clock::now().time()}, {"COMPUTADOR_LACAMENTO", PegaServidorLogon()}});
        QVariantMap valores = periodo.parametros();
        valores["livro"] = qrLivros.value("COD_LIVRO_REGISTRO_ENTRADA");
        Dados->script.execute("update NF_ENTRADA N set COD_LIVRO_REGISTRO = :livro, FILIAL_LIVRO_REGISTRO = :filial "
                              "where"
                                  + entradasDoPeriodo,
                              valores);
        livroENotas.commit();
    }
};
REGISTER_FORM(TfrmLivroRegistroEntrada);
