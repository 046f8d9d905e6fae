// A dataset that lives in memory: what a window prepares, sums up or hands to another.
#pragma once

#include "data/dataset.h"

class MemoryTable : public DataSet
{
    Q_OBJECT

public:
    explicit MemoryTable(QObject *parent = nullptr) : DataSet(parent) {}
    MemoryTable(std::initializer_list<Column> columns, QObject *parent = nullptr);

    void define(std::vector<Column> columns); // empties the table
    void copyStructure(const DataSet &from);
    void copyRows(DataSet &from);             // all of them, after those already here; its cursor stays where it was
    void sortBy(const QString &column, bool descending = false); // and keep sorted; empty: as entered
    void append(const QVariantMap &values);
    void clear();

    QByteArray toXml() const;
    void fromXml(const QByteArray &xml); // throws std::runtime_error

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

private:
    std::vector<Values> m_rows;
    int m_sortColumn = -1;
    bool m_descending = false;
};
