// The small language of report templates: fields, numbers, 'texts', + - * / & = <> < > <= >=, and, or, not, and a dozen
// functions. It computes values from the data at hand and reaches nothing else: no files, no programs, no SQL.
#pragma once

#include "data/dataset.h"
#include "report/error.h"

#include <functional>
#include <memory>
#include <vector>

// A dataset as the report reads it: row by row, without moving the cursor that controls follow.
struct DataCursor
{
    QString name;
    DataSet *set = nullptr;
    int row = -1;
    bool listed = false;        // a list prints its rows; else its current row is what fields show
    bool has(int wanted) const; // fetches what is missing
    QVariant value(int column) const { return row < 0 ? QVariant() : set->valueAt(row, column); }
};

namespace Value {
inline const QString flagFormat = QStringLiteral("Sim/Não"); // of 'T' and 'F'
bool isTrue(const QVariant &value);
bool isEmpty(const QVariant &value); // null, or a text without characters
bool isNumber(const QVariant &value);
QVariant add(const QVariant &a, const QVariant &b);
int compare(const QVariant &a, const QVariant &b);               // an absent value equals 0 and ''
QString text(const QVariant &value, const QString &format = {}); // as people read it
} // namespace Value

class Accumulator;
struct TotalScope;

class Expression
{
public:
    // What the names in an expression stand for. The composer answers by where the expression stands.
    struct Names
    {
        struct Field
        {
            DataCursor *cursor;
            int column;
        };
        virtual ~Names() = default;
        virtual bool field(const QString &name, Field &found) = 0;
        virtual const QVariant *variable(const QString &name) = 0; // null: no such name
        virtual Accumulator *total(const QString &function, Expression argument, const QString &source) = 0;
    };

    Expression() = default;
    static Expression parse(const QString &text, Names &names); // throws ReportError
    static Expression constant(const QVariant &value);

    bool isEmpty() const { return !m_root; }
    const Names::Field *asField() const; // when it is nothing but a field
    const QString &text() const { return m_text; }
    QVariant evaluate() const;
    bool isTrue() const { return Value::isTrue(evaluate()); }
    DataCursor *cursor() const; // of the first field in it, or null

    // Totals that are known only later (a group's sum in its heading, the number of pages): freeze() keeps what the
    // other names are now, and evaluate(frozen) works the value out once the totals stand.
    bool isLate() const { return !lateTotals().empty(); }
    const std::vector<const Accumulator *> &lateTotals() const;
    std::vector<QVariant> freeze() const;
    QVariant evaluate(const std::vector<QVariant> &frozen) const;

    struct Node;

private:
    friend class ExpressionParser;
    struct Tree;
    std::shared_ptr<const Tree> m_tree;
    const Node *m_root = nullptr;
    QString m_text;
};

// A sum, count, mean, least or greatest value over the rows of a dataset.
class Accumulator
{
public:
    enum class Kind { Sum, Count, Mean, Least, Greatest };
    Accumulator(Kind kind, Expression argument) : m_kind(kind), m_argument(std::move(argument)) {}

    void add(); // the current row
    void reset();
    QVariant value() const;
    void set(const QVariant &value)
    {
        m_value = value;
        m_count = 1;
    } // for totals that are counted elsewhere

    bool late = false;           // stands before the rows that it counts
    TotalScope *scope = nullptr; // between whose ends it counts

private:
    Kind m_kind;
    Expression m_argument;
    QVariant m_value;
    qint64 m_count = 0;
};
