// The register of users.
#pragma once

#include "app/forms/ModeloCadastro.h"

class TfrmCadUsuario : public TFrModeloCadastro
{
public:
    TfrmCadUsuario();
    ~TfrmCadUsuario() override;

    void BtInserirClick() override;
    bool BtGravarClick() override;
    void AtualizaTela() override;
    void btnAcessoClick();

    QUERIES(qrFilial, qrSetor, qrPerfil, qrUF)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtNome, edtLogin, edtSenha, edtConfirmacao, edtEmail, edtSkype)
    CONTROLS(Edit, edtCep, edtTipoEndereco, edtLogradouro, edtNumero, edtComplemento, edtBairro, edtCidade)
    CONTROLS(DateEdit, edtDataCadastro, edtDataSaida)
    CONTROLS(LookupBox, edtFilial, edtSetor, edtPerfil, edtUF)
    CONTROLS(ComboBox, cbxStatus)
    CONTROLS(CheckBox, cbxPrivilegiado)
    CONTROLS(Button, btnAcesso, btnNovoSetor)

private:
    bool senhaAlterada() const;
};
