#include "base/message.h"
#include "data/memorytable.h"
#include "ui/bar.h"
#include "ui/controls.h"
#include "ui/keyboard.h"
#include "ui/messagebox.h"
#include "ui/style.h"
#include "ui/usualtexts.h"
#include "ui/window.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QHeaderView>
#include <QLabel>
#include <QMenu>
#include <QMimeData>
#include <QTabBar>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>

namespace {

struct Sample : Window
{
    CONTROLS(Edit, edtCidade, edtNome) // not as one reads them
    CONTROLS(CheckBox, cbxAtivo)
    CONTROLS(Button, BtGravar, BtCancelar)
    Page page{this};
    QList<int> keys;
    using Window::focusNext;

    Sample()
    {
        page.row(edtNome.label("Nome").important(), edtCidade.label("Cidade"))
            .row(cbxAtivo, BtGravar, BtCancelar.cancels());
        (new QVBoxLayout(this))->addWidget(&page);
        page.show();
    }
    void FormKeyDown(int &key, Qt::KeyboardModifiers) override
    {
        keys << key;
        if (key == 113) key = 0;
    }
    void FormKeyPress(QChar &key) override
    {
        if (key == u'\r') key = {}, focusNext();
    }
};

constexpr int aGlance = 150; // milliseconds

struct Shown : testing::Test
{
    Message::Script said;
    Sample form;
    Shown()
    {
        form.show();
        form.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&form));
        form.edtNome.setFocus();
    }
    static void click(const QWidget &there) // as a hand does, whatever stands there by now
    {
        const QPoint where = there.mapToGlobal(there.rect().center());
        const QWidget *window = QApplication::topLevelAt(where);
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, window->mapFromGlobal(where));
    }
};

TEST_F(Shown, HearsOfKeysFirstAndOnce)
{
    QStringList heard;
    form.edtNome.onKey([&](int &key) { heard << QString::number(key); });
    QTest::keyClick(&form.edtNome, Qt::Key_F2); // consumed
    QTest::keyClick(&form.edtNome, Qt::Key_F3); // goes on to the field, which leaves it to its parents
    QTest::keyClick(&form.edtNome, Qt::Key_1, Qt::KeypadModifier);
    EXPECT_THAT(form.keys, testing::ElementsAre(113, 114, 97));
    EXPECT_THAT(heard, testing::ElementsAre("114", "97"));
}

TEST_F(Shown, TheNumberBlockWritesAlsoWithItsLightOff)
{
    form.edtCidade.setText("CAMPINAS");
    const auto press = [&](int key, Qt::KeyboardModifiers with) {
        QKeyEvent event(QEvent::KeyPress, key, with);
        QApplication::sendEvent(form.focusWidget(), &event);
    };
    for (const int key : {Qt::Key_Down, Qt::Key_Up, Qt::Key_Delete, Qt::Key_End}) // 2 8 , 1
        press(key, Qt::KeypadModifier);
    EXPECT_EQ(form.edtNome.text(), "28,1");
    press(Qt::Key_Home, {});
    press(Qt::Key_Delete, {});
    press(Qt::Key_End, Qt::KeypadModifier | Qt::ShiftModifier); // as 1 is with the light on: marks the rest
    EXPECT_EQ(form.edtNome.selectedText(), "8,1");
    EXPECT_EQ(form.edtCidade.text(), "CAMPINAS");
}

TEST_F(Shown, WhoClicksIntoASearchOrTheNumberOfAHouseTypesItAnew)
{
    for (Edit *field : {&form.edtNome, &form.edtCidade.anew()}) {
        field->setText("310");
        field->focus(); // all of it is marked, and the click takes the mark away
        QTest::mouseClick(field, Qt::LeftButton, {}, field->rect().center());
        QTest::keyClicks(field, "5");
    }
    EXPECT_EQ(form.edtNome.text(), "3105") << "of a text a click says where to correct it";
    EXPECT_EQ(form.edtCidade.text(), "5");
}

TEST_F(Shown, WhoClicksIntoAnAmountTypesItAnew)
{
    MoneyEdit amount(&form);
    amount.show();
    const auto press = [&] { QTest::mousePress(&amount, Qt::LeftButton, {}, {3, 3}); };
    const auto click = [&] { QTest::mouseClick(&amount, Qt::LeftButton, {}, {3, 3}); };
    const auto atItsBeginning = [&] {
        amount.setCursorPosition(0);
        const QPoint there = amount.inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
        QTest::mouseClick(&amount, Qt::LeftButton, {}, there);
    };
    const auto twice = [&] {
        click(), QTest::mouseDClick(&amount, Qt::LeftButton, {}, {3, 3});
        QTest::mouseRelease(&amount, Qt::LeftButton, {}, {3, 3});
    };
    const auto unsteadily = [&](QEvent::Type presses) { // while the hand is still moving
        amount.setCursorPosition(2);
        QPoint at = amount.inputMethodQuery(Qt::ImCursorRectangle).toRect().center() + QPoint(2, 0);
        for (const QEvent::Type type : {presses, QEvent::MouseMove, QEvent::MouseButtonRelease}) {
            QMouseEvent event(type, at, amount.mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, {});
            QApplication::sendEvent(&amount, &event);
            if (type == presses) at += QPoint(4, 0);
        }
    };
    const auto toTheEnd = [&] { click(), QTest::keyClick(&amount, Qt::Key_End, Qt::ShiftModifier); };
    const auto menu = [&] { // takes the button's release, and may paste
        QContextMenuEvent asked(QContextMenuEvent::Mouse, {3, 3}, amount.mapToGlobal(QPoint(3, 3)));
        QApplication::sendEvent(&amount, &asked);
        if (QWidget *popup = QApplication::activePopupWidget()) popup->close();
    };
    const auto lookElsewhere = [&] { // at another program, from where one brings a number
        QFocusEvent back(QEvent::FocusIn, Qt::ActiveWindowFocusReason);
        QApplication::sendEvent(&amount, &back);
    };
    const auto readTwice = [&] { // on the way through a long number
        amount.selectAll();
        QTest::keyClicks(&amount, "7");
        lookElsewhere();
        lookElsewhere();
    };
    const struct
    {
        const char *before;
        Qt::FocusReason came;
        std::function<void()> clicks;
        const char *after;
    } cases[] = {{"0,00", Qt::MouseFocusReason, click, "15"},
                 {"1.234,50", Qt::MouseFocusReason, click, "15"},
                 {"1.234,50", Qt::TabFocusReason, click, "15"}, // the cursor was there already
                 {"0,00", Qt::MouseFocusReason, menu, "15"},
                 {"0,00", Qt::MouseFocusReason, [&] { click(), click(); }, "15"},
                 {"1.234,50", Qt::MouseFocusReason, [&] { click(), click(); }, "15"}, // beside it
                 {"1.234,50", Qt::MouseFocusReason, [&] { click(), atItsBeginning(); }, "151234,50"}, // to correct it
                 {"1.234,50", Qt::MouseFocusReason, [&] { click(), click(), menu(); }, "15"},
                 {"1.234,50", Qt::MouseFocusReason, [&] { click(), lookElsewhere(), click(); }, "15"},
                 {"0,00", Qt::MouseFocusReason, [&] { unsteadily(QEvent::MouseButtonPress); }, "15"},
                 {"12,50", Qt::MouseFocusReason, [&] { click(), unsteadily(QEvent::MouseButtonDblClick); }, "15"},
                 {"1.234,50", Qt::MouseFocusReason, toTheEnd, "15"},
                 {"12,50", Qt::MouseFocusReason, [&] { press(), lookElsewhere(); }, "15"}, // at a message
                 {"0,00", Qt::TabFocusReason, readTwice, "715"},
                 {"1.234,50", Qt::MouseFocusReason, twice, "15"}};
    for (const auto &[before, came, clicks, after] : cases) {
        form.edtNome.setFocus();
        amount.setText(before);
        amount.repaint(); // puts it at the right
        amount.setFocus(came);
        clicks();
        QTest::keyClicks(&amount, "15");
        EXPECT_EQ(amount.text(), after) << before << ' ' << int(came);
    }
    amount.setText("0,00");
    for (const char *text : {"150", "João"}) {
        QMimeData dragged;
        dragged.setText(text);
        QDragEnterEvent enter({3, 3}, Qt::CopyAction, &dragged, Qt::LeftButton, {});
        QDropEvent drop({3, 3}, Qt::CopyAction, &dragged, Qt::LeftButton, {});
        QApplication::sendEvent(&amount, &enter);
        QApplication::sendEvent(&amount, &drop);
        EXPECT_EQ(amount.text(), "150") << "a name clears nothing";
    }
}

