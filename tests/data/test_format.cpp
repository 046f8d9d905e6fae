#include "data/format.h"

#include "base/money.h"

#include <QDateTime>
#include <gtest/gtest.h>

TEST(Format, Numbers)
{
    const auto money = [](const char *text) { return QVariant::fromValue(*Money::fromText(QString::fromUtf8(text))); };
    const struct
    {
        QVariant value;
        const char *pattern, *text;
    } cases[] = {
        {money("1234567,891"), "#,0.00", "1.234.567,89"},
        {money("0,5"), ",0.00", "0,50"},
        {money("-1234,5"), "#,0.00", "-1.234,50"},
        {money("-1234,5"), "#,0.00;(#,0.00)", "(1.234,50)"},
        {money("-0,001"), "#,0.00;-#,0.00", "0,00"},
        {money("0,1061"), "#,0.00##", "0,1061"},
        {money("7,5"), "#,0.00##", "7,50"},
        {money("12,5"), "0.00%", "12,50%"},
        {money("-999,96"), "#,0.00;(#,0.0)", "(1.000,0)"},
        {money("-100000"), "R$ #,0.##", "R$ -100.000"},
        {1234, "000,000", "001.234"},
        {1234567, "###,##0", "1.234.567"},
        {0, "#,###,###", ""},
        {1234.5678, "#,0.######", "1.234,5678"},
        {QVariant(), "#,0.00", ""},
    };
    for (const auto &c : cases) EXPECT_EQ(Format::number(c.value, c.pattern).toStdString(), c.text) << c.pattern;
}

TEST(Format, DatesAndMasks)
{
    const QDateTime moment(QDate(2026, 3, 5), QTime(14, 7, 9));
    EXPECT_EQ(Format::date(moment, "dd/mm/yyyy hh:mm"), "05/03/2026 14:07");
    EXPECT_EQ(Format::date(moment.date(), "d \"de\" mmmm"), "5 de março");

    EXPECT_EQ(Format::masked("30140071", "99\\.999\\-999;0"), "30.140-071");
    EXPECT_EQ(Format::masked("3014", "99999-999"), "3014");
    EXPECT_EQ(Format::masked("900.200.300-53", "999.999.999-99;0|99.999.999/9999-99;0"), "900.200.300-53");
    EXPECT_EQ(Format::masked("19999990000", "(99)9999-9999;0|(99)99999-9999;0"), "(19)99999-0000");
    EXPECT_EQ(Format::masked("08001234567", "(99)9999-9999;0|(99)99999-9999;0"), "08001234567");
    EXPECT_EQ(Format::masked("12345678000195", "999.999.999-99;0;_"), "12345678000195");
}
