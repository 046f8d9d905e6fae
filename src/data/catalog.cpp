#include "data/catalog.h"

#include "data/connection_p.h"

namespace {

QString trimmed(const QVariant &value) { return value.toString().trimmed(); }

template <typename Row> void eachRow(Connection &connection, const QString &sql, const QVariantMap &values, Row row)
{
    Statement statement(connection, sql);
    statement.bind(values);
    statement.open();
    while (statement.fetch()) row(statement.row());
}

// The value of "default 'F'" or "default 0"; nothing for an expression.
QVariant plainDefault(const QString &clause)
{
    const QString value = clause.section(u' ', 1).trimmed();
    if (value.count(u'\'') == 2 && value.startsWith(u'\'') && value.endsWith(u'\'')) return value.mid(1).chopped(1);
    const std::optional<Money> number = Money::fromPlain(value);
    return number ? QVariant::fromValue(*number) : QVariant();
}

const TableDescription &tableOf(Connection &connection, const QString &table)
{
    auto &known = Connection::Private::of(connection).tables;
    const QString name = table.toUpper();
    if (const auto found = known.constFind(name); found != known.constEnd()) return *found;

    TableDescription read;
    const QVariantMap values{{"tabela", name}};
    eachRow(
        connection,
        "select s.rdb$field_name from rdb$relation_constraints c join rdb$index_segments s on s.rdb$index_name = "
        "c.rdb$index_name "
        "where c.rdb$relation_name = :tabela and c.rdb$constraint_type = 'PRIMARY KEY' order by s.rdb$field_position",
        values, [&](const auto &row) { read.key << trimmed(row[0]); });
    eachRow(connection,
            "select rdb$field_name, rdb$description, rdb$field_source, rdb$default_source from rdb$relation_fields "
            "where rdb$relation_name = :tabela order by rdb$field_position",
            values, [&](const auto &row) {
                read.columns << trimmed(row[0]);
                if (trimmed(row[2]) == u"FLAG") read.flags << trimmed(row[0]);
                if (!row[3].isNull()) read.defaults[trimmed(row[0])] = plainDefault(trimmed(row[3]));
                if (!trimmed(row[1]).isEmpty()) read.columnDescriptions[trimmed(row[0])] = trimmed(row[1]);
            });
    eachRow(connection, "select rdb$description from rdb$relations where rdb$relation_name = :tabela", values,
            [&](const auto &row) { read.description = trimmed(row[0]); });
    return *known.insert(name, read);
}

} // namespace

QStringList Catalog::primaryKey(Connection &connection, const QString &table) { return tableOf(connection, table).key; }
QStringList Catalog::columns(Connection &connection, const QString &table)
{
    return tableOf(connection, table).columns;
}

bool Catalog::hasColumn(Connection &connection, const QString &table, const QString &column)
{
    return tableOf(connection, table).columns.contains(column, Qt::CaseInsensitive);
}

bool Catalog::isFlag(Connection &connection, const QString &table, const QString &column)
{
    return tableOf(connection, table).flags.contains(column, Qt::CaseInsensitive);
}

QVariant Catalog::defaultValue(Connection &connection, const QString &table, const QString &column)
{
    return tableOf(connection, table).defaults.value(column.toUpper());
}

QStringList Catalog::tables(Connection &connection)
{
    QStringList names;
    eachRow(connection,
            "select rdb$relation_name from rdb$relations where rdb$system_flag = 0 and rdb$view_blr is null order by 1",
            {}, [&](const auto &row) { names << trimmed(row[0]); });
    return names;
}

QString Catalog::describe(Connection &connection, const QString &table, const QString &column)
{
    const TableDescription &known = tableOf(connection, table);
    if (!column.isEmpty()) return known.columnDescriptions.value(column.toUpper(), column);
    return known.description.isEmpty() ? table : known.description;
}
