#include "testmail.h"

#include "net/mailmessage.h"
#include "net/mailserver.h"

#include <QCryptographicHash>
#include <QElapsedTimer>

#include <gmock/gmock.h>

#include <thread>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Security = MailServer::Security;
using Login = MailServer::Login;

QStringList strings(const QJsonValue &array)
{
    QStringList list;
    for (const QJsonValue &value : array.toArray()) list << value.toString();
    return list;
}

struct Mail : testing::Test
{
    Mail()
    {
        Paths::setProgramFolder(program.path());
        mail.trust();
        mail.forget();
    }
    MailServer server(int port, Security security, Login login = Login::Automatic) const
    {
        return {mail.host, port, security, QStringLiteral("josé@frelvano.com.br"), mail.password, login};
    }
    static MailMessage greeting()
    {
        MailMessage message;
        message.from = "faturamento@frelvano.com.br";
        message.fromName = "Transportadora \"São João\"";
        message.to = QStringList{"maria@cliente.com.br"};
        message.subject = "Olá";
        message.text = "Olá";
        return message;
    }

    TestMail &mail = TestMail::server();
    QTemporaryDir program;
};

TEST_F(Mail, ArrivesWholeOverEveryKindOfConnection)
{
    MailMessage message = greeting();
    message.copies = QStringList{"joao@cliente.com.br", "ana@ação.com.br"};
    message.blindCopies = QStringList{"chefe@frelvano.com.br"};
    message.subject =
        "Duplicata de transporte nº: 1.234  -  AÇÚCAR & CAFÉ DO SERTÃO LTDA - Filial São José do Rio Preto";
    message.text = "À empresa responsável\n\n.\n..dois pontos no início\nespaços no fim  \n"
                   + QString("ação ").repeated(400) + "fim=20";
    message.html = "<p>À empresa <b>responsável</b></p>";
    const QByteArray large = QByteArray("0123456789abcdef\0\r\n.\r\n", 22).repeated(150000); // 3.3 MB
    message.attachments = {{"tabela de preço.pdf", "%PDF-1.4"},
                           {QString("relatório muito comprido ").repeated(4) + ".zip", large}};

    const struct
    {
        int port;
        Security security;
        Login login;
        const char *mechanism;
    } cases[] = {{mail.smtps, Security::Tls, Login::Automatic, "CRAM-MD5"},
                 {mail.smtp, Security::StartTls, Login::Login, "LOGIN"},
                 {mail.smtp, Security::None, Login::Plain, "PLAIN"},
                 {mail.smtp, Security::None, Login::CramMd5, "CRAM-MD5"},
                 {mail.smtp, Security::StartTls, Login::None, ""}};
    for (const auto &[port, security, login, mechanism] : cases) {
        SCOPED_TRACE(mechanism);
        server(port, security, login).send(message, message.toRfc822());
        const QJsonObject seen = mail.received().last(), headers = seen["headers"].toObject();
        EXPECT_EQ(seen["secure"].toBool(), security != Security::None);
        EXPECT_EQ(seen["mechanism"].toString(), mechanism);
        EXPECT_EQ(seen["from"].toString(), "faturamento@frelvano.com.br");
        EXPECT_THAT(strings(seen["recipients"]), ElementsAre("maria@cliente.com.br", "joao@cliente.com.br",
                                                             "ana@xn--ao-siap.com.br", "chefe@frelvano.com.br"));
        EXPECT_EQ(headers["From"].toString(), "\"Transportadora \\\"São João\\\"\" <faturamento@frelvano.com.br>");
        EXPECT_EQ(headers["To"].toString(), "maria@cliente.com.br");
        EXPECT_EQ(headers["Cc"].toString(), "joao@cliente.com.br, ana@xn--ao-siap.com.br");
        EXPECT_FALSE(headers.contains("Bcc"));
        EXPECT_EQ(headers["Subject"].toString(), message.subject);
        EXPECT_EQ(seen["text"].toString(), message.text);
        EXPECT_EQ(seen["html"].toString(), message.html);
        const QJsonArray files = seen["attachments"].toArray();
        ASSERT_EQ(files.size(), 2);
        EXPECT_EQ(files[0]["name"].toString(), "tabela de preço.pdf");
        EXPECT_EQ(files[0]["type"].toString(), "application/pdf");
        EXPECT_EQ(files[1]["name"].toString(), message.attachments[1].name);
        EXPECT_EQ(files[1]["sha256"].toString(), QCryptographicHash::hash(large, QCryptographicHash::Sha256).toHex());
        EXPECT_THAT(strings(seen["defects"]), IsEmpty());
        EXPECT_LT(seen["longest"].toInt(), 998);
    }
}

