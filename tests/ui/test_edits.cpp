#include "base/clock.h"
#include "data/memorytable.h"
#include "ui/choices.h"
#include "ui/edits.h"
#include "ui/files.h"

#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QClipboard>
#include <QTemporaryDir>
#include <QTest>

namespace {

TEST(Mask, TakesCharactersAsTheyCome)
{
    const struct
    {
        const char *mask, *typed, *shown, *stored;
    } cases[] = {
        {"99\\.999\\-999;0", "30130", "30.130", "30130"},
        {"99\\.999\\-999;0", "30130000", "30.130-000", "30130000"},
        {"99\\.999\\-999;0", "30.130-000 and more", "30.130-000", "30130000"},
        {"(99)9999-9999;0", "3133334444", "(31)3333-4444", "3133334444"},
        {"(99)9999-9999;0|(99)99999-9999;0", "0800 123 4567", "0800 123 4567", "0800 123 4567"},
        {"99\\.999\\.999\\/9999\\-99;0", "12a345b678000195", "12.345.678/0001-95", "12345678000195"},
        {"LLL-9999;0", "abc1234", "abc-1234", "abc1234"},
        {"99/99/9999", "31122026", "31/12/2026", "31/12/2026"},
        {"", "anything", "anything", "anything"},
    };
    for (const auto &[mask, typed, shown, stored] : cases) {
        Edit edit;
        edit.mask(mask);
        QTest::keyClicks(&edit, typed);
        EXPECT_EQ(edit.text(), QString(shown)) << mask;
        EXPECT_EQ(edit.value().toString(), QString(stored)) << mask;
    }
}

TEST(Mask, KeepsTheCursorBehindWhatWasTyped)
{
    Edit edit;
    edit.mask("99\\.999\\-999;0").setValue("30130000");
    edit.setCursorPosition(2);
    QTest::keyClick(&edit, Qt::Key_Backspace);
    QTest::keyClicks(&edit, "19");
    EXPECT_EQ(edit.text(), "31.930-000") << "a full mask is typed over";
    EXPECT_EQ(edit.cursorPosition(), 4); // behind the 9
    edit.setCursorPosition(2);
    QTest::keyClick(&edit, Qt::Key_Delete);
    QTest::keyClick(&edit, Qt::Key_Delete);
    EXPECT_EQ(edit.text(), "31.300-00") << "the first one goes past the point";
    edit.setValue("30130000");
    edit.setCursorPosition(7);
    QTest::keyClick(&edit, Qt::Key_Backspace);
    QTest::keyClicks(&edit, "5");
    EXPECT_EQ(edit.text(), "30.135-000") << "who clicks behind a stroke means the digit before it";
}

void leave(Edit &edit)
{
    QFocusEvent leaving(QEvent::FocusOut);
    QCoreApplication::sendEvent(&edit, &leaving);
}

template <class Field> void paste(Field &field, const QString &text)
{
    QApplication::clipboard()->setText(text);
    field.paste();
}

TEST(Mask, RefusesWhatDoesNotFitInsteadOfCuttingIt)
{
    Edit phone;
    phone.mask("(99)9999\\-9999;0|(99)99999\\-9999;0");
    paste(phone, "(11) 98765-4321 / 4322");
    EXPECT_EQ(phone.problem(), "\"(11) 98765-4321 / 4322\" não é um valor válido.");
    phone.clear();
    QTest::keyClicks(&phone, "119876543210");
    EXPECT_FALSE(phone.problem().isEmpty());
    QTest::keyClick(&phone, Qt::Key_Backspace);
    EXPECT_EQ(phone.text(), "(11)98765-4321");
    EXPECT_EQ(phone.problem(), "");
}

TEST(Moments, AreWhatWasMeantOrAreRefused)
{
    const Clock::Fixed clock({2026, 6, 15});
    const struct
    {
        bool isDate;
        QString typed, meant; // empty: refused
    } cases[] = {
        {true, "1/10/2026", "01/10/2026"},
        {true, "1/1/26", "01/01/2026"},
        {true, "01//10-2026", "01/10/2026"},
        {true, "26/12", "26/12/2026"},
        {true, "5/3", "05/03/2026"},
        {true, "1/10/6", ""},
        {true, "1/10/202", ""},
        {true, "1/10/0026", ""},
        {true, "1/10/20266", ""},
        {true, "2012-01-05", ""},
        {true, "31/2/2026", ""},
        {true, "11026", ""},
        {true, "31/12/9999", "31/12/9999"},
        {false, "1:30", "01:30"},
        {false, "0830", "08:30"},
        {false, "130", ""},
        {false, "25:00", ""},
    };
    for (const auto &[isDate, typed, meant] : cases)
        for (const bool pasted : {false, true}) {
            if (pasted && typed.contains("//")) continue;
            DateEdit date;
            TimeEdit time;
            Edit &edit = isDate ? static_cast<Edit &>(date) : time;
            pasted ? paste(edit, typed) : QTest::keyClicks(&edit, typed);
            leave(edit);
            EXPECT_EQ(edit.problem().isEmpty() ? edit.text() : QString(), meant)
                << typed.toStdString() << ' ' << pasted;
        }
}

TEST(Moments, AreCorrectedInPlace)
{
    const std::pair<const char *, const char *> cases[] = {
        {"10", "10/01/2026"}, {"1012", "10/12/2026"}, {"7/3/", "07/03/2026"}, {"10/12/2027", "10/12/2027"}};
    for (const auto &[typed, meant] : cases) {
        DateEdit edit;
        edit.setDate(QDate(2026, 1, 5));
        QTest::keyClick(&edit, Qt::Key_Home);
        QTest::keyClicks(&edit, typed);
        leave(edit);
        EXPECT_EQ(edit.text(), QString(meant)) << typed;
    }
}

TEST(Moments, AsManyKeysTakeBackASlipAsMadeIt)
{
    const std::pair<const char *, const char *> cases[] = {{"140<<5022027", "15/02/2027"},
                                                           {"15032<<<022027", "15/02/2027"},
                                                           {"5/3<2/2027", "05/02/2027"},
                                                           {"15/03<<2/2027", "15/02/2027"}};
    for (const auto &[typed, meant] : cases) {
        DateEdit edit;
        for (const char key : std::string_view(typed))
            key == '<' ? QTest::keyClick(&edit, Qt::Key_Backspace) : QTest::keyClick(&edit, key);
        leave(edit);
        EXPECT_EQ(edit.text(), QString(meant)) << typed;
    }
}

TEST(Typing, PastedTextLosesWhatCannotBeSeen)
{
    Edit name;
    Memo memo;
    const QString fromAChat = QStringLiteral(u"JOA\u0303O\u200B\u00A0SILVA 9876\u20115432");
    paste(name, fromAChat);
    paste(memo, fromAChat);
    EXPECT_EQ(name.text(), u"JOÃO SILVA 9876-5432");
    EXPECT_EQ(memo.text(), u"JOÃO SILVA 9876-5432");

    const QString cells = "RUA A\t12\r\nCENTRO";
    name.clear();
    memo.clear();
    paste(name, cells + "\r\n"); // as a spreadsheet copies them
    paste(memo, cells);
    EXPECT_EQ(name.text(), u"RUA A 12 CENTRO") << "a line is one";
    EXPECT_EQ(memo.text(), u"RUA A\t12\nCENTRO");

    SecretEdit password;
    password.setText("\u2022\u2022"); // there is one already
    paste(password, u"A\u2010b 1\n"_qs);
    EXPECT_EQ(password.text(), u"A\u2010b 1") << "nobody would see the line break, and it would be a wrong one";
}

TEST(Typing, TheEndOfAPastedTextIsNotLostUnsaid)
{
    const std::tuple<const char *, bool> cases[] = {{"RUA DAS FLORES", true}, {"RUA DAS FL\n", false}, {"RUA", false}};
    Message::Script said;
    Edit street;
    street.limit(10);
    for (const auto &[text, isCut] : cases) {
        said.clear();
        street.clear();
        paste(street, text);
        QCoreApplication::processEvents();
        EXPECT_EQ(said.boxes().size(), isCut) << text;
    }
    street.clear();
    QTest::keyClicks(&street, "RUA DAS FLORES"); // one sees where it ends
    QCoreApplication::processEvents();
    EXPECT_EQ(street.text(), "RUA DAS FL");
    EXPECT_TRUE(said.boxes().isEmpty());
}

TEST(Typing, UndoBringsBackWhatStoodThere)
{
    Edit edit;
    edit.capitals().setText("ANTES");
    QFocusEvent coming(QEvent::FocusIn, Qt::TabFocusReason);
    QCoreApplication::sendEvent(&edit, &coming);
    QTest::keyClicks(&edit, "engano");
    QTest::keyClick(&edit, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(edit.text(), "ANTES");
}

TEST(Typing, LeavingAFieldRoundsNoDigitAway)
{
    MoneyEdit weight;
    weight.places(4);
    QTest::keyClicks(&weight, "0.125");
    leave(weight);
    EXPECT_EQ(weight.text(), "0,125");
    EXPECT_EQ(weight.money(), Money::fromParts(1250));
}

TEST(Files, SavingAsksAboutTheFinalName)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(QFile(folder.filePath("lista.csv")).open(QIODevice::WriteOnly));
    Message::Script said;
    FileDialog::Script dialogs;
    for (const char *typed : {"lista", "Lista", "lista 26.12"}) dialogs.answer(folder.filePath(typed));
    EXPECT_EQ(FileDialog::save("Exportar", {}, "Planilhas (*.csv)"), folder.filePath("lista 26.12.csv"));
    EXPECT_EQ(said.texts().filter("lista.csv").size(), 2);
}

TEST(Files, APathStaysWhenItsDialogIsGivenUp)
{
    FileDialog::Script dialogs;
    dialogs.answer("/tmp/lista.csv");
    PathEdit edit;
    edit.browse();
    edit.browse();
    EXPECT_EQ(edit.text(), "/tmp/lista.csv");
}

// One row of every kind of column.
struct Row : testing::Test
{
    MemoryTable table{{.name = "NOME", .type = Column::Type::Text, .size = 10, .letters = Column::Case::Upper},
                      {.name = "CODIGO", .type = Column::Type::Integer},
                      {.name = "VALOR", .type = Column::Type::Money, .scale = 2, .displayFormat = "#,0.00"},
                      {.name = "DATA", .type = Column::Type::Date},
                      {.name = "CHAVE", .size = 12, .digits = Column::Digits::Code},
                      {.name = "ATIVO", .type = Column::Type::Text, .size = 1},
                      {.name = "TIPO", .type = Column::Type::Text, .size = 10}};
    Row()
    {
        table.open();
        table.append({{"NOME", "PRIMEIRO"},
                      {"CODIGO", 1},
                      {"VALOR", QVariant::fromValue(Money(10))},
                      {"ATIVO", "T"},
                      {"TIPO", "C"}});
        table.append({{"NOME", "SEGUNDO"}, {"CODIGO", 2}, {"TIPO", "ANTIGO"}});
        table.first();
    }
};

TEST_F(Row, AnEditTakesTheFormOfItsColumn)
{
    const struct
    {
        const char *column, *typed, *shown;
        QVariant stored;
    } cases[] = {
        {"NOME", "joao", "JOAO", "JOAO"},
        {"NOME", "far too long", "FAR TOO LO", "FAR TOO LO"},
        {"CHAVE", "3526 1290 7200", "352612907200", "352612907200"},
        {"CODIGO", "1x7", "17", 17},
        {"VALOR", "1234,5", "1.234,50", QVariant::fromValue(Money::fromCents(123450))},
        {"VALOR", "", "", {}},
        {"DATA", "31122026", "31/12/2026", QDate(2026, 12, 31)},
        {"DATA", "010226", "01/02/2026", QDate(2026, 2, 1)},
    };
    for (const auto &[column, typed, shown, stored] : cases) {
        table.cancel();
        table.edit();
        Edit edit;
        edit.bind(table, column);
        edit.selectAll();
        QTest::keyClick(&edit, Qt::Key_Delete);
        QTest::keyClicks(&edit, typed);
        leave(edit);
        EXPECT_EQ(edit.text(), QString(shown)) << column;
        EXPECT_EQ(table.value(column), stored) << column << ' ' << typed;
    }
}

TEST_F(Row, WhatCannotBeAValueIsNeverWritten)
{
    table.edit();
    table.set("DATA", QDate(2026, 1, 1));
    DateEdit edit;
    edit.bind(table, "DATA").setText("31/02/2026");
    EXPECT_FALSE(edit.problem().isEmpty());
    EXPECT_EQ(table.date("DATA"), QDate(2026, 1, 1));
    edit.setText("28/02/2026");
    EXPECT_TRUE(edit.problem().isEmpty());
    EXPECT_EQ(table.date("DATA"), QDate(2026, 2, 28));
}

TEST(Choices, TabTakesWhatIsMarkedInTheOpenListAndClosesIt)
{
    ComboBox combo;
    combo.choices({{"Cliente", "C"}, {"Fornecedor", "F"}, {"Motorista", "M"}});
    combo.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&combo));
    combo.showPopup();
    QTest::keyClick(combo.view(), Qt::Key_Tab);
    EXPECT_TRUE(combo.value().isNull()) << "none is marked";
    combo.showPopup();
    QTest::keyClick(combo.view(), Qt::Key_Down);
    QTest::keyClick(combo.view(), Qt::Key_Tab);
    EXPECT_EQ(combo.value(), "C") << "the first one down";
    combo.showPopup();
    QTest::keyClicks(combo.view(), "for");
    QTest::keyClick(combo.view(), Qt::Key_Tab);
    EXPECT_EQ(combo.value(), "F");
    EXPECT_FALSE(combo.view()->isVisible());
}

