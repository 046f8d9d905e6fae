#include "operations/stock/ItensEstoque.h"

#include "app/FormRegistry.h"
#include "app/Pergunta.h"
#include "app/forms/ConfirmarExcluir.h"
#include "operations/stock/Produtos.h"

void PreparaItens(MemoryTable &itens, Grid &grade, Movimento movimento)
{
    using Type = Column::Type;
    itens.define({{.name = "COD_PRODUTO", .type = Type::Integer, .label = "Cód."},
                  {.name = "DESCRICAO", .size = 150, .label = "Descrição"},
                  {.name = "UNIDADE", .size = 20, .label = "Unid.", .width = 6},
                  {.name = "QUANTIDADE", .type = Type::Money, .label = "Qtd"},
                  {.name = "VALOR_UNITARIO", .type = Type::Money, .label = "Unitário (R$)"}});
    const Column total{.name = "VALOR_TOTAL", .type = Type::Money, .label = "Total (R$)"};
    itens.addComputed(total, [](const DataSet &linhas, int row) {
        const auto at = [&](const QString &name) { return linhas.valueAt(row, name).value<Money>(); };
        return QVariant::fromValue(at("QUANTIDADE") * at("VALOR_UNITARIO"));
    });
    itens.column("VALOR_TOTAL").displayFormat = ",0.00";
    if (movimento == Movimento::Entrada) grade.shows(itens);
    else grade.shows(itens, {"COD_PRODUTO", "DESCRICAO", "QUANTIDADE"});
}

TfrmItensEstoque::TfrmItensEstoque(Movimento movimento) : m_movimento(movimento)
{
    const bool entrada = movimento == Movimento::Entrada;
    Titulo(entrada ? "Itens Entrada no Estoque" : "Itens Saída do Estoque");
    PreparaItens(cdsItens, grdItens, movimento);
    edtProduto.lists(Listas::Produtos(qrProduto), "DESCRICAO").search("Pesquisa Produtos", btnPesquisaItem);
    edtCodProduto.of(edtProduto, "COD_PRODUTO", "Produto não encontrado", "Produto não encontrado")
        .required("Informe o código do produto")
        .onKey([this](int &key) {
            if (key != '\r' || !edtCodProduto.isEmpty() || cdsItens.isEmpty()) return;
            key = 0;
            BtGravar.setFocus(); // no further line
        });
    const auto total = [this] { edtValorTotal.setMoney(edtQuantidade.money() * edtValorUnitario.money()); };
    edtQuantidade.places(3).noNegatives().label("Qtd").onExit(total);
    btnInclui.action("Incluir", "adicionar", [this] { Inclui(); });
    btnExclui
        .action({}, "remover",
                [this] {
                    if (ConfirmaRetirada(cdsItens, cdsItens.string("DESCRICAO"))) cdsItens.remove();
                })
        .hint("Excluir o item");
    btnExcluiTodos
        .action({}, "excluir",
                [this] {
                    if (Message::confirm("Deseja realmente excluir todos os itens?", Message::Answer::No))
                        cdsItens.clear();
                })
        .hint("Excluir todos os itens");

    Conteudo.row(edtCodProduto.label("Código do Produto").columns(3), edtProduto.label("Descrição"));
    if (entrada) {
        Conteudo.row(edtUnidade.capitals().limit(20).label("Unid.").required("Informe a unidade"), edtQuantidade,
                     edtValorUnitario.places(4).noNegatives().label("Valor Unitário").onExit(total),
                     edtValorTotal.label("Valor Total").readOnly(), btnInclui);
    } else {
        Conteudo.row(edtQuantidade.columns(3), btnInclui);
        for (Edit *unused : std::initializer_list<Edit *>{&edtUnidade, &edtValorUnitario, &edtValorTotal})
            unused->hide();
    }
    Conteudo.row(together(grdItens, btnExclui, btnExcluiTodos));
    FormCreate();
}

bool TfrmItensEstoque::LinhaValida()
{
    if (!Conteudo.accepts()) return false;
    if (edtQuantidade.money().isZero()) return edtQuantidade.refuse("Informe a quantidade do produto");
    if (m_movimento == Movimento::Saida) return true;
    if (edtValorUnitario.money().isZero()) return edtValorUnitario.refuse("Informe o valor unitário");
    for (int row = 0; row < cdsItens.fetchedRows(); ++row)
        if (cdsItens.valueAt(row, "COD_PRODUTO") == edtProduto.value()
            && cdsItens.valueAt(row, "VALOR_UNITARIO").value<Money>() != edtValorUnitario.money())
            return edtValorUnitario.refuse("Não é permitido lançar um mesmo item com valor unitário diferente");
    return true;
}

bool TfrmItensEstoque::Inclui()
{
    if (!LinhaValida()) return false;
    cdsItens.append({{"COD_PRODUTO", edtProduto.value()},
                     {"DESCRICAO", edtProduto.text()},
                     {"UNIDADE", edtUnidade.value()},
                     {"QUANTIDADE", edtQuantidade.value()},
                     {"VALOR_UNITARIO", edtValorUnitario.value()}});
    edtProduto.clear();
    for (Edit *typed : std::initializer_list<Edit *>{&edtUnidade, &edtQuantidade, &edtValorUnitario, &edtValorTotal})
        typed->clear();
    edtCodProduto.focus();
    return true;
}

void TfrmItensEstoque::BtGravarClick()
{
    if (edtCodProduto.isEmpty() || Inclui()) accept();
}

void TfrmItensEstoque::BtCancelarClick()
{
    if (cdsItens.isEmpty() || DesisteDaLista()) TfrmTelaComum::BtCancelarClick();
}

struct TfrmItensEstoqueEntrada : TfrmItensEstoque
{
    TfrmItensEstoqueEntrada() : TfrmItensEstoque(Movimento::Entrada) {}
};
REGISTER_FORM(TfrmItensEstoqueEntrada);

struct TfrmItensEstoqueSaida : TfrmItensEstoque
{
    TfrmItensEstoqueSaida() : TfrmItensEstoque(Movimento::Saida) {}
};
REGISTER_FORM(TfrmItensEstoqueSaida);
