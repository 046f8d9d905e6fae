#include "../../net/testmail.h"
#include "../programa.h"

#include "app/mail/Email.h"
#include "app/mail/EmailEnviado.h"
#include "app/mail/EmailSuporte.h"
#include "app/mail/EnviaEmail.h"
#include "base/secret.h"
#include "dfe/componente.h"

#include <QApplication>
#include <QDesktopServices>
#include <QTest>
#include <QThreadPool>
#include <QTimer>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

struct Email : Programa
{
    Email()
    {
        correio.trust();
        correio.forget();
        configura({{"EMAIL_HOST", correio.host},
                   {"EMAIL_PORTA", correio.smtps},
                   {"EMAIL_SSL", "T"},
                   {"EMAIL_LOGIN", "josé"},
                   {"EMAIL_SENHA", Secret::encrypt(correio.password)},
                   {"EMAIL_REMENTENTE_EMAIL", "contato@frelvano.com.br"},
                   {"EMAIL_REMETENTE_NOME", "Transportadora São João"}});
        QDir().mkpath(PastaTemporaria);
    }
    void configura(const QVariantMap &valores)
    {
        dados.tbConfig.edit();
        for (auto valor = valores.begin(); valor != valores.end(); ++valor)
            dados.tbConfig.set(valor.key(), valor.value());
        dados.tbConfig.post();
    }
    QVariantMap registrado()
    {
        return dados.IB_ConexaoAuxiliar.row("select first 1 * from EMAIL_ENVIADO order by ID desc");
    }
    static QString arquivo(const QString &nome)
    {
        Paths::writeWhole(PastaTemporaria + nome, "conteúdo");
        return PastaTemporaria + nome;
    }
    static std::string falha(TEnviar_Email &email)
    {
        try {
            email.Enviar();
        } catch (const std::exception &erro) {
            return erro.what();
        }
        return {};
    }
    static TEnviar_Email aviso()
    {
        TEnviar_Email email;
        email.Email_Destinatario = "maria@cliente.com.br";
        email.Assunto = "Coleta nº 7";
        email.Corpo_Email = "Amanhã às 8";
        return email;
    }

    TestMail &correio = TestMail::server();
};

TEST_F(Email, IsSentCopiedAndRecorded)
{
    configura({{"EMAIL_IMAP_HOST", correio.host},
               {"EMAIL_IMAP_PORTA", correio.imap},
               {"EMAIL_IMAP_ITENS_ENVIADO", "Enviados"}});
    TEnviar_Email email = aviso();
    email.Email_Destinatario = "maria@cliente.com.br ; ana@cliente.com.br\njose@cliente.com.br";
    email.Anexos = QStringList{arquivo("tabela de preço.pdf"), "", "não existe.pdf"};
    email.Enviar();

    const QJsonObject recebido = correio.received().last(), cabecalhos = recebido["headers"].toObject();
    EXPECT_EQ(recebido["recipients"].toArray(),
              QJsonArray({"maria@cliente.com.br", "ana@cliente.com.br", "jose@cliente.com.br"}));
    EXPECT_EQ(cabecalhos["To"].toString(), "maria@cliente.com.br");
    EXPECT_FALSE(cabecalhos.contains("Cc"));
    EXPECT_EQ(cabecalhos["From"].toString(), "Transportadora São João <contato@frelvano.com.br>");
    EXPECT_EQ(recebido["text"].toString(), "Amanhã às 8");
    EXPECT_EQ(recebido["attachments"].toArray().size(), 1);

    const QVariantMap linha = registrado();
    EXPECT_EQ(linha["DESTINATARIO"].toString(), email.Email_Destinatario);
    EXPECT_EQ(linha["ASSUNTO"].toString(), "Coleta nº 7");
    EXPECT_TRUE(linha["ERRO_MSG"].isNull() && linha["ERRO_DATA_HORA"].isNull());
    EXPECT_THAT(correio.kept("Enviados"), ElementsAre(linha["ARQUIVO_EML"].toByteArray()));
}

TEST_F(Email, AFailureIsRecordedWithItsReason)
{
    TEnviar_Email email = aviso();
    email.Assunto = "Não cabe no banco: 📦";
    configura({{"EMAIL_SENHA", Secret::encrypt("segredo")}});
    EXPECT_THAT(falha(email), StartsWith("Erro na conexão ou autenticação: O servidor recusou o usuário ou a senha"));
    QVariantMap linha = registrado();
    EXPECT_THAT(linha["ERRO_MSG"].toString().toStdString(), StartsWith("Erro na conexão ou autenticação: "));
    EXPECT_FALSE(linha["ERRO_DATA_HORA"].isNull());
    EXPECT_THAT(linha["ARQUIVO_EML"].toByteArray().toStdString(), HasSubstr("maria@cliente.com.br"));

    // Sent, but its copy is not where it should be: nobody should send it again without knowing.
    configura({{"EMAIL_SENHA", Secret::encrypt(correio.password)},
               {"EMAIL_IMAP_HOST", correio.host},
               {"EMAIL_IMAP_PORTA", 1},
               {"EMAIL_IMAP_ITENS_ENVIADO", "Enviados"}});
    EXPECT_THAT(falha(email), HasSubstr("o e-mail foi enviado, mas sua cópia não foi guardada em \"Enviados\""));
    EXPECT_EQ(correio.received().size(), 1);
    EXPECT_EQ(email.Entrega(), TEntrega::Enviado);
}

