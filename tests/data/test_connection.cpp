#include "testdatabase.h"

#include "data/catalog.h"
#include "data/query.h"
#include "data/statement.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Two copies of the program on one database.
struct TwoStations : testing::Test
{
    TwoStations()
    {
        other.setAddress(database.address());
        database.execute("create table ITEM (CODIGO integer not null primary key, NOME varchar(20), "
                         "PAI integer constraint FK_PAI references ITEM, constraint UN_NOME unique (NOME))");
        database.execute("insert into ITEM (CODIGO, NOME) values (1, 'UM')");
    }

    int count(Connection &connection) { return connection.value("select count(*) from ITEM").toInt(); }
    int errorOf(Connection &connection, const char *sql)
    {
        try {
            connection.execute(sql);
        } catch (const DatabaseError &error) {
            return error.code();
        }
        return 0;
    }

    TestDatabase database;
    Connection &mine = database.connection;
    Connection other;
};

} // namespace

TEST_F(TwoStations, EachWriteCommitsByItselfOutsideATransaction)
{
    mine.execute("insert into ITEM (CODIGO) values (2)");
    EXPECT_FALSE(mine.transaction().inTransaction()) << "reading and writing start none";
    EXPECT_EQ(count(other), 2);

    mine.transaction().start();
    EXPECT_TRUE(mine.transaction().inTransaction());
    mine.execute("insert into ITEM (CODIGO) values (3)");
    EXPECT_EQ(count(mine), 3) << "reading joins the transaction";
    EXPECT_EQ(count(other), 2);
    mine.transaction().commit();
    EXPECT_FALSE(mine.transaction().inTransaction());
    EXPECT_EQ(count(other), 3);

    mine.transaction().start();
    mine.execute("delete from ITEM");
    mine.transaction().rollback();
    EXPECT_EQ(count(mine), 3);
}

TEST_F(TwoStations, GuardsNestAndUndoWhatWasNotCommitted)
{
    const auto outer = [&](bool fails) {
        TransactionGuard guard(mine);
        {
            TransactionGuard inner(mine);
            mine.execute("insert into ITEM (CODIGO) values (2)");
            inner.commit();
        }
        EXPECT_EQ(count(other), 1) << "the outermost decides";
        if (fails) throw std::runtime_error("no");
        guard.commit();
    };
    EXPECT_THROW(outer(true), std::runtime_error);
    EXPECT_EQ(count(other), 1);
    outer(false);
    EXPECT_EQ(count(other), 2);
}

TEST_F(TwoStations, AParameterWithoutAValueIsAnError)
{
    EXPECT_THROW(mine.execute("update ITEM set NOME = :nome", {{"nmoe", "X"}}), std::logic_error);
    EXPECT_THROW(mine.value("select 1 from ITEM where NOME = :nome"), std::logic_error);
    EXPECT_EQ(mine.value("select NOME from ITEM"), "UM");
    EXPECT_EQ(mine.executeCounting("update ITEM set NOME = :nome", {{"nome", QVariant()}}), 1);
}

TEST_F(TwoStations, ATextLongerThanItsColumnIsComparedAllTheSame)
{
    const QString sql = "select count(*) from ITEM where CODIGO = :codigo and NOME like :nome";
    EXPECT_EQ(mine.value(sql, {{"codigo", 1}, {"nome", QString(30, '%') + "UM"}}), 1);
    EXPECT_EQ(mine.value(sql, {{"codigo", 1}, {"nome", QString(30, 'U')}}), 0);
}

TEST_F(TwoStations, ConflictsSurfaceAtOnce)
{
    mine.transaction().start();
    mine.execute("update ITEM set NOME = 'X' where CODIGO = 1");
    mine.execute("insert into ITEM (CODIGO) values (2)");
    EXPECT_EQ(other.value("select NOME from ITEM where CODIGO = 1"), "UM") << "a reader doesn't wait either";
    EXPECT_EQ(errorOf(other, "update ITEM set NOME = 'Y' where CODIGO = 1"), DatabaseError::UpdateConflict);
    EXPECT_EQ(errorOf(other, "insert into ITEM (CODIGO) values (2)"), DatabaseError::UniqueKey);
    mine.transaction().rollback();
    EXPECT_EQ(errorOf(other, "insert into ITEM (CODIGO) values (2)"), 0);
}

TEST_F(TwoStations, ErrorsTellTheirKindAndTheKey)
{
    const struct
    {
        const char *sql;
        int code;
        const char *constraint;
    } cases[] = {
        {"insert into ITEM (CODIGO, NOME) values (2, 'um')", DatabaseError::UniqueKey, "UN_NOME"},
        {"insert into ITEM (CODIGO, PAI) values (2, 7)", DatabaseError::ForeignKey, "FK_PAI"},
        {"update ITEM set CODIGO = 'x'", DatabaseError::ConversionError, ""},
        {"update ITEM set NOME = '123456789012345678901'", DatabaseError::TextTooLong, ""},
        {"selec", 335544634, ""}, // token unknown
    };
    for (const auto &c : cases) {
        try {
            mine.execute(c.sql);
            ADD_FAILURE() << c.sql;
        } catch (const DatabaseError &error) {
            EXPECT_EQ(error.code(), c.code) << c.sql << ": " << error.what();
            EXPECT_EQ(error.constraint(), c.constraint);
            EXPECT_FALSE(error.isConnectionLost());
        }
    }
}

