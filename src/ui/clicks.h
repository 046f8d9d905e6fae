#pragma once

class QAbstractItemView;
class QEvent;
class QObject;
class QWidget;

// A hand clicks once more, or earlier, than it means to, and moves while it does. Both are told all that happens, and
// answer which of it isn't meant.
bool isClickTooMany(QObject &receiver, const QEvent &event);
bool isPartOfClick(QWidget &widget, const QEvent &event);
void showsAnother(QWidget &there); // button or row from now on: a click that still waits means the one before
// Who looks at a calendar or a list and clicks elsewhere next means what is there, and gets it.
bool isBesideList(const QObject &receiver, const QEvent &event);

// A click below the last row, or one with Ctrl, takes the colour off the marked row, which "Remover" still means: it
// gets it back. `moving`: code does so.
void keepMarked(QAbstractItemView &list, const bool &moving);
