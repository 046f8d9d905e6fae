#include "programa.h"

#include "app/inicio/Senha.h"
#include "app/inicio/TrocaSenha.h"
#include "app/principal/Menu.h"
#include "app/usuarios/CadUsuario.h"
#include "app/usuarios/Captcha.h"
#include "app/usuarios/Direitos.h"
#include "app/usuarios/DireitosExtras.h"
#include "app/usuarios/SenhaMestre.h"
#include "base/secret.h"

#include <QTest>
#include <QTreeWidget>
#include <QTreeWidgetItemIterator>

// MARIA (201, password ABC) is privileged; JOAO (301, password XYZ) is not.
class Usuarios : public Programa
{
protected:
    TUserControl &controle = *dados.UserControl1;
    ModalScript telas;

    Usuarios()
    {
        banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, SENHA, COD_FILIAL, UCPRIVILEGED, "
                      "UCINATIVE, EMAIL) values (301, 'U', 'JOAO', 'JOAO', :senha, 1, 0, 0, 'joao@x')",
                      {{"senha", Secret::hash("XYZ", 4)}});
        dados.qrUsuario.reopen();
        dados.qrUsuario.locate("LOGIN", "MARIA");
    }
    static void entra(TfrmSenha &login, const QString &user, const QString &password)
    {
        login.edtUsuario.setText(user);
        login.edtSenha.setText(password);
        login.btnLogar.click();
    }
};

// ---- Login --------------------------------------------------------------------------------------------------------

TEST_F(Usuarios, LogInWithNameAndPasswordAsTheyTypeThem)
{
    TfrmSenha login;
    entra(login, "joao", "errada");
    EXPECT_EQ(disse.last(), "Usuário ou senha inválidos");
    EXPECT_TRUE(login.edtSenha.isEmpty()) << "Enter would send it again";
    entra(login, "joão", "Xyz"); // with or without accents: nobody else may be called so
    EXPECT_EQ(login.result(), QDialog::Accepted);
    EXPECT_EQ(controle.CurrentUser().UserID, 301);
    EXPECT_EQ(dados.qrUsuario.string("NOME"), "JOAO");
    EXPECT_EQ(auditoria(), QStringList("LOGON  301 LOGOU NO SISTEMA"));
}

TEST_F(Usuarios, WithOneNameAndPasswordInTwoBranchesAreEachAtHome)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'SUL', 'T')");
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, SENHA, COD_FILIAL) "
                  "select 20000102, 'U', 'JOAO DO SUL', LOGIN, SENHA, 2 from USUARIO where COD_USUARIO = 301");
    for (const auto &[filial, quem] : {std::pair{1, 301}, {2, 20000102}}) {
        banco.execute("update CONFIGURACAO set COD_FILIAL = :filial", {{"filial", filial}});
        EXPECT_EQ(controle.VerificaLogin("JOAO", "XYZ"), TUserControl::Ok);
        EXPECT_EQ(controle.CurrentUser().UserID, quem);
    }
    banco.execute("update USUARIO set UCINATIVE = 1 where COD_USUARIO = 20000102");
    EXPECT_EQ(controle.VerificaLogin("JOAO", "XYZ"), TUserControl::Ok);
}

TEST_F(Usuarios, WhoWasRegisteredWhileTheLoginStoodOpenWorksInHisOwnName)
{
    TfrmSenha login;
    banco.execute("update USUARIO set COD_USUARIO = 999 where LOGIN = 'JOAO'");
    entra(login, "joao", "xyz");
    EXPECT_EQ(dados.qrUsuario.string("NOME"), "JOAO");
    EXPECT_EQ(auditoria(), QStringList("LOGON  999 LOGOU NO SISTEMA"));
}

TEST_F(Usuarios, WhoWasMovedWhileTheLoginStoodOpenBeginsInHisNewBranch)
{
    TfrmSenha login;
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'SUL', 'T')");
    banco.execute("update USUARIO set COD_FILIAL = 2 where LOGIN = 'JOAO'");
    entra(login, "joao", "xyz");
    EXPECT_EQ(dados.qrFilial.integer("COD_FILIAL"), 2);
}

