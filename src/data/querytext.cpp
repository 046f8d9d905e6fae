#include "data/querytext.h"

#include "base/ansi.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace {

QString inBrackets(const QString &condition) { return u'(' + condition + u')'; }

} // namespace

QString quotedName(const QString &name) { return u'"' + QString(name).replace(u'"', QStringLiteral("\"\"")) + u'"'; }

BoundSql QueryText::compose(const Sql &where, const std::vector<Sql> &more, const QString &order) const
{
    // A replaced WHERE may bring its own ORDER BY.
    const SqlSelect given = SqlSelect::parse(QStringLiteral("where ") + where.text);
    std::vector<Sql> conditions{{given.where, where.values}};
    conditions.insert(conditions.end(), more.begin(), more.end());
    std::erase_if(conditions, [](const Sql &condition) { return condition.isEmpty(); });

    SqlSelect sql = select;
    sql.order = !given.order.isEmpty() ? given.order : order;
    QStringList texts;
    for (const Sql &condition : conditions)
        texts << (conditions.size() > 1 ? inBrackets(condition.text) : condition.text);
    sql.where = texts.join(QStringLiteral(" and "));

    BoundSql bound{sql.text(), {}};
    const auto bind = [&](const QString &part, const QVariantMap &own) {
        for (const QString &name : SqlText::parameters(part).names) {
            const QVariant *value = SqlText::valueOf(name, own);
            if (!value) value = SqlText::valueOf(name, parameters);
            if (!value) bound.missing << name;
            bound.values.push_back(value ? *value : QVariant());
        }
    };
    for (const QString &part : {sql.before, sql.limit, sql.columns, sql.from}) bind(part, {});
    for (const Sql &condition : conditions) bind(condition.text, condition.values);
    for (const QString &part : {sql.group, sql.order, sql.after}) bind(part, {});
    return bound;
}

BoundSql QueryText::compose(const Sql &condition) const
{
    if (!searchedFrom.isEmpty()) {
        QueryText searched = *this;
        searched.select.from = std::exchange(searched.searchedFrom, {});
        return searched.compose(condition);
    }
    return compose(where.value_or(Sql{select.where, {}}), {filter, search, condition},
                   order.isEmpty() ? select.order : order);
}

BoundSql QueryText::composeOne(const Sql &key) const
{
    return compose(where.value_or(Sql{select.where, {}}), {filter, search, key}, {});
}

QueryText QueryText::unfiltered() const
{
    QueryText all = *this;
    all.filter = all.search = {};
    all.searchedFrom.clear();
    return all;
}

BoundSql QueryText::single(const Sql &key) const
{
    const bool joinsInWhere = SqlText::list(select.from).size() > 1; // "from A, B"
    QueryText one = *this;
    one.select.limit.clear();
    one.select.after.clear();
    return one.compose(joinsInWhere ? where.value_or(Sql{select.where, {}}) : Sql{}, {key}, {});
}

bool QueryText::whereOrders() const
{
    return where && !SqlSelect::parse(QStringLiteral("where ") + where->text).order.isEmpty();
}

QString QueryText::orderInForce() const
{
    if (whereOrders()) return SqlSelect::parse(QStringLiteral("where ") + where->text).order;
    return order.isEmpty() ? select.order : order;
}

BoundSql QueryText::firstValue(const QString &expression, const Sql &condition, const QString &by) const
{
    QueryText narrow = *this;
    narrow.select.limit = QStringLiteral("first 1");
    narrow.select.columns = expression;
    if (!searchedFrom.isEmpty()) narrow.select.from = searchedFrom;
    const Sql own = where ? Sql{SqlSelect::parse(QStringLiteral("where ") + where->text).where, where->values}
                          : Sql{select.where, {}};
    return narrow.compose(own, {filter, search, condition}, by);
}

