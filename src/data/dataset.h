// Rows under a cursor that forms show and edit.
// A dataset is a plain object: windows hand it around, controls follow it.
//
// Values are QVariants: qlonglong for whole numbers, Money for amounts (columns with up to four decimals), double,
// QString, QDate, QTime, QDateTime, QByteArray; an invalid QVariant is null. Column names ignore letter case.
#pragma once

#include "base/money.h"
#include "data/error.h"

#include <QDateTime>
#include <QObject>
#include <QStringList>
#include <QVariant>

#include <deque>
#include <functional>
#include <limits>
#include <vector>

enum class DataState { Inactive, Prepared, Search, Browse, Edit, Insert, Delete };
QString stateName(DataState state); // "dssInactive" … "dssDelete", as the error log has them

struct Column
{
    enum class Type { Text, Memo, Integer, Money, Number, Date, Time, DateTime, Binary };
    enum class Case { Mixed, Upper, Lower };
    // A number that is kept as a text is stored in one form, whichever way papers write it. Of a Code only its digits
    // count: "3526 1290 ...". Of a Number the zeros in front don't, either: "000.123.456" is 123456. What has letters,
    // or is several numbers ("123/124"), stays as it is.
    enum class Digits { AsTyped, Code, Number };

    QString name{};
    Type type = Type::Text;
    int size = 0;    // characters of a text, digits of a number; 0: any
    int scale = 0;   // decimals of a number
    QString table{}; // where it comes from; empty for what is computed

    QString label{};         // heading in grids; the name when empty
    int width = 0;           // in characters, 0: by type and size
    QString editMask{};      // "99\.999\-999;0"; of several, divided by "|", the one that the text fills
    QString displayFormat{}; // "#,0.00", "dd/mm/yyyy"
    Case letters = Case::Mixed;
    Digits digits = Digits::AsTyped;
    QVariant defaultValue{};
    bool flag = false;     // 'T' or 'F', shown as a check box
    bool readOnly = false; // never written
    bool visible = true;   // in grids
    bool searchable = true;

    // The value as this column holds it: "1.234,50" becomes Money, an empty text null. Throws DatabaseError
    // (ConversionError) for what can't be one.
    // Text is read as typed: a file's number goes through Money::fromPlain first.
    QVariant convert(const QVariant &value) const;
    // Why the database would refuse this value (too long, a character that it doesn't have); empty when it would not.
    QString refusal(const QVariant &value) const;
    bool isBlob() const { return type == Type::Memo || type == Type::Binary; }
    // And as the user reads it, by its mask and format.
    QString text(const QVariant &value) const;
};

class DataSet : public QObject
{
    Q_OBJECT

public:
    explicit DataSet(QObject *parent = nullptr);
    ~DataSet() override;

    // ---- Life ----
    virtual void open() = 0;
    virtual void close() = 0;
    void reopen()
    {
        close();
        open();
    }
    DataState state() const { return m_state; }
    bool isActive() const { return m_state != DataState::Inactive && m_state != DataState::Prepared; }
    bool isEditing() const { return m_state == DataState::Edit || m_state == DataState::Insert; }

    // ---- Columns ----
    const std::vector<Column> &columns() const { return m_columns; }
    int columnIndex(QStringView name) const; // -1: none
    // To give it a label, a mask, a default. Before the first open any name will do and is kept for that column; after
    // it an unknown one throws std::out_of_range.
    Column &column(const QString &name);
    // How columns look wherever they are shown, unless a dataset says otherwise: each CEP as 99999-999.
    static void setStandardLooks(std::function<void(Column &)> looks);

    // ---- The cursor. Row -1 stands before the first row: nothing is chosen, every value is null ----
    // An open dataset stands on its first row, except when nothing was chosen in it before it was closed.
    int row() const { return rowWithin(ahead); }
    // For those who only mark the row in a list: -1 also when it stands so far down that reading up to it is felt.
    int nearRow() const { return rowWithin(2000); }
    bool hasRow() const { return m_row >= 0; }
    bool isEmpty();
    virtual int fetchedRows() const = 0;  // rows known so far
    virtual bool hasMoreRows() const = 0; // more can be fetched
    virtual void fetchMore(int rows) = 0;
    int countRows();      // fetches all
    bool moveTo(int row); // false, and on the nearest row, when there is none
    bool first();         // false when there are no rows
    bool last();
    bool next(); // false, and still on the last row, at the end
    bool previous();
    void moveBeforeFirst(); // like every move, sends a changed row first and drops an untouched new one
    bool atLast();

    // Goes to the first row with these values; without one stays where it is and says false. Text matches exactly
    // unless told otherwise.
    enum Matching { Exact = 0, IgnoreCase = 1, StartsWith = 2 };
    bool locate(const QString &column, const QVariant &value, int matching = Exact);
    virtual bool locate(const QVariantMap &values, int matching = Exact);

    // ---- The current row's values ----
    QVariant value(const QString &column) const;
    QVariant valueAt(int row, int column) const; // for grids; does not move the cursor
    QVariant valueAt(int row, const QString &column) const;
    QString text(const QString &column) const;      // as the user reads it: 1.234,50, 31/12/2026
    QString shownText(const QString &column) const; // the same as it was read: for who is told when it changes
    QString displayText(int row, int column) const; // the same for grids; never throws DatabaseError
    QString string(const QString &column) const { return value(column).toString(); }   // of an amount: "150,75"
    qint64 integer(const QString &column) const { return value(column).toLongLong(); } // of an amount: 150
    Money money(const QString &column) const;
    QDate date(const QString &column) const { return value(column).toDate(); }
    bool flag(const QString &column) const { return value(column).toString() == QLatin1String("T"); }
    bool isNull(const QString &column) const { return value(column).isNull(); }
    QVariantMap values() const; // all of them, by the columns' names

