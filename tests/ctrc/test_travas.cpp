// When the bills of a month close.
#include "ctrc/bill/Travas.h"

#include <gtest/gtest.h>

TEST(MonthLock, ClosesEarlierMonthsFromOneDayOnAndWhatIsTwoMonthsOld)
{
    const struct
    {
        QDate issued, today;
        int day;
        bool closed;
    } cases[] = {{{2023, 2, 10}, {2023, 3, 3}, 5, false},
                 {{2023, 1, 10}, {2023, 3, 3}, 5, false},
                 {{2023, 1, 1}, {2023, 3, 2}, 5, false},
                 {{2023, 1, 1}, {2023, 3, 3}, 5, true},
                 {{2023, 2, 10}, {2023, 3, 5}, 5, true},
                 {{2023, 3, 1}, {2023, 3, 31}, 5, false},
                 {{2023, 2, 28}, {2023, 3, 1}, 0, true},
                 {{2023, 1, 31}, {2023, 2, 28}, 31, true},
                 {{}, {2023, 3, 9}, 5, false}};
    for (const auto &c : cases)
        EXPECT_EQ(MesFechado(c.issued, c.today, c.day), c.closed)
            << c.issued.toString().toStdString() << " on " << c.today.toString().toStdString();
}
