// What has to be remembered about a customer, when he is chosen.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmObservacaoCliente : public TfrmTelaComum
{
public:
    TfrmObservacaoCliente(const QString &cliente, const QString &obs);

    CONTROLS(Picture, imgAviso)
    CONTROLS(Label, lblAviso)
    CONTROLS(Memo, mmObs)
};
