#include "report/record.h"

#include "base/money.h"

#include <QDateTime>

#include <algorithm>
#include <cstring>

namespace {

enum Tag : char { Null, Latin, Wide, Integer, Amount, Double, Date, Time, DateTime, Late, False, True };

quint64 zigzag(qint64 value) { return (quint64(value) << 1) ^ quint64(value >> 63); }
qint64 unzigzag(quint64 value) { return qint64(value >> 1) ^ -qint64(value & 1); }

} // namespace

void RecordWriter::number(quint64 value)
{
    char bytes[10];
    int size = 0;
    do {
        bytes[size] = char(value & 0x7f);
        value >>= 7;
        if (value) bytes[size] = char(bytes[size] | 0x80);
        ++size;
    } while (value);
    this->bytes(bytes, size);
}

void RecordWriter::tagged(char tag, qint64 value)
{
    m_bytes += tag;
    number(zigzag(value));
}

void RecordWriter::text(const QString &text)
{
    if (std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() < 256; })) {
        m_bytes += char(Latin);
        number(quint64(text.size()));
        const qsizetype at = m_bytes.size();
        m_bytes.resize(at + text.size());
        std::transform(text.begin(), text.end(), m_bytes.data() + at, [](QChar c) { return char(c.unicode()); });
    } else {
        m_bytes += char(Wide);
        number(quint64(text.size()));
        bytes(reinterpret_cast<const char *>(text.utf16()), text.size() * 2);
    }
}

void RecordWriter::value(const QVariant &value)
{
    if (value.isNull()) {
        m_bytes += char(Null);
        return;
    }
    switch (value.typeId()) {
    case QMetaType::QString: text(*static_cast<const QString *>(value.constData())); return;
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::ULongLong:
    case QMetaType::LongLong: tagged(Integer, value.toLongLong()); return;
    case QMetaType::Bool: m_bytes += char(value.toBool() ? True : False); return;
    case QMetaType::QDate: tagged(Date, value.toDate().toJulianDay()); return;
    case QMetaType::QTime: tagged(Time, value.toTime().msecsSinceStartOfDay()); return;
    case QMetaType::QDateTime:
        tagged(DateTime, value.toDateTime().date().toJulianDay());
        number(quint64(value.toDateTime().time().msecsSinceStartOfDay()));
        return;
    case QMetaType::Float:
    case QMetaType::Double: {
        const double number = value.toDouble();
        m_bytes += char(Double);
        bytes(reinterpret_cast<const char *>(&number), sizeof number);
        return;
    }
    default: break;
    }
    if (value.typeId() == qMetaTypeId<Money>()) tagged(Amount, static_cast<const Money *>(value.constData())->parts());
    else text(value.toString());
}

void RecordWriter::late(quint32 slot)
{
    m_bytes += char(Late);
    number(slot);
}

void RecordWriter::change(const ItemChange &change)
{
    m_bytes += char(change.flags);
    if (change.flags & ItemChange::Color) number(change.color);
    if (change.flags & ItemChange::Fill) number(change.fill);
    if (change.flags & ItemChange::Text) text(change.text);
    if (change.flags & ItemChange::Picture) number(change.picture);
}

quint64 RecordReader::number()
{
    quint64 value = 0;
    for (int shift = 0; m_at < m_end; shift += 7) {
        const char byte = *m_at++;
        value |= quint64(byte & 0x7f) << shift;
        if (!(byte & 0x80)) break;
    }
    return value;
}

QString RecordReader::text(bool wide)
{
    const qsizetype size = qsizetype(number());
    QString text(size, Qt::Uninitialized);
    if (wide) std::memcpy(text.data(), m_at, size_t(size) * 2);
    else std::transform(m_at, m_at + size, text.data(), [](char c) { return QChar(uchar(c)); });
    m_at += wide ? size * 2 : size;
    return text;
}

QVariant RecordReader::value()
{
    switch (*m_at++) {
    case Latin: return text(false);
    case Wide: return text(true);
    case Integer: return qlonglong(unzigzag(number()));
    case Amount: return QVariant::fromValue(Money::fromParts(unzigzag(number())));
    case Date: return QDate::fromJulianDay(unzigzag(number()));
    case Time: return QTime::fromMSecsSinceStartOfDay(int(unzigzag(number())));
    case DateTime: {
        const QDate day = QDate::fromJulianDay(unzigzag(number()));
        return QDateTime(day, QTime::fromMSecsSinceStartOfDay(int(number())));
    }
    case Double: {
        double value;
        std::memcpy(&value, m_at, sizeof value);
        m_at += sizeof value;
        return value;
    }
    case Late: return m_late[size_t(number())];
    case False: return false;
    case True: return true;
    default: return {};
    }
}

ItemChange RecordReader::change()
{
    ItemChange change;
    change.flags = quint8(*m_at++);
    if (change.flags & ItemChange::Color) change.color = QRgb(number());
    if (change.flags & ItemChange::Fill) change.fill = QRgb(number());
    if (change.flags & ItemChange::Text) change.text = value().toString();
    if (change.flags & ItemChange::Picture) change.picture = quint32(number());
    return change;
}