TEST_F(Usuarios, ThreeFailuresOrLeavingEndTheProgram)
{
    banco.execute("update USUARIO set UCINATIVE = 1 where LOGIN = 'JOAO'");
    TfrmSenha login;
    login.show();
    login.close(); // only "Sair" does
    EXPECT_TRUE(login.isVisible());
    for (int i = 0; i < 3; ++i) entra(login, "joao", "xyz");
    EXPECT_TRUE(disse.last().startsWith("Número de tentativas esgotado.\r\n"));
    EXPECT_FALSE(login.isVisible());
    EXPECT_EQ(login.result(), QDialog::Rejected);
    EXPECT_EQ(controle.CurrentUser().UserID, 0);
}

TEST_F(Usuarios, ASecondEnterAfterTheMaintenanceNoticeLogsNobodyIn)
{
    TfrmSenha login;
    banco.execute("update CONFIGURACAO set EM_MANUTENCAO = 'T'");
    login.AlertaEventosEventAlert("EM MANUTENCAO");
    EXPECT_EQ(telas.opened(), QStringList("TfrmManutencao"));
    entra(login, "joao", "xyz");
    EXPECT_EQ(controle.CurrentUser().UserID, 0);
}

TEST_F(Usuarios, ANewInstallationMakesItsFirstUser)
{
    banco.execute("delete from USUARIO");
    TfrmSenha login;
    login.edtNome.setText("ana");
    login.edtConfirmacao.setText("outra");
    entra(login, "ana", "segredo");
    EXPECT_EQ(banco.value("select count(*) from USUARIO").toInt(), 0);
    login.edtConfirmacao.setText("segredo");
    login.btnLogar.click();
    EXPECT_EQ(login.result(), QDialog::Accepted);
    EXPECT_EQ(controle.CurrentUser().UserID, 201); // branch 1
    EXPECT_TRUE(controle.CurrentUser().Privileged);
    EXPECT_TRUE(controle.PodeMenu("Cadastro.Usuarios.Cadastro")
                && controle.PodeComponente("frmCadUsuario", "btnAcesso"));
    EXPECT_THROW(controle.CriaAdministrador("X", "X", "X", 1), std::runtime_error); // only the first
}

TEST_F(Usuarios, ChangeTheirPasswordOnlyWithTheOldOne)
{
    controle.VerificaLogin("JOAO", "XYZ");
    const struct
    {
        const char *old, *first, *second, *message;
    } cases[] = {{"abc", "n", "n", "Senha atual inválida"}, // MARIA's
                 {"xyz", "", "", "A senha é obrigatória"},
                 {"xyz", "n", "m", "Confirmação de senha inválida"},
                 {"xyz", "n", "n", "Sua senha foi alterada com sucesso"}};
    for (const auto &c : cases) {
        TfrmTrocaSenha form;
        form.edtSenhaAtual.setText(c.old);
        form.edtNovaSenha.setText(c.first);
        form.edtConfirmacao.setText(c.second);
        form.BtGravar.click();
        EXPECT_EQ(disse.last(), c.message);
    }
    banco.execute("update USUARIO set LOGIN = 'JP' where LOGIN = 'JOAO'");
    EXPECT_TRUE(controle.SenhaConfere("n"));
}

// ---- Rights -------------------------------------------------------------------------------------------------------

TEST_F(Usuarios, HaveTheirOwnRightsAndThoseOfTheirProfile)
{
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME) values (302, 'P', 'FATURAMENTO')");
    banco.execute("update USUARIO set UCPROFILE = 302 where LOGIN = 'JOAO'");
    controle.GravaDireitos(301, {{"Cadastro", "Cadastro.Setores"}, {"frmCadPerfilUsuario.BtEditar"}});
    controle.GravaDireitos(302, {{"Faturamento"}, {"frmCadColeta.BtInserir"}});
    controle.VerificaLogin("JOAO", "XYZ");
    EXPECT_TRUE(controle.PodeMenu("Cadastro.Setores") && controle.PodeMenu("Faturamento"));
    EXPECT_FALSE(controle.PodeMenu("Cadastro.Filiais"));
    EXPECT_TRUE(controle.PodeComponente("frmCadColetaNova", "BtInserir")); // took the place of frmCadColeta

    const auto form = abre("TfrmCadPerfilUsuario");
    EXPECT_TRUE(form->BtEditar.isEnabled());
    form->BtInserir.setEnabled(true); // as the window's own code might
    EXPECT_FALSE(form->BtInserir.isEnabled());
    EXPECT_EQ(form->BtInserir.toolTip(), "Você não tem acesso a \"Novo\" em \"Cadastro de Perfil de Usuários\".");
    form->BtInserir.click();
    EXPECT_FALSE(form->Editando());
}

