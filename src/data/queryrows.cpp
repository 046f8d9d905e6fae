#include "data/catalog.h"
#include "data/query_p.h"

#include <QRegularExpression>
#include <QScopeGuard>

#include <algorithm>

namespace {

constexpr int firstRows = 50; // what a grid shows at once

} // namespace

// ---- Columns -----------------------------------------------------------------------------------------------------

void Query::Private::describe()
{
    if (described == sql) return;
    text.select = SqlSelect::parse(sql);
    byPlace = false;
    written.clear();
    const auto prepare = [this] {
        const Statement statement(*connection, ordered().compose().text); // as it will be read, so prepared once
        origins = statement.origins();
        return statement.columns();
    };
    std::vector<Column> columns = prepare();
    learnTables(columns);
    findIdentity();
    if (identity.empty() && editable && text.select.hasTableRows()) {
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
    isPlain = !table.isEmpty() && text.select.hasTableRows() && text.tables().size() == 1
              && !text.select.columns.contains(u'(')
              && std::all_of(origins.begin(), origins.begin() + qsizetype(columns.size()),
                             [&](const Statement::Origin &origin) { return origin.table == table; });
    query.setColumns(std::move(columns));
    // A new row starts with the table's defaults: what the form shows and sends to other branches is what is stored.
    for (size_t i = 0; editable && i < query.storedColumns(); ++i)
        if (QVariant &value = query.m_columns[i].defaultValue; value.isNull() && origins[i].table == table)
            value = Catalog::defaultValue(*connection, table, origins[i].column);
    described = sql;
}

// Those of which the catalogue will be asked.
void Query::Private::learnTables(const std::vector<Column> &columns) const
{
    QStringList tables;
    if (editable || (keys.isEmpty() && text.select.hasTableRows())) tables << mainTable().name;
    for (size_t i = 0; i < columns.size(); ++i)
        if (columns[i].type == Column::Type::Text && columns[i].size == 1) tables << origins[i].table;
    Catalog::learn(*connection, tables);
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
    Column column = statement.columns().front();
    if (const int shownAs = query.columnIndex(column.name); shownAs >= 0) {
        column.editMask = query.m_columns[size_t(shownAs)].editMask;
        column.digits = query.m_columns[size_t(shownAs)].digits;
    }
    return searchConditions(expression, column, search.text, search.mode);
}

// A LEFT JOIN would have the server go through the whole list for the few rows whose customer is so called. Without an
// order it stays: the rows come as they were entered, not customer by customer.
QString Query::Private::searchedFrom() const
{
    if (search.text.isEmpty() || search.expression.isEmpty() || shown.orderInForce().isEmpty()) return {};
    static const QRegularExpression columnOfAnother(QStringLiteral("^(\\w+)\\.\\w+$"));
    const QRegularExpressionMatch match =
        columnOfAnother.match(conditionName(text, SqlText::list(search.expression).first()).remove(u'"'));
    if (!match.hasMatch() || SqlText::list(text.select.columns).contains(u"*")) return {};
    return SqlText::joinedFirst(text.select.from, match.captured(1).toUpper());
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
    if (d->described != d->sql) return reopen(); // other columns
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

const Ordering *Query::Private::ordering() const
{
    const size_t number = size_t(std::abs(item));
    return number == 0 || number > orderings.size() ? nullptr : &orderings[number - 1];
}

QueryText Query::Private::ordered() const
{
    QueryText all = text;
    const Ordering *chosen = ordering();
    all.order = !chosen ? QString() : item > 0 ? chosen->ascending : chosen->descending;
    return all;
}

void Query::Private::read()
{
    joinInnermost();
    shown = ordered();
    shown.searchedFrom = searchedFrom();

    // Given several ranges at once, the server gathers all their rows before it gives the first. Where they follow one
    // another in the list, it is asked for each when its turn comes.
    std::vector<Sql> ranges = searched(text);
    const bool inTurns = ranges.size() > 1 && ordering() && ordering()->ascending == search.expression
                         && text.select.isWhole() && !text.whereOrders();
    // Nor does it see that a condition is never true: it would try it on every row.
    QueryText asked = shown;
    if (ranges.empty() && text.select.isWhole()) asked.select.limit = QStringLiteral("first 0");
    if (!inTurns) ranges = {anyOf(ranges)};
    if (item < 0) std::reverse(ranges.begin(), ranges.end());
    turns.clear();
    for (const Sql &range : ranges) turns.push_back(asked.compose(range));
    shown.search = anyOf(ranges);
    readAgain();
}

Statement Query::Private::bound(const BoundSql &sql) const
{
    if (!sql.missing.isEmpty()) throw SqlText::missingValue(sql.missing.first(), sql.text);
    Statement statement(*connection, sql.text);
    for (size_t i = 0; i < sql.values.size(); ++i) statement.bind(i, sql.values[i]);
    return statement;
}

Statement Query::Private::run(const BoundSql &sql) const
{
    Statement statement = bound(sql);
    statement.open(level);
    return statement;
}

std::optional<DataSet::Values> Query::Private::runForOne(const BoundSql &sql) const
{
    Statement statement = bound(sql);
    return statement.openOnFirst(level) ? std::optional(statement.row()) : std::nullopt;
}

// A server that is gone shows only at the first fetch. The list keeps its rows, and its current one, until then.
void Query::Private::readAgain()
{
    auto unread = qScopeGuard([this] { cursor.reset(); });
    openTurn(0);
    QList<QByteArray> first;
    for (QByteArray row; first.size() < firstRows && nextRow(row, needsBlobs());) first << row;
    unread.dismiss();

    rows.clear(width());
    added.clear();
    passed.clear();
    changes.clear();
    blobs.clear();
    more = bool(cursor);
    for (const QByteArray &row : std::as_const(first)) rows.append(row);
}

void Query::Private::openTurn(size_t next)
{
    cursor.reset();
    cursor = std::make_unique<Statement>(run(turns[next]));
    turn = next;
    inHeld = work().forReading(level).number != work().readerNumber;
}

// Without a key a blob can't be asked for later.
bool Query::Private::needsBlobs() const
{
    return identity.empty() && std::ranges::any_of(query.m_columns, &Column::isBlob);
}

// False, and no cursor, after the last one.
bool Query::Private::nextRow(QByteArray &row, bool withBlobs)
{
    while (!cursor->fetch()) {
        if (turn + 1 == turns.size()) return cursor.reset(), false;
        openTurn(turn + 1);
    }
    row.resize(0);
    if (withBlobs)
        for (const QVariant &value : cursor->row()) RowCodec::put(row, value);
    else cursor->encodeRow(row);
    return true;
}

void Query::Private::fetch(int count)
{
    const bool withBlobs = needsBlobs();
    QByteArray row;
    for (const int wanted = rows.size() + count; more && rows.size() < wanted;) {
        more = nextRow(row, withBlobs);
        if (more) take(row);
    }
}

// A row from the cursor, unless the list knows better.
void Query::Private::take(const QByteArray &row)
{
    if (added.isEmpty() && passed.isEmpty() && changes.isEmpty()) return rows.append(row);
    const QByteArray name = identityOf(RowCodec::decode(row.constData(), width()));
    if (const auto before = passed.find(name); before != passed.end()) {
        if (--*before == 0) passed.erase(before);
        return;
    }
    if (added.contains(name)) return;
    const std::shared_ptr<Change> change = changes.value(name);
    if (!change) return rows.append(row);
    rows.insert(rows.size(), change->row);
    added += change->identities;
}

void Query::Private::noteChange(const Values &before, const Values &now)
{
    if (!more || identity.empty()) return;
    const QByteArray was = identityOf(before), is = identityOf(now);
    if (query.m_row != ahead) {
        if (is != was) added << is;
        return;
    }
    std::shared_ptr<Change> change = changes.value(was);
    if (!change) change = std::make_shared<Change>();
    change->row = now;
    change->identities << was << is;
    changes[was] = changes[is] = change;
}

int Query::fetchedRows() const { return d->rows.size(); }
bool Query::hasMoreRows() const { return d->more; }

void Query::fetchMore(int rows)
{
    if (!d->more) return;
    if (!d->cursor || !d->cursor->isOpen()) { // it went with its transaction or the connection
        if (!d->identity.empty()) {
            d->resume();
        } else if (isEditing()) {
            throw DatabaseError(DatabaseError::ConnectionLost, QStringLiteral("A conexão com o banco de dados caiu."));
        } else {
            m_stale = true;
            return refreshList();
        }
    }
    const int from = d->rows.size();
    d->fetch(rows);
    if (d->rows.size() > from) emit rowsFetched(from, d->rows.size() - 1);
}

// A new cursor goes on with the rows that the list doesn't have yet: a walk misses none and meets none twice.
void Query::Private::resume()
{
    openTurn(turn);
    passed.clear();
    for (int row = 0; row < rows.size(); ++row) ++passed[identityOf(rows.at(row))];
}

// The cursor ends with its transaction. A list without a key can't be resumed, so its remaining rows come along.
void Query::Private::complete()
{
    if (!identity.empty() || !inHeld || level < work().aside.size()) return;
    while (more && cursor && cursor->isOpen()) query.fetchMore(10000);
}

// ---- Reading again -----------------------------------------------------------------------------------------------

void Query::refreshList()
{
    if (!m_stale || isEditing()) return;
    const int place = m_row;
    const Values current = place >= 0 ? d->row(place) : Values();
    QList<Values> above;
    for (int row = std::min(place, d->rows.size()); row-- > 0 && above.size() < firstRows;) above << d->rows.at(row);
    d->readAgain();
    m_stale = false;
    if (place >= 0) {
        m_row = d->standAhead(current); // where it stays, should the server fail while its place is sought
        m_row = d->findRow(current, above);
    }
    emit rowsReset();
    emit rowChanged();
}

// A list of one row may have been made to find another one: the newest, the one that is open.
bool Query::tellsRows(int column) const
{
    return (d->rows.size() > 1 || d->more) && std::ranges::find(d->identity, column) != d->identity.end();
}

void Query::refreshCurrent()
{
    if (isEditing() || m_row < 0 || m_row == d->currentAgain) return;
    // Until its commit nobody else could change it.
    if (std::exchange(d->lastWrite.stands, false) && d->identityOf(d->lastWrite.row) == d->identityOf(d->row(m_row))) {
        d->currentAgain = m_row;
        return replaceRow(m_row, std::exchange(d->lastWrite.row, {}));
    }
    if (d->rows.size() == 1 && !d->more) return refreshList(); // a sum, a parameter row
    d->currentAgain = m_row;
    std::optional<Values> now = d->readRow(d->row(m_row));
    if (now) replaceRow(m_row, std::move(*now));
}

bool Query::refreshRow()
{
    if (!isActive() || m_row < 0 || isEditing()) return false;
    if (d->connection->transaction().inTransaction()) d->joinInnermost();
    return d->showAgain(d->readRow(d->row(m_row)));
}

bool Query::Private::showAgain(std::optional<Values> now)
{
    if (!now) return false;
    query.replaceRow(query.m_row, std::move(*now));
    currentAgain = query.m_row;
    if (query.m_row != ahead) emit query.rowUpdated(query.m_row);
    emit query.valueChanged({});
    return true;
}

bool Query::lockRow()
{
    if (!d->connection->transaction().inTransaction()) throw std::logic_error("lockRow: no transaction is held");
    if (!isActive() || m_row < 0) return false;
    const Sql row = d->changedRow(d->row(m_row));
    const SqlTable table = d->mainTable();
    std::optional<Values> now;
    if (d->isPlain && !isEditing()) { // locked and read at once
        d->joinInnermost();
        BoundSql locked = d->shown.single(row);
        locked.text += QStringLiteral(" with lock");
        now = d->runForOne(locked);
        if (!now) return false;
    } else {
        const QString sql = QStringLiteral("select 1 from %1 %2 where %3 with lock")
                                .arg(quotedName(table.name), quotedName(table.alias), row.text);
        if (d->connection->value(sql, row.values).isNull()) return false;
    }
    d->holdAsOurs(d->row(m_row));
    return now ? d->showAgain(std::move(now)) : isEditing() || refreshRow();
}

// ---- Rows --------------------------------------------------------------------------------------------------------

QVariant Query::storedValue(int row, size_t column) const
{
    const QVariant value = d->row(row)[column];
    if (value.typeId() != qMetaTypeId<BlobId>()) return value;
    const Values values = d->row(row);
    const auto nameOf = [&](const QVariant &blob) {
        return d->identityOf(values) + QByteArray::number(blob.value<BlobId>().id);
    };
    if (const QVariant *known = d->blobs.object(nameOf(value))) return *known;
    if (!d->isPlain) {
        const QVariant content = d->readBlob(values, column);
        d->blobs.insert(nameOf(value), new QVariant(content));
        return content;
    }
    const std::optional<Values> now = d->readRow(values); // all its memos come at once
    for (size_t i = 0; now && i < storedColumns(); ++i)
        if (values[i].typeId() == qMetaTypeId<BlobId>()) d->blobs.insert(nameOf(values[i]), new QVariant((*now)[i]));
    return now ? (*now)[column] : QVariant();
}

// Always by the row's key: the server gives the id of a blob that was replaced to the next one, of any row.
QVariant Query::Private::readBlob(const Values &row, size_t column) const
{
    const auto isSameJoin = [&](const Values &now) { // one key may stand in several rows of a join
        for (size_t i = 0; i < query.storedColumns(); ++i)
            if (origins[i].table == origins[column].table && !query.m_columns[i].isBlob() && now[i] != row[i])
                return false;
        return true;
    };
    QVariant found;
    QByteArray bytes;
    Statement statement = run(shown.single(*isRow(row)));
    for (int best = -1; best < 3 && statement.fetch(); bytes.resize(0)) {
        statement.encodeRow(bytes);
        const Values now = RowCodec::decode(bytes.constData(), width());
        const int likeness = 2 * isSameJoin(now) + (now[column] == row[column]);
        if (likeness > best) best = likeness, found = now[column];
    }
    return found.isNull() ? found : Statement::readBlob(*connection, found.value<BlobId>(), level);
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
    if (row == ahead) d->aheadRow = std::move(values);
    else d->rows.replace(row, values);
}

void Query::insertRow(int row, Values values)
{
    values.resize(d->width());
    d->rows.insert(row, values);
}

void Query::removeRow(int row)
{
    if (row != ahead) return d->rows.remove(row);
    const QByteArray name = d->identityOf(d->aheadRow); // a sorted cursor still has it
    d->added << name;
    if (const auto change = d->changes.value(name)) d->added += change->identities;
}
