#include "base/clock.h"

#include <QMutex>
#include <QThread>

#include <optional>

namespace {
QMutex mutex;
std::optional<QDateTime> fixed;
} // namespace

QDateTime Clock::now()
{
    QMutexLocker lock(&mutex);
    return fixed ? *fixed : QDateTime::currentDateTime();
}

void Clock::sleep(int milliseconds)
{
    {
        QMutexLocker lock(&mutex);
        if (fixed) {
            fixed = fixed->addMSecs(milliseconds);
            return;
        }
    }
    QThread::msleep(milliseconds);
}

Clock::Fixed::Fixed(const QDateTime &moment) { moveTo(moment); }

Clock::Fixed::~Fixed()
{
    QMutexLocker lock(&mutex);
    fixed.reset();
}

void Clock::Fixed::moveTo(const QDateTime &moment)
{
    QMutexLocker lock(&mutex);
    fixed = moment;
}
