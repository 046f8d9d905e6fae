#include "ui/longrun.h"

#include "ui/keyboard.h"
#include "ui/window.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr int breath = 60; // milliseconds between two repaints
int running = 0;

} // namespace

ProgressBar::ProgressBar(QWidget *parent, const QString &name)
    : QProgressBar(parent), Fluent<ProgressBar>(this, parent, name)
{
    setTextVisible(false); // it is a line
}

LongRun::LongRun(Window &window, ProgressBar &bar, int steps, QPushButton *stop) : m_bar(bar), m_window(&window)
{
    // The cursor leaves the button that began this. On `stop` a second Enter would press that one.
    const Qt::FocusPolicy reach = stop ? stop->focusPolicy() : Qt::NoFocus;
    if (stop) stop->setFocusPolicy(Qt::NoFocus);
    for (QWidget *child : window.findChildren<QWidget *>()) {
        const bool takesClicks = qobject_cast<QAbstractButton *>(child) && child != stop
                                 && child->isEnabledTo(child->parentWidget());
        if (!takesClicks) continue;
        child->setEnabled(false);
        m_resting << child;
    }
    // Behind a message that has just been answered it would be added to: after table 1, "2" would be table 12.
    if (auto *field = qobject_cast<QLineEdit *>(window.focusWidget())) selectWhole(*field);
    window.stayOpen(true);
    if (stop) {
        stop->setFocusPolicy(reach);
        if (stop->isHidden() && stop->testAttribute(Qt::WA_WState_ExplicitShowHide)) m_shown = stop;
        stop->show();
        m_stopping = QObject::connect(stop, &QPushButton::clicked, [this] { m_stopped = true; });
    }
    bar.setRange(0, std::max(1, steps));
    bar.setValue(0);
    bar.show();
    m_painted.start();
    ++running;
}

bool LongRun::atWork() { return running > 0; }

LongRun::~LongRun()
{
    QCoreApplication::processEvents(); // who presses the button again, because nothing moves, means one run
    --running;
    QObject::disconnect(m_stopping);
    if (m_shown) m_shown->hide();
    for (const QPointer<QWidget> &widget : m_resting)
        if (widget) widget->setEnabled(true);
    if (m_window) m_window->stayOpen(false);
}

bool LongRun::step()
{
    m_bar.setValue(m_bar.value() + 1);
    if (m_painted.elapsed() >= breath) {
        QCoreApplication::processEvents();
        m_painted.restart();
    }
    return !m_stopped;
}
