// What was read may differ after the end of a transaction. Lists that are shown are read again at once, all others when
// they are next used.
#include "data/again.h"
#include "data/query_p.h"

#include <QMetaMethod>
#include <QScopedValueRollback>
#include <QThread>

namespace {

// Who shows a list follows it.
const QMetaMethod &allShown()
{
    static const QMetaMethod signal = QMetaMethod::fromSignal(&DataSet::rowRemoved);
    return signal;
}

thread_local const DataSet *asItIs = nullptr; // the list that readOthersAgain() leaves alone

} // namespace

void Query::Private::becomeStale()
{
    if (!query.isActive() || &query == asItIs) return;
    level = std::min(level, work().aside.size());
    query.m_stale = true;
    currentAgain = -1;
    Connection::Private &here = Connection::Private::of(*connection);
    lastWrite.stands = query.isEditing() && lastWrite.events == here.events;
    const int loop = QThread::currentThread()->loopLevel();
    if (refreshPlanned >= loop || !query.isSignalConnected(allShown())) return;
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
    for (const auto &query : queries) {
        if (!query) continue;
        query->d->refreshPlanned = -1;
        try {
            if (query->d->connection->isOpen()) query->refreshList();
        } catch (const std::exception &error) {
            qWarning("reading again: %s", error.what()); // the next use will say so
        }
    }
}

void readAgain(const DataSet &list)
{
    if (const auto *query = qobject_cast<const Query *>(&list)) emit query->connection().transaction().rowsMayDiffer();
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
