// Columns that mean something only together, such as a price and its unit: who changes one decides on all. Of two
// clerks who save one each the second is told, and of two branches one decides.
#pragma once

#include <QHash>
#include <QStringList>

void setInseparable(QHash<QString, QStringList> columns); // by table
QStringList inseparable(const QString &table, const QString &column); // itself among them; empty: it stands alone
