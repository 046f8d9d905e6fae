#include "ui/application.h"

#include <gmock/gmock.h>

#include <QLocale>

namespace {

QtMessageHandler usual = nullptr;

// A platform without a screen says at each window what it can't do.
void quiet(QtMsgType type, const QMessageLogContext &context, const QString &text)
{
    if (!text.startsWith(u"This plugin does not support")) usual(type, context, text);
}

} // namespace

int main(int argc, char **argv)
{
    usual = qInstallMessageHandler(quiet);
    testing::InitGoogleMock(&argc, argv);
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    return RUN_ALL_TESTS();
}
