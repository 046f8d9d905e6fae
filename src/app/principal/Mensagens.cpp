#include "app/principal/Mensagens.h"

#include "app/FormRegistry.h"
#include "base/clock.h"

REGISTER_FORM(TfrmEnviarMensagem);

namespace {

void openMessage(Query &message)
{
    message.select("SELECT * FROM MENSAGEM_NA_REDE").key("CODIGO").editable();
    message.open();
    message.first();
}

} // namespace

TfrmEnviarMensagem::TfrmEnviarMensagem()
{
    openMessage(qrMensagem);
    Titulo("Enviar Mensagens");
    lblExplicacao.says("Envie uma mensagem para todas as estações de trabalho\n"
                       "que esteja usando o Sistema (Ctrl + Enter para mudar de linha)");
    Conteudo.row(lblExplicacao).row(mmoMensagem.bind(qrMensagem, "MENSAGEM").lines(6));
    FormCreate();

    if (qrMensagem.hasRow()) {
        qrMensagem.edit();
    } else {
        qrMensagem.insert();
        qrMensagem.set("CODIGO", 1);
    }
    qrMensagem.set("DATA", Clock::today());
    qrMensagem.set("HORA", Clock::now().time());
    qrMensagem.set("USUARIO", Dados->qrUsuario.value("NOME"));
}

void TfrmEnviarMensagem::BtGravarClick()
{
    qrMensagem.post();
    accept();
}

TfrmMensagemNaRede::TfrmMensagemNaRede()
{
    openMessage(qrMensagem);
    Titulo("Recebemos uma mensagem importante para você!");
    lblRemetente.large().says(qrMensagem.string("USUARIO") + "\nEstá Enviando a seguinte mensagem");
    Conteudo.row(lblRemetente).row(mmoMensagem.readOnly().lines(6));
    mmoMensagem.setText(qrMensagem.string("MENSAGEM")); // the next message takes its place in the table
    BtGravar.hide();
    BtCancelar.setText("Ok. Entendi");
    FormCreate();
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_DeleteOnClose);
}
