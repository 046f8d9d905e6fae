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
    CONTROLS(Edit, edtNome, edtLogin, edtEmail, edtSkype)
    CONTROLS(SecretEdit, edtSenha, edtConfirmacao)
    CONTROLS(Edit, edtCep, edtTipoEndereco, edtLogradouro, edtNumero, edtComplemento, edtBairro, edtCidade)
    CONTROLS(DateEdit, edtDataCadastro, edtDataSaida)
    CONTROLS(LookupBox, edtFilial, edtSetor, edtPerfil, edtUF)
    CONTROLS(ComboBox, cbxStatus)
    CONTROLS(CheckBox, cbxPrivilegiado)
    CONTROLS(Button, btnAcesso, btnNovoSetor)

protected:
    bool PodeEditar() override;
    bool PodeExcluir() override;

private:
    bool ehOProprio() const;
    bool confereAcesso();
    QString sentenca() const;
    bool senhaAlterada() const;
};
