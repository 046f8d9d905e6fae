#include "ui/typedahead.h"

#include "ui/typedsearch.h"
#include "ui/window.h"

#include <QAbstractButton>
#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QEventLoop>
#include <QKeyEvent>
#include <QPointer>
#include <QTimer>
#include <QWindow>

#include <xcb/xproto.h>

#include <algorithm>
#include <deque>
#include <memory>

namespace {

std::deque<std::unique_ptr<QKeyEvent>> kept;
enum class Phase { Typing, Opening, Closed } phase = Phase::Typing;
Window *latest = nullptr; // of the open ones

std::deque<std::unique_ptr<QKeyEvent>> accented; // letters that wait for the keys before them
bool isReading = false; // the toolkit, a key, just now
quint64 taken = 0;      // when the latest key was typed that the toolkit has read,
int waiting = 0;        // and how many of that moment no window has been given yet
quint64 elsewhere = 0;  // up to then they were typed for another window than the one in front
QPointer<const Window> unread, known; // the latest new one, with nothing typed in it; the one last typed in
quint64 digit = 0, given = 0; // when the latest digit was typed, and the latest key that a window was given

bool isDigit(int key) // as X numbers them
{
    constexpr int one = 10, zero = 19, keypad7 = 79, keypadMinus = 82, keypadPlus = 86, keypad0 = 90;
    return (key >= one && key <= zero) || (key >= keypad7 && key <= keypad0 && key != keypadMinus && key != keypadPlus);
}

class : public QAbstractNativeEventFilter
{
public:
    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *) override
    {
        if (type != "xcb_generic_event_t") return false;
        auto &key = *static_cast<xcb_key_press_event_t *>(message);
        const int kind = key.response_type & 0x7f;
        if (kind == XCB_KEY_PRESS) {
            waiting = key.time == taken ? waiting + 1 : 1;
            taken = key.time;
            isReading = true;
            if (isDigit(key.detail)) digit = key.time;
        }
        if ((kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE) || key.state & XCB_MOD_MASK_1) return false;
        auto *const front = dynamic_cast<Window *>(QApplication::activeModalWidget());
        if (!front || QApplication::activePopupWidget()) return false;
        const QWidget *window = QWidget::find(key.event);
        while (window && window != front) window = window->parentWidget();
        if (window) return false;
        key.event = xcb_window_t(front->winId());
        elsewhere = key.time;
        return false;
    }
} reader;

bool isLetter(const QKeyEvent &key)
{
    return !key.text().isEmpty() && key.text().at(0).isPrint() && key.text() != u" ";
}

bool pressByLetter(const Window &window, const QKeyEvent &key)
{
    QList<QAbstractButton *> buttons = window.findChildren<QAbstractButton *>();
    buttons.removeIf([&key](const QAbstractButton *button) {
        return !button->isVisible() || button->shortcut() != QKeySequence(key.keyCombination());
    });
    if (buttons.size() != 1) return false;
    buttons.first()->click();
    return true;
}

void giveTo(Window &window)
{
    if (!window.isActiveWindow()) {
        QEventLoop arrival;
        QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &arrival,
                         [&](const QWindow *now) { if (now) arrival.quit(); });
        QTimer::singleShot(500, &arrival, &QEventLoop::quit); // another program may be in front
        arrival.exec(QEventLoop::ExcludeUserInputEvents);
    }
    // Where they open a dialog and close it, this window waits for the keyboard again: without it no field is left.
    while (phase == Phase::Typing && !kept.empty() && window.isVisible()) {
        const std::unique_ptr<QKeyEvent> key = std::move(kept.front());
        kept.pop_front();
        elsewhere = key->timestamp();
        if (key->type() != QEvent::KeyPress || key->modifiers() != Qt::AltModifier || !isLetter(*key))
            QApplication::sendEvent(window.windowHandle(), key.get());
        else if (unread == &window || !pressByLetter(window, *key)) kept.clear();
    }
}

void keep(std::unique_ptr<QKeyEvent> key)
{
    const auto isLater = [&key](const auto &other) { return other->timestamp() > key->timestamp(); };
    kept.insert(std::ranges::find_if(kept, isLater), std::move(key));
}

// The toolkit writes a letter that an accent has joined while it still reads: São would be ãSo where all of it waited.
bool isAccented(const QEvent &event)
{
    if (!std::exchange(isReading, false) || event.type() != QEvent::InputMethod) return false;
    const QString letter = static_cast<const QInputMethodEvent &>(event).commitString();
    if (letter.isEmpty()) return false;
    accented.push_back(std::make_unique<QKeyEvent>(QEvent::KeyPress, 0, Qt::NoModifier, letter));
    accented.back()->setTimestamp(taken);
    return true;
}

