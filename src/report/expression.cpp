#include "report/expression.h"

#include "base/clock.h"
#include "data/format.h"

#include <cmath>

bool DataCursor::has(int wanted) const
{
    while (wanted >= set->fetchedRows()) {
        if (!set->hasMoreRows()) return false;
        const int before = set->fetchedRows();
        set->fetchMore(1000);
        if (set->fetchedRows() == before) return false;
    }
    return true;
}

// ---- Values -------------------------------------------------------------------------------------------------------

namespace {

enum class Rank { None, Integer, Money, Double, Other };

Rank rankOf(const QVariant &value)
{
    if (value.isNull()) return Rank::None;
    switch (value.typeId()) {
    case QMetaType::Bool:
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong: return Rank::Integer;
    case QMetaType::Float:
    case QMetaType::Double: return Rank::Double;
    default: return value.typeId() == qMetaTypeId<Money>() ? Rank::Money : Rank::Other;
    }
}

Money toMoney(const QVariant &value)
{
    switch (rankOf(value)) {
    case Rank::Integer: return Money::fromParts(value.toLongLong() * Money::unit);
    case Rank::Money: return value.value<Money>();
    case Rank::Double: return Money::fromDouble(value.toDouble());
    case Rank::Other: return Money::fromText(value.toString()).value_or(Money());
    case Rank::None: break;
    }
    return {};
}

double toDouble(const QVariant &value)
{
    return rankOf(value) == Rank::Double ? value.toDouble() : toMoney(value).toDouble();
}

// + - * / on whatever kind holds both: whole numbers, exact amounts, or floating ones where a column has them.
QVariant calculate(QChar operation, const QVariant &a, const QVariant &b)
{
    const Rank ranks[] = {rankOf(a), rankOf(b)};
    if (ranks[0] == Rank::None && ranks[1] == Rank::None) return {};
    if ((a.typeId() == QMetaType::QDate || a.typeId() == QMetaType::QDateTime) && operation != u'*'
        && operation != u'/') {
        if (ranks[1] == Rank::Other) return a.toDate().toJulianDay() - b.toDate().toJulianDay();
        return a.toDate().addDays(operation == u'+' ? toMoney(b).parts() / Money::unit
                                                    : -toMoney(b).parts() / Money::unit);
    }
    if (ranks[0] == Rank::Double || ranks[1] == Rank::Double) {
        const double x = toDouble(a), y = toDouble(b);
        switch (operation.unicode()) {
        case u'+': return x + y;
        case u'-': return x - y;
        case u'*': return x * y;
        default: return y == 0 ? QVariant() : QVariant(x / y);
        }
    }
    const bool whole = ranks[0] <= Rank::Integer && ranks[1] <= Rank::Integer;
    if (whole && operation != u'/') {
        const qlonglong x = a.toLongLong(), y = b.toLongLong();
        return operation == u'+' ? x + y : operation == u'-' ? x - y : x * y;
    }
    const Money x = toMoney(a), y = toMoney(b);
    switch (operation.unicode()) {
    case u'+': return QVariant::fromValue(x + y);
    case u'-': return QVariant::fromValue(x - y);
    case u'*': return QVariant::fromValue(x * y);
    default: return y.isZero() ? QVariant() : QVariant::fromValue(x / y);
    }
}

} // namespace

bool Value::isNumber(const QVariant &value) { return rankOf(value) >= Rank::Integer && rankOf(value) <= Rank::Double; }

bool Value::isEmpty(const QVariant &value)
{
    return value.isNull() || (value.typeId() == QMetaType::QString && value.toString().isEmpty());
}

bool Value::isTrue(const QVariant &value)
{
    switch (rankOf(value)) {
    case Rank::None: return false;
    case Rank::Other: {
        const QString text = value.toString();
        return text == u"T" || text == u"S" || text == u"Sim";
    }
    default: return toDouble(value) != 0;
    }
}

QVariant Value::add(const QVariant &a, const QVariant &b) { return calculate(u'+', a, b); }

int Value::compare(const QVariant &a, const QVariant &b)
{
    const Rank x = rankOf(a), y = rankOf(b);
    const auto order = [](auto p, auto q) { return p < q ? -1 : q < p ? 1 : 0; };
    if (x == Rank::Other || y == Rank::Other) {
        for (const QVariant *date : {&a, &b})
            if (date->typeId() == QMetaType::QDate || date->typeId() == QMetaType::QDateTime
                || date->typeId() == QMetaType::QTime)
                return a.typeId() == b.typeId() && a.typeId() == QMetaType::QTime
                           ? order(a.toTime(), b.toTime())
                           : order(a.toDateTime(), b.toDateTime());
        return order(text(a).compare(text(b)), 0);
    }
    if (x == Rank::Double || y == Rank::Double) return order(toDouble(a), toDouble(b));
    return order(toMoney(a).parts(), toMoney(b).parts());
}

