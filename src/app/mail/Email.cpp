#include "app/mail/Email.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "app/forms/TelaEspera.h"
#include "base/ansi.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/secret.h"
#include "dfe/componente.h"
#include "net/mailmessage.h"

#include <QTextDocument>
#include <QThreadPool>

namespace {

DataRow settings() { return Dados->IB_Frelvano.row("select first 1 * from CONFIGURACAO"); }

// The databases keep fewer characters than a message may have; the message itself is stored whole.
QString storable(const QString &text, int limit = -1) { return Ansi::decode(Ansi::encode(text)).left(limit); }

class TfrmPastasEmail : public TfrmTelaComum
{
public:
    explicit TfrmPastasEmail(const QStringList &pastas)
    {
        Titulo("Pastas do servidor de e-mail");
        mmoPastas.setText(pastas.join(u'\n'));
        Conteudo.row(mmoPastas.readOnly());
        BtGravar.hide();
        BtCancelar.setText("Sair");
        FormCreate();
        resize(400, 400);
    }
    CONTROLS(Memo, mmoPastas)
};

} // namespace

void EnviaAviso(const QString &destinatario, const QString &assunto, const QString &corpo)
{
    static const QHash<QString, MailServer::Login> kinds{{"AlsmtpClientAuthNone", MailServer::Login::None},
                                                         {"AlsmtpClientAuthPlain", MailServer::Login::Plain},
                                                         {"AlsmtpClientAuthCramMD5", MailServer::Login::CramMd5},
                                                         {"AlsmtpClientAuthCramSha1", MailServer::Login::Automatic},
                                                         {"AlsmtpClientAuthAutoSelect", MailServer::Login::Automatic}};
    const TConfiguracao account = ContaDaEmpresa();
    MailServer server = account.smtp();
    server.verdict = server.patience; // the program's end waits for it
    server.login =
        kinds.value(settings().value("EMAIL_TIPO_AUTENTIC_USER_CONTRO").toString(), MailServer::Login::Login);
    MailMessage message;
    message.from = account.Remetente_email;
    message.fromName = account.Remetente_Nome;
    message.to = MailMessage::split(destinatario);
    message.subject = assunto;
    message.text = corpo;
    QThreadPool::globalInstance()->start([server, message] {
        try {
            server.send(message, message.toRfc822());
        } catch (const NetError &) {
            // The change stands without its notice.
        }
    });
}

// ---- Accounts -----------------------------------------------------------------------------------------------------

MailServer TConfiguracao::smtp() const
{
    MailServer server;
    server.host = SMTP_Host;
    server.port = SMTP_Porta > 0 ? SMTP_Porta : 465;
    constexpr int alwaysSecure = 465, startsOpen = 587; // whichever of the two ways is ticked
    server.security = server.port == alwaysSecure || (Usa_SSL && server.port != startsOpen) ? MailServer::Security::Tls
                      : Usa_SSL || Usa_TSL ? MailServer::Security::StartTls
                                           : MailServer::Security::None;
    server.user = Usuario;
    server.password = Secret::decrypt(Senha);
    return server;
}

// An account that is to be secure is so here too, in the way that the port tells.
MailServer TConfiguracao::imap() const
{
    MailServer server = smtp();
    server.host = IMAP_Host;
    server.port = IMAP_Porta;
    const bool secure = Usa_SSL || Usa_TSL;
    if (IMAP_Porta == 993 || (secure && IMAP_Porta == 0)) server.security = MailServer::Security::Tls;
    else server.security = secure ? MailServer::Security::StartTls : MailServer::Security::None;
    return server;
}

TConfiguracao ContaDaEmpresa() { return ContaDaEmpresa(settings()); }

TConfiguracao ContaDaEmpresa(const DataRow &row)
{
    const auto text = [&](const char *column) { return row[column].toString(); };
    return {.SMTP_Host = text("EMAIL_HOST"),
            .SMTP_Porta = row["EMAIL_PORTA"].toInt(),
            .Usuario = text("EMAIL_LOGIN"),
            .Senha = text("EMAIL_SENHA"),
            .Remetente_email = text("EMAIL_REMENTENTE_EMAIL"),
            .Remetente_Nome = text("EMAIL_REMETENTE_NOME"),
            .Usa_SSL = text("EMAIL_SSL") == u"T",
            .Usa_TSL = text("EMAIIL_TLS") == u"T",
            .IMAP_Host = text("EMAIL_IMAP_HOST").trimmed(),
            .IMAP_Porta = row["EMAIL_IMAP_PORTA"].toInt(),
            .IMAP_Pasta_Enviados = text("EMAIL_IMAP_ITENS_ENVIADO").trimmed()};
}

TConfiguracao ContaDoSuporte()
{
    const DataRow row = settings();
    const auto text = [&](const char *column) { return row.value(column).toString(); };
    const TConfiguracao account{.SMTP_Host = text("EMAIL_SUPORTE_HOST"),
                                .SMTP_Porta = row.value("EMAIL_SUPORTE_PORTA").toInt(),
                                .Usuario = text("EMAIL_SUPORTE_LOGIN"),
                                .Senha = text("EMAIL_SUPORTE_SENHA"),
                                .Remetente_email = text("EMAIL_SUPORTE_EMAIL"),
                                .Remetente_Nome = QStringLiteral("Brevandil "),
                                .Usa_SSL = text("EMAIL_SUPORTE_SSL") == u"T",
                                .Usa_TSL = text("EMAIL_SUPORTE_TLS") == u"T"};
    if (account.SMTP_Host.isEmpty() || account.Usuario.isEmpty() || account.Senha.isEmpty()
        || account.Remetente_email.isEmpty())
        Message::information("O sistema não foi configurado para enviar e-mails usando a conta do suporte.\r\n"
                             "Entre em contato com nossa equipe de suporte para que possamos resolver.");
    return account;
}

