#include "ui/keyboard.h"

#include "base/message.h"
#include "ui/button.h"
#include "ui/control.h"
#include "ui/errors.h"
#include "ui/window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTabBar>
#include <QTabWidget>
#include <QTimer>

int virtualKey(const QKeyEvent &event)
{
    static const QHash<int, int> codes = {
        {Qt::Key_Backspace, 8}, {Qt::Key_Tab, 9},       {Qt::Key_Backtab, 9},  {Qt::Key_Return, 13},
        {Qt::Key_Enter, 13},    {Qt::Key_Shift, 16},    {Qt::Key_Control, 17}, {Qt::Key_Alt, 18},
        {Qt::Key_Pause, 19},    {Qt::Key_CapsLock, 20}, {Qt::Key_Escape, 27},  {Qt::Key_Space, 32},
        {Qt::Key_PageUp, 33},   {Qt::Key_PageDown, 34}, {Qt::Key_End, 35},     {Qt::Key_Home, 36},
        {Qt::Key_Left, 37},     {Qt::Key_Up, 38},       {Qt::Key_Right, 39},   {Qt::Key_Down, 40},
        {Qt::Key_Print, 44},    {Qt::Key_Insert, 45},   {Qt::Key_Delete, 46},  {Qt::Key_Super_L, 91},
        {Qt::Key_Super_R, 92}};
    const int key = event.key();
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return key - Qt::Key_F1 + 112;
    if (key >= Qt::Key_0 && key <= Qt::Key_9)
        return key - Qt::Key_0 + (event.modifiers() & Qt::KeypadModifier ? 96 : 48);
    if (key >= Qt::Key_A && key <= Qt::Key_Z) return key;
    return codes.value(key);
}