// A program that stays open all day must not keep the server from clearing old row versions away.
TEST_F(TwoStations, AnOpenCursorDoesNotHoldTheServerBack)
{
    Statement reading(mine, "select * from ITEM");
    reading.open();
    const auto snapshot = [&] { // what the monitor says stays the same within a transaction
        TransactionGuard now(other);
        return other.value("select MON$OLDEST_SNAPSHOT from MON$DATABASE").toLongLong();
    };
    const qint64 before = snapshot();
    for (int i = 0; i < 20; ++i) other.execute("update ITEM set NOME = :n", {{"n", i}});
    EXPECT_GE(snapshot(), before + 19);
    EXPECT_TRUE(reading.fetch());
}

TEST_F(TwoStations, KeptStatementsDoNotBlockNewTables)
{
    mine.execute("create table VELHA (A integer)");
    mine.value("select count(*) from VELHA");
    EXPECT_EQ(errorOf(mine, "drop table VELHA"), 0);
    EXPECT_FALSE(Catalog::hasColumn(mine, "ITEM", "PESO"));
    mine.execute("alter table ITEM add PESO double precision");
    EXPECT_TRUE(Catalog::hasColumn(mine, "item", "peso"));
}

TEST(Connection, EveryTypeComesBackAsItWent)
{
    TestDatabase database;
    database.execute("create table TIPOS (PEQUENO smallint, INTEIRO integer, GRANDE bigint, VALOR numeric(15,2), "
                     "PESO numeric(15,4), FINO numeric(18,6), TAXA double precision, FIXO char(5), "
                     "TEXTO varchar(30), MEMO blob sub_type text, ANEXO blob, DIA date, HORA time, MOMENTO timestamp, "
                     "SIM boolean)");
    const QString text = QStringLiteral("Ação “é” – € ÿ");
    const QVariantMap row{
        {"PEQUENO", -32768LL},
        {"INTEIRO", 2147483647LL},
        {"GRANDE", 999999999999999LL},
        {"VALOR", QVariant::fromValue(Money::fromCents(-123))},
        {"PESO", QVariant::fromValue(Money::fromParts(99999999999999999))},
        {"FINO", 0.000001},
        {"TAXA", 1.0 / 3},
        {"FIXO", "ab"},
        {"TEXTO", text},
        {"MEMO", QString(text.repeated(10000))},
        {"ANEXO", QByteArray("\0\xff\r\n", 4).repeated(20000)},
        {"DIA", QDate(1899, 12, 30)},
        {"HORA", QTime(23, 59, 59, 999)},
        {"MOMENTO", QDateTime(QDate(2026, 2, 28), QTime(12, 30, 15, 250))},
        {"SIM", "T"},
    };
    QStringList names;
    for (const QString &name : row.keys()) names << u':' + name;
    const QString sql = QStringLiteral("insert into TIPOS (%1) values (%2)");
    database.execute(sql.arg(row.keys().join(u','), names.join(u',')), row);
    const DataRow read = database.connection.row("select * from TIPOS");
    for (const QString &name : row.keys())
        EXPECT_TRUE(read[name] == row[name]) << qPrintable(name + ": " + read[name].toString().left(50));

    // There was no midnight that day in São Paulo.
    EXPECT_EQ(database.value("select timestamp '2018-11-04 00:00:00' from rdb$database").toDate(), QDate(2018, 11, 4));

    database.execute("update TIPOS set VALOR = :valor, DIA = :dia, GRANDE = :grande, MEMO = :memo",
                     {{"valor", "1.234,567"}, {"dia", "05/03/2026"}, {"grande", "12"}, {"memo", ""}});
    const DataRow typed = database.connection.row("select VALOR, DIA, GRANDE, MEMO from TIPOS");
    EXPECT_EQ(typed["VALOR"].value<Money>(), Money::fromCents(123457));
    EXPECT_EQ(typed["DIA"], QDate(2026, 3, 5));
    EXPECT_EQ(typed["GRANDE"], 12);
    EXPECT_TRUE(typed["MEMO"].isNull());
}