QString QueryText::expression(const QString &column, const QString &table) const
{
    const auto isIt = [&](const QString &name) { return name.compare(column, Qt::CaseInsensitive) == 0; };
    static const QRegularExpression distinct(QStringLiteral(R"(^distinct\b\s*)"),
                                             QRegularExpression::CaseInsensitiveOption);
    for (const QString &item : SqlText::list(QString(select.columns).remove(distinct))) {
        const SqlColumn parts = SqlText::column(item);
        if (isIt(parts.alias)) return parts.expression;
    }
    for (const SqlTable &read : tables())
        if (read.name == table) return quotedName(read.alias) + u'.' + quotedName(column);
    return column;
}

void QueryText::addColumn(const QString &expression)
{
    if (select.columns.trimmed() == u"*") {
        QStringList all;
        for (const SqlTable &table : tables()) all << quotedName(table.alias) + QStringLiteral(".*");
        select.columns = all.join(QStringLiteral(", "));
    }
    select.columns += QStringLiteral(", ") + expression;
}

// ---- The search box ----------------------------------------------------------------------------------------------

namespace {

using Search = Query::Search;

// Papers show nota 4711 as 000.004.711, lorries the plate ABC1234 as ABC-1234, telephones d'Oeste as d’Oeste.
QString asStored(const QString &text, Search mode)
{
    static const QRegularExpression plate(QStringLiteral("^[A-Za-z]{3}-\\d\\w{0,3}$")),
        apostrophe(QStringLiteral("[’‘´`]")), printed(QStringLiteral("^\\d{3}(\\.\\d{3})+$"));
    if (plate.match(text).hasMatch()) return QString(text).remove(u'-');
    if (text.contains(apostrophe)) return QString(text).replace(apostrophe, QStringLiteral("'"));
    const bool number = mode == Search::Equals || printed.match(text).hasMatch();
    return number ? Column{.digits = Column::Digits::Number}.convert(text).toString() : text;
}

// Letter case and accents don't count, and %, _ are only characters. A beginning is found through the index, unlike
// that of a LIKE with a parameter.
std::vector<Sql> textCondition(const QString &expression, const QString &text, Search mode)
{
    const QString comparison = expression
                               + QLatin1String(mode == Search::StartsWith ? " starting with :"
                                               : mode == Search::Contains ? " containing :"
                                                                          : " = :");
    const Sql typed{comparison + QStringLiteral("texto"), {{QStringLiteral("texto"), text}}};
    const QString stored = asStored(text, mode);
    if (stored == text) return {typed};
    return {anyOf({typed, {comparison + QStringLiteral("guardado"), {{QStringLiteral("guardado"), stored}}}})};
}

qint64 highestOf(int digits)
{
    return digits <= 5 ? 32767 : digits <= 10 ? 2147483647 : std::numeric_limits<qint64>::max();
}

// "90.730" is looked for as 90730 in a column that is shown with points and stored without, and "(19) 3333" as 193333:
// not everybody writes a number as the mask does.
QString withoutMask(const QString &text, const Column &column)
{
    static const QRegularExpression day(QStringLiteral("^(0[1-9]|[12]\\d|3[01])(0[1-9]|1[0-2])((19|20)?\\d\\d)?$")),
        otherStrokes(QStringLiteral("^(\\d\\d?)[-. ](\\d\\d?)([-. ]|$)"));          // 31.12.2026
    if (column.type == Column::Type::Integer) return QString(text).remove(u'.');    // 1.234, or 000.071 in the list
    if (column.type == Column::Type::Date || column.type == Column::Type::DateTime) // a date field needs no strokes
        return QString(text)
            .replace(day, QStringLiteral("\\1/\\2/\\3"))
            .replace(otherStrokes, QStringLiteral("\\1/\\2/"));
    if (column.type != Column::Type::Text) return text;
    const QStringList masks = column.editMask.split(u'|');
    const auto storesDigitsOnly = [](const QString &mask) { return mask.section(u';', 1, 1) == u"0"; };
    if (!std::ranges::any_of(masks, storesDigitsOnly)) return column.convert(text).toString();
    QString plain = text;
    plain.removeIf([](QChar sign) { return QStringView(u".-/() ").contains(sign); });
    if (plain.startsWith(u"+55")) plain.remove(0, 3); // as a telephone shows who rings
    return plain.isEmpty() ? text : plain;
}

// 12 begins 12, 120 to 129, 1200 to 1299 ...: ranges that an index finds.
std::vector<Sql> numbersStartingWith(const QString &expression, qint64 start, int digits)
{
    const qint64 highest = highestOf(digits);
    std::vector<Sql> ranges;
    for (qint64 from = start, to = start; from <= highest; from *= 10, to = to * 10 + 9) {
        const QString first = QStringLiteral("de%1").arg(ranges.size());
        const QString last = QStringLiteral("ate%1").arg(ranges.size());
        ranges.push_back({QStringLiteral("%1 between :%2 and :%3").arg(expression, first, last),
                          {{first, qlonglong(from)}, {last, qlonglong(std::min(to, highest))}}});
        if (start == 0 || from > highest / 10) break;
    }
    return ranges;
}

// Amounts with more decimals are shown in cents: one of 311,836 is looked for as 311,84.
Money roundedAway(Money typed, const Column &column)
{
    return column.scale > 2 && typed.rounded(2) == typed ? Money::fromParts(50) : Money();
}

// 107,5 begins 107,50 to 107,5999, and 107 also 1.070 to 1.079,99: an index finds these, and each amount needn't be
// made a text. All at once, for the columns without one.
std::vector<Sql> amountsStartingWith(const QString &expression, const Column &column, const QString &text)
{
    const QString whole = text.section(u',', 0, 0), decimals = text.section(u',', 1);
    const qsizetype room = (column.size <= 5 ? 4 : column.size <= 10 ? 9 : 15) - column.scale;
    if (decimals.size() > column.scale) return {};
    const bool goesOn = !text.contains(u',') && !text.startsWith(u'0');
    std::vector<Sql> ranges;
    for (qsizetype more = 0; whole.size() + more <= room && (more == 0 || goesOn); ++more) {
        const QString first = QStringLiteral("de%1").arg(more), last = QStringLiteral("ate%1").arg(more);
        const QString from = whole + QString(more, u'0') + u',' + decimals.leftJustified(column.scale, u'0');
        const QString to = whole + QString(more, u'9') + u',' + decimals.leftJustified(column.scale, u'9');
        const Money least = column.convert(from).value<Money>();
        ranges.push_back(
            {QStringLiteral("%1 between :%2 and :%3").arg(expression, first, last),
             {{first, QVariant::fromValue(least - roundedAway(least, column))}, {last, column.convert(to)}}});
    }
    return ranges.empty() ? ranges : std::vector{anyOf(ranges)};
}

std::vector<Sql> exactCondition(const QString &expression, const Column &column, const QString &text)
{
    try {
        const QVariant value = column.convert(text);
        const bool isWholeInside = column.type == Column::Type::Integer || column.type == Column::Type::Money;
        if (isWholeInside && std::abs(value.toDouble()) * std::pow(10, column.scale) > double(highestOf(column.size)))
            return {};
        if (column.type == Column::Type::Money) {
            const Money typed = value.value<Money>(), away = roundedAway(typed, column);
            return {Sql{expression + QStringLiteral(" between :de and :ate"),
                        {{"de", QVariant::fromValue(typed - away)}, {"ate", QVariant::fromValue(typed + away)}}}};
        }
        if (column.type != Column::Type::DateTime)
            return {Sql{expression + QStringLiteral(" = :valor"), {{"valor", value}}}};
        const QDate day = value.toDate();
        return {Sql{expression + QStringLiteral(" >= :dia and ") + expression + QStringLiteral(" < :seguinte"),
                    {{"dia", day}, {"seguinte", day.addDays(1)}}}};
    } catch (const DatabaseError &) {
        return {}; // "abc" among numbers
    }
}

// 000123, as papers have it, is 123.
Sql numbersContaining(const QString &expression, const Column &column, const QString &text)
{
    const QString asText = QStringLiteral("cast(%1 as varchar(21))").arg(expression);
    std::vector<Sql> found = exactCondition(expression, column, text);
    found.push_back(textCondition(asText, text, Search::Contains).front());
    return anyOf(found);
}

} // namespace

