#include "data/query.h"

#include "data/catalog.h"
#include "data/connection_p.h"
#include "data/querytext.h"
#include "data/rowmatch.h"
#include "data/rowstore.h"
#include "data/statement.h"

#include <QMetaMethod>
#include <QSet>

#include <algorithm>

namespace {

constexpr int firstRows = 50; // what a grid shows at once

QString columnPart(const QString &name) { return name.section(u'.', -1).remove(u'"').toUpper(); }

bool isBlob(const Column &column) { return column.type == Column::Type::Memo || column.type == Column::Type::Binary; }

bool same(const QVariant &a, const QVariant &b) { return a.isNull() ? b.isNull() : !b.isNull() && a == b; }

} // namespace

struct Query::Private
{
    Query &query;
    Connection *connection;
    QString sql{};
    QueryText text{};
    struct
    {
        QString expression, text;
        Search mode = Search::StartsWith;
    } search{};
    std::vector<Ordering> orderings{};
    int item = 0;
    QStringList keys{};
    QHash<QString, QString> generators{};
    bool editable = false;
    QStringList written{};
    QString insertSql{}, updateSql{}, deleteSql{};

    // What is open: the text it was read with, and where its columns come from.
    QueryText shown{};
    QString described{}; // the SELECT that the columns belong to
    std::vector<Statement::Origin> origins{};
    std::vector<int> identity{};        // the columns that tell the rows apart
    QStringList identityExpressions{};  // as a condition names them
    bool byPlace = false;               // the last column is RDB$DB_KEY
    std::vector<size_t> markedReadOnly{}; // columns of joined tables

    RowStore rows{};
    std::unique_ptr<Statement> cursor{};
    bool more = false;
    bool inHeld = false; // the cursor ends with the transaction that was started
    Values aheadRow{};
    bool settling = false;
    int currentAgain = -1;         // the row that was read again since the list became stale
    bool refreshPlanned = false;
    QSet<QByteArray> added{};      // rows put in here that the cursor may still bring
    mutable QCache<quint64, QVariant> blobs{50};

    bool retaining = false, retained = false, retainedInHeld = false;
    Values sent{}; // a retained row as the server has it

    size_t width() const { return origins.size(); }
    bool isEditable() const { return editable || !insertSql.isEmpty() || !updateSql.isEmpty() || !deleteSql.isEmpty(); }
    SqlTable mainTable() const
    {
        const std::vector<SqlTable> tables = text.tables();
        return tables.empty() ? SqlTable{} : tables.front();
    }

    void describe();
    void findIdentity();
    std::optional<Sql> searched(const QueryText &text) const;
    QString conditionName(const QString &column) const;
    void read();
    void readAgain();
    void fetch(int count);
    void complete();
    void becomeStale();
    QByteArray identityOf(const Values &row) const;
    Values identityAt(int row) const;
    std::optional<Sql> isRow(const Values &row) const;
    std::optional<Values> readRow(const Values &row) const;
    int findRow(const Values &row);

    std::vector<size_t> writable() const;
    QVariant checked(size_t column, const QVariant &value) const;
    void runOwn(const QString &sql, const Values &now, const Values &before);
    void insertRow();
    void updateRow(const Values &before);
    void deleteRow(const Values &row);
    Sql changedRow(const Values &before) const;
    void takeOver();
};

Query::Query(Connection &connection, QObject *parent) : DataSet(parent), d(new Private{*this, &connection}) { setConnection(connection); }

Query::~Query()
{
    blockSignals(true);
    try {
        close();
    } catch (const std::exception &error) {
        qWarning("closing a query: %s", error.what());
    }
}

// ---- What is read ------------------------------------------------------------------------------------------------

Connection &Query::connection() const { return *d->connection; }

