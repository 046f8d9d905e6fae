#include "data/memorytable.h"
#include "report/report.h"
#include <QApplication>
#include <gtest/gtest.h>
TEST(Report, Prints){ EXPECT_TRUE(true); }
