#include "ui/background.h"

#include "ui/busy.h"
#include "ui/window.h"

#include <QAbstractButton>
#include <QApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QThread>

namespace {

constexpr int patience = 250; // milliseconds before the box comes
constexpr int breath = 60;    // between two repaints of a loop

class WaitBox : public QDialog
{
public:
    WaitBox(const QString &text, const std::function<void()> &stop) : QDialog(QApplication::activeWindow())
    {
        setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
        setWindowTitle(QStringLiteral("Aguarde um instante"));
        auto *layout = new QHBoxLayout(this);
        layout->setContentsMargins(22, 18, 22, 18);
        layout->setSpacing(18);
        layout->addWidget(new Busy);
        auto *label = new QLabel(text);
        label->setMinimumWidth(260);
        layout->addWidget(label, 1);
        if (!stop) return;
        auto *button = new QPushButton(QStringLiteral("Cancelar"));
        layout->addWidget(button);
        connect(button, &QPushButton::clicked, this, [=] {
            button->setEnabled(false);
            label->setText(QStringLiteral("Cancelando..."));
            stop();
        });
    }

protected:
    void reject() override {} // it goes when the work has ended
};

} // namespace

void Background::run(const QString &text, const std::function<void()> &work, const std::function<void()> &stop)
{
    std::exception_ptr failure;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        try {
            work();
        } catch (...) {
            failure = std::current_exception();
        }
    }));
    thread->start();
    if (!thread->wait(patience) && qobject_cast<QApplication *>(QCoreApplication::instance())) {
        WaitBox box(text, stop);
        QObject::connect(thread.get(), &QThread::finished, &box, &QDialog::accept);
        if (!thread->isFinished()) box.exec();
    }
    thread->wait();
    if (failure) std::rethrow_exception(failure);
}

ProgressBar::ProgressBar(QWidget *parent, const QString &name)
    : QProgressBar(parent), Fluent<ProgressBar>(this, parent, name)
{
}

LongRun::LongRun(Window &window, ProgressBar &bar, int steps, QPushButton *stop) : m_bar(bar), m_window(&window)
{
    for (QWidget *child : window.findChildren<QWidget *>()) {
        const bool takesClicks = qobject_cast<QAbstractButton *>(child) && child != stop && child->isEnabledTo(child->parentWidget());
        if (!takesClicks) continue;
        child->setEnabled(false);
        m_resting << child;
    }
    window.stayOpen(true);
    if (stop) {
        stop->show();
        m_stopping = QObject::connect(stop, &QPushButton::clicked, [this] { m_stopped = true; });
    }
    bar.setRange(0, std::max(1, steps));
    bar.setValue(0);
    bar.show();
    m_painted.start();
}

LongRun::~LongRun()
{
    QObject::disconnect(m_stopping);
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