TEST_F(Usuarios, DontGetThroughAnotherWindowToWhatTheirMenuLacks)
{
    controle.VerificaLogin("JOAO", "XYZ");
    EXPECT_FALSE(PodeAbrir("TfrmCadContasPagar"));
    EXPECT_EQ(disse.last(), "Você não tem acesso a \"Contas a Pagar\" no menu.");
    controle.GravaDireitos(301, {{"Financeiro.ContasAPagar"}, {}});
    controle.VerificaLogin("JOAO", "XYZ");
    EXPECT_TRUE(PodeAbrir("TfrmCadContasPagar"));
}

TEST_F(Usuarios, TheEditorGrantsAndTakesAway)
{
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME) values (302, 'P', 'FATURAMENTO')");
    controle.GravaDireitos(301, {{"Comercial", "Comercial.MinhaArea", "Ferramentas"}, {}});
    controle.GravaDireitos(302, {{"Financeiro"}, {"frmCadBanco.BtExcluir"}});
    TfrmDireitos editor(301, "JOAO", 302);
    controle.GravaDireitos(301, {{"Comercial", "Comercial.MinhaArea", "Faturamento"}, {}}); // a colleague, meanwhile
    const auto item = [](QTreeWidget *tree, const char *name) {
        QTreeWidgetItemIterator found(tree);
        while (*found && (*found)->data(0, Qt::UserRole) != name) ++found;
        return *found;
    };
    EXPECT_EQ(item(editor.arvMenu, "Financeiro")->checkState(0), Qt::Checked);      // by his profile
    for (const char *idle : {"Transporte.RecebeMercadoria", "Faturamento.Remessa"}) // what nobody can open
        EXPECT_TRUE(item(editor.arvMenu, idle)->isHidden()) << idle;
    EXPECT_FALSE(item(editor.arvMenu, "Cadastro.Usuarios")->isHidden());
    item(editor.arvMenu, "Comercial")->setCheckState(0, Qt::Unchecked);
    item(editor.arvMenu, "Cadastro.Setores")->setCheckState(0, Qt::Checked);
    item(editor.arvTelas, "frmAlterarFilial.edtFilial")->setCheckState(0, Qt::Checked);
    QTreeWidgetItem *byProfile = item(editor.arvTelas, "frmCadBanco.BtExcluir");
    byProfile->parent()->setCheckState(0, Qt::Unchecked); // takes what is his own
    EXPECT_EQ(byProfile->checkState(0), Qt::Checked) << "he can still delete";
    editor.BtGravar.click();
    const TUserControl::Direitos rights = controle.DireitosDe(301);
    // The way there comes along, and what the colleague gave and took stays so.
    EXPECT_EQ(rights.menu, (QSet<QString>{"Cadastro", "Cadastro.Setores", "Faturamento"}));
    EXPECT_EQ(rights.componentes, (QSet<QString>{"frmAlterarFilial.edtFilial"}));

    TfrmDireitos another(301, "JOAO", 302); // the way to it is his by the profile, which he may leave
    item(another.arvMenu, "Financeiro.RPA")->setCheckState(0, Qt::Checked);
    another.BtGravar.click();
    EXPECT_EQ(controle.DireitosDe(301).menu - rights.menu, (QSet<QString>{"Financeiro", "Financeiro.RPA"}));

    TfrmDireitos third(301, "JOAO", 0);
    EXPECT_TRUE(item(third.arvMenu, "Cadastro")->isExpanded()) << "its tick doesn't stand for all of it";
    EXPECT_FALSE(item(third.arvMenu, "Ferramentas")->isExpanded());
}

