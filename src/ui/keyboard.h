// The program's keys and the cursor's way through the fields, seen once for all windows: a window hears of a key before
// the control with the cursor does, and a control hears when the cursor comes and leaves.
#pragma once

#include <QList>
#include <QObject>
#include <QPointer>

class Control;
class QKeyEvent;
class QLineEdit;
class QPushButton;
class QWidget;
class Window;

// The virtual key code by which settings name a key (NomeTecla and CodigoTecla in base/rotinas.h); 0 for others.
int virtualKey(const QKeyEvent &event);

void selectWhole(QLineEdit &field); // with the beginning in sight
// A text of the program's. What fills a field may be the one before it, which is left when the cursor is here already:
// it stands selected then, as it would have been found.
void refill(QLineEdit &field, const QString &text);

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
    // What is typed there counts once this button has been pressed. Who saves before that is asked.
    static void addedBy(QPushButton &button, QLineEdit &field);
    // Digits typed on this button go there: who has taken a wrong one off the list types the right one.
    static void digitsGoTo(QLineEdit &field, QWidget &button);
    static void forgetTyped(const QWidget &window); // there, after a record: the next one doesn't get what it left out

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    Keyboard();
    bool key(QWidget *target, Window *window, QKeyEvent *event);
    void focusMoved(QWidget *from, QWidget *to);
    void tellLeft();

    QList<QPointer<QWidget>> m_left; // told of it once the cursor has settled
    bool m_refusesAltF4 = false;
};