TEST(Choices, EnterAndEscapeInTheOpenListAreNotForTheWindow)
{
    struct : QWidget
    {
        void keyPressEvent(QKeyEvent *) override { ++heard; }
        int heard = 0;
    } window;
    ComboBox combo(&window);
    combo.choices({{"Cliente", "C"}, {"Fornecedor", "F"}});
    window.show();
    window.activateWindow();
    combo.setFocus();
    combo.showPopup();
    QTest::keyClick(window.windowHandle(), Qt::Key_Escape); // as from the keyboard
    EXPECT_FALSE(combo.view()->isVisible());
    combo.showPopup();
    QTest::keyClick(window.windowHandle(), Qt::Key_Down);
    QTest::keyClick(window.windowHandle(), Qt::Key_Return);
    EXPECT_EQ(combo.value(), "C");
    EXPECT_FALSE(combo.view()->isVisible());
    EXPECT_EQ(window.heard, 0) << "it would go on to the next field, and the next Enter past that one";
    QTest::keyClick(window.windowHandle(), Qt::Key_Escape);
    EXPECT_EQ(window.heard, 1);
}

TEST_F(Row, ControlsFollowTheRowAndTheLock)
{
    Edit name;
    CheckBox active;
    RadioGroup kind;
    ComboBox combo;
    name.bind(table, "NOME");
    active.bind(table, "ATIVO");
    kind.choices({{"Cliente", "C"}, {"Fornecedor", "F"}}).bind(table, "TIPO");
    combo.choices({{"Cliente", "C"}, {"Fornecedor", "F"}}).bind(table, "TIPO");
    EXPECT_EQ(name.text(), "PRIMEIRO");
    EXPECT_TRUE(active.isChecked());
    EXPECT_EQ(kind.index(), 0);
    EXPECT_EQ(combo.text(), "Cliente");

    table.next();
    EXPECT_EQ(name.text(), "SEGUNDO");
    EXPECT_FALSE(active.isChecked());
    EXPECT_EQ(kind.index(), -1);
    EXPECT_EQ(combo.text(), "ANTIGO") << "a stored value that is no longer offered";
    active.setChecked(true);
    EXPECT_FALSE(table.isEditing()) << "no control begins an edit";

    table.edit();
    active.click();
    kind.button(1)->click();
    EXPECT_TRUE(table.isEditing());
    EXPECT_TRUE(table.flag("ATIVO"));
    EXPECT_EQ(combo.text(), "Fornecedor") << "both show the same column";
    EXPECT_GE(combo.findText("ANTIGO"), 0) << "one may go back to it";
    table.post();
    table.first();
    EXPECT_LT(combo.findText("ANTIGO"), 0) << "another record doesn't get it";
    table.next();

    table.setReadOnly(true);
    QTest::keyClicks(&name, "X");
    EXPECT_EQ(name.text(), "SEGUNDO");
    table.moveBeforeFirst();
    EXPECT_EQ(name.text(), "");
}

