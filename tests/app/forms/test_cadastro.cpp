#include "registro.h"

#include "data/again.h"

#include <QHeaderView>
#include <QTest>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Cadastro, ShowsWhatEachModeAllows)
{
    const auto buttons = [&] {
        QStringList seen;
        for (const Button *button : {&form->btnVoltar, &form->btnEditar2, &form->BtExcluir, &form->BtAnterior,
                                     &form->BtProximo, &form->BtGravar, &form->BtCancelar, &form->btnAjuda})
            if (!button->isHidden()) seen << button->objectName();
        return seen.join(u' ');
    };
    EXPECT_TRUE(form->Paginas.isActive(form->Acesso));
    form->BtEditar.click();
    EXPECT_TRUE(form->Paginas.isActive(form->Manutencao));
    EXPECT_EQ(buttons(), "btnVoltar btnEditar2 BtExcluir BtAnterior BtProximo");
    EXPECT_TRUE(form->edtDescricao.isReadOnly());
    EXPECT_EQ(form->lblAcao.text(), "Consultando");
    form->btnEditar2.click();
    EXPECT_EQ(buttons(), "BtGravar BtCancelar btnAjuda");
    EXPECT_FALSE(form->edtDescricao.isReadOnly());
    EXPECT_EQ(form->lblAcao.text(), "Alterando");
    form->BtCancelar.click();
    EXPECT_EQ(buttons(), "btnVoltar btnEditar2 BtExcluir BtAnterior BtProximo");
    form->btnVoltar.click();
    EXPECT_TRUE(form->Paginas.isActive(form->Acesso));
    EXPECT_EQ(form->atualizacoes, 3);
}

TEST_F(Cadastro, DetailOfAnEmptyListSaysSo)
{
    banco.execute("delete from SETOR");
    form->TbPrincipal.reopen();
    form->BtEditar.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Não existem registros a serem visualizados."));
    EXPECT_TRUE(form->Paginas.isActive(form->Acesso));
}

TEST_F(Cadastro, SavesUnlessAFieldOrAnotherRowObjects)
{
    form->BtInserir.click();
    EXPECT_EQ(form->edtCodigo.text(), "4");
    EXPECT_FALSE(form->BtGravarClick());
    form->edtDescricao.setText("vendas");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_TRUE(form->Editando());
    EXPECT_THAT(disse.texts(), ElementsAre("Informe a descrição", "Item já cadastrado!"));
    form->edtDescricao.setText("compras");
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(banco.value("select DESCRICAO from SETOR where COD_SETOR = 4"), "COMPRAS");
    EXPECT_EQ(form->TbPrincipal.integer("COD_SETOR"), 4) << "callers read the new key";

    form->btnEditar2.click();
    EXPECT_TRUE(form->BtGravarClick()) << "the row that has this description is the row itself";
    EXPECT_EQ(disse.texts().size(), 2);
}

TEST_F(Cadastro, WhatIsTypedRightAfterEditReplacesANameOnlyWhenItIsOne)
{
    const struct
    {
        QString before;
        const char *typed;
        bool asked;
    } cases[] = {{"COMERCIAL", "2001", true}, {"COMERCIAL", "x", true}, {"COMERCIAL", "compras", false},
                 {"12345", "300", true}, {"12345", "112345", false}, {"12345", "12435", false}};
    form->TbPrincipal.locate("COD_SETOR", 1);
    form->BtEditar.click();
    for (const auto &[before, typed, asked] : cases) {
        disse.clear();
        banco.execute("update SETOR set DESCRICAO = :antes where COD_SETOR = 1", {{"antes", before}});
        form->btnEditar2.click();
        QTest::keyClicks(form->focusWidget(), typed);
        EXPECT_EQ(form->BtGravarClick(), !asked) << typed;
        EXPECT_EQ(disse.texts().size(), asked ? 1 : 0) << typed;
        EXPECT_EQ(form->edtDescricao.text(), asked ? before : QString(typed).toUpper());
        if (asked) form->BtCancelar.click();
    }
}

