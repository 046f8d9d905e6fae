#include "ui/application.h"

#include <gmock/gmock.h>

#include <QLocale>

int main(int argc, char **argv)
{
    testing::InitGoogleMock(&argc, argv);
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    return RUN_ALL_TESTS();
}
