#include "data/catalog.h"
#include "data/query_p.h"
#include "data/rowmatch.h"

#include <QMetaMethod>
#include <QScopedValueRollback>

#include <algorithm>
#include <set>

namespace {

constexpr int firstRows = 50; // what a grid shows at once

} // namespace

// ---- Columns -----------------------------------------------------------------------------------------------------

void Query::Private::describe()
{
    if (described == sql) return;
    text.select = SqlSelect::parse(sql);
    byPlace = false;
    const auto prepare = [this] {
        const Statement statement(*connection, text.compose().text);
        origins = statement.origins();
        return statement.columns();
    };
    std::vector<Column> columns = prepare();
    findIdentity();
    if (identity.empty() && isEditable() && text.select.hasTableRows()) {
        text.addColumn(quotedName(mainTable().alias) + QStringLiteral(".rdb$db_key"));
        prepare();
        byPlace = true;
        identity = {int(columns.size())};
        identityExpressions = {quotedName(mainTable().alias) + QStringLiteral(".rdb$db_key")};
    }

    for (size_t column : markedReadOnly)
        if (column < query.m_columns.size()) query.m_columns[column].readOnly = false;
    markedReadOnly.clear();
    const QString table = mainTable().name;
    for (size_t i = 0; i < columns.size(); ++i)
        if (columns[i].type == Column::Type::Text && columns[i].size == 1 && !origins[i].table.isEmpty())
            columns[i].flag = Catalog::isFlag(*connection, origins[i].table, origins[i].column);
    for (size_t i = 0; i < columns.size(); ++i)
        if (!origins[i].table.isEmpty() && origins[i].table != table) {
            columns[i].readOnly = true;
            markedReadOnly.push_back(i);
        }
    query.setColumns(std::move(columns));
    described = sql;
}

// The key that was given, else the table's own, when the SELECT has all of it.
void Query::Private::findIdentity()
{
    identity.clear();
    identityExpressions.clear();
    const SqlTable table = mainTable();
    if (table.name.isEmpty() || !text.select.hasTableRows()) return;
    for (const QString &name : keys.isEmpty() ? Catalog::primaryKey(*connection, table.name) : keys) {
        const auto column = std::find_if(origins.begin(), origins.end(), [&](const Statement::Origin &origin) {
            return origin.table == table.name && origin.column == name;
        });
        if (column == origins.end()) {
            identity.clear();
            return;
        }
        identity.push_back(int(column - origins.begin()));
        identityExpressions << quotedName(table.alias) + u'.' + quotedName(name);
    }
}

QString Query::Private::conditionName(const QueryText &sql, const QString &column) const
{
    const int index = query.columnIndex(column);
    return sql.expression(column,
                          index >= 0 && size_t(index) < origins.size() ? origins[size_t(index)].table : QString());
}

std::vector<Sql> Query::Private::searched(const QueryText &from) const
{
    if (search.text.isEmpty() || search.expression.isEmpty()) return {Sql{}};
    const QString expression = conditionName(from, SqlText::list(search.expression).first());
    QueryText probe = from;
    probe.select.columns = expression;
    probe.select.limit.clear();
    probe.select.group.clear();
    probe.select.order.clear();
    probe.order.clear();
    const Statement statement(*connection, probe.compose().text);
    return searchConditions(expression, statement.columns().front(), search.text, search.mode);
}

// ---- Life --------------------------------------------------------------------------------------------------------

void Query::prepare()
{
    if (isActive()) return;
    d->describe();
    m_state = DataState::Prepared;
    emit stateChanged();
}

void Query::open()
{
    if (isActive()) return;
    d->describe();
    d->read();
    m_stale = false;
    opened();
}

void Query::requery()
{
    if (!isActive()) return open();
    cancel();
    try {
        d->read();
    } catch (...) {
        close();
        throw;
    }
    m_stale = m_nothingChosen = false;
    opened();
}

void Query::close()
{
    if (isActive()) {
        try {
            cancel();
        } catch (const DatabaseError &error) {
            qWarning("an unfinished row stays on the server: %s", error.what());
        }
    }
    d->cursor.reset();
    d->rows.clear();
    d->more = false;
    m_stale = false;
    closed();
}

