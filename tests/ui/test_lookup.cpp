#include "../data/testdatabase.h"

#include "data/again.h"
#include "data/memorytable.h"
#include "ui/keyedit.h"
#include "ui/lookup.h"
#include "ui/window.h"

#include <gtest/gtest.h>

#include <QTableView>
#include <QTest>

namespace {

// Two records, each in a state.
struct Lookup : testing::Test
{
    MemoryTable states{{.name = "COD_UF", .type = Column::Type::Integer},
                       {.name = "DESCRICAO", .type = Column::Type::Text, .size = 20}};
    MemoryTable places{{.name = "NOME", .type = Column::Type::Text, .size = 20},
                       {.name = "COD_UF", .type = Column::Type::Integer}};
    LookupBox box;

    Lookup()
    {
        states.open();
        states.append({{"COD_UF", 31}, {"DESCRICAO", "MINAS GERAIS"}});
        states.append({{"COD_UF", 33}, {"DESCRICAO", "RIO DE JANEIRO"}});
        states.append({{"COD_UF", 43}, {"DESCRICAO", "RIO GRANDE DO SUL"}});
        states.first();
        places.open();
        places.append({{"NOME", "OURO PRETO"}, {"COD_UF", 31}});
        places.append({{"NOME", "NITEROI"}, {"COD_UF", 33}});
        places.first();
    }
    void bind() { box.lists(states, "DESCRICAO", {}, "COD_UF").bind(places, "COD_UF"); }
};

// Who is shown the search picks this one of those offered; 0: none.
struct Search
{
    int picked = 0, offered = 0;
    explicit Search(int pick = 0) : picked(pick)
    {
        LookupBox::setSearchDialog([this](Query &list, const QString &) {
            Query dialog(list.connection());
            dialog.describeLike(list);
            dialog.open();
            offered = dialog.countRows();
            return picked != 0 && list.locate(list.keys().first(), picked);
        });
    }
    ~Search() { LookupBox::setSearchDialog({}); }
};

struct Left : LookupBox
{
    using LookupBox::leave;
};

TEST_F(Lookup, ShowsWhatTheRecordHolds)
{
    bind();
    EXPECT_EQ(box.text(), "MINAS GERAIS");
    places.next();
    EXPECT_EQ(box.text(), "RIO DE JANEIRO");
    EXPECT_EQ(states.integer("COD_UF"), 33) << "other code reads the list's row";
    EXPECT_FALSE(places.isEditing());
    places.insert();
    EXPECT_TRUE(box.isEmpty());
    EXPECT_EQ(box.text(), "");
}

TEST_F(Lookup, MovingTheListWritesTheRecord)
{
    bind();
    places.edit();
    states.locate("COD_UF", 43);
    EXPECT_EQ(places.integer("COD_UF"), 43);
    states.moveBeforeFirst();
    EXPECT_TRUE(places.isNull("COD_UF"));
    places.set("COD_UF", 33);
    EXPECT_EQ(box.text(), "RIO DE JANEIRO");
    places.set("COD_UF", 99);
    EXPECT_EQ(box.text(), "") << "a code that the list does not have";
    EXPECT_EQ(places.integer("COD_UF"), 99) << "stays with the record";
}

TEST_F(Lookup, TheOpenListOfANewRecordMarksNothing)
{
    bind();
    const auto opensAndPresses = [this](std::initializer_list<Qt::Key> keys) {
        box.showList();
        for (const Qt::Key key : keys) QTest::keyClick(box.findChild<QTableView *>(), key);
    };
    places.next();
    places.edit();
    opensAndPresses({Qt::Key_Escape});
    places.insert();
    opensAndPresses({Qt::Key_Tab});
    EXPECT_TRUE(places.isNull("COD_UF")) << "the record before had one";
    opensAndPresses({Qt::Key_Down, Qt::Key_Space, Qt::Key_Return});
    EXPECT_EQ(places.integer("COD_UF"), 31) << "the first one down";
    QTest::keyClick(&box, Qt::Key_Space);
    QTest::keyClick(box.findChild<QTableView *>(), Qt::Key_Backtab);
    EXPECT_EQ(places.integer("COD_UF"), 31) << "a blank opens the list";
    EXPECT_FALSE(box.findChild<QTableView *>()->isVisible());
}

TEST_F(Lookup, AListReadAgainKeepsTheChoice)
{
    bind();
    places.next();
    places.edit();
    states.reopen();
    EXPECT_EQ(box.text(), "RIO DE JANEIRO");
    EXPECT_EQ(places.integer("COD_UF"), 33);
}

TEST_F(Lookup, TypingProposesAndLeavingTakes)
{
    bind();
    places.edit();
    QTest::mouseClick(&box, Qt::LeftButton, {}, {20, 5});
    QTest::mouseDClick(&box, Qt::LeftButton, {}, {20, 5}); // on the first word
    QTest::mouseRelease(&box, Qt::LeftButton, {}, {20, 5});
    QTest::keyClicks(&box, "rio g");
    EXPECT_EQ(box.text(), "rio gRANDE DO SUL");
    QTest::keyClick(&box, Qt::Key_Delete); // the proposal
    EXPECT_EQ(box.text(), "rio g");
    EXPECT_EQ(places.integer("COD_UF"), 31) << "nothing is chosen before one leaves";
    QFocusEvent looking(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
    QCoreApplication::sendEvent(&box, &looking);
    EXPECT_EQ(box.selectedText(), "RIO GRANDE DO SUL") << "after a look at another program one types it anew";
    QTest::keyClicks(&box, "rio g");
    QFocusEvent leaving(QEvent::FocusOut);
    QCoreApplication::sendEvent(&box, &leaving);
    EXPECT_EQ(box.text(), "RIO GRANDE DO SUL");
    EXPECT_EQ(places.integer("COD_UF"), 43);

    box.selectAll();
    QTest::keyClicks(&box, "xyz");
    QCoreApplication::sendEvent(&box, &leaving);
    EXPECT_EQ(places.integer("COD_UF"), 43) << "no such state: the choice stays";
    Message::Script said;
    EXPECT_FALSE(box.accepts()) << "but is not saved in place of what was typed";
    EXPECT_EQ(box.text(), "xyz");
    box.selectAll();
    QTest::keyClick(&box, Qt::Key_Delete);
    QCoreApplication::sendEvent(&box, &leaving);
    EXPECT_TRUE(places.isNull("COD_UF"));
}

TEST_F(Lookup, TheListOpensAtWhatOneHasTyped)
{
    bind();
    places.edit();
    box.selectAll();
    QTest::keyClicks(&box, "rio g");
    QTest::keyClick(&box, Qt::Key_F4);
    auto *list = box.findChild<QTableView *>();
    QTest::keyClick(list, Qt::Key_Return);
    EXPECT_EQ(places.integer("COD_UF"), 43);
    QTest::keyClick(&box, Qt::Key_F4);
    EXPECT_TRUE(list->isVisible());
    QTest::mousePress(list, Qt::LeftButton, {}, {-9, -9});
    EXPECT_FALSE(list->isVisible()) << "one thinks better of it";
    EXPECT_EQ(places.integer("COD_UF"), 43);

    box.setCursorPosition(0);
    box.actions().first()->trigger();                  // the arrow
    QTest::keyClick(list, Qt::Key_R, Qt::AltModifier); // a button's
    QTest::keyClicks(list, "min");
    QTest::keyClick(list, Qt::Key_Return);
    EXPECT_EQ(places.integer("COD_UF"), 31) << "another one, typed in its place";
}

TEST_F(Lookup, ACodeIsTypedWithOrWithoutItsSigns)
{
    MemoryTable codes{{.name = "CNAE", .size = 10, .editMask = "99999\\-99;0"}, {.name = "PLACA", .size = 10}};
    codes.append({{"CNAE", "4930201"}, {"PLACA", "ABC1234"}});
    codes.append({{"CNAE", "4930202"}, {"PLACA", "SRC1A01"}});
    const struct
    {
        const char *column, *typed, *proposed, *taken;
    } cases[] = {{"CNAE", "49302-02", "49302-02", "49302-02"},
                 {"CNAE", "4930202", "4930202", "49302-02"},
                 {"PLACA", "src1", "src1A01", "SRC1A01"},
                 {"PLACA", "src-1a01", "src-1a01", "SRC1A01"}};
    for (const auto &c : cases) {
        box.lists(codes, c.column);
        codes.first();
        box.selectAll();
        QTest::keyClicks(&box, c.typed);
        EXPECT_EQ(box.text(), c.proposed);
        box.finish();
        EXPECT_EQ(box.text(), c.taken);
        EXPECT_EQ(codes.row(), 1);
    }
}

TEST_F(Lookup, APlateTypedAgainWithItsHyphenIsTheStoredOne)
{
    MemoryTable vehicles{{.name = "PLACA", .size = 10}};
    vehicles.append({{"PLACA", "ABC1234"}});
    vehicles.append({{"PLACA", "SRC1A01"}});
    box.lists(vehicles, "PLACA");
    KeyEdit plate;
    plate.of(box, "PLACA", "Veículo não Disponível");
    for (const char *typed : {"ABC-1234", "SRC-1A01", "SRC-1A01"}) {
        plate.selectAll();
        QTest::keyClicks(&plate, typed);
        EXPECT_TRUE(plate.accepts());
        EXPECT_EQ(plate.value(), QString(typed).remove('-'));
    }
}

TEST_F(Lookup, WhoeverIsOnTheListIsFoundByWhatItHasOfHim)
{
    MemoryTable customers{{.name = "CNPJ", .size = 20}};
    const QStringList stored{"8", "115830024985", "11222333000181"}; // one abroad, an old CEI, a company
    for (const QString &document : stored) customers.append({{"CNPJ", document}});
    box.lists(customers, "CNPJ");
    DocumentEdit document;
    document.of(box, "CNPJ", "Cliente não encontrado");
    Message::Script said;
    for (const QString &typed : stored) {
        document.setText(typed);
        EXPECT_TRUE(document.accepts());
        EXPECT_EQ(customers.string("CNPJ"), typed);
    }
    for (const auto &[typed, answer] : {std::pair("9", "Número de dígitos inválido"),
                                        {"11222333000182", "CNPJ inválido"},
                                        {"8A", "CPF ou CNPJ com letras não é aceito."},
                                        {"11444777000161", "Cliente não encontrado"}}) {
        document.setText(typed);
        EXPECT_FALSE(document.accepts());
        EXPECT_EQ(said.last(), answer);
        EXPECT_FALSE(customers.hasRow());
    }
}

TEST_F(Lookup, APlaceIsFoundByItsTownToo)
{
    TestDatabase database;
    const std::tuple<int, const char *, const char *> called[] = {
        {1, "CPQ", "CAMPINAS"}, {2, "VCP", "CAMPINAS"}, {3, "LDB", "LONDRINA"}, {4, "LOJA", "SANTOS"}};
    for (const auto &[code, name, town] : called)
        database.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE) values (:c, :n, :t)",
                         {{"c", code}, {"n", name}, {"t", town}});
    const Search search(2);
    Query towns(database.connection);
    towns.select("select * from DESTINO").key("COD_DESTINO").orderedBy("APELIDO").orderedBy("CIDADE").open();
    Left place;
    place.lists(towns, "APELIDO", {"CIDADE"});
    for (const auto &[typed, proposed, chosen] :
         {std::tuple("lon", "lonDRINA", "LDB"), {"lo", "loJA", "LOJA"}, {"camp", "campINAS", "VCP"}}) {
        place.selectAll();
        QTest::keyClicks(&place, typed);
        EXPECT_EQ(place.text(), proposed);
        place.finish();
        place.leave();
        EXPECT_EQ(place.text(), chosen);
    }
    EXPECT_EQ(search.offered, 2) << "those in Campinas";
}

