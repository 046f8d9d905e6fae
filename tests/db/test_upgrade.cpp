#include "rows.h"

#include "../data/testserver.h"
#include "base/clock.h"
#include "base/paths.h"
#include "db/statistics.h"
#include "db/upgrade.h"
#include "folders.h"

#include <QProcess>

#include <future>
#include <set>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

const QString mainName = QStringLiteral("FRELVANO.FDB"), auxiliaryName = QStringLiteral("FRELVANO AUXILIAR.FDB");
using Lines = std::multiset<std::string>;

// All that a database defines, a line each; without the names that the server numbers and the order of columns.
Lines definitions(Connection &database)
{
    const QString type = // a restored database has 0 where a new one has null
        "iif(F.RDB$FIELD_NAME starting 'RDB$', '', F.RDB$FIELD_NAME), F.RDB$FIELD_TYPE, F.RDB$FIELD_LENGTH, "
        "F.RDB$FIELD_SCALE, nullif(F.RDB$FIELD_SUB_TYPE, 0), nullif(F.RDB$FIELD_PRECISION, 0), "
        "nullif(F.RDB$CHARACTER_SET_ID, 0), nullif(F.RDB$COLLATION_ID, 0), F.RDB$COMPUTED_SOURCE, "
        "F.RDB$DEFAULT_SOURCE, F.RDB$VALIDATION_SOURCE";
    const QString segments = "(select list(trim(RDB$FIELD_NAME)) from (select RDB$FIELD_NAME from RDB$INDEX_SEGMENTS "
                             "where RDB$INDEX_NAME = I.RDB$INDEX_NAME order by RDB$FIELD_POSITION))";
    const QString queries[] = {
        "select 'database', RDB$DESCRIPTION from RDB$DATABASE",
        "select 'table', RDB$RELATION_NAME, RDB$RELATION_TYPE, RDB$VIEW_SOURCE, RDB$DESCRIPTION from RDB$RELATIONS "
        "where RDB$SYSTEM_FLAG = 0",
        "select 'column', C.RDB$RELATION_NAME, C.RDB$FIELD_NAME, C.RDB$DESCRIPTION, coalesce(C.RDB$NULL_FLAG, 0), "
        "C.RDB$DEFAULT_SOURCE, "
            + type
            + " from RDB$RELATION_FIELDS C "
              "join RDB$FIELDS F on F.RDB$FIELD_NAME = C.RDB$FIELD_SOURCE where C.RDB$SYSTEM_FLAG = 0",
        "select 'domain', " + type
            + " from RDB$FIELDS F where F.RDB$SYSTEM_FLAG = 0 and F.RDB$FIELD_NAME not starting 'RDB$'",
        "select 'index', I.RDB$RELATION_NAME, iif(I.RDB$INDEX_NAME starting 'RDB$', '', I.RDB$INDEX_NAME), " + segments
            + ", coalesce(I.RDB$UNIQUE_FLAG, 0), coalesce(I.RDB$INDEX_TYPE, 0), I.RDB$EXPRESSION_SOURCE, "
              "C.RDB$CONSTRAINT_TYPE, P.RDB$RELATION_NAME, R.RDB$UPDATE_RULE, R.RDB$DELETE_RULE "
              "from RDB$INDICES I "
              "left join RDB$RELATION_CONSTRAINTS C on C.RDB$INDEX_NAME = I.RDB$INDEX_NAME "
              "left join RDB$REF_CONSTRAINTS R on R.RDB$CONSTRAINT_NAME = C.RDB$CONSTRAINT_NAME "
              "left join RDB$INDICES P on P.RDB$INDEX_NAME = I.RDB$FOREIGN_KEY "
              "where I.RDB$SYSTEM_FLAG = 0",
        "select 'sequence', RDB$GENERATOR_NAME from RDB$GENERATORS where RDB$SYSTEM_FLAG = 0",
        "select 'exception', RDB$EXCEPTION_NAME, RDB$MESSAGE from RDB$EXCEPTIONS",
        "select 'function', RDB$FUNCTION_NAME, RDB$FUNCTION_SOURCE from RDB$FUNCTIONS where RDB$SYSTEM_FLAG = 0",
        "select 'procedure', RDB$PROCEDURE_NAME, RDB$PROCEDURE_SOURCE from RDB$PROCEDURES",
        "select 'parameter', P.RDB$PROCEDURE_NAME, P.RDB$PARAMETER_NAME, P.RDB$PARAMETER_TYPE, P.RDB$PARAMETER_NUMBER, "
            + type + " from RDB$PROCEDURE_PARAMETERS P join RDB$FIELDS F on F.RDB$FIELD_NAME = P.RDB$FIELD_SOURCE",
        "select 'trigger', iif(RDB$SYSTEM_FLAG = 0, RDB$TRIGGER_NAME, ''), RDB$RELATION_NAME, RDB$TRIGGER_TYPE, "
        "RDB$TRIGGER_INACTIVE, RDB$TRIGGER_SOURCE from RDB$TRIGGERS where RDB$TRIGGER_SOURCE is not null",
    };
    Lines lines;
    for (const QString &sql : queries)
        for (const std::string &row : rows(database, sql)) lines.insert(row);
    return lines;
}

