// The dialogs in which the lines of a stock entry or issue are collected.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

enum class Movimento { Entrada, Saida }; // an entry's lines also have a unit and a price

// The working list of lines: COD_PRODUTO, DESCRICAO, QUANTIDADE, UNIDADE, VALOR_UNITARIO. And the grid that shows it.
void PreparaItens(MemoryTable &itens, Grid &grade, Movimento movimento);

class TfrmItensEstoque : public TfrmTelaComum
{
public:
    explicit TfrmItensEstoque(Movimento movimento);
    void BtGravarClick() override; // with the line that is being typed
    void BtCancelarClick() override;

    MemoryTable cdsItens;
    QUERIES(qrProduto)
    CONTROLS(CodeEdit, edtCodProduto)
    CONTROLS(LookupBox, edtProduto)
    CONTROLS(Edit, edtUnidade)
    CONTROLS(MoneyEdit, edtQuantidade, edtValorUnitario, edtValorTotal)
    CONTROLS(Button, btnPesquisaItem, btnInclui, btnExclui, btnExcluiTodos)
    CONTROLS(Grid, grdItens)

private:
    bool LinhaValida();
    bool Inclui();

    Movimento m_movimento;
};
