// The text of a query, put together from its parts, and the values that go with it.
#pragma once

#include "data/query.h"
#include "data/sqltext.h"

#include <optional>

// Ready to run: the values in the order of their places.
struct BoundSql
{
    QString text;
    std::vector<QVariant> values;
    QStringList missing{}; // names without a value: it can be prepared, but not run
};

struct QueryText
{
    SqlSelect select;
    std::optional<Sql> where; // in place of the SELECT's own; with an ORDER BY behind it when the caller wants one
    Sql filter, search;
    QString searchedFrom; // in place of the SELECT's own, as long as the search asks for a joined table
    QString order;        // the chosen ordering
    QVariantMap parameters;

    BoundSql compose(const Sql &condition = {}) const; // one more condition
    // The same for a key: one row needs no order, and the server no detour through another index.
    BoundSql composeOne(const Sql &key) const;
    QueryText unfiltered() const; // nor searched
    // One row found by its key, whatever the conditions of the list say about it by now.
    BoundSql single(const Sql &key) const;

    bool whereOrders() const; // the WHERE has brought an ORDER BY, which goes before the chosen one
    QString orderInForce() const;
    // The first value of an expression among the rows of the list that meet one more condition.
    BoundSql firstValue(const QString &expression, const Sql &condition, const QString &order) const;
    std::vector<SqlTable> tables() const { return SqlText::tables(select.from); }
    // What a column of the result is called in a condition, where its alias doesn't count. `table` is where the server
    // says that it comes from.
    QString expression(const QString &column, const QString &table) const;
    // The SELECT with one column more at its end.
    void addColumn(const QString &expression);

private:
    BoundSql compose(const Sql &where, const std::vector<Sql> &more, const QString &order) const;
};

// What a search box asks of a column of this type: mostly one condition, none when no value can match. Several are
// ranges of its values, from the lowest up.
std::vector<Sql> searchConditions(const QString &expression, const Column &column, const QString &text,
                                  Query::Search mode);
Sql anyOf(const std::vector<Sql> &conditions);

QString quotedName(const QString &name);
