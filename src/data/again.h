// Windows stay open all day, and colleagues go on meanwhile.
#pragma once

#include "data/dataset.h"

class Query;

// Whatever was read on the list's connection is read again when it is next used, as after the end of a transaction.
void readAgain(const DataSet &list);
void readOthersAgain(const DataSet &list); // but not the list itself, which may be long

// `read` reads lists anew. Each stands afterwards on the row on which it stood, or where that is gone, on the one that
// took its place: whoever has marked a row means that one, whatever is read again before he acts on it. Gives those
// whose row is gone: when it wasn't he who took it away, he doesn't mean its neighbour.
QList<DataSet *> onSameRows(const QList<DataSet *> &lists, const std::function<void()> &read);

// Remembers what the current row says in these columns. Once it was read again, tells whether it still does: a
// colleague may have changed it, or given its number to another record.
std::function<bool()> stillSays(const DataSet &list, const QStringList &columns);

QVariantMap keyOf(const Query &list); // of its current row, by which that is found again

// Goes to the first row with these values, also when a colleague has entered it since the list was read.
bool locateNow(DataSet &list, const QVariantMap &values);
