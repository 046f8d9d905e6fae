#include "ui/application.h"

#include <gmock/gmock.h>

#include <QLocale>
#include <QThread>
#include <QTime>

namespace {

QtMessageHandler usual = nullptr;

// A platform without a screen says at each window what it can't do.
void quiet(QtMsgType type, const QMessageLogContext &context, const QString &text)
{
    if (!text.startsWith(u"This plugin does not support")) usual(type, context, text);
}

// What a test calls today is today until it ends, for the database too.
struct NoneCrossesMidnight : testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo &) override
    {
        const int left = QTime::currentTime().msecsTo(QTime(23, 59, 59, 999));
        if (left < 60000) QThread::msleep(left + 1);
    }
};

} // namespace

int main(int argc, char **argv)
{
    usual = qInstallMessageHandler(quiet);
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new NoneCrossesMidnight);
    QLocale::setDefault(QLocale(QLocale::Portuguese, QLocale::Brazil));
    Application application(argc, argv);
    return RUN_ALL_TESTS();
}
