#include "registro.h"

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
    EXPECT_THAT(disse.texts(), ElementsAre("Informe a descrição", "Item já cadastrado"));
    form->edtDescricao.setText("compras");
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(banco.value("select DESCRICAO from SETOR where COD_SETOR = 4"), "COMPRAS");
    EXPECT_EQ(form->TbPrincipal.integer("COD_SETOR"), 4) << "callers read the new key";

    form->btnEditar2.click();
    EXPECT_TRUE(form->BtGravarClick()) << "the row that has this description is the row itself";
    EXPECT_EQ(disse.texts().size(), 2);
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
    EXPECT_TRUE(disse.last().startsWith("Erro ao salvar o cadastro\r\n")) << disse.last().toStdString();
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
    EXPECT_EQ(disse.texts()[0], "Deseja realmente excluir este registro?");
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir este registro.\r\n\r\nExistem dados"));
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
    form->rdbPesquisaQualquerParte.click();
    form->edPesquisa.setText("SIL");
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

TEST_F(Cadastro, ATypedNumberIsThatOfTheRecordThatOpens)
{
    setor(12, "BALCÃO");
    form->PegaIndice(-1); // the latest first
    for (const QString number : {"1", "2", "12"}) {
        form->edPesquisa.setText(number);
        EXPECT_EQ(form->TbPrincipal.string("COD_SETOR"), number);
    }
}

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

TEST_F(Cadastro, WhatWasTypedIntoANewRecordIsNotGivenUpByOneKey)
{
    form->BtInserir.click();
    form->BtCancelar.click();
    EXPECT_THAT(disse.texts(), IsEmpty()) << "nothing was";
    form->BtInserir.click();
    QTest::keyClicks(&form->edtDescricao, "novo");
    disse.answer(Message::Answer::No);
    form->BtCancelar.click();
    EXPECT_EQ(form->edtDescricao.text(), "NOVO");
    disse.answer(Message::Answer::Yes);
    form->BtCancelar.click();
    EXPECT_FALSE(form->Editando());
    form->BtInserir.click();
    form->BtCancelar.click();
    EXPECT_EQ(disse.texts().size(), 2) << "the next one is empty again";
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
