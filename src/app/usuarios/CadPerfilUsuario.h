// The register of access profiles: rights that several users share.
#pragma once

#include "app/forms/ModeloCadastro.h"

class TfrmCadPerfilUsuario : public TFrModeloCadastro
{
public:
    TfrmCadPerfilUsuario();
    bool BtGravarClick() override;

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(Button, btnAcesso)

protected:
    bool PodeExcluir() override;
};
