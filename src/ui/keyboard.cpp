#include "ui/keyboard.h"

#include "base/message.h"
#include "ui/adding.h"
#include "ui/button.h"
#include "ui/clicks.h"
#include "ui/control.h"
#include "ui/errors.h"
#include "ui/nextline.h"
#include "ui/typedahead.h"
#include "ui/window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QShortcutEvent>
#include <QTabBar>
#include <QTabWidget>
#include <QTimer>

int virtualKey(const QKeyEvent &event)
{
    static const QHash<int, int> codes = {
        {Qt::Key_Backspace, 8}, {Qt::Key_Tab, 9},    {Qt::Key_Backtab, 9}, {Qt::Key_Return, 13},  {Qt::Key_Enter, 13},
        {Qt::Key_Shift, 16}, {Qt::Key_Control, 17}, {Qt::Key_Alt, 18}, {Qt::Key_Pause, 19}, {Qt::Key_CapsLock, 20},
        {Qt::Key_Escape, 27},   {Qt::Key_Space, 32}, {Qt::Key_PageUp, 33}, {Qt::Key_PageDown, 34}, {Qt::Key_End, 35},
        {Qt::Key_Home, 36},     {Qt::Key_Left, 37},  {Qt::Key_Up, 38},     {Qt::Key_Right, 39},   {Qt::Key_Down, 40},
        {Qt::Key_Print, 44}, {Qt::Key_Insert, 45}, {Qt::Key_Delete, 46}, {Qt::Key_Super_L, 91}, {Qt::Key_Super_R, 92}};
    const int key = event.key();
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return key - Qt::Key_F1 + 112;
    if (key >= Qt::Key_0 && key <= Qt::Key_9)
        return key - Qt::Key_0 + (event.modifiers() & Qt::KeypadModifier ? 96 : 48);
    if (key >= Qt::Key_A && key <= Qt::Key_Z) return key;
    return codes.value(key);
}

bool isForWindow(const QKeyEvent &event)
{
    return event.key() >= Qt::Key_F1 && event.key() <= Qt::Key_F24 && event.key() != Qt::Key_F4;
}