TEST_F(Shown, AFieldsMenuHasItsSearchWhereOneCanType)
{
    int searches = 0;
    form.edtNome.onSearch([&] { ++searches; });
    form.edtNome.inMenu("Pesquisar Cliente");
    for (const bool locked : {false, true}) {
        form.edtNome.readOnly(locked);
        QContextMenuEvent asked(QContextMenuEvent::Keyboard, {3, 3}, form.edtNome.mapToGlobal(QPoint(3, 3)));
        QApplication::sendEvent(&form.edtNome, &asked);
        auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        menu->actions().last()->trigger();
        menu->close();
    }
    EXPECT_EQ(searches, 1);
}

TEST_F(Shown, AClickBesideAFieldsMenuGoesToTheNextField)
{
    QContextMenuEvent asked(QContextMenuEvent::Mouse, {3, 3}, form.mapToGlobal(form.rect().bottomRight()));
    QApplication::sendEvent(&form.edtNome, &asked);
    QWidget *menu = QApplication::activePopupWidget();
    ASSERT_TRUE(menu);
    const QPoint next = form.edtCidade.mapToGlobal(QPoint(3, 3));
    QTest::mouseClick(menu->windowHandle(), Qt::LeftButton, {}, menu->mapFromGlobal(next)); // it takes all clicks
    EXPECT_EQ(form.focusWidget(), &form.edtCidade) << "else what is typed for it replaces the name";
}

TEST_F(Shown, AClickBesideAnOpenListTakesWhatWasTypedInIt)
{
    ComboBox payer(&form);
    payer.choices({"REMETENTE", "DESTINATÁRIO"}).show();
    payer.setText("REMETENTE");
    for (const auto &[key, chosen] : {std::pair(Qt::Key_Down, "REMETENTE"), std::pair(Qt::Key_D, "DESTINATÁRIO")}) {
        payer.showPopup();
        QTest::keyClick(payer.view(), key);
        if (key == Qt::Key_D) QTest::keyClick(payer.view(), Qt::Key_X); // a slip
        QWidget *list = QApplication::activePopupWidget();
        ASSERT_TRUE(list);
        const QPoint next = form.edtCidade.mapToGlobal(QPoint(3, 3));
        QTest::mouseClick(list->windowHandle(), Qt::LeftButton, {}, list->mapFromGlobal(next));
        EXPECT_EQ(payer.text(), chosen);
        EXPECT_EQ(form.focusWidget(), &form.edtCidade);
    }
}

TEST_F(Shown, AMouseThatIsLetGoOnAnOpenListChoosesNothing)
{
    ComboBox payer(&form, "edtPagador");
    payer.choices({"REMETENTE", "DESTINATÁRIO"}).show();
    for (const auto &[typed, chosen] : {std::pair("", "REMETENTE"), std::pair("d", "DESTINATÁRIO")}) {
        payer.setText("REMETENTE");
        payer.showPopup();
        QWidget &list = *payer.view()->viewport();
        for (const char *key = typed; *key; ++key) QTest::keyClick(payer.view(), *key);
        for (const int row : {0, 1, *typed ? 0 : 1})
            QTest::mouseMove(&list, payer.view()->visualRect(payer.model()->index(row, 0)).center());
        QTest::keyClick(payer.view(), Qt::Key_Tab);
        EXPECT_EQ(payer.text(), chosen);
    }
}

TEST_F(Shown, AnUnsteadyClickInARemarkMarksNoLetterThatTheNextKeyWouldReplace)
{
    Memo remark(&form);
    remark.resize(300, 80);
    remark.show();
    remark.setText("AVARIADO");
    const QPoint start = remark.viewport()->mapTo(&form, remark.cursorRect().center());
    QTest::mousePress(form.windowHandle(), Qt::LeftButton, {}, start);
    QTest::mouseMove(form.windowHandle(), start + QPoint(9, 0));
    QTest::mouseRelease(form.windowHandle(), Qt::LeftButton, {}, start + QPoint(9, 0));
    QTest::keyClicks(&remark, "x");
    EXPECT_EQ(remark.text(), "xAVARIADO");
}