void Query::setConnection(Connection &connection)
{
    close();
    d->connection->disconnect(this);
    d->connection->transaction().disconnect(this);
    d->connection = &connection;
    d->described.clear();
    const Transaction *transaction = &connection.transaction();
    connect(&connection, &Connection::aboutToClose, this, &Query::close);
    connect(&connection, &Connection::opened, this, [this] { d->becomeStale(); });
    connect(transaction, &Transaction::aboutToCommit, this, [this] { d->complete(); });
    connect(transaction, &Transaction::aboutToRollBack, this, [this] {
        try {
            d->complete();
        } catch (const DatabaseError &) { // what is undone needn't be read
        }
    });
    connect(transaction, &Transaction::committed, this, [this] { d->becomeStale(); });
    connect(transaction, &Transaction::rolledBack, this, [this] {
        if (d->retainedInHeld) d->retained = d->retainedInHeld = false; // somebody else may hold its number by now
        d->becomeStale();
    });
}

void Query::describeLike(const Query &other)
{
    close();
    setConnection(*other.d->connection);
    d->sql = other.d->sql;
    d->text = other.d->text;
    d->search = other.d->search;
    d->orderings = other.d->orderings;
    d->item = other.d->item;
    d->keys = other.d->keys;
    adoptColumns(other);
}

Query &Query::select(const QString &sql)
{
    d->sql = sql;
    d->text.select = SqlSelect::parse(sql);
    return *this;
}

QString Query::sql() const { return d->sql; }
QString Query::table() const { return d->mainTable().name; }

QStringList Query::tables() const
{
    QStringList names;
    for (const SqlTable &table : d->text.tables()) names << table.name;
    return names;
}

Query &Query::where(const QString &condition, const QVariantMap &values)
{
    d->text.where = Sql{condition, values};
    return *this;
}

const Sql &Query::where() const
{
    if (!d->text.where) d->text.where = Sql{d->text.select.where, {}};
    return *d->text.where;
}

Query &Query::filter(const QString &condition, const QVariantMap &values)
{
    d->text.filter = {condition, values};
    return *this;
}

Query &Query::search(const QString &expression, const QString &text, Search mode)
{
    d->search = {expression, text, mode};
    return *this;
}

Query &Query::parameter(const QString &name, const QVariant &value)
{
    d->text.parameters[name.toUpper()] = value;
    return *this;
}

QVariant Query::parameter(const QString &name) const { return d->text.parameters.value(name.toUpper()); }

// ---- Ordering ----------------------------------------------------------------------------------------------------

Query &Query::orderedBy(const QString &column, const QString &label)
{
    return orderedBy({column, column, column + QStringLiteral(" desc"), label});
}

Query &Query::orderedBy(const Ordering &ordering)
{
    d->orderings.push_back(ordering);
    return *this;
}

const std::vector<Ordering> &Query::orderings() const { return d->orderings; }
void Query::setOrderings(std::vector<Ordering> orderings) { d->orderings = std::move(orderings); }
int Query::orderingItem() const { return d->item; }

void Query::setOrderingItem(int item)
{
    if (item == d->item) return;
    d->item = item;
    if (isActive()) reopen();
}

// ---- What is written ---------------------------------------------------------------------------------------------

Query &Query::key(const QString &column, const QString &generator)
{
    if (!d->keys.contains(columnPart(column))) d->keys << columnPart(column);
    if (!generator.isEmpty()) d->generators[columnPart(column)] = generator;
    d->described.clear();
    return *this;
}

const QStringList &Query::keys() const { return d->keys; }

Query &Query::editable(const QStringList &columns)
{
    d->editable = true;
    d->written.clear();
    for (const QString &column : columns) d->written << columnPart(column);
    d->described.clear();
    return *this;
}

bool Query::isEditable() const { return d->isEditable(); }

const QStringList &Query::writtenColumns() const
{
    if (d->written.isEmpty() && d->editable) {
        d->describe();
        const QString table = d->mainTable().name;
        for (size_t i = 0; i < storedColumns(); ++i)
            if (d->origins[i].table == table) d->written << d->origins[i].column;
    }
    return d->written;
}

