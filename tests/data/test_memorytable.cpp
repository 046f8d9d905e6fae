#include "data/memorytable.h"

#include <gmock/gmock.h>

using Type = Column::Type;
using testing::ElementsAre;

namespace {

MemoryTable &fill(MemoryTable &table)
{
    table.define({{.name = "CODIGO", .type = Type::Integer},
                  {.name = "CIDADE", .size = 10},
                  {.name = "VALOR", .type = Type::Money, .scale = 2},
                  {.name = "DIA", .type = Type::Date}});
    table.append({{"CODIGO", 1}, {"CIDADE", "Vitória"}, {"VALOR", "1.234,505"}, {"DIA", "31/12/2026"}});
    table.append({{"CODIGO", 2}, {"CIDADE", "ARACAJU"}});
    table.append({{"CODIGO", 3}, {"CIDADE", "Águas da Prata"}, {"VALOR", 7.5}});
    return table;
}

std::vector<std::string> column(DataSet &rows, const QString &name)
{
    std::vector<std::string> texts;
    for (int row = 0; row < rows.countRows(); ++row)
        texts.push_back(rows.displayText(row, rows.columnIndex(name)).toStdString());
    return texts;
}

} // namespace

TEST(Column, ReadsWhatPeopleType)
{
    const struct
    {
        Type type;
        QVariant given;
        QVariant kept; // invalid: refused
    } cases[] = {
        {Type::Money, "1.234,50", QVariant::fromValue(Money::fromCents(123450))},
        {Type::Money, 12, QVariant::fromValue(Money(12))},
        {Type::Money, "doze", {}},
        {Type::Integer, " 42 ", 42LL},
        {Type::Integer, "1.234", 1234LL},
        {Type::Integer, "001.234", 1234LL},
        {Type::Integer, "352012345678901", 352012345678901LL},
        {Type::Integer, "12,5", {}},
        {Type::Number, "1.234,5", 1234.5},
        {Type::Date, "05/03/2026", QDate(2026, 3, 5)},
        {Type::Date, "2026-03-05", QDate(2026, 3, 5)},
        {Type::Date, "31/02/2026", {}},
        {Type::Date, "14/3/72", QDate(1972, 3, 14)}, // when a driver was born
        {Type::Time, "8:05", QTime(8, 5)},
        {Type::DateTime, "05/03/2026 08:05", QDateTime(QDate(2026, 3, 5), QTime(8, 5))},
        {Type::Text, true, "T"},
        {Type::Text, QVariant::fromValue(Money::fromCents(1250)), "12,5"},
    };
    for (const auto &c : cases) {
        const Column column{.name = "X", .type = c.type};
        if (c.kept.isValid()) EXPECT_EQ(column.convert(c.given), c.kept) << qPrintable(c.given.toString());
        else EXPECT_THROW(column.convert(c.given), DatabaseError) << qPrintable(c.given.toString());
        EXPECT_TRUE(column.convert("").isNull());
    }
}

TEST(Column, StoresANumberInOneFormHoweverPapersWriteIt)
{
    using enum Column::Digits;
    const char *const key = "35261290720002000148550010000000111234567890";
    const std::tuple<Column::Digits, const char *, const char *> cases[] = {
        {Code, "NFe35261290720002000148550010000000111234567890-procNFe.xml", key},
        {Code, "35-2612-90.720.002/0001-48-55-001-000.000.011-123.456.789-0", key},
        {Code, "3526 1290 7200", "352612907200"},
        {Code, "5208.11-00", "52081100"},
        {Code, "NFe3526", "NFe3526"},
        {Code, "0012", "0012"},
        {Code, "123/124", "123/124"},
        {Code, "SEM CNH", "SEM CNH"},
        {Number, "000.123.456", "123456"},
        {Number, "0123", "123"},
        {Number, "000", "0"},
        {Number, "123/124", "123/124"},
        {Number, "1-A", "1-A"},
        {AsTyped, "0.123", "0.123"}};
    for (const auto &[digits, typed, stored] : cases)
        EXPECT_EQ(Column{.digits = digits}.convert(typed), QVariant(stored)) << typed;
}

TEST(DataSet, BeforeTheFirstRowNothingIsChosen)
{
    MemoryTable table;
    fill(table).first();
    EXPECT_EQ(table.integer("CODIGO"), 1);

    table.moveBeforeFirst();
    EXPECT_TRUE(table.isNull("CODIGO"));
    EXPECT_FALSE(table.locate("CODIGO", 99));
    EXPECT_EQ(table.row(), -1);
    table.reopen();
    EXPECT_EQ(table.row(), -1) << "reopening must not choose the first row by itself";

    EXPECT_TRUE(table.locate("CIDADE", "aracajú", DataSet::IgnoreCase));
    EXPECT_FALSE(table.locate("CIDADE", "aracaju"));
    EXPECT_FALSE(table.locate("CODIGO", "não é número"));
    EXPECT_EQ(table.integer("CODIGO"), 2);
    table.reopen();
    EXPECT_EQ(table.row(), 0);
    EXPECT_THROW(table.value("CODIG"), std::out_of_range);
}

TEST(DataSet, WalksToTheEndAndStaysThere)
{
    MemoryTable table;
    int rows = 0;
    for (bool more = fill(table).first(); more; more = table.next()) ++rows;
    EXPECT_EQ(rows, 3);
    EXPECT_TRUE(table.atLast());
    EXPECT_EQ(table.integer("CODIGO"), 3);
}

