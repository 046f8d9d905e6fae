#include "data/memorytable.h"

#include "data/format.h"

#include <QXmlStreamReader>

#include <algorithm>

namespace {

// Nulls first, as the server sorts them.
std::partial_ordering compare(const QVariant &a, const QVariant &b)
{
    if (a.isNull() || b.isNull()) return b.isNull() <=> a.isNull();
    if (a.typeId() == QMetaType::QString) // rows of one group are compared often, and folding is slow
        return a == b ? std::strong_ordering::equal
                      : Format::folded(a.toString()).compare(Format::folded(b.toString())) <=> 0;
    if (a.typeId() == qMetaTypeId<Money>()) return a.value<Money>() <=> b.value<Money>();
    const QPartialOrdering order = QVariant::compare(a, b);
    return order == QPartialOrdering::Less      ? std::partial_ordering::less
           : order == QPartialOrdering::Greater ? std::partial_ordering::greater
                                                : std::partial_ordering::equivalent;
}

constexpr const char *notSaved = "O arquivo está danificado, ou não é uma lista guardada por este programa.";
const char *const typeNames[] = {"text", "memo", "integer", "money", "number", "date", "time", "datetime", "binary"};

QString toFile(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::QDate: return value.toDate().toString(Qt::ISODate);
    case QMetaType::QTime: return value.toTime().toString(Qt::ISODateWithMs);
    case QMetaType::QDateTime: return value.toDateTime().toString(Qt::ISODateWithMs);
    case QMetaType::QByteArray: return QString::fromLatin1(value.toByteArray().toBase64());
    case QMetaType::Double: return QString::number(value.toDouble(), 'g', 17);
    default: return value.typeId() == qMetaTypeId<Money>() ? value.value<Money>().toPlain(4, u'.') : value.toString();
    }
}

// XML has no place for control characters.
bool isPlain(const QString &text)
{
    return std::all_of(text.begin(), text.end(),
                       [](QChar c) { return c >= u' ' || c == u'\n' || c == u'\r' || c == u'\t'; });
}

} // namespace

MemoryTable::MemoryTable(std::initializer_list<Column> columns, QObject *parent) : DataSet(parent) { define(columns); }

void MemoryTable::define(std::vector<Column> columns)
{
    close();
    m_rows.clear();
    m_sortColumns.clear();
    m_columns.clear();
    setColumns(std::move(columns));
    open();
}

void MemoryTable::copyStructure(const DataSet &from)
{
    std::vector<Column> columns = from.columns();
    for (Column &column : columns) column.readOnly = false;
    define(std::move(columns));
}

void MemoryTable::copyRows(DataSet &from)
{
    leaveEdit();
    std::vector<std::pair<size_t, int>> shared;
    for (size_t i = 0; i < storedColumns(); ++i)
        if (const int there = from.columnIndex(m_columns[i].name); there >= 0) shared.emplace_back(i, there);

    const int count = from.countRows();
    m_rows.reserve(m_rows.size() + size_t(count));
    for (int row = 0; row < count; ++row) {
        Values values(storedColumns());
        for (const auto &[here, there] : shared) values[here] = m_columns[here].convert(from.valueAt(row, there));
        m_rows.push_back(cut(std::move(values)));
    }
    sort();
    if (isActive()) opened();
}

void MemoryTable::sortBy(const QString &columns, bool descending)
{
    leaveEdit();
    m_sortColumns.clear();
    for (const QString &name : columns.split(u',', Qt::SkipEmptyParts)) {
        m_sortColumns.push_back(columnIndex(name.trimmed()));
        if (m_sortColumns.back() < 0) throw std::out_of_range("no column " + name.toStdString());
    }
    m_descending = descending;
    sort();
    if (isActive()) opened();
}

void MemoryTable::append(const QVariantMap &values)
{
    leaveEdit();
    Values row(storedColumns());
    for (size_t i = 0; i < row.size(); ++i) row[i] = m_columns[i].convert(m_columns[i].defaultValue);
    for (auto value = values.begin(); value != values.end(); ++value) {
        const int index = columnIndex(value.key());
        if (index < 0 || size_t(index) >= row.size()) throw std::out_of_range("no column " + value.key().toStdString());
        row[size_t(index)] = m_columns[size_t(index)].convert(value.value());
    }
    m_rows.push_back(cut(std::move(row)));
    const int place = placeOf(fetchedRows() - 1);
    if (!isActive()) return;
    m_row = place;
    emit rowInserted(place);
    emit rowChanged();
}

void MemoryTable::clear()
{
    cancel();
    m_rows.clear();
    if (isActive()) opened();
}

void MemoryTable::open()
{
    if (!isActive()) opened();
}

void MemoryTable::close()
{
    cancel();
    closed();
}

// ---- Rows --------------------------------------------------------------------------------------------------------

DataSet::Values MemoryTable::cut(Values values) const
{
    for (size_t i = 0; i < values.size(); ++i) {
        const Column &column = m_columns[i];
        if (column.type == Column::Type::Text && column.size > 0 && values[i].toString().size() > column.size)
            values[i] = values[i].toString().left(column.size);
    }
    return values;
}

