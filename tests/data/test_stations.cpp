// Several copies of the program: on the same embedded files, and on a server that may go away.
#include "eventloop.h"
#include "testline.h"

#include "data/catalog.h"
#include "data/companion.h"
#include "data/events.h"
#include "data/outcome.h"
#include "data/query.h"
#include "data/timelimit.h"

#include <gmock/gmock.h>

#include <array>
#include <csignal>

// ---- Embedded ----------------------------------------------------------------------------------------------------

// Runs in a process of its own, started below.
TEST(OtherCopy, DISABLED_Writes)
{
    Connection connection;
    connection.setAddress({.database = qEnvironmentVariable("TEST_DATABASE")});
    try {
        connection.execute("insert into CNAE (COD_CNAE) values ('1')");
        ADD_FAILURE() << "the key is held by the first copy";
    } catch (const DatabaseError &error) {
        EXPECT_EQ(error.code(), DatabaseError::UniqueKey);
    }
    connection.execute("insert into CNAE (COD_CNAE) values ('2')");
    connection.execute("execute block as begin post_event 'PRONTO'; end");
}

TEST(Embedded, CopiesOfTheProgramShareTheFiles)
{
    EventLoop loop;
    TestDatabase database;
    Events events(database.connection);
    QStringList heard;
    QObject::connect(&events, &Events::posted, [&](const QString &name) { heard << name; });
    events.listen({"PRONTO"});
    database.connection.transaction().start();
    database.execute("insert into CNAE (COD_CNAE) values ('1')");

    QProcess copy;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // It finds everything by itself, and runs its one test in whatever share of them this process has.
    for (const char *name : {"FIREBIRD", "FIREBIRD_LOCK", "GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"})
        environment.remove(name);
    environment.insert("TEST_DATABASE", database.address().database);
    copy.setProcessEnvironment(environment);
    copy.setProcessChannelMode(QProcess::MergedChannels);
    copy.start(QCoreApplication::applicationFilePath(),
               {"--gtest_also_run_disabled_tests", "--gtest_filter=OtherCopy.*"});
    EXPECT_TRUE(EventLoop::waitFor([&] { return copy.state() == QProcess::NotRunning; }, 60000));
    EXPECT_EQ(copy.exitCode(), 0) << copy.readAll().toStdString();
    EXPECT_TRUE(EventLoop::waitFor([&] { return heard == QStringList{"PRONTO"}; }));
    database.connection.transaction().commit();
    EXPECT_EQ(database.value("select count(*) from CNAE where COD_CNAE in ('1', '2')"), 2);
}

// Runs in a process of its own, started below.
TEST(StrangeCopy, DISABLED_Opens)
{
    Connection connection;
    connection.setAddress({.database = qEnvironmentVariable("TEST_DATABASE")});
    connection.open();
    std::raise(SIGTERM);
}

TEST(Embedded, ACopyThatCannotSeeTheLocksOfAnotherStaysOut)
{
    TestDatabase database;
    const QTemporaryDir locks;
    QProcess copy;
    const auto start = [&] {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment(); // with the engine's FIREBIRD
        environment.insert("FIREBIRD_LOCK", locks.path());
        environment.insert("TEST_DATABASE", database.address().database);
        environment.remove("GTEST_TOTAL_SHARDS");
        environment.remove("GTEST_SHARD_INDEX");
        copy.setProcessEnvironment(environment);
        copy.start("/proc/self/exe", {"--gtest_also_run_disabled_tests", "--gtest_filter=StrangeCopy.*"});
        copy.waitForFinished(60000);
        return copy.readAll().toStdString();
    };
    database.connection.open();
    EXPECT_THAT(start(), testing::HasSubstr("não enxerga esta"));
    database.connection.close();
    EXPECT_THAT(start(), testing::Not(testing::HasSubstr("FAILED")));
    EXPECT_EQ(copy.exitStatus(), QProcess::CrashExit) << "the engine has kept SIGTERM for itself";
}

TEST(Embedded, NothingIsSavedOnceAnotherFileStandsInItsPlace)
{
    TestDatabase database;
    database.execute("update FILIAL set COD_FILIAL = COD_FILIAL");
    const QString file = database.address().database, copy = file + ".novo";
    ASSERT_TRUE(QFile::copy(file, copy));
    ASSERT_EQ(std::rename(QFile::encodeName(copy), QFile::encodeName(file)), 0);
    EXPECT_NO_THROW(database.value("select count(*) from FILIAL"));
    EXPECT_THROW(database.execute("update FILIAL set COD_FILIAL = COD_FILIAL"), DatabaseError);
    database.connection.close();
    EXPECT_NO_THROW(database.execute("update FILIAL set COD_FILIAL = COD_FILIAL"));
}