TEST(Direitos, NameEachComponentOnce)
{
    QSet<QString> names;
    for (const GrupoDeDireitos &group : DireitosExtras())
        for (const auto &component : group.componentes) {
            const QString name = QString(group.tela) + '.' + component.nome;
            EXPECT_FALSE(names.contains(name)) << name.toStdString();
            names << name;
        }
}

// ---- The register of users ----------------------------------------------------------------------------------------

TEST(CodigoDeUsuario, EndsInTheBranch)
{
    const struct
    {
        int next, branch, code;
    } cases[] = {{1206, 7, 1307}, {1206, 9, 1309}, {1206, 12, 1312}, {1, 3, 203}};
    for (const auto &c : cases) EXPECT_EQ(CodigoDeUsuario(c.next, c.branch), c.code);
}

TEST_F(Usuarios, AreRegisteredWithAPasswordThatNobodyReads)
{
    controle.GravaDireitos(201, TUserControl::Direitos::todos());
    controle.VerificaLogin("MARIA", "ABC");
    TfrmCadUsuario form;
    const auto refuses = [&](const char *message) {
        form.BtGravar.click();
        EXPECT_TRUE(disse.last().startsWith(message)) << disse.last().toStdString();
        EXPECT_TRUE(form.Editando());
    };
    form.BtInserir.click();
    EXPECT_EQ(form.TbPrincipal.integer("COD_USUARIO"), 401);
    refuses("Informe o nome do usuário");
    form.edtNome.setValue("ana");
    refuses("Informe a filial de trabalho");
    form.edtFilial.setValue(1);
    form.edtLogin.setValue("ana");
    refuses("A senha é obrigatória");
    form.edtSenha.setText("um");
    form.edtConfirmacao.setText("dois");
    refuses("Confirmação de senha inválida.");
    EXPECT_TRUE(form.edtSenha.isEmpty());
    form.edtSenha.setText("um");
    form.edtConfirmacao.setText("um");
    form.edtEmail.setValue("ana");
    refuses("O e-mail cadastrado não é válido");
    form.edtEmail.setValue("ana@x");
    form.edtLogin.setValue("joao");
    refuses("Este login já é de outro usuário");
    form.edtLogin.setValue("ana");
    form.BtGravar.click();
    ASSERT_FALSE(form.Editando()) << disse.last().toStdString();
    const QString stored = banco.value("select SENHA from USUARIO where COD_USUARIO = 401").toString();
    EXPECT_TRUE(Secret::verify("UM", stored));

    form.btnEditar2.click(); // the password is left alone
    form.edtNome.setValue("ANA SOUZA");
    form.cbxStatus.setValue(1);
    form.BtGravar.click();
    EXPECT_EQ(banco.value("select SENHA from USUARIO where COD_USUARIO = 401").toString(), stored);
    EXPECT_EQ(controle.VerificaLogin("ANA", "UM"), TUserControl::Inactive);
    EXPECT_TRUE(auditoria().last().startsWith("UPDATE USUARIO 401 ALTEROU O USUÁRIO ANA LOGIN ANA CÓDIGO 401"))
        << auditoria().last().toStdString();
}

TEST_F(Usuarios, OnlyThePrivilegedGrantThePrivilege)
{
    controle.GravaDireitos(301, TUserControl::Direitos::todos());
    controle.VerificaLogin("JOAO", "XYZ");
    TfrmCadUsuario form;
    form.TbPrincipal.locate("LOGIN", "MARIA");
    form.BtEditarClick();
    EXPECT_TRUE(form.cbxPrivilegiado.isHidden());
    form.btnEditar2.click();
    EXPECT_FALSE(form.Editando()) << "he could set her password";
    disse.answer(Message::Answer::Yes);
    EXPECT_FALSE(form.BtExcluirClick());
}