// Port 465 is secure from the start, also without a tick: without an answer in the clear one would wait for half a
// minute, and then not be told why. Port 587 never is, and "SSL" is ticked in every new company.
TEST(Account, ThePortTellsHowItIsSecured)
{
    using enum MailServer::Security;
    const struct
    {
        int port;
        bool ssl, startTls;
        MailServer::Security expected;
    } cases[] = {{0, false, false, Tls},       {465, false, true, Tls}, {587, false, true, StartTls},
                 {587, true, false, StartTls}, {2465, true, true, Tls}, {25, false, false, None}};
    for (const auto &c : cases)
        EXPECT_EQ((TConfiguracao{.SMTP_Porta = c.port, .Usa_SSL = c.ssl, .Usa_TSL = c.startTls}.smtp().security),
                  c.expected)
            << c.port;
}

TEST_F(Email, TheWaitCanBeCancelled)
{
    const SilentServer calado;
    configura({{"EMAIL_PORTA", calado.port}});
    QTimer usuario;
    QObject::connect(&usuario, &QTimer::timeout, &usuario, [] {
        for (QWidget *janela : QApplication::topLevelWidgets())
            if (auto *cancelar = janela->findChild<QPushButton *>("BtCancelar"); cancelar && janela->isActiveWindow())
                cancelar->click();
    });
    usuario.start(50);
    TEnviar_Email email = aviso();
    EXPECT_EQ(falha(email), "Erro na conexão ou autenticação: Cancelado pelo usuário");
    EXPECT_TRUE(email.Cancelado());
    EXPECT_EQ(email.Entrega(), TEntrega::NaoEnviado);
}

TEST_F(Email, TheWindowSendsWhatIsComplete)
{
    TfrmEnviaEmail janela;
    EXPECT_EQ(janela.edtRemetente.text(), "contato@frelvano.com.br");
    janela.BtGravar.click();
    janela.edtDestinatario.setText("maria@cliente.com.br");
    janela.BtGravar.click();
    janela.edtAssunto.setText("Tabela");
    janela.Anexo2.setText("não existe.pdf");
    janela.BtGravar.click();
    EXPECT_THAT(correio.received(), IsEmpty());
    janela.Anexo2.setText(arquivo("tabela.pdf"));
    janela.BtGravar.click();
    janela.edtDestinatario.setText("maria");
    janela.BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Informe o e-mail de destino", "Informe o assunto do e-mail",
                                           "O arquivo referente ao anexo 2 não existe", "E-mail enviado com sucesso",
                                           "Erro na conexão ou autenticação: \"maria\" não é um endereço de e-mail"));
    EXPECT_EQ(correio.received().size(), 1);
}

TEST_F(Email, EnterBeginsANewLineOfTheText)
{
    TfrmEnviaEmail janela;
    janela.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&janela));
    janela.edtCorpoEmail.setFocus();
    QTest::keyClicks(&janela.edtCorpoEmail, "a");
    QTest::keyClick(&janela.edtCorpoEmail, Qt::Key_Return);
    QTest::keyClicks(&janela.edtCorpoEmail, "b");
    EXPECT_EQ(janela.edtCorpoEmail.text(), "a\nb");
}

