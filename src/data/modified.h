#pragma once

#include "data/dataset.h"

#include <algorithm>

// One of these columns was changed in this edit.
inline bool isAnyModified(const DataSet &row, std::initializer_list<const char *> columns)
{
    return std::ranges::any_of(columns, [&row](const char *column) { return row.isModified(column); });
}