TEST_F(Usuarios, OnlyWhoGivesRightsGivesAProfile)
{
    TUserControl::Direitos rights = TUserControl::Direitos::todos();
    controle.GravaDireitos(201, rights);
    banco.execute("update USUARIO set UCPRIVILEGED = 0");
    for (const bool may : {true, false}) {
        controle.GravaDireitos(301, rights);
        controle.VerificaLogin("JOAO", "XYZ");
        TfrmCadUsuario form;
        form.TbPrincipal.locate("LOGIN", "JOAO");
        form.BtEditarClick();
        form.btnEditar2.click();
        ASSERT_TRUE(form.Editando());
        EXPECT_EQ(form.edtPerfil.isWritable(), may);
        form.BtCancelar.click();
        form.TbPrincipal.locate("LOGIN", "MARIA");
        form.btnEditar2.click();
        EXPECT_EQ(form.Editando(), may) << "else he gives himself rights in her name";
        rights.componentes.removeIf(
            [](const QString &name) { return name.endsWith("btnAcesso", Qt::CaseInsensitive); });
    }
}

TEST_F(Usuarios, DontGoOnAsSomebodyElseWhenAColleagueDeletesThem)
{
    banco.execute("insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, STATUS) values (2, '2', 'SUL', 'T')");
    dados.qrFilial.reopen();
    dados.qrFilial.locate("COD_FILIAL", 2);
    dados.qrUsuario.locate("LOGIN", "JOAO");
    banco.execute("delete from USUARIO where LOGIN = 'JOAO'");
    banco.execute("update FILIAL set STATUS = 'F' where COD_FILIAL = 2"); // and their branch
    {
        const TfrmCadUsuario form;
    }
    RelerTabela(dados.qrFilial, "COD_FILIAL"); // as its window does when it closes
    EXPECT_EQ(dados.qrUsuario.string("NOME"), "JOAO");
    EXPECT_EQ(dados.qrFilial.string("APELIDO"), "SUL");
}

TEST_F(Usuarios, TheirWindowClosesWithoutTheServer)
{
    const Connection::Address address = dados.IB_Frelvano.address();
    {
        const TfrmCadUsuario form;
        dados.IB_Frelvano.close();
        dados.IB_Frelvano.setAddress({.database = "/nada.fdb"});
    }
    dados.IB_Frelvano.setAddress(address);
}

TEST_F(Usuarios, CannotLockThemselvesOut)
{
    controle.GravaDireitos(201, TUserControl::Direitos::todos());
    controle.VerificaLogin("MARIA", "ABC");
    TfrmCadUsuario form;
    form.TbPrincipal.locate("LOGIN", "MARIA");
    form.BtExcluir.click();
    form.btnEditar2.click();
    form.cbxStatus.setValue(1);
    form.BtGravar.click();
    form.cbxStatus.setValue(0);
    form.cbxPrivilegiado.setChecked(false);
    form.BtGravar.click();
    EXPECT_EQ(disse.texts(), (QStringList{"Você não pode excluir o seu próprio usuário",
                                          "Você não pode inativar o seu próprio usuário",
                                          "É preciso haver pelo menos um usuário privilegiado"}));

    form.cbxPrivilegiado.setChecked(true);
    for (Edit *edit : {&form.edtSenha, &form.edtConfirmacao}) QTest::keyClicks(edit, "nova"); // behind the dots
    form.BtGravar.click();
    EXPECT_EQ(controle.VerificaLogin("MARIA", "NOVA"), TUserControl::Ok);
}

TEST_F(Usuarios, WhoSetsAPasswordThatAColleagueHasJustSetDoesNotReadHis)
{
    controle.GravaDireitos(201, TUserControl::Direitos::todos());
    controle.VerificaLogin("MARIA", "ABC");
    TfrmCadUsuario form;
    form.TbPrincipal.locate("LOGIN", "JOAO");
    form.btnEditar2.click();
    for (Edit *edit : {&form.edtSenha, &form.edtConfirmacao}) edit->setText("NOVA");
    banco.execute("update USUARIO set SENHA = :senha where LOGIN = 'JOAO'", {{"senha", Secret::hash("DELE", 4)}});
    form.BtGravar.click();
    EXPECT_THAT(disse.last(), Contem("Senha: ********"));
}

