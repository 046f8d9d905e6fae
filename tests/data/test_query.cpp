#include "eventloop.h"
#include "testdatabase.h"

#include "data/again.h"
#include "data/query.h"
#include "data/sqltext.h"

#include <gmock/gmock.h>

#include <QTimer>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A thousand people in ten towns; everybody else's changes come through `other`.
struct People : testing::Test
{
    People() : query(database.connection)
    {
        other.setAddress(database.address());
        for (const QString &sql : SqlText::statements(QString::fromUtf8(R"(
            create table CIDADE (CODIGO integer not null primary key, NOME varchar(30));
            create table PESSOA (CODIGO integer not null primary key, NOME varchar(40),
                CIDADE integer references CIDADE,
                VALOR numeric(15,4), DIA date, OBS blob sub_type text, SITUACAO char(1) default 'N');
            create index PESSOA_NOME on PESSOA (NOME);
            set term ^;
            execute block as declare I integer = 0; begin
                while (I < 10) do begin insert into CIDADE values (:I, 'Cidade ' || :I); I = I + 1; end
                I = 1;
                while (I <= 1000) do begin
                    insert into PESSOA (CODIGO, NOME, CIDADE, VALOR, DIA, OBS) values
                        (:I, 'Pessoa ' || :I, mod(:I, 10), :I / 4.0000,
                         dateadd(:I day to date '2026-01-01'), 'obs ' || :I);
                    I = I + 1;
                end
            end^)")))
            database.execute(sql);
        query
            .select("SELECT PESSOA.*, CIDADE.NOME AS CIDADE_NOME "
                    "FROM PESSOA LEFT JOIN CIDADE ON CIDADE.CODIGO = PESSOA.CIDADE")
            .key("PESSOA.CODIGO")
            .orderedBy("CODIGO", "Código")
            .orderedBy("NOME", "Nome")
            .editable();
        query.setOrderingItem(1);
    }

    std::vector<int> codes()
    {
        std::vector<int> all;
        for (bool more = query.first(); more; more = query.next()) all.push_back(int(query.integer("CODIGO")));
        return all;
    }
    std::vector<int> codesFor(const char *expression, const char *text, Query::Search mode)
    {
        query.search(expression, QString::fromUtf8(text), mode);
        query.reopen();
        return codes();
    }

    void growTo(int people)
    {
        database.execute("execute block (N integer = :n) as declare I integer = 1001; "
                         "begin while (I <= N) do begin insert into PESSOA (CODIGO, NOME) "
                         "values (:I, 'Pessoa ' || :I); I = I + 1; end end",
                         {{"n", people}});
    }

    TestDatabase database;
    Connection other;
    Query query;
};

} // namespace

// ---- Reading -----------------------------------------------------------------------------------------------------

TEST_F(People, RowsComeAsTheyAreNeeded)
{
    query.open();
    EXPECT_EQ(query.integer("CODIGO"), 1);
    EXPECT_LT(query.fetchedRows(), 100);
    EXPECT_TRUE(query.hasMoreRows());
    const std::vector<int> all = codes();
    EXPECT_EQ(all.size(), 1000u);
    EXPECT_TRUE(std::is_sorted(all.begin(), all.end()));

    EXPECT_EQ(query.columnIndex(u"cidade_nome"), 7);
    EXPECT_TRUE(query.column("CIDADE_NOME").readOnly);
    EXPECT_FALSE(query.column("NOME").readOnly);
    EXPECT_EQ(query.column("NOME").size, 40);
}

TEST_F(People, ConditionsOrderAndParametersAreParts)
{
    query.where("PESSOA.CODIGO <= :ate", {{"ate", 20}}).filter("PESSOA.CIDADE = :cidade").parameter("cidade", 3);
    query.open();
    EXPECT_THAT(codes(), ElementsAre(3, 13));

    const Sql condition = query.where(); // a listing takes over what the form shows now
    Query listing(database.connection);
    listing.select("select count(*) N from PESSOA").where(condition.text, condition.values);
    listing.open();
    EXPECT_EQ(listing.integer("N"), 20);

    query.filter({}).setOrderingItem(-1);
    EXPECT_EQ(query.integer("CODIGO"), 20) << "an open query follows at once";
    query.where("PESSOA.CODIGO < 4 order by mod(PESSOA.CODIGO, 3)");
    query.reopen();
    EXPECT_THAT(codes(), ElementsAre(3, 1, 2));
    query.where({}).setOrderings({});
    query.reopen();
    EXPECT_EQ(query.countRows(), 1000);
    EXPECT_EQ(query.table(), "PESSOA");
}

TEST_F(People, SearchFindsWhatTheUserMeans)
{
    database.execute("update PESSOA set NOME = 'José 100% Açúcar' where CODIGO = 7");
    database.execute("update PESSOA set NOME = 'JOSE_DE\\SOUZA' where CODIGO = 8");
    database.execute("update PESSOA set NOME = '4711' where CODIGO = 9");
    database.execute("update PESSOA set NOME = 'SAO1A01' where CODIGO = 11");
    database.execute("update PESSOA set NOME = '' where CODIGO = 13");
    database.execute("update PESSOA set VALOR = 311.836 where CODIGO = 17");
    using enum Query::Search;
    const struct
    {
        const char *column, *text;
        Query::Search mode;
        std::vector<int> found;
    } cases[] = {
        {"NOME", "josé", StartsWith, {7, 8}},
        {"NOME", "JOSE 100%", StartsWith, {7}},
        {"NOME", "acucar", Contains, {7}},
        {"NOME", "0%", Contains, {7}},
        {"NOME", "E_", Contains, {8}},
        {"NOME", "DE\\S", Contains, {8}},
        {"NOME", "pessoa 12", Equals, {12}},
        {"NOME", "'", Contains, {}},
        {"NOME", "000.004.711", Equals, {9}}, // as notas are printed
        {"NOME", "000.004.711", StartsWith, {9}},
        {"NOME", "000", Equals, {}},
        {"NOME", "sao-1a0", StartsWith, {11}}, // a plate
        {"NOME", "📦", StartsWith, {}},
        {"NOME", "um nome que é mais longo do que a coluna permite", StartsWith, {}},
        {"PESSOA.CODIGO", "99", StartsWith, {99, 990, 991, 992, 993, 994, 995, 996, 997, 998, 999}},
        {"CODIGO", "99", Equals, {99}},
        {"CODIGO", "991", Contains, {991}},
        {"CODIGO", "000.991", StartsWith, {991}}, // as some lists show it
        {"CODIGO", "000.000.077", Contains, {77}},
        {"CODIGO", "077", Contains, {77}},
        {"CODIGO", "00", Contains, {100, 200, 300, 400, 500, 600, 700, 800, 900, 1000}},
        {"CODIGO", "abc", Equals, {}},
        {"CODIGO", "abc", StartsWith, {}},
        {"VALOR", "1,25", Equals, {5}},
        {"VALOR", "249,", StartsWith, {996, 997, 998, 999}},
        {"VALOR", "2,5", StartsWith, {10}},
        {"VALOR", "311,84", StartsWith, {17}}, // as the list shows it
        {"VALOR", "311,84", Equals, {17}},
        {"VALOR", "311,836", StartsWith, {17}},
        {"VALOR", "25", StartsWith, {100, 101, 102, 103, 1000}},
        {"VALOR", "0", StartsWith, {1, 2, 3}},
        {"VALOR", "pessoa", StartsWith, {}},
        {"DIA", "05/01/2026", StartsWith, {4}},
        {"DIA", "05/01", StartsWith, {4, 369, 734}},
        {"DIA", "05/01/20", StartsWith, {4, 369, 734}},
        {"DIA", "5/1/26", StartsWith, {4}},
        {"DIA", "5/01", StartsWith, {4, 369, 734}},
        {"DIA", "31/12", StartsWith, {364, 729}},
        {"DIA", "0501", StartsWith, {4, 369, 734}}, // as one types in the fields for dates
        {"DIA", "05012026", StartsWith, {4}},
        {"DIA", "050126", Equals, {4}},
        {"DIA", "08.01.2026", StartsWith, {7}},
        {"DIA", "8-1-2026", Equals, {7}},
        {"DIA", "08 01 26", Equals, {7}},
        {"DIA", "2026-01-08", Equals, {7}},
        {"DIA", "4711", StartsWith, {}},
        {"DIA", "pessoa", Contains, {}},
        {"CIDADE_NOME", "cidade 0", Equals, {10, 20, 30}}, // named as in the list, not as in the table
    };
    for (const auto &c : cases) {
        std::vector<int> found = codesFor(c.column, c.text, c.mode);
        if (found.size() > 20) found.resize(3);
        EXPECT_EQ(found, c.found) << c.column << " " << c.text;
    }
    EXPECT_EQ(codesFor("NOME", "", StartsWith).size(), 1000u);
}

// What is typed in the search box is found through the index, however large the table.
TEST_F(People, SearchingDoesNotReadTheWholeTable)
{
    const qint64 connection = database.value("select current_connection from rdb$database").toLongLong();
    const auto rowsRead = [&] {
        TransactionGuard now(other);
        return other
            .value("select MON$RECORD_SEQ_READS + MON$RECORD_IDX_READS "
                   "from MON$ATTACHMENTS natural join MON$RECORD_STATS "
                   "where MON$ATTACHMENT_ID = :id",
                   {{"id", connection}})
            .toLongLong();
    };
    query.open();
    const qint64 before = rowsRead();
    EXPECT_EQ(codesFor("NOME", "pessoa 99", Query::Search::StartsWith).size(), 11u);
    EXPECT_EQ(codesFor("CODIGO", "99", Query::Search::StartsWith).size(), 11u);
    EXPECT_TRUE(codesFor("CODIGO", "abc", Query::Search::StartsWith).empty());
    query.orderedBy({"CIDADE_NOME", "CIDADE.NOME", "CIDADE.NOME DESC", "Cidade"}).setOrderingItem(3);
    EXPECT_TRUE(codesFor("CIDADE.NOME", "Cidade 99", Query::Search::StartsWith).empty());
    EXPECT_LT(rowsRead() - before, 200);
    codesFor("NOME", "99", Query::Search::Contains); // for comparison
    EXPECT_GT(rowsRead() - before, 1000);
}

TEST_F(People, ARowFoundByItsTownStaysWhenItHasNoneAnyMore)
{
    query.orderedBy({"CIDADE_NOME", "CIDADE.NOME", "CIDADE.NOME DESC", "Cidade"}).setOrderingItem(3);
    ASSERT_EQ(codesFor("CIDADE.NOME", "cidade 3", Query::Search::StartsWith).size(), 100u);
    query.first();
    const qint64 code = query.integer("CODIGO");
    query.edit();
    query.set("CIDADE", {});
    query.post();
    EXPECT_TRUE(query.refreshRow());
    EXPECT_EQ(query.integer("CODIGO"), code);
    EXPECT_TRUE(query.value("CIDADE_NOME").isNull());
    EXPECT_TRUE(query.step(Query::Step::Forward));
    EXPECT_EQ(query.string("CIDADE_NOME"), "Cidade 3");
}

TEST_F(People, AListWithoutAnOrderKeepsItsOwnWhenItIsSearchedByTown)
{
    query.setOrderingItem(0);
    const std::vector<int> found = codesFor("CIDADE.NOME", "cidade", Query::Search::StartsWith);
    EXPECT_EQ(found.size(), 1000u);
    EXPECT_TRUE(std::ranges::is_sorted(found));
}

TEST_F(People, CodesThatBeginAlikeComeInTheOrderOfTheList)
{
    using enum Query::Search;
    std::vector<int> expected;
    for (int code = 1; code <= 1000; ++code)
        if (QString::number(code).startsWith(u'1')) expected.push_back(code);
    EXPECT_EQ(codesFor("CODIGO", "1", StartsWith), expected);

    query.reopen();
    EXPECT_FALSE(query.locate("CODIGO", 999)) << "not among those searched for";
    EXPECT_TRUE(query.locate("CODIGO", 1000));
    EXPECT_EQ(query.row(), 111);

    query.setOrderingItem(-1);
    EXPECT_EQ(codesFor("CODIGO", "1", StartsWith), std::vector<int>(expected.rbegin(), expected.rend()));
    query.setOrderingItem(2); // by name
    EXPECT_THAT(codesFor("CODIGO", "10", StartsWith),
                ElementsAre(10, 100, 1000, 101, 102, 103, 104, 105, 106, 107, 108, 109));
}

TEST_F(People, ARowFarDownIsChangedAndDeletedWithoutReadingUpToIt)
{
    growTo(6000);
    query.setOrderings({{"CODIGO", "PESSOA.CODIGO + 0", {}, {}}}); // sorted: the cursor has the rows as they were
    query.open();
    ASSERT_TRUE(query.locate("CODIGO", 900));
    query.fetchMore(1000); // somebody scrolls past it
    EXPECT_EQ(query.nearRow(), 899);

    ASSERT_TRUE(query.locate("CODIGO", 5000));
    query.remove();
    ASSERT_TRUE(query.locate("CODIGO", 5500));
    query.insert();
    query.cancel();
    query.edit();
    query.set("NOME", "Outro");
    query.post();
    EXPECT_EQ(query.nearRow(), -1);
    EXPECT_LT(query.fetchedRows(), 3000);

    EXPECT_EQ(query.row(), 5498) << "its place, without the deleted one";
    EXPECT_EQ(query.string("NOME"), "Outro");
    EXPECT_EQ(query.countRows(), 5999);
}

TEST_F(People, LocateAsksTheServerForWhatIsFarDown)
{
    query.open();
    const int known = query.fetchedRows();
    ASSERT_TRUE(query.locate("CODIGO", "900"));
    EXPECT_EQ(query.string("CIDADE_NOME"), "Cidade 0");
    EXPECT_EQ(query.fetchedRows(), known) << "nothing in between was read";

    EXPECT_TRUE(query.next()); // now its place counts
    EXPECT_EQ(query.integer("CODIGO"), 901);
    EXPECT_EQ(query.row(), 900);

    query.reopen();
    EXPECT_FALSE(query.locate("NOME", "pessoa 900")) << "the server takes it for the same, the user of locate doesn't";
    EXPECT_TRUE(query.locate("NOME", "pessoa 900", DataSet::IgnoreCase));
    EXPECT_TRUE(query.locate({{"CIDADE", 7}, {"NOME", "Pessoa 9"}}, DataSet::StartsWith));
    EXPECT_EQ(query.integer("CODIGO"), 97);
    EXPECT_FALSE(query.locate("CODIGO", 1001));
    EXPECT_FALSE(query.locate("NOME", "📦"));
    EXPECT_FALSE(query.locate("NOME", QString(41, u'x')));
    EXPECT_EQ(query.integer("CODIGO"), 97) << "stays where it was";
    query.edit();
    query.set("NOME", "Outro");
    query.post();
    EXPECT_EQ(database.value("select NOME from PESSOA where CODIGO = 97"), "Outro");
}

TEST_F(People, MemosAreReadWhenSomebodyLooks)
{
    query.open();
    other.execute("update PESSOA set OBS = 'nova' where CODIGO = 3");
    for (int i = 0; i < 5; ++i) other.execute("select count(*) from PESSOA"); // the old one is cleared away
    query.locate("CODIGO", 2);
    EXPECT_EQ(query.string("OBS"), "obs 2");
    query.next();
    EXPECT_THAT(query.string("OBS").toStdString(), testing::AnyOf("obs 3", "nova"));
}

// ---- Writing -----------------------------------------------------------------------------------------------------

TEST_F(People, WritesOnlyWhatChangedAndShowsWhatCameOfIt)
{
    query.open();
    query.locate("CODIGO", 5);
    other.execute("update PESSOA set VALOR = 99 where CODIGO = 5");
    query.edit();
    query.set("NOME", "Nova");
    query.set("CIDADE", 7);
    query.post();
    EXPECT_EQ(query.string("CIDADE_NOME"), "Cidade 7");
    EXPECT_EQ(query.money("VALOR"), Money(99)) << "a colleague's change stays";

    query.edit();
    query.set("CODIGO", 2000); // found by the old key
    query.post();
    EXPECT_EQ(other.value("select NOME from PESSOA where CODIGO = 2000"), "Nova");

    other.execute("delete from PESSOA where CODIGO = 2000");
    query.edit();
    query.set("NOME", "Tarde");
    try {
        query.post();
        ADD_FAILURE() << "a lost change reported as stored";
    } catch (const DatabaseError &error) {
        EXPECT_EQ(error.code(), DatabaseError::RowGone);
    }
    EXPECT_EQ(query.string("NOME"), "Tarde");
}

TEST_F(People, AColleaguesNewerTextIsToldBeforeItIsReplaced)
{
    query.open();
    query.locate("CODIGO", 5);
    for (const auto &[column, theirs, mine] : {std::tuple{"NOME", "Dele", "Minha"},
                                               {"OBS", "não entregar à tarde", "exige agendamento"},
                                               {"OBS", "", "de novo"}}) {
        query.edit();
        other.execute(QString("update PESSOA set SITUACAO = 'X', %1 = :theirs where CODIGO = 5").arg(column),
                      {{"theirs", QString(theirs)}});
        query.set(column, mine);
        try {
            query.post();
            ADD_FAILURE() << column;
        } catch (const DatabaseError &error) {
            EXPECT_EQ(error.column(), column);
            EXPECT_THAT(error.what(), testing::HasSubstr(*theirs ? theirs : "(vazio)"));
        }
        EXPECT_EQ(query.string(column), mine);
        query.post(); // knowing it
        EXPECT_EQ(other.value(QString("select %1 || SITUACAO from PESSOA where CODIGO = 5").arg(column)),
                  QString(mine) + 'X');
    }
}

TEST_F(People, AHeldTransactionReplacesNoColleaguesTextFurtherDown)
{
    query.open();
    other.execute("update PESSOA set NOME = 'Dele' where CODIGO = 2");
    const TransactionGuard held(database.connection);
    const auto rename = [&](const char *name) {
        query.edit();
        query.set("NOME", name);
        query.post();
    };
    rename("Minha");
    rename("Minha mesmo");
    query.next();
    EXPECT_THROW(rename("Minha também"), DatabaseError);
}

TEST_F(People, NewRowsGetWhatTheDatabaseGives)
{
    database.execute("create sequence GEN_PESSOA");
    database.execute("set generator GEN_PESSOA to 5000");
    database.execute("create trigger PESSOA_BI for PESSOA before insert as "
                     "begin if (new.DIA is null) then new.DIA = date '2026-12-31'; end");
    query.key("CODIGO", "GEN_PESSOA"); // the same key, from a generator
    query.open();
    query.insert();
    EXPECT_EQ(query.integer("CODIGO"), 5001);
    query.set("NOME", "Nova");
    query.post();
    EXPECT_EQ(query.string("SITUACAO"), "N");
    EXPECT_EQ(query.text("DIA"), "31/12/2026");
    EXPECT_EQ(codes().size(), 1001u) << "the new row comes once";
}

TEST_F(People, ARefusedWriteLeavesTheRowInEdit)
{
    std::vector<int> codes;
    query.onWriteError.push_back([&](DataSet &, const DatabaseError &error) { codes.push_back(error.code()); });
    query.open();
    query.insert();
    query.set("CODIGO", 1);
    query.set("NOME", "Repetida");
    EXPECT_THROW(query.post(), DatabaseError);
    EXPECT_EQ(query.state(), DataState::Insert);
    query.set("CODIGO", 1001);
    query.post();

    Query towns(database.connection);
    towns.select("select * from CIDADE").key("CODIGO").editable({"NOME"});
    towns.onWriteError = query.onWriteError;
    towns.open();
    EXPECT_THROW(towns.remove(), DatabaseError);
    EXPECT_EQ(towns.string("NOME"), "Cidade 0");
    towns.edit();
    towns.set("NOME", QString(31, u'x'));
    EXPECT_THROW(towns.post(), DatabaseError);
    EXPECT_THAT(codes, ElementsAre(DatabaseError::UniqueKey, DatabaseError::ForeignKey, DatabaseError::TextTooLong));
}

TEST_F(People, AListThatIsNotEditableKeepsOnlyMarks)
{
    Query list(database.connection);
    list.select("select CODIGO, NOME, 'F' MARCA from PESSOA").open();
    list.edit();
    list.setFlag("MARCA", true);
    list.post();
    EXPECT_TRUE(list.flag("MARCA")) << "a mark is kept though it is stored nowhere";
    list.edit();
    list.set("NOME", "x");
    EXPECT_THROW(list.post(), std::logic_error) << "nobody said how to store it";
}

TEST_F(People, RowsWithoutAKeyAreFoundByTheirPlace)
{
    database.execute("create table EXTRATO (DIA date, VALOR numeric(15,2), HISTORICO varchar(9) default '', "
                     "NUMERO varchar(9) default ' ', TIPO char(1) default '', OBS blob sub_type text)");
    Query extract(database.connection);
    extract.select("select * from EXTRATO").editable();
    extract.open();
    for (int i = 1; i <= 3; ++i) {
        extract.insert();
        extract.set("VALOR", i);
        extract.post();
    }
    extract.first();
    extract.next();
    extract.edit();
    extract.set("VALOR", 20);
    extract.post();
    extract.next();
    extract.remove();
    EXPECT_EQ(database.value("select list(cast(VALOR as integer)) from EXTRATO"), "1,20");

    // The place of a deleted row is used again: the row there now is another one.
    other.execute("delete from EXTRATO where VALOR = 20");
    for (int i = 0; i < 3; ++i) other.execute("insert into EXTRATO (VALOR) values (7)");
    extract.first();
    extract.next();
    EXPECT_THROW(extract.remove(), DatabaseError);
    EXPECT_EQ(database.value("select count(*) from EXTRATO"), 4);
}

// ---- The early post ----------------------------------------------------------------------------------------------

TEST_F(People, AnEarlyPostHoldsTheNumber)
{
    QStringList log;
    query.beforeWrite.push_back([&](DataSet &) { log << (query.isRetained() ? "update" : "insert"); });
    query.open();
    query.insert();
    query.set("CODIGO", 1001);
    query.postRetaining();
    EXPECT_EQ(query.state(), DataState::Insert);
    EXPECT_THROW(other.execute("insert into PESSOA (CODIGO) values (1001)"), DatabaseError);
    query.set("NOME", "Com nome");
    EXPECT_TRUE(query.isModified("CODIGO")) << "all of it is new";
    query.post();
    EXPECT_EQ(database.value("select NOME from PESSOA where CODIGO = 1001"), "Com nome");
    EXPECT_EQ(log.join(' '), "insert update");

    query.insert();
    query.set("CODIGO", 1002);
    query.postRetaining();
    query.cancel();
    EXPECT_EQ(database.value("select count(*) from PESSOA"), 1001);
    EXPECT_EQ(query.integer("CODIGO"), 1001);
}

TEST_F(People, CancelAfterARollbackLeavesTheNextOwnerOfTheNumberAlone)
{
    query.open();
    database.connection.transaction().start();
    query.insert();
    query.set("CODIGO", 1001);
    query.postRetaining();
    database.connection.transaction().rollback();
    other.execute("insert into PESSOA (CODIGO, NOME) values (1001, 'Do colega')");
    query.cancel();
    EXPECT_EQ(database.value("select NOME from PESSOA where CODIGO = 1001"), "Do colega");
}

// ---- After a transaction -----------------------------------------------------------------------------------------

TEST_F(People, OpenRowsAreReadAgainAfterATransaction)
{
    Query sum(database.connection);
    sum.select("select count(*) N from PESSOA").open();
    query.open();
    query.locate("CODIGO", 10);

    TransactionGuard guard(database.connection);
    database.execute("update PESSOA set NOME = 'Mudada' where CODIGO = 10");
    database.execute("delete from PESSOA where CODIGO in (2, 3)");
    guard.commit();
    EXPECT_EQ(sum.integer("N"), 998);
    EXPECT_EQ(query.string("NOME"), "Mudada");
    EXPECT_EQ(query.row(), 9) << "a walk through the rows goes on as it began";
    query.next();
    EXPECT_EQ(query.integer("CODIGO"), 11);
    query.first();
    query.next();
    EXPECT_EQ(query.integer("CODIGO"), 4);

    database.connection.transaction().start();
    query.remove();
    database.connection.transaction().rollback();
    EXPECT_TRUE(query.locate("CODIGO", 4));
}

TEST_F(People, AListThatIsReadAnewStaysOnItsRowOrOnTheNextOneLeft)
{
    const auto after = [&](int marked, const QString &change, const char *where = "CIDADE.CODIGO = 3") {
        query.locate("CODIGO", marked);
        if (!change.isEmpty()) other.execute(change);
        const bool gone = !onSameRows({&query}, [&] {
                               query.where(where).reopen();
                               query.first();
                           }).isEmpty();
        return QStringLiteral("%1%2").arg(query.integer("CODIGO")).arg(gone ? " in its place" : "").toStdString();
    };
    query.where("CIDADE.CODIGO = 3").open(); // 3, 13, 23 ... 993
    EXPECT_EQ(after(23, {}), "23");
    EXPECT_EQ(after(893, {}), "893"); // farther down than was read
    EXPECT_EQ(after(23, "delete from PESSOA where CODIGO in (3, 23)"), "33 in its place");
    EXPECT_EQ(after(993, "delete from PESSOA where CODIGO = 993"), "983 in its place");
    EXPECT_EQ(after(33, {}, "CIDADE.CODIGO = 4"), "4 in its place"); // another list begins with its first row
}

TEST_F(People, TransactionsInsideALoopDoNotDisturbIt)
{
    query.where("VALOR >= 0"); // each step takes its row out of the list
    query.open();
    int steps = 0;
    for (bool more = query.first(); more; more = query.next(), ++steps) {
        TransactionGuard guard(database.connection);
        database.execute("update PESSOA set VALOR = -1 where CODIGO = :c", {{"c", query.value("CODIGO")}});
        guard.commit();
        if (steps % 100 == 0) QCoreApplication::processEvents();
    }
    EXPECT_EQ(steps, 1000);
    EXPECT_EQ(database.value("select count(*) from PESSOA where VALOR = -1"), 1000);
}

TEST_F(People, WhatAWindowShowsIsReadAgainOnceTheCodeHasReturned)
{
    EventLoop loop;
    int resets = 0;
    query.open();
    query.locate("CODIGO", 500);
    QObject::connect(&query, &DataSet::rowsReset, [&] { ++resets; });
    QObject::connect(&query, &DataSet::rowRemoved, [] {}); // as who shows them all
    for (int i = 0; i < 3; ++i) {
        TransactionGuard guard(database.connection);
        database.execute("delete from PESSOA where CODIGO = :c", {{"c", i + 1}});
        guard.commit();
        QCoreApplication::processEvents();
    }
    EXPECT_EQ(resets, 0);
    EventLoop::idle();
    EXPECT_EQ(resets, 1);
    EXPECT_EQ(query.integer("CODIGO"), 500);
    EXPECT_EQ(query.row(), 496);
}

// Who saves may open a dialog before he returns to the window, and save there, too.
TEST_F(People, WhatADialogShowsIsReadAgainWhileItIsOpen)
{
    EventLoop loop;
    Query inDialog(database.connection);
    int resets = 0;
    const auto shows = [](Query &list, const std::function<void()> &reset) {
        list.open();
        QObject::connect(&list, &DataSet::rowsReset, reset);
        QObject::connect(&list, &DataSet::rowRemoved, [] {});
    };
    const auto deletes = [this](int code) {
        TransactionGuard guard(database.connection);
        database.execute("delete from PESSOA where CODIGO = :c", {{"c", code}});
        guard.commit();
    };
    shows(query, [] {});
    QTimer::singleShot(0, &loop, [&] {
        deletes(1);
        shows(inDialog.select("select * from PESSOA"), [&] { ++resets; });
        QEventLoop dialog;
        QTimer::singleShot(0, &dialog, [&] { deletes(2); });
        QTimer::singleShot(300, &dialog, &QEventLoop::quit);
        dialog.exec();
        EXPECT_EQ(resets, 1);
        loop.quit();
    });
    loop.exec();
}

TEST_F(People, AListReadWithinATransactionOutlivesIt)
{
    database.connection.transaction().start();
    query.where("VALOR >= 0").open();
    database.connection.transaction().commit();
    EXPECT_LT(query.fetchedRows(), 100) << "the commit reads nothing";
    int steps = 0;
    for (bool more = true; more; ++steps) { // each cursor ends with the step in which it was opened
        TransactionGuard guard(database.connection);
        if (steps % 2) database.execute("update PESSOA set VALOR = -1 where CODIGO = :c", {{"c", steps + 1}});
        ASSERT_EQ(query.integer("CODIGO"), steps + 1);
        more = query.next();
        guard.commit();
    }
    EXPECT_EQ(steps, 1000);
}

TEST_F(People, TheRowJustSavedStaysWhateverTheSearchBoxSays)
{
    query.search("NOME", "ninguém", Query::Search::StartsWith).open();
    TransactionGuard guard(database.connection);
    query.insert();
    query.set("CODIGO", 1001);
    query.post([&] { guard.commit(); });
    EXPECT_FALSE(query.isEmpty());
    EXPECT_EQ(query.integer("CODIGO"), 1001);
}

TEST_F(People, ARowThatItsSaveTakesOutOfTheFilterStaysUntilTheListIsAskedForAgain)
{
    EventLoop loop;
    bool marks = false;
    QObject::connect(&query, &DataSet::rowsReset, &query, [&] { marks &&query.nearRow(); }); // a grid shows it
    QObject::connect(&query, &DataSet::rowRemoved, &query, [] {});
    const struct
    {
        const char *filter;
        int code;
        bool marked = false;
    } cases[] = {{"PESSOA.CODIGO > 995 and VALOR <> 7", 998}, {"VALOR <> 7", 900}, {"VALOR <> 7", 800, true}};
    for (const auto &[filter, code, marked] : cases) {
        marks = marked;
        query.filter(filter).reopen();
        ASSERT_TRUE(query.locate("CODIGO", code));
        for (const int saved : {code, code + 1}) { // one after the other, as payables are paid
            TransactionGuard guard(database.connection);
            query.edit();
            query.set("VALOR", 7);
            query.post([&] { guard.commit(); });
            EventLoop::idle();
            EXPECT_EQ(query.integer("CODIGO"), saved);
            EXPECT_TRUE(query.canStep(Query::Step::Forward));
            EXPECT_TRUE(query.step(Query::Step::Forward));
            EXPECT_EQ(query.integer("CODIGO"), saved + 1) << "the next one, as before";
        }
        EXPECT_EQ(query.fetchedRows() < 100, !marked);
        query.requery();
        EXPECT_FALSE(query.locate("CODIGO", code));
    }
}

// ---- Far rows ----------------------------------------------------------------------------------------------------

TEST_F(People, LeafingFromAFarRowReadsNothingInBetween)
{
    database.execute("update PESSOA set CIDADE = null, VALOR = mod(CODIGO, 7)");
    database.execute("update PESSOA set CIDADE = mod(CODIGO, 3) where CODIGO > 990");
    const struct
    {
        const char *order, *withKey;
    } cases[] = {{"CODIGO", "CODIGO"},
                 {"CIDADE", "CIDADE, CODIGO"}, // from values into nulls, and back
                 {"CIDADE, VALOR desc", "CIDADE, VALOR desc, CODIGO"},
                 {"-PESSOA.CODIGO desc", "CODIGO"}};
    for (const auto &[order, withKey] : cases) {
        SCOPED_TRACE(order);
        Query all(database.connection);
        all.select(QString("select CODIGO from PESSOA order by ") + withKey).open();
        all.last();
        query.setOrderings({{"", order, "", ""}});
        query.reopen();
        ASSERT_TRUE(query.locate("CODIGO", all.value("CODIGO")));
        EXPECT_FALSE(query.canStep(Query::Step::Forward));
        for (int i = 0; i < 30; ++i) {
            const bool back = i < 15;
            back ? all.previous() : all.next();
            ASSERT_TRUE(query.step(back ? Query::Step::Back : Query::Step::Forward));
            ASSERT_EQ(query.integer("CODIGO"), all.integer("CODIGO")) << i;
        }
        EXPECT_FALSE(query.step(Query::Step::Forward));
        EXPECT_LT(query.fetchedRows(), 100);
    }
    const int lastRead = query.fetchedRows();
    query.locate("CODIGO", lastRead + 1);
    query.step(Query::Step::Back);
    EXPECT_EQ(query.row(), lastRead - 1) << "back among the rows that were read";
}

TEST_F(People, AChangeFarDownIsThereWhenTheListGetsToIt)
{
    query.setOrderings({{"", "VALOR", "", ""}}); // sorted when it is opened
    query.open();
    for (const int code : {900, 5000}) {
        ASSERT_TRUE(query.locate("CODIGO", code));
        query.edit();
        query.set("CODIGO", code == 900 ? 5000 : 6000);
        query.set("NOME", "Mudada");
        query.post();
        query.locate("CODIGO", 800);
    }
    const std::vector<int> all = codes();
    ASSERT_EQ(all.size(), 1000u);
    EXPECT_EQ(all[899], 6000);
    query.moveTo(899);
    EXPECT_EQ(query.string("NOME"), "Mudada");
}

TEST_F(People, AGridCountsAlongWhenTheLastRowReadIsDeleted)
{
    query.open();
    query.moveTo(query.fetchedRows() - 1);
    int shown = query.fetchedRows();
    QObject::connect(&query, &DataSet::rowRemoved, [&] { --shown; });
    QObject::connect(&query, &DataSet::rowsFetched, [&](int, int to) { shown = to + 1; });
    query.remove();
    EXPECT_EQ(shown, query.fetchedRows());
    EXPECT_EQ(query.integer("CODIGO"), 51);
}

// ---- Values that are almost right --------------------------------------------------------------------------------

TEST_F(People, AnAmountReadsAsANumberAndAsText)
{
    query.open();
    query.locate("CODIGO", 603);
    EXPECT_EQ(query.integer("VALOR"), 150);
    EXPECT_EQ(query.string("VALOR"), "150,75");
    EXPECT_EQ(query.value("VALOR").toDouble(), 150.75);
    const Column fine{.type = Column::Type::Number};
    EXPECT_EQ(fine.convert("1.500"), 1500.0) << "the rule of amounts";
    EXPECT_EQ(fine.convert("0.123456"), 0.123456);
}

TEST_F(People, PastedTextIsStoredOrItsColumnNamed)
{
    query.column("NOME").letters = Column::Case::Upper;
    query.column("OBS").label = "Observação";
    query.open();
    query.edit();
    query.set("NOME", "\u200EJoa\u0303o\u200B\u202F5 µm");
    query.set("OBS", "ida → volta");
    try {
        query.post();
        FAIL();
    } catch (const DatabaseError &error) {
        EXPECT_EQ(error.column(), "OBS");
        EXPECT_THAT(error.what(), testing::HasSubstr("\"→\" de Observação"));
    }
    query.set("OBS", "\u200B");
    query.post();
    EXPECT_EQ(database.value("select NOME from PESSOA where CODIGO = 1 and OBS is null"), QString("JOÃO 5 µM"));
}

TEST_F(People, ASearchForWhatCannotBeThereFindsNothing)
{
    using enum Query::Search;
    for (const char *column : {"CODIGO", "NOME", "VALOR", "DIA", "OBS"})
        for (const char *text :
             {"→", "99999999999", "99999999999999999", "1234567890123456789012345678901234567890123"})
            for (const auto mode : {StartsWith, Contains, Equals})
                EXPECT_THAT(codesFor(column, text, mode), IsEmpty()) << column << ' ' << text;
}

TEST_F(People, TheFirstColumnOfADistinctListCanBeSearched)
{
    Query towns(database.connection);
    towns.select("select distinct CIDADE from PESSOA").search("CIDADE", "7", Query::Search::Equals);
    towns.open();
    EXPECT_EQ(towns.integer("CIDADE"), 7);
}

TEST_F(People, ABrokenConstraintIsToldInPlainWords)
{
    const std::tuple<const char *, const char *, const char *> cases[] = {
        {"update PESSOA set CODIGO = null", "O campo CODIGO não pode ficar vazio.", "CODIGO"},
        {"update PESSOA set CIDADE = 99",
         "O código no campo CIDADE não está cadastrado: 99\nOutro usuário pode tê-lo excluído ou mudado.", "CIDADE"},
        {"update PESSOA set CODIGO = 7", "Já existe outro registro com estes dados: (\"CODIGO\" = 7)", ""},
        {"update CIDADE set CODIGO = 99 where CODIGO = 1",
         "Outros registros dependem deste (PESSOA): ele não pode ser excluído nem mudar de código.", ""}};
    for (const auto &[sql, words, column] : cases) {
        try {
            database.execute(sql);
            ADD_FAILURE() << sql;
        } catch (const DatabaseError &error) {
            EXPECT_STREQ(error.what(), words);
            EXPECT_EQ(error.column(), column);
        }
    }
}

TEST_F(People, ADocumentIsFoundAsTheListShowsIt)
{
    database.execute("update PESSOA set NOME = '90730111000155' where CODIGO = 7");
    query.column("NOME").editMask = R"(999\.999\.999\-99;0|99\.999\.999\/9999\-99;0)";
    for (const char *text : {"90.730", "90 730 111", "\u202A+55 90 730\u2011111\u202C"}) // the last: from a telephone
        EXPECT_THAT(codesFor("NOME", text, Query::Search::StartsWith), ElementsAre(7)) << text;
    EXPECT_THAT(codesFor("NOME", "90.730.111/0001-55", Query::Search::Equals), ElementsAre(7));

    query.column("NOME").editMask.clear();
    query.column("NOME").digits = Column::Digits::Code;
    EXPECT_THAT(codesFor("NOME", "9073 0111 00", Query::Search::StartsWith), ElementsAre(7)) << "as a key is printed";

    database.execute("update PESSOA set NOME = 'Bárbara d''Oeste' where CODIGO = 7");
    query.column("NOME").digits = Column::Digits::AsTyped;
    EXPECT_THAT(codesFor("NOME", "barbara d’oeste", Query::Search::StartsWith), ElementsAre(7));
}

TEST_F(People, ANewRowShowsTheDefaultsOfItsTable)
{
    query.open();
    query.insert();
    EXPECT_EQ(query.string("SITUACAO"), "N");
    EXPECT_FALSE(query.isModified());
}

TEST_F(People, AQueryThatIsUsedAgainForgetsItsPast)
{
    query.open();
    query.writtenColumns();
    query.select("select NOME, CODIGO from CIDADE where CODIGO >= :desde");
    EXPECT_THROW(query.requery(), std::logic_error) << "no value for :desde";
    query.parameter("desde", 3).requery();
    EXPECT_EQ(query.string("NOME"), "Cidade 3");
    EXPECT_THAT(query.writtenColumns(), ElementsAre("NOME", "CODIGO"));
}

// ---- Life --------------------------------------------------------------------------------------------------------

TEST_F(People, ALookupDialogListsTheSameOnItsOwn)
{
    query.column("NOME").label = "Nome completo";
    query.filter("PESSOA.CODIGO > 990");
    query.open();
    Query dialog(database.connection);
    dialog.describeLike(query);
    dialog.open();
    dialog.last();
    EXPECT_EQ(dialog.integer("CODIGO"), 1000);
    EXPECT_EQ(query.integer("CODIGO"), 991);
    EXPECT_EQ(dialog.column("nome").label, "Nome completo");
    EXPECT_THAT(dialog.keys(), ElementsAre("CODIGO"));
}

TEST_F(People, ClosingTheConnectionClosesItsDatasets)
{
    query.open();
    query.insert();
    query.set("CODIGO", 1001);
    query.postRetaining();
    database.connection.close();
    EXPECT_EQ(query.state(), DataState::Inactive);
    EXPECT_TRUE(query.isNull("NOME"));
    EXPECT_EQ(other.value("select count(*) from PESSOA"), 1000) << "an unfinished row goes too";
    query.open();
    EXPECT_EQ(query.integer("CODIGO"), 1);
}