TEST(DataSet, KnowsWhatChangedInThisEdit)
{
    MemoryTable table;
    fill(table).first();
    EXPECT_THROW(table.set("CIDADE", "x"), std::logic_error);

    table.edit();
    table.set("CIDADE", "Vitória");
    EXPECT_FALSE(table.isModified()) << "the same text again is no change";
    table.set("VALOR", "2,345");
    EXPECT_TRUE(table.isModified("VALOR"));
    EXPECT_EQ(table.money("VALOR"), Money::fromCents(234)) << "cents: halves to even";
    EXPECT_EQ(table.oldValue("VALOR").value<Money>(), Money::fromCents(123450));

    table.cancel();
    EXPECT_EQ(table.text("VALOR"), "1.234,50");
    table.edit();
    table.set("VALOR", 3);
    table.next(); // a changed row is kept on the way out
    EXPECT_THAT(column(table, "VALOR"), ElementsAre("3,00", "", "7,50"));
}

TEST(DataSet, AnUntouchedNewRowLeavesNoTrace)
{
    MemoryTable table;
    fill(table).first();
    table.column("CIDADE").defaultValue = "BETIM";
    table.onNewRow.push_back([](DataSet &row) { row.set("CODIGO", 4); });
    table.insert();
    EXPECT_EQ(table.string("CIDADE"), "BETIM");
    EXPECT_EQ(table.integer("CODIGO"), 4);
    table.insert(); // once more: the first one is dropped
    EXPECT_EQ(table.countRows(), 4);
    table.cancel();
    EXPECT_EQ(table.countRows(), 3);
    EXPECT_EQ(table.integer("CODIGO"), 1) << "back where it stood";
}

TEST(DataSet, HooksSeeEveryWriteAndMayStopIt)
{
    MemoryTable table;
    fill(table).first();
    QStringList log;
    table.beforeWrite.push_back([&](DataSet &row) {
        log << stateName(row.state());
        if (row.integer("CODIGO") == 13) throw std::runtime_error("13");
    });
    table.afterWrite.push_back(
        [&](DataSet &row) { log << row.oldValue("CODIGO").toString() + ">" + row.string("CODIGO"); });
    table.onWriteError.push_back([&](DataSet &, const DatabaseError &error) { log << "refused " + error.message(); });

    table.edit();
    table.set("CODIGO", 13);
    EXPECT_THROW(table.post(), std::runtime_error);
    EXPECT_EQ(table.state(), DataState::Edit);
    EXPECT_EQ(table.integer("CODIGO"), 13);
    table.set("CODIGO", 5);
    table.post();
    table.remove();
    EXPECT_EQ(log.join(", "), "dssEdit, refused 13, dssEdit, 1>5, dssDelete, 5>5");
    EXPECT_EQ(table.integer("CODIGO"), 2);
}

TEST(MemoryTable, StaysSortedWhileWritten)
{
    MemoryTable table;
    fill(table).sortBy("CIDADE");
    EXPECT_THAT(column(table, "CODIGO"), ElementsAre("3", "2", "1")) << "accents and letter case do not count";

    table.locate("CODIGO", 3);
    table.edit();
    table.set("CIDADE", "Betim");
    table.post();
    EXPECT_EQ(table.integer("CODIGO"), 3) << "the cursor goes with the row";
    table.append({{"CODIGO", 4}, {"CIDADE", "Contagem"}});
    EXPECT_THAT(column(table, "CODIGO"), ElementsAre("2", "3", "4", "1"));
    table.sortBy("VALOR, CODIGO", true);
    EXPECT_THAT(column(table, "CODIGO"), ElementsAre("1", "3", "4", "2"));
}

TEST(MemoryTable, TakesOverWhatItHasColumnsFor)
{
    MemoryTable from, to;
    fill(from).addComputed({.name = "DOBRO", .type = Type::Money}, [](const DataSet &rows, int row) {
        return QVariant::fromValue(rows.valueAt(row, 2).value<Money>() * Money(2));
    });
    from.locate("CODIGO", 2);
    to.define({{.name = "dobro", .type = Type::Money}, {.name = "CIDADE", .size = 5}, {.name = "OUTRA"}});
    to.copyRows(from);
    EXPECT_THAT(column(to, "DOBRO"), ElementsAre("2.469,00", "0,00", "15,00"));
    EXPECT_THAT(column(to, "CIDADE"), ElementsAre("Vitór", "ARACA", "Águas")) << "longer texts are cut";
    EXPECT_EQ(from.integer("CODIGO"), 2);
}

TEST(MemoryTable, ComesBackFromXmlAsItWas)
{
    MemoryTable table({{.name = "TEXTO", .type = Type::Memo},
                       {.name = "PESO", .type = Type::Number},
                       {.name = "QUANDO", .type = Type::DateTime},
                       {.name = "VALOR", .type = Type::Money},
                       {.name = "ANEXO", .type = Type::Binary}});
    const QString text = QStringLiteral("a < \"b\" &\r\n\tção \x01 fim ");
    const QDateTime when(QDate(2026, 1, 2), QTime(3, 4, 5, 6));
    const QByteArray bytes("\0\xff", 2);
    table.append({{"TEXTO", text}, {"PESO", 0.1}, {"QUANDO", when}, {"VALOR", "0,0001"}, {"ANEXO", bytes}});
    table.append({});

    MemoryTable read;
    read.fromXml(table.toXml());
    EXPECT_EQ(read.countRows(), 2);
    for (const Column &column : table.columns())
        EXPECT_EQ(read.value(column.name), table.valueAt(0, table.columnIndex(column.name))) << qPrintable(column.name);

    MemoryTable wider({{.name = "A"}, {.name = "VALOR", .type = Type::Money}});
    wider.fromXml(table.toXml());
    EXPECT_EQ(wider.money("VALOR"), Money::fromParts(1));
    EXPECT_THROW(wider.fromXml("<table><column name='X'"), std::runtime_error);
    EXPECT_EQ(wider.countRows(), 2) << "a broken file changes nothing";
}