    // Only while editing; throws std::logic_error otherwise. Text is read as the column's type: "1.234,50",
    // "31/12/2026"; an empty one is null.
    // Throws DatabaseError (ConversionError) for what can't be a value of the column.
    void set(const QString &column, const QVariant &value);
    void setAll(const QVariantMap &values); // in the order of their names
    void setFlag(const QString &column, bool on) { set(column, QString(on ? u'T' : u'F')); }

    // ---- Editing ----
    void setReadOnly(bool readOnly);
    bool isReadOnly() const { return m_readOnly; }
    void insert(); // a new row with its defaults, after the others read so far
    void edit();   // nothing when already editing
    void post();   // nothing when not editing; throws DatabaseError, and the row stays in edit
    // The same with a last step, such as the commit: when that fails, the row stays in edit too.
    void post(const std::function<void()> &confirm);
    void cancel();
    void remove();                                  // deletes the current row; throws DatabaseError, and the row stays
    QVariant oldValue(const QString &column) const; // before this edit
    bool isModified(const QString &column) const;   // written to in this edit, and different from before
    bool isModified() const;

    // ---- Hooks, in the order given. An exception from one stops the write ----
    using Hook = std::function<void(DataSet &)>;
    using ErrorHook = std::function<void(DataSet &, const DatabaseError &)>;
    std::vector<Hook> onNewRow;          // after the defaults: fill in a code
    std::vector<Hook> beforeWrite;       // each insert, update and delete; state() tells which
    std::vector<Hook> duringWrite;       // the row is written, and may still be refused: commit here what goes with it
    std::vector<Hook> afterWrite;        // state(), oldValue() and isModified() still tell what was written
    std::vector<ErrorHook> onWriteError; // nothing was written: the server refused, or a hook did (code 0). Take back
                                         // what beforeWrite left elsewhere; the error itself goes on to the caller
    // A value of a column that is shown but not stored, worked out from the row.
    void addComputed(const Column &column, std::function<QVariant(const DataSet &, int row)> compute);

signals:
    void stateChanged();                      // also on open and close
    void rowChanged();                        // the cursor stands on another row, or on none
    void valueChanged(const QString &column); // of the current row; empty: any of them
    void rowsReset();                         // other rows: opened, closed, filtered, ordered
    void rowsFetched(int from, int to);
    void rowInserted(int row);
    void rowUpdated(int row);
    void rowRemoved(int row);
    void readOnlyChanged();

protected:
    // What the two kinds of datasets supply. `values` is in the order of columns(), without the computed ones.
    using Values = std::vector<QVariant>;
    virtual const Values &rowValues(int row) const = 0; // valid until the next call
    virtual QVariant storedValue(int row, size_t column) const { return rowValues(row)[column]; }
    virtual void replaceRow(int row, Values values) = 0;
    virtual void insertRow(int row, Values values) = 0;
    virtual void removeRow(int row) = 0;
    virtual int placeOf(int row) { return row; } // where a written row belongs now; it has moved there
    virtual void prepareInsert() {}              // before onNewRow: values that the server hands out
    virtual void writeInsert() {}                // to the server; may fill in what it gave back through m_edited
    virtual void writeUpdate() {}
    virtual void writeDelete() {}
    virtual void undoInsert() {} // a new row is given up

    // After the end of a transaction the rows may be others. The current one is read again when its values are next
    // used, the list when it is entered anew; a walk from row to row goes on undisturbed.
    virtual void refreshCurrent() {}
    virtual void refreshList() {}
    virtual bool tellsRows(int /*column*/) const { return false; } // what it says of a row lasts as long as the row
    // A row that the server found may stand farther down than the list was read. It gets its number when somebody asks.
    static constexpr int ahead = std::numeric_limits<int>::max();
    virtual int settle(int /*within*/) { return m_row; } // -1: not among so many rows

    void setColumns(std::vector<Column> columns); // keeps labels, masks and defaults given before by name
    void adoptColumns(const DataSet &other);      // with all that was said about them
    size_t storedColumns() const { return m_columns.size() - m_computed.size(); }
    void opened(); // the rows are there: takes up its place and tells everybody
    void closed();
    void write(DataState kind, const std::function<void()> &toServer);
    void leaveEdit(); // before the cursor moves

    std::vector<Column> m_columns;
    DataState m_state = DataState::Inactive;
    int m_row = -1;
    bool m_nothingChosen = false; // on purpose: the next open() chooses nothing either
    bool m_readOnly = false;
    bool m_stale = false; // a transaction ended since the rows were read
    Values m_edited;      // the row being edited
    Values m_before;      // as it was
    std::vector<bool> m_touched;

    void setRow(int row);

private:
    int knownColumn(const QString &name) const; // throws when there is none
    int rowWithin(int rows) const { return m_row == ahead ? const_cast<DataSet *>(this)->settle(rows) : m_row; }
    void requireRow(const char *action) const;

    std::deque<Column> m_given; // described before the columns were known
    std::vector<std::function<QVariant(const DataSet &, int)>> m_computed;
    std::vector<Column> m_computedColumns;
    int m_rowBeforeInsert = -1;
};