// The same and all rows. Left out is what depends on the day, on the order in which templates came and on earlier
// versions.
Lines content(const Connection::Address &address)
{
    Connection database;
    database.setAddress(address);
    Lines lines = definitions(database);
    const QString tables = "select RDB$RELATION_NAME, list(trim(RDB$FIELD_NAME)) from RDB$RELATION_FIELDS "
                           "where RDB$SYSTEM_FLAG = 0 and not (RDB$RELATION_NAME = 'RB_ITEM' and "
                           "RDB$FIELD_NAME in ('ITEM_ID', 'MODIFIED', 'ITEM_SIZE')) group by 1";
    for (const std::string &line : rows(database, tables)) {
        const QString table = QString::fromStdString(line).section(u' ', 0, 0);
        QStringList columns = QString::fromStdString(line).section(u' ', 1).split(u',');
        columns.sort();
        const QString those = table == u"VERSAO_BANCO" ? " where ARQUIVO not like '% %'" : "";
        for (const std::string &row : rows(database, "select " + columns.join(u',') + " from " + table + those))
            lines.insert("row " + table.toStdString() + ' ' + row);
    }
    return lines;
}

std::string onlyIn(const Lines &these, const Lines &others)
{
    std::vector<std::string> lines;
    std::set_difference(these.begin(), these.end(), others.begin(), others.end(), std::back_inserter(lines));
    std::string text;
    for (size_t i = 0; i < std::min<size_t>(lines.size(), 20); ++i) text += lines[i].substr(0, 250) + '\n';
    return text;
}

Schema with(const Schema &schema, const Schema::Files &more)
{
    Schema::Files files = schema.files();
    files.insert(more);
    return Schema(files);
}

// An installation of today's databases. Tests give `upgrade` the files of a program to come.
class Upgrading : public testing::Test
{
protected:
    TestDatabase installation{TestDatabase::Installation};
    Upgrade upgrade{installation.address(), installation.address(auxiliaryName), installation.folder() + "Backup"};

    void nextVersion(const Schema::Files &main, const Schema::Files &auxiliary = {})
    {
        upgrade.mainSchema = with(upgrade.mainSchema, main);
        upgrade.auxiliarySchema = with(upgrade.auxiliarySchema, auxiliary);
    }
    // What the user is told; empty when all went well.
    template <class Work> static std::string refusal(Work work)
    {
        try {
            work();
            return {};
        } catch (const std::runtime_error &error) {
            return error.what();
        }
    }
    std::string run(const Upgrade::Progress &goOn = [](const QString &) { return true; })
    {
        installation.connection.close();
        return refusal([&] { upgrade.run(goOn); });
    }
    static bool isNeeded(const Upgrade &program)
    {
        Connection main, auxiliary;
        main.setAddress(program.main);
        auxiliary.setAddress(program.auxiliary);
        return program.isNeeded(main, auxiliary);
    }
    QStringList backups() const { return QDir(upgrade.backups).entryList(QDir::Dirs | QDir::NoDotAndDotDot); }
};

