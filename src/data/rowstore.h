// The rows that a query has read. The pages used last stay in memory, the others go to a temporary file that has no
// name and ends with the store: a million rows take no more room than a few thousand.
#pragma once

#include "data/rowcodec.h"

#include <QCache>

#include <memory>

class QTemporaryFile;

class RowStore
{
public:
    RowStore();
    ~RowStore();

    using Values = std::vector<QVariant>;
    int size() const { return m_size; }
    void clear(size_t columns = 0);

    void append(const QByteArray &row); // as RowCodec writes it
    void insert(int row, const Values &values);
    void replace(int row, const Values &values);
    void remove(int row);

    const Values &at(int row) const;              // valid until the next call
    QVariant value(int row, size_t column) const; // one cell: for searching

private:
    struct Page
    {
        int first = 0; // row
        int rows = 0;
        QByteArray bytes;  // each row with its length before it; empty while on file
        qint64 place = -1; // on file; -1 when it isn't there as it is now
        qint64 size = 0;
    };
    size_t pageOf(int row) const;
    const char *find(int row) const;
    const QByteArray &load(size_t page) const;
    void change(int row, int removed, const QByteArray &added);
    void makeRoom(size_t keep) const;

    size_t m_columns = 0;
    int m_size = 0;
    mutable std::vector<Page> m_pages;
    mutable std::vector<size_t> m_loaded; // the last used at the end
    mutable qint64 m_bytes = 0;           // in memory
    mutable std::unique_ptr<QTemporaryFile> m_file;
    mutable QCache<int, Values> m_rows; // the cells a grid shows, ready to be drawn
    mutable struct
    {
        size_t page;
        int row;
        qsizetype at;
    } m_found{}; // where the last search in a page ended
};
