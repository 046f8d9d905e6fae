// The bills of a period with payer, table, route, seller and goods.
#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "app/forms/Selecao.h"

class TfrmRelatMovimentacaoCte : public TfrmModeloRelatorio
{
public:
    TfrmRelatMovimentacaoCte()
    {
        Titulo("Relatório de Movimentação");
        filtros.incompleto = "Informe o início e o fim do intervalo";
        Conteudo.row(edtDataInicio.label("Data de Emissão"), edtDataFim.label("Até"))
            .row(selFiliais.de(Listas::Filiais(qrFilial), "APELIDO", "Pesquisa Filiais").title("Filiais"))
            .row(rdgTipo.choices({"Listagem", "Dados para Excel"}).label("Tipo de Relatório"));
        rdgTipo.setIndex(0);
        filtros.periodo(edtDataInicio, edtDataFim, "CTRC_DATA_EMISSAO", " - Emissão: %1 a %2")
            .umDe(selFiliais.escolhidos, "COD_FILIAL", "CTRC_FILIAL", " - Filiais: %1", "APELIDO");
        FormCreate();
    }

    bool Confere() override
    {
        if (edtDataInicio.isEmpty()) edtDataFim.clear(); // alone it is no filter
        return TfrmModeloRelatorio::Confere();
    }

    Listagem Escolhida() override
    {
        const bool planilha = rdgTipo.index() == 1;
        return {.titulo = "Movimentação CT-e",
                .modelo = planilha ? "ctrc/movimentacao_planilha" : "ctrc/movimentacao",
                .sql = "select M.*, iif(CTRC_COBRAVEL(CTRC_CODIGO, CTRC_FILIAL), CTRC_VALOR_TOTAL, 0) as COBRAVEL, "
                       "(select "
                       + PorQueNaoVale("C")
                       + " from CTRC C where C.CODIGO = CTRC_CODIGO "
                         "and C.COD_FILIAL = CTRC_FILIAL) as SITUACAO "
                         "from PROC_RELATORIO_MOVIMENTACAO(:inicio, :fim) M",
                .ordem = "CTRC_DATA_EMISSAO, CTRC_FILIAL, CTRC_CODIGO",
                .parametros = {{"inicio", edtDataInicio.value()}, {"fim", edtDataFim.value()}},
                .saida = planilha ? Listagem::Planilha : Listagem::Tela};
    }

    QUERIES(qrFilial)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(Selecao, selFiliais)
    CONTROLS(RadioGroup, rdgTipo)
};
REGISTER_FORM(TfrmRelatMovimentacaoCte);