Query &Query::insertWith(const QString &sql) { return d->insertSql = sql, *this; }
Query &Query::updateWith(const QString &sql) { return d->updateSql = sql, *this; }
Query &Query::deleteWith(const QString &sql) { return d->deleteSql = sql, *this; }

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

QString Query::Private::conditionName(const QString &column) const
{
    const int index = query.columnIndex(column);
    return text.expression(column, index >= 0 && size_t(index) < origins.size() ? origins[size_t(index)].table : QString());
}

std::optional<Sql> Query::Private::searched(const QueryText &from) const
{
    if (search.text.isEmpty() || search.expression.isEmpty()) return Sql{};
    const QString expression = conditionName(SqlText::list(search.expression).first());
    QueryText probe = from;
    probe.select.columns = expression;
    probe.select.limit.clear();
    probe.select.group.clear();
    probe.select.order.clear();
    probe.order.clear();
    const Statement statement(*connection, probe.compose().text);
    return searchCondition(expression, statement.columns().front(), search.text, search.mode);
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
    const std::optional<Sql> condition = searched(text);
    shown.search = condition.value_or(Sql{QStringLiteral("1 = 0"), {}});
    const size_t number = size_t(std::abs(item));
    shown.order = number == 0 || number > orderings.size() ? QString()
                  : item > 0                                ? orderings[number - 1].ascending
                                                            : orderings[number - 1].descending;
    readAgain();
}

void Query::Private::readAgain()
{
    cursor.reset();
    const BoundSql bound = shown.compose();
    auto statement = std::make_unique<Statement>(*connection, bound.text);
    for (size_t i = 0; i < bound.values.size(); ++i) statement->bind(i, bound.values[i]);
    statement->open();
    rows.clear(width());
    added.clear();
    blobs.clear();
    cursor = std::move(statement);
    more = true;
    inHeld = connection->transaction().inTransaction();
    fetch(firstRows);
}

