// The look of all windows, set in one place: the font, the colours, and style.qss, where they stand as $names.
#pragma once

#include <QColor>
#include <QString>

class QWidget;

namespace Style {

void install(); // once; every window asks for it

// Between things: where the screen has little room for its letters, everything stands closer.
int space(int usual, int close);

inline const QColor text(0x1B2733);   // what one reads
inline const QColor muted(0x566573);  // labels
inline const QColor faint(0xA2ADB7);  // what can't be used now
inline const QColor line(0xD9DFE5);   // between things
inline const QColor border(0xAFBBC6); // around fields
inline const QColor band(0xF2F5F7);   // headings and button bars
inline const QColor stripe(0xF7F9FB); // every second row
inline const QColor accent(0x0B6B7A); // the main button, the current tab
inline const QColor selection(0xCDE8F3);
inline const QColor focus(0xAEE4FF);     // the field with the cursor
inline const QColor important(0x86F09E); // the same, when it is required
inline const QColor danger(0xB3261E);
inline const QColor warning(0xB26A00);

// A widget looks different after one of its properties changed.
void refresh(QWidget &widget);

// Colours as they are stored as text: "clRed", or "$00BBGGRR" with blue first.
QColor colorFromText(const QString &text); // invalid for what is none
QString colorToText(const QColor &color);

} // namespace Style