QString Value::text(const QVariant &value, const QString &format)
{
    switch (rankOf(value)) {
    case Rank::None: return {};
    case Rank::Integer:
        if (value.typeId() == QMetaType::Bool) return value.toBool() ? QStringLiteral("Sim") : QStringLiteral("Não");
        if (format.isEmpty()) return QString::number(value.toLongLong());
        [[fallthrough]];
    case Rank::Money:
    case Rank::Double:
        if (format.contains(u'9')) return Format::masked(value.toString(), format);
        return Format::number(value, format.isEmpty() ? QStringLiteral("#,0.00") : format);
    case Rank::Other: break;
    }
    switch (value.typeId()) {
    case QMetaType::QDate: return Format::date(value, format.isEmpty() ? QStringLiteral("dd/mm/yyyy") : format);
    case QMetaType::QTime: return Format::date(value, format.isEmpty() ? QStringLiteral("hh:nn") : format);
    case QMetaType::QDateTime:
        return Format::date(value, format.isEmpty() ? QStringLiteral("dd/mm/yyyy hh:nn") : format);
    default: break;
    }
    const QString text = value.toString();
    if (format.isEmpty() || text.isEmpty()) return text;
    if (format == flagFormat) return Value::text(text == u'T');
    if (format.contains(u'9')) return Format::masked(text, format);
    bool isNumber = false; // numbers kept in a text column
    const qlonglong number = text.toLongLong(&isNumber);
    return isNumber ? Format::number(number, format) : text;
}

// ---- The tree -----------------------------------------------------------------------------------------------------

struct Expression::Node
{
    enum Kind { Constant, Field, Variable, Total, Operator, Not, Negative, Function } kind = Constant;
    QVariant constant;
    Names::Field field{};
    const QVariant *variable = nullptr;
    const Accumulator *total = nullptr;
    char16_t operation = 0; // of an operator; "l" and "g" are <= and >=, "n" is <>, "a" and "o" are and, or
    QVariant (*function)(const QVariant *arguments, size_t count) = nullptr;
    std::vector<Node> arguments;
    int frozen = -1; // its place among the values that freeze() keeps

    QVariant evaluate(const std::vector<QVariant> *kept) const;
};

struct Expression::Tree
{
    Node root;
    std::vector<const Node *> leaves; // what freeze() keeps
    std::vector<const Accumulator *> late;
};

QVariant Expression::Node::evaluate(const std::vector<QVariant> *kept) const
{
    if (kept && frozen >= 0) return (*kept)[size_t(frozen)];
    switch (kind) {
    case Constant: return constant;
    case Field: return field.cursor->value(field.column);
    case Variable: return *variable;
    case Total: return total->value();
    case Not: return !Value::isTrue(arguments[0].evaluate(kept));
    case Negative: return calculate(u'-', qlonglong(0), arguments[0].evaluate(kept));
    case Function: {
        QVariant values[3];
        for (size_t i = 0; i < arguments.size(); ++i) values[i] = arguments[i].evaluate(kept);
        return function(values, arguments.size());
    }
    case Operator: break;
    }
    const QVariant a = arguments[0].evaluate(kept);
    if (operation == u'a') return Value::isTrue(a) && Value::isTrue(arguments[1].evaluate(kept));
    if (operation == u'o') return Value::isTrue(a) || Value::isTrue(arguments[1].evaluate(kept));
    const QVariant b = arguments[1].evaluate(kept);
    switch (operation) {
    case u'&': return Value::text(a) + Value::text(b);
    case u'=': return Value::compare(a, b) == 0;
    case u'n': return Value::compare(a, b) != 0;
    case u'<': return Value::compare(a, b) < 0;
    case u'>': return Value::compare(a, b) > 0;
    case u'l': return Value::compare(a, b) <= 0;
    case u'g': return Value::compare(a, b) >= 0;
    default: return calculate(operation, a, b);
    }
}

QVariant Expression::evaluate() const { return m_root ? m_root->evaluate(nullptr) : QVariant(); }
QVariant Expression::evaluate(const std::vector<QVariant> &frozen) const
{
    return m_root ? m_root->evaluate(&frozen) : QVariant();
}

