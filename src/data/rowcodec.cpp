#include "data/rowcodec.h"

#include "base/ansi.h"
#include "base/money.h"
#include "data/format.h"

#include <cstring>

namespace {

enum Tag : char { Null, Integer, Amount, Double, Text, Unicode, Bytes, Date, Time, DateTime, TextBlob, Blob };

template <typename... Parts> void append(QByteArray &row, Tag tag, const Parts &...parts)
{
    row.append(tag);
    (row.append(reinterpret_cast<const char *>(&parts), sizeof parts), ...);
}

template <typename T> T take(const char *&at)
{
    T value;
    std::memcpy(&value, at, sizeof value);
    at += sizeof value;
    return value;
}

QByteArrayView bytes(const char *&at)
{
    const auto size = take<quint32>(at);
    at += size;
    return {at - size, qsizetype(size)};
}

void skip(const char *&at)
{
    switch (Tag(*at++)) {
    case Null: break;
    case Integer:
    case Amount:
    case Double:
    case DateTime:
    case TextBlob:
    case Blob: at += 8; break;
    case Date:
    case Time: at += 4; break;
    case Text:
    case Unicode:
    case Bytes: bytes(at);
    }
}

QVariant next(const char *&at)
{
    switch (Tag(*at++)) {
    case Null: return {};
    case Integer: return qlonglong(take<qint64>(at));
    case Amount: return QVariant::fromValue(Money::fromParts(take<qint64>(at)));
    case Double: return take<double>(at);
    case Date: return QDate::fromJulianDay(take<qint32>(at));
    case Time: return QTime::fromMSecsSinceStartOfDay(take<qint32>(at));
    case DateTime: {
        const qint32 day = take<qint32>(at);
        return Format::moment(QDate::fromJulianDay(day), QTime::fromMSecsSinceStartOfDay(take<qint32>(at)));
    }
    case TextBlob: return QVariant::fromValue(BlobId{take<quint64>(at), true});
    case Blob: return QVariant::fromValue(BlobId{take<quint64>(at), false});
    case Text: return Ansi::decode(bytes(at));
    case Unicode: return QString::fromUtf8(bytes(at));
    case Bytes: return bytes(at).toByteArray();
    }
    return {};
}

} // namespace

void RowCodec::putNull(QByteArray &row) { append(row, Null); }
void RowCodec::putInteger(QByteArray &row, qint64 value) { append(row, Integer, value); }
void RowCodec::putMoney(QByteArray &row, qint64 parts) { append(row, Amount, parts); }
void RowCodec::putDouble(QByteArray &row, double value) { append(row, Double, value); }
void RowCodec::putText(QByteArray &row, const char *ansi, qsizetype size)
{
    append(row, Text, quint32(size)), row.append(ansi, size);
}
void RowCodec::putBytes(QByteArray &row, const char *bytes, qsizetype size)
{
    append(row, Bytes, quint32(size)), row.append(bytes, size);
}
void RowCodec::putDate(QByteArray &row, qint32 julianDay) { append(row, Date, julianDay); }
void RowCodec::putTime(QByteArray &row, qint32 milliseconds) { append(row, Time, milliseconds); }
void RowCodec::putDateTime(QByteArray &row, qint32 julianDay, qint32 milliseconds)
{
    append(row, DateTime, julianDay, milliseconds);
}
void RowCodec::putBlob(QByteArray &row, BlobId blob) { append(row, blob.isText ? TextBlob : Blob, blob.id); }

void RowCodec::put(QByteArray &row, const QVariant &value)
{
    if (value.isNull()) return putNull(row);
    switch (value.typeId()) {
    case QMetaType::Double: return putDouble(row, value.toDouble());
    case QMetaType::QDate: return putDate(row, qint32(value.toDate().toJulianDay()));
    case QMetaType::QTime: return putTime(row, value.toTime().msecsSinceStartOfDay());
    case QMetaType::QDateTime:
        return putDateTime(row, qint32(value.toDateTime().date().toJulianDay()),
                           value.toDateTime().time().msecsSinceStartOfDay());
    case QMetaType::QByteArray: return putBytes(row, value.toByteArray().constData(), value.toByteArray().size());
    case QMetaType::QString: {
        const QByteArray ansi = Ansi::encode(value.toString(), '\0');
        if (!ansi.contains('\0')) return putText(row, ansi.constData(), ansi.size());
        const QByteArray utf8 = value.toString().toUtf8(); // only in columns that are not stored
        append(row, Unicode, quint32(utf8.size()));
        row.append(utf8);
        return;
    }
    default: break;
    }
    if (value.typeId() == qMetaTypeId<Money>()) putMoney(row, value.value<Money>().parts());
    else if (value.typeId() == qMetaTypeId<BlobId>()) putBlob(row, value.value<BlobId>());
    else putInteger(row, value.toLongLong());
}

std::vector<QVariant> RowCodec::decode(const char *row, size_t columns)
{
    std::vector<QVariant> values(columns);
    for (QVariant &value : values) value = next(row);
    return values;
}

QVariant RowCodec::column(const char *row, size_t column)
{
    while (column-- > 0) skip(row);
    return next(row);
}
