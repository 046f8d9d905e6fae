// A table to print, made as it is filled: a column is declared where its value is written.
//
//     FilledTable drivers;
//     drivers.fill([&] {
//         drivers.rows(trip.drivers, [&](const Driver &driver) {
//             drivers.text("NAME", 60, driver.name);
//             drivers.text("CPF", 14, driver.cpf);
//         });
//     });
//
// Every row writes all its fields. A condition stands beside the rows, not around them: the columns are there also when
// they have nothing to say.
#pragma once

#include "data/memorytable.h"

#include <algorithm>
#include <optional>

class FilledTable : public MemoryTable
{
public:
    // Replaces the rows; the first time it makes the columns too. The table stands on its first row afterwards.
    template <class Fill> void fill(Fill &&how)
    {
        if (columns().empty()) {
            m_declaring = true;
            how();
            m_declaring = false;
            define(std::move(m_declared));
        }
        clear();
        how();
        first();
    }

    template <class Fields> void row(bool there, Fields &&fields)
    {
        if (!there && !m_declaring) return;
        m_values.clear();
        fields();
        if (!m_declaring) append(m_values);
    }
    template <class Fields> void row(Fields &&fields) { row(true, fields); }

    template <class Items, class Fields> void rows(const Items &items, bool there, Fields &&fields)
    {
        if (m_declaring) return row([&] { fields(typename Items::value_type()); });
        for (const auto &item : items) row(there, [&] { fields(item); });
    }
    template <class Items, class Fields> void rows(const Items &items, Fields &&fields) { rows(items, true, fields); }

    // ---- The fields of a row. Without a value they stay empty. ----
    void text(const char *name, int size, const QString &value = {}) { field(name, Column::Type::Text, value, size); }
    void number(const char *name, std::optional<int> value = {})
    {
        field(name, Column::Type::Integer, value ? QVariant(*value) : QVariant());
    }
    void amount(const char *name, std::optional<Money> value = {})
    {
        field(name, Column::Type::Money, value ? QVariant::fromValue(*value) : QVariant());
    }
    void moment(const char *name, const QDateTime &value = {}) { field(name, Column::Type::DateTime, value); }
    void bytes(const char *name, const QByteArray &value = {}) { field(name, Column::Type::Binary, value); }

private:
    void field(const char *name, Column::Type type, const QVariant &value, int size = 0)
    {
        const QString column = QLatin1String(name);
        if (!m_declaring) m_values.insert(column, value);
        else if (std::none_of(m_declared.begin(), m_declared.end(), [&](const Column &c) { return c.name == column; }))
            m_declared.push_back({column, type, size});
    }

    bool m_declaring = false;
    std::vector<Column> m_declared;
    QVariantMap m_values;
};