TEST_F(Cadastro, RaisesACodeThatAnotherUserTook)
{
    form->BtInserir.click();
    setor(4, "DE OUTRO");
    form->edtDescricao.setText("MEU");
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(banco.value("select DESCRICAO from SETOR where COD_SETOR = 5"), "MEU");

    form->Gera_Codigo = false;
    form->BtInserir.click();
    form->TbPrincipal.set("COD_SETOR", 5);
    form->edtDescricao.setText("OUTRO");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_EQ(disse.last(), "Código já cadastrado");
    EXPECT_EQ(form->CodigoDeErro_Tabela, DatabaseError::UniqueKey);
}

// Another column that has to be unique is no taken code: raising the code would never end.
TEST_F(Cadastro, TellsARefusalThatTheCodeDoesNotExplain)
{
    banco.execute("alter table SETOR add constraint UM_POR_FILIAL unique (COD_FILIAL)");
    banco.execute("update SETOR set COD_FILIAL = 1 where COD_SETOR = 1");
    form->BtInserir.click();
    form->edtDescricao.setText("NOVO");
    form->edtFilial.setText("1");
    EXPECT_FALSE(form->BtGravarClick());
    EXPECT_TRUE(disse.last().startsWith("Erro ao salvar o Cadastro\r\n")) << disse.last().toStdString();
    EXPECT_EQ(form->TbPrincipal.integer("COD_SETOR"), 4);
    EXPECT_TRUE(form->Editando());
}

TEST_F(Cadastro, DeletesOnlyWhatNobodyNeeds)
{
    banco.execute("update USUARIO set COD_SETOR = 1 where LOGIN = 'MARIA'");
    form->TbPrincipal.locate("COD_SETOR", 1);
    form->BtEditar.click();
    disse.answer(Message::Answer::Yes);
    EXPECT_FALSE(form->BtExcluirClick());
    EXPECT_EQ(disse.texts()[0], "Deseja realmente excluir esse registro?");
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir este registro !\r\n\r\nExistem dados"));
    EXPECT_THAT(auditoria(), IsEmpty());

    form->TbPrincipal.locate("COD_SETOR", 2);
    form->BtEditar.click();
    disse.answer(Message::Answer::No);
    EXPECT_FALSE(form->BtExcluirClick());
    form->BtEditar.click();
    disse.answer(Message::Answer::Yes);
    EXPECT_TRUE(form->BtExcluirClick());
    EXPECT_THAT(auditoria(), ElementsAre("DELETE SETOR 2 EXCLUIU O SETOR 2 ANSILVA"));
    EXPECT_EQ(banco.value("select list(COD_SETOR) from SETOR"), "1,3");
    EXPECT_TRUE(form->Paginas.isActive(form->Acesso));
}

TEST_F(Cadastro, ServesOneRecordForAnotherForm)
{
    form->OutraTela = true;
    form->BtInserirClick();
    ModalScript user;
    user.then<TfrmCadTeste>([](auto &form) {
        form.edtDescricao.setText("NOVO");
        form.BtGravar.click();
    });
    EXPECT_EQ(form->exec(), QDialog::Accepted);
    EXPECT_EQ(form->TbPrincipal.string("COD_SETOR"), "4");

    form->NaoFecha = true;
    form->BtInserirClick();
    user.then<TfrmCadTeste>([](auto &form) {
        form.edtDescricao.setText("OUTRO");
        form.BtGravar.click();
    });
    EXPECT_EQ(form->exec(), QDialog::Rejected) << "it stayed open";
}

TEST_F(Cadastro, DoesNotCloseOnUnsavedWork)
{
    form->BtEditar.click();
    form->btnEditar2.click();
    form->show();
    form->close();
    EXPECT_TRUE(form->isVisible());
    EXPECT_THAT(disse.texts(), ElementsAre("Escolha salvar ou cancelar antes de fechar a janela"));
    form->BtCancelar.click();

    form->qrDetalhe.setReadOnly(false);
    form->qrDetalhe.insert();
    form->qrDetalhe.set("COD_FRASE", 900);
    form->qrDetalhe.set("DESCRICAO", "X");
    disse.answer(Message::Answer::Yes);
    form->close();
    EXPECT_EQ(disse.last(), "Deseja salvar as alterações?");
    EXPECT_FALSE(form->isVisible());
    EXPECT_EQ(banco.value("select DESCRICAO from FRASES where COD_FRASE = 900"), "X");
}

