// How a failing test writes the values that it compares. Every test has this.
#pragma once

#include "../src/base/money.h"

#include <QDate>
#include <QDebug>
#include <QVariant>

#include <ostream>

inline void PrintTo(const QString &text, std::ostream *out) { *out << '"' << text.toStdString() << '"'; }
inline void PrintTo(const Money &amount, std::ostream *out) { *out << amount.toShortest().toStdString(); }
inline void PrintTo(const QDate &date, std::ostream *out) { *out << date.toString(Qt::ISODate).toStdString(); }
inline void PrintTo(const QVariant &value, std::ostream *out)
{
    if (value.metaType() == QMetaType::fromType<Money>()) PrintTo(value.value<Money>(), out);
    else *out << QDebug::toString(value).toStdString();
}