TEST_F(Lookup, APlateStartedWithItsHyphenIsNotMixedWithTheOneFoundInALongList)
{
    TestDatabase database;
    database.execute("execute block as declare I integer = 1000; begin while (I < 4000) do begin "
                     "insert into SETOR (COD_SETOR, DESCRICAO) values (:I, 'XXX' || :I); I = I + 1; end end");
    database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (900, 'ABC1234')");
    database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (901, 'ABC1345')");
    Query sectors(database.connection);
    sectors.select("select * from SETOR order by COD_SETOR desc").key("COD_SETOR").open();
    box.lists(sectors, "DESCRICAO");
    box.selectAll();
    QTest::keyClicks(&box, "abc-12");
    EXPECT_EQ(box.text(), "abc-12");
    box.finish();
    EXPECT_EQ(box.text(), "ABC1234");
    EXPECT_TRUE(sectors.hasMoreRows()) << "nobody waits for them all";
}

TEST_F(Lookup, WhatHasBeenRegisteredSinceIsProposedToo)
{
    TestDatabase database;
    Query sectors(database.connection);
    sectors.select("select * from SETOR order by COD_SETOR").key("COD_SETOR").open();
    box.lists(sectors, "DESCRICAO");
    TransactionGuard registering(database.connection);
    database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (900, 'ZELADORIA')");
    registering.commit();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    box.selectAll();
    QTest::keyClicks(&box, "ze");
    EXPECT_EQ(box.text(), "zeLADORIA");
    box.finish();
    EXPECT_EQ(sectors.integer("COD_SETOR"), 900);
}

