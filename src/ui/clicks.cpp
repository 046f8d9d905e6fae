#include "ui/clicks.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPointer>
#include <QPushButton>

// Nobody means a button that he can't have seen yet. Once a distant server has saved, "Anterior" stands in the place of
// "Salvar", and would take the click of who didn't wait. One that has added what was typed comes anew, too: the next
// number is proposed by then. So does a list with other rows.
static bool cameJustNow(QWidget &button, const QEvent &event)
{
    constexpr const char *seen = "seen"; // since when; 0: not painted yet
    const bool isButton = qobject_cast<QPushButton *>(&button);
    const int aGlance = isButton ? 250 : 100; // milliseconds; who searches waits for the first row with his hand on it
    const QVariant since = button.property(seen);
    if (!since.isValid() && !isButton) return false;
    const qint64 now = QDeadlineTimer::current().deadline();
    const bool adds = event.type() == QEvent::MouseButtonRelease && button.property("adds").toBool()
                      && static_cast<const QPushButton &>(button).isDown();
    if (event.type() == QEvent::Show || adds) button.setProperty(seen, 0);
    if (event.type() == QEvent::Paint && since == 0) button.setProperty(seen, now);
    return since.isValid() && (since == 0 || now - since.toLongLong() < aGlance);
}

// Who clicks twice on "Salvar" means one button. When the first click has put another one in its place, in this window
// or the one behind, the second and the third would press that. Where a button adds what was typed, the next number is
// proposed at once, and they would add that one, too.
bool isClickTooMany(QWidget &widget, const QEvent &event)
{
    static bool typedSince = false; // the latest click
    if (event.type() == QEvent::KeyRelease) typedSince = true;
    const bool justCame = cameJustNow(widget, event);
    const bool second = event.type() == QEvent::MouseButtonDblClick;
    if (!second && event.type() != QEvent::MouseButtonPress) return false;
    static QPointer<const QWidget> clicked;
    static struct
    {
        quint64 when = 0;
        QPointF where;
    } latest; // click of such a series
    const auto &mouse = static_cast<const QMouseEvent &>(event);
    const decltype(latest) now{mouse.timestamp(), mouse.globalPosition()};
    static bool beside = false; // a click beside an open list only closes it: the next one isn't its second
    const bool inList = widget.window()->windowType() == Qt::Popup;
    const bool isFirst = std::exchange(beside, inList && !widget.rect().contains(mouse.position().toPoint()));
    const bool adds = widget.property("adds").toBool(), addsAgain = &widget == clicked && adds;
    const bool typed = std::exchange(typedSince, false), isMeant = typed && adds; // for what was typed since
    if (clicked && !addsAgain && !(justCame && typed) && widget.isAncestorOf(clicked)) { // which left it to its parents
        if (second) latest = now; // a third one there isn't for what stands behind a list that it has closed
        return false;
    }
    const bool goesOn = latest.when != 0 && now.when - latest.when < quint64(QApplication::doubleClickInterval())
                        && (now.where - latest.where).manhattanLength() <= QApplication::startDragDistance();
    const bool isRest = (justCame && !isMeant) || (second ? !inList && !isFirst : goesOn);
    if (isRest) latest = now;
    else clicked = &widget;
    return isRest;
}

// While the hand still moves it marks nothing in a field: 150 typed over 12,50 would be 12,15.
bool isPartOfClick(const QWidget &widget, const QEvent &event)
{
    static std::optional<QPointF> pressed;
    const bool presses = event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
    if ((!presses && event.type() != QEvent::MouseMove) || !qobject_cast<const QLineEdit *>(&widget)) return false;
    const QPointF now = static_cast<const QMouseEvent &>(event).globalPosition();
    if (presses) pressed = now;
    else if (pressed && (now - *pressed).manhattanLength() > QApplication::startDragDistance()) pressed.reset();
    return !presses && pressed;
}
