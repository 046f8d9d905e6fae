// The lookup dialog: lists what a query describes, filters while one types, and gives the chosen row.
#pragma once

#include "app/forms/TelaComum.h"

// Moves `tabela` to the row that the user picks; false, and still where it was, when he picks none:
//
//     if (Pesquisa(qrRota, "Pesquisa Rotas")) PreencheCidadesDaRota();
bool Pesquisa(Query &tabela, const QString &titulo);

class TfrmModeloPesquisa : public TfrmTelaComum
{
public:
    explicit TfrmModeloPesquisa(Query &tabela);

    Query TbPrincipal; // its current row is the picked one
    CONTROLS(Grid, grdPesquisa)
    CONTROLS(Edit, edPesquisa)
    CONTROLS(RadioButton, rdbPesquisaInicio, rdbPesquisaQualquerParte, rdbPalavra)
    CONTROLS(CheckBox, cbxOrdenacao)
    QString Indice; // the filter column
};
