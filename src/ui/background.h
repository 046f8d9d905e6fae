// Work that takes its time. What talks to the outside runs on a thread of its own while the user waits before a box that
// shows itself after a moment; what goes through many rows stays on the window thread and lets the window breathe.
#pragma once

#include "ui/control.h"

#include <QElapsedTimer>
#include <QProgressBar>

#include <functional>
#include <optional>

class QPushButton;
class Window;

namespace Background {

// Returns when `work` has ended, with its exception if it threw one. With `stop`, which must make the work end early, the
// box has a "Cancelar". The work touches neither windows nor databases.
//
//     Background::run("Consultando a situação do serviço", [&] { reply = service.query(); }, [&] { service.abort(); });
void run(const QString &text, const std::function<void()> &work, const std::function<void()> &stop = {});

} // namespace Background

class ProgressBar : public QProgressBar, public Fluent<ProgressBar>
{
public:
    explicit ProgressBar(QWidget *parent = nullptr, const QString &name = {});
    using QProgressBar::setValue;
    using QProgressBar::value;
    bool isEmpty() const override { return false; }
};

// A loop over many rows, which the user watches and may stop. While it lives its window neither closes nor takes clicks,
// but on the button that stops it.
//
//     LongRun run(*this, prgProgresso, bills.size(), &btnParar);
//     for (const Bill &bill : bills) {
//         if (!run.step()) break;
//         ...
//     }
class LongRun
{
public:
    LongRun(Window &window, ProgressBar &bar, int steps, QPushButton *stop = nullptr);
    ~LongRun();
    bool step(); // false: the user has stopped it
    LongRun(const LongRun &) = delete;
    LongRun &operator=(const LongRun &) = delete;

private:
    ProgressBar &m_bar;
    QList<QPointer<QWidget>> m_resting;
    QMetaObject::Connection m_stopping;
    QElapsedTimer m_painted;
    bool m_stopped = false;
    QPointer<Window> m_window;
};