std::vector<QVariant> Expression::freeze() const
{
    std::vector<QVariant> values;
    for (const Node *leaf : m_tree->leaves) values.push_back(leaf->evaluate(nullptr));
    return values;
}

const std::vector<const Accumulator *> &Expression::lateTotals() const
{
    static const std::vector<const Accumulator *> none;
    return m_tree ? m_tree->late : none;
}

const Expression::Names::Field *Expression::asField() const
{
    return m_root && m_root->kind == Node::Field ? &m_root->field : nullptr;
}

DataCursor *Expression::cursor() const
{
    if (m_tree)
        for (const Node *leaf : m_tree->leaves)
            if (leaf->kind == Node::Field) return leaf->field.cursor;
    return nullptr;
}

Expression Expression::constant(const QVariant &value)
{
    auto tree = std::make_shared<Tree>();
    tree->root.constant = value;
    Expression result;
    result.m_root = &tree->root;
    result.m_tree = std::move(tree);
    return result;
}

// ---- Reading it ---------------------------------------------------------------------------------------------------

namespace {

struct Function
{
    const char16_t *name;
    size_t least, most;
    QVariant (*run)(const QVariant *arguments, size_t count);
};

const Function functions[] = {
    {u"If", 2, 3, [](const QVariant *a, size_t n) { return Value::isTrue(a[0]) ? a[1]
                                                           : n > 2             ? a[2]
                                                                               : QVariant(); }},
    {u"Empty", 1, 1, [](const QVariant *a, size_t) { return QVariant(Value::isEmpty(a[0])); }},
    {u"Format", 2, 2, [](const QVariant *a, size_t) { return QVariant(Value::text(a[0], a[1].toString())); }},
    {u"Round", 1, 2,
     [](const QVariant *a, size_t n) {
         return QVariant::fromValue(toMoney(a[0]).rounded(n > 1 ? std::clamp(a[1].toInt(), 0, 4) : 0));
     }},
    {u"Abs", 1, 1,
     [](const QVariant *a, size_t) {
         return Value::compare(a[0], 0) < 0 ? calculate(u'-', qlonglong(0), a[0]) : a[0];
     }},
    {u"Upper", 1, 1, [](const QVariant *a, size_t) { return QVariant(Value::text(a[0]).toUpper()); }},
    {u"Trim", 1, 1, [](const QVariant *a, size_t) { return QVariant(Value::text(a[0]).trimmed()); }},
    {u"Left", 2, 2,
     [](const QVariant *a, size_t) { return QVariant(Value::text(a[0]).left(std::max(0, a[1].toInt()))); }},
    {u"Right", 2, 2,
     [](const QVariant *a, size_t) { return QVariant(Value::text(a[0]).right(std::max(0, a[1].toInt()))); }},
    {u"Length", 1, 1, [](const QVariant *a, size_t) { return QVariant(qlonglong(Value::text(a[0]).size())); }},
    {u"Now", 0, 0, [](const QVariant *, size_t) { return QVariant(Clock::now()); }},
    {u"Today", 0, 0, [](const QVariant *, size_t) { return QVariant(Clock::today()); }},
};

bool isTotal(const QString &name)
{
    for (const char16_t *total : {u"Sum", u"Count", u"Avg", u"Min", u"Max"})
        if (name.compare(QStringView(total), Qt::CaseInsensitive) == 0) return true;
    return false;
}

} // namespace

class ExpressionParser
{
public:
    using Node = Expression::Node;
    ExpressionParser(const QString &text, Expression::Names &names) : m_text(text), m_names(names) {}

    Expression run()
    {
        auto tree = std::make_shared<Expression::Tree>();
        tree->root = any();
        if (skip(); m_at < m_text.size()) fail(QStringLiteral("não entendi \"%1\"").arg(m_text.mid(m_at)));
        collect(tree->root, *tree);
        Expression result;
        result.m_root = &tree->root;
        result.m_tree = std::move(tree);
        result.m_text = m_text.trimmed();
        return result;
    }

private:
    [[noreturn]] void fail(const QString &reason) const
    {
        throw ReportError(QStringLiteral("%1 na expressão \"%2\"").arg(reason, m_text.trimmed()));
    }

    static void collect(Node &node, Expression::Tree &tree)
    {
        if (node.kind == Node::Total && node.total->late) tree.late.push_back(node.total);
        else if (node.kind == Node::Field || node.kind == Node::Variable || node.kind == Node::Total) {
            node.frozen = int(tree.leaves.size());
            tree.leaves.push_back(&node);
        }
        for (Node &argument : node.arguments) collect(argument, tree);
    }

