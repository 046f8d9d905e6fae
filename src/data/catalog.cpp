#include "data/catalog.h"

#include "data/connection_p.h"

#include <map>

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
    Catalog::learn(connection, {table});
    return Connection::Private::of(connection).tables[table.toUpper()];
}

constexpr qsizetype tablesTogether = 10; // so that the question is always the same

QString questionOfTables()
{
    // Its texts are cast: each blob would be two trips more on the way to a distant server.
    const auto text = [](const char *column) {
        return QStringLiteral("cast(substring(%1 from 1 for 250) as varchar(250))").arg(QLatin1String(column));
    };
    QStringList places;
    for (qsizetype i = 0; i < tablesTogether; ++i) places << QStringLiteral(":tabela%1").arg(i);
    // A table's own description is read once, not with each of its columns.
    return QStringLiteral("select c.rdb$field_name, c.rdb$field_source, %1, %2, s.rdb$field_position, "
                          "iif(f.rdb$computed_blr is null, 'F', 'T'), c.rdb$relation_name, c.rdb$field_position "
                          "from rdb$relation_fields c join rdb$fields f on f.rdb$field_name = c.rdb$field_source "
                          "left join rdb$relation_constraints k on k.rdb$relation_name = c.rdb$relation_name and "
                          "k.rdb$constraint_type = 'PRIMARY KEY' left join rdb$index_segments s on s.rdb$index_name = "
                          "k.rdb$index_name and s.rdb$field_name = c.rdb$field_name where c.rdb$relation_name in (%4) "
                          "union all select null, null, %3, null, null, null, t.rdb$relation_name, -1 "
                          "from rdb$relations t where t.rdb$relation_name in (%4) order by 8")
        .arg(text("c.rdb$description"), text("c.rdb$default_source"), text("t.rdb$description"), places.join(u','));
}

} // namespace

void Catalog::learn(Connection &connection, const QStringList &tables)
{
    auto &known = Connection::Private::of(connection).tables;
    QStringList names;
    for (const QString &table : tables)
        if (const QString name = table.toUpper(); !name.isEmpty() && !known.contains(name) && !names.contains(name))
            names << name;
    for (; !names.isEmpty(); names = names.mid(tablesTogether)) {
        QVariantMap asked;
        QHash<QString, TableDescription> read;
        QHash<QString, std::map<qlonglong, QString>> keys;
        for (qsizetype i = 0; i < tablesTogether; ++i) {
            const QString &name = names[std::min(i, names.size() - 1)];
            asked[QStringLiteral("tabela%1").arg(i)] = name;
            read[name];
        }
        static const QString question = questionOfTables();
        eachRow(connection, question, asked, [&](const auto &row) {
            const QString column = trimmed(row[0]), table = trimmed(row[6]);
            TableDescription &one = read[table];
            if (column.isEmpty()) {
                one.description = trimmed(row[2]);
                return;
            }
            (trimmed(row[5]) == u"T" ? one.computed : one.columns) << column;
            if (trimmed(row[1]) == u"FLAG") one.flags << column;
            if (!trimmed(row[2]).isEmpty()) one.columnDescriptions[column] = trimmed(row[2]);
            if (!row[3].isNull()) one.defaults[column] = plainDefault(trimmed(row[3]));
            if (!row[4].isNull()) keys[table][row[4].toLongLong()] = column;
        });
        for (auto one = read.begin(); one != read.end(); ++one) {
            for (const auto &[position, column] : keys.value(one.key())) one->key << column;
            known.insert(one.key(), *one);
        }
    }
}

QStringList Catalog::primaryKey(Connection &connection, const QString &table) { return tableOf(connection, table).key; }
QStringList Catalog::columns(Connection &connection, const QString &table)
{
    return tableOf(connection, table).columns;
}

bool Catalog::hasColumn(Connection &connection, const QString &table, const QString &column)
{
    const TableDescription &known = tableOf(connection, table);
    return known.columns.contains(column, Qt::CaseInsensitive) || known.computed.contains(column, Qt::CaseInsensitive);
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

std::vector<Catalog::ForeignKey> Catalog::foreignKeys(Connection &connection)
{
    auto &known = Connection::Private::of(connection).foreignKeys;
    if (!known.empty()) return known;
    std::vector<ForeignKey> read;
    eachRow(connection,
            "select f.rdb$relation_name, p.rdb$relation_name, r.rdb$delete_rule, c.rdb$field_position, "
            "c.rdb$field_name, k.rdb$field_name from rdb$relation_constraints f "
            "join rdb$ref_constraints r on r.rdb$constraint_name = f.rdb$constraint_name "
            "join rdb$relation_constraints p on p.rdb$constraint_name = r.rdb$const_name_uq "
            "join rdb$index_segments c on c.rdb$index_name = f.rdb$index_name "
            "join rdb$index_segments k on k.rdb$index_name = p.rdb$index_name "
            "and k.rdb$field_position = c.rdb$field_position "
            "order by f.rdb$relation_name, f.rdb$constraint_name, c.rdb$field_position",
            {}, [&](const auto &row) {
                if (row[3].toInt() == 0)
                    read.push_back({.table = trimmed(row[0]), .parent = trimmed(row[1]), .onDelete = trimmed(row[2])});
                read.back().columns << trimmed(row[4]);
                read.back().key << trimmed(row[5]);
            });
    return known = read;
}