// ---- One message --------------------------------------------------------------------------------------------------

void TEmail_Componente::Enviar()
{
    Entrega = TEntrega::NaoEnviado;
    Cancelado = false;
    if (Configuracao.SMTP_Host.isEmpty() || Configuracao.Remetente_email.isEmpty())
        throw std::runtime_error("Faltam dados da conta de e-mail que envia. Informe-os em Parâmetros, E-mail.");
    MailMessage message;
    message.from = Configuracao.Remetente_email;
    message.fromName = Configuracao.Remetente_Nome;
    const QStringList recipients = MailMessage::split(Email.Destinatario_Email);
    message.to = recipients.mid(0, 1);
    message.blindCopies = recipients.mid(1);
    message.subject = Email.Assunto;
    message.text = Email.Corpo_Email;
    for (const QString &file : Email.Anexos)
        if (!file.trimmed().isEmpty() && ArquivoExiste(file)) message.attach(file);
    Arquivo_EML = message.toRfc822();

    try {
        const MailServer smtp = Configuracao.smtp(), imap = Configuracao.imap();
        const QString folder = Configuracao.IMAP_Host.isEmpty() ? QString() : Configuracao.IMAP_Pasta_Enviados;
        Espera([&](std::stop_token stop) {
            const AtEnd told([&] { Cancelado = stop.stop_requested(); });
            smtp.send(message, Arquivo_EML, stop);
            Entrega = TEntrega::Enviado;
            if (folder.isEmpty()) return;
            try {
                imap.keep(Arquivo_EML, folder, stop);
            } catch (const NetError &error) {
                const QString partly = "o e-mail foi enviado, mas sua cópia não foi guardada em \"%1\": %2";
                throw NetError(error.kind(), partly.arg(folder, error.message()));
            }
        });
    } catch (const std::exception &error) {
        const auto *net = dynamic_cast<const NetError *>(&error);
        if (net && net->kind() == NetError::Undecided) Entrega = TEntrega::NaoSeSabe;
        throw std::runtime_error("Erro na conexão ou autenticação: " + std::string(error.what()));
    }
}

QStringList TEmail_Componente::Listar_pastas_servidor()
{
    QStringList folders;
    const MailServer imap = Configuracao.imap();
    Espera([&](std::stop_token stop) { folders = imap.folders(stop); });
    TfrmPastasEmail(folders).exec();
    return folders;
}

// ---- With a record of it ------------------------------------------------------------------------------------------

void TEnviar_Email::Enviar()
{
    Email_Componente.Configuracao = Conta ? *Conta : Usar_email_suporte ? ContaDoSuporte() : ContaDaEmpresa();
    Email_Componente.Email = {Email_Destinatario, Assunto, Corpo_Email, Anexos};
    std::string failure;
    try {
        Email_Componente.Enviar();
    } catch (const std::exception &error) {
        failure = error.what();
    }
    try {
        registra(QString::fromStdString(failure));
    } catch (const std::exception &error) { // what became of the message matters more
        failure += failure.empty() ? "O e-mail foi enviado, mas não ficou registrado: " : "\r\nNão ficou registrado: ";
        failure += error.what();
    }
    if (!failure.empty()) throw std::runtime_error(failure);
}

void TEnviar_Email::registra(const QString &erro) const
{
    const QDateTime now = Clock::now();
    Dados->IB_ConexaoAuxiliar.execute(
        "insert into EMAIL_ENVIADO (ID, DATA_HORA, ASSUNTO, DESTINATARIO, CORPO, ANEXO, ARQUIVO_EML, ERRO_MSG, "
        "ERRO_DATA_HORA) "
        "values (next value for GEN_EMAIL, :agora, :assunto, :para, :corpo, :anexo, :eml, :erro, :quando)",
        {{"agora", now},
         {"assunto", storable(Assunto, 500)},
         {"para", storable(Email_Destinatario, 5000)},
         {"corpo", storable(Corpo_Email)},
         {"anexo", storable(Anexos.join(u'\n'))},
         {"eml", Email_Componente.Arquivo_EML},
         {"erro", storable(erro, 5000)},
         {"quando", erro.isEmpty() ? QVariant() : now}});
}

QStringList TEnviar_Email::Listar_pastas_servidor()
{
    Email_Componente.Configuracao = Conta ? *Conta : ContaDaEmpresa();
    return Email_Componente.Listar_pastas_servidor();
}

// ---- Fiscal documents ---------------------------------------------------------------------------------------------

void TBrMail::operator()(const TEmailDFe &email) const
{
    MailMessage message;
    message.from = Configuracao.Remetente_email;
    message.fromName = Configuracao.Remetente_Nome;
    message.to = MailMessage::split(email.para);
    message.copies = email.copias;
    message.replyTo = email.responderPara;
    message.subject = email.assunto;
    const bool formatted = Qt::mightBeRichText(email.corpo);
    message.text = formatted ? email.corpoSemFormato : email.corpo;
    if (formatted) message.html = email.corpo;
    for (const TEmailDFe::Anexo &file : email.anexos) message.attachments.push_back({file.nome, file.conteudo});

    MailServer server = Configuracao.smtp();
    server.attempts = 3;
    const QByteArray text = message.toRfc822();
    Espera([&](std::stop_token stop) { server.send(message, text, stop); });
}
