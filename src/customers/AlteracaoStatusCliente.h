// Why a customer's situation is changed: nobody changes it without saying so.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmAlteracaoStatusCliente : public TfrmTelaComum
{
public:
    TfrmAlteracaoStatusCliente();

    void BtGravarClick() override;

    CONTROLS(Memo, edtDescricao)
};