// ---- Server ------------------------------------------------------------------------------------------------------

namespace {

struct Server : testing::Test
{
    Server()
    {
        mine.setAddress(server.address());
        other.setAddress(server.address());
        mine.execute("create table ITEM (CODIGO integer not null primary key, NOME varchar(20), VALOR numeric(15,2))");
        mine.execute("insert into ITEM (CODIGO, NOME) values (1, 'Um')");
    }
    int errorOf(const std::function<void()> &action)
    {
        try {
            action();
        } catch (const DatabaseError &error) {
            lost = error.isConnectionLost();
            return error.code();
        }
        return 0;
    }

    EventLoop loop;
    TestServer server;
    Connection mine, other;
    bool lost = false;
};

} // namespace

TEST_F(Server, ConflictsAndEventsCross)
{
    Events events(mine);
    QStringList heard;
    QObject::connect(&events, &Events::posted, [&](const QString &name) { heard << name; });
    events.listen({"AVISO"});
    ASSERT_TRUE(EventLoop::waitFor([&] { return events.isListening(); }));

    mine.transaction().start();
    mine.execute("update ITEM set NOME = 'Dois'");
    EXPECT_EQ(errorOf([&] { other.execute("update ITEM set NOME = 'Três'"); }), DatabaseError::UpdateConflict);
    other.execute("execute block as begin post_event 'AVISO'; end");
    EXPECT_TRUE(EventLoop::waitFor([&] { return heard == QStringList{"AVISO"}; }));
    mine.transaction().commit();
    EXPECT_EQ(other.value("select NOME from ITEM"), "Dois");

    Connection::Address wrong = server.address();
    wrong.password = "outra";
    Connection stranger;
    stranger.setAddress(wrong);
    EXPECT_NE(errorOf([&] { stranger.open(); }), 0);
    EXPECT_FALSE(lost);
}

// Who is told that the file is damaged puts back an old one.
TEST_F(Server, AFileThatItHasOpenIsNotDamaged)
{
    Connection withoutIt;
    withoutIt.setAddress({.database = server.address().database});
    try {
        withoutIt.open();
        ADD_FAILURE();
    } catch (const DatabaseError &error) {
        EXPECT_TRUE(error.message().contains("local ou remota")) << error.what();
    }
}

TEST_F(Server, WhatTakesTooLongIsStopped)
{
    using namespace std::chrono_literals;
    TestDatabase embedded;
    for (Connection *connection : {&embedded.connection, &mine}) {
        {
            const TimeLimit limit(*connection, 200ms);
            EXPECT_THROW(connection->value("select count(*) from RDB$FIELDS A, RDB$FIELDS B, RDB$FIELDS C, "
                                           "RDB$FIELDS D"),
                         DatabaseError);
            EXPECT_TRUE(limit.isOver());
        }
        {
            const TimeLimit limit(*connection, 0ms);
            std::this_thread::sleep_for(50ms); // nothing is at work
        }
        EXPECT_EQ(connection->value("select 7 from RDB$DATABASE").toInt(), 7);
    }
}

TEST_F(Server, WhatWasTypedSurvivesALostConnection)
{
    Query items(mine);
    items.select("select * from ITEM").key("CODIGO").editable().open();
    items.edit();
    items.set("NOME", "Digitado");
    items.set("VALOR", "12,50");
    server.stop();
    EXPECT_NE(errorOf([&] { items.post(); }), 0);
    EXPECT_TRUE(lost);
    EXPECT_FALSE(mine.isOpen());
    EXPECT_EQ(items.state(), DataState::Edit);
    EXPECT_EQ(items.string("NOME"), "Digitado");
    EXPECT_EQ(items.money("VALOR"), Money::fromCents(1250));
    EXPECT_NE(errorOf([&] { mine.open(); }), 0);
    EXPECT_EQ(Catalog::describe(mine, "ITEM", "NOME"), "NOME") << "a list that is painted now asks for its titles";

    server.start();
    mine.open();
    items.post();
    EXPECT_EQ(other.value("select NOME from ITEM"), "Digitado");
    items.insert();
    items.set("CODIGO", 2);
    items.post();
    EXPECT_EQ(items.countRows(), 2);
}

