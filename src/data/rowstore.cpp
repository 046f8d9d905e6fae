#include "data/rowstore.h"

#include "base/wholefile.h"

#include <QDir>
#include <QTemporaryFile>

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace {

constexpr qint64 pageBytes = 64 * 1024;
constexpr qint64 memory = 4 * 1024 * 1024; // for each query

void appendSized(QByteArray &bytes, const QByteArray &row)
{
    const auto size = quint32(row.size());
    bytes.append(reinterpret_cast<const char *>(&size), sizeof size);
    bytes.append(row);
}

const char *skipRows(const char *at, int rows)
{
    for (quint32 size; rows-- > 0; at += sizeof size + size) std::memcpy(&size, at, sizeof size);
    return at;
}

QByteArray encoded(const RowStore::Values &values)
{
    QByteArray row;
    for (const QVariant &value : values) RowCodec::put(row, value);
    return row;
}

} // namespace

RowStore::RowStore() : m_rows(400) {}
RowStore::~RowStore() = default;

void RowStore::clear(size_t columns)
{
    m_columns = columns;
    m_size = 0;
    m_pages.clear();
    m_loaded.clear();
    m_bytes = 0;
    m_file.reset();
    m_rows.clear();
    m_found = {};
}

// ---- Pages -------------------------------------------------------------------------------------------------------

size_t RowStore::pageOf(int row) const
{
    const auto after =
        std::upper_bound(m_pages.begin(), m_pages.end(), row, [](int r, const Page &page) { return r < page.first; });
    return size_t(after - m_pages.begin()) - 1;
}

void RowStore::makeRoom(size_t keep) const
{
    while (m_bytes > memory && m_loaded.size() > 1) {
        const auto oldest = m_loaded.front() == keep ? m_loaded.begin() + 1 : m_loaded.begin();
        Page &page = m_pages[*oldest];
        if (page.place < 0) {
            if (!m_file) m_file = std::make_unique<QTemporaryFile>();
            const bool isOpen = m_file->isOpen() || m_file->open();
            const qint64 place = m_file->size();
            if (!isOpen || !m_file->seek(place) || m_file->write(page.bytes) != page.size || !m_file->flush()) {
                const QString folder = QDir::tempPath();
                throw std::runtime_error(QStringLiteral("Pasta temporária %1: %2")
                                             .arg(folder, WholeFile::reasonAt(folder + QStringLiteral("/frelvano")))
                                             .toStdString());
            }
            page.place = place; // only now: until it is written whole, its rows are in memory alone
        }
        m_bytes -= page.size;
        page.bytes = {};
        m_loaded.erase(oldest);
    }
}

const QByteArray &RowStore::load(size_t index) const
{
    Page &page = m_pages[index];
    if (m_loaded.empty() || m_loaded.back() != index) {
        std::erase(m_loaded, index);
        m_loaded.push_back(index);
    }
    if (page.bytes.isEmpty() && page.size > 0) {
        if (!m_file->seek(page.place) || (page.bytes = m_file->read(page.size)).size() != page.size)
            throw std::runtime_error("temporary data lost: " + m_file->errorString().toStdString());
        m_bytes += page.size;
        makeRoom(index);
    }
    return page.bytes;
}

void RowStore::append(const QByteArray &row)
{
    if (m_pages.empty() || m_pages.back().size >= pageBytes) {
        m_pages.emplace_back().first = m_size;
        m_pages.back().bytes.reserve(pageBytes + row.size() + 64);
    }
    const size_t last = m_pages.size() - 1;
    load(last);
    Page &page = m_pages[last];
    appendSized(page.bytes, row);
    m_bytes += page.bytes.size() - page.size;
    page.size = page.bytes.size();
    page.place = -1;
    ++page.rows;
    ++m_size;
    if (m_bytes > memory) makeRoom(last);
}

// Takes rows out and puts others in their place.
void RowStore::change(int row, int removed, const QByteArray &added)
{
    const size_t index = pageOf(row);
    load(index);
    Page &page = m_pages[index];
    const qsizetype from = skipRows(page.bytes.constData(), row - page.first) - page.bytes.constData();
    const qsizetype to = skipRows(page.bytes.constData() + from, removed) - page.bytes.constData();
    page.bytes.replace(from, to - from, added);
    m_bytes += page.bytes.size() - page.size;
    page.size = page.bytes.size();
    page.place = -1;
    const int more = (added.isEmpty() ? 0 : 1) - removed;
    page.rows += more;
    m_size += more;
    m_found = {index, page.first, 0};
    for (size_t later = index + 1; later < m_pages.size(); ++later) m_pages[later].first += more;
    m_rows.clear();
}

// ---- Rows --------------------------------------------------------------------------------------------------------

void RowStore::insert(int row, const Values &values)
{
    if (row == m_size) return append(encoded(values));
    QByteArray bytes;
    appendSized(bytes, encoded(values));
    change(row, 0, bytes);
}

void RowStore::replace(int row, const Values &values)
{
    QByteArray bytes;
    appendSized(bytes, encoded(values));
    change(row, 1, bytes);
}

void RowStore::remove(int row) { change(row, 1, {}); }

const char *RowStore::find(int row) const
{
    const size_t index = pageOf(row);
    const char *bytes = load(index).constData();
    if (m_found.page != index || m_found.row > row) m_found = {index, m_pages[index].first, 0};
    const char *at = skipRows(bytes + m_found.at, row - m_found.row);
    m_found = {index, row, at - bytes};
    return at + sizeof(quint32);
}

const RowStore::Values &RowStore::at(int row) const
{
    if (const Values *known = m_rows.object(row)) return *known;
    auto *values = new Values(RowCodec::decode(find(row), m_columns));
    m_rows.insert(row, values);
    return *values;
}

QVariant RowStore::value(int row, size_t column) const { return RowCodec::column(find(row), column); }
