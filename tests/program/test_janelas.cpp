// What holds for every window of the program, whichever floor it stands on.
#include "../app/programa.h"
#include "app/forms/ModeloRelatorio.h"

#include <QScrollArea>
#include <QStackedWidget>
#include <QTest>

namespace {

// What is left for a window of 1920 x 1080 at 150 %, with a task bar: less than of 1366 x 768 in both directions.
const QSize smallScreen(1264, 632);

// Each page in its turn, also those of inner tabs.
void onEveryTab(QWidget &form, const std::function<void()> &check)
{
    check();
    for (QTabWidget *tabs : form.findChildren<QTabWidget *>())
        for (int i = 0; i < tabs->count(); ++i) {
            SCOPED_TRACE((tabs->widget(i)->objectName() + ' ' + tabs->tabText(i)).toStdString());
            for (QWidget *page = tabs->widget(i); page != &form; page = page->parentWidget())
                if (auto *stack = qobject_cast<QStackedWidget *>(page->parentWidget()))
                    if (auto *around = qobject_cast<QTabWidget *>(stack->parentWidget()))
                        around->setCurrentWidget(page);
            QTest::qWait(1);
            check();
        }
}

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
            form->setFixedSize(smallScreen);
            if (auto *cadastro = dynamic_cast<TFrModeloCadastro *>(form)) cadastro->BtInserir.click();
            QTest::qWait(1);
            check(*form);
        }
    }
};

TEST_F(Janelas, FitASmallScreenOnEveryTabAndCutNoFigure)
{
    forEach([](Formulario &form) {
        const QScrollArea *content = form.findChild<QScrollArea *>(QString(), Qt::FindDirectChildrenOnly);
        if (!content) return;
        onEveryTab(form, [&] {
            const QSize needed = content->widget()->minimumSizeHint(), room = content->maximumViewportSize();
            EXPECT_LE(needed.height(), room.height());
            EXPECT_LE(needed.width(), room.width());
            for (const Control *control : form.controls())
                if (const auto *edit = dynamic_cast<const Edit *>(control); edit && edit->isVisible()) {
                    EXPECT_GE(edit->width(), edit->wholeWidth()) << edit->name().toStdString();
                }
        });
    });
}

TEST_F(Janelas, TabGoesThroughEveryFieldOfARecordInTheOrderOfItsPage)
{
    forEach([](Formulario &form) {
        auto *cadastro = dynamic_cast<TFrModeloCadastro *>(&form);
        if (!cadastro) return;
        QStringList fields, visited;
        for (Control *field : cadastro->Manutencao.fields())
            if (QWidget *widget = field->widget(); widget->isVisible() && widget->isEnabled()
                                                   && widget->focusPolicy() & Qt::TabFocus
                                                   && !(dynamic_cast<Grid *>(field) && field->isEmpty())) {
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

TEST_F(Janelas, EnterLeadsToOkInEveryReport)
{
    for (const QString &name : FormRegistry::names()) {
        SCOPED_TRACE(name.toStdString());
        const auto report = FormRegistry::create<TfrmModeloRelatorio>(name);
        if (!report) continue;
        report->show();
        for (int stop = 0; stop < 60 && report->focusWidget() != &report->BtGravar; ++stop) {
            QTest::keyClick(report->focusWidget(), Qt::Key_Return);
            QCoreApplication::processEvents(); // the field is left
        }
        EXPECT_EQ(report->focusWidget(), &report->BtGravar);
    }
}

} // namespace
