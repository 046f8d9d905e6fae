#include "eventloop.h"
#include "testdatabase.h"

#include "data/events.h"

#include <QEventLoop>
#include <gmock/gmock.h>

namespace {

struct Alarm : testing::Test
{
    Alarm() : events(database.connection)
    {
        other.setAddress(database.address());
        QObject::connect(&events, &Events::posted, [this](const QString &name) { heard << name; });
    }
    void post(const char *name)
    {
        other.execute(QStringLiteral("execute block as begin post_event '%1'; end").arg(name));
    }
    bool hears(const QStringList &names)
    {
        return EventLoop::waitFor([&] { return heard == names; });
    }
    void listen(const QStringList &names)
    {
        events.listen(names);
        ASSERT_TRUE(isReady());
    }
    bool isReady()
    {
        return EventLoop::waitFor([this] { return events.isListening(); });
    }
    static void settle()
    {
        EventLoop::waitFor([] { return false; }, 200);
    }

    EventLoop loop;
    TestDatabase database;
    Connection other;
    Events events;
    QStringList heard;
};

} // namespace

TEST_F(Alarm, RingsOnceHoweverOftenOneListens)
{
    for (int i = 0; i < 3; ++i) listen({"MANUTENCAO", "MENSAGEM"});
    EXPECT_TRUE(heard.isEmpty()) << "what was posted before is no news";
    post("MENSAGEM");
    post("OUTRO");
    EXPECT_TRUE(hears({"MENSAGEM"}));
    post("MANUTENCAO");
    EXPECT_TRUE(hears({"MENSAGEM", "MANUTENCAO"}));
    settle();
    EXPECT_EQ(heard.size(), 2);

    events.stop();
    post("MENSAGEM");
    settle();
    EXPECT_EQ(heard.size(), 2);
}

TEST_F(Alarm, RingsWithinADialogThatItOpenedItself)
{
    QObject::connect(&events, &Events::posted, [&](const QString &name) {
        if (name != "AVISO") return;
        QEventLoop dialog;
        QObject::connect(&events, &Events::posted, &dialog, &QEventLoop::quit);
        post("FIM");
        dialog.exec();
    });
    listen({"AVISO", "FIM"});
    post("AVISO");
    EXPECT_TRUE(hears({"AVISO", "FIM"}));
}

TEST_F(Alarm, GoesOnAfterTheConnectionWasOpenedAgain)
{
    listen({"AVISO"});
    database.connection.close();
    EXPECT_FALSE(events.isListening());
    database.connection.open();
    ASSERT_TRUE(isReady());
    post("AVISO");
    EXPECT_TRUE(hears({"AVISO"}));
}