bool isCharacter(const QKeyEvent &event)
{
    return event.text().size() == 1 && event.text()[0].isPrint()
           && !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

void selectWhole(QLineEdit &field) { field.setSelection(int(field.text().size()), -int(field.text().size())); }

void refill(QLineEdit &field, const QString &text)
{
    if (field.text() == text) return; // and stays what somebody has typed
    const bool justEntered = field.window()->focusWidget() == &field && field.selectedText() == field.text();
    field.setText(text);
    if (justEntered) selectWhole(field);
}

namespace {

Keyboard *keyboard = nullptr;

bool isAltF4(const QKeyEvent &event) { return event.key() == Qt::Key_F4 && event.modifiers() & Qt::AltModifier; }

// Keys that mean something else here than in the rest of the window: a new line in a memo, the ways out of a cell.
bool isControlsOwn(const QWidget &target, const QKeyEvent &event)
{
    const int code = virtualKey(event);
    constexpr int enter = 13, escape = 27, up = 38, down = 40;
    if (qobject_cast<const QPlainTextEdit *>(&target))
        return code == enter && event.modifiers() & (Qt::ControlModifier | Qt::ShiftModifier);
    return target.property("cell").toBool() && (code == enter || code == escape || code == up || code == down);
}

struct
{
    int key = 0;
    quint64 when = 0;
} released; // the latest key

// Keys that save or close, say. Repeated, they would do so in windows that nobody has looked at.
bool isCommand(int code)
{
    constexpr int escape = 27, f1 = 112, f24 = 135;
    return code == escape || (code >= f1 && code <= f24);
}

// Also on a page that has been turned over, but not in a record that was closed, nor a cell that has been dealt with.
bool isOpen(const QWidget &field)
{
    if (field.isHidden()) return false;
    bool open = field.isVisible();
    for (const QWidget *around = field.parentWidget(); around && !open; around = around->parentWidget())
        if (const auto *pages = qobject_cast<const QTabWidget *>(around)) open = pages->tabBar()->isVisible();
    return open;
}

} // namespace

// X11 sends a release before each repetition, which the toolkit often takes for a real one.
bool isRepeated(const QKeyEvent &press)
{
    return press.isAutoRepeat()
           || (released.when != 0 && press.timestamp() == released.when && press.key() == released.key);
}

Keyboard::Keyboard() : QObject(qApp)
{
    qApp->installEventFilter(this);
    connect(qApp, &QApplication::focusChanged, this, &Keyboard::focusMoved);
    connect(this, &QObject::destroyed, [] { keyboard = nullptr; });
}

void Keyboard::install()
{
    if (!keyboard) keyboard = new Keyboard;
}

void Keyboard::refuseAltF4()
{
    install();
    keyboard->m_refusesAltF4 = true;
}

bool Keyboard::leaveFor(QWidget &button)
{
    if (!button.window()->isVisible()) return true; // code fills it, and has no cursor
    const int refusals = Control::refusals();
    if (auto *control = dynamic_cast<Control *>(button.window()->focusWidget())) control->finish();
    if (Control::refusals() != refusals) return false;
    button.setFocus();
    const QList<QPointer<QWidget>> left = keyboard->m_left; // by this, or by the click on the button
    keyboard->tellLeft();
    // The cursor may be back there while the window that a field has opened still has the keyboard.
    QWidget *const now = button.window()->focusWidget();
    return Control::refusals() == refusals && (now == &button || !left.contains(now));
}

bool Keyboard::eventFilter(QObject *object, QEvent *event)
{
    if (!object->isWidgetType()) return false;
    auto &widget = static_cast<QWidget &>(*object);
    switch (event->type()) {
    case QEvent::FocusIn: // back on a page, the toolkit marks nothing: 30 typed before 12,50 would be 3.012,50
        if (auto *field = qobject_cast<QLineEdit *>(object);
            field && static_cast<QFocusEvent *>(event)->reason() == Qt::OtherFocusReason)
            selectWhole(*field);
        return false;
    case QEvent::KeyRelease:
        released = {static_cast<QKeyEvent *>(event)->key(), static_cast<QKeyEvent *>(event)->timestamp()};
        return false;
    case QEvent::KeyPress:
        return refuses(*event, isAltF4(static_cast<QKeyEvent &>(*event)))
               || hears(widget, static_cast<QKeyEvent &>(*event));
    case QEvent::Close: // all that arrives where the window manager takes the keys for itself
        return refuses(*event, event->spontaneous() && QGuiApplication::queryKeyboardModifiers() & Qt::AltModifier);
    default: return false;
    }
}

bool Keyboard::refuses(QEvent &event, bool altF4) const
{
    if (!altF4 || !m_refusesAltF4) return false;
    event.ignore();
    Message::warning(QStringLiteral("Ops. Alt + F4 não é permitido nesta tela\r\n\r\n              ¯\\(°_o)/¯  "));
    return true;
}

bool Keyboard::hears(QWidget &target, QKeyEvent &event)
{
    // A key that a control leaves alone goes on to its parents; the window has heard of it already.
    auto *window = dynamic_cast<Window *>(target.window());
    if (!window || &target != (window->focusWidget() ? window->focusWidget() : window)) return false;
    if (isControlsOwn(target, event)) return false;
    constexpr int enter = 13, space = 32;
    int code = virtualKey(event);
    auto *button = qobject_cast<QPushButton *>(&target);
    const bool presses = button && (code == enter || code == space);
    if (isRepeated(event) && (presses || isCommand(code))) return true;
    const QPointer<QWidget> alive = &target; // a key may close the window
    if (code != 0) {
        window->FormKeyDown(code, event.modifiers() & ~Qt::KeypadModifier);
        auto *control = code != 0 && alive ? dynamic_cast<Control *>(&target) : nullptr;
        if (control && control->m_onKey) Errors::guard(&target, [&] { control->m_onKey(code); });
        if (code == 0 || !alive) return true;
    }
    if (button && code == enter) return button->click(), true;
    if (event.text().isEmpty()) return false;
    QChar character = event.text().at(0);
    if (event.modifiers() == Qt::AltModifier && character.isPrint()) return true; // a button's letter that none has
    window->FormKeyPress(character);
    return character.isNull() || !alive;
}

// Handlers open windows and move the cursor back, so they run when the click or key that moved it has been dealt with.
void Keyboard::focusMoved(QWidget *from, QWidget *to)
{
    if (!from || !to) return; // another window or program is in front
    m_left << from;
    if (m_left.size() == 1) QTimer::singleShot(0, this, &Keyboard::tellLeft);
}

void Keyboard::tellLeft()
{
    if (m_left.isEmpty()) return; // told already
    const QWidget *const focused = QApplication::focusWidget();
    const bool isList = focused && focused->window()->windowType() == Qt::Popup; // which the same click has opened
    const QWidget *const now = isList ? focused->window()->parentWidget() : focused;
    for (const QPointer<QWidget> &left : std::exchange(m_left, {})) {
        if (!now || QApplication::focusWidget() != focused) return; // a check has brought the cursor back
        auto *control =
            left && (left == now || left->isAncestorOf(now)) ? nullptr : dynamic_cast<Control *>(left.data());
        if (control && isOpen(*left) && left->window() == now->window() && !now->property("cancels").toBool()
            && !Button::isFinding(*left))
            control->leave();
    }
    auto *entered = dynamic_cast<Control *>(QApplication::focusWidget());
    if (entered && entered->m_onEnter) Errors::guard(entered->widget(), entered->m_onEnter);
}
