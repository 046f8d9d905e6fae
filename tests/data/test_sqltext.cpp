#include "data/sqltext.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(SqlText, ClausesAreTheOutermostOnes)
{
    const struct
    {
        const char *sql, *columns, *from, *where, *group, *order, *after;
    } cases[] = {
        {"select * from SETOR", "*", "SETOR", "", "", "", ""},
        {"SELECT A, (select max(X) from B where Y = A.Y order by 1) M\nFROM A "
         "left join B on Z = A.Z "
         "WHERE N = 'from where' ORDER BY A, M desc",
         "A, (select max(X) from B where Y = A.Y order by 1) M", "A left join B on Z = A.Z", "N = 'from where'", "",
         "A, M desc", ""},
        {"select UF, sum(V) from T where V > 0 group by UF having sum(V) > 1 order by UF", "UF, sum(V)", "T", "V > 0",
         "group by UF having sum(V) > 1", "UF", ""},
        {"select 1 from A where X = 1 union all select 2 from B where Y = 2 order by 1", "1", "A", "X = 1",
         "union all select 2 from B where Y = 2", "1", ""},
        {"select case when A is distinct from B then 1 end C from T -- where\nwhere X = 'it''s' rows 5",
         "case when A is distinct from B then 1 end C", "T -- where", "X = 'it''s'", "", "", "rows 5"},
        {"select N, \"FROM\" from T for update with lock", "N, \"FROM\"", "T", "", "", "", "for update with lock"},
    };
    for (const auto &c : cases) {
        const SqlSelect sql = SqlSelect::parse(c.sql);
        EXPECT_THAT((std::vector{sql.columns, sql.from, sql.where, sql.group, sql.order, sql.after}),
                    ElementsAre(c.columns, c.from, c.where, c.group, c.order, c.after));
    }
}

TEST(SqlText, KnowsWhatRowsAre)
{
    const struct
    {
        const char *sql, *limit, *columns;
        bool tableRows, whole;
    } cases[] = {
        {"select * from A", "", "*", true, true},
        {"select first 3 * from A", "first 3", "*", true, false},
        {"select first :n skip (1 + 2) X, Y from A", "first :n skip (1 + 2)", "X, Y", true, false},
        {"select distinct X from A", "", "distinct X", false, false},
        {"select sum(X) from A group by Y", "", "sum(X)", false, false},
        {"select X from A with lock", "", "X", true, false},
    };
    for (const auto &c : cases) {
        const SqlSelect sql = SqlSelect::parse(c.sql);
        EXPECT_EQ(sql.limit, c.limit);
        EXPECT_EQ(sql.columns, c.columns);
        EXPECT_EQ(sql.hasTableRows(), c.tableRows) << c.sql;
        EXPECT_EQ(sql.isWhole(), c.whole) << c.sql;
        EXPECT_EQ(SqlSelect::parse(sql.text()).text(), sql.text());
    }
}

TEST(SqlText, KnowsWhichNullsFindNothing)
{
    const struct
    {
        const char *sql;
        std::vector<qsizetype> places;
    } cases[] = {
        {"select * from A where X = :x", {0}},
        {"select first :n X from A join B on B.Y = :y where A.X = :x and (Z = :z or Z is null) and W > :w and V = :v",
         {2, 5}},
        {"select X, Y from A where X = :x or Y = :y", {}},
        {"select X from A where case when X = 1 and Y = :y and Z = 2 then 1 end = 1", {}},
        {"select X from A where X = :x + 1 and Y between :a and :b and Z is not distinct from :z", {}},
        {"select max(X) from A where Y = :y", {}}, // a row of nothing
        {"select distinct X from A where Y = :y", {}},
        {"select X from A where Y = :y union select X from B", {}},
        {"select * from P(:a) where X = :x", {1}},
        {"delete from A where X = :x", {}},
    };
    for (const auto &c : cases) EXPECT_EQ(SqlText::equalledPlaces(SqlSelect::parse(c.sql)), c.places) << c.sql;
}

TEST(SqlText, NamesTheTables)
{
    const auto names = [](const char *from) {
        QStringList all;
        for (const SqlTable &table : SqlText::tables(from)) all << table.name + u' ' + table.alias;
        return all.join(u", ").toStdString();
    };
    EXPECT_EQ(names("filial f left join UF on UF.COD_UF = f.COD_UF"), "FILIAL F, UF UF");
    EXPECT_EQ(names("A as X, B inner join (select * from C) D on 1 = 1"), "A X, B B, D D");
    EXPECT_EQ(names("V_CEP(:cep, :rua) V join \"Outra\" on 1 = 1"), "V_CEP V, Outra Outra");
}

