#include "base/message.h"
#include "data/memorytable.h"
#include "ui/bar.h"
#include "ui/controls.h"
#include "ui/keyboard.h"
#include "ui/messagebox.h"
#include "ui/style.h"
#include "ui/window.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QHeaderView>
#include <QLabel>
#include <QMenu>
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

TEST_F(Shown, AFieldThatIsEnteredIsTypedAnew)
{
    MoneyEdit amount(&form);
    Page first, second;
    Edit other;
    Pages pages(&form);
    form.layout()->addWidget(&pages.page(first.row(amount), "Valor").page(second.row(other), "Outro"));
    pages.show();
    QCoreApplication::processEvents();
    const auto click = [&] { QTest::mouseClick(&amount, Qt::LeftButton, {}, amount.rect().center()); };
    const std::pair<std::function<void()>, const char *> cases[] = {
        {[&] { amount.setFocus(Qt::TabFocusReason); }, "15"},
        {click, "15"},
        {[&] { amount.setFocus(), click(); }, "15"}, // who doesn't see that the cursor is there
        {[&] { amount.setFocus(), QTest::keyClicks(&amount, "9"), amount.setText("10"), click(); },
         "15"},                                                                        // nor the next
        {[&] { click(), click(), QTest::keyClick(&amount, Qt::Key_End); }, "12,5015"}, // says where to correct it
        {[&] { amount.setFocus(), pages.activate(second), pages.activate(first); }, "15"}};
    for (const auto &[enter, after] : cases) {
        form.edtNome.setFocus();
        amount.setText("12,50");
        enter();
        QTest::keyClicks(&amount, "15");
        EXPECT_EQ(amount.text(), after);
    }
}

TEST_F(Shown, TheLittleButtonBesideAFieldGivesTheCursorBack)
{
    MoneyEdit weight(&form);
    Button calculate(&form);
    Page cargo(&form);
    calculate.action({}, "calculadora", [&] { weight.setMoney(12); });
    form.layout()->addWidget(&cargo.row(together(weight, calculate)));
    cargo.show();
    QCoreApplication::processEvents();
    calculate.setFocus(); // as by the mouse
    calculate.click();
    EXPECT_EQ(form.focusWidget(), &weight) << "Enter would press it again";
}

TEST_F(Shown, ADoubleClickPressesOneButtonOnce)
{
    QStringList pressed;
    Bar bar(&form);
    Button save(&form, "save"), previous(&form, "previous"), next(&form, "next"), add(&form, "add");
    for (Button *button : {&save, &previous, &next, &add}) {
        bar.left(*button);
        button->action("Ok", button == &add ? "adicionar" : "",
                       [&pressed, button] { pressed << button->objectName(); });
    }
    previous.hide();
    save.onClick([&] { save.hide(), previous.show(), pressed << "save"; });
    form.layout()->addWidget(&bar);
    const auto clickTwice = [&](const QWidget &at) {
        QTest::qWait(QApplication::doubleClickInterval() + 50);
        pressed.clear();
        form.edtNome.setFocus();
        const QPoint place = at.mapTo(&form, at.rect().center());
        QTest::mouseDClick(form.windowHandle(), Qt::LeftButton, {}, place);
        return pressed.join(u' ');
    };
    EXPECT_EQ(clickTwice(save), "save") << "and not what stands there now";
    EXPECT_EQ(clickTwice(next), "next next");
    add.onClick([&] { form.edtNome.focus(), pressed << "add"; }); // where the next number is proposed
    EXPECT_EQ(clickTwice(add), "add");
    EXPECT_EQ(form.focusWidget(), &form.edtNome);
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
    pages.activate(second);  // by a click on its name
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

TEST_F(Shown, AKeyThatIsHeldDownCommandsOnce)
{
    int saved = 0;
    form.BtGravar.onClick([&] { ++saved; });
    form.BtGravar.setFocus();
    for (const int key : {Qt::Key_F5, Qt::Key_Return}) {
        form.keys.clear();
        const auto press = [&](QEvent::Type type, quint64 when) {
            QKeyEvent event(type, key, Qt::NoModifier);
            event.setTimestamp(when);
            QApplication::sendEvent(form.focusWidget(), &event);
        };
        press(QEvent::KeyPress, 600);
        press(QEvent::KeyRelease, 700); // so the screen repeats it
        press(QEvent::KeyPress, 700);
        EXPECT_EQ(form.keys.size(), 1);
        press(QEvent::KeyRelease, 750);
        press(QEvent::KeyPress, 800);
        EXPECT_EQ(form.keys.size(), 2);
    }
    EXPECT_EQ(saved, 2);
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
    }
    EXPECT_FALSE(form.BtCancelar.isVisible());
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
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_N}) {
        press(key);
        EXPECT_FALSE(Message::confirm("Deseja gravar?"));
    }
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

TEST(MessageBox, IsNotAnsweredBeforeItCanBeReadNorByAKeyThatIsHeldDown)
{
    MessageBox::install();
    Keyboard::install();
    const auto answers = [](int when, std::initializer_list<QEvent::Type> events) {
        bool closed = false;
        QTimer::singleShot(when, [&] {
            const QPointer<QWidget> box = QApplication::activeModalWidget();
            for (const QEvent::Type type : events) {
                if (type == QEvent::MouseButtonDblClick) {
                    QTest::mouseDClick(box->focusWidget(), Qt::LeftButton);
                    QTest::mouseRelease(box->focusWidget(), Qt::LeftButton);
                    continue;
                }
                QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier);
                event.setTimestamp(quint64(when));
                QApplication::sendEvent(box->focusWidget(), &event);
            }
            closed = !box->isVisible();
            box->close();
        });
        Message::warning("Informe o peso");
        return closed;
    };
    EXPECT_FALSE(answers(20, {QEvent::KeyPress}));
    EXPECT_FALSE(answers(20, {QEvent::MouseButtonDblClick})); // on the message before
    EXPECT_FALSE(answers(300, {QEvent::KeyRelease, QEvent::KeyPress}));
    EXPECT_TRUE(answers(301, {QEvent::KeyPress}));
}

TEST(Style, ReadsStoredColours)
{
    const struct
    {
        const char *text;
        QColor color;
    } cases[] = {
        {"clRed", Qt::red}, {"$000000FF", Qt::red}, {"$00FF8000", QColor(0, 128, 255)}, {"", {}}, {"bonito", {}}};
    for (const auto &[text, color] : cases) {
        EXPECT_EQ(Style::colorFromText(text), color) << text;
        EXPECT_EQ(Style::colorFromText(Style::colorToText(color)), color) << text;
    }
}

} // namespace
