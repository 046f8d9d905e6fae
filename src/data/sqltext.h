// SQL text as far as a query has to understand it: its clauses, its :names and the tables it reads.
#pragma once

#include <QString>
#include <QStringList>
#include <QVariantMap>

#include <functional>
#include <optional>
#include <stdexcept>
#include <vector>

// A SELECT taken apart at its outermost keywords; what stands in brackets, quotes or comments is never searched.
struct SqlSelect
{
    QString before; // WITH ...
    QString limit;  // FIRST 3 SKIP 2
    QString columns;
    QString from;
    QString where;
    QString group; // GROUP BY, HAVING, PLAN, UNION ... as they stand
    QString order;
    QString after; // ROWS, FOR UPDATE, WITH LOCK as they stand

    static SqlSelect parse(const QString &sql);
    QString text() const;
    bool hasTableRows() const; // its rows are those of its first table, not groups of them
    bool isWhole() const;      // all that fit the conditions: one more condition leaves the others as they are
};

// One table of a FROM clause.
struct SqlTable
{
    QString name;  // in capitals, unless it is quoted
    QString alias; // the name itself when there is none
};

// An INSERT, UPDATE or DELETE taken apart; names in capitals, values and conditions as they stand.
struct SqlChange
{
    enum Kind { None, Insert, Update, Delete } kind = None; // None: any other statement
    QString table, alias;                                   // the alias is the name itself when there is none
    std::vector<std::pair<QString, QString>> values;        // what each column gets; none for INSERT ... SELECT
    QString where;

    static SqlChange parse(const QString &sql);
    const QString *value(const QString &column) const;
    // The one row that it is about, by the literals of its key; nothing when it may be about several.
    std::optional<QStringList> row(const QStringList &key) const;
    static bool isLiteral(const QString &value);
};

// One item of a select list: "A.NOME as CLIENTE".
struct SqlColumn
{
    QString expression;
    QString alias; // the column's own name where none is given; empty for "*" and what has no name
};

namespace SqlText {

std::vector<SqlTable> tables(const QString &from); // procedures too
// The FROM for a condition that only rows with a LEFT JOINed `alias` meet: it comes right behind the first table, and
// the server may begin with it. Unchanged where the join isn't between these two.
QString joinedFirst(const QString &from, const QString &alias);
SqlColumn column(const QString &item);
QStringList list(const QString &text);         // split at the outermost commas
QStringList statements(const QString &script); // split at ";", or what SET TERM says

// Firebird knows only "?": the text with one for each :name, and the names in order.
struct Parameters
{
    QString text;
    QStringList names;
};
Parameters parameters(const QString &sql);
// Of a SELECT that lists rows: the places of the values that one of its columns must equal. Where one is null no row
// can be found.
std::vector<qsizetype> equalledPlaces(const SqlSelect &select);
QString replaceParameters(const QString &sql, const std::function<QString(const QString &name)> &replacement);

const QVariant *valueOf(const QString &name, const QVariantMap &values); // whatever the letter case; null: none
std::logic_error missingValue(const QString &name, const QString &sql);

} // namespace SqlText