void Query::Private::read()
{
    shown = text;
    const size_t number = size_t(std::abs(item));
    const Ordering *ordering = number == 0 || number > orderings.size() ? nullptr : &orderings[number - 1];
    shown.order = !ordering ? QString() : item > 0 ? ordering->ascending : ordering->descending;

    // Given several ranges at once, the server gathers all their rows before it gives the first. Where they follow one
    // another in the list, it is asked for each when its turn comes.
    std::vector<Sql> ranges = searched(text);
    const bool inTurns = ranges.size() > 1 && ordering && ordering->ascending == search.expression &&
                         text.select.isWhole() && !text.whereOrders();
    if (!inTurns) ranges = {anyOf(ranges)};
    if (item < 0) std::reverse(ranges.begin(), ranges.end());
    turns.clear();
    for (const Sql &range : ranges) turns.push_back(shown.compose(range));
    shown.search = anyOf(ranges);
    readAgain();
}

Statement Query::Private::run(const BoundSql &sql) const
{
    Statement statement(*connection, sql.text);
    for (size_t i = 0; i < sql.values.size(); ++i) statement.bind(i, sql.values[i]);
    statement.open();
    return statement;
}

void Query::Private::readAgain()
{
    openTurn(0);
    rows.clear(width());
    added.clear();
    blobs.clear();
    more = true;
    fetch(firstRows);
}

void Query::Private::openTurn(size_t next)
{
    cursor.reset();
    cursor = std::make_unique<Statement>(run(turns[next]));
    turn = next;
    inHeld = connection->transaction().inTransaction();
}

void Query::Private::fetch(int count)
{
    QByteArray row;
    while (more && count > 0) {
        if (!cursor->fetch()) {
            more = turn + 1 < turns.size();
            more ? openTurn(turn + 1) : cursor.reset();
            continue;
        }
        row.resize(0);
        cursor->encodeRow(row);
        if (!added.isEmpty() && added.contains(identityOf(RowCodec::decode(row.constData(), width())))) continue;
        rows.append(row);
        --count;
    }
}

int Query::fetchedRows() const { return d->rows.size(); }
bool Query::hasMoreRows() const { return d->more; }

void Query::fetchMore(int rows)
{
    if (!d->more) return;
    if (!d->cursor || !d->cursor->isOpen()) { // the connection was lost meanwhile
        if (isEditing())
            throw DatabaseError(DatabaseError::ConnectionLost, QStringLiteral("A conexão com o banco de dados caiu."));
        m_stale = true;
        return refreshList();
    }
    const int from = d->rows.size();
    d->fetch(rows);
    if (d->rows.size() > from) emit rowsFetched(from, d->rows.size() - 1);
}

// The cursor ends with its transaction; the rows that it still has come along.
void Query::Private::complete()
{
    while (more && inHeld && cursor && cursor->isOpen()) query.fetchMore(10000);
}

// ---- Reading again -----------------------------------------------------------------------------------------------

void Query::Private::becomeStale()
{
    if (!query.isActive()) return;
    query.m_stale = true;
    currentAgain = -1;
    static const QMetaMethod shownRows = QMetaMethod::fromSignal(&DataSet::rowsReset);
    if (refreshPlanned || !query.isSignalConnected(shownRows)) return;
    // Somebody shows the rows. They are read again once the code that ended the transaction has returned, however often
    // it lets the windows repaint meanwhile: that is when Qt deletes objects.
    refreshPlanned = true;
    auto *end = new QObject;
    QObject::connect(end, &QObject::destroyed, &query, [this] {
        refreshPlanned = false;
        try {
            if (connection->isOpen()) query.refreshList();
        } catch (const std::exception &error) {
            qWarning("reading again: %s", error.what()); // the next use will say so
        }
    });
    end->deleteLater();
}

