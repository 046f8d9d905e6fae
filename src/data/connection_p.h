// The inside of a connection, shared by the sources of this floor.
#pragma once

#include "data/catalog.h"
#include "data/connection.h"
#include "data/dataset.h"
#include "data/engine.h"
#include "data/statement.h"

#include <QElapsedTimer>
#include <QHash>
#include <QPointer>

#include <list>
#include <optional>

class Query;

// Text as the connection carries it: one byte a character, as it is stored. Throws DatabaseError for characters that
// the database cannot hold.
QByteArray toServer(const QString &text);

// The values that a statement takes or gives, as they lie in the library's buffer.
struct MessageLayout
{
    struct Field
    {
        unsigned type; // SQL_VARYING ..., without the null bit
        int subType, scale;
        unsigned length, characterSet, offset, nullOffset;
    };
    Engine::Handle<Firebird::IMessageMetadata> metadata{};
    std::vector<Field> fields;
    std::vector<Column> columns;
    std::vector<Statement::Origin> origins;
    unsigned length = 0;

    void read(Firebird::IMessageMetadata *source);
    bool hasMemos() const;
    MessageLayout withShortMemos() const;
};

// What the database says of one of its tables.
struct TableDescription
{
    QStringList key;
    QStringList columns, computed;
    QStringList flags;    // those of the columns that hold 'T' or 'F'
    QVariantMap defaults; // those that are plain values
    QString description;
    QHash<QString, QString> columnDescriptions;
};

struct PreparedStatement
{
    QString sql;
    QStringList parameters;
    Engine::Handle<Firebird::IStatement> handle{};
    unsigned kind = 0; // isc_info_sql_stmt_...
    MessageLayout input{}, output{};
    // The same with its memos among the other values: each blob is two trips to the server. Empty when it has none.
    MessageLayout shortInput{}, shortOutput{};
    bool insertsOne = false;
    bool findsNothing = false;               // "first 0", for who only inserts
    std::vector<qsizetype> equalledPlaces{}; // it finds nothing with a null in one of these, either
    bool inUse = false;
    Engine::Handle<Firebird::IResultSet> cursor{};
    int cursorIn = 0; // the number of its transaction
};

// A transaction between start() and its end.
struct HeldTransaction
{
    // What goes with it besides its rows: a write elsewhere at its commit, or something to put back when it is undone.
    struct Companion
    {
        Connection *other = nullptr;
        std::function<void()> write{}, takeBack{}, undo{};
    };
    int number = 0;                                  // 0: none is held
    Engine::Handle<Firebird::ITransaction> handle{}; // none although one is held: it was undone with the connection
    std::vector<Companion> companions{};
    std::vector<size_t> savepoints{}; // how many companions each of them found

    bool isUndone() const { return number != 0 && !handle; }
    Firebird::ITransaction *get() const; // throws when it was undone
    void undoCompanions(size_t kept);
};

struct Transaction::Private
{
    Connection::Private &connection;
    HeldTransaction held{};
    std::vector<HeldTransaction> aside{}; // those that wait, the outermost first
    // Read-only, so that it may stay open: the server cleans up all the same.
    Engine::Handle<Firebird::ITransaction> reader{};
    int begun = 0; // counts them all, to know a cursor's own
    int readerNumber = 0;

    struct Reading
    {
        Firebird::ITransaction *transaction;
        int number;
    };
    // `level`: how many transactions were waiting when the reader began; it goes on in the one that was held then.
    Reading forReading(size_t level = Statement::innermost);
    Engine::Handle<Firebird::ITransaction> begin(bool writes);
    void whenUndone(std::function<void()> undo); // nothing while none is held
    void dropAll();                              // before the connection goes

    // Runs `work` in the held transaction, or in one of its own.
    template <typename Work> auto write(Work work);
};

struct Connection::Private
{
    Connection &connection;
    Address address{};
    std::unique_ptr<Engine::Claim> claim{};
    Engine::Handle<Firebird::IAttachment> attachment{};
    bool lost = false;
    bool ended = false; // nobody opens it again
    std::unique_ptr<Transaction> transaction{};
    std::list<std::shared_ptr<PreparedStatement>> kept{};       // the last used first
    std::vector<std::weak_ptr<PreparedStatement>> statements{}; // also those in use that are no longer kept
    QHash<QString, TableDescription> tables{};
    std::vector<Catalog::ForeignKey> foreignKeys{};
    std::optional<DatabaseError> failure{}; // of the last attempt to open
    QElapsedTimer failedFor{};
    qint64 heardAt = 0;  // when the server last answered
    int lossesKnown = 0; // of all connections, when this one was last known to be whole
    // Lists in sight that a transaction's end has made stale, by the event loop that will read them again.
    QHash<int, QList<QPointer<Query>>> toRefresh{};
    int events = 0; // statements, and transactions begun or undone: who finds it unchanged knows that none came after

    Transaction::Private &work() const { return *transaction->d; }
    Firebird::IAttachment *attached(); // opens when it has to
    bool isWhole();
    void attach();
    void detach();
    std::shared_ptr<PreparedStatement> prepare(const QString &sql);
    std::optional<Statement> firstRow(const QString &sql, const QVariantMap &values);
    QByteArray readBlob(quint64 id, size_t level);
    quint64 writeBlob(Firebird::ITransaction *transaction, const QByteArray &bytes);

    // Every call that talks to the server: notes when it can no longer be reached.
    template <typename Call> auto call(Call call)
    {
        try {
            heardAt = secondsAwakeOrAsleep();
            return call();
        } catch (const DatabaseError &error) {
            if (error.isConnectionLost()) connectionLost();
            throw;
        }
    }
    void connectionLost();
    static qint64 secondsAwakeOrAsleep(); // of this computer; the toolkit's timers stand still while it sleeps
    void commit(Engine::Handle<Firebird::ITransaction> &transaction); // throws OutcomeUnknown when its answer is lost
    void closeCursors(int transaction);                               // before it ends
    void releaseTables(); // that they can be changed: what was prepared or read holds on to them
    static Private &of(Connection &connection) { return *connection.d; }
};

template <typename Work> auto Transaction::Private::write(Work work)
{
    if (held.number) return work(held.get());
    Engine::Handle<Firebird::ITransaction> own = begin(true);
    try {
        auto result = work(own.get());
        connection.commit(own);
        return result;
    } catch (...) {
        own.drop(&Firebird::ITransaction::rollback<Engine::Status>);
        throw;
    }
}
