// Clerks type with Enter: from a record's first field it leads to the save, through each field once, and presses
// nothing that they haven't asked for.
#include "demonstracao.h"

#include "base/clock.h"

#include <QTest>

namespace {

// Where Enter is to stand on a button of a new record first.
const QStringList meant{
    "TfrmCadMinuta.btnTiposMercadoria", // goods have a window of their own,
    "TfrmCadCotacao.btnCalcular",       // a new price is calculated before it is saved,
    "TfrmCadRPA.btnCalcular",
    "TfrmCadTabelaAvancado.btnSelecionaRota", // and a price table begins with its routes
};

struct Enter : NaDemonstracao
{
    ModalScript modal;
    Clock::Fixed hoje{banco.value("select max(DATA_EMISSAO) from CTRC").toDate()}; // the carrier's last day

    // Until it stands on a button.
    void walk(const QString &name, TFrModeloCadastro &form, bool isNew)
    {
        SCOPED_TRACE((name + (isNew ? ", a new record" : ", a stored one")).toStdString());
        QList<const QWidget *> visited;
        while (!qobject_cast<QPushButton *>(form.focusWidget())) {
            ASSERT_FALSE(visited.contains(form.focusWidget())) << form.focusWidget()->objectName().toStdString();
            visited << form.focusWidget();
            QTest::keyClick(form.focusWidget(), Qt::Key_Return);
            QCoreApplication::processEvents(); // the field is left
        }
        const QWidget &button = *form.focusWidget();
        const bool begins = button.property("adds").toBool() // the first line of a list
                            || meant.contains(name + u'.' + button.objectName());
        EXPECT_TRUE(&button == &form.BtGravar || (isNew && begins))
            << "Enter would press " << button.objectName().toStdString();
        EXPECT_EQ(disse.texts(), QStringList());
        if (&button == &form.BtGravar) EXPECT_EQ(leftOut(visited, form.Manutencao), QStringList());
    }
    // Important fields behind the first visited one that weren't.
    static QStringList leftOut(const QList<const QWidget *> &visited, const Page &page)
    {
        QStringList names;
        bool begun = false;
        for (const Control *field : page.fields()) {
            const QWidget &widget = *field->widget();
            const bool wasThere = std::ranges::any_of(visited, [&widget](const QWidget *one) {
                return one == &widget || widget.isAncestorOf(one); // one of several choices
            });
            begun |= wasThere;
            const bool isAsked = widget.isVisible() && field->isWritable() && widget.property("important").toBool();
            if (begun && !wasThere && isAsked) names << field->name();
        }
        return names;
    }
};

TEST_F(Enter, LeadsThroughEveryRecordToItsSave)
{
    for (const QString &name : FormRegistry::names()) {
        const auto form = FormRegistry::create<TFrModeloCadastro>(name);
        if (!form) continue;
        form->show();
        for (const bool isNew : {false, true}) {
            if (isNew) {
                form->BtInserir.click();
            } else {
                form->BtEditar.click();
                form->btnEditar2.click();
            }
            disse.clear();
            if (form->Editando()) walk(name, *form, isNew); // it may have been sent, paid or cancelled
            disse.answer(Message::Answer::Yes);
            if (form->Editando()) form->BtCancelar.click();
            form->btnVoltar.click();
        }
    }
}

} // namespace