TEST(Connection, MemosOfEveryLengthComeBack)
{
    TestDatabase database;
    database.execute("create table TEXTOS (CODIGO integer not null primary key, CURTO blob sub_type text, "
                     "LONGO blob sub_type text)");
    Query texts(database.connection);
    texts.select("select * from TEXTOS").editable().open();
    int code = 0;
    for (const int length : {1, 3999, 4000, 4001, 32766, 40000}) {
        const QString text = QString("não é").repeated(8000).left(length);
        database.execute("insert into TEXTOS values (:codigo, 'é', :texto)", {{"codigo", ++code}, {"texto", text}});
        EXPECT_EQ(database.value("select LONGO from TEXTOS where LONGO = :texto", {{"texto", text}}), text) << length;
        texts.reopen();
        ASSERT_TRUE(texts.locate("CODIGO", code));
        EXPECT_EQ(texts.string("LONGO"), text) << length;
        texts.edit();
        texts.set("LONGO", text + u'!');
        texts.post();
        EXPECT_EQ(texts.string("CURTO"), "é");
        EXPECT_EQ(database.value("select LONGO from TEXTOS where CODIGO = :codigo", {{"codigo", code}}), text + u'!');
    }
    const QString endsInBlanks = QString(4000, u'x') + "   ";
    database.execute("update TEXTOS set LONGO = :texto", {{"texto", endsInBlanks}});
    EXPECT_EQ(database.value("select first 1 LONGO from TEXTOS"), endsInBlanks);
}

TEST(Connection, RefusesWhatTheDatabaseCannotHold)
{
    TestDatabase database;
    const auto store = [&](const char *text) {
        database.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (1, :d)", {{"d", text}});
    };
    try {
        store("caixa 📦");
        ADD_FAILURE();
    } catch (const DatabaseError &error) {
        EXPECT_EQ(error.code(), DatabaseError::UnknownCharacter);
        EXPECT_THAT(error.what(), testing::HasSubstr("📦"));
    }
    EXPECT_THROW(database.execute("insert into SETOR (COD_SETOR) values (:c)", {{"c", 2147483648LL}}), DatabaseError);
    try {
        database.execute("update SETOR set DESCRICAO = 'x' where COD_SETOR = :setor", {{"setor", "doze"}});
        ADD_FAILURE();
    } catch (const DatabaseError &error) {
        EXPECT_EQ(error.code(), DatabaseError::ConversionError);
        EXPECT_THAT(error.what(), testing::HasSubstr("SETOR"));
    }
    EXPECT_THROW(store(QByteArray(5000, 'x').constData()), DatabaseError);
    EXPECT_EQ(database.value("select count(*) from SETOR"), 0);
}

TEST(Connection, GivesBackWhatAStatementReturns)
{
    TestDatabase database;
    database.execute("create table ITEM (CODIGO integer, NOME varchar(5))");
    EXPECT_TRUE(database.connection.row("select * from ITEM where CODIGO = :x", {{"x", 1}}).isEmpty());
    EXPECT_FALSE(database.value("select max(CODIGO) from ITEM").isValid());
    EXPECT_EQ(database.value("insert into ITEM (CODIGO) values (5) returning CODIGO + 1"), 6);
    EXPECT_EQ(database.connection.executeCounting("update ITEM set NOME = 'A' where CODIGO in (5, 6)"), 1);
    database.execute("create sequence CONTADOR");
    const QString next = QStringLiteral("select gen_id(CONTADOR, 1) from rdb$database");
    const int first = database.value(next).toInt();
    EXPECT_EQ(database.value(next), first + 1);
}

TEST(Catalog, KnowsKeysAndDescriptions)
{
    TestDatabase database;
    database.execute("create table PAR (A integer not null, B integer not null, C integer, "
                     "SOMA computed by (A + B), primary key (B, A))");
    database.execute("create table PARTE (X integer, Y integer, foreign key (Y, X) references PAR on delete cascade)");
    database.execute("comment on column PAR.C is 'Um campo'");
    EXPECT_THAT(Catalog::primaryKey(database.connection, "par"), ElementsAre("B", "A"));
    EXPECT_THAT(Catalog::columns(database.connection, "PAR"), ElementsAre("A", "B", "C"));
    EXPECT_TRUE(Catalog::hasColumn(database.connection, "PAR", "SOMA"));
    EXPECT_EQ(Catalog::describe(database.connection, "PAR", "C"), "Um campo");
    EXPECT_EQ(Catalog::describe(database.connection, "PAR", "A"), "A");
    EXPECT_EQ(Catalog::describe(database.connection, "PAR"), "PAR");
    EXPECT_TRUE(Catalog::tables(database.connection).contains("SETOR"));
    EXPECT_TRUE(Catalog::primaryKey(database.connection, "NENHUMA").isEmpty());
    const std::vector<Catalog::ForeignKey> links = Catalog::foreignKeys(database.connection);
    const auto link = std::ranges::find(links, "PARTE", &Catalog::ForeignKey::table);
    ASSERT_NE(link, links.end());
    EXPECT_EQ(link->parent + ' ' + link->onDelete, "PAR CASCADE");
    EXPECT_THAT(link->columns, ElementsAre("Y", "X"));
    EXPECT_THAT(link->key, ElementsAre("B", "A"));
}
