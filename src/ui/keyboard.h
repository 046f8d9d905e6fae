// The program's keys and the cursor's way through the fields, seen once for all windows: a window hears of a key before
// the control with the cursor does, and a control hears when the cursor comes and leaves.
#pragma once

#include <QList>
#include <QObject>
#include <QPointer>

class Control;
class QKeyEvent;
class QLineEdit;
class QWidget;

// The virtual key code by which settings name a key (NomeTecla and CodigoTecla in base/rotinas.h); 0 for others.
int virtualKey(const QKeyEvent &event);

bool isRepeated(const QKeyEvent &press);  // the key is held down
bool isCharacter(const QKeyEvent &event); // which is written, and no command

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
    // that. False: it objected.
    static bool leaveFor(QWidget &button);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    Keyboard();
    bool refuses(QEvent &event, bool altF4) const;
    bool hears(QWidget &target, QKeyEvent &event);
    void focusMoved(QWidget *from, QWidget *to);
    void tellLeft();

    QList<QPointer<QWidget>> m_left; // told of it once the cursor has settled
    bool m_refusesAltF4 = false;
};