TEST(Recipients, ANameInQuotesIsNone)
{
    EXPECT_EQ(MailMessage::split(
                  "\"Lima, Ana\" <ana@x.br>; rui@x.br Rui Souza <rui@y.br>\n\"sem endereco\" <eva@x.br> \"so texto\""),
              (QStringList{"ana@x.br", "rui@x.br", "rui@y.br", "eva@x.br", "so texto"}));
    EXPECT_EQ(MailMessage::split("ana@x.br/Rui <rui@x.br>\\ eva@x.br / a/b@x.br"),
              (QStringList{"ana@x.br", "rui@x.br", "eva@x.br", "a/b@x.br"}));
}

TEST_F(Mail, NoTextAddsAHeaderOrARecipient)
{
    const QString attack = "x\r\nBcc: outro@mal.com\r\n\r\nTexto";
    MailMessage message = greeting();
    message.fromName = message.subject = attack;
    message.attachments = {{attack, "x"}};
    server(mail.smtps, Security::Tls).send(message, message.toRfc822());
    const QJsonObject seen = mail.received().last();
    EXPECT_THAT(seen["headers"].toObject().keys(),
                ElementsAre("Content-Type", "Date", "From", "MIME-Version", "Message-ID", "Subject", "To"));
    EXPECT_THAT(strings(seen["recipients"]), ElementsAre("maria@cliente.com.br"));

    for (const char *address :
         {"a@b.com>\r\nRCPT TO:<outro@mal.com", "a@b.com\n", "a b@c.com", "a,b@c.com", "maria", "@b.com", "a@"}) {
        message.to = QStringList{address};
        EXPECT_THROW(server(mail.smtps, Security::Tls).send(message, message.toRfc822()), NetError) << address;
        EXPECT_FALSE(message.toRfc822().contains("\r\nRCPT"));
    }
    EXPECT_EQ(mail.received().size(), 1);
}

TEST_F(Mail, SaysWhyItFailedAndThenNobodyGetsIt)
{
    QTemporaryDir elsewhere;
    const MailServer good = server(mail.smtps, Security::Tls);
    MailServer wrongPassword = good, unknown = good, closed = good, plainPort = good, wrongHost = good;
    wrongPassword.password = "errada";
    unknown.host = "nao-existe.invalid";
    wrongHost.host = "localhost"; // its certificate is for 127.0.0.1
    closed.port = 1;
    plainPort.port = mail.smtp;
    MailMessage message = greeting(), refused = greeting();
    refused.copies = QStringList{"recusado@cliente.com.br"};

    const struct
    {
        const MailServer &server;
        const MailMessage &message;
        bool trusted;
        NetError::Kind kind;
        const char *text;
    } cases[] = {
        {wrongPassword, message, true, NetError::LoginRefused, "O servidor recusou o usuário ou a senha (535"},
        {good, message, false, NetError::Untrusted, "O certificado do servidor não é confiável ("},
        {wrongHost, message, true, NetError::Untrusted, "O certificado do servidor não é confiável ("},
        {unknown, message, true, NetError::Unreachable, "O servidor não foi encontrado ("},
        {closed, message, true, NetError::Unreachable, "O servidor não aceitou a conexão ("},
        {plainPort, message, true, NetError::Unreachable, "O servidor não aceitou uma conexão segura nesta porta ("},
        {good, refused, true, NetError::Refused,
         "recusado@cliente.com.br: 550-Caixa postal inexistente\r\nO e-mail não foi enviado a ninguém."},
    };
    for (const auto &[server, message, trusted, kind, text] : cases) {
        Paths::setProgramFolder(trusted ? program.path() : elsewhere.path());
        try {
            server.send(message, message.toRfc822());
            ADD_FAILURE() << text;
        } catch (const NetError &error) {
            EXPECT_EQ(error.kind(), kind) << error.what();
            EXPECT_THAT(error.what(), testing::StartsWith(text));
            EXPECT_THAT(error.what(), testing::Not(testing::HasSubstr("errada")));
        }
    }
    EXPECT_THAT(mail.received(), IsEmpty());
}