TEST_F(Server, ATransactionCutShortIsNeverReportedAsStored)
{
    Query items(mine);
    items.select("select * from ITEM").key("CODIGO").editable().open();
    mine.transaction().start();
    items.insert();
    items.set("CODIGO", 2);
    items.postRetaining();
    server.stop();
    EXPECT_NE(errorOf([&] { mine.execute("insert into ITEM (CODIGO) values (3)"); }), 0);
    server.start();
    mine.open();
    EXPECT_TRUE(mine.transaction().inTransaction());
    EXPECT_NE(errorOf([&] { mine.execute("insert into ITEM (CODIGO) values (4)"); }), 0)
        << "half of it must not be stored";
    EXPECT_NE(errorOf([&] { mine.transaction().commit(); }), 0);
    EXPECT_EQ(errorOf([&] { items.cancel(); }), 0);
    mine.transaction().rollback();
    EXPECT_EQ(mine.value("select count(*) from ITEM"), 1);
    EXPECT_EQ(items.integer("CODIGO"), 1);
}

TEST_F(Server, ALostAnswerToACommitIsNeitherASuccessNorAFailure)
{
    TestLine line(server.address());
    Connection station, log;
    station.setAddress(line.address());
    log.setAddress(server.address());
    station.execute("update ITEM set VALOR = 1");
    const auto save = [&](int code) {
        TransactionGuard whole(station);
        station.execute("insert into ITEM (CODIGO) values (:codigo)", {{"codigo", code}});
        writeWithCommit(
            station, log, [&] { log.execute("insert into ITEM (CODIGO) values (:c)", {{"c", 100 + code}}); },
            [&] { log.execute("delete from ITEM where CODIGO = :c", {{"c", 100 + code}}); });
        whole.commit();
    };
    const auto loses =
        QObject::connect(&station.transaction(), &Transaction::aboutToCommit, [&] { line.loseAnswer(); });
    EXPECT_THROW(save(2), OutcomeUnknown);
    QObject::disconnect(loses);
    EXPECT_NO_THROW(save(3));
    EXPECT_EQ(other.value("select list(CODIGO) from (select CODIGO from ITEM order by CODIGO + 0)"), "1,2,3,102,103");
}

// The program has several, and a clerk who tries again isn't to be refused once for each.
TEST_F(Server, WhenOneConnectionWasLostTheOthersOpenByThemselves)
{
    const auto reads = [this](Connection &one) { return errorOf([&] { one.value("select 1 from ITEM"); }) == 0; };
    EXPECT_TRUE(reads(mine) && reads(other));
    server.stop();
    server.start();
    EXPECT_FALSE(reads(mine));
    EXPECT_TRUE(reads(other));
    EXPECT_TRUE(reads(mine));
}

TEST_F(Server, AListThatCouldNotBeReadAgainKeepsItsRow)
{
    Query items(mine);
    items.select("select * from ITEM").key("CODIGO").open();
    mine.execute("update ITEM set NOME = 'Novo'");
    items.reopen();
    mine.transaction().start();
    mine.transaction().commit();
    server.stop();
    EXPECT_NE(errorOf([&] { items.string("NOME"); }), 0);
    server.start();
    EXPECT_EQ(items.string("NOME"), "Novo");
}

// A distant office's line is down: nothing refuses, and nothing answers.
TEST(SilentServer, IsGivenUpBeforeItsUserGivesUpTheProgram)
{
    const HeldPort port;
    listen(port.socket(), 0);
    const sockaddr_in place = HeldPort::loopback(port.number());
    std::array<int, 3> waiting{}; // whoever comes after them isn't heard any more
    for (int &one : waiting) {
        one = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        connect(one, reinterpret_cast<const sockaddr *>(&place), sizeof place);
    }
    Connection connection;
    connection.setAddress({.database = "X.FDB", .server = "127.0.0.1", .port = port.number()});
    const auto begun = std::chrono::steady_clock::now();
    EXPECT_THROW(connection.open(), DatabaseError);
    EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(30));
    for (const int one : waiting) close(one);
}

TEST_F(Server, WindowsCanBeClosedWhileItIsDown)
{
    Query read(mine), held(mine);
    const QString many = "select A.RDB$TYPE from RDB$TYPES A, RDB$TYPES B";
    read.select(many).open();
    // So does a field that shows a row. What it throws must not leave a destructor.
    QObject::connect(&mine.transaction(), &Transaction::rowsMayDiffer, [&] { mine.value("select 1 from ITEM"); });
    mine.transaction().start();
    held.select(many).open();
    {
        TransactionGuard guard(mine);
        TransactionAside aside(mine);
        server.stop();
        for (int attempt = 0; attempt < 2; ++attempt) EXPECT_NE(errorOf([&] { mine.value("select 1 from ITEM"); }), 0);
    }
    EXPECT_NE(errorOf([&] { mine.transaction().commit(); }), 0);
    EXPECT_NE(errorOf([&] { read.countRows(); }), 0);
    read.close();
    mine.close();
    EXPECT_FALSE(held.isActive());
}
