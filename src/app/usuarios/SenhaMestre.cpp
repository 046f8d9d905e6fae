#include "app/usuarios/SenhaMestre.h"

#include "app/UserControl.h"

TfrmSenhaMestre::TfrmSenhaMestre()
{
    Titulo("Senha Master");
    Conteudo.row(edtLogin.label("Login").capitals().width(30))
        .row(edtSenha.label("Senha").capitals().password().width(30));
    BtGravar.setText("Salvar");
    FormCreate();
}

void TfrmSenhaMestre::BtGravarClick()
{
    if (Dados->UserControl1->VerificaPrivilegiado(edtLogin.text(), edtSenha.text())) accept();
    else
        edtSenha.refuse("Não permitido.\r\n\r\nInforme o login e a senha de quem está como \"Usuário privilegiado\"\r\n"
                        "em Cadastro, Usuários.");
}