// A known customer's name comes once his number is left, and the cursor waits in it already.
TEST_F(Row, WhatFillsAFieldThatWasJustEnteredIsTypedOver)
{
    QWidget window;
    Edit name(&window);
    name.bind(table, "NOME");
    table.edit();
    table.set("NOME", {});
    name.setFocus();
    table.set("NOME", "TERCEIRO");
    QTest::keyClicks(&name, "quarto");
    EXPECT_EQ(name.text(), "QUARTO");
    table.set("NOME", "QUINTO"); // while somebody is typing
    QTest::keyClicks(&name, "s");
    EXPECT_EQ(name.text(), "QUINTOS");
    name.selectAll();
    name.setValue("SEXTO"); // by the window, not by the row
    QTest::keyClicks(&name, "oitavo");
    EXPECT_EQ(name.text(), "OITAVO");
    name.selectAll();
    table.post(); // the row is shown again
    EXPECT_EQ(name.selectedText(), "OITAVO");
}

TEST_F(Row, AnAmountIsCorrectedWithoutItsPoints)
{
    Edit edit;
    edit.bind(table, "VALOR");
    table.edit();
    const struct
    {
        int cursor;
        Qt::Key key;
        const char *after;
    } cases[] = {{2, Qt::Key_Delete, "134,50"},
                 {5, Qt::Key_0, "12.340,50"},
                 {2, Qt::Key_Backspace, "234,50"},
                 {1, Qt::Key_Delete, "134,50"}}; // on the far side of the point
    for (const auto &[cursor, key, after] : cases) {
        table.set("VALOR", "1234,5");
        edit.setCursorPosition(cursor);
        QTest::keyClick(&edit, key);
        leave(edit);
        EXPECT_EQ(edit.text(), after);
    }
    table.set("VALOR", "1234,5");
    edit.setSelection(8, -8); // as it stands when one enters
    QTest::keyClick(&edit, Qt::Key_Right);
    QTest::keyClick(&edit, Qt::Key_Backspace);
    QTest::keyClicks(&edit, "7");
    leave(edit);
    EXPECT_EQ(edit.text(), "1.234,57");
    table.set("VALOR", "1234,5");
    edit.setSelection(2, 1);
    QTest::keyClick(&edit, Qt::Key_X, Qt::ControlModifier);
    leave(edit);
    EXPECT_EQ(edit.text(), "134,50");
    edit.setCursorPosition(0);
    QApplication::clipboard()->setText("12.5");
    QTest::keyClick(&edit, Qt::Key_V, Qt::ControlModifier);
    EXPECT_FALSE(edit.problem().isEmpty()) << "what is pasted keeps its points";
    MemoryTable bands{{.name = "FIM", .type = Column::Type::Number}};
    bands.open();
    bands.append({{"FIM", 1000}});
    bands.edit();
    edit.bind(bands, "FIM");
    edit.selectAll();
    QTest::keyClicks(&edit, "1.000.000");
    EXPECT_EQ(bands.value("FIM"), 1e6) << "typed points stay, also after what stood there before";
}

