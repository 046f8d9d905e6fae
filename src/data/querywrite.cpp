#include "data/query_p.h"

#include <QScopeGuard>

namespace {

bool same(const QVariant &a, const QVariant &b) { return a.isNull() ? b.isNull() : !b.isNull() && a == b; }

} // namespace

// ---- Writing -----------------------------------------------------------------------------------------------------

std::vector<size_t> Query::Private::writable() const
{
    std::vector<size_t> columns;
    const QString table = mainTable().name;
    for (const QString &name : query.writtenColumns())
        for (size_t i = 0; i < query.storedColumns(); ++i)
            if (origins[i].table == table && origins[i].column == name) {
                columns.push_back(i);
                break;
            }
    return columns;
}

QVariant Query::Private::checked(size_t index, const QVariant &value) const
{
    const Column &column = query.m_columns[index];
    if (column.type == Column::Type::Text && column.size > 0 && value.toString().size() > column.size)
        throw DatabaseError(DatabaseError::TextTooLong, QStringLiteral("O texto de %1 tem %2 caracteres; cabem %3.")
                                                            .arg(column.label.isEmpty() ? column.name : column.label)
                                                            .arg(value.toString().size())
                                                            .arg(column.size));
    return value;
}

void Query::Private::runOwn(const QString &sql, const Values &now, const Values &before)
{
    Statement statement(*connection, sql);
    const QStringList names = statement.parameters();
    for (qsizetype i = 0; i < names.size(); ++i) {
        const bool isOld = names[i].startsWith(QStringLiteral("OLD_")) && query.columnIndex(names[i]) < 0;
        const int column = query.columnIndex(isOld ? names[i].mid(4) : names[i]);
        const Values &row = isOld ? before : now;
        statement.bind(size_t(i), column >= 0 && size_t(column) < row.size() ? row[size_t(column)]
                                                                             : text.parameters.value(names[i]));
    }
    statement.execute();
}

void Query::Private::insertRow()
{
    if (!insertSql.isEmpty()) return runOwn(insertSql, query.m_edited, query.m_before);
    QStringList names, places, returned;
    std::vector<QVariant> values;
    for (size_t i : writable()) {
        if (query.m_edited[i].isNull() && !query.m_touched[i]) continue; // the database has its own defaults
        names << quotedName(origins[i].column);
        places << QStringLiteral("?");
        values.push_back(checked(i, query.m_edited[i]));
    }
    for (int i : identity) returned << (byPlace ? QStringLiteral("rdb$db_key") : quotedName(origins[size_t(i)].column));
    QString sql = QStringLiteral("insert into %1 ").arg(quotedName(mainTable().name));
    sql += names.isEmpty() ? QStringLiteral("default values")
                           : QStringLiteral("(%1) values (%2)")
                                 .arg(names.join(QStringLiteral(", ")), places.join(QStringLiteral(", ")));
    if (!returned.isEmpty()) sql += QStringLiteral(" returning ") + returned.join(QStringLiteral(", "));
    Statement statement(*connection, sql);
    for (size_t i = 0; i < values.size(); ++i) statement.bind(i, values[i]);
    statement.execute();
    query.m_edited.resize(width());
    const std::vector<QVariant> key = statement.row();
    for (size_t i = 0; i < key.size(); ++i) query.m_edited[size_t(identity[i])] = key[i];
}

// Without a key of its own, a row is known by its place and by its values, for the place of a deleted row is used
// again.
Sql Query::Private::changedRow(const Values &before) const
{
    std::optional<Sql> sql = isRow(before);
    if (!sql) throw std::logic_error("no key for " + mainTable().name.toStdString());
    if (!byPlace) return *sql;
    for (size_t i = 0; i < query.storedColumns(); ++i) {
        if (origins[i].table != mainTable().name || query.m_columns[i].isBlob()) continue;
        const QString name = QStringLiteral("antes%1").arg(i);
        sql->text += QStringLiteral(" and %1.%2 is not distinct from :%3")
                         .arg(quotedName(mainTable().alias), quotedName(origins[i].column), name);
        sql->values[name] = before[i];
    }
    return *sql;
}