    void skip()
    {
        while (m_at < m_text.size() && m_text[m_at].isSpace()) ++m_at;
    }
    bool take(QStringView symbol)
    {
        skip();
        if (!QStringView(m_text).mid(m_at).startsWith(symbol)) return false;
        m_at += symbol.size();
        return true;
    }
    bool takeWord(QStringView word)
    {
        skip();
        const QStringView rest = QStringView(m_text).mid(m_at);
        if (!rest.startsWith(word, Qt::CaseInsensitive)) return false;
        if (rest.size() > word.size() && (rest[word.size()].isLetterOrNumber() || rest[word.size()] == u'_'))
            return false;
        m_at += word.size();
        return true;
    }

    static Node join(char16_t operation, Node a, Node b)
    {
        Node node;
        node.kind = Node::Operator;
        node.operation = operation;
        node.arguments.push_back(std::move(a));
        node.arguments.push_back(std::move(b));
        return node;
    }
    static Node wrap(Node::Kind kind, Node a)
    {
        Node node;
        node.kind = kind;
        node.arguments.push_back(std::move(a));
        return node;
    }

    Node any()
    {
        if (++m_depth > 50) fail(QStringLiteral("parênteses demais"));
        Node a = both();
        while (takeWord(u"or")) a = join(u'o', std::move(a), both());
        --m_depth;
        return a;
    }
    Node both()
    {
        Node a = comparison();
        while (takeWord(u"and")) a = join(u'a', std::move(a), comparison());
        return a;
    }
    Node comparison()
    {
        if (takeWord(u"not")) {
            if (++m_depth > 50) fail(QStringLiteral("\"not\" demais"));
            Node a = wrap(Node::Not, comparison());
            --m_depth;
            return a;
        }
        Node a = joined();
        static const struct
        {
            const char16_t *symbol;
            char16_t operation;
        } comparisons[] = {{u"<>", u'n'}, {u"<=", u'l'}, {u">=", u'g'}, {u"=", u'='}, {u"<", u'<'}, {u">", u'>'}};
        for (const auto &c : comparisons)
            if (take(c.symbol)) return join(c.operation, std::move(a), joined());
        return a;
    }
    Node joined()
    {
        Node a = sum();
        while (take(u"&")) a = join(u'&', std::move(a), sum());
        return a;
    }
    Node sum()
    {
        Node a = product();
        for (;;) {
            if (take(u"+")) a = join(u'+', std::move(a), product());
            else if (take(u"-")) a = join(u'-', std::move(a), product());
            else return a;
        }
    }
    Node product()
    {
        Node a = single();
        for (;;) {
            if (take(u"*")) a = join(u'*', std::move(a), single());
            else if (take(u"/")) a = join(u'/', std::move(a), single());
            else return a;
        }
    }

    Node single()
    {
        if (take(u"-")) {
            if (++m_depth > 50) fail(QStringLiteral("sinais demais"));
            Node a = wrap(Node::Negative, single());
            --m_depth;
            return a;
        }
        if (take(u"(")) {
            Node a = any();
            if (!take(u")")) fail(QStringLiteral("falta \")\""));
            return a;
        }
        skip();
        if (m_at >= m_text.size()) fail(QStringLiteral("falta um valor"));
        const QChar c = m_text[m_at];
        if (c == u'\'') return string();
        if (c.isDigit()) return number();
        if (c.isLetter() || c == u'_' || c == u'[') return named();
        fail(QStringLiteral("não entendi \"%1\"").arg(m_text.mid(m_at)));
    }

    Node string()
    {
        Node node;
        QString text;
        for (++m_at;; ++m_at) {
            if (m_at >= m_text.size()) fail(QStringLiteral("texto sem a aspa final"));
            if (m_text[m_at] == u'\'' && m_text.mid(++m_at, 1) != u"'") break; // two of them are one in the text
            text += m_text[m_at];
        }
        node.constant = text;
        return node;
    }

    Node number()
    {
        const qsizetype from = m_at;
        while (m_at < m_text.size() && (m_text[m_at].isDigit() || m_text[m_at] == u'.')) ++m_at;
        const QString digits = m_text.mid(from, m_at - from);
        bool valid = false;
        Node node;
        if (!digits.contains(u'.')) node.constant = digits.toLongLong(&valid);
        else {
            const double value = digits.toDouble(&valid);
            node.constant =
                digits.section(u'.', 1).size() <= 4 ? QVariant::fromValue(Money::fromDouble(value)) : QVariant(value);
        }
        if (!valid) fail(QStringLiteral("\"%1\" não é um número").arg(digits));
        return node;
    }

