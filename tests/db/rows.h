// Answers of the database as text, to compare them at a glance: "1 9.5 null" a row.
#pragma once

#include "../data/testdatabase.h"
#include "data/query.h"

#include <gmock/gmock.h>

inline QString plain(const QVariant &value)
{
    if (value.isNull()) return QStringLiteral("null");
    if (value.canConvert<Money>()) return value.value<Money>().toShortest();
    if (value.typeId() == QMetaType::QDate) return value.toDate().toString(Qt::ISODate);
    if (value.typeId() == QMetaType::QDateTime) return value.toDateTime().toString(Qt::ISODate);
    return value.toString();
}

inline std::vector<std::string> rows(Connection &connection, const QString &sql)
{
    Query query(connection);
    query.select(sql).open();
    std::vector<std::string> result;
    for (int row = 0; query.moveTo(row); ++row) {
        QStringList values;
        for (size_t column = 0; column < query.columns().size(); ++column)
            values << plain(query.valueAt(row, int(column)));
        result.push_back(values.join(u' ').toStdString());
    }
    return result;
}

// The one row of a wide answer: only the columns asked for, "NAME=value" each.
inline std::vector<std::string> columns(Connection &connection, const QString &sql, const QStringList &names)
{
    const DataRow row = connection.row(sql);
    std::vector<std::string> result;
    for (const QString &name : names)
        result.push_back((name + u'=' + (row.contains(name) ? plain(row[name]) : "no such column")).toStdString());
    return result;
}

inline void run(TestDatabase &database, std::initializer_list<const char *> statements)
{
    for (const char *sql : statements) database.execute(QString::fromUtf8(sql));
}
