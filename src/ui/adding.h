// A number that is typed beside a list counts once its button has added it: an invoice's bills, say. Pages connect the
// two (pagelayout.cpp); who saves before that is asked.
#pragma once

#include <functional>

class QKeyEvent;
class QLineEdit;
class QPushButton;
class QWidget;

namespace Adding {

void connect(QPushButton &button, QLineEdit &field);
// What the list has already needs no adding: `marks` makes it the current row, which "Retirar" takes off, or says no.
// Digits typed on the list go to the field.
void marksListed(QLineEdit &field, QWidget &list, const std::function<bool()> &marks);
QPushButton *buttonOf(const QLineEdit &field); // null: what is typed there needs none
// Digits typed on this button or list go there: who has taken a wrong one off the list types the right one.
void digitsGoTo(QLineEdit &field, QWidget &from);
bool takesDigit(QWidget &typedOn, QKeyEvent &digit);
bool takesBack(const QWidget &button, QKeyEvent &backspace); // the number that it is to add isn't right yet
// Before a save, on the page that is shown, or on every one, where all are saved together. False: it is to be corrected
// first. Who answers "Não" leaves it out, and isn't asked again.
bool settle(const QWidget &window, bool everyPage);
void forget(const QWidget &window); // after a record: the next one doesn't get what it left out

} // namespace Adding