TEST_F(Lookup, AColleagueWhoCorrectsTheKeyOfAStoredChoiceTakesItFromNobody)
{
    TestDatabase database;
    database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (900, 'ZELADORIA')");
    Query sectors(database.connection);
    sectors.select("select * from SETOR order by COD_SETOR").key("COD_SETOR").open();
    places.edit();
    places.set("COD_UF", 900);
    places.post();
    box.lists(sectors, "DESCRICAO").bind(places, "COD_UF");
    places.edit();
    EXPECT_EQ(box.text(), "ZELADORIA");
    TransactionGuard change(database.connection);
    database.execute("update SETOR set COD_SETOR = 901 where COD_SETOR = 900");
    change.commit();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(places.isModified());
    box.setValue(901);
    EXPECT_EQ(places.integer("COD_UF"), 901);
}

TEST_F(Lookup, TheArrowsDontChooseWhatHasBeenDeletedSince)
{
    TestDatabase database;
    for (int code : {901, 902, 903})
        database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (:c, :c)", {{"c", code}});
    Query sectors(database.connection);
    sectors.select("select * from SETOR order by COD_SETOR").key("COD_SETOR").open();
    box.lists(sectors, "DESCRICAO");
    sectors.locate("COD_SETOR", 901);
    TransactionGuard deleting(database.connection);
    database.execute("delete from SETOR where COD_SETOR = 902");
    deleting.commit();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QTest::keyClick(&box, Qt::Key_Down);
    EXPECT_EQ(sectors.integer("COD_SETOR"), 903);
}

