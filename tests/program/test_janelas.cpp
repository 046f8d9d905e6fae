// What holds for every window of the program, whichever floor it stands on.
#include "../app/programa.h"

#include <QScrollArea>
#include <QTest>

namespace {

struct Janelas : Programa
{
    ModalScript modal; // what a window opens by itself is cancelled

    // Each as a clerk works in it: a register with a new record, on the screen of a small laptop.
    template <class Check> void forEach(Check check)
    {
        for (const QString &name : FormRegistry::names()) {
            SCOPED_TRACE(name.toStdString());
            const auto window = FormRegistry::create(name);
            auto *form = dynamic_cast<Formulario *>(window.get());
            if (!form) continue;
            form->show();
            form->resize(1350, 720);
            if (auto *cadastro = dynamic_cast<TFrModeloCadastro *>(form)) cadastro->BtInserir.click();
            QTest::qWait(1);
            check(*form);
        }
    }
};

TEST_F(Janelas, FitASmallScreenWithoutScrolling)
{
    forEach([](Formulario &form) {
        const QScrollArea *content = form.findChild<QScrollArea *>(QString(), Qt::FindDirectChildrenOnly);
        if (!content) return;
        const QSize needed = content->widget()->minimumSizeHint(), room = content->maximumViewportSize();
        EXPECT_LE(needed.height(), room.height());
        EXPECT_LE(needed.width(), room.width());
    });
}

TEST_F(Janelas, TabGoesThroughEveryFieldOfARecordInTheOrderOfItsPage)
{
    forEach([](Formulario &form) {
        auto *cadastro = dynamic_cast<TFrModeloCadastro *>(&form);
        if (!cadastro) return;
        QStringList fields, visited;
        for (Control *field : cadastro->Manutencao.fields())
            if (QWidget *widget = field->widget();
                widget->isVisible() && widget->isEnabled() && widget->focusPolicy() & Qt::TabFocus) {
                if (fields.isEmpty()) widget->setFocus();
                fields << field->name();
            }
        for (int stop = 0; stop < 200 && cadastro->Manutencao.isAncestorOf(form.focusWidget()); ++stop) {
            const QObject *field = form.focusWidget();
            if (dynamic_cast<const RadioGroup *>(field->parent())) field = field->parent();
            if (fields.contains(field->objectName())) visited << field->objectName();
            QTest::keyClick(form.focusWidget(), Qt::Key_Tab);
        }
        EXPECT_EQ(visited, fields);
    });
}

} // namespace