const Schema::Files ramal = {{"main/steps/9999-01-01-0000-ramal.sql",
                              "alter table SETOR add RAMAL_NOVO integer;"
                              "insert into SETOR (COD_SETOR, DESCRICAO, RAMAL_NOVO) values (77, 'A', 5);"}};
const Schema::Files inLog = {{"auxiliary/steps/9999-01-01-0000-log.sql", "alter table LOG_ERROS add NOVA integer;"}};

} // namespace

TEST_F(Upgrading, RunsEachStepOnceAndLocksOutTheOlderProgram)
{
    const Upgrade older = upgrade;
    nextVersion(ramal);
    ASSERT_EQ(run(), "");
    // Written earlier by a colleague, published later.
    nextVersion(
        {{"main/steps/9998-01-01-0000-setor.sql", "insert into SETOR (COD_SETOR, DESCRICAO) values (78, 'B');"}});
    ASSERT_EQ(run(), "");
    EXPECT_THAT(
        rows(installation.connection, "select COD_SETOR, RAMAL_NOVO from SETOR where COD_SETOR > 70 order by 1"),
        ElementsAre("77 5", "78 null"));
    EXPECT_THAT(refusal([&] { isNeeded(older); }), HasSubstr("versão mais nova"));
}

TEST_F(Upgrading, ACompanyThatBeganWithANewerVersionLocksOutTheOlderProgram)
{
    const QTemporaryDir company;
    QProcess newer;
    newer.setWorkingDirectory(company.path());
    newer.start("sh", {"-ec",
                       "cp -r $1 db; cd db; git init -q; git add .\n"
                       "publish() { git -c user.name=a -c user.email=a commit -qam a; }; publish\n"
                       "echo '-- Later.' >>main/procedures/LISTA_NUMEROS.sql; publish\n"
                       "FRELVANO_SCHEMA=$PWD $0 .. --test",
                       inSource("scripts/create-databases"), inSource("db")});
    newer.waitForFinished(-1);
    ASSERT_EQ(newer.exitCode(), 0) << newer.readAllStandardError().toStdString();
    upgrade.main.database = company.filePath(mainName);
    upgrade.auxiliary.database = company.filePath(auxiliaryName);
    EXPECT_THAT(refusal([&] { isNeeded(upgrade); }), HasSubstr("versão mais nova"));
}

TEST_F(Upgrading, AChangedProcedureNeedsNoStep)
{
    const Upgrade older = upgrade;
    nextVersion({{"main/procedures/LISTA_NUMEROS.sql",
                  "set term ^; create or alter procedure LISTA_NUMEROS (INICIO integer, "
                  "FIM integer) returns (NUMERO integer) as begin NUMERO = 7; suspend; end^"}});
    ASSERT_EQ(run(), "");
    EXPECT_THAT(rows(installation.connection, "select * from LISTA_NUMEROS(1, 2)"), ElementsAre("7"));
    EXPECT_FALSE(isNeeded(upgrade));
    EXPECT_THAT(refusal([&] { isNeeded(older); }), HasSubstr("versão mais nova")) << "it would take the change back";
    upgrade = older;
    nextVersion({{"main/steps/9999-01-01-0000-volta.sql", "-- As it was.\n"}});
    ASSERT_EQ(run(), "");
    EXPECT_THAT(rows(installation.connection, "select * from LISTA_NUMEROS(1, 2)"), ElementsAre("1", "2"));
}