TEST_F(Shown, ADateIsTypedAnewAfterItsCalendar)
{
    DateEdit day(&form);
    day.show();
    day.setDate({2026, 6, 15});
    day.setFocus();
    day.actions().first()->trigger();
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    EXPECT_TRUE(QTest::qWaitFor([&] { return day.selectedText() == day.text(); })) << "else it would keep its year";
    day.actions().first()->trigger();
    QTest::keyClick(QApplication::focusWidget(), '2');
    QTest::keyClicks(&day, "50127");
    EXPECT_EQ(day.date(), QDate(2027, 1, 25)) << "typed with the calendar still open";
}

TEST_F(Shown, TheKeyThatSavesTakesWhatIsMarkedInAnOpenList)
{
    MemoryTable towns{{.name = "NOME", .size = 20}};
    for (const char *name : {"BAURU", "CAMPINAS"}) towns.append({{"NOME", name}});
    towns.first();
    ComboBox kind(&form);
    LookupBox town(&form);
    UsualTexts registration(&form);
    DateEdit day(&form);
    kind.choices({"Cliente", "Fornecedor"});
    town.lists(towns, "NOME");
    registration.offers({"ISENTO"});
    day.setDate({2026, 6, 15});
    form.keys.clear();
    for (QWidget *field : std::initializer_list<QWidget *>{&kind, &town, &registration, &day}) {
        field->show();
        field->setFocus();
        QTest::keyClick(field, Qt::Key_Down, Qt::AltModifier);
        const auto list = [] {
            QWidget *popup = QApplication::activePopupWidget();
            return popup && popup->focusWidget() ? popup->focusWidget() : popup;
        };
        ASSERT_TRUE(list());
        QTest::keyClick(list(), field == &registration ? Qt::Key_F2 : Qt::Key_Down);
        ASSERT_TRUE(list()) << "F2 may have opened it";
        QTest::keyClick(list(), Qt::Key_F5);
        EXPECT_FALSE(list());
    }
    EXPECT_EQ(kind.text(), "Cliente");
    EXPECT_EQ(town.text(), "CAMPINAS");
    EXPECT_EQ(registration.text(), "ISENTO");
    EXPECT_EQ(day.date(), QDate(2026, 6, 22));
    EXPECT_EQ(form.keys.count(116), 4) << "and is for the window";
}

TEST_F(Shown, WhatIsTypedInTheListOfUsualTextsCounts)
{
    UsualTexts registration(&form);
    registration.offers({"ISENTO", "Não Contribuinte"}).show();
    for (const auto &[typed, taken] : {std::pair("110042490114", "110042490114"), {"inao", "Não Contribuinte"}}) {
        registration.clear();
        registration.setFocus();
        registration.actions().first()->trigger();
        for (const char *key = typed; *key; ++key) {
            QWidget *list = QApplication::activePopupWidget();
            QTest::keyClick(list ? list : &registration, *key);
        }
        if (QWidget *list = QApplication::activePopupWidget()) QTest::keyClick(list, Qt::Key_Tab);
        EXPECT_EQ(registration.text(), taken);
    }
}

TEST_F(Shown, AFieldIsLeftOnceAlsoForAListOrAnotherPage)
{
    int left = 0;
    form.edtNome.onExit([&] { ++left; });
    ComboBox kind(&form);
    kind.choices({{"Entrada", "E"}, {"Saída", "S"}}).show();
    kind.setFocus();
    kind.showPopup(); // by the same click
    EXPECT_TRUE(QTest::qWaitFor([&] { return left > 0; })) << "else nothing follows from what was typed there";
    kind.hidePopup();
    form.edtCidade.setFocus();
    QCoreApplication::processEvents();
    EXPECT_EQ(left, 1);

    Page first(nullptr, "a"), second(nullptr, "b");
    Pages pages(&form);
    Edit document, place;
    left = 0;
    document.onExit([&] { ++left; });
    form.layout()->addWidget(&pages.page(first.row(document), "A").page(second.row(place), "B"));
    pages.show();
    QCoreApplication::processEvents();
    document.setFocus();
    QCoreApplication::processEvents();
    ASSERT_TRUE(document.hasFocus());
    form.edtNome.onExit({}); // on the cursor's way
    pages.activate(second); // by a click on its name
    QCoreApplication::processEvents();
    EXPECT_EQ(left, 1);
}

TEST_F(Shown, ArrowsChooseAlsoWhereNothingIsChosen)
{
    RadioGroup kind(&form);
    kind.choices({{"Entrada", "E"}, {"Saída", "S"}});
    kind.show();
    for (const char *record : {"first", "next"}) {
        kind.setIndex(-1);
        kind.setFocus();
        QTest::keyClick(form.focusWidget(), Qt::Key_Right);
        EXPECT_EQ(kind.value(), "S") << record;
    }
}

TEST_F(Shown, ArrowsReachTheChoicesOfAColumn)
{
    RadioGroup order(&form);
    order.choices({"Vencimento", "Fornecedor", "Valor"}).inColumn().setIndex(0);
    order.show();
    order.setFocus();
    QStringList chosen;
    for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Right, Qt::Key_Right, Qt::Key_Left}) {
        QTest::keyClick(form.focusWidget(), key);
        chosen << order.value().toString();
    }
    EXPECT_EQ(chosen, QStringList({"Fornecedor", "Valor", "Valor", "Fornecedor"}));
}

TEST_F(Shown, EnterGoesOnAndPressesButtons)
{
    int pressed = 0;
    form.BtGravar.onClick([&] { ++pressed; });
    QTest::keyClick(&form.edtNome, Qt::Key_Return);
    EXPECT_EQ(form.focusWidget(), &form.edtCidade);
    form.BtGravar.setFocus();
    QTest::keyClick(&form.BtGravar, Qt::Key_Return);
    EXPECT_EQ(pressed, 1);
    EXPECT_TRUE(form.isVisible());
}

TEST_F(Shown, AnEnterHitTwiceOnAMessagePressesNothingBehindItAndOneBehindAWindowDoes)
{
    int pressed = 0;
    form.BtGravar.onClick([&] { ++pressed; });
    const auto enter = [](QWidget &widget, quint64 when) {
        QKeyEvent key(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        key.setTimestamp(when);
        QApplication::sendEvent(&widget, &key);
    };
    QDialog message;
    Window aside;
    form.BtGravar.setFocus();
    enter(message, 5000);
    enter(form.BtGravar, 5100);
    EXPECT_EQ(pressed, 0);
    enter(aside, 6000);
    enter(form.BtGravar, 6100);
    EXPECT_EQ(pressed, 1);
}

TEST_F(Shown, WhatIsTypedBehindASearchReplacesWhatStandsInTheNextField)
{
    form.edtCidade.setText("CAMPINAS");
    QDialog search;
    search.show();
    search.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&search));
    form.focusNext(); // the screen gives the keyboard back a moment later
    search.hide();
    form.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    QTest::keyClicks(form.focusWidget(), "RIO");
    EXPECT_EQ(form.edtCidade.text(), "RIO");
}

