// The approval of a privileged user, who need not be the logged one.
#pragma once

#include "app/forms/TelaComum.h"

class TfrmSenhaMestre : public TfrmTelaComum
{
public:
    TfrmSenhaMestre();
    void BtGravarClick() override; // closes with Ok only when he confirmed

    CONTROLS(Edit, edtLogin, edtSenha)
};