TEST(Money, HasItsPlaces)
{
    MoneyEdit edit;
    edit.places(4).setMoney(Money::fromParts(123456));
    EXPECT_EQ(edit.text(), "12,3456");
    edit.setText("1.500,00");
    EXPECT_EQ(edit.money(), Money(1500));
    edit.noNegatives().setText("-5");
    EXPECT_FALSE(edit.problem().isEmpty());
    edit.setMoney(Money(500));
    EXPECT_EQ(edit.text(), "500,00") << "beyond the cents only what there is";

    MoneyEdit reais;
    paste(reais, "R$ 2 500,00");
    EXPECT_EQ(reais.money(), Money(2500));
    for (const char *two : {"2 x 500,00", "150\t200", "150\n200\n"}) {
        reais.clear();
        paste(reais, two);
        EXPECT_FALSE(reais.problem().isEmpty()) << "two numbers aren't one: " << two;
    }
    reais.clear();
    const std::pair<const char *, bool> typed[] = {
        {"10,55", true}, {"10,5500", true}, {"10,555", false}, {"1.2345", false}, {"1.234,5", true}};
    for (const auto &[text, fits] : typed) {
        reais.setText(text);
        EXPECT_EQ(reais.problem().isEmpty(), fits) << text;
    }
}

} // namespace