TEST_F(Shown, WhatIsTypedOnAPageThatWasJustTurnedGoesThereAndReplacesWhatStands)
{
    Page weight, other;
    Edit edtPeso, edtOutro;
    weight.row(edtPeso);
    other.row(edtOutro);
    Pages pages(&form);
    form.layout()->addWidget(&pages.page(weight, "Peso").page(other, "Outro"));
    pages.show();
    QCoreApplication::processEvents();
    edtPeso.setText("12,50");
    edtPeso.setFocus();
    pages.activate(other); // by a click on its name
    pages.activate(weight);
    QTest::keyClicks(form.focusWidget(), "30");
    EXPECT_EQ(edtPeso.text(), "30");

    form.edtNome.setFocus(); // above the pages
    QTest::mouseClick(pages.tabBar(), Qt::LeftButton, {}, pages.tabBar()->tabRect(1).center());
    QCoreApplication::processEvents();
    QTest::keyClicks(form.focusWidget(), "1066");
    EXPECT_EQ(edtOutro.text(), "1066");
    EXPECT_EQ(form.edtNome.text(), "");

    form.edtNome.setFocus();
    QTest::mouseClick(pages.tabBar(), Qt::LeftButton, {}, pages.tabBar()->rect().center()); // beside the titles
    QCoreApplication::processEvents();
    EXPECT_EQ(form.focusWidget(), &form.edtNome);

    QWheelEvent touched({5, 5}, {5, 5}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(pages.tabBar(), &touched);
    EXPECT_EQ(pages.currentWidget(), &other);
}

TEST_F(Shown, AClickOnAFieldsNameLeadsToTheField)
{
    ComboBox kind(&form); // shows no record: a filter of a report
    Page filter(&form);
    form.layout()->addWidget(&filter.row(kind.choices({{"Entrada", "E"}, {"Saída", "S"}}).label("Tipo")));
    filter.show();
    QCoreApplication::processEvents();
    for (QLabel *name : filter.findChildren<QLabel *>()) QTest::mouseClick(name, Qt::LeftButton);
    EXPECT_EQ(form.focusWidget(), &kind);

    form.edtNome.setFocus();
    for (const char *typed : {"RIO", " CLARO"}) { // the second click is in the midst of typing there
        for (QLabel *name : form.findChildren<QLabel *>())
            if (name->buddy() == &form.edtCidade) QTest::mouseClick(name, Qt::LeftButton);
        QTest::keyClicks(form.focusWidget(), typed);
    }
    EXPECT_EQ(form.edtCidade.text(), "RIO CLARO");

    QLineEdit file; // in the window that asks for one
    QLabel fileName;
    fileName.setBuddy(&file);
    QMouseEvent click(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, {});
    EXPECT_NO_THROW(qApp->QApplication::notify(&fileName, &click));

    MoneyEdit weight(&form);
    Button calculate(&form);
    Page cargo(&form);
    calculate.action({}, "calculadora", [&] { weight.setMoney(12); });
    form.layout()->addWidget(&cargo.row(together(weight, calculate)));
    cargo.show();
    QCoreApplication::processEvents();
    calculate.setFocus(); // as by the mouse
    calculate.click();
    EXPECT_EQ(form.focusWidget(), &weight) << "Enter would press the little button again";
}

TEST_F(Shown, ThePagesOfTheNextRecordAreEnteredAtTheirFirstField)
{
    Page record(&form), goods, receiver;
    Edit edtPeso, edtCnpj, edtObs;
    Pages pages;
    goods.row(edtPeso);
    receiver.row(edtCnpj).row(edtObs);
    record.row(pages.page(goods, "Mercadoria").page(receiver, "Recebedor"));
    form.layout()->addWidget(&record);
    record.show();
    const auto turn = [&](int page) {
        QCoreApplication::processEvents();
        QTest::mouseClick(pages.tabBar(), Qt::LeftButton, {}, pages.tabBar()->tabRect(page).center());
        QCoreApplication::processEvents();
    };
    turn(1);
    edtObs.setFocus();
    turn(0);
    turn(1);
    EXPECT_EQ(form.focusWidget(), &edtObs) << "he goes on where he was";
    turn(0);
    record.beginRecord();
    turn(1);
    EXPECT_EQ(form.focusWidget(), &edtCnpj);
}

TEST_F(Shown, ABarCodeReaderAddsOneNumberAfterTheOther)
{
    QStringList added;
    NumberEdit number(&form);
    Button add(&form), takeOff(&form);
    Page list(&form);
    takeOff.action("Retirar", "remover", [] {});
    add.action("Incluir", "adicionar", [&] {
        added << number.text();
        number.setText("0");
        number.focus();
    });
    list.row(together(number, add, takeOff));
    form.layout()->addWidget(&list);
    list.show();
    number.focus();
    for (const char key : std::string("1065\r1066\r1067\r")) QTest::keyClick(form.focusWidget(), key);
    EXPECT_THAT(added, testing::ElementsAre("1065", "1066"));
    EXPECT_EQ(number.text(), "1067") << "the save asks about it";
    QTest::qWait(aGlance);
    for (int i = 0; i < 3; ++i) click(add);
    EXPECT_EQ(added.size(), 3) << "who clicks once more doesn't mean the number that is proposed by then";
    QTest::keyClicks(form.focusWidget(), "1070");
    EXPECT_EQ(number.text(), "1070");
    click(add);
    EXPECT_EQ(added.size(), 4) << "he does mean what he has typed";
    click(takeOff);
    for (const char key : std::string("1080\r\r")) QTest::keyClick(form.focusWidget(), key);
    EXPECT_EQ(added.last(), "1080") << "the right one in its place";
    for (const char key : std::string("1090\r\b1\r\r")) QTest::keyClick(form.focusWidget(), key);
    EXPECT_EQ(added.last(), "1091") << "the slip was seen on the button";
}

TEST_F(Shown, WhatIsTypedWhileTheProgramIsBusyReplacesWhatTheFieldBeforeBrings)
{
    form.edtNome.onExit([&] { form.edtCidade.setValue("CAMPINAS"); });
    for (const char key : {'1', '\r', 'R', 'I', 'O'}) QTest::keyClick(form.focusWidget(), key); // all at once
    QCoreApplication::processEvents();
    EXPECT_EQ(form.edtCidade.text(), "RIO");
}

TEST_F(Shown, LeavingAFieldChecksItUnlessOneCancels)
{
    int left = 0;
    form.edtNome.check([](const QString &text) { return text != u"errado"; }, "Nome errado").onExit([&] { ++left; });
    const auto go = [](QWidget &widget) {
        widget.setFocus();
        QCoreApplication::processEvents();
    };
    form.edtNome.setText("errado");
    go(form.BtCancelar);
    EXPECT_TRUE(said.texts().isEmpty());
    go(form.edtNome);
    go(form.edtCidade);
    EXPECT_EQ(said.last(), "Nome errado");
    EXPECT_EQ(form.focusWidget(), &form.edtNome) << "the cursor is back";
    EXPECT_EQ(left, 0);
    form.edtNome.setText("certo");
    go(form.edtCidade);
    EXPECT_EQ(left, 1);
}

// As when he gives up the window that has opened for an unknown number.
TEST_F(Shown, WhoIsLedBackToAFieldHasNotLeftItForTheSave)
{
    QWidget opened;
    opened.show();
    form.edtNome.onExit([&] {
        opened.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&opened));
        form.edtNome.focus();
    });
    for (const bool byClick : {false, true}) {
        form.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
        if (byClick) form.BtGravar.setFocus();
        EXPECT_FALSE(Keyboard::leaveFor(form.BtGravar)) << byClick;
    }
    form.edtNome.onExit({});
}

