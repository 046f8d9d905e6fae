// The inside of a query: query.cpp describes it, queryrows.cpp reads it, queryagain.cpp when it is shown and may have
// changed, queryfind.cpp finds single rows, querywrite.cpp sends changes back.
#pragma once

#include "data/connection_p.h"
#include "data/querytext.h"
#include "data/rowstore.h"

#include <QPointer>
#include <QSet>

class RowMatch;

struct Query::Private
{
    Query &query;
    Connection *connection;

    // ---- What was said ----
    QString sql{};
    QueryText text{};
    struct
    {
        QString expression, text;
        Search mode = Search::StartsWith;
    } search{};
    std::vector<Ordering> orderings{};
    int item = 0;
    QStringList keys{};
    QHash<QString, QString> generators{}; // by key column
    bool editable = false;
    QStringList listed{}; // the columns to be written, when they were given

    // ---- What the server said of it ----
    QString described{}; // the SELECT that the columns belong to
    std::vector<Statement::Origin> origins{};
    std::vector<int> identity{};          // the columns that tell the rows apart
    QStringList identityExpressions{};    // as a condition names them
    bool isPlain = false;                 // it shows columns of its table and nothing else
    bool byPlace = false;                 // there is no key: the last column, which nobody sees, is RDB$DB_KEY
    std::vector<size_t> markedReadOnly{}; // columns of joined tables
    QStringList written{};                // when none were given

    // ---- What is open ----
    QueryText shown{}; // the text that it was read with
    RowStore rows{};
    std::unique_ptr<Statement> cursor{};
    std::vector<BoundSql> turns{}; // the statements that give the rows, one after the other
    size_t turn = 0;               // that of the cursor
    bool more = false;
    bool inHeld = false; // the cursor ends with the transaction that was started
    size_t level = 0;    // it reads in the transaction that was held when so many were set aside
    Values aheadRow{};   // the current one, when it stands farther down than the list was read
    int aheadOf = 0;     // so many rows are known not to be it
    bool settling = false;
    int currentAgain = -1; // the row that was read again since the list became stale
    struct // as the row came back with its last write, or since; `events`: those of the connection by then
    {
        Values row{};
        int events = 0;
        bool stands = false; // its commit was what came next
    } lastWrite{};
    int refreshPlanned = -1;         // by the loop, as in Connection::Private::toRefresh; -1: it is not
    QSet<QByteArray> added{};        // rows put in here that the cursor may still bring
    QHash<QByteArray, int> passed{}; // rows that a former cursor has brought, and how often
    struct Change                    // of a row farther down, which the cursor may still bring as it was
    {
        Values row;
        QSet<QByteArray> identities; // all that it has had
    };
    QHash<QByteArray, std::shared_ptr<Change>> changes{};
    QCache<QByteArray, QVariant> blobs{50};
    Values whole{}; // the last row asked for, with its blobs

    // ---- The early post ----
    struct Sent
    {
        Values row{};        // as the server has it; empty: not at all
        int transaction = 0; // the held one in which it came there
    } sent{};
    int insertion = 0; // counts the new rows
    struct
    {
        int transaction = 0;
        QSet<QByteArray> rows;
    } ours{}; // locked or written in this held transaction: nobody else can change them before its end

    Transaction::Private &work() const { return Connection::Private::of(*connection).work(); }
    void joinInnermost() { level = work().aside.size(); }
    size_t width() const { return origins.size(); }
    SqlTable mainTable() const
    {
        const std::vector<SqlTable> tables = text.tables();
        return tables.empty() ? SqlTable{} : tables.front();
    }

    // queryrows.cpp
    void describe();
    void learnTables(const std::vector<Column> &columns) const;
    void findIdentity();
    const Ordering *ordering() const; // the chosen one
    QueryText ordered() const;        // by it
    std::vector<Sql> searched(const QueryText &text) const;
    QString searchedFrom() const;
    QString conditionName(const QueryText &sql, const QString &column) const;
    Statement bound(const BoundSql &sql) const;
    Statement run(const BoundSql &sql) const;
    std::optional<Values> runForOne(const BoundSql &sql) const; // with its memos
    void read();
    void readAgain();
    void openTurn(size_t turn);
    bool needsBlobs() const;
    bool nextRow(QByteArray &row, bool withBlobs);
    void fetch(int count);
    void take(const QByteArray &row);
    void resume();
    void complete();
    bool showAgain(std::optional<Values> now);                                          // the current row
    const Values &row(int row) const { return row == ahead ? aheadRow : rows.at(row); } // without its blobs
    void noteChange(const Values &before, const Values &now);
    QVariant readBlob(const Values &row, size_t column) const;

    // queryagain.cpp
    void becomeStale();
    static void refreshAll(const QList<QPointer<Query>> &queries);

    // queryfind.cpp
    class Neighbours;
    int placeOf(const Values &row) const; // among the rows read; -1: not there
    QVariant cell(int row, size_t column) const;
    QByteArray identityOf(const Values &row) const;
    std::optional<Sql> isRow(const Values &row) const;
    std::optional<Values> readRow(const Values &row) const;
    int standAhead(Values row);
    int findRow(const Values &row, const QList<Values> &above);
    std::optional<Values> firstOf(const BoundSql &sql, const RowMatch &match) const;
    bool isKey(const RowMatch &match) const;
    bool locateAhead(const RowMatch &match);
    std::optional<BoundSql> matching(const RowMatch &match, bool startsWith) const;

    // querywrite.cpp
    std::vector<size_t> writable() const;
    QVariant checked(size_t column, const QVariant &value) const;
    bool writeRow(const QString &sql, const QVariantMap &values);
    void insertRow();
    void updateRow(const Values &before);
    void holdAsOurs(const Values &row);
    bool isOurs(const Values &row) const; // nobody else can have changed it since it was read
    void refuseUpdate(const Values &before, const std::vector<size_t> &changed);
    void deleteRow(const Values &row);
    Sql changedRow(const Values &before) const;
    void addUnchanged(Sql &sql, size_t column, const QVariant &before) const;
    void readBack();
    void noteWritten(Values row);
    void noteSent();
};
