// A Firebird database: its connection and the transaction in which the program works.
#pragma once

#include "data/datarow.h"
#include "data/error.h"

#include <QObject>

#include <functional>
#include <memory>

class Statement;
class Transaction;

class Connection : public QObject
{
    Q_OBJECT

public:
    struct Address
    {
        QString database; // the file as the server sees it
        QString server;   // empty: the embedded engine, which several copies of the program share
        int port = 3050;
        QString user = QStringLiteral("SYSDBA");
        QString password;
    };

    explicit Connection(QObject *parent = nullptr);
    ~Connection() override;

    void setAddress(const Address &address); // takes effect at the next open
    const Address &address() const;

    // Throws DatabaseError; an open connection stays as it is. Whatever needs the connection opens it by itself, also
    // after it was lost: the datasets then keep what is being typed and read their rows again.
    void open();
    void close(); // with its datasets
    bool isOpen() const;

    // The one transaction of the connection that everything runs in. See Transaction.
    Transaction &transaction();

    // Runs one statement and gives its first row, or an empty one when there is none. A :name without a value throws
    // std::logic_error; null is QVariant().
    //     row("select max(CODIGO) as CHAVE from SETOR where COD_FILIAL = :filial", {{"filial", 1}})
    DataRow row(const QString &sql, const QVariantMap &values = {});
    QList<DataRow> rows(const QString &sql, const QVariantMap &values = {}); // all of them, read at once
    QVariant value(const QString &sql, const QVariantMap &values = {});      // the first row's first column
    void execute(const QString &sql, const QVariantMap &values = {});
    qint64 executeCounting(const QString &sql, const QVariantMap &values = {}); // the number of rows changed

    struct Private; // for this floor

signals:
    void opened();
    void aboutToClose();
    void closed();

private:
    friend class Transaction;
    std::unique_ptr<Private> d;
};

// The end of the program, which may come while a long run is at work, for that lets the windows live on. Whoever still
// wants the connection gets an error: opened anew, it would write the second half of what was one transaction, and keep
// a database that somebody waits for.
void closeForGood(Connection &connection);

// Read committed, without waiting for locks. Outside start() … commit() every write commits by itself. After start()
// nothing is committed before its end, and every reading on the connection sees what was written. When the connection
// is lost on the way, what was written is undone, and every further use fails until rollback() has acknowledged it.
class Transaction : public QObject
{
    Q_OBJECT

public:
    ~Transaction() override;

    void start();  // throws std::logic_error when one runs already
    void commit(); // ends what start() began; the transaction stays open when the server refuses
    void rollback();
    bool inTransaction() const; // true only after start()

    // What belongs to this transaction but stands in another database. `write` runs at the commit, in the order given,
    // in one transaction of `other` that is committed right before this one; never for what is rolled back. While
    // nothing is held it runs at once.
    void withCommit(Connection &other, std::function<void()> write);

    struct Private; // for this floor

signals:
    void aboutToCommit();
    void committed(); // open datasets read their rows again when next used
    void aboutToRollBack();
    void rowsMayDiffer(); // after both, after a guard has undone its part, and when the transaction is taken up again

private:
    friend class Connection;
    friend class TransactionGuard;
    friend class TransactionAside;
    explicit Transaction(Connection &connection);
    std::unique_ptr<Private> d;
};

// All or nothing for a piece of code: what commit() did not end is undone. Inside a running transaction it is a
// savepoint: only its own writes are undone, and those that it keeps wait for that transaction's end.
class TransactionGuard
{
public:
    explicit TransactionGuard(Connection &connection);
    ~TransactionGuard();
    void commit();
    Q_DISABLE_COPY_MOVE(TransactionGuard)

private:
    bool isRunning() const;

    Transaction &m_transaction;
    int m_number = 0;    // of the transaction; 0 after commit()
    int m_savepoint = 0; // 0: the transaction is its own
};

// While it lives the held transaction waits, with its locks, and the connection is as if none were held: a register
// that is opened from a bill commits its own record. Queries that were open before go on seeing what the waiting one
// wrote; to all others that is somebody else's work.
class TransactionAside
{
public:
    explicit TransactionAside(Connection &connection);
    ~TransactionAside(); // rolls back what was started meanwhile and not ended
    Q_DISABLE_COPY_MOVE(TransactionAside)

private:
    Transaction &m_transaction;
    bool m_waits;
};
