// The program's keys and the cursor's way through the fields, seen once for all windows: a window hears of a key before
// the control with the cursor does, and a control hears when the cursor comes and leaves.
#pragma once

#include <QList>
#include <QObject>
#include <QPointer>

#include <functional>

class Control;
class QKeyEvent;
class QLineEdit;
class QWidget;
class Window;

// The virtual key code by which settings name a key (NomeTecla and CodigoTecla in base/rotinas.h); 0 for others.
int virtualKey(const QKeyEvent &event);

// Pressed in an open list, it takes what is marked there and is for the window, as the one that saves. F4 is the
// list's.
bool isForWindow(const QKeyEvent &event);

bool isRepeated(const QKeyEvent &press); // the key is held down
bool isCharacter(const QKeyEvent &event); // which is written, and no command

void selectWhole(QLineEdit &field); // with the beginning in sight
// Right, where something is marked, leads behind it: the toolkit goes on from the cursor, which stands before it.
bool leadsBehind(QLineEdit &field, const QKeyEvent &event);
// A text of the program's. What fills a field may be the one before it, which is left when the cursor is here already:
// it stands selected then, as it would have been found.
void refill(QLineEdit &field, const QString &text);
// Whether a question or a refusal came, or another window. What was typed meanwhile isn't for what is there now.
bool asks(const QWidget &window, const std::function<void()> &work);

class Keyboard : public QObject
{
public:
    static void install(); // the first window does
    // From the first dialog on, Alt+F4 closes no window.
    static void refuseAltF4();
    // Before a button's work, however it was pressed: the field with the cursor is left now, with all that follows from
    // that. False: it objected. What is typed and not added is asked about on the page that is shown, or on every one,
    // where all are saved together.
    static bool leaveFor(QWidget &button, bool everyPage = false);
    // Who leaves a window, an open list or a message by a key may hit it once too often. True while a key is dealt with
    // that was pressed in another one a moment ago: it isn't meant to give up or confirm what stands behind that.
    static bool isOneTooMany(int moment = 1000);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    Keyboard();
    bool refuses(QEvent &event, bool altF4) const;
    bool hears(QWidget &widget, QKeyEvent &event);
    bool key(QWidget *target, Window *window, QKeyEvent *event);
    void focusMoved(QWidget *from, QWidget *to);
    void tellLeft();

    QList<QPointer<QWidget>> m_left; // told of it once the cursor has settled
    bool m_refusesAltF4 = false;
};
