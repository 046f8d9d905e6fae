// The login. On a new installation it makes the first user instead.
#pragma once

#include "data/events.h"
#include "ui/controls.h"
#include "ui/window.h"

class TfrmSenha : public Window
{
public:
    TfrmSenha();

    int Tentativas = 0; // failed ones of this showing

    void btnLogarClick();
    void btnSairClick();
    void AlertaEventosEventAlert(const QString &evento);

    CONTROLS(Label, lblTitulo, lblExplicacao, lblFrase)
    CONTROLS(Edit, edtNome, edtUsuario, edtSenha, edtConfirmacao)
    CONTROLS(Button, btnLogar, btnSair)

protected:
    void FormShow() override;
    bool FormCloseQuery() override { return m_podeFechar; }
    void FormKeyPress(QChar &key) override;

private:
    void monta();
    bool criaAdministrador();
    void entra(); // after a password that was right
    void termina(int resultado);

    const bool m_primeiroAcesso;
    bool m_podeFechar = false;
    Events m_eventos;
};