TEST_F(Mail, GivesUpASilentServerAndWhenToldTo)
{
    const SilentServer silent;
    const MailMessage message = greeting();
    const auto outcome = [&](const MailServer &server, std::stop_token stop) {
        try {
            server.send(message, message.toRfc822(), stop);
        } catch (const NetError &error) {
            return error.message();
        }
        return QString();
    };
    for (const Security security : {Security::Tls, Security::None}) {
        MailServer patient = server(silent.port, security), impatient = patient;
        impatient.patience = 1;
        EXPECT_THAT(outcome(impatient, {}).toStdString(), testing::StartsWith("O servidor não respondeu a tempo"));
        std::stop_source stop;
        std::thread user([&] { stop.request_stop(); });
        EXPECT_EQ(outcome(patient, stop.get_token()), "Cancelado pelo usuário");
        user.join();
    }
}

TEST_F(Mail, ASlowVerdictIsWaitedForAndALostOneIsNoFailure)
{
    MailMessage message = greeting();
    message.to = QStringList{"demorado@cliente.com.br"};
    MailServer server = this->server(mail.smtps, Security::Tls);
    server.patience = 3; // less than it thinks
    server.send(message, message.toRfc822());

    message.to = QStringList{"indeciso@cliente.com.br"};
    QElapsedTimer waited;
    waited.start();
    const auto outcome = [&](std::stop_token stop) {
        try {
            server.send(message, message.toRfc822(), stop);
        } catch (const NetError &error) {
            EXPECT_THAT(error.what(), testing::StartsWith("Não se sabe se o e-mail foi entregue"));
            return error.kind();
        }
        return NetError::Refused;
    };
    std::stop_source stop;
    std::jthread user([&] {
        while (mail.received().size() < 2) std::this_thread::sleep_for(std::chrono::milliseconds(20));
        stop.request_stop();
    });
    EXPECT_EQ(outcome(stop.get_token()), NetError::Undecided);
    server.verdict = 1;
    server.attempts = 3;
    EXPECT_EQ(outcome({}), NetError::Undecided);
    EXPECT_EQ(mail.received().size(), 3);
    EXPECT_LT(waited.elapsed(), 60000) << "not for a farewell either";
}

TEST_F(Mail, CopiesAreKeptInFolders)
{
    const MailMessage message = greeting();
    const QByteArray text = message.toRfc822();
    const QString folder = "Enviados à \"Matriz\" & Cia"; // its first copy makes it
    const MailServer imap = server(mail.imaps, Security::Tls);
    imap.keep(text, folder);
    server(mail.imap, Security::StartTls).keep(text, folder);
    EXPECT_THAT(imap.folders(), testing::UnorderedElementsAre("INBOX", folder));
    EXPECT_THAT(mail.kept("Enviados &AOA- \"Matriz\" &- Cia"), ElementsAre(text, text));

    MailServer wrong = imap;
    wrong.password = "errada";
    EXPECT_THROW(wrong.keep(text, folder), NetError);
    EXPECT_THROW(wrong.folders(), NetError);
}

} // namespace
