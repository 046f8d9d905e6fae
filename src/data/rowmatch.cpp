#include "data/rowmatch.h"

#include <algorithm>

RowMatch::RowMatch(const DataSet &rows, const QVariantMap &values, int matching) : m_rows(rows), m_matching(matching)
{
    for (auto value = values.begin(); value != values.end(); ++value) {
        const int index = rows.columnIndex(value.key());
        if (index < 0) throw std::out_of_range("no column " + value.key().toStdString());
        try {
            Column column = rows.columns()[size_t(index)];
            column.letters = Column::Case::Mixed;
            if (matching & DataSet::StartsWith) column.type = Column::Type::Text;
            m_wanted.push_back({index, column.convert(value.value())});
        } catch (const DatabaseError &) {
            m_possible = false; // a text among numbers
        }
    }
}

bool RowMatch::operator()(int row) const
{
    const Qt::CaseSensitivity letters = m_matching & DataSet::IgnoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive;
    return std::all_of(m_wanted.begin(), m_wanted.end(), [&](const auto &wanted) {
        const QVariant value = m_rows.valueAt(row, wanted.first);
        if (value.isNull() || wanted.second.isNull()) return value.isNull() && wanted.second.isNull();
        if (m_matching & DataSet::StartsWith) return value.toString().startsWith(wanted.second.toString(), letters);
        if (wanted.second.typeId() != QMetaType::QString) return value == wanted.second;
        return value.toString().compare(wanted.second.toString(), letters) == 0;
    });
}