TEST_F(Lookup, WhatIsTypedInFullIsNotTakenForALongerText)
{
    states.append({{"COD_UF", 1}, {"DESCRICAO", "RIO"}}); // after those that begin so
    bind();
    places.edit();
    box.selectAll();
    QTest::keyClicks(&box, "rio");
    QTest::keyClick(&box, Qt::Key_Delete); // the proposal
    QFocusEvent leaving(QEvent::FocusOut);
    QCoreApplication::sendEvent(&box, &leaving);
    EXPECT_EQ(places.integer("COD_UF"), 1);
}

TEST_F(Lookup, OfSeveralThatAreCalledAlikeTheClerkSaysWhich)
{
    TestDatabase database;
    const std::pair<int, const char *> called[] = {{901, "MERCANTIL "}, {902, "MERCANTIL"}, {903, "MERCANTIL SUL"}};
    for (const auto &[code, name] : called)
        database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (:c, :n)", {{"c", code}, {"n", name}});
    Search search;
    Query sectors(database.connection);
    sectors.select("select * from SETOR").key("COD_SETOR").orderedBy("COD_SETOR").open();
    Left name;
    name.lists(sectors, "DESCRICAO"); // a search button doesn't matter
    const auto types = [&](const char *text, int meant) {
        search.picked = meant;
        name.selectAll();
        QTest::keyClicks(&name, text);
        name.finish();
        name.leave();
        return sectors.integer("COD_SETOR");
    };
    EXPECT_EQ(types("merc", 902), 902);
    EXPECT_EQ(search.offered, 2);
    EXPECT_EQ(types("mercantil", 0), 902) << "given up: it is who it was";
    EXPECT_EQ(name.text(), "MERCANTIL");
    EXPECT_EQ(types("mercantil s", 0), 903) << "the only one";

    Message::Script said;
    name.selectAll();
    QTest::keyClicks(&name, "merc");
    EXPECT_FALSE(name.accepts()) << "saved with the cursor still in it";
    name.finish();

    struct : KeyEdit
    {
        using KeyEdit::leave;
    } key;
    key.of(name, "DESCRICAO").shared("Pesquisa Setores");
    QList<int> meant;
    QObject::connect(&sectors, &DataSet::rowChanged, &name, [&] { meant << sectors.integer("COD_SETOR"); });
    const auto typesKey = [&](int one) {
        search.picked = one;
        key.setText("MERCANTIL");
        search.offered = 0;
        readAgain(sectors); // a transaction has ended since
        key.leave();
        return sectors.integer("COD_SETOR");
    };
    EXPECT_EQ(typesKey(0), 903) << "given up: it is who it was";
    EXPECT_EQ(key.text(), "MERCANTIL SUL");
    EXPECT_EQ(typesKey(902), 902);
    EXPECT_EQ(search.offered, 2);
    EXPECT_FALSE(meant.contains(901)) << "nobody else was chosen on the way";
}