TEST_F(Shown, TheFieldWithTheCursorHasItsColour)
{
    const auto colour = [](QWidget &widget) {
        const QImage image = widget.grab().toImage();
        return image.pixelColor(image.width() / 2, 4);
    };
    EXPECT_EQ(colour(form.edtNome), QColor(0x86F09E));
    EXPECT_EQ(colour(form.edtCidade), QColor(Qt::white));
    form.edtCidade.setFocus();
    EXPECT_EQ(colour(form.edtCidade), QColor(0xAEE4FF));
    EXPECT_EQ(colour(form.edtNome), QColor(Qt::white));
}

TEST_F(Shown, AltF4ClosesNothing)
{
    Keyboard::refuseAltF4();
    QTest::keyClick(&form.edtNome, Qt::Key_F4, Qt::AltModifier);
    EXPECT_EQ(said.last(),
              QString::fromUtf8("Ops. Alt + F4 não é permitido nesta tela\r\n\r\n              ¯\\(°_o)/¯  "));
    EXPECT_TRUE(form.isVisible());
}

TEST_F(Shown, AClickTooManyIsNotForWhatStandsThereNow)
{
    QTest::qWait(aGlance);
    QStringList pressed;
    Button next(&form);
    next.onClick([&] { pressed << "next"; });
    form.BtGravar.onClick([&] {
        pressed << "save";
        next.setGeometry(form.BtGravar.geometry()), next.show(), next.raise();
    });
    for (int i = 0; i < 3; ++i) click(form.BtGravar);
    EXPECT_EQ(pressed, QStringList{"save"});
    QTest::qWait(QApplication::doubleClickInterval() + aGlance);
    for (int i = 0; i < 3; ++i) click(next);
    EXPECT_EQ(pressed.mid(1), QStringList(3, "next")) << "one by one through the records";

    QWidget list(nullptr, Qt::Popup);
    list.setGeometry(QRect(form.mapToGlobal(QPoint()), form.size()));
    list.show();
    click(form.cbxAtivo); // a row in front of it
    list.hide();
    click(form.cbxAtivo);
    EXPECT_FALSE(form.cbxAtivo.isChecked());
    click(next);
    EXPECT_EQ(pressed.size(), 5) << "a quick hand, elsewhere";
}

TEST_F(Shown, AClickThatWaitedIsNotForAButtonThatCameMeanwhile)
{
    int pressed = 0;
    Button next(&form);
    next.onClick([&] { ++pressed; });
    next.show();
    click(next);
    EXPECT_EQ(pressed, 0);
    QTest::qWait(aGlance);
    click(next);
    EXPECT_EQ(pressed, 1);
}

TEST_F(Shown, AKeyThatIsHeldDownCommandsOnce)
{
    const auto f5 = [&](QEvent::Type type, quint64 when) {
        QKeyEvent event(type, Qt::Key_F5, Qt::NoModifier);
        event.setTimestamp(when);
        QApplication::sendEvent(form.focusWidget(), &event);
        return form.keys.size();
    };
    f5(QEvent::KeyRelease, 700);
    EXPECT_EQ(f5(QEvent::KeyPress, 700), 0) << "it is held down";
    EXPECT_EQ(f5(QEvent::KeyPress, 800), 1);
}

TEST_F(Shown, AFingerThatStaysOnEnterGoesToTheNextField)
{
    const auto enter = [&](QEvent::Type type, quint64 when) {
        QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier, "\r");
        event.setTimestamp(when);
        QApplication::sendEvent(form.focusWidget(), &event);
        return form.focusWidget();
    };
    const auto repeat = [&](quint64 when) { return enter(QEvent::KeyRelease, when), enter(QEvent::KeyPress, when); };
    EXPECT_EQ(enter(QEvent::KeyPress, 5000), &form.edtCidade);
    for (const int held : {500, 533, 566}) EXPECT_EQ(repeat(5000 + held), &form.edtCidade);
    EXPECT_EQ(repeat(6100), &form.cbxAtivo) << "he runs through them";

    form.edtNome.setFocus();
    EXPECT_EQ(enter(QEvent::KeyPress, 9000), &form.edtCidade);
    EXPECT_EQ(repeat(9000), &form.cbxAtivo) << "he pressed it twice, and a remote desktop brought both together";
}

TEST(Keys, InAMemoEnterGoesOnAndCtrlEnterBreaksTheLine)
{
    Sample window;
    Memo memo(&window);
    window.page.row(memo);
    window.show();
    memo.setFocus();
    QTest::keyClick(&memo, Qt::Key_Return, Qt::ControlModifier);
    QTest::keyClick(&memo, Qt::Key_Return, Qt::ShiftModifier);
    QTest::keyClick(&memo, Qt::Key_Return);
    EXPECT_EQ(memo.text(), "\n\n");
    EXPECT_EQ(window.focusWidget(), &window.edtNome);
}