void Query::Private::updateRow(const Values &before)
{
    if (!updateSql.isEmpty()) return runOwn(updateSql, query.m_edited, before);
    Sql sql;
    QStringList sets;
    for (size_t i : writable()) {
        if (same(query.m_edited[i], before[i])) continue; // what others changed meanwhile stays
        const QString name = QStringLiteral("novo%1").arg(i);
        sets << quotedName(origins[i].column) + QStringLiteral(" = :") + name;
        sql.values[name] = checked(i, query.m_edited[i]);
    }
    if (sets.isEmpty()) return;
    const Sql row = changedRow(before);
    sql.values.insert(row.values);
    const SqlTable table = mainTable();
    sql.text = QStringLiteral("update %1 %2 set %3 where %4")
                   .arg(quotedName(table.name), quotedName(table.alias), sets.join(QStringLiteral(", ")), row.text);
    if (connection->execute(sql.text, sql.values) == 0)
        throw DatabaseError(
            DatabaseError::RowGone,
            QStringLiteral("O registro não existe mais como estava: outro usuário o alterou ou excluiu."));
}

void Query::Private::deleteRow(const Values &row)
{
    if (!deleteSql.isEmpty()) return runOwn(deleteSql, row, row);
    const Sql sql = changedRow(row);
    const SqlTable table = mainTable();
    if (connection->execute(
            QStringLiteral("delete from %1 %2 where %3").arg(quotedName(table.name), quotedName(table.alias), sql.text),
            sql.values) == 0)
        throw DatabaseError(DatabaseError::RowGone,
                            QStringLiteral("O registro não existe mais: outro usuário o alterou ou excluiu."));
}

// What the database filled in, and what is joined to the row now. The row is written, whatever comes of this.
void Query::Private::takeOver()
{
    query.m_edited.resize(width());
    try {
        if (std::optional<Values> now = readRow(query.m_edited)) {
            for (size_t i = 0; i < query.storedColumns(); ++i) // what is shown only, such as a mark, stays
                if (!origins[i].table.isEmpty() || query.m_edited[i].isNull()) query.m_edited[i] = (*now)[i];
        }
    } catch (const DatabaseError &error) {
        qWarning("reading a written row: %s", error.what());
    }
}

void Query::writeInsert()
{
    if (!isEditable()) throw std::logic_error("the query on " + table().toStdString() + " is not editable");
    if (d->retained)
        d->updateRow(d->sent);
    else
        d->insertRow();
    d->takeOver();
    if (!d->retaining) d->retained = false;
    if (d->more) d->added.insert(d->identityOf(m_edited));
}

void Query::writeUpdate()
{
    if (!isEditable()) {
        for (size_t i = 0; i < storedColumns(); ++i)
            if (!d->origins[i].table.isEmpty() && !same(m_edited[i], m_before[i]))
                throw std::logic_error("the query on " + table().toStdString() + " is not editable");
        return;
    }
    d->updateRow(m_before);
    d->takeOver();
}

void Query::writeDelete()
{
    if (!isEditable()) throw std::logic_error("the query on " + table().toStdString() + " is not editable");
    d->deleteRow(rowValues(m_row));
}

void Query::prepareInsert()
{
    for (auto generator = d->generators.begin(); generator != d->generators.end(); ++generator) {
        const int column = columnIndex(generator.key());
        if (column < 0) continue;
        m_edited[size_t(column)] = d->connection->value(
            QStringLiteral("select gen_id(%1, 1) from rdb$database").arg(quotedName(generator.value().toUpper())));
        emit valueChanged(m_columns[size_t(column)].name);
    }
}

void Query::postRetaining()
{
    if (!isEditing()) return;
    const DataState kind = m_state;
    d->retaining = true;
    const auto done = qScopeGuard([this] { d->retaining = false; });
    write(kind, [&] { kind == DataState::Insert ? writeInsert() : writeUpdate(); });
    if (kind == DataState::Insert) {
        d->retained = true;
        d->retainedInHeld = d->connection->transaction().inTransaction();
        d->sent = m_edited;
    }
    replaceRow(m_row, m_edited);
    emit valueChanged({});
    for (const Hook &hook : afterWrite) hook(*this);
}

bool Query::isRetaining() const { return d->retaining; }
bool Query::isRetained() const { return isEditing() && d->retained; }

void Query::undoInsert()
{
    const bool undone = d->retainedInHeld && Connection::Private::of(*d->connection).work().undone;
    if (std::exchange(d->retained, false) && !undone) d->deleteRow(d->sent);
}
