#include "app/inicio/TrocaSenha.h"

#include "app/UserControl.h"

TfrmTrocaSenha::TfrmTrocaSenha()
{
    Titulo("Trocar Senha");
    for (Edit *edit : {&edtSenhaAtual, &edtNovaSenha, &edtConfirmacao}) edit->capitals().password().width(30);
    Conteudo.row(edtSenhaAtual.label("Senha Atual"))
        .row(edtNovaSenha.label("Nova Senha"))
        .row(edtConfirmacao.label("Confirmação da Senha"));
    BtGravar.setText("Salvar");
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmTrocaSenha::BtGravarClick()
{
    TUserControl &users = *Dados->UserControl1;
    if (!users.SenhaConfere(edtSenhaAtual.text())) {
        edtSenhaAtual.refuse("Senha atual inválida");
        return;
    }
    if (edtNovaSenha.isEmpty()) {
        edtNovaSenha.refuse("A senha é obrigatória");
        return;
    }
    if (edtNovaSenha.text() != edtConfirmacao.text()) {
        edtNovaSenha.refuse("Confirmação de senha inválida");
        return;
    }
    users.ChangePassword(users.CurrentUser().UserID, edtNovaSenha.text());
    Message::information("Sua senha foi alterada com sucesso");
    users.AvisaPorEmail(TUserControl::SenhaTrocada, users.CurrentUser());
    accept();
}
