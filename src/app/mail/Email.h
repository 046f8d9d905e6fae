// E-mail from the company's own mailbox, behind the wait screen. Every message stands among the sent ones afterwards,
// one that failed with its reason.
//
//     TEnviar_Email email;
//     email.Email_Destinatario = "maria@cliente.com.br; jose@cliente.com.br";
//     email.Assunto = "Duplicata 1.234";
//     email.Anexos << ArquivoTemporario("Duplicata 1234.pdf");
//     email.Enviar(); // throws when anything failed; Entrega() tells whether the message may be out all the same
#pragma once

#include "data/datarow.h"
#include "net/mailserver.h"

#include <QStringList>

#include <optional>

struct TEmailDFe;

// One account. The password is as the settings keep it, encrypted: it is read when the program connects.
struct TConfiguracao
{
    QString SMTP_Host;
    int SMTP_Porta = 0; // 0: 465
    QString Usuario, Senha, Remetente_email, Remetente_Nome;
    bool Usa_SSL = false, Usa_TSL = false; // from the start, or by STARTTLS
    QString IMAP_Host{};
    int IMAP_Porta = 0;
    QString IMAP_Pasta_Enviados{}; // empty, or without a server: no copies are kept

    MailServer smtp() const;
    MailServer imap() const;
};
TConfiguracao ContaDaEmpresa();                            // as the settings stand now
TConfiguracao ContaDaEmpresa(const DataRow &configuracao); // as somebody would have them

// A notice to a user about his account: nobody waits for it, and it is not kept.
void EnviaAviso(const QString &destinatario, const QString &assunto, const QString &corpo);
TConfiguracao ContaDoSuporte(); // says so when it is not complete

enum class TEntrega { NaoEnviado, NaoSeSabe, Enviado };

// One message over one account, without a record of it.
class TEmail_Componente
{
public:
    TConfiguracao Configuracao;
    struct TEmail
    {
        QString Destinatario_Email; // the first address is written on it, the others get it unseen
        QString Assunto, Corpo_Email;
        QStringList Anexos; // files that don't exist are left out
    } Email;

    void Enviar();                        // throws "Erro na conexão ou autenticação: ..."
    QStringList Listar_pastas_servidor(); // and shows them

    // Of the latest message:
    QByteArray Arquivo_EML; // as it went out, or would have
    TEntrega Entrega = TEntrega::NaoEnviado;
    bool Cancelado = false; // the user didn't wait for the end
};

class TEnviar_Email
{
public:
    QString Email_Destinatario, Assunto, Corpo_Email;
    QStringList Anexos;
    bool Usar_email_suporte = false;    // the support account in place of the company's
    std::optional<TConfiguracao> Conta; // another one, to try it before it is stored

    void Enviar();
    TEntrega Entrega() const { return Email_Componente.Entrega; }
    bool Cancelado() const { return Email_Componente.Cancelado; }
    QStringList Listar_pastas_servidor();

private:
    void registra(const QString &erro) const;
    TEmail_Componente Email_Componente;
};

// Mails fiscal documents from an account of their own: Cte.MAIL = TBrMail{conta};
struct TBrMail
{
    TConfiguracao Configuracao;
    void operator()(const TEmailDFe &email) const;
};
