// What is shown is read again after the end of a transaction: lists as a whole, of a closed lookup only its choice, for
// as long as that exists. The choices of all lookups come with one question.
#include "data/again.h"
#include "data/query_p.h"

#include <QMetaMethod>
#include <QScopedValueRollback>
#include <QThread>

namespace {

// Who shows anything follows the one, who shows a list the other.
const QMetaMethod &anyShown()
{
    static const QMetaMethod signal = QMetaMethod::fromSignal(&DataSet::rowsReset);
    return signal;
}
const QMetaMethod &allShown()
{
    static const QMetaMethod signal = QMetaMethod::fromSignal(&DataSet::rowRemoved);
    return signal;
}

thread_local const DataSet *asItIs = nullptr; // the list that readOthersAgain() leaves alone

constexpr int longestRow = 30000; // bytes; the server gives none of more than 64 KB

int lengthOf(const std::vector<Column> &columns)
{
    int length = 0;
    for (const Column &column : columns) length += column.isBlob() ? 4000 : std::max(column.size, 8);
    return length;
}

} // namespace

void Query::Private::becomeStale()
{
    if (!query.isActive() || &query == asItIs) return;
    level = std::min(level, work().aside.size());
    query.m_stale = true;
    currentAgain = -1;
    currentIsGone = false;
    Connection::Private &here = Connection::Private::of(*connection);
    lastWrite.stands = query.isEditing() && lastWrite.events == here.events;
    const int loop = QThread::currentThread()->loopLevel();
    if (refreshPlanned >= loop || !query.isSignalConnected(anyShown())) return;
    refreshPlanned = loop;
    here.toRefresh[loop] << &query;
    if (here.toRefresh[loop].size() > 1) return;
    // Once the code that ended the transaction has returned, however often it lets the windows repaint meanwhile: that
    // is when Qt deletes objects. A dialog that this code opens first doesn't wait for it: it has a loop of its own.
    auto *end = new QObject;
    QObject::connect(end, &QObject::destroyed, connection, [&here, loop] { refreshAll(here.toRefresh.take(loop)); });
    end->deleteLater();
}

void Query::Private::refreshAll(const QList<QPointer<Query>> &queries)
{
    const auto tried = [](const auto &read) {
        try {
            read();
        } catch (const std::exception &error) {
            qWarning("reading again: %s", error.what()); // the next use will say so
        }
    };
    for (const auto &query : queries)
        if (query) query->d->refreshPlanned = -1;
    tried([&] { readChoices(queries); });
    for (const auto &query : queries)
        if (query && query->d->connection->isOpen()) tried([&] { query->d->refreshShown(); });
}

void Query::Private::refreshShown()
{
    if (query.isSignalConnected(allShown())) return query.refreshList();
    if (!query.m_stale || query.isEditing() || query.m_row < 0) return;
    query.refreshCurrent();
    currentIsGone ? query.refreshList() : emit query.valueChanged({});
}

// How the current row will be asked for; nothing when it needn't be, or not alone.
std::optional<BoundSql> Query::Private::choice() const
{
    if (!connection->isOpen() || !query.m_stale || query.isEditing() || query.m_row < 0 || query.m_row == currentAgain
        || lastWrite.stands || query.isSignalConnected(allShown()) || (rows.size() == 1 && !more))
        return std::nullopt;
    const std::optional<Sql> key = isRow(row(query.m_row));
    return key ? std::optional(shown.single(*key)) : std::nullopt;
}

