#include "programa.h"

#include "app/BancosDasFiliais.h"
#include "app/forms/TelaEspera.h"
#include "app/inicio/Manutencao.h"
#include "app/inicio/Senha.h"
#include "app/principal/AlterarFilial.h"
#include "app/principal/Mensagens.h"
#include "app/principal/Menu.h"
#include "app/principal/Principal.h"
#include "app/principal/RealizandoBackup.h"
#include "base/clock.h"
#include "ui/files.h"

#include <QMenu>
#include <QTest>

class Principal : public Programa
{
protected:
    ModalScript telas;

    Principal()
    {
        banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, STATUS) "
                      "values (2, '2', 'SUL', 'SUL LTDA', 'T')");
        dados.qrFilial.reopen();
        dados.SelecionaFilialConfigurada();
    }
    void muda(const char *set) { banco.execute(QStringLiteral("update CONFIGURACAO set ") + set); }
    static void entra(TfrmSenha &login)
    {
        login.edtUsuario.setText("maria");
        login.edtSenha.setText("abc");
        login.btnLogar.click();
    }
};

TEST_F(Principal, GreetsByTheTimeOfDayAndTellsTheDay)
{
    banco.execute("delete from DATAS_COMEMORATIVAS");
    TfrmPrincipal window;
    const struct
    {
        int hour, minute;
        const char *greeting;
    } cases[] = {{5, 59, "Boa madrugada, MARIA"},
                 {6, 0, "Bom dia, MARIA"},
                 {12, 0, "Boa tarde, MARIA"},
                 {18, 0, "Boa noite, MARIA"}};
    for (const auto &c : cases) {
        const Clock::Fixed clock(QDateTime({2026, 3, 5}, {c.hour, c.minute}));
        window.AtualizaData();
        EXPECT_EQ(window.lblUsuario.text(), c.greeting);
    }
    const Clock::Fixed clock(QDate(2026, 3, 5));
    EXPECT_EQ(window.lblDataComemorativa.text(), "Quinta-feira, 05 de março");
    banco.execute("insert into DATAS_COMEMORATIVAS (CODIGO, DATA, DESCRICAO) values (1, '5/3', 'Dia A')");
    banco.execute("insert into DATAS_COMEMORATIVAS (CODIGO, DATA, DESCRICAO) values (2, '5/3', 'Dia B')");
    window.AtualizaData();
    EXPECT_EQ(window.lblDataComemorativa.text(), "Quinta-feira, 05 de março: Dia A/Dia B");
}

TEST_F(Principal, WarnsMoreLoudlyTheLongerThereWasNoBackup)
{
    const Clock::Fixed clock(QDate(2026, 3, 20));
    TfrmPrincipal window;
    const struct
    {
        const char *settings;
        bool shown;
        const char *text, *style;
    } cases[] = {{"CONTROLAR_BACKUP = 'F'", false, "", ""},
                 {"CONTROLAR_BACKUP = 'T', DATA_ULTIMO_BKP = null", true, "Você ainda não realizou nenhum backup.",
                  "16pt; color: #b3261e"},
                 {"DATA_ULTIMO_BKP = '2026-03-13'", true, "Você está há 7 dias sem backup.", "15pt; color: black"},
                 {"DATA_ULTIMO_BKP = '2026-03-12'", true, "Você está há 8 dias sem backup.", "16pt; color: #b3261e"}};
    for (const auto &c : cases) {
        muda(c.settings);
        window.VerificaBackup();
        EXPECT_EQ(!window.mmoAvisoBkp.isHidden(), c.shown) << c.settings;
        EXPECT_TRUE(window.mmoAvisoBkp.text().startsWith(c.text)) << c.settings;
        EXPECT_TRUE(window.mmoAvisoBkp.styleSheet().contains(c.style)) << window.mmoAvisoBkp.styleSheet().toStdString();
    }
}