TEST_F(Upgrading, LeavesTheTemplatesOfUsersAlone)
{
    const auto publish = [&](const QStringList &names, const QByteArray &text) {
        for (const QString &name : names) nextVersion({{"main/reports/" + name + ".xml", text}});
        ASSERT_EQ(run(), "");
    };
    publish({"X_ALTERADO", "X_EXCLUIDO", "X_INTACTO"}, "um");
    ::run(installation, {"update RB_ITEM set TEMPLATE = 'meu' where NAME = 'X_ALTERADO'",
                         "delete from RB_ITEM where NAME = 'X_EXCLUIDO'",
                         "insert into RB_ITEM (ITEM_ID, NAME, TEMPLATE) values (900, 'X_PROPRIO', 'meu')"});
    publish({"X_ALTERADO", "X_EXCLUIDO", "X_INTACTO", "X_NOVO", "X_PROPRIO"}, "ação");
    EXPECT_THAT(rows(installation.connection, "select NAME, TEMPLATE from RB_ITEM where NAME starting 'X_' order by 1"),
                ElementsAre("X_ALTERADO meu", "X_INTACTO ação", "X_NOVO ação", "X_PROPRIO meu"));
}

TEST_F(Upgrading, AFailureLeavesBothDatabasesAsTheyWere)
{
    TestServer server;
    Upgrade embedded = upgrade, served = upgrade;
    served.main = served.auxiliary = server.address();
    served.auxiliary.database = upgrade.auxiliary.database;
    for (const Upgrade &place : {embedded, served}) {
        upgrade = place;
        const Lines main = content(upgrade.main), auxiliary = content(upgrade.auxiliary);
        nextVersion(ramal, inLog);
        nextVersion({{"main/steps/9999-01-02-0000-errado.sql", "update SETOR set NADA = 1;"}});
        EXPECT_THAT(run(), testing::AllOf(HasSubstr("ficou como estava"), HasSubstr("errado.sql"), HasSubstr("NADA")));
        EXPECT_EQ(onlyIn(content(upgrade.main), main) + onlyIn(auxiliary, content(upgrade.auxiliary)), "");
        EXPECT_EQ(content(upgrade.main).size(), main.size());
        EXPECT_FALSE(isNeeded(place));

        upgrade = place; // and nothing is left that would stand in the way of the mended version
        nextVersion(ramal);
        EXPECT_EQ(run(), "");
    }
}

TEST_F(Upgrading, OneThatWasCutOffIsTakenBackByTheNextStart)
{
    const Upgrade older = upgrade;
    const Lines before = content(upgrade.main);
    nextVersion(ramal, inLog);
    nextVersion({{"main/steps/9999-01-02-0000-errado.sql", "update SETOR set NADA = 1;"}});
    struct PowerCut
    {
    };
    EXPECT_THROW(run([](const QString &doing) { return doing.startsWith(u"Restaurando") ? throw PowerCut() : true; }),
                 PowerCut);

    upgrade = older;
    ASSERT_TRUE(isNeeded(upgrade));
    const QString backup = backups().value(0);
    upgrade.backups += "-de-outro-computador";
    EXPECT_THAT(run(), HasSubstr('"' + backup.toStdString() + '"'));

    upgrade = older;
    ASSERT_EQ(run(), "");
    EXPECT_FALSE(isNeeded(upgrade));
    EXPECT_EQ(onlyIn(content(upgrade.main), before), "");
}

