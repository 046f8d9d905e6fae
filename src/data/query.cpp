#include "data/query_p.h"

namespace {

QString columnPart(const QString &name) { return name.section(u'.', -1).remove(u'"').toUpper(); }

} // namespace

Query::Query(Connection &connection, QObject *parent) : DataSet(parent), d(new Private{*this, &connection})
{
    setConnection(connection);
}

Query::~Query()
{
    blockSignals(true);
    for (auto *hooks : {&beforeWrite, &duringWrite}) hooks->clear(); // their owners may be gone
    onWriteError.clear();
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
    connect(transaction, &Transaction::rowsMayDiffer, this, [this] { d->becomeStale(); });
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
    d->described.clear();
    return *this;
}

QString Query::sql() const { return d->sql; }
QString Query::table() const { return d->mainTable().name; }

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

Query &Query::parameters(const QVariantMap &values)
{
    for (const auto &[name, value] : values.asKeyValueRange()) parameter(name, value);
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
    d->listed.clear();
    for (const QString &column : columns) d->listed << columnPart(column);
    d->described.clear();
    return *this;
}

bool Query::isEditable() const { return d->editable; }

const QStringList &Query::writtenColumns() const
{
    if (!d->listed.isEmpty()) return d->listed;
    if (d->editable && !isActive()) d->describe();
    if (d->editable && d->written.isEmpty()) {
        const QString table = d->mainTable().name;
        for (size_t i = 0; i < storedColumns(); ++i)
            if (d->origins[i].table == table && !m_columns[i].readOnly) d->written << d->origins[i].column;
    }
    return d->written;
}

#include "moc_query.cpp"