TEST_F(Lookup, AFreeOneMovesItsListAndCanBeClosed)
{
    box.lists(states, "DESCRICAO", {}, "COD_UF");
    states.moveBeforeFirst();
    EXPECT_EQ(box.text(), "");
    QTest::keyClick(&box, Qt::Key_Down);
    QTest::keyClick(&box, Qt::Key_Down);
    EXPECT_EQ(states.integer("COD_UF"), 33);
    box.setDropDownVisible(false);
    QTest::keyClick(&box, Qt::Key_Down);
    EXPECT_EQ(states.integer("COD_UF"), 33);
}

// The code was left for it, and brings the list to its row when the cursor is here already.
TEST_F(Lookup, WhatTheCodeBeforeItChoseIsTypedOver)
{
    QWidget window;
    box.setParent(&window);
    bind();
    places.edit();
    places.set("COD_UF", {});
    box.setFocus();
    states.locate("COD_UF", 31);
    QTest::keyClicks(&box, "rio g");
    EXPECT_EQ(box.text().toUpper(), "RIO GRANDE DO SUL");
    box.setParent(nullptr);
}

TEST_F(Lookup, TheCodeBesideIt)
{
    Message::Script said;
    box.lists(states, "DESCRICAO", {}, "COD_UF");
    struct Code : CodeEdit
    {
        using CodeEdit::leave;
    } code;
    code.of(box, "COD_UF", "invalid", "unknown");
    EXPECT_EQ(code.text(), "31");
    code.setText("43");
    code.leave();
    EXPECT_EQ(box.text(), "RIO GRANDE DO SUL");
    code.setText("44");
    code.leave();
    EXPECT_EQ(said.last(), "unknown");
    EXPECT_TRUE(box.isEmpty());
    EXPECT_EQ(code.text(), "44") << "stays to be corrected";

    EXPECT_FALSE(code.accepts()) << "saved with the cursor still in it";
    code.setText("31");
    EXPECT_TRUE(code.accepts());
    EXPECT_EQ(box.value(), 31);

    code.selectAll();
    box.setValue(43); // what the field before proposes once the cursor is here
    QTest::keyClicks(&code, "35");
    EXPECT_EQ(code.text(), "35");
}

} // namespace
