// One prepared SQL statement with its :parameters and, while its rows are read, its cursor. The connection keeps what
// was prepared, so that the next one with the same text starts at once.
#pragma once

#include "data/connection.h"
#include "data/dataset.h"

#include <memory>

struct BlobId;

class Statement
{
public:
    Statement(Connection &connection, const QString &sql);
    ~Statement();
    Statement(Statement &&other) noexcept;

    bool isSelect() const; // returns rows, and changes none
    const std::vector<Column> &columns() const;
    struct Origin
    {
        QString table, column; // as the database has them; empty for what is computed
    };
    const std::vector<Origin> &origins() const;

    void bind(size_t place, const QVariant &value); // of the places in the text, in order
    void bind(const QVariantMap &values); // by name, whatever the letter case; throws std::logic_error for one missing

    // Runs a statement that writes, in the transaction that was started, else in one of its own that is committed at
    // once. row() has what RETURNING or a procedure gives back.
    void execute();
    qint64 executeCounting(); // the number of rows changed, which is another question to the server

    // From here on fetch() reads the rows of a SELECT. `level` picks a transaction that was set aside, 0 the outermost.
    static constexpr size_t innermost = size_t(-1);
    void open(size_t level = innermost);
    bool fetch(); // false at the end
    // The same for who wants one row only, which brings its memos along. False when there is none.
    bool openOnFirst(size_t level = innermost);
    void close();
    bool isOpen() const; // the end of its transaction or connection takes the cursor away

    std::vector<QVariant> row() const;
    void encodeRow(QByteArray &bytes) const; // for RowStore: quick, and blobs stay on the server
    static QVariant readBlob(Connection &connection, const BlobId &blob, size_t level);

private:
    qint64 run(bool counting);

    struct Private;
    std::unique_ptr<Private> d;
};