void MemoryTable::replaceRow(int row, Values values) { m_rows[size_t(row)] = cut(std::move(values)); }
void MemoryTable::insertRow(int row, Values values) { m_rows.insert(m_rows.begin() + row, std::move(values)); }
void MemoryTable::removeRow(int row) { m_rows.erase(m_rows.begin() + row); }

bool MemoryTable::isBefore(const Values &a, const Values &b) const
{
    for (int column : m_sortColumns) {
        const auto order = compare(a[size_t(column)], b[size_t(column)]);
        if (order != 0) return m_descending ? order > 0 : order < 0;
    }
    return false;
}

void MemoryTable::sort()
{
    if (m_sortColumns.empty()) return;
    std::stable_sort(m_rows.begin(), m_rows.end(), [this](const Values &a, const Values &b) { return isBefore(a, b); });
}

// Takes the row out and puts it behind those that sort alike.
int MemoryTable::placeOf(int row)
{
    if (m_sortColumns.empty()) return row;
    Values values = std::move(m_rows[size_t(row)]);
    m_rows.erase(m_rows.begin() + row);
    const auto before = [this](const Values &a, const Values &b) { return isBefore(a, b); };
    auto place = std::upper_bound(m_rows.begin(), m_rows.end(), values, before);
    const auto stays = m_rows.begin() + row; // among equals a row keeps its place
    if (stays <= place && std::lower_bound(m_rows.begin(), m_rows.end(), values, before) <= stays) place = stays;
    return int(m_rows.insert(place, std::move(values)) - m_rows.begin());
}

// ---- XML ---------------------------------------------------------------------------------------------------------

QByteArray MemoryTable::toXml() const
{
    QByteArray bytes;
    QXmlStreamWriter xml(&bytes);
    xml.setAutoFormatting(true);
    xml.writeStartDocument();
    xml.writeStartElement(QStringLiteral("table"));
    for (size_t i = 0; i < storedColumns(); ++i) {
        const Column &column = m_columns[i];
        xml.writeEmptyElement(QStringLiteral("column"));
        xml.writeAttribute(QStringLiteral("name"), column.name);
        xml.writeAttribute(QStringLiteral("type"), QLatin1String(typeNames[int(column.type)]));
        if (column.size > 0) xml.writeAttribute(QStringLiteral("size"), QString::number(column.size));
        if (column.scale > 0) xml.writeAttribute(QStringLiteral("scale"), QString::number(column.scale));
    }
    for (const Values &row : m_rows) {
        xml.writeStartElement(QStringLiteral("row"));
        for (size_t i = 0; i < row.size(); ++i) {
            if (row[i].isNull()) continue;
            const QString text = toFile(row[i]);
            xml.writeEmptyElement(QStringLiteral("value"));
            xml.writeAttribute(QStringLiteral("column"), m_columns[i].name);
            // In an attribute line ends survive.
            if (isPlain(text)) xml.writeAttribute(QStringLiteral("text"), text);
            else xml.writeAttribute(QStringLiteral("base64"), QString::fromLatin1(text.toUtf8().toBase64()));
        }
        xml.writeEndElement();
    }
    xml.writeEndDocument();
    return bytes;
}

void MemoryTable::fromXml(const QByteArray &bytes)
{
    std::vector<Column> columns;
    std::vector<QVariantMap> rows;
    QXmlStreamReader xml(bytes);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        const QXmlStreamAttributes attributes = xml.attributes();
        const auto attribute = [&](const char *name) { return attributes.value(QLatin1String(name)).toString(); };
        if (xml.name() == u"column") {
            const auto type = std::find(std::begin(typeNames), std::end(typeNames), attribute("type").toStdString());
            if (type == std::end(typeNames)) throw std::runtime_error(notSaved);
            columns.push_back({.name = attribute("name"),
                               .type = Column::Type(type - std::begin(typeNames)),
                               .size = attribute("size").toInt(),
                               .scale = attribute("scale").toInt()});
        } else if (xml.name() == u"row") {
            rows.emplace_back();
        } else if (xml.name() == u"value" && !rows.empty()) {
            rows.back()[attribute("column")] =
                attributes.hasAttribute(QStringLiteral("base64"))
                    ? QString::fromUtf8(QByteArray::fromBase64(attribute("base64").toLatin1()))
                    : attribute("text");
        }
    }
    if (xml.hasError() || columns.empty()) throw std::runtime_error(notSaved);

    if (storedColumns() == 0) define(columns);
    std::vector<Values> read;
    for (const QVariantMap &row : rows) {
        Values values(storedColumns());
        for (size_t i = 0; i < values.size(); ++i) {
            QVariant value = row.value(m_columns[i].name);
            if (m_columns[i].type == Column::Type::Binary) value = QByteArray::fromBase64(value.toString().toLatin1());
            values[i] = m_columns[i].convert(value);
        }
        read.push_back(cut(std::move(values)));
    }
    cancel();
    m_rows = std::move(read);
    sort();
    if (isActive()) opened();
}

#include "moc_memorytable.cpp"