void Query::Private::readChoices(const QList<QPointer<Query>> &queries)
{
    QList<Private *> chosen;
    QStringList columns, tables;
    BoundSql all;
    int length = 0;
    for (const auto &query : queries) {
        const std::optional<BoundSql> one = query ? query->d->choice() : std::nullopt;
        if (!one) continue;
        Private &d = *query->d;
        const int own = lengthOf(d.query.m_columns);
        const Private &first = chosen.isEmpty() ? d : *chosen.first();
        if (length + own > longestRow || d.connection != first.connection || d.level != first.level)
            continue; // it is asked for by itself
        length += own;
        const QString name = QStringLiteral("Q%1").arg(chosen.size());
        QStringList names;
        for (size_t i = 0; i < d.width(); ++i) names << QStringLiteral("C%1").arg(i);
        columns << name + QStringLiteral(".*");
        tables << QStringLiteral(" left join (") + one->text + QStringLiteral(") ") + name + QStringLiteral(" (")
                      + names.join(u',') + QStringLiteral(") on 1 = 1");
        all.values.insert(all.values.end(), one->values.begin(), one->values.end());
        chosen << &d;
    }
    if (chosen.size() < 2) return;
    all.text = QStringLiteral("select ") + columns.join(u',') + QStringLiteral(" from rdb$database")
               + tables.join(QString());
    const std::optional<Values> found = chosen.first()->runForOne(all);
    auto from = found->begin();
    for (Private *d : chosen) {
        Values row(from, from + qsizetype(d->width()));
        from += qsizetype(d->width());
        if (!row[size_t(d->identity.front())].isNull()) d->lastWrite = {.row = std::move(row), .stands = true};
    }
}

void readAgain(const DataSet &list)
{
    if (const auto *query = qobject_cast<const Query *>(&list))
        emit query->connection().transaction().rowsMayDiffer();
}

void Query::readAgain()
{
    d->becomeStale();
    refreshList();
}

void readOthersAgain(const DataSet &list)
{
    const QScopedValueRollback meanwhile(asItIs, &list);
    readAgain(list);
}

// What tells a row from the others: its key, or all that it says.
static QVariantMap nameOfRow(const DataSet &list, const QStringList &keys, int row)
{
    QVariantMap name;
    for (const Column &column : list.columns())
        if (keys.isEmpty() ? !column.isBlob() : keys.contains(column.name, Qt::CaseInsensitive))
            name.insert(column.name, list.valueAt(row, column.name));
    return name;
}

QList<DataSet *> onSameRows(const QList<DataSet *> &lists, const std::function<void()> &read)
{
    struct Marked
    {
        QPointer<DataSet> list;
        QStringList keys;
        int place;
        QList<QVariantMap> rows; // the marked one and its neighbours
    };
    std::vector<Marked> marked;
    for (DataSet *list : lists) {
        const auto *query = qobject_cast<const Query *>(list);
        const int row = list->isActive() && !list->isEditing() ? list->nearRow() : -1;
        Marked one{list, query ? query->keys() : QStringList(), row, {}};
        for (const int near : {row, row + 1, row - 1})
            if (row >= 0 && near >= 0 && near < list->fetchedRows()) one.rows << nameOfRow(*list, one.keys, near);
        if (!one.rows.isEmpty()) marked.push_back(std::move(one));
    }
    read();
    QList<DataSet *> gone;
    for (const auto &[list, keys, place, rows] : marked) {
        if (!list || !list->hasRow() || list->isEditing()) continue;
        if (place < list->fetchedRows() && nameOfRow(*list, keys, place) == rows.front()) { // others may say the same
            list->moveTo(place);
            continue;
        }
        const auto stands = [&](const QVariantMap &row) {
            return keys.isEmpty() ? list->DataSet::locate(row) : list->locate(row);
        };
        if (std::ranges::find_if(rows, stands) != rows.begin()) gone << list;
    }
    return gone;
}

std::function<bool()> stillSays(const DataSet &list, const QStringList &columns)
{
    const auto now = [&list, columns] {
        QVariantList values;
        for (const QString &column : columns) values << list.value(column);
        return values;
    };
    return [now, seen = now()] { return now() == seen; };
}

QVariantMap keyOf(const Query &list)
{
    QVariantMap key;
    for (const QString &column : list.keys()) key.insert(column, list.value(column));
    return key;
}

bool locateNow(DataSet &list, const QVariantMap &values)
{
    if (list.locate(values)) return true;
    readAgain(list);
    return list.locate(values);
}
