// A dataset that lives in memory: what a window prepares, sums up or hands to another.
#pragma once

#include "data/dataset.h"

class MemoryTable : public DataSet
{
    Q_OBJECT

public:
    explicit MemoryTable(QObject *parent = nullptr) : DataSet(parent) {}
    MemoryTable(std::initializer_list<Column> columns, QObject *parent = nullptr);

    // Empties the table and opens it. Text longer than its column's size is cut.
    void define(std::vector<Column> columns);
    void copyStructure(const DataSet &from);
    // All of them, by column name, after those already here; its cursor stays where it was.
    void copyRows(DataSet &from);
    // And keep sorted, whatever is written: "UF, CIDADE". Letter case and accents do not count; empty: as entered.
    void sortBy(const QString &columns, bool descending = false);
    void append(const QVariantMap &values); // and stands on it; no hooks
    void clear();

    // The rows with their columns. Reading into a table that has columns keeps these and fills in what has their names.
    QByteArray toXml() const;
    void fromXml(const QByteArray &xml); // replaces the rows; throws std::runtime_error

    void open() override;
    void close() override; // keeps the rows
    int fetchedRows() const override { return int(m_rows.size()); }
    bool hasMoreRows() const override { return false; }
    void fetchMore(int) override {}

protected:
    const Values &rowValues(int row) const override { return m_rows[size_t(row)]; }
    void replaceRow(int row, Values values) override;
    void insertRow(int row, Values values) override;
    void removeRow(int row) override;
    int placeOf(int row) override;

private:
    Values cut(Values values) const;
    bool isBefore(const Values &a, const Values &b) const;
    void sort();

    std::vector<Values> m_rows;
    std::vector<int> m_sortColumns;
    bool m_descending = false;
};
