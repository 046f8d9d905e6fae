#include "app/principal/Mensagens.h"

#include "app/FormRegistry.h"
#include "base/clock.h"

REGISTER_FORM(TfrmEnviarMensagem);

static DataRow latestMessage() { return Dados->IB_Frelvano.row("select * from MENSAGEM_NA_REDE"); }

TfrmEnviarMensagem::TfrmEnviarMensagem()
{
    Titulo("Enviar Mensagens");
    lblExplicacao.says("Envie uma mensagem para todas as estações de trabalho\n"
                       "que estejam usando o sistema (Ctrl + Enter para mudar de linha)");
    Conteudo.row(lblExplicacao).row(mmoMensagem.lines(6));
    mmoMensagem.setText(latestMessage().value("MENSAGEM").toString());
    mmoMensagem.selectAll(); // a new one takes its place
    FormCreate();
}

// In the place of the latest one, whoever has sent that meanwhile.
void TfrmEnviarMensagem::BtGravarClick()
{
    Dados->IB_Frelvano.execute("update or insert into MENSAGEM_NA_REDE (CODIGO, MENSAGEM, DATA, HORA, USUARIO) "
                               "values (1, :mensagem, :hoje, :agora, :usuario)",
                               {{"mensagem", mmoMensagem.text()},
                                {"hoje", Clock::today()},
                                {"agora", Clock::now().time()},
                                {"usuario", Dados->qrUsuario.value("NOME")}});
    accept();
}

TfrmMensagemNaRede::TfrmMensagemNaRede()
{
    const DataRow message = latestMessage();
    Titulo("Recebemos uma mensagem importante para você!");
    lblRemetente.large().says(message.value("USUARIO").toString() + "\nestá enviando a seguinte mensagem");
    Conteudo.row(lblRemetente).row(mmoMensagem.readOnly().lines(6));
    mmoMensagem.setText(message.value("MENSAGEM").toString());
    BtGravar.hide();
    BtCancelar.setText("Ok, entendi");
    FormCreate();
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_DeleteOnClose);
}
