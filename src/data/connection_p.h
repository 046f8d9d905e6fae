// The inside of a connection, shared by the sources of this floor.
#pragma once

#include "data/connection.h"
#include "data/dataset.h"
#include "data/engine.h"
#include "data/statement.h"

#include <QElapsedTimer>
#include <QHash>

#include <list>
#include <optional>

// Text as the connection carries it: one byte a character, as it is stored. Throws DatabaseError for characters that the
// database cannot hold.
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
};

// What the database says of one of its tables.
struct TableDescription
{
    QStringList key;
    QStringList columns;
    QStringList flags; // those of the columns that hold 'T' or 'F'
    QString description;
    QHash<QString, QString> columnDescriptions;
};

struct PreparedStatement
{
    QString sql;
    int session; // the connection it was prepared in
    QStringList parameters;
    Engine::Handle<Firebird::IStatement> handle{};
    unsigned kind = 0; // isc_info_sql_stmt_...
    MessageLayout input{}, output{};
    bool inUse = false;
};

struct Transaction::Private
{
    Connection::Private &connection;
    Engine::Handle<Firebird::ITransaction> held{};   // between start() and its end
    Engine::Handle<Firebird::ITransaction> reader{}; // read-only, so that it may stay open: the server cleans up all the same
    bool undone = false;                           // the connection was lost before the end
    int begun = 0;                                 // counts them all, to know a cursor's own
    int heldNumber = 0, readerNumber = 0;          // 0: none; its cursors went with it

    Firebird::ITransaction *current(); // the held one; throws when it was undone
    Firebird::ITransaction *forReading();
    Engine::Handle<Firebird::ITransaction> begin(bool writes);
    void connectionLost();

    // Runs `work` in the held transaction, or in one of its own.
    template <typename Work>
    auto write(Work work)
    {
        if (held || undone) return work(current());
        Engine::Handle<Firebird::ITransaction> own = begin(true);
        try {
            auto result = work(own.get());
            own.end(&Firebird::ITransaction::commit<Engine::Status>);
            return result;
        } catch (...) {
            own.drop(&Firebird::ITransaction::rollback<Engine::Status>);
            throw;
        }
    }
};

struct Connection::Private
{
    Connection &connection;
    Address address{};
    Engine::Handle<Firebird::IAttachment> attachment{};
    bool lost = false;
    int session = 0;
    std::unique_ptr<Transaction> transaction{};
    std::list<std::shared_ptr<PreparedStatement>> kept{}; // the last used first
    QHash<QString, TableDescription> tables{};
    std::optional<DatabaseError> failure{}; // of the last attempt to open
    QElapsedTimer failedFor{};

    Transaction::Private &work() const { return *transaction->d; }
    Firebird::IAttachment *attached(); // opens when it has to
    void attach();
    void detach();
    std::shared_ptr<PreparedStatement> prepare(const QString &sql);
    std::optional<Statement> firstRow(const QString &sql, const QVariantMap &values);
    QByteArray readBlob(quint64 id);
    quint64 writeBlob(Firebird::ITransaction *transaction, const QByteArray &bytes);

    // Every call that talks to the server: notes when it can no longer be reached.
    template <typename Call>
    auto call(Call call)
    {
        try {
            return call();
        } catch (const DatabaseError &error) {
            if (error.isConnectionLost()) connectionLost();
            throw;
        }
    }
    void connectionLost();
    void releaseTables(); // that they can be changed: what was prepared or read holds on to them
    static Private &of(Connection &connection) { return *connection.d; }
};