bool isCharacter(const QKeyEvent &event)
{
    return event.text().size() == 1 && event.text()[0].isPrint()
           && !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

void selectWhole(QLineEdit &field) { field.setSelection(int(field.text().size()), -int(field.text().size())); }

bool leadsBehind(QLineEdit &field, const QKeyEvent &event)
{
    if (!event.matches(QKeySequence::MoveToNextChar) || !field.hasSelectedText()) return false;
    field.setCursorPosition(field.selectionEnd());
    return true;
}

void refill(QLineEdit &field, const QString &text)
{
    const bool justEntered = field.window()->focusWidget() == &field && field.selectedText() == field.text();
    field.setText(text);
    if (justEntered) selectWhole(field);
}

namespace {

Keyboard *keyboard = nullptr;

bool isEnter(const QKeyEvent &event) { return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter; }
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

// With its light off the number block has arrows, which lead to other fields: what follows would change those, unseen
// by who reads a paper. In a field its keys are what is written on them.
QChar onNumberBlock(const QKeyEvent &event)
{
    static const QHash<int, QChar> keys = {
        {Qt::Key_Insert, u'0'}, {Qt::Key_End, u'1'},   {Qt::Key_Down, u'2'}, {Qt::Key_PageDown, u'3'},
        {Qt::Key_Left, u'4'},   {Qt::Key_Clear, u'5'}, {Qt::Key_Right, u'6'}, {Qt::Key_Home, u'7'},
        {Qt::Key_Up, u'8'},     {Qt::Key_PageUp, u'9'}, {Qt::Key_Delete, u','}};
    return event.modifiers() == Qt::KeypadModifier ? keys.value(event.key()) : QChar();
}

struct
{
    int key = 0;
    quint64 when = 0;
} released; // the latest key

struct Press
{
    int key = 0;
    quint64 when = 0;
    const QWidget *window = nullptr;
    bool ofMessage = false; // or of a file's dialog
} pressed, before;          // the latest two keys
quint64 heldSince = 0;      // when the finger came down on the latest one

// An accent waits unseen for its letter. Who takes it back, since he meant another one, keeps the letter before it.
bool takesAccentBack(const QKeyEvent &press)
{
    const bool waits = released.key >= Qt::Key_Dead_Grave && released.key <= Qt::Key_Dead_Longsolidusoverlay;
    return waits && pressed.when < released.when && press.key() == Qt::Key_Backspace;
}

void notePress(const QKeyEvent &press, const QWidget &window)
{
    if (press.timestamp() == pressed.when) return; // it goes on to its parents
    if (!isRepeated(press)) heldSince = press.timestamp();
    const bool ofMessage = !dynamic_cast<const Window *>(&window);
    before = std::exchange(pressed, {press.key(), press.timestamp(), &window, ofMessage});
}

// Keys that save or close, say. Repeated or typed ahead, they would do so in windows that nobody has looked at.
bool isCommand(int code)
{
    constexpr int escape = 27, f1 = 112, f24 = 135;
    return code == escape || (code >= f1 && code <= f24);
}

// A finger that stays on Enter a little longer than others means the next field, not the third one: the weight would be
// typed in the volumes. Who holds the key runs through them. No screen repeats a key at once: these are several that a
// remote desktop has brought together.
bool goesTooFar(const QKeyEvent &press)
{
    constexpr quint64 atOnce = 400, aSlowFinger = 1000; // milliseconds
    const bool goesOn = isEnter(press) || press.key() == Qt::Key_Tab || press.key() == Qt::Key_Backtab;
    const quint64 held = press.timestamp() - heldSince;
    return goesOn && isRepeated(press) && held > atOnce && held < aSlowFinger;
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

// At once: the toolkit shows the button pressed for a moment first. What is typed in that moment, for the window that
// it opens, would go into the field with the cursor.
bool pressByLetter(QWidget &widget, const QShortcutEvent &event)
{
    auto *button = qobject_cast<QPushButton *>(&widget);
    if (!button || event.isAmbiguous() || !dynamic_cast<Window *>(widget.window())) return false;
    button->click();
    return true;
}

// Who clicks a field's name and types means that field, not the one with the cursor.
void enterByName(const QWidget &clicked)
{
    const auto *name = qobject_cast<const QLabel *>(&clicked);
    QWidget *field = name ? name->buddy() : nullptr;
    auto *control = dynamic_cast<Control *>(field); // the toolkit's own dialogs have others
    if (control && !field->hasFocus() && field->focusPolicy() & Qt::TabFocus) control->focus();
}

} // namespace

// X11 sends a release before each repetition, which the toolkit often takes for a real one.
bool isRepeated(const QKeyEvent &press)
{
    return press.isAutoRepeat()
           || (released.when != 0 && press.timestamp() == released.when && press.key() == released.key);
}

bool asks(const QWidget &window, const std::function<void()> &work)
{
    bool asked = false;
    QObject meanwhile;
    QObject::connect(qApp, &QApplication::focusChanged, &meanwhile, [&](const QWidget *, const QWidget *now) {
        asked |= now && now->window() != &window;
    });
    work();
    return asked;
}

Keyboard::Keyboard() : QObject(qApp)
{
    qApp->installEventFilter(this);
    TypedAhead::install();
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

bool Keyboard::leaveFor(QWidget &button, bool everyPage)
{
    if (!button.window()->isVisible()) return true; // code fills it, and has no cursor
    if (!Adding::settle(*button.window(), everyPage)) return false;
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

bool Keyboard::isOneTooMany(int moment)
{
    return before.key == pressed.key && before.window != pressed.window && pressed.when - before.when < quint64(moment);
}

bool Keyboard::eventFilter(QObject *object, QEvent *event)
{
    if (TypedAhead::keeps(*object, *event) || isBesideList(*object, *event) || isClickTooMany(*object, *event))
        return true;
    if (!object->isWidgetType()) return false;
    auto &widget = static_cast<QWidget &>(*object);
    if (isPartOfClick(widget, *event)) return true;
    auto *field = qobject_cast<QLineEdit *>(object);
    switch (event->type()) {
    case QEvent::MouseButtonPress: enterByName(widget); return false;
    case QEvent::Drop: // else nobody would leave the field, and what follows from its text would be missing
        if (field) field->setFocus();
        return false;
    case QEvent::FocusIn: // back on a page, the toolkit marks nothing: 30 typed before 12,50 would be 3.012,50
        if (field && static_cast<QFocusEvent *>(event)->reason() == Qt::OtherFocusReason) selectWhole(*field);
        return false;
    case QEvent::Shortcut: return pressByLetter(widget, static_cast<QShortcutEvent &>(*event));
    case QEvent::KeyRelease:
        if (const auto &key = static_cast<QKeyEvent &>(*event); key.key() != Qt::Key_Shift) // some accents need it
            released = {key.key(), key.timestamp()};
        return false;
    case QEvent::KeyPress:
        return takesAccentBack(static_cast<QKeyEvent &>(*event))
               || refuses(*event, isAltF4(static_cast<QKeyEvent &>(*event)))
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

bool Keyboard::hears(QWidget &widget, QKeyEvent &event)
{
    notePress(event, *widget.window());
    // A key that a control leaves alone goes on to its parents; the window has heard of it already.
    const QPointer<Window> window = dynamic_cast<Window *>(widget.window());
    if (!window || &widget != (window->focusWidget() ? window->focusWidget() : window)) return false;
    // Of keys that waited for a distant server the first ones may have left a field: what follows from that would
    // replace what the others typed behind it.
    if (!m_left.isEmpty() && (asks(*window, [this] { tellLeft(); }) || !window)) return true;
    if (QWidget *now = window->focusWidget(); now && now != &widget) return QApplication::sendEvent(now, &event), true;
    const auto *field = qobject_cast<const QLineEdit *>(&widget);
    if (const QChar digit = onNumberBlock(event); !digit.isNull() && field && !field->isReadOnly()) {
        QKeyEvent typed(QEvent::KeyPress, digit.unicode(), Qt::KeypadModifier, digit, event.isAutoRepeat());
        typed.setTimestamp(event.timestamp());
        return QApplication::sendEvent(&widget, &typed), true;
    }
    const QPointer<QWidget> left = &widget;
    const bool heard = key(&widget, window, &event);
    if (isEnter(event) && left) NextLine::mayFollow(widget);
    return heard;
}

bool Keyboard::key(QWidget *target, Window *window, QKeyEvent *event)
{
    if (goesTooFar(*event)) return true;
    if (isControlsOwn(*target, *event)) return false;
    const QPointer<QWidget> alive = target; // a key may close the window
    int code = virtualKey(*event);
    const bool blind = isRepeated(*event) || TypedAhead::brought(*event, *window);
    if (blind && isCommand(code)) return TypedAhead::forget(), true;
    if (code != 0) {
        window->FormKeyDown(code, event->modifiers() & ~Qt::KeypadModifier);
        if (auto *control = code != 0 && alive ? dynamic_cast<Control *>(target) : nullptr; control && control->m_onKey)
            Errors::guard(target, [&] { control->m_onKey(code); });
        if (code == 0 || !alive) return true;
    }
    constexpr int enter = 13, space = 32;
    auto *button = qobject_cast<QPushButton *>(alive.data());
    if (button && (code == enter || (blind && code == space))) { // Enter presses it, once
        constexpr int twice = 250; // milliseconds: he meant the message that is gone. Behind a window he goes on
        if (blind || (before.ofMessage && isOneTooMany(twice))) TypedAhead::forget();
        else button->click();
        return true;
    }
    if (event->text().isEmpty()) return false;
    QChar character = event->text().at(0);
    if (character.isDigit() && Adding::takesDigit(*target, *event)) return true;
    if (event->key() == Qt::Key_Backspace && Adding::takesBack(*target, *event)) return true;
    if (NextLine::takes(*target, *event)) return true;
    if (event->modifiers() == Qt::AltModifier && character.isPrint()) return true; // a button's letter that none has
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
