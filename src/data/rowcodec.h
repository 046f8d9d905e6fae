// Rows as bytes: compact enough to keep many, quick enough to read them one cell at a time.
#pragma once

#include <QByteArray>
#include <QVariant>

#include <vector>

// A blob that is still on the server. Nobody outside this floor gets to see one.
struct BlobId
{
    quint64 id;
    bool isText;
    bool operator==(const BlobId &) const = default;
};
Q_DECLARE_METATYPE(BlobId)

namespace RowCodec {

// One after the other, in the order of the columns.
void putNull(QByteArray &row);
void putInteger(QByteArray &row, qint64 value);
void putMoney(QByteArray &row, qint64 parts);
void putDouble(QByteArray &row, double value);
void putText(QByteArray &row, const char *ansi, qsizetype size);
void putBytes(QByteArray &row, const char *bytes, qsizetype size);
void putDate(QByteArray &row, qint32 julianDay);
void putTime(QByteArray &row, qint32 milliseconds);
void putDateTime(QByteArray &row, qint32 julianDay, qint32 milliseconds);
void putBlob(QByteArray &row, BlobId blob);
void put(QByteArray &row, const QVariant &value);

std::vector<QVariant> decode(const char *row, size_t columns);
QVariant column(const char *row, size_t column);

} // namespace RowCodec