    Node named()
    {
        const qsizetype from = m_at;
        const bool bracketed = m_text[m_at] == u'['; // a name with other characters in it: [VEICULOS.CPF/CNPJ]
        if (bracketed && (m_at = m_text.indexOf(u']', from) + 1) == 0) fail(QStringLiteral("falta \"]\""));
        while (!bracketed && m_at < m_text.size()
               && (m_text[m_at].isLetterOrNumber() || m_text[m_at] == u'_' || m_text[m_at] == u'.'
                   || m_text[m_at] == u'$'))
            ++m_at;
        const QString name = bracketed ? m_text.mid(from + 1, m_at - from - 2) : m_text.mid(from, m_at - from);
        if (take(u"(")) return isTotal(name) ? total(name) : function(name);

        Node node;
        if (m_names.field(name, node.field)) node.kind = Node::Field;
        else if (name == u"Pages") {
            node.kind = Node::Total;
            node.total = m_names.total(name, {}, {});
        } else if ((node.variable = m_names.variable(name))) node.kind = Node::Variable;
        else if (name == u"Now" || name == u"Today") return function(name, false);
        else fail(QStringLiteral("não há campo ou variável \"%1\"").arg(name));
        return node;
    }

    Node total(const QString &name)
    {
        const qsizetype from = m_at;
        Expression argument;
        QString source;
        if (!take(u")")) {
            // Count(Notas) counts the rows of a dataset; anything else is worked out for each row.
            const qsizetype end = m_text.indexOf(u')', m_at);
            const QString inside = m_text.mid(from, end - from).trimmed();
            if (name.compare(u"Count", Qt::CaseInsensitive) == 0 && end > 0) {
                source = inside;
                m_at = end + 1;
            } else {
                if (m_inTotal) fail(QStringLiteral("um total dentro de outro"));
                auto tree = std::make_shared<Expression::Tree>();
                m_inTotal = true;
                tree->root = any();
                m_inTotal = false;
                if (!take(u")")) fail(QStringLiteral("falta \")\""));
                collect(tree->root, *tree);
                argument.m_root = &tree->root;
                argument.m_tree = std::move(tree);
            }
        }
        Node node;
        node.kind = Node::Total;
        node.total = m_names.total(name, std::move(argument), source);
        return node;
    }

    Node function(const QString &name, bool opened = true)
    {
        for (const Function &known : functions) {
            if (name.compare(QStringView(known.name), Qt::CaseInsensitive) != 0) continue;
            Node node;
            node.kind = Node::Function;
            node.function = known.run;
            if (opened && !take(u")")) {
                do node.arguments.push_back(any());
                while (take(u",") && node.arguments.size() < 4);
                if (!take(u")")) fail(QStringLiteral("falta \")\""));
            }
            if (node.arguments.size() < known.least || node.arguments.size() > known.most)
                fail(QStringLiteral("%1 recebe %2 valor(es)").arg(QStringView(known.name)).arg(known.most));
            return node;
        }
        fail(QStringLiteral("não há a função \"%1\"").arg(name));
    }

    const QString m_text;
    Expression::Names &m_names;
    qsizetype m_at = 0;
    int m_depth = 0;
    bool m_inTotal = false;
};

Expression Expression::parse(const QString &text, Names &names) { return ExpressionParser(text, names).run(); }

// ---- Totals -------------------------------------------------------------------------------------------------------

void Accumulator::add()
{
    if (m_kind == Kind::Count) {
        ++m_count;
        return;
    }
    const QVariant value = m_argument.evaluate();
    if (value.isNull()) return;
    const bool first = m_count++ == 0;
    if (first) m_value = value;
    else if (m_kind == Kind::Least || m_kind == Kind::Greatest) {
        const int order = Value::compare(value, m_value);
        if (m_kind == Kind::Least ? order < 0 : order > 0) m_value = value;
    } else m_value = Value::add(m_value, value);
}

void Accumulator::reset()
{
    m_value = {};
    m_count = 0;
}

QVariant Accumulator::value() const
{
    switch (m_kind) {
    case Kind::Count: return m_count;
    case Kind::Sum: return m_count ? m_value : QVariant(qlonglong(0));
    case Kind::Mean: return m_count ? calculate(u'/', m_value, m_count) : QVariant();
    default: return m_value;
    }
}
