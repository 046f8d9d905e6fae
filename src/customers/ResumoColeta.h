// A collection in a few lines, and whether to go on with another one.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmResumoColeta : public TfrmTelaComum
{
public:
    explicit TfrmResumoColeta(DataSet &coleta); // with the descriptions ROTA and TIPO_MERCADORIA

    CONTROLS(DateEdit, edtData)
    CONTROLS(TimeEdit, edtHora)
    CONTROLS(Edit, edtSolicitante, edtDestinatario, edtPeso, edtTipoMercadoria, edtRota)
    CONTROLS(Label, lblPergunta)
};