TEST_F(Cadastro, SearchesTheOrderingColumnOnTheServer)
{
    EXPECT_EQ(form->Indice(), "DESCRICAO");
    EXPECT_THAT(listados(), ElementsAre("ANSILVA", "SILO", "VENDAS"));
    const struct
    {
        RadioButton &mode;
        const char *text;
        QStringList found;
    } cases[] = {{form->rdbPesquisaInicio, "SIL", {"SILO"}},
                 {form->rdbPesquisaQualquerParte, "SIL", {"ANSILVA", "SILO"}},
                 {form->rdbPalavra, "SIL", {}},
                 {form->rdbPalavra, "SILO", {"SILO"}},
                 {form->rdbPesquisaInicio, "O'NEIL%", {}},
                 {form->rdbPesquisaInicio, "silo\n", {"SILO"}}, // copied from a spreadsheet
                 {form->rdbPesquisaInicio, "", {"ANSILVA", "SILO", "VENDAS"}}};
    for (const auto &[mode, text, found] : cases) {
        mode.setChecked(true);
        form->edPesquisa.setText("-");
        form->edPesquisa.setText(text);
        EXPECT_EQ(listados(), found) << text;
    }
    form->edPesquisa.setText("SIL");
    form->rdbPesquisaQualquerParte.click();
    EXPECT_THAT(listados(), ElementsAre("ANSILVA", "SILO")) << "the text that was there before";
    emit form->grdPesquisa.horizontalHeader()->sectionClicked(0);
    EXPECT_EQ(listados().size(), 2) << "found by name, and now by number";
    form->edPesquisa.setText("SILO");
    EXPECT_THAT(listados(), ElementsAre());
    emit form->grdPesquisa.horizontalHeader()->sectionClicked(1);
    EXPECT_THAT(listados(), ElementsAre("SILO")) << "where nothing was found by number";
    form->edPesquisa.clear();
    form->cbxOrdenacao.click(); // off: as the server likes, and the filter still works
    form->edPesquisa.setText("VEN");
    EXPECT_THAT(listados(), ElementsAre("VENDAS"));
}

TEST_F(Cadastro, ArrowsGoThroughOrderingsAndRows)
{
    form->show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(form.get()));
    const auto press = [&](Qt::Key key, Qt::KeyboardModifiers shift = {}) {
        QTest::keyClick(&form->edPesquisa, key, shift);
    };
    press(Qt::Key_Left);
    EXPECT_EQ(form->Indice(), "COD_SETOR");
    press(Qt::Key_Right);
    press(Qt::Key_Right);
    EXPECT_EQ(form->Indice(), "DESCRICAO") << "stops one before the last";
    emit form->grdPesquisa.horizontalHeader()->sectionClicked(1);
    press(Qt::Key_Left);
    EXPECT_EQ(form->Indice(), "COD_SETOR") << "from a list that was turned round, too";
    press(Qt::Key_Right);
    press(Qt::Key_Down);
    press(Qt::Key_Down);
    press(Qt::Key_Down);
    EXPECT_EQ(form->TbPrincipal.string("DESCRICAO"), "VENDAS");
    press(Qt::Key_2, Qt::ControlModifier | Qt::KeypadModifier);
    EXPECT_TRUE(form->rdbPesquisaQualquerParte.isChecked());
    press(Qt::Key_Return);
    EXPECT_TRUE(form->Paginas.isActive(form->Manutencao));
    EXPECT_EQ(form->edtDescricao.text(), "VENDAS");
}