Sql anyOf(const std::vector<Sql> &conditions)
{
    Sql any;
    QStringList texts;
    for (const Sql &condition : conditions) {
        texts << condition.text;
        any.values.insert(condition.values);
    }
    any.text = texts.isEmpty() ? QStringLiteral("1 = 0") : texts.join(QStringLiteral(" or "));
    return any;
}

std::vector<Sql> searchConditions(const QString &expression, const Column &column, const QString &typed,
                                  Query::Search mode)
{
    static const QRegularExpression digits(QStringLiteral("^\\d{1,18}$")),
        wholeDay(QStringLiteral("^\\d\\d?/\\d\\d?/(\\d{4}|(?!19|20)\\d\\d)$")), // 20 begins 2026
        loneDigit(QStringLiteral("\\b(\\d)(?=/)")), partOfADay(QStringLiteral("^(?!.*\\d{5})[\\d/]+$")),
        beginningOfADay(QStringLiteral("^([0-2]\\d?|3[01]?|[0-3]?\\d/[\\d/]*)$")),
        partOfAnAmount(QStringLiteral("^[-\\d.,]+$")), amount(QStringLiteral("^\\d+(,\\d*)?$"));
    const QString text = withoutMask(Column().convert(typed).toString(), column);
    if (Ansi::encode(text, '\0').contains('\0') || text.size() > 5000) return {};
    switch (column.type) {
    case Column::Type::Text:
        if (text.size() > column.size) return {};
        [[fallthrough]];
    case Column::Type::Memo: return textCondition(expression, text, mode);
    case Column::Type::Integer:
        if (mode == Search::Equals) return exactCondition(expression, column, text);
        if (!digits.match(text).hasMatch()) return {};
        if (mode == Search::StartsWith) return numbersStartingWith(expression, text.toLongLong(), column.size);
        return {numbersContaining(expression, column, text)};
    case Column::Type::Money:
    case Column::Type::Number:
        if (mode == Search::Equals) return exactCondition(expression, column, text);
        if (!partOfAnAmount.match(text).hasMatch()) return {};
        if (const QString plain = QString(text).remove(u'.');
            mode == Search::StartsWith && column.type == Column::Type::Money && amount.match(plain).hasMatch())
            return amountsStartingWith(expression, column, plain);
        return textCondition(QStringLiteral("replace(cast(%1 as varchar(40)), '.', ',')").arg(expression),
                             QString(text).remove(u'.'), mode);
    case Column::Type::Date:
    case Column::Type::DateTime:
        if (mode == Search::Equals || wholeDay.match(text).hasMatch()) return exactCondition(expression, column, text);
        // A name or a bill's number, when the list is in the order of its days: no row needs to be looked at.
        if (!(mode == Search::StartsWith ? beginningOfADay : partOfADay).match(text).hasMatch()) return {};
        return textCondition(
            QStringLiteral(
                "lpad(extract(day from %1), 2, '0') || '/' || lpad(extract(month from %1), 2, '0') || '/' || "
                "extract(year from %1)")
                .arg(expression),
            QString(text).replace(loneDigit, QStringLiteral("0\\1")), mode); // as the list shows it
    case Column::Type::Time:
        return textCondition(QStringLiteral("cast(%1 as varchar(13))").arg(expression), text, // 09:30 is a minute
                             mode == Search::Equals ? Search::StartsWith : mode);
    case Column::Type::Binary: break;
    }
    return {};
}
