#include "data/rowmatch.h"

#include "data/format.h"

RowMatch::RowMatch(const DataSet &rows, const QVariantMap &values, int matching) : m_matching(matching)
{
    for (auto value = values.begin(); value != values.end(); ++value) {
        const int index = rows.columnIndex(value.key());
        if (index < 0) throw std::out_of_range("no column " + value.key().toStdString());
        try {
            Column column = rows.columns()[size_t(index)];
            column.letters = Column::Case::Mixed;
            const int room =
                column.type == Column::Type::Text && column.size > 0 ? column.size : std::numeric_limits<int>::max();
            if (matching & DataSet::StartsWith) column.type = Column::Type::Text;
            m_wanted.emplace_back(size_t(index), column.convert(value.value()));
            m_possible = m_possible && m_wanted.back().second.toString().size() <= room;
        } catch (const DatabaseError &) {
            m_possible = false; // a text among numbers
        }
    }
}

bool RowMatch::fits(const QVariant &value, const QVariant &wanted) const
{
    const auto read = [this](const QVariant &text) { // nor do accents count, as in a search
        return m_matching & DataSet::IgnoreCase ? Format::folded(text.toString()) : text.toString();
    };
    if (value.isNull() || wanted.isNull()) return value.isNull() && wanted.isNull();
    if (m_matching & DataSet::StartsWith) return read(value).startsWith(read(wanted));
    if (wanted.typeId() != QMetaType::QString) return value == wanted;
    return read(value) == read(wanted);
}
