#include "ui/longrun.h"

#include "ui/keyboard.h"
#include "ui/window.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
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
    const auto rest = [this, stop](const auto &children) {
        for (QWidget *child : children) {
            if (child == stop || !child->isEnabledTo(child->parentWidget())) continue;
            child->setEnabled(false);
            m_resting << child;
        }
    };
    rest(window.findChildren<QAbstractButton *>());
    // Nor can the fields be changed: the work reads them until its end.
    m_cursor = qobject_cast<QLineEdit *>(window.focusWidget());
    if (m_cursor) m_cursor->clearFocus(); // else it would go on from one to the next
    rest(window.findChildren<QLineEdit *>());
    rest(window.findChildren<QComboBox *>());
    window.stayOpen(true);
    if (stop) {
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
    --running;
    QObject::disconnect(m_stopping);
    if (m_shown) m_shown->hide();
    for (const QPointer<QWidget> &widget : m_resting)
        if (widget) widget->setEnabled(true);
    if (!m_window) return;
    m_window->stayOpen(false);
    if (!m_cursor) return;
    // Behind a message that has just been answered it would be added to: after table 1, "2" would be table 12.
    m_cursor->setFocus();
    selectWhole(*m_cursor);
}

bool LongRun::step()
{
    m_bar.setValue(m_bar.value().toInt() + 1);
    if (m_painted.elapsed() >= breath) {
        QCoreApplication::processEvents();
        m_painted.restart();
    }
    return !m_stopped;
}