TEST_F(Cadastro, AClickThatFollowsAtOnceMeansWhatWasTyped)
{
    form->show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(form.get()));
    QTest::keyClicks(&form->edPesquisa, "VEN");
    QTest::mouseClick(&form->BtEditar, Qt::LeftButton);
    EXPECT_EQ(form->edtDescricao.text(), "VENDAS");
}

TEST_F(Cadastro, ANewRecordBegunRightAfterAGivenUpSearchIsANewOne)
{
    form->show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(form.get()));
    QTest::keyClicks(&form->edPesquisa, "X");
    QTest::keyClick(&form->edPesquisa, Qt::Key_Escape);
    QTest::keyClick(&form->edPesquisa, Qt::Key_F3);
    EXPECT_TRUE(form->Editando());
    EXPECT_EQ(form->edtCodigo.text(), "4");
}

TEST_F(Cadastro, ABarCodeReaderShowsOneRecordAfterTheOther)
{
    setor(12, "BALCÃO");
    form->PegaIndice(-1); // the latest first
    form->show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(form.get()));
    for (const QString number : {"1", "99", "2", "12"}) {
        for (const QChar key : number + '\r') QTest::keyClick(form->focusWidget(), key.toLatin1());
        EXPECT_EQ(form->Paginas.isActive(form->Manutencao), number != u"99");
        if (number != u"99") EXPECT_EQ(form->edtCodigo.text(), number);
        if (number == u"2") form->btnEditar2.setFocus(); // or "Imprimir", which its Enter would press again
    }
    form->btnVoltar.click();
    form->edPesquisa.setText("000.001");
    form->edPesquisaChange();
    EXPECT_EQ(form->TbPrincipal.integer("COD_SETOR"), 1) << "as a paper has it, and not 12";
}

// A search through a million bills isn't made again for each record that is looked at.
TEST_F(Cadastro, ShowsEachRecordAsItIsNowAndLeavesTheListBehindIt)
{
    form->show();
    banco.execute("update SETOR set DESCRICAO = DESCRICAO || ' NOVO'");
    setor(4, "BALCÃO");
    form->BtEditar.click();
    EXPECT_EQ(form->edtDescricao.text(), "ANSILVA NOVO");
    form->BtProximo.click();
    EXPECT_EQ(form->edtDescricao.text(), "SILO NOVO");
    form->btnVoltar.click();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // what is to be read again is read by now
    EXPECT_THAT(listados(), ElementsAre("ANSILVA NOVO", "SILO NOVO", "VENDAS"));

    form->BtEditar.click();
    banco.execute("delete from SETOR where DESCRICAO like 'VENDAS%'");
    form->BtProximo.click();
    EXPECT_EQ(disse.last(), "Este registro foi excluído por outro usuário.");
}

TEST_F(Cadastro, WhoSavesOneRecordAfterAnotherIsLedPastNoneThoughTheListMovesThem)
{
    form->show();
    form->BtEditar.click();
    for (const auto &[novo, seguinte] : {std::pair{"XISTO", "SILO"}, {"ZELADORIA", "VENDAS"}}) {
        form->btnEditar2.click();
        form->edtDescricao.setText(novo);
        ASSERT_TRUE(form->BtGravarClick());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // the list is in order again
        form->BtProximo.click();
        EXPECT_EQ(form->edtDescricao.text(), seguinte);
    }
    form->BtProximo.click();
    EXPECT_EQ(form->edtDescricao.text(), "XISTO");
    form->BtProximo.click();
    EXPECT_EQ(form->edtDescricao.text(), "ZELADORIA") << "and not back to what stood beside it before";
}

// So may those of one due date, without anybody's doing.
TEST_F(Cadastro, WhoSavesOneRecordAfterAnotherIsLedPastNoneThatStandsElsewhereByThen)
{
    form->show();
    form->BtEditar.click();
    const auto grava = [this] {
        form->btnEditar2.click();
        form->edtDescricao.setText(form->edtDescricao.text() + " 2");
        EXPECT_TRUE(form->BtGravarClick());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    };
    banco.execute("update SETOR set DESCRICAO = 'XISTO' where DESCRICAO = 'SILO'");
    grava();
    form->BtProximo.click();
    EXPECT_EQ(form->edtDescricao.text(), "XISTO");
    grava();
    form->BtProximo.click();
    EXPECT_EQ(form->edtDescricao.text(), "VENDAS");
}

