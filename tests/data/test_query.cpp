// What windows ask of a query.
#include "testdatabase.h"

#include "data/query.h"

#include <gmock/gmock.h>

TEST(Query, First)
{
    TestDatabase database;
    for (int i = 1; i <= 300; ++i) database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (:i, 'SETOR ' || :i)", {{"i", i}});
    Query q(database.connection);
    q.select("SELECT * FROM SETOR").key("COD_SETOR").orderedBy("COD_SETOR").orderedBy("DESCRICAO").editable();
    q.setOrderingItem(1);
    q.open();
    EXPECT_EQ(q.integer("COD_SETOR"), 1);
    q.edit(); q.set("DESCRICAO", "x"); q.post();
    EXPECT_EQ(q.countRows(), 300);
    q.reopen();
    EXPECT_TRUE(q.locate("COD_SETOR", 250));
    EXPECT_EQ(q.string("DESCRICAO"), "SETOR 250");
    EXPECT_EQ(q.fetchedRows(), 50);
    EXPECT_EQ(q.row(), 249);
}
#include "data/events.h"
#include <QCoreApplication>
#include <QElapsedTimer>
static bool waitFor(const std::function<bool()> &condition, int limit = 3000)
{
    QElapsedTimer time;
    time.start();
    while (!condition() && time.elapsed() < limit) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 20);
    return condition();
}
TEST(Events, First)
{
    int argc = 0;
    QCoreApplication application(argc, nullptr);
    TestDatabase database;
    Connection other;
    other.setAddress(database.address());
    Events events(database.connection);
    QStringList got;
    QObject::connect(&events, &Events::posted, [&](const QString &name) { got << name; });
    events.listen({"A", "B"});
    events.listen({"A", "B"});
    waitFor([]{return false;}, 100);
    other.execute("execute block as begin post_event 'B'; end");
    EXPECT_TRUE(waitFor([&] { return got == QStringList{"B"}; }));
    other.execute("execute block as begin post_event 'B'; post_event 'A'; end");
    EXPECT_TRUE(waitFor([&] { return got == QStringList{"B", "A", "B"}; }));
}
