// Values as the user reads them, Brazilian whatever the machine's locale. One set of patterns serves grids, edits,
// reports and audit texts.
#pragma once

#include <QDateTime>
#include <QString>
#include <QVariant>

namespace Format {

// "#,0.00", "000,000", "0.00%", "#,0.00;-#,0.00" (the second part is for negative values). A "," anywhere before the
// "." groups by thousands; "0" is a digit always shown, "#" one that is left out when it leads or trails with nothing.
QString number(const QVariant &value, const QString &pattern);

// "dd/mm/yyyy", "dd/mm/yy hh:nn:ss", "d "de" mmmm". "mm" after an hour stands for minutes too.
QString date(const QVariant &value, const QString &pattern);

// Puts a stored text into an input mask such as "99\.999\-999;0", or into that of several, divided by "|", which it
// fills. A text that fills none stays as it is.
QString masked(const QString &text, const QString &masks);

// A moment of local time. Of the hour that summer time leaves out, the next one.
QDateTime moment(QDate day, QTime time);

// Lower case without accents: texts that fold alike are alike to the database.
QString folded(QStringView text);

} // namespace Format