// Whoever gives rights can't lose that by his own hand: so somebody always can.
TEST_F(Usuarios, NobodyTakesTheRightToGiveRightsFromHimself)
{
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME) values (302, 'P', 'GERENCIA')");
    banco.execute("update USUARIO set UCPROFILE = 302 where LOGIN = 'MARIA'");
    for (const int code : {201, 302}) controle.GravaDireitos(code, TUserControl::Direitos::todos());
    const auto untickAll = [&](qint64 code) {
        TfrmDireitos editor(code, {});
        for (QTreeWidgetItemIterator item(editor.arvTelas); *item; ++item) (*item)->setCheckState(0, Qt::Unchecked);
        editor.BtGravar.click();
        return editor.result() == QDialog::Accepted;
    };
    controle.VerificaLogin("MARIA", "ABC");
    for (const int own : {201, 302}) EXPECT_FALSE(untickAll(own));
    controle.GravaDireitos(301, TUserControl::Direitos::todos());
    EXPECT_TRUE(untickAll(301));

    TfrmCadUsuario form;
    form.TbPrincipal.locate("LOGIN", "MARIA");
    form.btnEditar2.click();
    form.TbPrincipal.set("UCPROFILE", 0);
    form.BtGravar.click();
    EXPECT_TRUE(form.Editando());
}

TEST_F(Usuarios, AProfileInUseStays)
{
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME) values (900, 'P', 'ESTAGIO')");
    banco.execute("update USUARIO set UCPROFILE = 900 where LOGIN = 'JOAO'");
    const auto form = abre("TfrmCadPerfilUsuario");
    form->TbPrincipal.locate("COD_USUARIO", 900);
    EXPECT_FALSE(form->BtExcluirClick());
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir este registro"));
}

TEST_F(Usuarios, AnAddressComesByItsPostalCode)
{
    dados.IB_Cep.execute("delete from LOGRADOURO");
    const DataRow city =
        dados.IB_Cep.row("select first 1 LOC_NU, LOC_NO, UFE_SG from LOG_LOCALIDADE where UFE_SG = 'MG'");
    dados.IB_Cep.execute("insert into LOGRADOURO (COD_LOGRADOURO, LOC_NU, CEP, TIPO, RUA, BAIRRO) "
                         "values (1, :cidade, '30110001', 'Rua', 'Direita', 'Centro')",
                         {{"cidade", city["LOC_NU"]}});
    TfrmCadUsuario form;
    form.BtInserir.click();
    form.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    form.edtCep.setFocus();
    QTest::keyClicks(&form.edtCep, "30110001");
    form.edtNumero.setFocus();
    QCoreApplication::processEvents();
    EXPECT_EQ(form.TbPrincipal.string("LOGRADOURO"), "RUA DIREITA");
    EXPECT_EQ(form.edtUF.text(), "MG");
    form.BtCancelar.click();
}

// ---- Approval and typed confirmation --------------------------------------------------------------------------------

TEST_F(Usuarios, OnlyAnActivePrivilegedUserApproves)
{
    controle.VerificaLogin("JOAO", "XYZ");
    const auto approves = [](const char *login, const char *password) {
        TfrmSenhaMestre form;
        form.edtLogin.setText(login);
        form.edtSenha.setText(password);
        form.BtGravar.click();
        return form.result() == QDialog::Accepted;
    };
    EXPECT_FALSE(approves("joao", "xyz"));                     // his own is not enough
    EXPECT_THAT(disse.last(), Contem("Usuário privilegiado")); // the manager is asked first, and may be none
    EXPECT_TRUE(approves("maria", "abc"));
    EXPECT_EQ(controle.CurrentUser().UserID, 301); // and he stays at work
    banco.execute("update USUARIO set UCINATIVE = 1 where LOGIN = 'MARIA'");
    EXPECT_FALSE(approves("maria", "abc"));
}

TEST_F(Usuarios, TypeAFreshCodeBeforeASensitiveStep)
{
    TfrmCaptcha form;
    const QString first = form.lblCaptcha.text();
    EXPECT_EQ(first.size(), 5);
    form.edtCapcha.setText("?");
    form.BtGravar.click();
    EXPECT_EQ(disse.last(), "Os caracteres não conferem");
    EXPECT_NE(form.lblCaptcha.text(), first);
    EXPECT_TRUE(form.edtCapcha.isEmpty());
    QTest::keyClicks(&form.edtCapcha, form.lblCaptcha.text().toLower());
    form.BtGravar.click();
    EXPECT_EQ(form.result(), QDialog::Accepted);
}