TEST_F(Email, TheAddressBookAddsWhoIsNotThereYet)
{
    for (const char *nome : {"ANA", "BIA", "CAIO", "DORA"})
        banco.execute("insert into AGENDA_TELEFONICA (COD_AGENDA, COD_FILIAL, NOME, EMAIL, PARTICULAR, COD_USUARIO) "
                      "values ((select count(*) from AGENDA_TELEFONICA) + 1, 1, :nome, :email, "
                      "iif(:nome = 'DORA', 'T', null), null)",
                      {{"nome", nome},
                       {"email", nome == QByteArray("CAIO") ? "sem endereço" : QString(nome) + "@Cliente.com.br"}});
    TfrmEnviaEmail janela;
    janela.edtDestinatario.setText("mariana@cliente.com.br; bia@cliente.com.br");
    janela.MostraAgenda();
    EXPECT_EQ(janela.qrLista.countRows(), 3) << "other people's private entries are theirs";
    janela.edtPesquisa.setText("ai");
    janela.btnAdicionar.click();
    EXPECT_EQ(disse.last(), "O e-mail cadastrado não é válido");
    janela.edtPesquisa.setText("");
    janela.btnAdicionarTodos.click();
    janela.btnAdicionarTodos.click();
    EXPECT_EQ(janela.cdsSelecionados.countRows(), 2);
    janela.BtGravar.click();
    EXPECT_EQ(janela.edtDestinatario.text(), "mariana@cliente.com.br; bia@cliente.com.br\nana@cliente.com.br ; ");

    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, EMAIL, UCINATIVE) "
                  "values (90, 'U', 'SAIU', 'saiu@x.br', 1)");
    for (int lista = 0; lista < 5; ++lista) { // each can be read
        janela.rdgLista.setIndex(lista);
        EXPECT_FALSE(janela.qrLista.locate("EMAIL", "saiu@x.br")) << "who has left gets no mail for all users";
    }
    janela.btnRemoverTodos.click();
    janela.btnRemover.click();
    EXPECT_EQ(disse.last(), "Não existe item a ser excluído");
}

TEST_F(Email, OnlyWhoWasSelectedInTheAddressBookGetsIt)
{
    for (const char *nome : {"NORTE", "SUL"})
        banco.execute("insert into AGENDA_TELEFONICA (COD_AGENDA, COD_FILIAL, NOME, EMAIL) values "
                      "((select count(*) from AGENDA_TELEFONICA) + 1, 1, :nome, lower(:nome) || '@x.br')",
                      {{"nome", nome}});
    TfrmEnviaEmail janela;
    janela.show();
    janela.MostraAgenda();
    janela.BtGravar.click();
    EXPECT_TRUE(disse.last().startsWith("Ninguém foi selecionado"));
    for (const char *nome : {"NORTE", "SUL"}) {
        QTest::keyClicks(&janela.edtPesquisa, nome);
        QTest::keyClick(&janela.edtPesquisa, Qt::Key_Return);
    }
    janela.BtGravar.click();
    EXPECT_EQ(janela.edtDestinatario.text(), "norte@x.br ; sul@x.br ; ");
}

TEST_F(Email, OthersOpenTheWindowFilledIn)
{
    ModalScript usuario;
    usuario.then<TfrmEnviaEmail>([](auto &janela) {
        EXPECT_EQ(janela.edtDestinatario.text() + janela.edtAssunto.text() + janela.edtCorpoEmail.text()
                      + janela.Anexo1.text(),
                  "a@b.c|Tabela|Em anexo|x.pdf");
    });
    EXPECT_TRUE(AbreTelaEmail("a@b.c|", "Tabela|", "Em anexo|", "x.pdf"));

    configura({{"EMAIL_SENHA", ""}}); // nobody could send it, and nobody would delete the file made for it
    const QString anexo = arquivo("tabela.pdf");
    EXPECT_FALSE(AbreTelaEmail("a@b.c", "Tabela", "Em anexo,", anexo));
    EXPECT_THAT(disse.last(), Contem("Faltam configurações na conta de e-mail."));
    EXPECT_FALSE(QFile::exists(anexo));
}

struct Navegador : QObject
{
    Q_OBJECT
public:
    Navegador() { QDesktopServices::setUrlHandler("file", this, "abre"); }
    ~Navegador() override { QDesktopServices::unsetUrlHandler("file"); }
    QStringList abertos;
public slots:
    void abre(const QUrl &url) { abertos << url.toLocalFile(); }
};

TEST_F(Email, TheSentOnesCanBeReadAndTheOthersAreMarked)
{
    TEnviar_Email email = aviso();
    email.Enviar();
    const QByteArray mensagem = registrado()["ARQUIVO_EML"].toByteArray();
    email.Email_Destinatario = "maria";
    falha(email);

    TfrmEmailEnviado janela;
    EXPECT_EQ(janela.mmoErro.text(), "Erro na conexão ou autenticação: \"maria\" não é um endereço de e-mail");
    EXPECT_FALSE(janela.mmoErro.isHidden());
    janela.qrEmails.next();
    EXPECT_TRUE(janela.mmoErro.isHidden());
    EXPECT_EQ(janela.mmoCorpo.text(), "Amanhã às 8");
    Navegador navegador;
    janela.Abre();
    ASSERT_EQ(navegador.abertos.size(), 1);
    EXPECT_EQ(contentOf(navegador.abertos[0]), mensagem);
}

