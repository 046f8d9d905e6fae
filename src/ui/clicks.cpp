#include "ui/clicks.h"

#include "ui/choices.h"
#include "ui/keyboard.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QDeadlineTimer>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>
#include <QTableView>
#include <QTimer>
#include <QTreeView>
#include <QWindow>

namespace {

qint64 now() { return QDeadlineTimer::current().deadline(); } // milliseconds

// The program may have been busy since. The screen's clock begins anew every 50 days; another computer's is its own.
qint64 whenMade(const QMouseEvent &click)
{
    constexpr quint32 aMinute = 60'000;
    const qint64 heard = now();
    const quint32 ago = quint32(heard) - quint32(click.timestamp());
    return ago < aMinute ? heard - ago : heard;
}

struct Click
{
    QPointer<const QWidget> on;
    QPointF where;
    qint64 answered = 0; // when the program had done what it asked for; 0: not yet
};
std::optional<Click> latest; // with nothing typed since

// Who clicks twice in one place means one thing. Where the first click has put another, "Anterior" for "Salvar" or the
// window behind, the second isn't for that one. Nor does it add the number that is proposed next.
bool isSecond(const QMouseEvent &click)
{
    if (!latest || (click.globalPosition() - latest->where).manhattanLength() > QApplication::startDragDistance())
        return false;
    if (latest->answered != 0 && whenMade(click) - latest->answered > QApplication::doubleClickInterval()) return false;
    return !latest->on || latest->on != QApplication::widgetAt(latest->where.toPoint())
           || latest->on->property("adds").toBool();
}

constexpr const char *seen = "seen"; // a button, or the rows of a list: since when; 0: not painted yet

// Who clicks while a distant server works means what he sees, not what comes there meanwhile.
bool cameMeanwhile(const QWidget &there, const QMouseEvent &click)
{
    constexpr int aGlance = 100; // milliseconds
    const QVariant since = there.property(seen);
    return since.isValid() && (since == 0 || whenMade(click) - since.toLongLong() < aGlance)
           && (!latest || latest->on != &there);
}

bool isTooMany(const QMouseEvent &event)
{
    static bool tooMany = false; // up to its release
    if (event.button() != Qt::LeftButton && !(event.buttons() & Qt::LeftButton)) return false;
    if (event.type() == QEvent::MouseButtonPress) {
        const QWidget *there = QApplication::widgetAt(event.globalPosition().toPoint());
        tooMany = isSecond(event) || (there && cameMeanwhile(*there, event));
        if (!tooMany) latest = {there, event.globalPosition()};
    }
    if (!tooMany && latest && event.type() != QEvent::MouseMove) {
        latest->answered = 0;
        QTimer::singleShot(0, qApp, [] {
            if (latest) latest->answered = now();
        });
    }
    return tooMany;
}

// A text or a list, where one marks more by dragging.
bool canBeMarked(const QWidget &widget)
{
    const QWidget *around = widget.parentWidget();
    return qobject_cast<const QLineEdit *>(&widget) || qobject_cast<const QPlainTextEdit *>(around)
           || qobject_cast<const QTableView *>(around) || qobject_cast<const QTreeView *>(around);
}

} // namespace

void showsAnother(QWidget &there) { there.setProperty(seen, 0); }

bool isClickTooMany(QObject &receiver, const QEvent &event)
{
    switch (event.type()) {
    case QEvent::KeyPress: latest.reset(); return false;
    case QEvent::Show:
        if (qobject_cast<QPushButton *>(&receiver)) showsAnother(static_cast<QWidget &>(receiver));
        return false;
    case QEvent::Paint:
        if (receiver.property(seen) == 0) receiver.setProperty(seen, now());
        return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: // the system's window hears of it before anything in it, and gives it the cursor
        return receiver.isWindowType() && isTooMany(static_cast<const QMouseEvent &>(event));
    default: return false;
    }
}

// Else only the open list or menu hears of it, and closes: an amount went into the due date whose calendar was open. On
// its own field a click does no more than that.
bool isBesideList(const QObject &receiver, const QEvent &event)
{
    QWidget *list = event.type() == QEvent::MouseButtonPress ? QApplication::activePopupWidget() : nullptr;
    const QWidget *field = list ? list->parentWidget() : nullptr;
    if (!field || !receiver.isWindowType()) return false;
    const auto &press = static_cast<const QMouseEvent &>(event);
    const QWidget *there = QApplication::widgetAt(press.globalPosition().toPoint());
    if (!there || there->window() != field->window() || there == field || field->isAncestorOf(there)) return false;
    auto *choices = dynamic_cast<ComboBox *>(list->parentWidget());
    list->hide(); // closed, it would take the end of a short click with it: 7 typed over 12,50 would be 712,50
    if (choices && asks(*choices->window(), [choices] { choices->takeTyped(); })) return true;
    if (list->testAttribute(Qt::WA_DeleteOnClose)) QTimer::singleShot(1000, list, &QWidget::close);
    QWindow *window = there->window()->windowHandle();
    QMouseEvent again(press.type(), window->mapFromGlobal(press.globalPosition()), press.globalPosition(),
                      press.button(), press.buttons(), press.modifiers());
    again.setTimestamp(press.timestamp());
    QApplication::sendEvent(window, &again);
    return true;
}

// While the hand still moves it marks nothing in a text: 150 typed over 12,50 would be 12,15. Nor does it mark the row
// beside the one that it has pressed. The click ends where it began.
bool isPartOfClick(QWidget &widget, const QEvent &event)
{
    static std::optional<QPointF> pressed;
    const bool presses = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    const bool releases = event.type() == QEvent::MouseButtonRelease;
    if (!(presses || releases || event.type() == QEvent::MouseMove) || !canBeMarked(widget)) return false;
    const auto &mouse = static_cast<const QMouseEvent &>(event);
    const QPointF now = mouse.globalPosition();
    if (presses) pressed = now;
    else if (pressed && (now - *pressed).manhattanLength() > QApplication::startDragDistance()) pressed.reset();
    if (presses || !pressed) return false;
    if (!releases) return true;
    const QPointF there = *std::exchange(pressed, {});
    QMouseEvent steady(event.type(), widget.mapFromGlobal(there), there, mouse.button(), mouse.buttons(),
                       mouse.modifiers());
    QApplication::sendEvent(&widget, &steady);
    return true;
}

void keepMarked(QAbstractItemView &list, const bool &moving)
{
    QItemSelectionModel *marks = list.selectionModel();
    QObject::connect(marks, &QItemSelectionModel::selectionChanged, &list, [marks, &moving] {
        if (!moving && !marks->hasSelection() && marks->currentIndex().isValid())
            marks->select(marks->currentIndex(), QItemSelectionModel::Select | QItemSelectionModel::Rows);
    });
}
