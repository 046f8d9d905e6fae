// The event loop that timers, events and refreshed grids need.
#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>

#include <functional>

struct EventLoop : QCoreApplication
{
    EventLoop() : QCoreApplication(count, names) {}

    // As if the code that runs had returned to the window.
    static void idle()
    {
        processEvents();
        sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    static bool waitFor(const std::function<bool()> &condition, int milliseconds = 10000)
    {
        QElapsedTimer time;
        for (time.start(); !condition() && time.elapsed() < milliseconds;)
            processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents, 20);
        return condition();
    }

private:
    static inline char name[] = "test", *names[] = {name, nullptr};
    static inline int count = 1;
};
