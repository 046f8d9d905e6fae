#include "app/mail/EmailSuporte.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaEspera.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "base/settings.h"
#include "base/zip.h"
#include "data/memorytable.h"
#include "net/mailmessage.h"
#include "net/mailserver.h"

#include <QFile>

REGISTER_FORM(TfrmEmailSuporte);

namespace {

const QString erroInesperado = QStringLiteral("Mensagem de erro inesperada");

// The mailbox belongs to the installation. Its password goes over no open line.
MailServer supportServer()
{
    const int port = Dados->tbConfig.integer("EMAIL_PORTA") > 0 ? int(Dados->tbConfig.integer("EMAIL_PORTA")) : 25;
    MailServer server;
    server.host = Settings::text("suporte.servidor");
    server.port = port;
    server.security = port == 465 ? MailServer::Security::Tls : MailServer::Security::StartTls;
    server.user = Settings::text("suporte.usuario");
    server.password = Settings::text("suporte.senha");
    return server;
}

} // namespace

TfrmEmailSuporte::TfrmEmailSuporte()
{
    Titulo("E-mail para o Suporte Técnico");
    Conteudo
        .row(rdgTipo.label("Tipo do E-mail")
                 .columns(4)
                 .inColumn()
                 .choices({"Dúvida ao usar o sistema", "Sugestões", "Solicitação de serviço", erroInesperado,
                           "Pendências", "Outros"}),
             mmoComentario.label("Comentário").columns(8).lines(6).first())
        .row(together(chkLogErro.says("Enviar log de erros dos últimos"), edtDias, lblDias.says("dias")));
    edtDias.setFixedWidth(edtDias.width(3).wholeWidth());
    rdgTipo.setIndex(0);
    edtDias.setValue(7);
    FormCreate();
    resize(760, 345);
}

void TfrmEmailSuporte::BtGravarClick()
{
    if (Confere() && Envia()) accept();
}

void TfrmEmailSuporte::FormKeyPress(QChar &key)
{
    if (focusWidget() != &mmoComentario) TfrmTelaComum::FormKeyPress(key); // there Enter begins a new line
}

bool TfrmEmailSuporte::Confere()
{
    if (rdgTipo.index() < 0) return rdgTipo.refuse("Informe o tipo do e-mail");
    if (mmoComentario.text().trimmed().isEmpty())
        return mmoComentario.refuse("É necessário descrever o motivo do e-mail com o\r\nmáximo de detalhes possível.");
    if (rdgTipo.value().toString() == erroInesperado && !chkLogErro.isChecked()) {
        chkLogErro.setChecked(true);
        edtDias.setValue(15);
    }
    if (!chkLogErro.isChecked()) return true;
    if (edtDias.text().isEmpty())
        return edtDias.refuse("Informe a quantidade de dias para enviar o\r\nlog de erros para o suporte técnico");
    return edtDias.problem().isEmpty() || edtDias.refuse("O número de dias não é válido");
}

bool TfrmEmailSuporte::Envia()
{
    const MailServer server = supportServer();
    const MailMessage message = Mensagem();
    if (server.host.isEmpty() || message.copies.isEmpty()) { // the text stays, to be sent by other means
        Message::warning(server.host.isEmpty()
                             ? "A caixa postal que envia os pedidos ao suporte não está configurada (Instalacao.conf)."
                             : "O e-mail do suporte não está configurado. Informe-o em Parâmetros, E-mail.");
        return false;
    }
    try {
        Espera([&](std::stop_token stop) { server.send(message, message.toRfc822(), stop); });
    } catch (const NetError &error) {
        const bool reached = error.kind() != NetError::Unreachable && error.kind() != NetError::Stopped;
        Message::warning(QStringLiteral("%1\r\nVerifique se a conexão com a internet está ativa.\r\n\r\n%2")
                             .arg(reached ? "Não foi possível mandar o e-mail para o suporte técnico."
                                          : "Não foi possível realizar a conexão.",
                                  error.message()));
        if (!reached) return false;
    }
    Dados->IB_Frelvano.execute(
        "insert into EMAILS_SUPORTE (CODIGO, DESCRICAO, DATA, TEXTO_EMAIL, USUARIO) "
        "values (:codigo, :tipo, :hoje, :texto, :usuario)",
        {{"codigo", ProximoCodigo("EMAILS_SUPORTE", "CODIGO")},
         {"tipo", rdgTipo.value()},
         {"hoje", Clock::today()},
         {"texto",
          Ansi::decode(Ansi::encode(mmoComentario.text()))}, // without signs that the database lacks: the mail is out
         {"usuario", Dados->qrUsuario.string("NOME")}});
    return true;
}

MailMessage TfrmEmailSuporte::Mensagem()
{
    const Query &filial = Dados->qrFilial;
    const QString line(43, u'='), now = Clock::now().toString("dd/MM/yyyy - HH:mm:ss");
    MailMessage message;
    message.from = MailMessage::split(filial.string("EMAIL")).value(0, Settings::text("suporte.usuario"));
    message.fromName = filial.string("APELIDO");
    message.copies = MailMessage::split(Dados->tbConfig.string("EMAIL_SUPORTE"));
    message.subject = "Suporte";
    message.text = QStringList{line,
                               "Usuário: " + Dados->qrUsuario.string("NOME"),
                               "Finalidade: " + rdgTipo.value().toString(),
                               "Data/Hora: " + now,
                               "",
                               "Empresa: " + filial.string("RAZAO_SOCIAL"),
                               "Cidade: " + filial.string("CIDADE"),
                               "Fone: " + FormataTelefone(filial.string("TELEFONE1")),
                               "Contato: " + filial.string("RESPONSAVEL"),
                               "E-mail: " + filial.string("EMAIL"),
                               "",
                               "Sistema: " + NomeSistema(),
                               "Versão: " + VersaoExecutavel(),
                               "",
                               line,
                               "",
                               mmoComentario.text() + u'\n'}
                       .join(u'\n');
    if (chkLogErro.isChecked()) AnexaLogErro(message);
    return message;
}

void TfrmEmailSuporte::AnexaLogErro(MailMessage &mensagem) const
{
    const QString stars = "\n\n*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=*=* \n";
    const QDate since = Clock::today().addDays(-edtDias.number());
    Query errors(Dados->IB_ConexaoAuxiliar);
    errors.select("select * from LOG_ERROS where DATA >= :desde order by CODIGO").parameter("desde", since);
    errors.open();
    if (errors.isEmpty()) {
        mensagem.text += stars + "O usuário marcou a opção de enviar o log de erros registrados após "
                         + DataParaTexto(since) + "\nmas não existe registro";
        return;
    }
    const QString archive = ArquivoTemporario("LogErro.RAR"); // a ZIP; the desk knows it by this name
    try {
        MemoryTable log;
        log.copyStructure(errors);
        log.open();
        log.copyRows(errors);
        Zip zip(archive);
        zip.add("LogErro.xml", log.toXml());
        zip.finish();
        mensagem.attach(archive);
        mensagem.text += stars + "Em anexo, log de erros registrados após " + DataParaTexto(since);
    } catch (const std::exception &error) {
        mensagem.text += stars + "Não foi possível enviar o log de erros.\n" + QString::fromUtf8(error.what());
    }
    QFile::remove(archive);
}