// A long list is read by and by.
TEST_F(Cadastro, WhoSavesOneRecordAfterAnotherComesToTheEndOfALongListThatEachSaveReorders)
{
    for (int codigo = 4; codigo <= 120; ++codigo) setor(codigo, qPrintable(QString("SETOR %1").arg(codigo)));
    form = std::make_unique<TfrmCadTeste>();
    form->show();
    form->BtEditar.click();
    for (int vez = 1; vez <= 120; ++vez) {
        ASSERT_FALSE(form->edtDescricao.text().startsWith("Z")) << vez;
        form->btnEditar2.click();
        form->edtDescricao.setText("Z" + form->edtDescricao.text());
        ASSERT_TRUE(form->BtGravarClick());
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        form->BtProximo.click();
    }
}

TEST_F(Cadastro, OpensNoOtherRecordWhereAColleagueHasDeletedTheMarkedOne)
{
    form->show();
    form->TbPrincipal.locate("DESCRICAO", "SILO");
    banco.execute("delete from SETOR where DESCRICAO = 'SILO'");
    readAgain(form->TbPrincipal); // as after whatever this station writes
    form->BtEditar.click();
    EXPECT_EQ(disse.last(), "O registro que estava marcado não está mais na lista.\r\nMarque o que deseja ver.");
    EXPECT_TRUE(form->Paginas.isActive(form->Acesso));
    form->BtEditar.click();
    EXPECT_EQ(form->edtDescricao.text(), "ANSILVA");
}

TEST_F(Cadastro, AKeyOfTheSettingsDoesOneThing)
{
    for (const char *setting : {"ATALHO_EDITAR", "ATALHO_SALVAR", "ATALHO_CANCELAR"}) configura(setting, "F5");
    form->show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(form.get()));
    form->BtEditar.click();
    const auto press = [&] { QTest::keyClick(form->focusWidget(), Qt::Key_F5); };
    press();
    EXPECT_TRUE(form->Editando());
    form->edtDescricao.setText("COM F5");
    press();
    EXPECT_FALSE(form->Editando());
    EXPECT_EQ(banco.value("select count(*) from SETOR where DESCRICAO = 'COM F5'"), 1);
    EXPECT_TRUE(form->Paginas.isActive(form->Manutencao)) << "one press saves and does not go back as well";
}

TEST_F(Cadastro, AnEscapeTooManyBehindAnotherWindowLosesNothing)
{
    QDialog aside;
    const auto escape = [](QWidget *widget, quint64 when) {
        QKeyEvent key(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        key.setTimestamp(when);
        QApplication::sendEvent(widget, &key);
    };
    form->show();
    form->BtInserir.click();
    escape(&aside, 5000);
    escape(form->focusWidget(), 5400);
    EXPECT_TRUE(form->Editando());
    escape(form->focusWidget(), 5800);
    EXPECT_FALSE(form->Editando()) << "he means it";
}

TEST_F(Cadastro, RightsHoldAlsoForCode)
{
    form->BtInserir.setEnabled(false);
    form->BtInserirClick();
    EXPECT_FALSE(form->Editando());
}

TEST_F(Cadastro, WhoMayOnlyAddRecordsSeesNoOthers)
{
    form->BtEditar.setEnabled(false);
    form->BtInserir.click();
    form->BtCancelar.click();
    EXPECT_TRUE(form->Paginas.isActive(form->Acesso));

    form->BtInserir.click();
    form->edtDescricao.setText("NOVO");
    form->BtGravar.click();
    EXPECT_TRUE(form->Paginas.isActive(form->Manutencao));
    EXPECT_TRUE(form->BtAnterior.isHidden() && form->BtProximo.isHidden());
}

} // namespace
