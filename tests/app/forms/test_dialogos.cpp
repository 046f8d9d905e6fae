#include "registro.h"

#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/TelaEspera.h"
#include "app/principal/Sobre.h"

#include <QApplication>
#include <QTest>

namespace {

using testing::ElementsAre;

struct Dialogos : Cadastro
{
    static int waiting()
    {
        int count = 0;
        for (QWidget *window : QApplication::topLevelWidgets())
            if (auto *known = dynamic_cast<Window *>(window);
                known && known->isVisible() && known->className() == u"TfrmTelaEspera")
                ++count;
        return count;
    }
};

TEST_F(Dialogos, TheLookupMovesTheCallersQuery)
{
    Query &list = form->TbPrincipal;
    list.locate("COD_SETOR", 1);
    ModalScript user;
    user.then<TfrmModeloPesquisa>([](auto &dialog) {
        EXPECT_EQ(dialog.Indice(), "DESCRICAO") << "ordered as the caller's";
        dialog.edPesquisa.setText("sil"); // whatever the letter case
        dialog.BtGravar.click();
    });
    EXPECT_TRUE(Pesquisa(list, "Pesquisa Setores"));
    EXPECT_EQ(list.integer("COD_SETOR"), 3);

    user.then<TfrmModeloPesquisa>([](auto &dialog) {
        dialog.TbPrincipal.last();
        dialog.BtCancelar.click();
    });
    EXPECT_FALSE(Pesquisa(list, "Pesquisa Setores"));
    EXPECT_EQ(list.integer("COD_SETOR"), 3);

    user.then<TfrmModeloPesquisa>([](auto &dialog) { dialog.BtGravar.click(); });
    EXPECT_TRUE(Pesquisa(list, "Pesquisa Setores"));
    EXPECT_EQ(list.integer("COD_SETOR"), 3) << "who has only looked keeps what he has, not the first of all";
}

TEST_F(Dialogos, TheLookupIsWorkedByKeys)
{
    TfrmModeloPesquisa dialog(form->TbPrincipal);
    dialog.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
    const auto press = [&](Qt::Key key) { QTest::keyClick(dialog.focusWidget(), key); };
    EXPECT_EQ(dialog.focusWidget(), &dialog.edPesquisa);
    dialog.grdPesquisa.setFocus(); // by a click on a row
    QKeyEvent accented(QEvent::KeyPress, 0, Qt::NoModifier, QStringLiteral("Ê"));
    QApplication::sendEvent(dialog.focusWidget(), &accented);
    EXPECT_EQ(dialog.edPesquisa.text(), "Ê");
    dialog.edPesquisa.clear();
    dialog.grdPesquisa.setFocus();
    press(Qt::Key_V);
    press(Qt::Key_E);
    EXPECT_EQ(dialog.edPesquisa.text().toUpper(), "VE");
    press(Qt::Key_Return); // also ends the pause that typing gets
    EXPECT_EQ(dialog.focusWidget(), &dialog.BtGravar);
    press(Qt::Key_Escape);
    EXPECT_EQ(dialog.focusWidget(), &dialog.edPesquisa);
    EXPECT_TRUE(dialog.isVisible());
    press(Qt::Key_Return);
    press(Qt::Key_Return);
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.TbPrincipal.string("DESCRICAO"), "VENDAS");
}

TEST_F(Dialogos, DeletingTakesAWholeWord)
{
    ModalScript user;
    user.then<TfrmConfirmarExcluir>([](auto &dialog) {
        dialog.edtExcluir.setText("excluir");
        dialog.BtGravar.click();
        EXPECT_EQ(dialog.result(), 0);
        dialog.edtExcluir.setText("EXCLUIR");
        dialog.BtGravar.click();
    });
    EXPECT_TRUE(ConfirmaExclusao());
    EXPECT_THAT(disse.texts(), ElementsAre("O texto informado não confere"));
    EXPECT_FALSE(ConfirmaExclusao());
}

TEST_F(Dialogos, OneWaitScreenAtMost)
{
    MostraTelaEspera();
    MostraTelaEspera();
    EXPECT_EQ(waiting(), 1);
    EscondeTelaEspera();
    EscondeTelaEspera();
    EXPECT_EQ(waiting(), 0);
}

TEST_F(Dialogos, TheSettingsKeysPressOkAndCancelAndF1ShowsThem)
{
    configura("ATALHO_SALVAR", "F9");
    configura("ATALHO_CANCELAR", "F8");
    struct TfrmTeste : TfrmTelaComum{TfrmTeste(){Conteudo.row(edtTexto);
    FormCreate();
}
CONTROLS(Edit, edtTexto)
} // namespace
dialog;
const auto press = [&](Qt::Key key) {
    dialog.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
    QTest::keyClick(dialog.focusWidget(), key);
    return dialog.isVisible() ? -1 : dialog.result();
};
EXPECT_EQ(press(Qt::Key_Return), -1) << "Enter closes no dialog";
EXPECT_EQ(press(Qt::Key_F9), QDialog::Accepted);
EXPECT_EQ(press(Qt::Key_F8), QDialog::Rejected);
dialog.BtGravar.setEnabled(false);
EXPECT_EQ(press(Qt::Key_F9), -1);
ModalScript user;
press(Qt::Key_F1);
EXPECT_THAT(user.opened(), ElementsAre("TfrmAjudaTeclasAtalho"));
}

TEST_F(Dialogos, WhoHasPrintedByItsKeyTypesTheNextMonthOverTheLast)
{
    struct TfrmTeste : TfrmTelaComum{TfrmTeste(){Conteudo.row(edtMes, edtAno);
    FormCreate();
}
void BtGravarClick() override {} // a report, which leaves it open
CONTROLS(Edit, edtMes, edtAno)
}
dialog;
dialog.edtMes.setText("11");
dialog.show();
EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
QTest::keyClick(dialog.focusWidget(), Qt::Key_F5);
QTest::keyClicks(dialog.focusWidget(), "12");
EXPECT_EQ(dialog.edtMes.text(), "12");
}

} // namespace
