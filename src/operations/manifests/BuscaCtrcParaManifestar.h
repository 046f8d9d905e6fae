// Lists a branch's bills that are on no manifest, to be ticked. It writes nothing.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "ui/longrun.h"

class TfrmBuscaCtrcParaManifestar : public TfrmTelaComum
{
public:
    explicit TfrmBuscaCtrcParaManifestar(const QVariant &filial);
    void btnBuscarClick();

    MemoryTable qrSelecionaCtrc; // SELECAO is 'T' in those to be loaded

    CONTROLS(RadioButton, rdbTodos, rdbPeriodo, rdbNumeracao)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(NumberEdit, edtNumeroInicio, edtNumeroFim, edtQuantidade)
    CONTROLS(Button, btnBuscar)
    CONTROLS(Label, Label1, Label2)
    CONTROLS(Grid, grdPesquisa)
    CONTROLS(MoneyEdit, edtVolumes, edtValorTotal, edtPeso)
    CONTROLS(ProgressBar, BarraProgresso)

private:
    void MostraFiltro();

    QVariant m_filial;
};
