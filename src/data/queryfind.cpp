#include "data/query_p.h"
#include "data/rowmatch.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include <algorithm>

// ---- Finding rows ------------------------------------------------------------------------------------------------

// What tells a row from the others: its key, or all that it says.
QByteArray Query::Private::identityOf(const Values &row) const
{
    QByteArray bytes;
    for (int column : identity) RowCodec::put(bytes, row[size_t(column)]);
    for (size_t i = 0; identity.empty() && i < query.storedColumns(); ++i)
        if (!query.m_columns[i].isBlob()) RowCodec::put(bytes, row[i]);
    return bytes;
}

std::optional<Sql> Query::Private::isRow(const Values &row) const
{
    if (identity.empty()) return std::nullopt;
    Sql sql;
    QStringList conditions;
    for (size_t i = 0; i < identity.size(); ++i) {
        const QString name = QStringLiteral("chave%1").arg(i);
        conditions << identityExpressions[qsizetype(i)] + QStringLiteral(" = :") + name;
        sql.values[name] = row[size_t(identity[i])];
    }
    sql.text = conditions.join(QStringLiteral(" and "));
    return sql;
}

std::optional<DataSet::Values> Query::Private::readRow(const Values &row) const
{
    const std::optional<Sql> key = isRow(row);
    return key ? runForOne(shown.single(*key)) : std::nullopt;
}

int Query::Private::placeOf(const Values &row) const
{
    const QByteArray wanted = identityOf(row);
    for (int i = 0; i < rows.size(); ++i) {
        const bool mayBe = identity.empty() || rows.value(i, size_t(identity[0])) == row[size_t(identity[0])];
        if (mayBe && identityOf(rows.at(i)) == wanted) return i;
    }
    return -1;
}

// Where a row that was there before stands now; -1 when it is gone. A neighbour would be the wrong one. Neither filter
// nor search box hides the current row: the record that was just saved stays on its page, between its neighbours. Those
// above it, the nearest first, may have left the filter as well.
int Query::Private::findRow(const Values &row, const QList<Values> &above)
{
    if (rows.size() == 1 && !more && identity.empty()) return 0;
    if (const int place = placeOf(row); place >= 0) return place;
    const std::optional<Sql> key = isRow(row);
    if ((!more && shown.search.isEmpty() && shown.filter.isEmpty()) || !key || !shown.select.isWhole()) return -1;
    std::optional<Values> found = runForOne(shown.unfiltered().composeOne(*key));
    if (!found) return -1;
    if (more) return standAhead(std::move(*found));
    int place = 0;
    for (auto near = above.begin(); near != above.end() && place == 0; ++near) place = placeOf(*near) + 1;
    rows.insert(place, *found);
    return place;
}

int Query::Private::standAhead(Values row)
{
    aheadRow = std::move(row);
    aheadOf = rows.size();
    return ahead;
}

// A row far down a stale list is asked for by its key; the list itself waits for who enters it.
bool Query::Private::locateAhead(const RowMatch &match)
{
    if (!more || !isKey(match)) return false;
    for (int row = 0; row < rows.size(); ++row)
        if (match([&](size_t column) { return cell(row, column); })) return false;
    const std::optional<BoundSql> sql = matching(match, false);
    std::optional<Values> found = sql ? runForOne(*sql) : std::nullopt;
    if (!found || !match([&](size_t column) { return (*found)[column]; })) return false;
    query.leaveEdit();
    query.m_nothingChosen = false;
    query.m_row = -1;
    currentAgain = standAhead(std::move(*found));
    query.setRow(currentAgain);
    return true;
}

bool Query::locate(const QVariantMap &values, int matching)
{
    if (!isActive()) return false;
    const RowMatch match(*this, values, matching);
    if (!match.isPossible()) return false;
    if (m_stale && matching == Exact && d->locateAhead(match)) return true;
    if (m_stale) refreshList();
    for (int row = 0; row < d->rows.size(); ++row)
        if (match([&](size_t column) { return d->cell(row, column); })) return moveTo(row);
    if (!d->more) return false;

    // The others stay where they are: the server looks.
    const std::optional<BoundSql> sql = d->matching(match, matching & StartsWith);
    if (!sql) return DataSet::locate(values, matching);
    std::optional<Values> found = d->firstOf(*sql, match);
    if (!found) return false;
    leaveEdit();
    m_nothingChosen = false;
    m_row = -1;
    setRow(d->standAhead(std::move(*found)));
    return true;
}

