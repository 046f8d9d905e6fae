#include "data/inseparable.h"

namespace {

QHash<QString, QStringList> together;

} // namespace

void setInseparable(QHash<QString, QStringList> columns) { together = std::move(columns); }

QStringList inseparable(const QString &table, const QString &column)
{
    const QStringList all = together.value(table);
    return all.contains(column) ? all : QStringList();
}
