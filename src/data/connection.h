// A Firebird database: its connection and the transaction in which the program works.
#pragma once

#include "data/error.h"

#include <QObject>
#include <QVariantMap>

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

    // Runs one statement and gives its first row by column name, or nothing when there is none:
    //     row("select max(CODIGO) as CHAVE from SETOR where COD_FILIAL = :filial", {{"filial", 1}})
    QVariantMap row(const QString &sql, const QVariantMap &values = {});
    QVariant value(const QString &sql, const QVariantMap &values = {}); // the first row's first column
    qint64 execute(const QString &sql, const QVariantMap &values = {}); // the number of rows changed

    struct Private; // for this floor

signals:
    void opened();
    void aboutToClose();
    void closed();

private:
    friend class Transaction;
    std::unique_ptr<Private> d;
};

// Read committed, without waiting for locks. Outside start() … commit() every write commits by itself. After start()
// nothing is committed before its end, and every reading on the connection sees what was written. When the connection is
// lost on the way, what was written is undone, and every further use fails until rollback() has acknowledged it.
class Transaction : public QObject
{
    Q_OBJECT

public:
    ~Transaction() override;

    void start();    // throws std::logic_error when one runs already
    void commit();   // ends what start() began; the transaction stays open when the server refuses
    void rollback();
    bool inTransaction() const; // true only after start()

    struct Private; // for this floor

signals:
    void aboutToCommit();
    void committed(); // open datasets read their rows again when next used
    void aboutToRollBack();
    void rolledBack();

private:
    friend class Connection;
    explicit Transaction(Connection &connection);
    std::unique_ptr<Private> d;
};

// Starts a transaction unless one runs, and rolls back what commit() did not end. Nested ones leave all to the
// outermost.
class TransactionGuard
{
public:
    explicit TransactionGuard(Connection &connection);
    ~TransactionGuard();
    void commit();
    TransactionGuard(const TransactionGuard &) = delete;
    TransactionGuard &operator=(const TransactionGuard &) = delete;

private:
    Transaction &m_transaction;
    bool m_mine;
};
