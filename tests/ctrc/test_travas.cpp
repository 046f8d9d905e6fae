// When the bills of a month close.
#include "ctrc/bill/Travas.h"

#include <gtest/gtest.h>

TEST(MonthLock, ClosesOnADayOfTheNextMonthForGood)
{
    const struct
    {
        QDate issued, today;
        int day;
        bool closed;
    } cases[] = {{{2023, 2, 10}, {2023, 3, 4}, 5, false},  {{2023, 2, 10}, {2023, 3, 5}, 5, true},
                 {{2026, 11, 30}, {2026, 12, 14}, 15, false}, {{2026, 11, 30}, {2027, 1, 4}, 15, true},
                 {{2023, 3, 1}, {2023, 3, 31}, 5, false},  {{2023, 2, 28}, {2023, 3, 1}, 0, true},
                 {{2023, 1, 31}, {2023, 2, 27}, 31, false}, {{2023, 1, 31}, {2023, 2, 28}, 31, true},
                 {{}, {2023, 3, 9}, 5, false}};
    for (const auto &c : cases)
        EXPECT_EQ(MesFechado(c.issued, c.today, c.day), c.closed)
            << c.issued.toString().toStdString() << " on " << c.today.toString().toStdString();
}
