// The time of day and the waits between polls, for the whole program. Tests set the time and skip the waits.
#pragma once

#include <QDateTime>

namespace Clock {

QDateTime now();
inline QDate today() { return now().date(); }
void sleep(int milliseconds);

// For tests: the time stands still at the given moment until the object goes; sleeping moves it on and returns at once.
class Fixed
{
public:
    explicit Fixed(const QDateTime &moment);
    explicit Fixed(QDate day) : Fixed(QDateTime(day, QTime(12, 0))) {}
    ~Fixed();
    void moveTo(const QDateTime &moment);
    Fixed(const Fixed &) = delete;
    Fixed &operator=(const Fixed &) = delete;
};

} // namespace Clock