TEST(SqlText, BeginsWithTheTableThatIsSearched)
{
    const QString orders = "PEDIDO p left join SITUACAO S on S.COD = P.SITUACAO ";
    const struct
    {
        QString from, alias, expected;
    } cases[] = {
        {orders + "left join CLIENTE C on C.COD = P.CLIENTE", "C",
         "PEDIDO p join CLIENTE C on C.COD = P.CLIENTE left join SITUACAO S on S.COD = P.SITUACAO "},
        {orders, "S", "PEDIDO p join SITUACAO S on S.COD = P.SITUACAO "},
        {orders, "P", orders},
        {orders + "left join COR K on K.COD = S.COR", "K", {}},      // of a table between them
        {orders + "left join COR K on COD_COR = SITUACAO", "K", {}}, // who knows whose they are
        {orders + "left join CARGA(P.COD, S.COR) K on K.COD = P.COD", "K", {}},
        {"PEDIDO P, SITUACAO S left join COR K on K.COD = P.COR", "K", {}},
    };
    for (const auto &[from, alias, expected] : cases)
        EXPECT_EQ(SqlText::joinedFirst(from, alias), expected.isEmpty() ? from : expected) << qPrintable(from);
}

TEST(SqlText, ReplacesParametersButNotWhatLooksLikeOne)
{
    const SqlText::Parameters p =
        SqlText::parameters("select ':a', \":b\" /* :c */ from T where A = :Valor or B between :valor and :x2 -- :d");
    EXPECT_EQ(p.text, "select ':a', \":b\" /* :c */ from T where A = ? or B between ? and ? -- :d");
    EXPECT_THAT(p.names, ElementsAre("VALOR", "VALOR", "X2"));

    const SqlText::Parameters block =
        SqlText::parameters("execute block (N integer = :N) as declare I integer; begin I = :N; end");
    EXPECT_THAT(block.names, ElementsAre("N"));
    EXPECT_TRUE(
        SqlText::parameters("create trigger X for T as begin insert into T values (:new.A); end").names.isEmpty());
}

TEST(SqlText, TakesAChangeApart)
{
    const QStringList key{"CODIGO", "COD_FILIAL"};
    const struct
    {
        const char *sql, *table, *values, *row;
    } cases[] = {
        {" INSERT INTO CTRC ( CODIGO,COD_FILIAL,OBS ) values ( 7,2,'a, (b); c' ); ", "CTRC",
         "CODIGO=7|COD_FILIAL=2|OBS='a, (b); c'", "7 2"},
        {"insert into CTRC (CODIGO) select 1 from RDB$DATABASE", "CTRC", "", "-"},
        {" UPDATE CTRC SET OBS = 'd''água where', VALOR = coalesce(VALOR, 0) WHERE COD_FILIAL = 2 and CODIGO = -7",
         "CTRC", "OBS='d''água where'|VALOR=coalesce(VALOR, 0)", "-7 2"},
        {"update ctrc C set C.OBS = null where C.CODIGO = 7 and C.COD_FILIAL = 2 and OBS = 'x';", "CTRC", "OBS=null",
         "7 2"},
        {"update CTRC set OBS = 'x' where CODIGO = 7 and COD_FILIAL = 2 or CODIGO = 8", "CTRC", "OBS='x'", "-"},
        {"delete from CTRC where CODIGO = 7", "CTRC", "", "-"},
        {"drop table CTRC", "", "", "-"}};
    for (const auto &[sql, table, values, row] : cases) {
        const SqlChange change = SqlChange::parse(sql);
        QStringList pairs;
        for (const auto &[column, value] : change.values) pairs << column + u'=' + value;
        EXPECT_EQ(change.table, table) << sql;
        EXPECT_EQ(pairs.join(u'|'), values) << sql;
        EXPECT_EQ(change.row(key).value_or(QStringList("-")).join(u' '), row) << sql;
    }
}

TEST(SqlText, SplitsScripts)
{
    EXPECT_THAT(SqlText::statements("update A set B = ';'; ;\n-- the end;\ndelete from C"),
                ElementsAre("update A set B = ';'", "-- the end;\ndelete from C"));
    EXPECT_THAT(SqlText::statements("set term ^; create procedure P as begin x = 1; end^ set term ;^ commit;"),
                ElementsAre("create procedure P as begin x = 1; end", "commit"));
}

TEST(SqlText, TellsAnAliasFromAnExpression)
{
    const struct
    {
        const char *item, *expression, *alias;
    } cases[] = {
        {"UF.DESCRICAO AS UF", "UF.DESCRICAO", "UF"},
        {"count(*) Total", "count(*)", "TOTAL"},
        {"C.NOME", "C.NOME", "NOME"},
        {"A + B", "A + B", ""},
        {"'F' SELECAO", "'F'", "SELECAO"},
        {"T.*", "T.*", ""},
        {"case when X = 1 then 2 end", "case when X = 1 then 2 end", ""},
    };
    for (const auto &c : cases) {
        const SqlColumn column = SqlText::column(c.item);
        EXPECT_EQ(column.expression, c.expression);
        EXPECT_EQ(column.alias, c.alias) << c.item;
    }
}
