// The logged user changes his password.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmTrocaSenha : public TfrmTelaComum
{
public:
    TfrmTrocaSenha();
    void BtGravarClick() override;

    CONTROLS(Edit, edtSenhaAtual, edtNovaSenha, edtConfirmacao)
};