std::optional<DataSet::Values> Query::Private::firstOf(const BoundSql &sql, const RowMatch &match) const
{
    try {
        for (Statement statement = run(sql); statement.fetch();) {
            Values row = statement.row();
            if (match([&](size_t column) { return row[column]; })) return row; // the server takes "a" for "A"
        }
    } catch (const DatabaseError &error) {
        if (error.code() != DatabaseError::UnknownCharacter) throw; // and so in no row
    }
    return std::nullopt;
}

// For searching: only the one value is taken out of the row.
QVariant Query::Private::cell(int row, size_t column) const
{
    if (column >= query.storedColumns()) return query.valueAt(row, int(column));
    const QVariant value = rows.value(row, column);
    return value.typeId() == qMetaTypeId<BlobId>() ? query.storedValue(row, column) : value;
}

// The rows of the list that the server takes for matching, in their order; nothing when it can't be asked.
std::optional<BoundSql> Query::Private::matching(const RowMatch &match, bool startsWith) const
{
    if (!shown.select.isWhole()) return std::nullopt;
    Sql sql;
    QStringList conditions;
    for (const auto &[index, value] : match.wanted()) {
        if (index >= query.storedColumns()) return std::nullopt;
        const Column &column = query.m_columns[index];
        if (column.isBlob() || (startsWith && column.type != Column::Type::Text)) return std::nullopt;
        const QString name = QStringLiteral("valor%1").arg(conditions.size());
        const char *comparison = value.isNull() ? " is null" : startsWith ? " starting with :" : " = :";
        conditions << conditionName(shown, column.name) + QLatin1String(comparison)
                          + (value.isNull() ? QString() : name);
        sql.values[name] = value;
    }
    sql.text = conditions.join(QStringLiteral(" and "));
    return !startsWith && isKey(match) ? shown.composeOne(sql) : shown.compose(sql);
}

bool Query::Private::isKey(const RowMatch &match) const // at least
{
    return !identity.empty() && std::ranges::all_of(identity, [&](int column) {
        return std::ranges::any_of(match.wanted(), [&](const auto &wanted) { return int(wanted.first) == column; });
    });
}

// ---- Leafing -----------------------------------------------------------------------------------------------------

// Asks the server for the row before or after a given one: one term of the ordering at a time,
// which an index can answer.
class Query::Private::Neighbours
{
public:
    Neighbours(const Private &list, Step direction) : m_list(list)
    {
        static const QRegularExpression term(QStringLiteral("^(.*?)(?:\\s+(asc|desc)(?:ending)?)?$"),
                                             QRegularExpression::CaseInsensitiveOption);
        static const QRegularExpression unusual(QStringLiteral("^\\d+\\b|\\bnulls\\b|:"),
                                                QRegularExpression::CaseInsensitiveOption);
        if (list.identity.empty() || list.byPlace || !list.shown.select.isWhole()) return;
        const bool forward = direction == Step::Forward;
        std::vector<Term> terms;
        for (const QString &item : SqlText::list(list.shown.orderInForce())) {
            if (item.simplified().contains(unusual)) return;
            const QRegularExpressionMatch parts = term.match(item.simplified());
            const bool descends = parts.captured(2).compare(u"desc", Qt::CaseInsensitive) == 0;
            if (!item.isEmpty())
                terms.push_back({list.conditionName(list.shown, parts.captured(1)), forward != descends});
        }
        const bool keyRises = terms.empty() ? forward : terms.front().rises;
        for (const QString &key : list.identityExpressions) terms.push_back({key, keyRises, true});
        readValues(std::move(terms));
    }

    bool canBeAsked() const { return !m_terms.empty(); }

    std::optional<Values> next()
    {
        for (size_t term = m_terms.size(); term-- > 0;) {
            if (!advance(term)) continue;
            while (++term < m_terms.size())
                if (!begin(term)) return std::nullopt; // deleted this moment
            Values row(m_list.width());
            const size_t keys = m_list.identity.size();
            for (size_t i = 0; i < keys; ++i)
                row[size_t(m_list.identity[i])] = m_terms[m_terms.size() - keys + i].value;
            return m_list.readRow(row);
        }
        return std::nullopt;
    }

private:
    struct Term
    {
        QString expression;
        bool rises; // in the direction of the step; null is the lowest value
        bool isKey = false;
        QVariant value{};
    };