void Query::Private::fetch(int count)
{
    QByteArray row;
    while (more && count > 0) {
        if (!cursor->fetch()) {
            cursor.reset();
            more = false;
            break;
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
        if (isEditing()) throw DatabaseError(DatabaseError::ConnectionLost, QStringLiteral("A conexão com o banco de dados caiu."));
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
    // Somebody shows the rows. They are read again once the code that ended the transaction has returned, however often it
    // lets the windows repaint meanwhile: that is when Qt deletes objects.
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
    const Values current = place >= 0 ? rowValues(place) : Values();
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
    const int row = m_row;
    d->currentAgain = row;
    if (std::optional<Values> now = d->readRow(rowValues(row))) replaceRow(row, std::move(*now));
}

bool Query::refreshRow()
{
    if (!isActive() || m_row < 0 || isEditing()) return false;
    std::optional<Values> now = d->readRow(rowValues(m_row));
    if (!now) return false;
    replaceRow(m_row, std::move(*now));
    if (m_row != ahead) emit rowUpdated(m_row);
    emit valueChanged({});
    return true;
}

// ---- Finding rows ------------------------------------------------------------------------------------------------

QByteArray Query::Private::identityOf(const Values &row) const
{
    QByteArray bytes;
    if (identity.empty())
        for (const QVariant &value : row) RowCodec::put(bytes, value);
    for (int column : identity) RowCodec::put(bytes, row[size_t(column)]);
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
    const BoundSql bound = shown.single(*key);
    Statement statement(*connection, bound.text);
    for (size_t i = 0; i < bound.values.size(); ++i) statement.bind(i, bound.values[i]);
    statement.open();
    if (!statement.fetch()) return std::nullopt;
    return statement.row();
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
    const BoundSql bound = shown.composeOne(*key);
    Statement statement(*connection, bound.text);
    for (size_t i = 0; i < bound.values.size(); ++i) statement.bind(i, bound.values[i]);
    statement.open();
    if (!statement.fetch()) return -1;
    aheadRow = statement.row();
    return ahead;
}

bool Query::locate(const QVariantMap &values, int matching)
{
    if (!isActive()) return false;
    if (m_stale) refreshList();
    const RowMatch match(*this, values, matching);
    if (!match.isPossible()) return false;
    const auto at = [&](int row) {
        return match([&](size_t column) { return column < d->width() ? storedValue(row, column) : valueAt(row, int(column)); });
    };
    for (int row = 0; row < d->rows.size(); ++row)
        if (at(row)) return moveTo(row);
    if (!d->more) return false;

    // The others stay where they are: the server looks.
    Sql sql;
    QStringList conditions;
    bool canAsk = d->shown.select.isWhole();
    for (const auto &[column, value] : match.wanted()) {
        canAsk = canAsk && column < storedColumns() && !isBlob(m_columns[column]) && (matching & StartsWith ? m_columns[column].type == Column::Type::Text : true);
        if (!canAsk) break;
        if (value.typeId() == QMetaType::QString && value.toString().size() > m_columns[column].size) return false;
        const QString name = QStringLiteral("valor%1").arg(conditions.size());
        const QString expression = d->conditionName(m_columns[column].name);
        conditions << expression + (value.isNull() ? QStringLiteral(" is null") : (matching & StartsWith ? QStringLiteral(" starting with :") : QStringLiteral(" = :")) + name);
        sql.values[name] = value;
    }
    if (!canAsk) return DataSet::locate(values, matching);
    sql.text = conditions.join(QStringLiteral(" and "));
    const bool isKey = !d->identity.empty() && matching != StartsWith && std::all_of(d->identity.begin(), d->identity.end(), [&](int column) {
        return std::any_of(match.wanted().begin(), match.wanted().end(), [&](const auto &wanted) { return wanted.first == size_t(column); });
    });
    const BoundSql bound = isKey ? d->shown.composeOne(sql) : d->shown.compose(sql);
    Statement statement(*d->connection, bound.text);
    for (size_t i = 0; i < bound.values.size(); ++i) statement.bind(i, bound.values[i]);
    for (statement.open(); statement.fetch();) {
        Values row = statement.row();
        if (!match([&](size_t column) { return row[column]; })) continue; // the server takes "a" for "A"
        leaveEdit();
        d->aheadRow = std::move(row);
        m_nothingChosen = false;
        m_row = -1;
        setRow(ahead);
        return true;
    }
    return false;
}

int Query::settle()
{
    if (d->settling) return -1;
    d->settling = true;
    const QByteArray wanted = d->identityOf(d->aheadRow);
    int row = d->rows.size();
    for (;; ++row) {
        if (row == d->rows.size() && d->more) fetchMore(1000);
        if (row >= d->rows.size() || d->identityOf(d->rows.at(row)) == wanted) break;
    }
    if (row == d->rows.size()) { // no longer in the list
        d->rows.insert(row, d->aheadRow);
        emit rowInserted(row);
    }
    d->settling = false;
    return m_row = row;
}

// ---- Rows --------------------------------------------------------------------------------------------------------

QVariant Query::storedValue(int row, size_t column) const
{
    const QVariant value = row == ahead ? d->aheadRow[column] : d->rows.at(row)[column];
    if (value.typeId() != qMetaTypeId<BlobId>()) return value;
    const BlobId blob = value.value<BlobId>();
    if (const QVariant *known = d->blobs.object(blob.id)) return *known;
    QVariant content;
    try {
        content = Statement::readBlob(*d->connection, blob);
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        // Somebody has written another one meanwhile, and the server has cleared this one away.
        const std::optional<Values> now = d->readRow(row == ahead ? d->aheadRow : d->rows.at(row));
        if (now) content = (*now)[column];
    }
    d->blobs.insert(blob.id, new QVariant(content));
    return content;
}

const DataSet::Values &Query::rowValues(int row) const
{
    static thread_local Values whole;
    whole.resize(d->width());
    for (size_t i = 0; i < whole.size(); ++i) whole[i] = storedValue(row, i);
    return whole;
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

void Query::removeRow(int row) { d->rows.remove(row); }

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
        statement.bind(size_t(i), column >= 0 && size_t(column) < row.size() ? row[size_t(column)] : text.parameters.value(names[i]));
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
                           : QStringLiteral("(%1) values (%2)").arg(names.join(QStringLiteral(", ")), places.join(QStringLiteral(", ")));
    if (!returned.isEmpty()) sql += QStringLiteral(" returning ") + returned.join(QStringLiteral(", "));
    Statement statement(*connection, sql);
    for (size_t i = 0; i < values.size(); ++i) statement.bind(i, values[i]);
    statement.execute();
    query.m_edited.resize(width());
    const std::vector<QVariant> key = statement.row();
    for (size_t i = 0; i < key.size(); ++i) query.m_edited[size_t(identity[i])] = key[i];
}

// Without a key of its own, a row is known by its place and by its values, for the place of a deleted row is used again.
Sql Query::Private::changedRow(const Values &before) const
{
    std::optional<Sql> sql = isRow(before);
    if (!sql) throw std::logic_error("no key for " + mainTable().name.toStdString());
    if (!byPlace) return *sql;
    for (size_t i = 0; i < query.storedColumns(); ++i) {
        if (origins[i].table != mainTable().name || isBlob(query.m_columns[i])) continue;
        const QString name = QStringLiteral("antes%1").arg(i);
        sql->text += QStringLiteral(" and %1.%2 is not distinct from :%3").arg(quotedName(mainTable().alias), quotedName(origins[i].column), name);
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
    sql.text = QStringLiteral("update %1 %2 set %3 where %4").arg(quotedName(table.name), quotedName(table.alias), sets.join(QStringLiteral(", ")), row.text);
    if (connection->execute(sql.text, sql.values) == 0)
        throw DatabaseError(DatabaseError::RowGone, QStringLiteral("O registro não existe mais como estava: outro usuário o alterou ou excluiu."));
}

void Query::Private::deleteRow(const Values &row)
{
    if (!deleteSql.isEmpty()) return runOwn(deleteSql, row, row);
    const Sql sql = changedRow(row);
    const SqlTable table = mainTable();
    if (connection->execute(QStringLiteral("delete from %1 %2 where %3").arg(quotedName(table.name), quotedName(table.alias), sql.text), sql.values) == 0)
        throw DatabaseError(DatabaseError::RowGone, QStringLiteral("O registro não existe mais: outro usuário o alterou ou excluiu."));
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
    if (d->retained) d->updateRow(d->sent);
    else d->insertRow();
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
        m_edited[size_t(column)] = d->connection->value(QStringLiteral("select gen_id(%1, 1) from rdb$database").arg(quotedName(generator.value().toUpper())));
        emit valueChanged(m_columns[size_t(column)].name);
    }
}

void Query::postRetaining()
{
    if (!isEditing()) return;
    const DataState kind = m_state;
    d->retaining = true;
    try {
        write(kind, [&] { kind == DataState::Insert ? writeInsert() : writeUpdate(); });
    } catch (...) {
        d->retaining = false;
        throw;
    }
    if (kind == DataState::Insert) {
        d->retained = true;
        d->retainedInHeld = d->connection->transaction().inTransaction();
        d->sent = m_edited;
    }
    replaceRow(m_row, m_edited);
    for (const Hook &hook : afterWrite) hook(*this);
    d->retaining = false;
    emit valueChanged({});
}

bool Query::isRetaining() const { return d->retaining; }
bool Query::isRetained() const { return isEditing() && d->retained; }

void Query::undoInsert()
{
    const bool undone = d->retainedInHeld && Connection::Private::of(*d->connection).work().undone;
    if (std::exchange(d->retained, false) && !undone) d->deleteRow(d->sent);
}

#include "moc_query.cpp"
