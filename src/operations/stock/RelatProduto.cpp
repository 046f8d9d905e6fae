// The list of the products in stock, and of their entries and issues.
#include "app/FormRegistry.h"
#include "app/forms/ModeloRelatorio.h"
#include "operations/stock/Produtos.h"

class TfrmRelatProduto : public TfrmModeloRelatorio
{
public:
    TfrmRelatProduto()
    {
        Titulo("Relatório de Produtos");
        filtros.incompleto = "Informe o intervalo completo";
        edtGrupo.lists(Listas::GruposDeProduto(qrGrupo), "DESCRICAO").search("Pesquisa Grupo de Produtos");
        edtProduto.lists(Listas::Produtos(qrProduto), "DESCRICAO").search("Pesquisa Produtos");
        Conteudo
            .row(rdgTipo.choices({"Listagem", "Entrada no Estoque", "Saída do Estoque"})
                     .label("Relatório")
                     .onChange([this] { MostraPeriodo(); }))
            .row(edtDataInicio.label("Período"), edtDataFim.label("Até"))
            .row(edtGrupo.label("Grupo"), edtProduto.label("Produto"))
            .row(rdgEstoque.choices({"Todos", "Abaixo do Estoque Mínimo", "Acima do Estoque Máximo"}).label("Estoque"));
        filtros.periodo(edtDataInicio, edtDataFim, "M.DATA_LANCAMENTO", " - Período de %1 a %2")
            .igual(edtGrupo, "P.COD_GRUPO_PRODUTO", " - Grupo do produto: %1")
            .igual(edtProduto, "P.COD_PRODUTO", " - Produto: %1")
            .opcoes(rdgEstoque, {{},
                                 {"coalesce(P.ESTOQUE_ATUAL, 0) < P.ESTOQUE_MINIMO", " - Abaixo do Estoque Mínimo"},
                                 {"P.ESTOQUE_ATUAL > nullif(P.ESTOQUE_MAXIMO, 0)", " - Acima do Estoque Máximo"}});
        rdgTipo.setIndex(0);
        rdgEstoque.setIndex(0);
        MostraPeriodo();
        FormCreate();
    }

    Listagem Escolhida() override
    {
        const auto movimentos = [](const char *titulo, const char *modelo, const QString &tabela, const char *mais) {
            const QString sql = "select I.*, P.DESCRICAO, M.DATA_LANCAMENTO%2 from %1 M "
                                "join ITEM_%1 I on I.COD_%1 = M.COD_%1 "
                                "join PRODUTO_ESTOQUE P on P.COD_PRODUTO = I.COD_PRODUTO";
            const QString ordem = "M.DATA_LANCAMENTO, M.COD_" + tabela + ", P.DESCRICAO";
            return Listagem{titulo, modelo, sql.arg(tabela, mais), ordem};
        };
        switch (rdgTipo.index()) {
        case 1:
            return movimentos("Movimentação de Entrada no Estoque", "operations/estoque_entradas", "ESTOQUE_ENTRADA",
                              ", cast(I.QUANTIDADE * I.VALOR_UNITARIO as numeric(15, 2)) as VALOR_TOTAL");
        case 2: return movimentos("Movimentação de Saída no Estoque", "operations/estoque_saidas", "ESTOQUE_SAIDA", "");
        default:
            return {"Listagem de Produtos", "operations/produtos", "select P.* from PRODUTO_ESTOQUE P", "P.DESCRICAO"};
        }
    }

    QUERIES(qrGrupo, qrProduto)
    CONTROLS(RadioGroup, rdgTipo, rdgEstoque)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(LookupBox, edtGrupo, edtProduto)

private:
    void MostraPeriodo() // the list has none
    {
        for (DateEdit *end : {&edtDataInicio, &edtDataFim}) {
            end->setEnabled(rdgTipo.index() > 0);
            if (!end->isEnabled()) end->clear();
        }
    }
};
REGISTER_FORM(TfrmRelatProduto);
