// A transaction that is held for minutes while colleagues work: on the embedded engine and on a server.
#include "eventloop.h"
#include "testserver.h"

#include "data/query.h"

#include <gtest/gtest.h>

namespace {

struct Held : testing::TestWithParam<bool>
{
    Held()
    {
        const Connection::Address address = GetParam() ? server.emplace().address() : embedded.emplace().address();
        for (Connection *connection : {&mine, &other, &log}) connection->setAddress(address);
        mine.execute("create table ITEM (CODIGO integer not null primary key, "
                     "NOME varchar(20), OBS blob sub_type text)");
        mine.execute("create table DIARIO (LINHA varchar(20))");
        mine.execute("insert into ITEM (CODIGO, NOME) values (1, 'Um')");
        items.select("select * from ITEM order by CODIGO").editable();
    }
    void add(int code) { mine.execute("insert into ITEM (CODIGO) values (:c)", {{"c", code}}); }
    void addNoted(int code)
    {
        add(code);
        held.withCommit(log, [this, code] { log.execute("insert into DIARIO values (:c)", {{"c", code}}); });
    }
    std::string stored() { return listed("select CODIGO X from ITEM"); }
    std::string noted() { return listed("select LINHA X from DIARIO"); }
    std::string listed(const QString &sql)
    {
        return other.value("select list(X, ' ') from (" + sql + ")").toString().toStdString();
    }

    EventLoop loop;
    std::optional<TestServer> server;
    std::optional<TestDatabase> embedded;
    Connection mine, other, log;
    Transaction &held = mine.transaction();
    Query items{mine};
};
INSTANTIATE_TEST_SUITE_P(On, Held, testing::Bool(), [](const auto &on) { return on.param ? "Server" : "Embedded"; });

} // namespace

TEST_P(Held, AGuardInsideUndoesOnlyItsOwn)
{
    held.start();
    addNoted(2);
    items.open();
    {
        TransactionGuard refused(mine);
        addNoted(3);
        TransactionGuard inner(mine);
        items.insert();
        items.set("CODIGO", 4);
        items.post();
        inner.commit();
    }
    EXPECT_FALSE(items.locate("CODIGO", 4));
    TransactionGuard second(mine);
    addNoted(5);
    second.commit();
    EXPECT_EQ(stored() + noted(), "1");
    held.commit();
    EXPECT_EQ(stored(), "1 2 5");
    EXPECT_EQ(noted(), "2 5");
}

TEST_P(Held, WhatCannotBeWrittenElsewhereStopsTheCommit)
{
    held.start();
    addNoted(2);
    bool fails = true;
    held.withCommit(log, [&] { log.value(fails ? "select 1 from NADA" : "select 1 from ITEM"); });
    EXPECT_THROW(held.commit(), DatabaseError);
    EXPECT_EQ(stored() + noted(), "1");
    fails = false;
    held.commit();
    EXPECT_EQ(stored() + '|' + noted(), "1 2|2");
}

TEST_P(Held, AFailedSaveOfARowPostedEarlyCanBeRepeated)
{
    items.open();
    held.start();
    items.insert();
    items.set("CODIGO", 2);
    items.postRetaining();
    items.set("NOME", "Dois");
    {
        TransactionGuard save(mine);
        EXPECT_THROW(items.post([] { throw std::runtime_error("no"); }), std::runtime_error);
    }
    TransactionGuard save(mine);
    items.post([&] { held.commit(); });
    EXPECT_EQ(listed("select NOME X from ITEM"), "Um Dois");
}

TEST_P(Held, ASavedRowShowsWhatWasWrittenAfterIt)
{
    items.open();
    held.start();
    items.edit();
    items.set("NOME", "Dois");
    items.post([&] {
        mine.execute("update ITEM set OBS = NOME || '!'");
        held.commit();
    });
    EXPECT_EQ(items.string("OBS"), "Dois!");
}

TEST_P(Held, ASavedRowShowsWhatAColleagueHasWrittenIntoItMeanwhile)
{
    items.open();
    items.edit();
    other.execute("update ITEM set OBS = 'Ligar antes'");
    items.set("NOME", "Dois");
    held.start();
    items.post([&] { held.commit(); });
    EXPECT_EQ(items.string("OBS"), "Ligar antes");
}

TEST_P(Held, WhatIsSavedWhileItWaitsOutlivesItsRollback)
{
    held.start();
    addNoted(2);
    items.open();
    items.locate("CODIGO", 2);
    {
        TransactionAside aside(mine);
        EXPECT_FALSE(held.inTransaction());
        EXPECT_THROW(add(2), DatabaseError) << "the number stays reserved";
        addNoted(3);
        TransactionGuard save(mine);
        addNoted(4);
        save.commit();
        EXPECT_EQ(stored() + '|' + noted(), "1 3 4|3 4");
        EXPECT_TRUE(items.locate("CODIGO", 2)) << "the waiting window keeps its rows";
        held.start();
        addNoted(5); // and never ended
    }
    EXPECT_TRUE(held.inTransaction());
    EXPECT_TRUE(items.locate("CODIGO", 4));
    held.rollback();
    EXPECT_EQ(stored() + '|' + noted(), "1 3 4|3 4");
}

TEST_P(Held, ALockedRowIsFreshAndNobodyElses)
{
    items.open();
    EXPECT_THROW(items.lockRow(), std::logic_error);
    other.execute("update ITEM set NOME = 'Faturado'");
    held.start();
    ASSERT_TRUE(items.lockRow());
    EXPECT_EQ(items.string("NOME"), "Faturado");
    EXPECT_THROW(other.execute("update ITEM set NOME = 'Outro'"), DatabaseError);
    held.rollback();

    other.transaction().start();
    other.execute("delete from ITEM");
    held.start();
    try {
        items.lockRow();
        ADD_FAILURE();
    } catch (const DatabaseError &error) {
        EXPECT_TRUE(error.isLocked()) << error.code();
    }
    other.transaction().commit();
    EXPECT_FALSE(items.lockRow());
}

TEST_P(Held, EachRowShowsItsOwnMemo)
{
    for (int code = 2; code <= 40; ++code) add(code);
    mine.execute("update ITEM set OBS = 'de ' || CODIGO");
    Query keyless(mine);
    keyless.select("select CODIGO + 0 N, OBS from ITEM").open();
    items.open();
    for (int code = 1; code <= 40; ++code) {
        other.execute("update ITEM set OBS = :obs where CODIGO = :c",
                      {{"obs", QString("de %1").arg(code)}, {"c", code}});
        other.value("select count(*) from ITEM"); // lets the old one be cleared away
    }
    for (bool more = items.first() && keyless.first(); more; more = items.next() && keyless.next()) {
        EXPECT_EQ(items.string("OBS"), "de " + items.string("CODIGO"));
        EXPECT_EQ(keyless.string("OBS"), "de " + keyless.string("N"));
    }
}
