// Whether a row has the values that locate() looks for.
#pragma once

#include "data/dataset.h"

#include <algorithm>

class RowMatch
{
public:
    RowMatch(const DataSet &rows, const QVariantMap &values, int matching);
    bool isPossible() const { return m_possible; } // no text among numbers, nor one that is too long

    using Wanted = std::pair<size_t, QVariant>; // by column
    const std::vector<Wanted> &wanted() const { return m_wanted; }

    // `value` gives the row's value in a column.
    template <typename Value> bool operator()(Value value) const
    {
        return std::all_of(m_wanted.begin(), m_wanted.end(),
                           [&](const Wanted &wanted) { return fits(value(wanted.first), wanted.second); });
    }

private:
    bool fits(const QVariant &value, const QVariant &wanted) const;

    int m_matching;
    bool m_possible = true;
    std::vector<Wanted> m_wanted;
};
