// A loop over many rows, which the user watches and may stop.
#pragma once

#include "ui/control.h"

#include <QElapsedTimer>
#include <QProgressBar>

class QLineEdit;
class QPushButton;
class Window;

class ProgressBar : public QProgressBar, public Fluent<ProgressBar>
{
public:
    explicit ProgressBar(QWidget *parent = nullptr, const QString &name = {});
    QVariant value() const override { return QProgressBar::value(); }
    void setValue(const QVariant &value) override { QProgressBar::setValue(value.toInt()); }
    bool isEmpty() const override { return false; }
};

// While it lives its window neither closes nor takes clicks, but on the button that stops it. A hidden one shows
// itself for that time.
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
    bool step();          // false: the user has stopped it
    static bool atWork(); // any: whoever would end the program waits for it
    LongRun(const LongRun &) = delete;
    LongRun &operator=(const LongRun &) = delete;

private:
    ProgressBar &m_bar;
    QList<QPointer<QWidget>> m_resting;
    QPointer<QWidget> m_shown;
    QMetaObject::Connection m_stopping;
    QElapsedTimer m_painted;
    bool m_stopped = false;
    QPointer<Window> m_window;
    QPointer<QLineEdit> m_cursor; // the field that had it
};