    void readValues(std::vector<Term> terms)
    {
        QStringList expressions;
        for (const Term &term : terms) expressions << term.expression;
        const QueryText whole = m_list.shown.unfiltered(); // the row may have left the filter
        Statement statement = m_list.run(whole.firstValue(expressions.join(u','), *m_list.isRow(m_list.aheadRow), {}));
        if (!statement.fetch()) return;
        const Values values = statement.row();
        for (size_t i = 0; i < terms.size(); ++i) terms[i].value = values[i];
        m_terms = std::move(terms);
    }

    bool begin(size_t term)
    {
        return m_terms[term].rises ? takeNull(term) || take(term, "is not null")
                                   : take(term, "is not null") || takeNull(term);
    }

    bool advance(size_t term)
    {
        const Term &own = m_terms[term];
        if (own.value.isNull()) return own.rises && take(term, "is not null");
        // A key that the ordering names itself is settled already.
        for (size_t i = 0; i < term; ++i)
            if (sameName(m_terms[i].expression, own.expression)) return false;
        return own.rises ? take(term, "> :vizinho") : take(term, "< :vizinho") || takeNull(term);
    }

    static bool sameName(QString a, QString b)
    {
        return a.remove(u'"').compare(b.remove(u'"'), Qt::CaseInsensitive) == 0;
    }

    bool takeNull(size_t term) { return !m_terms[term].isKey && take(term, "is null", false); }

    // The term's first value that passes the test, among the rows that agree in the terms before it.
    bool take(size_t term, const char *test, bool ordered = true)
    {
        Term &own = m_terms[term];
        Sql condition{own.expression + u' ' + QLatin1String(test), {{QStringLiteral("vizinho"), own.value}}};
        for (size_t i = 0; i < term; ++i) {
            const QString name = QStringLiteral("igual%1").arg(i);
            condition.text += QStringLiteral(" and %1 %2")
                                  .arg(m_terms[i].expression, m_terms[i].value.isNull() ? QStringLiteral("is null")
                                                                                        : QStringLiteral("= :") + name);
            condition.values[name] = m_terms[i].value;
        }
        const QString order = !ordered    ? QString()
                              : own.rises ? own.expression
                                          : own.expression + QStringLiteral(" desc");
        Statement statement = m_list.run(m_list.shown.firstValue(own.expression, condition, order));
        if (!statement.fetch()) return false;
        own.value = statement.row().front();
        return true;
    }

    const Private &m_list;
    std::vector<Term> m_terms; // those of the ordering, then the key
};

int Query::settle(int within)
{
    if (d->settling) return -1;
    const QScopedValueRollback settling(d->settling, true);
    const QByteArray wanted = d->identityOf(d->aheadRow);
    for (int &row = d->aheadOf; row < d->rows.size() || d->more;) {
        if (row == d->rows.size()) {
            if (row >= within) return -1;
            fetchMore(1000);
            if (m_row != ahead) return m_row; // the list had to be read anew
        } else if (d->identityOf(d->rows.at(row)) == wanted) {
            replaceRow(row, d->aheadRow); // it may have been changed since
            return m_row = row;
        } else {
            ++row;
        }
    }
    // No longer in the list: it stays above the row that follows it.
    Private::Neighbours below(*d, Step::Forward);
    const std::optional<Values> next = below.canBeAsked() ? below.next() : std::nullopt;
    const int place = next ? d->placeOf(*next) : -1;
    m_row = place < 0 ? d->rows.size() : place;
    d->rows.insert(m_row, d->aheadRow);
    emit rowInserted(m_row);
    return m_row;
}

bool Query::step(Step direction)
{
    leaveEdit();
    if (m_row == ahead) {
        if (Private::Neighbours neighbours(*d, direction); neighbours.canBeAsked()) {
            std::optional<Values> row = neighbours.next();
            if (!row) return false;
            const int place = d->placeOf(*row);
            m_row = -1;
            setRow(place >= 0 ? place : d->standAhead(std::move(*row)));
            return true;
        }
    }
    return direction == Step::Forward ? next() : previous();
}

bool Query::canStep(Step direction)
{
    if (m_row == ahead)
        if (Private::Neighbours neighbours(*d, direction); neighbours.canBeAsked())
            return neighbours.next().has_value();
    return direction == Step::Forward ? !atLast() : row() > 0;
}