TEST_F(Principal, ListsTheRegisteredReportsLatestFirst)
{
    banco.execute("delete from RELATORIO_SISTEMA");
    dados.qrRelatorioNoSistema.reopen();
    TfrmPrincipal window;
    auto *action = window.findChild<QAction *>("Relatorios.Personalizados");
    EXPECT_FALSE(action->isVisible());
    for (const char *name : {"A", "B", "C"})
        banco.execute("insert into RELATORIO_SISTEMA (COD_RELATORIO_SISTEMA, COD_RELATORIO, DESCRICAO, NOME) "
                      "values (ascii_val(:nome), ascii_val(:nome), :nome, 'AUSENTE')",
                      {{"nome", name}});
    dados.qrRelatorioNoSistema.reopen();
    window.MontaRelatoriosPersonalizados();
    EXPECT_TRUE(action->isVisible());
    QStringList names;
    for (QAction *report : action->menu()->actions()) names << report->text();
    EXPECT_EQ(names, (QStringList{"C", "B", "A"}));
    action->menu()->actions().first()->trigger();
    EXPECT_EQ(disse.last(), "Relatório AUSENTE não encontrado");
    dados.qrRelatorioNoSistema.close();
    banco.execute("delete from RELATORIO_SISTEMA");
    dados.qrRelatorioNoSistema.open();
    action->menu()->actions().first()->trigger();
    EXPECT_EQ(disse.last(), "Relatório não disponível");
}

TEST_F(Principal, TheBranchIsSwitchedAndAskedForBeforeTheSettings)
{
    TfrmPrincipal window;
    const auto branch = [&] { return dados.qrFilial.integer("COD_FILIAL"); };
    telas.then<TfrmAlterarFilial>([](auto &form) {
        form.edtFilial.setValue(2);
        form.BtCancelar.click();
    });
    window.AlteraFilial();
    EXPECT_EQ(branch(), 1);
    telas.then<TfrmAlterarFilial>([](auto &form) {
        form.edtFilial.setValue(2);
        form.BtGravar.click();
    });
    window.AlteraFilial();
    EXPECT_EQ(branch(), 2);
    EXPECT_EQ(window.lblFilial.text(), "SUL");
    EXPECT_EQ(window.lblMatriz.text(), "SUL LTDA");

    const ItemMenu settings = LeMenu("X -> :parametros TfrmEnviarMensagem").front(); // any window will do
    disse.answer(Message::Answer::No);
    window.AbreParametros(settings);
    EXPECT_EQ(
        disse.last(),
        "Você está logado na filial SUL.\r\nO sistema irá alterar para a filial correta.\r\n\r\nDeseja continuar?");
    EXPECT_EQ(branch(), 2);
    EXPECT_FALSE(telas.opened().contains("TfrmEnviarMensagem"));
    disse.answer(Message::Answer::Yes);
    window.AbreParametros(settings);
    EXPECT_EQ(branch(), 1);
    EXPECT_TRUE(telas.opened().contains("TfrmEnviarMensagem"));

    banco.execute("update USUARIO set COD_FILIAL = 2"); // who begins in that one isn't left in another
    dados.qrUsuario.reopen();
    dados.qrFilial.locate("COD_FILIAL", 2);
    window.AbreParametros(settings);
    EXPECT_EQ(branch(), 2);
}

TEST_F(Principal, WhoLogsInBeginsInHisOwnBranch)
{
    TfrmPrincipal window;
    const auto branchOf = [&](int user) {
        banco.execute("update USUARIO set COD_FILIAL = :filial where LOGIN = 'MARIA'", {{"filial", user}});
        disse.answer(Message::Answer::Ok);
        telas.then<TfrmSenha>(entra);
        window.TrocaUsuario();
        return dados.qrFilial.integer("COD_FILIAL");
    };
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, STATUS) "
                  "values (3, '3', 'NORTE', 'NORTE LTDA', 'F')");
    dados.qrFilial.locate("COD_FILIAL", 2); // the last user's
    EXPECT_EQ(branchOf(1), 1);
    EXPECT_EQ(branchOf(2), 2);
    EXPECT_FALSE(NaOutraFilial()) << "nothing asks him whether he means it";
    dados.qrFilial.locate("COD_FILIAL", 1);
    EXPECT_TRUE(NaOutraFilial());
    EXPECT_EQ(branchOf(3), 1) << "a closed one leaves that of the settings";
    EXPECT_FALSE(NaOutraFilial());
    banco.execute("update FILIAL set STATUS = 'T' where COD_FILIAL = 3"); // at another station
    EXPECT_EQ(branchOf(3), 3);
    window.AlteraFilial();
    EXPECT_EQ(disse.last(), "Você não tem acesso a \"Alterar Filial\" em \"Alterar Filial\".");
}

