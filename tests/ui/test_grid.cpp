#include "data/memorytable.h"
#include "ui/controls.h"
#include "ui/window.h"

#include <gtest/gtest.h>

#include <QHeaderView>
#include <QHelpEvent>
#include <QTest>
#include <QToolTip>
#include <QVBoxLayout>

namespace {

struct Invoices : testing::Test, Window
{
    MemoryTable rows{{.name = "MARCA", .size = 1, .flag = true},
                     {.name = "NUMERO", .type = Column::Type::Integer},
                     {.name = "VALOR", .type = Column::Type::Money},
                     {.name = "VENCIMENTO", .type = Column::Type::Date},
                     {.name = "CLIENTE", .size = 60}};
    CONTROLS(Grid, grid)
    Message::Script said;
    int forTheWindow = 0;

    Invoices()
    {
        rows.open();
        for (int i = 1; i <= 3; ++i) rows.append({{"NUMERO", i}, {"VALOR", i * 10}, {"CLIENTE", QString(60, u'M')}});
        rows.first();
        grid.shows(rows).ticks("MARCA").edits({"VALOR", "VENCIMENTO"});
        (new QVBoxLayout(this))->addWidget(&grid);
        grid.show();
        resize(600, 300);
        show();
        grid.setFocus();
    }
    void FormKeyDown(int &key, Qt::KeyboardModifiers) override { forTheWindow += key == 13 || key == 27; }

    void type(const QString &keys)
    {
        for (const QChar key : keys) QTest::keyClick(focusWidget(), key.toLatin1());
    }
    void press(Qt::Key key, Qt::KeyboardModifier shift = Qt::NoModifier) { QTest::keyClick(focusWidget(), key, shift); }
    std::string cell(int row, int column) { return rows.displayText(row, column).toStdString(); }
};

TEST_F(Invoices, AreTickedOneByOneOrAllAtOnce)
{
    grid.checks([this](const QString &) { return rows.integer("NUMERO") != 3; });
    press(Qt::Key_Down);
    press(Qt::Key_Space);
    EXPECT_EQ(grid.ticked("NUMERO"), QVariantList{2});
    press(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(grid.ticked("NUMERO"), (QVariantList{1, 2})) << "the third is refused";
    EXPECT_EQ(rows.row(), 1);
    press(Qt::Key_A, Qt::ControlModifier);
    EXPECT_TRUE(grid.tickedRows().isEmpty());

    rows.setReadOnly(true);
    press(Qt::Key_Space);
    EXPECT_TRUE(grid.tickedRows().isEmpty());
    EXPECT_EQ(focusWidget(), &grid);
}

TEST_F(Invoices, TheMarkedOneIsSeenToBeSoWhereverOneClicks)
{
    rows.moveTo(1);
    const QPoint marked = grid.visualRect(grid.currentIndex()).center(), blank(20, grid.viewport()->height() - 5);
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, Qt::ControlModifier, marked);
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, blank);
    EXPECT_EQ(rows.row(), 1);
    EXPECT_TRUE(grid.selectionModel()->isRowSelected(1));
    rows.moveBeforeFirst();
    EXPECT_FALSE(grid.selectionModel()->hasSelection());
}

TEST_F(Invoices, TheMarkedOneStaysInSightWhereTheListGetsLessRoom)
{
    for (int i = 4; i <= 30; ++i) rows.append({{"NUMERO", i}});
    rows.first();
    rows.moveTo(grid.rowAt(grid.viewport()->height() - 1) - 1);
    resize(600, 200);
    QCoreApplication::processEvents();
    EXPECT_TRUE(grid.viewport()->rect().contains(grid.visualRect(grid.currentIndex()).center()));
}

TEST_F(Invoices, AreTypedInCellByCell)
{
    type("12,5\r1/2/27\r99");
    press(Qt::Key_Escape);
    EXPECT_EQ(cell(0, 2), "12,50");
    EXPECT_EQ(cell(0, 3), "01/02/2027");
    EXPECT_EQ(cell(1, 2), "20,00");
    EXPECT_EQ(forTheWindow, 0) << "Enter would have left the grid, Esc the window";

    QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, grid.visualRect(grid.model().index(1, 3)).center());
    type("010327"); // a message about the field before has taken the end of that click
    EXPECT_TRUE(grid.accepts()) << "saved with the cursor still in the cell";
    EXPECT_EQ(cell(1, 3), "01/03/2027");
    EXPECT_EQ(cell(1, 2), "20,00");
    EXPECT_FALSE(rows.isEditing());
}

TEST_F(Invoices, KeepARefusedCellOpenAndTheRowAsItWas)
{
    grid.checks([this](const QString &) { return rows.money("VALOR") < Money(100); });
    type("500\r");
    EXPECT_EQ(cell(0, 2), "10,00");
    EXPECT_FALSE(grid.accepts());
    type("50\r31/2\r");
    EXPECT_EQ(said.last(), u"\"31/2\" não é um valor válido.");
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.visualRect(grid.model().index(2, 1)).center());
    EXPECT_EQ(rows.row(), 0) << "a click on another row does not take the text along";
    EXPECT_EQ(cell(0, 2), "50,00");
    rows.remove();
    EXPECT_TRUE(grid.accepts()) << "nor does the row that takes its place get it";
}

TEST_F(Invoices, NeverShowAnAmountCut)
{
    for (int i = 4; i < 100; ++i) rows.append({{"NUMERO", i}, {"VALOR", i < 99 ? "1" : "123.456.789.012,34"}});
    QTest::qWait(1);
    rows.last();
    QTest::qWait(1);
    EXPECT_GT(grid.columnWidth(2), grid.fontMetrics().horizontalAdvance("123.456.789.012,34") + 14);
}

TEST_F(Invoices, AKeyGivesWayToWhatOneReads)
{
    MemoryTable documents{
        {.name = "CHAVE", .size = 60}, {.name = "CLIENTE", .size = 60}, {.name = "PROTOCOLO", .size = 20}};
    documents.open();
    documents.append({{"CHAVE", QString(44, u'3')}, {"CLIENTE", QString(35, u'A')}, {"PROTOCOLO", QString(15, u'1')}});
    grid.shows(documents);
    QTest::qWait(1);
    EXPECT_LE(grid.horizontalHeader()->length(), grid.viewport()->width());
    EXPECT_GT(grid.columnWidth(1), grid.fontMetrics().horizontalAdvance(QString(35, u'A')));
}

TEST_F(Invoices, TellACutNameWholeUnderTheMouse)
{
    const auto restsOn = [](QWidget &widget, QPoint at) {
        QHelpEvent rests(QEvent::ToolTip, at, widget.mapToGlobal(at));
        QApplication::sendEvent(&widget, &rests);
        return QToolTip::text().remove("<p>").remove("</p>");
    };
    const auto cell = [this](int column) { return grid.visualRect(grid.model().index(0, column)).center(); };
    Edit field(this);
    field.setText("N");
    field.show();
    EXPECT_EQ(restsOn(field, {5, 5}), "") << "is read where it stands";
    EXPECT_EQ(restsOn(*grid.viewport(), cell(1)), "");
    EXPECT_EQ(restsOn(*grid.viewport(), cell(4)), QString(60, u'M'));
    field.setText(QString(60, u'N'));
    EXPECT_EQ(restsOn(field, {5, 5}), QString(60, u'N'));
}

} // namespace