void Query::refreshList()
{
    if (!m_stale || isEditing()) return;
    const int place = m_row;
    const Values current = place >= 0 ? d->row(place) : Values();
    d->readAgain();
    m_stale = false;
    m_row = place < 0 ? -1 : d->findRow(current);
    emit rowsReset();
    emit rowChanged();
}

void Query::refreshCurrent()
{
    if (isEditing() || m_row < 0 || m_row == d->currentAgain) return;
    if (d->rows.size() == 1 && !d->more) return refreshList(); // a sum, a parameter row
    d->currentAgain = m_row;
    if (std::optional<Values> now = d->readRow(d->row(m_row))) replaceRow(m_row, std::move(*now));
}

bool Query::refreshRow()
{
    if (!isActive() || m_row < 0 || isEditing()) return false;
    std::optional<Values> now = d->readRow(d->row(m_row));
    if (!now) return false;
    replaceRow(m_row, std::move(*now));
    if (m_row != ahead) emit rowUpdated(m_row);
    emit valueChanged({});
    return true;
}

// ---- Finding rows ------------------------------------------------------------------------------------------------

// What tells a row from the others: its key, or all that it says.
QByteArray Query::Private::identityOf(const Values &row) const
{
    QByteArray bytes;
    for (int column : identity) RowCodec::put(bytes, row[size_t(column)]);
    for (size_t i = 0; identity.empty() && i < query.storedColumns(); ++i)
        if (!query.m_columns[i].isBlob()) RowCodec::put(bytes, row[i]);
    return bytes;
}

std::optional<Sql> Query::Private::isRow(const Values &row) const
{
    if (identity.empty()) return std::nullopt;
    Sql sql;
    QStringList conditions;
    for (size_t i = 0; i < identity.size(); ++i) {
        const QString name = QStringLiteral("chave%1").arg(i);
        conditions << identityExpressions[qsizetype(i)] + QStringLiteral(" = :") + name;
        sql.values[name] = row[size_t(identity[i])];
    }
    sql.text = conditions.join(QStringLiteral(" and "));
    return sql;
}

std::optional<DataSet::Values> Query::Private::readRow(const Values &row) const
{
    const std::optional<Sql> key = isRow(row);
    if (!key) return std::nullopt;
    Statement statement = run(shown.single(*key));
    return statement.fetch() ? std::optional(statement.row()) : std::nullopt;
}

// Where a row that was there before stands now; -1 when it is gone. A neighbour would be the wrong one.
int Query::Private::findRow(const Values &row)
{
    if (rows.size() == 1 && !more && identity.empty()) return 0;
    const QByteArray wanted = identityOf(row);
    for (int i = 0; i < rows.size(); ++i)
        if (identityOf(rows.at(i)) == wanted) return i;
    const std::optional<Sql> key = isRow(row);
    if (!more || !key || !shown.select.isWhole()) return -1;
    Statement statement = run(shown.composeOne(*key));
    return statement.fetch() ? standAhead(statement.row()) : -1;
}

int Query::Private::standAhead(Values row)
{
    aheadRow = std::move(row);
    aheadOf = rows.size();
    return ahead;
}

bool Query::locate(const QVariantMap &values, int matching)
{
    if (!isActive()) return false;
    if (m_stale) refreshList();
    const RowMatch match(*this, values, matching);
    if (!match.isPossible()) return false;
    for (int row = 0; row < d->rows.size(); ++row)
        if (match([&](size_t column) { return d->cell(row, column); })) return moveTo(row);
    if (!d->more) return false;

    // The others stay where they are: the server looks.
    const std::optional<BoundSql> sql = d->matching(match, matching & StartsWith);
    if (!sql) return DataSet::locate(values, matching);
    std::optional<Values> found = d->firstOf(*sql, match);
    if (!found) return false;
    leaveEdit();
    m_nothingChosen = false;
    m_row = -1;
    setRow(d->standAhead(std::move(*found)));
    return true;
}