TEST_F(Principal, ThereIsAlwaysAWorkingBranch)
{
    {
        TfrmAlterarFilial form;
        form.show();
        form.edtFilial.clear();
        form.BtGravar.click();
        EXPECT_EQ(disse.last(), "Informe a filial de trabalho");
        form.close();
    }
    EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 1);
    banco.execute("update FILIAL set STATUS = 'F' where COD_FILIAL = 1"); // by a colleague
    dados.transacao.start();
    dados.transacao.commit(); // from now on lists are read again when they are used
    TfrmAlterarFilial().BtCancelar.click();
    EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 1);
}

TEST_F(Principal, ABranchThatWasAddedMeanwhileCanBeChosen)
{
    banco.execute("insert into FILIAL (COD_FILIAL, APELIDO, STATUS, CNPJ, RAZAO_SOCIAL) "
                  "values (77, 'NOVA', 'T', '11222333000181', 'NOVA')");
    TfrmAlterarFilial form;
    form.edtFilial.setValue(77);
    form.BtGravar.click();
    EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 77);
}

TEST_F(Principal, ABranchThatWasClosedMeanwhileLeadsToNoOther)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (3, '3', 'OESTE', 'T')");
    dados.qrFilial.locate("COD_FILIAL", 2);
    TfrmAlterarFilial form;
    form.edtFilial.setValue(3);
    banco.execute("update FILIAL set STATUS = 'F' where COD_FILIAL > 1");
    form.BtGravar.click();
    EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 2);
    EXPECT_TRUE(TfrmAlterarFilial().edtFilial.isEmpty());
}

TEST_F(Principal, OffersWhatTheUserMayOpenAndNothingElse)
{
    dados.UserControl1->GravaDireitos(
        201, {{"Cadastro", "Cadastro.Usuarios", "Cadastro.Usuarios.Cadastro", "Comercial"}, {}});
    TfrmPrincipal window;
    telas.then<TfrmSenha>(entra);
    ASSERT_TRUE(window.StartLogin());
    const struct
    {
        const char *entry;
        bool usable;
    } cases[] = {{"Cadastro.Usuarios.Cadastro", true},
                 {"Cadastro.Usuarios.PerfilDeAcesso", false}, // no right
                 {"Comercial", false},                        // nothing in it that he may open
                 {"Cadastro", true}};
    for (const auto &c : cases) EXPECT_EQ(window.findChild<QAction *>(c.entry)->isEnabled(), c.usable) << c.entry;
    EXPECT_FALSE(window.findChild<QWidget *>("btnCliente")->isEnabled());
}

TEST_F(Principal, TheKeyboardReachesTheRibbon)
{
    TfrmPrincipal window;
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    for (int stop = 0; stop < 20 && window.focusWidget()->objectName() != u"btnSuporteRemoto"; ++stop)
        QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
    QTest::keyClick(window.focusWidget(), Qt::Key_Return);
    EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr("portal"));
}

// ---- Backup -------------------------------------------------------------------------------------------------------