TEST_F(Email, SupportGetsTheErrorsOfTheLastDays)
{
    const auto instalacao = [&](int porta) {
        Paths::writeWhole(banco.folder() + "Instalacao.conf",
                          "suporte.servidor = 127.0.0.1\nsuporte.usuario = josé\nsuporte.senha = "
                              + correio.password.toUtf8());
        Settings::reload();
        configura({{"EMAIL_PORTA", porta}, {"EMAIL_SUPORTE", "suporte@frelvano.com.br"}});
    };
    banco.execute("update FILIAL set EMAIL = 'matriz@frelvano.com.br; caixa@frelvano.com.br', APELIDO = 'MATRIZ'");
    dados.qrFilial.reopen();
    dados.IB_ConexaoAuxiliar.execute("insert into LOG_ERROS (CODIGO, DATA, MENSAGEM_ERRO) "
                                     "values (1, current_date, 'Falha à toa')");

    instalacao(1);
    TfrmEmailSuporte janela;
    janela.BtGravar.click();
    EXPECT_EQ(disse.last(), "É necessário descrever o motivo do e-mail com o\r\nmáximo de detalhes possível.");
    janela.rdgTipo.setIndex(3);
    janela.mmoComentario.setText("Apareceu um erro ✓");
    janela.BtGravar.click();
    EXPECT_THAT(disse.last().toStdString(),
                StartsWith("Não foi possível realizar a conexão.\r\nVerifique se a conexão"));
    EXPECT_EQ(banco.value("select count(*) from EMAILS_SUPORTE").toInt(), 0);

    instalacao(correio.smtp);
    janela.BtGravar.click();
    EXPECT_EQ(janela.result(), QDialog::Accepted);
    EXPECT_EQ(banco.value("select TEXTO_EMAIL from EMAILS_SUPORTE").toString(), "Apareceu um erro ?");
    const QJsonObject recebido = correio.received().last();
    EXPECT_TRUE(recebido["secure"].toBool());
    EXPECT_EQ(recebido["headers"]["Cc"].toString(), "suporte@frelvano.com.br");
    EXPECT_EQ(recebido["headers"]["From"].toString(), "MATRIZ <matriz@frelvano.com.br>");
    EXPECT_THAT(recebido["text"].toString().toStdString(),
                testing::AllOf(HasSubstr("\nFinalidade: Mensagem de erro inesperada\n"),
                               HasSubstr("Apareceu um erro ✓\n"),
                               HasSubstr("Em anexo, log de erros registrados após ")));
    EXPECT_EQ(recebido["attachments"][0]["name"].toString(), "LogErro.RAR");
    EXPECT_THAT(QDir(PastaTemporaria).entryList(QDir::Files), IsEmpty());
}

TEST_F(Email, UsersAreToldOfTheirAccount)
{
    configura({{"EMAIL_TIPO_AUTENTIC_USER_CONTRO", "AlsmtpClientAuthPlain"}});
    TUserControl &usuarios = *dados.UserControl1;
    const TUserControl::User ana{.UserLogin = "ANA", .UserName = "ANA SILVA", .Email = "ana@frelvano.com.br"};
    usuarios.AvisaPorEmail(TUserControl::NovoUsuario, ana);
    configura({{"ENVIA_MAIL_INCLUSAO_USUARIO", "T"}});
    usuarios.AvisaPorEmail(TUserControl::NovoUsuario, ana);
    QThreadPool::globalInstance()->waitForDone();
    ASSERT_EQ(correio.received().size(), 1);
    const QJsonObject recebido = correio.received().last();
    EXPECT_EQ(recebido["headers"]["Subject"].toString(), "Inclusão de usuário");
    EXPECT_EQ(recebido["mechanism"].toString(), "PLAIN");
}

TEST_F(Email, FiscalDocumentsGoToEverybodyInSight)
{
    TBrDFe componente;
    componente.MAIL = TBrMail{ContaDaEmpresa()};
    componente.EnviarEmail({.para = "maria@cliente.com.br",
                            .assunto = "CTe",
                            .corpo = "À empresa\n\n  <3",
                            .corpoSemFormato = {},
                            .copias = {"ana@cliente.com.br"},
                            .responderPara = {"fiscal@frelvano.com.br"},
                            .anexos = {{"35-cte.xml", "<CTe/>"}}});
    const QJsonObject recebido = correio.received().last(), cabecalhos = recebido["headers"].toObject();
    EXPECT_EQ(cabecalhos["Cc"].toString(), "ana@cliente.com.br");
    EXPECT_EQ(cabecalhos["Reply-To"].toString(), "fiscal@frelvano.com.br");
    EXPECT_EQ(recebido["text"].toString(), "À empresa\n\n  <3");
    EXPECT_TRUE(recebido["html"].isNull());
    EXPECT_EQ(recebido["attachments"][0]["name"].toString(), "35-cte.xml");
}

} // namespace

#include "test_mail.moc"