// The toolkit joins accents only where one can write when it reads them: not on a button that leads to the field.
bool mayJoinAccents(QEvent &event)
{
    if (event.type() != QEvent::InputMethodQuery) return false;
    auto &asked = static_cast<QInputMethodQueryEvent &>(event);
    if (asked.queries() != Qt::ImEnabled) return false;
    asked.setValue(Qt::ImEnabled, true);
    asked.accept();
    return true;
}

void writeAccented(quint64 before)
{
    while (!accented.empty() && accented.front()->timestamp() < before) {
        std::unique_ptr<QKeyEvent> key = std::move(accented.front());
        accented.pop_front();
        if (phase != Phase::Typing) keep(std::move(key));
        else if (QWindow *window = QGuiApplication::focusWindow()) QApplication::sendEvent(window, key.get());
    }
}

void giveBehind()
{
    phase = Phase::Typing;
    if (auto *front = dynamic_cast<Window *>(QApplication::activeModalWidget())) giveTo(*front);
    else kept.clear();
}

} // namespace

// The toolkit hands out what it has read while the window behind can still take it.
TypedAhead::TypedAhead(Window &opening) : m_window(opening), m_behind(std::exchange(latest, &opening))
{
    unread = &opening;
    known.clear();
    const QWidget *field = QApplication::focusWidget();
    const bool isForBehind = field && TypedSearch::isOpening(*field);
    if (isForBehind) forget();
    if (waiting <= 0 || isForBehind) return;
    phase = Phase::Opening;
    QEventLoop().processEvents(QEventLoop::X11ExcludeTimers | QEventLoop::ExcludeSocketNotifiers);
    phase = Phase::Typing;
}

void TypedAhead::give() { giveTo(m_window); }

TypedAhead::~TypedAhead()
{
    latest = m_behind;
    if (kept.empty()) return;
    phase = Phase::Closed;
    QTimer::singleShot(0, qApp, giveBehind); // which first learns what came of this one
}

void TypedAhead::install() { qApp->installNativeEventFilter(&reader); }

void TypedAhead::forget()
{
    phase = Phase::Typing;
    kept.clear();
}

bool TypedAhead::keeps(QObject &receiver, QEvent &event)
{
    if (mayJoinAccents(event)) return true;
    if (isAccented(event)) return QTimer::singleShot(0, qApp, [] { writeAccented(taken + 1); }), true;
    if (event.type() == QEvent::Show && receiver.isWidgetType() && static_cast<QWidget &>(receiver).isModal()
        && !dynamic_cast<Window *>(&receiver))
        forget();
    if (!receiver.isWindowType() || !event.spontaneous()) return false;
    if (event.isInputEvent()) writeAccented(static_cast<QInputEvent &>(event).timestamp());
    // Each press is asked about first: it may be a button's letter.
    const bool asks = event.type() == QEvent::ShortcutOverride, isPress = event.type() == QEvent::KeyPress;
    if (asks) given = static_cast<QKeyEvent &>(event).timestamp();
    if (asks && static_cast<QKeyEvent &>(event).timestamp() == taken) --waiting;
    if (!asks && !isPress && event.type() != QEvent::KeyRelease)
        return phase == Phase::Opening && (event.isInputEvent() || event.type() == QEvent::Close);
    const bool hasClosed = latest && !latest->isVisible() && latest->windowHandle() == &receiver;
    if (phase == Phase::Typing && !hasClosed) {
        // An open list takes all keys. Those that waited while it closed are for the field with the cursor, but not
        // behind the toolkit's dialog for files, which closes its list of names at nearly every letter.
        const auto &list = static_cast<QWindow &>(receiver);
        const QWidget *front = QApplication::activeModalWidget();
        const bool isOurs = latest && (!front || dynamic_cast<const Window *>(front));
        if (!isOurs || list.type() != Qt::Popup || list.isVisible()) return false;
        return QApplication::sendEvent(latest->windowHandle(), &event), true;
    }
    if (asks) event.accept(); // then it comes as a key
    else if (isPress || !kept.empty()) keep(std::unique_ptr<QKeyEvent>(static_cast<QKeyEvent &>(event).clone()));
    return true;
}

bool TypedAhead::missedDigit() { return std::exchange(given, std::max(given, digit)) < digit; }

bool TypedAhead::brought(const QKeyEvent &key, const Window &window)
{
    constexpr quint32 anHour = 3'600'000; // milliseconds; the screen's clock begins anew every 50 days
    if (elsewhere == 0 || quint32(elsewhere - key.timestamp()) > anHour) return false;
    // Who is only impatient hits Enter or a command again.
    if (isLetter(key) || key.key() == Qt::Key_Tab) {
        known = &window;
        unread.clear();
    }
    return known != &window;
}