TEST_F(Principal, ABackupIsNotedOnlyWhenItsCopyStands)
{
    const Clock::Fixed clock(QDateTime({2026, 3, 5}, {9, 8, 7}));
    const auto noted = [&] { return banco.value("select DATA_ULTIMO_BKP from CONFIGURACAO").toDate(); };
    const auto finish = [](TfrmRealizandoBackup &form) {
        for (int i = 0; i < 2000 && !form.Realizado_Com_Sucesso; ++i) QTest::qWait(5);
    };
    telas.then<TfrmRealizandoBackup>(finish);
    EXPECT_FALSE(CopiaDeSeguranca(banco.folder() + "ausente/copia.fbk"));
    EXPECT_TRUE(disse.last().contains("ausente/copia 05-03-2026 às 09_08_07.fbk")) << disse.last().toStdString();
    EXPECT_FALSE(noted().isValid());

    telas.then<TfrmRealizandoBackup>(finish);
    EXPECT_TRUE(CopiaDeSeguranca(banco.folder() + "copia.fbk"));
    EXPECT_GT(QFileInfo(banco.folder() + "copia 05-03-2026 às 09_08_07.fbk").size(), 100'000);
    EXPECT_EQ(noted(), QDate(2026, 3, 5));
    EXPECT_EQ(banco.value("select CAMINHO_BACKUP from CONFIGURACAO").toString(), banco.folder() + "copia.fbk");
}

// ---- Maintenance and messages -------------------------------------------------------------------------------------

TEST_F(Principal, MaintenanceThatBeganWhileTheServerWasAwayIsHeardOfAfterwards)
{
    TfrmPrincipal window;
    window.show();
    dados.IB_Frelvano.close();
    muda("EM_MANUTENCAO = 'T'");
    dados.IB_Frelvano.open();
    QCoreApplication::processEvents();
    EXPECT_EQ(telas.opened(), QStringList("TfrmManutencao"));
}

TEST_F(Principal, MaintenanceEndsTheProgramAfterAMinuteAndRollsBackWhatIsOpen)
{
    Clock::Fixed clock(QDateTime({2026, 3, 5}, {23, 59, 30}));
    TfrmPrincipal window;
    window.show();
    muda("EM_MANUTENCAO = 'T'");
    window.AlertaEventosEventAlert("RECADOS");
    EXPECT_TRUE(telas.opened().isEmpty());
    window.AlertaEventosEventAlert("EM MANUTENCAO");
    EXPECT_EQ(telas.opened(), QStringList("TfrmManutencao"));
    EXPECT_EQ(window.TempoFecharSistema, QDateTime({2026, 3, 6}, {0, 0, 30}));
    window.AlertaEventosEventAlert("EM MANUTENCAO"); // once a run
    EXPECT_EQ(telas.opened().size(), 1);

    dados.transacao.start();
    dados.IB_Frelvano.execute("update FILIAL set APELIDO = 'X'");
    clock.moveTo(QDateTime({2026, 3, 6}, {0, 0, 20}));
    window.ContaTempoParaFechar();
    EXPECT_EQ(window.lblMensagem.text(), "O sistema será fechado em 00:00:10... Salve seu trabalho");
    EXPECT_TRUE(dados.transacao.inTransaction());
    clock.moveTo(QDateTime({2026, 3, 6}, {0, 0, 30}));
    {
        const TelaEspera answer; // it is still to be stored
        window.ContaTempoParaFechar();
        EXPECT_TRUE(dados.transacao.inTransaction());
    }
    window.ContaTempoParaFechar();
    EXPECT_FALSE(dados.IB_Frelvano.isOpen());
    EXPECT_EQ(banco.value("select count(*) from FILIAL where APELIDO = 'X'").toInt(), 0);
}

TEST_F(Principal, WhoIsAtWorkWhenTheProgramEndsWritesNoHalfOfIt)
{
    TfrmPrincipal window;
    TransactionGuard whole(dados.IB_Frelvano);
    dados.IB_Frelvano.execute("update FILIAL set APELIDO = 'X' where COD_FILIAL = 1");
    window.Sair(); // the countdown goes on while a long run lets the windows repaint
    EXPECT_THROW(dados.IB_Frelvano.execute("update FILIAL set APELIDO = 'X' where COD_FILIAL = 2"), DatabaseError);
    EXPECT_EQ(valor("select count(*) from FILIAL where APELIDO = 'X'"), "0");
}

TEST_F(Principal, AMessageReachesEveryStation)
{
    const auto send = [](const QString &text) {
        TfrmEnviarMensagem form;
        form.mmoMensagem.setText(text);
        form.BtGravar.click();
    };
    TfrmPrincipal window;
    window.show();
    window.AlertaEventos.listen({"MENSAGEM NA REDE"});
    {
        TfrmEnviarMensagem slow; // whose message comes after a colleague's
        send("Bom dia\na todos");
        slow.mmoMensagem.setText("Café pronto");
        slow.BtGravar.click();
        EXPECT_EQ(banco.value("select MENSAGEM from MENSAGEM_NA_REDE").toString(), "Café pronto");
        TfrmEnviarMensagem next;
        next.show();
        QTest::keyClicks(&next.mmoMensagem, "Bolo");
        EXPECT_EQ(next.mmoMensagem.text(), "Bolo");
    }
    const auto received = [] {
        for (QWidget *shown : QApplication::topLevelWidgets())
            if (auto *form = dynamic_cast<TfrmMensagemNaRede *>(shown); form && form->isVisible()) return form;
        return static_cast<TfrmMensagemNaRede *>(nullptr);
    };
    for (int i = 0; i < 50 && !received(); ++i) { // the first ones may come before the database listens
        send("Reunião às 15h");
        QTest::qWait(20);
    }
    ASSERT_TRUE(received()) << "and nobody's work waits for it";
    EXPECT_EQ(received()->windowHandle()->transientParent(), window.windowHandle()) << "else it may lie behind it";
    EXPECT_TRUE(received()->lblRemetente.text().startsWith("MARIA"));
    EXPECT_EQ(received()->mmoMensagem.text(), "Reunião às 15h");
    while (auto *form = received()) form->BtCancelar.click();
}