TEST(Keys, WhoGoesOnWritingBehindAnEnterInARemarkHasBegunANewLine)
{
    Sample window;
    Memo remark(&window);
    ComboBox payer(&window);
    Button save(&window);
    int saved = 0;
    save.onClick([&] { ++saved; });
    payer.choices({"REMETENTE", "DESTINATÁRIO", "RECEBEDOR"});
    window.page.row(remark, payer, save);
    window.show();
    const auto types = [&](const std::string &text) {
        for (const char key : text) QTest::keyClick(window.focusWidget(), key);
        return remark.text();
    };
    payer.setText("REMETENTE");
    remark.setFocus();
    EXPECT_EQ(types("Fragil\rDevolver o canhoto"), "Fragil\nDevolver o canhoto");
    EXPECT_EQ(payer.text(), "REMETENTE") << "the D has chosen another one at first";
    QTest::qWait(QApplication::keyboardInputInterval() + 1); // for the list it would be the same word
    types("\rdestinatario\r");
    EXPECT_EQ(payer.text(), "DESTINATÁRIO") << "and so it does where nothing else follows";
    EXPECT_EQ(window.focusWidget(), &save);

    remark.setFocus();
    remark.moveCursor(QTextCursor::End);
    types("\r");
    QTest::keyClick(window.focusWidget(), Qt::Key_Backspace);
    EXPECT_EQ(types("rem"), "Fragil\nDevolver o canhoto") << "he empties the choice before he types another one";
    EXPECT_EQ(payer.text(), "REMETENTE");

    remark.setFocus();
    types("\r\r");
    payer.setFocus();
    EXPECT_EQ(types("fob"), "Fragil\nDevolver o canhoto") << "a message has led him back to the choice";

    payer.hide();
    remark.setFocus();
    EXPECT_EQ(types("\r2 vias"), "Fragil\nDevolver o canhoto\n2 vias");
    EXPECT_EQ(saved, 0);
    types("\r ");
    EXPECT_EQ(saved, 1) << "a space alone still presses it";
}

TEST(Keys, TabStopsWhereSomethingCanBeDoneAndFirstAtTheButtonThatEndsTheWork)
{
    MemoryTable person{{.name = "NOME"}}, none{{.name = "ITEM"}};
    person.append({{"NOME", "ANA"}});
    none.open();
    Window window;
    Bar bar(&window);
    Edit name(&window, "name"), city(&window, "city");
    Grid items(&window, "items");
    Button pay(&window, "pay"), cheque(&window, "cheque"), ok(&window, "ok"), leave(&window, "leave");
    Page page(&window);
    page.row(name.bind(person, "NOME").onSearch([] {}), city).row(items.shows(none));
    bar.left(cheque).left(pay).right(ok).right(leave);
    auto *layout = new QVBoxLayout(&window);
    layout->addWidget(&page);
    layout->addWidget(&bar);
    page.show();
    window.show();
    const auto way = [&] {
        QStringList stops;
        for (city.setFocus(); stops.isEmpty() || window.focusWidget() != &city;) {
            stops << window.focusWidget()->objectName();
            QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
        }
        return stops.join(u' ');
    };
    ok.main();
    EXPECT_EQ(way(), "city ok leave cheque pay") << "one only reads the name, and there are no items";
    ok.setProperty("main", false);
    pay.main();
    EXPECT_EQ(way(), "city cheque pay ok leave") << "a record's buttons, as one reads them";
    person.edit();
    none.append({{"ITEM", "S10"}});
    EXPECT_EQ(way(), "city items cheque pay ok leave name");
}

TEST_F(Shown, WhoTypesWhereOnlyASearchFillsTheFieldGetsThereWithHisWord)
{
    MemoryTable address{{.name = "CIDADE"}};
    address.append({});
    QStringList searched;
    form.edtCidade.bind(address, "CIDADE").readOnly().onSearch([&] {
        Sample search;
        search.edtNome.setFocus();
        QTimer::singleShot(50, &search, [&] { searched << search.edtNome.text(), search.close(); });
        search.exec();
    });
    address.edit();
    form.edtCidade.setFocus();
    QCoreApplication::processEvents();
    for (const char key : {'r', 'i', 'o', '\r'}) QTest::keyClick(form.focusWidget(), key);
    QCoreApplication::processEvents();
    EXPECT_EQ(searched, QStringList("rio")) << "who goes on at once does so there";
    EXPECT_EQ(form.focusWidget(), &form.edtCidade);
    QTest::keyClicks(&form.edtCidade, "cux\br");
    EXPECT_TRUE(QTest::qWaitFor([&] { return searched.size() == 2; }));
    EXPECT_EQ(searched.last(), "cur");

    form.edtCidade.readOnly(false).mask("9999999;0").byName().setValue("4113700");
    form.edtCidade.selectAll();
    QTest::keyClicks(&form.edtCidade, "rio x\bc");
    EXPECT_TRUE(QTest::qWaitFor([&] { return searched.size() == 3; }));
    EXPECT_EQ(searched.last(), "rio c") << "a name in place of its code";
    form.edtCidade.selectAll();
    QTest::keyClicks(&form.edtCidade, "3550308");
    EXPECT_EQ(form.edtCidade.text(), "3550308");
}

TEST_F(Shown, ALabelIsHiddenWithItsField)
{
    const auto labels = [&] {
        QStringList seen;
        for (QLabel *label : form.findChildren<QLabel *>())
            if (label->isVisible()) seen << label->text();
        return seen;
    };
    EXPECT_THAT(labels(), testing::UnorderedElementsAre("Nome *", "Cidade"));
    form.edtCidade.hide();
    EXPECT_THAT(labels(), testing::ElementsAre("Nome *"));
}

TEST_F(Shown, ATextThatComesLaterMovesNoField)
{
    Label status(&form);
    form.page.row(status);
    form.resize(900, 300);
    QTest::qWait(1);
    const QRect before = form.edtCidade.geometry();
    status.setText("Cancelada em 26/12/2026 por MARIA: O CLIENTE PEDIU UMA FATURA POR PEDIDO");
    QTest::qWait(1);
    EXPECT_EQ(form.edtCidade.geometry(), before);
}

