// What the database knows of itself. Read once a connection and kept.
#pragma once

#include "data/connection.h"

#include <QStringList>

namespace Catalog {

// What is asked of a table below costs a question the first time; of these tables, one for all of them.
void learn(Connection &connection, const QStringList &tables);
QStringList primaryKey(Connection &connection, const QString &table);
bool hasColumn(Connection &connection, const QString &table, const QString &column);
QStringList columns(Connection &connection, const QString &table); // that it stores: no computed ones
QStringList tables(Connection &connection);
bool isFlag(Connection &connection, const QString &table, const QString &column); // of the domain FLAG: 'T' or 'F'
QVariant defaultValue(Connection &connection, const QString &table, const QString &column); // a text or a number
// The description in Portuguese, or the name itself where there is none.
QString describe(Connection &connection, const QString &table, const QString &column = {});

// `columns` of `table` hold the `key` of a row of `parent`.
struct ForeignKey
{
    QString table, parent;
    QString onDelete; // of that row: "CASCADE", "SET NULL", "RESTRICT"
    QStringList columns{}, key{};
};
std::vector<ForeignKey> foreignKeys(Connection &connection); // of the whole database

} // namespace Catalog
