#include "base/zip.h"

#include "base/clock.h"

#include <QBuffer>
#include <QFileInfo>
#include <QScopeGuard>
#include <QtEndian>

#include <zlib.h>

#include <limits>
#include <stdexcept>

namespace {

constexpr quint16 deflated = 8, utf8Names = 1 << 11, version = 20;

[[noreturn]] void fail(const QString &what) { throw std::runtime_error(what.toStdString()); }
[[noreturn]] void fail(const QString &name, const QIODevice &device)
{
    fail(QStringLiteral("%1: %2").arg(name, device.errorString()));
}

// Little-endian numbers one after the other.
template <class... Numbers> QByteArray packed(Numbers... numbers)
{
    QByteArray bytes;
    const auto append = [&bytes](auto number) {
        number = qToLittleEndian(number);
        bytes.append(reinterpret_cast<const char *>(&number), sizeof number);
    };
    (append(numbers), ...);
    return bytes;
}

quint32 dosMoment(const QDateTime &moment)
{
    const QDate day = moment.date();
    const QTime time = moment.time();
    return quint32(quint32(day.year() - 1980) << 25 | day.month() << 21 | day.day() << 16 | time.hour() << 11
                   | time.minute() << 5 | time.second() / 2);
}

quint32 checked(qint64 size)
{
    if (size > std::numeric_limits<quint32>::max()) fail(QStringLiteral("O arquivo é grande demais para um ZIP"));
    return quint32(size);
}

} // namespace

Zip::Zip(const QString &path) : m_file(path), m_moment(dosMoment(Clock::now()))
{
    if (!m_file.open(QIODevice::WriteOnly)) fail(path, m_file);
}

void Zip::write(const QByteArray &bytes)
{
    if (m_file.write(bytes) != bytes.size()) fail(m_file.fileName(), m_file);
}

void Zip::add(const QString &name, QIODevice &content)
{
    Entry entry{name.toUtf8(), 0, 0, 0, checked(m_file.pos())};
    const auto header = [&] {
        return packed(quint32(0x04034b50), version, utf8Names, deflated, m_moment, entry.crc, entry.packed, entry.size,
                      quint16(entry.name.size()), quint16(0))
               + entry.name;
    };
    write(header()); // again below, when the sizes are known
    const qint64 start = m_file.pos();

    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        fail(QStringLiteral("Falha na compactação"));
    const auto guard = qScopeGuard([&] { deflateEnd(&stream); });
    QByteArray in(1 << 16, Qt::Uninitialized), out(1 << 16, Qt::Uninitialized);
    for (qint64 size = 0, read = 1; read > 0;) {
        read = content.read(in.data(), in.size());
        if (read < 0) fail(name, content);
        entry.size = checked(size += read);
        entry.crc = quint32(crc32(entry.crc, reinterpret_cast<const Bytef *>(in.constData()), uInt(read)));
        stream.next_in = reinterpret_cast<Bytef *>(in.data());
        stream.avail_in = uInt(read);
        do {
            stream.next_out = reinterpret_cast<Bytef *>(out.data());
            stream.avail_out = uInt(out.size());
            deflate(&stream, read > 0 ? Z_NO_FLUSH : Z_FINISH);
            write(out.left(out.size() - stream.avail_out));
        } while (stream.avail_out == 0);
    }
    entry.packed = checked(m_file.pos() - start);

    const qint64 end = m_file.pos();
    m_file.seek(entry.offset);
    write(header());
    m_file.seek(end);
    m_entries.push_back(std::move(entry));
}

void Zip::add(const QString &name, const QByteArray &content)
{
    QBuffer buffer;
    buffer.setData(content);
    buffer.open(QIODevice::ReadOnly);
    add(name, buffer);
}

void Zip::addFile(const QString &path, const QString &name)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) fail(path, file);
    add(name.isEmpty() ? QFileInfo(path).fileName() : name, file);
}

void Zip::finish()
{
    const quint32 start = checked(m_file.pos());
    for (const Entry &entry : m_entries)
        write(packed(quint32(0x02014b50), version, version, utf8Names, deflated, m_moment, entry.crc, entry.packed,
                     entry.size, quint16(entry.name.size()), quint16(0), quint16(0), quint16(0), quint16(0), quint32(0),
                     entry.offset)
                  + entry.name);
    const quint32 size = checked(m_file.pos()) - start;
    const quint64 all = m_entries.size();
    const auto count = quint16(std::min<quint64>(all, 0xffff));
    if (count == 0xffff) { // more than the last record can count: the ZIP64 record says how many, and its locator where
        constexpr quint16 zip64 = 45;
        write(packed(quint32(0x06064b50), quint64(44), zip64, zip64, quint32(0), quint32(0), all, all, quint64(size),
                     quint64(start)));
        write(packed(quint32(0x07064b50), quint32(0), quint64(start) + size, quint32(1)));
    }
    write(packed(quint32(0x06054b50), quint16(0), quint16(0), count, count, size, start, quint16(0)));
    if (!m_file.commit()) fail(m_file.fileName(), m_file);
}
