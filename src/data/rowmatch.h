// Whether a row has the values that locate() looks for.
#pragma once

#include "data/dataset.h"

class RowMatch
{
public:
    RowMatch(const DataSet &rows, const QVariantMap &values, int matching);
    bool isPossible() const { return m_possible; } // no text among numbers
    bool operator()(int row) const;

private:
    const DataSet &m_rows;
    int m_matching;
    bool m_possible = true;
    std::vector<std::pair<int, QVariant>> m_wanted; // by column
};