std::optional<DataSet::Values> Query::Private::firstOf(const BoundSql &sql, const RowMatch &match) const
{
    try {
        for (Statement statement = run(sql); statement.fetch();) {
            Values row = statement.row();
            if (match([&](size_t column) { return row[column]; })) return row; // the server takes "a" for "A"
        }
    } catch (const DatabaseError &error) {
        if (error.code() != DatabaseError::UnknownCharacter) throw; // and so in no row
    }
    return std::nullopt;
}

// For searching: only the one value is taken out of the row.
QVariant Query::Private::cell(int row, size_t column) const
{
    if (column >= query.storedColumns()) return query.valueAt(row, int(column));
    const QVariant value = rows.value(row, column);
    return value.typeId() == qMetaTypeId<BlobId>() ? query.storedValue(row, column) : value;
}

// The rows of the list that the server takes for matching, in their order; nothing when it can't be asked.
std::optional<BoundSql> Query::Private::matching(const RowMatch &match, bool startsWith) const
{
    if (!shown.select.isWhole()) return std::nullopt;
    Sql sql;
    QStringList conditions;
    std::set<int> columns;
    for (const auto &[index, value] : match.wanted()) {
        if (index >= query.storedColumns()) return std::nullopt;
        const Column &column = query.m_columns[index];
        if (column.isBlob() || (startsWith && column.type != Column::Type::Text)) return std::nullopt;
        const QString name = QStringLiteral("valor%1").arg(conditions.size());
        const char *comparison = value.isNull() ? " is null" : startsWith ? " starting with :" : " = :";
        conditions << conditionName(shown, column.name) + QLatin1String(comparison) + (value.isNull() ? QString() : name);
        sql.values[name] = value;
        columns.insert(int(index));
    }
    sql.text = conditions.join(QStringLiteral(" and "));
    const bool isKey =
        !startsWith && !identity.empty() &&
        std::all_of(identity.begin(), identity.end(), [&](int column) { return columns.contains(column); });
    return isKey ? shown.composeOne(sql) : shown.compose(sql);
}

int Query::settle(int within)
{
    if (d->settling) return -1;
    const QScopedValueRollback settling(d->settling, true);
    const QByteArray wanted = d->identityOf(d->aheadRow);
    for (int &row = d->aheadOf; row < d->rows.size() || d->more;) {
        if (row == d->rows.size()) {
            if (row >= within) return -1;
            fetchMore(1000);
            if (m_row != ahead) return m_row; // the list had to be read anew
        } else if (d->identityOf(d->rows.at(row)) == wanted) {
            replaceRow(row, d->aheadRow); // it may have been changed since
            return m_row = row;
        } else {
            ++row;
        }
    }
    m_row = d->rows.size(); // no longer in the list
    d->rows.insert(m_row, d->aheadRow);
    emit rowInserted(m_row);
    return m_row;
}

// ---- Rows --------------------------------------------------------------------------------------------------------

QVariant Query::storedValue(int row, size_t column) const
{
    const QVariant value = d->row(row)[column];
    if (value.typeId() != qMetaTypeId<BlobId>()) return value;
    const BlobId blob = value.value<BlobId>();
    if (const QVariant *known = d->blobs.object(blob.id)) return *known;
    QVariant content;
    try {
        content = Statement::readBlob(*d->connection, blob);
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        // Somebody has written another one meanwhile, and the server has cleared this one away.
        if (const std::optional<Values> now = d->readRow(d->row(row))) content = (*now)[column];
    }
    d->blobs.insert(blob.id, new QVariant(content));
    return content;
}

const DataSet::Values &Query::rowValues(int row) const
{
    d->whole.resize(d->width());
    for (size_t i = 0; i < d->width(); ++i) d->whole[i] = storedValue(row, i);
    return d->whole;
}

void Query::replaceRow(int row, Values values)
{
    values.resize(d->width());
    if (row == ahead)
        d->aheadRow = std::move(values);
    else
        d->rows.replace(row, values);
}

void Query::insertRow(int row, Values values)
{
    values.resize(d->width());
    d->rows.insert(row, values);
}

void Query::removeRow(int row)
{
    if (row == ahead)
        d->added.insert(d->identityOf(d->aheadRow)); // a sorted cursor still has it
    else
        d->rows.remove(row);
}