TEST(Page, AWrappedTextThatComesLaterIsShownWhole)
{
    Page page;
    Edit field;
    Label text;
    text.setWordWrap(true);
    page.row(field).row(text);
    page.resize(600, 300);
    page.show();
    text.setText("O código no campo COD_TABELA não está cadastrado: 77");
    QCoreApplication::processEvents();
    EXPECT_GE(text.height(), text.heightForWidth(text.width()));
}

TEST(Page, IsAsWideAsTheColumnsOfItsList)
{
    MemoryTable rows;
    rows.define({{.name = "A", .size = 40}, {.name = "B", .size = 40}, {.name = "C", .size = 40}});
    rows.open();
    Window window;
    Grid grid(&window);
    Page page(&window);
    page.row(grid.shows(rows));
    (new QVBoxLayout(&window))->addWidget(&page);
    page.show();
    window.show();
    QTest::qWait(1);
    EXPECT_LE(grid.horizontalHeader()->length(), grid.viewport()->width());
}

TEST(Grid, DoesNotMoveItsDatasetWhenARowGoesAway)
{
    MemoryTable rows{{.name = "N", .type = Column::Type::Integer}};
    for (int n = 1; n <= 5; ++n) rows.append({{"N", n}});
    Grid grid;
    grid.shows(rows);
    rows.moveTo(1);
    rows.insert();
    rows.cancel();
    EXPECT_EQ(rows.integer("N"), 2) << "back where it was";
    rows.remove();
    EXPECT_EQ(rows.integer("N"), 3) << "on the next one";
    EXPECT_EQ(grid.currentIndex().row(), 1);
}

TEST(Window, WorksUnseenAndTellsErrors)
{
    Message::Script said;
    Sample form;
    form.BtGravar.onClick([&] {
        if (form.edtNome.isEmpty()) form.edtNome.refuse("Informe o nome");
        else throw std::runtime_error("disco cheio");
    });
    form.BtGravar.click();
    form.edtNome.setText("X");
    form.BtGravar.click();
    EXPECT_THAT(said.texts(), testing::ElementsAre("Informe o nome", "disco cheio"));
    EXPECT_EQ(form.focusWidget(), &form.edtNome);
}

TEST(Window, APageMayGoBeforeItsFields)
{
    Edit edit;
    {
        Window window;
        Page page(&window), inner(&window);
        Pages pages(&window);
        pages.page(inner.row(edit));
        page.row(pages);
    }
    EXPECT_EQ(edit.parent(), nullptr);
}

// Two messages from colleagues come again when the window beneath them closes, each while the other is in front.
TEST_F(Shown, NoTwoWindowsStandBeforeEachOther)
{
    Sample later;
    later.show();
    ASSERT_EQ(later.windowHandle()->transientParent(), form.windowHandle());
    form.hide();
    QCoreApplication::processEvents();
    later.activateWindow();
    ASSERT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &later; }));
    form.show();
    EXPECT_NE(form.windowHandle()->transientParent(), later.windowHandle()) << "and the program hangs";
}

TEST_F(Shown, TurnsThroughEveryInnerPageAgainAndAgain)
{
    Page first(nullptr, "a"), second(nullptr, "b"), outer, last(nullptr, "c");
    Pages inner(&form), pages(&form);
    outer.row(inner.page(first, "A").page(second, "B"));
    form.layout()->addWidget(&pages.page(outer, "Fora").page(last, "C"));
    pages.show();
    QString seen;
    for (const int step : {1, 1, 1, -1, -1, -1}) {
        Pages::turn(form, step);
        for (const Page *page : {&first, &second, &last})
            if (page->isVisible()) seen += page->objectName();
    }
    EXPECT_EQ(seen, "bcacba");
}

TEST_F(Shown, RestsDuringALongRun)
{
    ProgressBar bar(&form);
    form.BtGravar.setEnabled(false); // and stays so afterwards
    form.edtNome.setText("ANA");
    int steps = 0;
    {
        LongRun run(form, bar, 1000, &form.BtCancelar);
        EXPECT_FALSE(form.cbxAtivo.isEnabled());
        QTest::keyClick(form.windowHandle(), Qt::Key_8); // into an amount, say, which the work reads for each row
        form.close();
        EXPECT_TRUE(form.isVisible());
        while (run.step())
            if (++steps == 10) form.BtCancelar.click();
    }
    EXPECT_EQ(steps, 10);
    EXPECT_EQ(form.edtNome.text(), "ANA");
    EXPECT_EQ(form.focusWidget(), &form.edtNome) << "what is typed now replaces it";
    EXPECT_EQ(form.edtNome.selectedText(), "ANA");
    EXPECT_TRUE(form.cbxAtivo.isEnabled());
    EXPECT_FALSE(form.BtGravar.isEnabled());
    EXPECT_TRUE(form.BtCancelar.isVisible());

    form.BtCancelar.hide();
    {
        const LongRun run(form, bar, 1, &form.BtCancelar);
        EXPECT_TRUE(form.BtCancelar.isVisible());
        QMetaObject::invokeMethod(&form.cbxAtivo, "click", Qt::QueuedConnection); // while the program is busy
    }
    EXPECT_FALSE(form.BtCancelar.isVisible());
    QCoreApplication::processEvents();
    EXPECT_FALSE(form.cbxAtivo.isChecked());
}

TEST(ModalScript, StandsInForTheUser)
{
    ModalScript user;
    user.then<Sample>([](Sample &form) {
        form.edtNome.setText("ANA");
        form.accept();
    });
    Sample first, second;
    EXPECT_EQ(first.exec(), QDialog::Accepted);
    EXPECT_EQ(first.edtNome.text(), "ANA");
    EXPECT_EQ(second.exec(), QDialog::Rejected) << "nobody said what to do";
    EXPECT_THAT(user.opened(), testing::ElementsAre("Sample", "Sample"));
}

TEST(MessageBox, AsksInPortuguese)
{
    constexpr int read = 300; // milliseconds
    const auto press = [](Qt::Key key, QStringList *captions = nullptr) {
        QTimer::singleShot(read, [=] {
            QWidget *box = QApplication::activeModalWidget();
            ASSERT_TRUE(box);
            for (QPushButton *button : box->findChildren<QPushButton *>())
                if (captions) *captions << button->text().remove(u'&');
            QTest::keyClick(box, key);
        });
    };
    MessageBox::install();
    QStringList captions;
    press(Qt::Key_Return, &captions);
    EXPECT_TRUE(Message::confirm("Deseja gravar?"));
    EXPECT_THAT(captions, testing::ElementsAre("Sim", QString::fromUtf8("Não")));
    press(Qt::Key_Return);
    EXPECT_FALSE(Message::confirm("Deseja gravar?", Message::Answer::No));
    press(Qt::Key_Escape);
    EXPECT_FALSE(Message::confirm("Deseja gravar?"));
    captions.clear();
    press(Qt::Key_Escape, &captions);
    EXPECT_TRUE(Message::goesBack("Deseja alterar a data?")) << "Escape saves nothing";
    EXPECT_THAT(captions, testing::ElementsAre("Sim", QString::fromUtf8("Não")));
}

