#include "base/secret.h"
#include "data/catalog.h"
#include "data/query_p.h"

#include <QPointer>

namespace {

bool same(const QVariant &a, const QVariant &b) { return a.isNull() ? b.isNull() : !b.isNull() && a == b; }

// Null, and what a save puts in its place.
bool isNothing(const Column &column, const QVariant &value)
{
    return value.isNull() || value == QVariant::fromValue(Money()) || value == QString()
           || (column.flag && value == QStringLiteral("F"));
}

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
    const QString refusal = column.refusal(value);
    if (refusal.isEmpty()) return value;
    const bool tooLong = column.type == Column::Type::Text && value.toString().size() > column.size;
    throw DatabaseError(tooLong ? DatabaseError::TextTooLong : DatabaseError::UnknownCharacter, refusal)
        .inColumn(column.name);
}

// Sends a statement that writes one row; false when there is no such row. It gives the row back as the database has it,
// which spares a question: whole, but for its memos, where the query shows nothing else, otherwise its key.
bool Query::Private::writeRow(const QString &sql, const QVariantMap &values)
{
    std::vector<size_t> columns;
    for (size_t i = 0; isPlain && i < query.storedColumns(); ++i)
        if (!query.m_columns[i].isBlob()) columns.push_back(i);
    if (!isPlain || byPlace) columns.insert(columns.end(), identity.begin(), identity.end());
    QStringList returned{QStringLiteral("1")};
    for (size_t i : columns)
        returned << (i < query.storedColumns() ? quotedName(origins[i].column) : QStringLiteral("rdb$db_key"));

    Statement statement(*connection, sql + QStringLiteral(" returning ") + returned.join(QStringLiteral(", ")));
    statement.bind(values);
    statement.execute();
    const std::vector<QVariant> row = statement.row();
    if (row.front().isNull()) return false;
    joinInnermost();
    query.m_edited.resize(width());
    for (size_t i = 0; i < columns.size(); ++i) query.m_edited[columns[i]] = row[i + 1];
    return true;
}

void Query::Private::insertRow()
{
    QStringList names, places;
    QVariantMap values;
    for (size_t i : writable()) {
        if (query.m_edited[i].isNull() && !query.m_touched[i]) continue; // the database has its own defaults
        names << quotedName(origins[i].column);
        places << QStringLiteral(":novo%1").arg(i);
        values[QStringLiteral("novo%1").arg(i)] = checked(i, query.m_edited[i]);
    }
    writeRow(QStringLiteral("insert into %1 ").arg(quotedName(mainTable().name))
                 + (names.isEmpty() ? QStringLiteral("default values")
                                    : QStringLiteral("(%1) values (%2)")
                                          .arg(names.join(QStringLiteral(", ")), places.join(QStringLiteral(", ")))),
             values);
    isPlain ? noteWritten(query.m_edited) : readBack();
}

// Adds that a column still has its value. An empty text is sent as null, and to the server blanks are as empty.
void Query::Private::addUnchanged(Sql &sql, size_t column, const QVariant &before) const
{
    const bool isText = query.m_columns[column].type == Column::Type::Text;
    const QString stored = quotedName(mainTable().alias) + u'.' + quotedName(origins[column].column),
                  name = QStringLiteral("antes%1").arg(column);
    sql.text += QStringLiteral(" and %1 is not distinct from :%2")
                    .arg(isText ? QStringLiteral("nullif(%1, '')").arg(stored) : stored, name);
    sql.values[name] = isText && before.toString().trimmed().isEmpty() ? QVariant() : before;
}

// Without a key of its own, a row is known by its place and by its values, for the place of a deleted row is used
// again.
Sql Query::Private::changedRow(const Values &before) const
{
    std::optional<Sql> sql = isRow(before);
    if (!sql) throw std::logic_error("no key for " + mainTable().name.toStdString());
    if (!byPlace) return *sql;
    for (size_t i = 0; i < query.storedColumns(); ++i)
        if (origins[i].table == mainTable().name && !query.m_columns[i].isBlob()) addUnchanged(*sql, i, before[i]);
    return *sql;
}

void Query::Private::holdAsOurs(const Values &row)
{
    const int held = work().held.number;
    if (held == 0) return;
    if (std::exchange(ours.transaction, held) != held) ours.rows.clear();
    const QByteArray name = identityOf(row);
    if (ours.rows.contains(name)) return;
    ours.rows << name;
    work().whenUndone([this, alive = QPointer(&query), name] { // what a savepoint undoes is free again
        if (alive) ours.rows.remove(name);
    });
}

bool Query::Private::isOurs(const Values &row) const
{
    return query.isRetained() || (ours.transaction == work().held.number && ours.rows.contains(identityOf(row)));
}

// Writes what was changed, where it still is what it was: what others have changed meanwhile stays, or is told of.
void Query::Private::updateRow(const Values &before)
{
    const SqlTable table = mainTable();
    Sql sql, asBefore;
    QStringList sets;
    std::vector<size_t> changed;
    const bool isFree = !byPlace && !isOurs(before);
    for (size_t i : writable()) {
        if (same(query.m_edited[i], before[i])) continue;
        const QString column = quotedName(origins[i].column), name = QStringLiteral("novo%1").arg(i);
        // So does an amount that was entered meanwhile where this row only turns nothing into zero.
        if (before[i].isNull() && query.m_edited[i] == QVariant::fromValue(Money())) {
            sets << QStringLiteral("%1 = coalesce(%1, 0)").arg(column);
            continue;
        }
        sets << column + QStringLiteral(" = :") + name;
        sql.values[name] = checked(i, query.m_edited[i]);
        if (!isFree || query.m_columns[i].type == Column::Type::Binary) continue;
        changed.push_back(i);
        addUnchanged(asBefore, i, before[i]);
    }
    if (sets.isEmpty()) return;
    const Sql row = changedRow(before);
    sql.values.insert(row.values);
    sql.values.insert(asBefore.values);
    const QString update = QStringLiteral("update %1 %2 set %3 where ")
                               .arg(quotedName(table.name), quotedName(table.alias), sets.join(QStringLiteral(", ")))
                           + row.text;
    if (!writeRow(update + asBefore.text, sql.values)) {
        refuseUpdate(before, changed);
        if (!writeRow(update, sql.values)) refuseUpdate(before, {});
    }
    holdAsOurs(query.m_edited);
    if (!isPlain) readBack();
    else if (std::ranges::none_of(query.m_columns, &Column::isBlob)) noteWritten(query.m_edited);
    // else others may have changed a memo, which didn't come back with the row
}

