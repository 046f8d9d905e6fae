#include "ui/window.h"

#include "ui/bar.h"
#include "ui/control.h"
#include "ui/keyboard.h"
#include "ui/page.h"
#include "ui/style.h"
#include "ui/wholetext.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QKeyEvent>
#include <QLayout>
#include <QLineEdit>
#include <QPointer>
#include <QRadioButton>
#include <QScreen>
#include <QWindow>

#include <cxxabi.h>

namespace {

ModalScript *script = nullptr;

void listLaidOut(const QLayout &layout, QWidgetList &widgets)
{
    for (int i = 0; i < layout.count(); ++i) {
        if (QWidget *widget = layout.itemAt(i)->widget()) widgets << widget;
        if (const QLayout *inner = layout.itemAt(i)->layout()) listLaidOut(*inner, widgets);
    }
}

// Below the fields the button that ends the work, at the right, comes before what else can be done.
void putEndFirst(const QLayout &bar, QWidgetList &buttons)
{
    int left = 0;
    while (!bar.itemAt(left)->spacerItem()) ++left;
    const auto right = buttons.begin() + left;
    const auto endsWork = [](QWidget *button) { return !button->isHidden() && button->property("main").toBool(); };
    if (std::any_of(right, buttons.end(), endsWork)) std::rotate(buttons.begin(), right, buttons.end());
}

// What can be seen in a widget, in the order in which it was laid out: row by row, a frame or a page as a whole.
void listInReadingOrder(const QWidget &around, QWidgetList &all)
{
    QWidgetList inside;
    if (around.layout()) listLaidOut(*around.layout(), inside);
    for (QWidget *child : around.findChildren<QWidget *>(Qt::FindDirectChildrenOnly))
        if (!inside.contains(child)) inside << child;
    if (dynamic_cast<const Bar *>(&around)) putEndFirst(*around.layout(), inside);
    for (QWidget *widget : inside) {
        if (widget->isHidden() || widget->isWindow()) continue;
        all << widget;
        listInReadingOrder(*widget, all);
    }
}

// Buttons that exclude one another are one stop: the chosen one, or the first.
bool isStop(const QWidget &widget)
{
    if (!widget.isEnabled() || !(widget.focusPolicy() & Qt::TabFocus) || widget.focusProxy()) return false;
    if (const auto *list = qobject_cast<const QAbstractItemView *>(&widget))
        if (!list->model() || list->model()->rowCount() == 0) return false; // there is nothing to do in it yet
    if (!qobject_cast<const QRadioButton *>(&widget)) return true;
    const auto group = widget.parentWidget()->findChildren<QRadioButton *>(Qt::FindDirectChildrenOnly);
    const auto chosen = std::find_if(group.begin(), group.end(), [](QRadioButton *one) { return one->isChecked(); });
    return &widget == (chosen == group.end() ? group.first() : *chosen);
}

} // namespace

Window::Window(QWidget *parent) : QDialog(parent)
{
    Style::install();
    Keyboard::install();
    WholeText::install();
    // It opens beside the window that one works in, and is laid out for that screen.
    if (const QWidget *front = QApplication::activeWindow(); front && !parent) setScreen(front->screen());
}

Window::~Window() = default;

QString Window::className() const
{
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, &status), &std::free);
    return QString::fromLatin1(name.get()).section(QStringLiteral("::"), -1);
}

int Window::exec() { return script ? script->run(*this) : QDialog::exec(); }

void Window::done(int result)
{
    if (!m_staysOpen && FormCloseQuery()) QDialog::done(result);
}

QList<Control *> Window::controls() const
{
    QList<Control *> controls;
    for (QWidget *widget : findChildren<QWidget *>())
        if (auto *control = dynamic_cast<Control *>(widget)) controls << control;
    return controls;
}

void Window::FormKeyDown(int &, Qt::KeyboardModifiers) {}
void Window::FormKeyPress(QChar &) {}
void Window::focusNext() { focusNextChild(); }
void Window::focusPrevious() { focusPreviousChild(); }

// The toolkit's own chain is made once, and breaks at every field that takes no cursor at that moment.
bool Window::focusNextPrevChild(bool next)
{
    QWidgetList all;
    listInReadingOrder(*this, all);
    if (!next) std::reverse(all.begin(), all.end());
    std::rotate(all.begin(), all.begin() + (all.indexOf(focusWidget()) + 1), all.end());
    const auto stop = std::find_if(all.begin(), all.end(), [](QWidget *widget) { return isStop(*widget); });
    if (stop == all.end()) return false;
    scrollTo(**stop);
    (*stop)->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    // Behind a search that is just closing the toolkit marks nothing: what one types would be added to what is there.
    if (auto *field = qobject_cast<QLineEdit *>(*stop)) selectWhole(*field);
    return true;
}

bool Window::event(QEvent *event)
{
    const bool handled = QDialog::event(event);
    if (event->type() == QEvent::WindowActivate) FormActivate();
    return handled;
}

// Enter and Escape press no button by themselves: what they do is up to the window.
void Window::keyPressEvent(QKeyEvent *event)
{
    const int step = event->key() == Qt::Key_Backtab ? -1 : event->key() == Qt::Key_Tab ? 1 : 0;
    event->setAccepted(step != 0 && event->modifiers() & Qt::ControlModifier && Pages::turn(*this, step));
}

QSize roomOnScreen(const QWidget &widget) { return widget.screen()->availableGeometry().size() - QSize(16, 48); }

// As large as its content wants, but never larger than the screen. FormShow may still add to the content.
void Window::setVisible(bool visible)
{
    if (visible && !isVisible()) {
        FormShow();
        if (!testAttribute(Qt::WA_Resized)) {
            ensurePolished();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
            resize(sizeHint()); // adjustSize() stops at two thirds of the screen
        }
        resize(size().boundedTo(roomOnScreen(*this)));
        QWidget *front = QApplication::activeWindow();
        if (!front) front = QApplication::activeModalWidget(); // somebody is at another program
        if (front && front != this && !parentWidget()) standBefore(*front);
    }
    // A question and the window that asked it close at once: some window managers then give the keyboard to nobody.
    const bool leaves = !visible && isVisible() && QGuiApplication::applicationState() == Qt::ApplicationActive;
    const QPointer<QWindow> behind = leaves && windowHandle() ? windowHandle()->transientParent() : nullptr;
    QDialog::setVisible(visible);
    if (behind && behind->isVisible()) behind->requestActivate();
}

// In its middle, and never behind it. The window in front is no parent: it may go first.
void Window::standBefore(QWidget &front)
{
    winId(); // makes the native window
    // That one may stand before this one already. In a ring the toolkit would look for the last window for ever.
    if (QWindow *beneath = front.window()->windowHandle(); !windowHandle()->isAncestorOf(beneath))
        windowHandle()->setTransientParent(beneath);
    const QRect room = front.screen()->availableGeometry(); // the native window begins on the first one
    const QPoint corner = front.window()->frameGeometry().center() - rect().center();
    move(std::clamp(corner.x(), room.left(), std::max(room.left(), room.right() - width())),
         std::clamp(corner.y(), room.top(), std::max(room.top(), room.bottom() - height())));
}

ModalScript::ModalScript() : m_before(std::exchange(script, this)) {}
ModalScript::~ModalScript() { script = m_before; }

int ModalScript::run(Window &window)
{
    m_opened << window.className();
    window.setResult(QDialog::Rejected);
    window.FormShow();
    window.FormActivate();
    if (!m_steps.isEmpty()) m_steps.takeFirst()(window);
    return window.result();
}