TEST(MessageBox, GivesWhatIsMarkedOrElseItsWholeText)
{
    MessageBox::install();
    const QString text = "Existe MDF-e não encerrado [chMDFe:35261290710001000112580020000004121754589890]";
    for (const QString &marked : {QString(), text.mid(35, 44)}) {
        QTimer::singleShot(0, [&] {
            QWidget *box = QApplication::activeModalWidget();
            for (QLabel *label : box->findChildren<QLabel *>())
                if (label->text() == text) label->setSelection(int(text.indexOf(marked)), int(marked.size()));
            QTest::keyClick(box, Qt::Key_C, Qt::ControlModifier);
            box->close();
        });
        Message::warning(text);
        EXPECT_EQ(QApplication::clipboard()->text(), marked.isEmpty() ? text : marked);
    }
}

TEST(MessageBox, ShowsItsWholeTextOnASmallScreen)
{
    MessageBox::install();
    for (const char *text : {"Somente um usuário privilegiado pode alterar ou excluir outro usuário privilegiado",
                             "Esta duplicata já foi paga. Excluída, ela sai da comissão do vendedor, e seus CTRC podem "
                             "ser cobrados de novo.\r\nDeseja continuar?"}) {
        QTimer::singleShot(0, [] {
            QWidget *box = QApplication::activeModalWidget();
            for (const QLabel *label : box->findChildren<QLabel *>()) {
                EXPECT_TRUE(box->rect().contains(QRect(label->mapTo(box, QPoint()), label->size())));
                EXPECT_GE(label->width(), label->wordWrap() ? 0 : label->sizeHint().width());
            }
            box->close();
        });
        Message::warning(text);
    }
}

TEST(MessageBox, IsNotAnsweredByKeysThatWereMeantForTheWindowBehind)
{
    MessageBox::install();
    int presses = 0;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        QWidget *box = QApplication::activeModalWidget();
        if (!box) return;
        const bool saysWhatItMissed = std::ranges::any_of(
            box->findChildren<QLabel *>(), [](const QLabel *line) { return line->text().contains("não entrou"); });
        EXPECT_EQ(saysWhatItMissed, presses == 5);
        hand.setInterval(++presses < 4 ? 20 : presses < 5 ? 300 : 1100); // then he looks up
        if (presses < 4) return QTest::keyClick(box->focusWidget(), Qt::Key_O, Qt::AltModifier);
        if (presses == 5) QTest::keyClick(box->focusWidget(), Qt::Key_7); // the next paper's bar code
        QTest::keyClick(box->focusWidget(), Qt::Key_Return);
    });
    hand.start(20);
    Message::warning("O CT-e foi rejeitado");
    EXPECT_EQ(presses, 6);

    hand.stop();
    QTimer::singleShot(300, [] {
        const QPointer<QWidget> box = QApplication::activeModalWidget();
        for (const Qt::Key key : {Qt::Key_C, Qt::Key_O, Qt::Key_O, Qt::Key_Return}) { // his eyes are on a paper
            if (box->isVisible()) QTest::keyClick(box->focusWidget(), key);
            QTest::qWait(300); // or look for each key
        }
        EXPECT_TRUE(box->isVisible());
        if (box->isVisible()) box->close();
    });
    Message::warning("Cep Inválido");

    QTimer::singleShot(300, [] {
        QWidget *box = QApplication::activeModalWidget();
        for (const Qt::Key key : {Qt::Key_M, Qt::Key_N, Qt::Key_N}) { // the wrong letter first
            QTest::keyClick(box->focusWidget(), key);
            QTest::qWait(300);
        }
        EXPECT_FALSE(box->isVisible());
        box->close();
    });
    EXPECT_FALSE(Message::confirm("Deseja continuar?"));

    const struct
    {
        int when;
        Qt::Key letter;
        const char *text;
        bool asks, closes;
    } answers[] = {{300, Qt::Key_S, "Informe o peso", false, true}, // "Sim" to the question that usually comes here
                   {100, Qt::Key_O, "Informe o peso", false, true}, // too early
                   {100, Qt::Key_Space, "Informe o peso", false, true}, // for the next row
                   {100, Qt::Key_S, "Deseja imprimir?", true, true},
                   {100, Qt::Key_N, "Deseja imprimir?", true, false}};
    for (const auto &[when, letter, text, asks, closes] : answers) {
        QTimer::singleShot(when, [letter, closes] {
            const QPointer<QWidget> box = QApplication::activeModalWidget();
            QTest::keyClick(box->focusWidget(), letter);
            QTest::qWait(300);
            QTest::keyClick(box->focusWidget(), Qt::Key_Return);
            EXPECT_EQ(!box || !box->isVisible(), closes);
            if (box) box->close();
        });
        if (asks) EXPECT_EQ(Message::confirm(text), closes);
        else Message::warning(text);
    }

    Keyboard::install();
    QTimer::singleShot(300, [] {
        QWidget *box = QApplication::activeModalWidget();
        for (const QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress}) { // Enter is still held down
            QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier);
            event.setTimestamp(900);
            QApplication::sendEvent(box->focusWidget(), &event);
        }
        EXPECT_TRUE(box->isVisible());
        box->close();
    });
    EXPECT_FALSE(Message::confirm("Deseja alterar para o Manifesto 31?"));
}

TEST(Style, ReadsStoredColours)
{
    const struct
    {
        const char *text;
        QColor color;
    } cases[] = {{"clRed", Qt::red}, {"$000000FF", Qt::red}, {"$00FF8000", QColor(0, 128, 255)}, {"", {}},
                 {"bonito", {}}};
    for (const auto &[text, color] : cases) {
        EXPECT_EQ(Style::colorFromText(text), color) << text;
        EXPECT_EQ(Style::colorFromText(Style::colorToText(color)), color) << text;
    }
}

} // namespace
