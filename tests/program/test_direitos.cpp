// The rights of every window that is built, against a user who has none. A right without its control stops the window.
#include "../app/programa.h"

#include "app/principal/Menu.h"
#include "app/usuarios/DireitosExtras.h"

#include <QTableView>
#include <QTest>

namespace {

TEST_F(Programa, EveryRightGreysOutItsControl)
{
    ModalScript modal;
    ASSERT_EQ(dados.UserControl1->VerificaLogin("MARIA", "ABC"), TUserControl::Ok);
    for (const QString &name : FormRegistry::names()) {
        const auto form = FormRegistry::create(name);
        for (const GrupoDeDireitos &group : DireitosExtras()) {
            if (TelaDosDireitos(name.mid(1)) != QLatin1String(group.tela)) continue;
            for (const ComponenteControlado &right : group.componentes) {
                SCOPED_TRACE(name.toStdString() + '.' + right.nome);
                const auto *widget = form->findChild<QWidget *>(right.nome);
                EXPECT_EQ(bool(widget), right.existe);
                EXPECT_FALSE(widget && widget->isEnabled());
                for (const QLineEdit *typed : form->findChildren<QLineEdit *>())
                    if (widget && typed->property("adder").value<QPushButton *>() == widget)
                        EXPECT_FALSE(typed->isEnabled()) << "what is typed there could never be added";
            }
        }
    }
}

TEST_F(Programa, AnEntryThatBeginsARecordTellsWhoMayNot)
{
    const ModalScript modal;
    ASSERT_EQ(dados.UserControl1->VerificaLogin("MARIA", "ABC"), TUserControl::Ok);
    const auto &menu = MenuPrincipal();
    AbreItem(*std::ranges::find(menu, "Transporte.Coletas.Cadastrar", &ItemMenu::nome));
    EXPECT_EQ(disse.last(), "Você não tem acesso a \"Novo\" em \"Coletas\".");
    EXPECT_EQ(modal.opened(), QStringList());
}

TEST_F(Programa, AKeyTellsWhoMayNotWhatItsButtonDoes)
{
    ASSERT_EQ(dados.UserControl1->VerificaLogin("MARIA", "ABC"), TUserControl::Ok);
    const auto form = FormRegistry::create("TfrmCadSetor");
    for (const auto &[key, right] : {std::pair{Qt::Key_F3, "Novo"}, {Qt::Key_Return, "Detalhar"}}) {
        QTest::keyClick(form->findChild<QWidget *>("edPesquisa"), key);
        EXPECT_EQ(disse.last(), QStringLiteral("Você não tem acesso a \"%1\" em \"Cadastro de Setores\".").arg(right));
    }
    const qsizetype antes = disse.texts().size();
    emit form->findChild<QTableView *>("grdPesquisa")->doubleClicked({});
    EXPECT_EQ(disse.texts().size(), antes + 1);
}

} // namespace
