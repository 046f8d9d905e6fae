// A row that was read, by column name. A column that it lacks throws, so that a misspelt name doesn't count as nothing;
// where there was no row, everything is null.
#pragma once

#include <QVariantMap>

#include <stdexcept>

class DataRow : public QVariantMap
{
public:
    DataRow() = default;
    DataRow(const QVariantMap &values) : QVariantMap(values) {}

    QVariant operator[](const QString &column) const
    {
        if (!isEmpty() && !contains(column)) throw std::out_of_range("no column " + column.toStdString());
        return value(column);
    }
};