TEST_F(Upgrading, ARestoreThatWasCutOffOnAServerIsEndedByTheStationWithTheBackup)
{
    TestServer server;
    upgrade.main = server.address();
    upgrade.auxiliary = server.address();
    upgrade.auxiliary.database = installation.address(auxiliaryName).database;
    const Upgrade older = upgrade;
    const Lines before = content(upgrade.main);
    nextVersion(ramal);
    ASSERT_EQ(run(), "");
    const QString backup = backups().value(0);
    const QString mark = upgrade.backups + '/' + backup + "/restaurando";

    Paths::writeWhole(mark, {});
    EXPECT_EQ(older.cutOffRestore(), "") << "they are whole: it would undo the work of weeks";
    EXPECT_FALSE(QFile::exists(mark));

    Paths::writeWhole(mark, {});
    {
        Connection half;
        half.setAddress(server.address());
        half.execute("alter index CTRC_EMISSAO inactive");
    }
    server.stop();
    EXPECT_EQ(older.cutOffRestore(), "") << "nobody can tell";
    server.start();
    ASSERT_EQ(older.cutOffRestore(), backup);
    older.restore(backup, [](const QString &) { return true; });
    EXPECT_EQ(older.cutOffRestore(), "");
    EXPECT_EQ(onlyIn(content(upgrade.main), before) + onlyIn(before, content(upgrade.main)), "");
}

TEST_F(Upgrading, NeedsToBeAloneAndToHaveItsBackup)
{
    const Upgrade older = upgrade;
    nextVersion(ramal);
    for (const Connection::Address &one : {upgrade.main, upgrade.auxiliary}) {
        Connection colleague;
        colleague.setAddress(one);
        colleague.open();
        EXPECT_THAT(run(), HasSubstr("Ainda aberto em: este computador"));
    }

    EXPECT_THAT(run([](const QString &) { return false; }), HasSubstr("cancelada"));
    EXPECT_THAT(backups(), IsEmpty());
    upgrade.backups = upgrade.main.database; // no folder can be made there
    EXPECT_THAT(run(), HasSubstr("exige uma cópia de segurança"));
    EXPECT_FALSE(isNeeded(older));

    upgrade.backups = older.backups;
    std::string latecomer;
    EXPECT_EQ(run([&](const QString &) {
                  if (latecomer.empty()) latecomer = "told: " + refusal([&] { isNeeded(older); });
                  return true;
              }),
              "");
    EXPECT_THAT(latecomer, HasSubstr("está sendo atualizado"));
    const QFileInfo backup(upgrade.backups + u'/' + backups().value(0) + "/FRELVANO.fbk");
    EXPECT_TRUE(backup.exists() && !backup.permission(QFile::ReadOther) && !backup.permission(QFile::ReadGroup));
}

TEST_F(Upgrading, StationsThatBeginTogetherDontKeepEachOtherOut)
{
    nextVersion(ramal);
    const auto begin = [this] { return refusal([this] { upgrade.run([](const QString &) { return true; }); }); };
    std::vector<std::future<std::string>> stations(3);
    for (auto &station : stations) station = std::async(std::launch::async, begin);
    int done = 0;
    for (auto &station : stations) {
        const std::string told = station.get();
        if (told.empty()) ++done;
        else EXPECT_THAT(told, HasSubstr("está sendo atualizado"));
    }
    EXPECT_GE(done, 1);
    EXPECT_FALSE(isNeeded(upgrade));
}

TEST(Statistics, FollowTheDataOnceADay)
{
    TestDatabase database;
    Clock::Fixed clock(QDate(2027, 3, 1));
    const auto rowsKnown = [&] {
        return database
            .value("select cast(1 / nullif(RDB$STATISTICS, 0) as integer) from RDB$INDICES "
                   "where RDB$RELATION_NAME = 'FRASES' and RDB$UNIQUE_FLAG = 1")
            .toInt();
    };
    database.execute("delete from FRASES");
    database.execute("insert into FRASES (COD_FRASE) select 1000 + NUMERO from LISTA_NUMEROS(1, 500)");
    database.value("select count(*) from FRASES"); // clears away the deleted ones
    database.connection.transaction().start();     // a colleague in the middle of his work
    database.execute("update FRASES set DESCRICAO = 'x'");
    EXPECT_TRUE(refreshStatistics(database.address()));
    EXPECT_GE(rowsKnown(), 500);
    EXPECT_FALSE(refreshStatistics(database.address()));
    clock.moveTo(QDateTime(QDate(2027, 3, 2), QTime(8, 0)));
    EXPECT_TRUE(refreshStatistics(database.address()));
}