// Says what others have changed, and takes it for what was there: the next post knows of it. Returns when there is
// nothing to say.
void Query::Private::refuseUpdate(const Values &before, const std::vector<size_t> &changed)
{
    const std::optional<Values> now = readRow(before);
    if (!now || changed.empty())
        throw DatabaseError(
            DatabaseError::RowGone,
            QStringLiteral("O registro não existe mais como estava: outro usuário o alterou ou excluiu."));
    QStringList theirs;
    QString first;
    for (size_t i : changed) {
        if (same((*now)[i], before[i]) || same((*now)[i], query.m_edited[i])) continue; // both wrote the same
        const Column &column = query.m_columns[i];
        if (isNothing(column, (*now)[i]) && isNothing(column, before[i])) continue;
        const QString name = column.label.isEmpty() || column.label == column.name
                                 ? Catalog::describe(*connection, mainTable().name, origins[i].column)
                                 : column.label;
        const QString value = (*now)[i].isNull() ? QStringLiteral("(vazio)") : column.text((*now)[i]);
        const bool secret = Secret::isHash(value) || Secret::isEncrypted(value);
        theirs << QStringLiteral("%1: %2").arg(name, secret ? QStringLiteral("********") : value);
        if (first.isEmpty()) first = column.name;
        query.m_before[i] = (*now)[i];
    }
    if (theirs.isEmpty()) return;
    throw DatabaseError(DatabaseError::RowGone,
                        QStringLiteral("Outro usuário alterou este registro enquanto você o editava. Ele gravou:\n\n%1"
                                       "\n\nO que você digitou ainda não foi salvo. Salve de novo para ficar com o "
                                       "seu, ou cancele para ver o dele.")
                            .arg(theirs.join(u'\n')))
        .inColumn(first);
}

void Query::Private::deleteRow(const Values &row)
{
    const Sql sql = changedRow(row);
    const SqlTable table = mainTable();
    if (connection
            ->value(QStringLiteral("delete from %1 %2 where %3 returning 1")
                        .arg(quotedName(table.name), quotedName(table.alias), sql.text),
                    sql.values)
            .isNull())
        throw DatabaseError(DatabaseError::RowGone,
                            QStringLiteral("O registro não existe mais: outro usuário o alterou ou excluiu."));
}

void Query::Private::noteWritten(Values row)
{
    lastWrite = {std::move(row), Connection::Private::of(*connection).events};
}

// What the database filled in, and what is joined to the row now. The row is written, whatever comes of this.
void Query::Private::readBack()
{
    query.m_edited.resize(width());
    joinInnermost();
    try {
        if (std::optional<Values> now = readRow(query.m_edited)) {
            for (size_t i = 0; i < query.storedColumns(); ++i) // what is shown only, such as a mark, stays
                if (!origins[i].table.isEmpty() || query.m_edited[i].isNull()) query.m_edited[i] = (*now)[i];
            noteWritten(std::move(*now));
        }
    } catch (const DatabaseError &error) {
        qWarning("reading a written row: %s", error.what());
    }
}

// The new row stands on the server, until that is undone; should its post fail after all, the next one is an update.
void Query::Private::noteSent()
{
    work().whenUndone([this, alive = QPointer(&query), row = insertion, before = sent] {
        if (alive && row == insertion) sent = before; // somebody else may hold its number by now
    });
    sent = {query.m_edited, sent.row.empty() ? work().held.number : sent.transaction};
}

void Query::writeInsert()
{
    if (!isEditable()) throw std::logic_error("the query on " + table().toStdString() + " is not editable");
    if (isRetained()) d->updateRow(d->sent.row);
    else d->insertRow();
    d->noteSent();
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
    d->noteChange(m_before, m_edited);
}

void Query::writeDelete()
{
    if (!isEditable()) throw std::logic_error("the query on " + table().toStdString() + " is not editable");
    d->deleteRow(d->row(m_row));
}

void Query::prepareInsert()
{
    ++d->insertion;
    d->sent = {};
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
    write(kind, [&] { kind == DataState::Insert ? writeInsert() : writeUpdate(); });
    replaceRow(m_row, m_edited);
    emit valueChanged({});
    for (const Hook &hook : afterWrite) hook(*this);
}

bool Query::isRetained() const { return m_state == DataState::Insert && !d->sent.row.empty(); }

QVariant Query::sentValue(const QString &column) const
{
    const size_t index = size_t(columnIndex(column));
    return isRetained() && index < storedColumns() ? d->sent.row[index] : oldValue(column);
}

void Query::undoInsert()
{
    const Private::Sent sent = std::exchange(d->sent, {});
    ++d->insertion;
    const HeldTransaction &held = d->work().held;
    if (sent.row.empty() || (held.isUndone() && held.number == sent.transaction)) return;
    replaceRow(m_row, sent.row);
    write(DataState::Delete, [&] { d->deleteRow(sent.row); }); // the hooks were told of its insert, too
}
