// A dataset whose rows come from an SQL query and whose changes go back to the server, row by row.
//
//     Query setores(Dados->IB_Frelvano);
//     setores.select("SELECT * FROM SETOR").key("COD_SETOR")
//            .orderedBy("COD_SETOR", "Código").orderedBy("DESCRICAO", "Descrição")
//            .editable({"COD_SETOR", "DESCRICAO"});
//     setores.where("COD_SETOR > :minimo", {{"minimo", 10}});
//     setores.open();
//
// The rows come as they are needed and do not pile up in memory, however many are read.
#pragma once

#include "data/connection.h"
#include "data/dataset.h"

// A piece of SQL with the values of its :names. Values never become part of the text.
struct Sql
{
    QString text;
    QVariantMap values;
    bool isEmpty() const { return text.isEmpty(); }
};

// One way to order a query: the server sorts by it, and the search box filters by it.
struct Ordering
{
    QString name;       // the column in the grid
    QString ascending;  // "DESCRICAO"
    QString descending; // "DESCRICAO DESC"
    QString label;
};

class Query : public DataSet
{
    Q_OBJECT

public:
    explicit Query(Connection &connection, QObject *parent = nullptr);
    ~Query() override;

    // A second query that lists the same: the lookup dialog's. Rows and position are its own.
    void describeLike(const Query &other);

    Connection &connection() const;
    void setConnection(Connection &connection);

    // ---- What is read ----
    // The SELECT, with or without its own WHERE and ORDER BY. Both may be replaced and added to below; an open query
    // shows it when it is next opened.
    Query &select(const QString &sql);
    QString sql() const;
    QString table() const; // the first one of the FROM clause, in capitals

    Query &where(const QString &condition, const QVariantMap &values = {}); // replaces the WHERE; empty: none
    const Sql &where() const;
    Query &filter(const QString &condition, const QVariantMap &values = {}); // comes on top of the WHERE; empty: none
    // The search box: the column starts with, contains or is the text, whatever its letter case and accents. A text
    // that cannot be a value of the column finds nothing.
    enum class Search { StartsWith, Contains, Equals };
    Query &search(const QString &expression, const QString &text, Search mode);

    Query &parameter(const QString &name, const QVariant &value); // a :name of the SELECT; open() needs them all
    Query &parameters(const QVariantMap &values);
    QVariant parameter(const QString &name) const;

    // ---- Ordering ----
    Query &orderedBy(const QString &column, const QString &label = {});
    Query &orderedBy(const Ordering &ordering);
    const std::vector<Ordering> &orderings() const;
    void setOrderings(std::vector<Ordering> orderings); // none: the server's own order, or the SELECT's
    int orderingItem() const;                           // 1 is the first, negative: descending, 0: none chosen
    void setOrderingItem(int item);                     // reads the rows again when open

    // ---- What is written ----
    // Once for each column of the key. Without one the table's own key counts, and where there is none a row is found
    // by its place (RDB$DB_KEY). A generator gives a new row its number when it is begun.
    Query &key(const QString &column, const QString &generator = {});
    const QStringList &keys() const;
    // The columns that insert and update write, in this order. Without a list: every column of table() that is in the
    // SELECT and not marked read-only. An update writes what was changed, the key too, and finds the row by its old
    // key; when it is gone, it throws DatabaseError (RowGone).
    Query &editable(const QStringList &columns = {});
    bool isEditable() const;
    const QStringList &writtenColumns() const;

    // Sends a row early, to hold its number, and stays in insert or edit; post() then updates it, cancel() deletes a
    // new one again. (post() and edit() do the same for a row that is to stay.)
    void postRetaining();
    bool isRetained() const;                         // while inserting: the row already stands on the server
    QVariant sentValue(const QString &column) const; // as the early post sent it; without one, oldValue()

    // ---- Life ----
    void prepare(); // the columns are known, no row is read
    void open() override;
    void close() override;
    void requery();    // after another search or ordering: on the first of the new rows, without being closed between
    void readAgain();  // at once and alone, on the same row
    bool refreshRow(); // the current row as it now stands on the server; false when it is gone or has no key
    // The same, and nobody else can change the row before the held transaction ends. Throws DatabaseError (isLocked)
    // when somebody has it already, std::logic_error without a transaction or a key.
    bool lockRow();

    // "Anterior" and "Próximo": like previous() and next(), but from a row far down the server is asked for its
    // neighbour and nothing in between is read.
    // There, rows that the ordering doesn't tell apart follow one another by their key.
    enum class Step { Back, Forward };
    bool step(Step direction);
    bool canStep(Step direction);

    int fetchedRows() const override;
    bool hasMoreRows() const override;
    void fetchMore(int rows) override;
    using DataSet::locate;
    bool locate(const QVariantMap &values, int matching = Exact) override;

protected:
    const Values &rowValues(int row) const override;
    QVariant storedValue(int row, size_t column) const override;
    void replaceRow(int row, Values values) override;
    void insertRow(int row, Values values) override;
    void removeRow(int row) override;
    void writeInsert() override;
    void writeUpdate() override;
    void writeDelete() override;
    void prepareInsert() override;
    void undoInsert() override;
    void refreshCurrent() override;
    void refreshList() override;
    bool tellsRows(int column) const override;
    int settle(int within) override;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
