#include "data/sqltext.h"

#include <algorithm>

namespace {

struct Token
{
    enum Kind { Word, Quoted, Text, Other } kind; // NAME, "Name", 'text', anything else
    QStringView text;
    qsizetype at;
    int depth; // brackets around it
    bool is(const char *word) const
    {
        return kind == Word && text.compare(QLatin1String(word), Qt::CaseInsensitive) == 0;
    }
    bool isName() const { return kind == Word || kind == Quoted; }
};

bool startsWord(QChar c) { return c.isLetter() || c == u'_'; }
bool inWord(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'$'; }

// Without blanks and comments.
std::vector<Token> tokens(QStringView sql)
{
    std::vector<Token> found;
    int depth = 0;
    for (qsizetype i = 0; i < sql.size();) {
        const QChar c = sql[i];
        qsizetype end = i + 1;
        if (c.isSpace()) {
            i = end;
            continue;
        }
        if (sql.mid(i, 2) == u"--" || sql.mid(i, 2) == u"/*") {
            const QStringView close = c == u'-' ? QStringView(u"\n") : QStringView(u"*/");
            const qsizetype last = sql.indexOf(close, i + 2);
            i = last < 0 ? sql.size() : last + close.size();
            continue;
        }
        Token::Kind kind = Token::Other;
        if (c == u'\'' || c == u'"') {
            while (end < sql.size() && (sql[end] != c || (end + 1 < sql.size() && sql[end + 1] == c)))
                end += sql[end] == c ? 2 : 1;
            end = std::min(end + 1, sql.size());
            kind = c == u'"' ? Token::Quoted : Token::Text;
        } else if (startsWord(c)) {
            while (end < sql.size() && inWord(sql[end])) ++end;
            kind = Token::Word;
        } else if (c.isDigit()) {
            while (end < sql.size() && (inWord(sql[end]) || sql[end] == u'.')) ++end;
        }
        if (c == u')') --depth;
        found.push_back({kind, sql.mid(i, end - i), i, depth});
        if (c == u'(') ++depth;
        i = end;
    }
    return found;
}

QString nameOf(const Token &token)
{
    if (token.kind != Token::Quoted) return token.text.toString().toUpper();
    return token.text.mid(1, token.text.size() - 2).toString().replace(QStringLiteral("\"\""), QStringLiteral("\""));
}

} // namespace

SqlSelect SqlSelect::parse(const QString &sql)
{
    SqlSelect parts;
    QString *const clauses[] = {&parts.before, &parts.columns, &parts.from, &parts.where,
                                &parts.group,  &parts.order,   &parts.after};
    const std::vector<Token> all = tokens(sql);
    // The clause that a word begins; a compound SELECT stays whole within `group`, for clauses only follow one another.
    const auto begins = [&](size_t i) {
        const auto next = [&](const char *word) { return i + 1 < all.size() && all[i + 1].is(word); };
        const Token &word = all[i];
        if (word.is("select")) return 1;
        if (word.is("from")) return i > 0 && all[i - 1].is("distinct") ? 0 : 2; // A IS DISTINCT FROM B
        if (word.is("where")) return 3;
        if ((word.is("group") && next("by")) || word.is("having") || word.is("plan") || word.is("union")) return 4;
        if (word.is("order") && next("by")) return 5;
        const bool locks = (word.is("for") && next("update")) || (word.is("with") && next("lock"));
        return locks || word.is("rows") || word.is("offset") || word.is("fetch") ? 6 : 0;
    };

    int current = 0;
    qsizetype from = 0;
    for (size_t i = 0; i < all.size(); ++i) {
        const int clause = all[i].depth == 0 && all[i].kind == Token::Word ? begins(i) : 0;
        if (clause <= current) continue;
        *clauses[current] = sql.mid(from, all[i].at - from).trimmed();
        current = clause;
        const bool keepsWord = clause == 4 || clause == 6;
        from = keepsWord ? all[i].at : clause == 5 ? all[i + 1].at + 2 : all[i].at + all[i].text.size();
    }
    *clauses[current] = sql.mid(from).trimmed();

    // FIRST and SKIP take a number, a :name or an expression in brackets.
    const std::vector<Token> list = tokens(parts.columns);
    size_t next = 0;
    while (next + 1 < list.size() && (list[next].is("first") || list[next].is("skip"))) {
        next += list[next + 1].text == u":" ? 3 : 2;
        while (next < list.size() && (list[next].depth > 0 || list[next].text == u")")) ++next;
    }
    if (next > 0 && next < list.size()) {
        parts.limit = parts.columns.left(list[next].at).trimmed();
        parts.columns = parts.columns.mid(list[next].at);
    }
    return parts;
}

QString SqlSelect::text() const
{
    QString sql = before.isEmpty() ? QString() : before + u'\n';
    sql += QStringLiteral("select ") + (limit.isEmpty() ? columns : limit + u' ' + columns);
    const auto add = [&](const char *word, const QString &clause) {
        if (!clause.isEmpty()) sql += u'\n' + QLatin1String(word) + clause;
    };
    add("from ", from);
    add("where ", where);
    add("", group);
    add("order by ", order);
    add("", after);
    return sql;
}

bool SqlSelect::hasTableRows() const
{
    const std::vector<Token> list = tokens(columns), rest = tokens(group);
    return !from.isEmpty() && !(!list.empty() && list[0].is("distinct")) && (rest.empty() || rest[0].is("plan"));
}

bool SqlSelect::isWhole() const { return hasTableRows() && limit.isEmpty() && after.isEmpty(); }

// ---- Changes -----------------------------------------------------------------------------------------------------

// A long memo is several texts joined (see SqlLiteral). What names a column or a function depends on where it runs.
bool SqlChange::isLiteral(const QString &value)
{
    static const char *const allowed[] = {"null", "x", "cast", "as", "blob", "sub_type", "text", "binary"};
    const std::vector<Token> all = tokens(value);
    return !all.empty() && std::ranges::none_of(all, [](const Token &token) {
        return token.isName() && std::ranges::none_of(allowed, [&](const char *word) { return token.is(word); });
    });
}

SqlChange SqlChange::parse(const QString &sql)
{
    const std::vector<Token> all = tokens(sql);
    const auto word = [&](size_t i, const char *text) { return i < all.size() && all[i].is(text); };
    SqlChange change;
    const size_t name = word(0, "update")                      ? 1
                        : word(0, "insert") && word(1, "into") ? 2
                        : word(0, "delete") && word(1, "from") ? 2
                                                               : 0;
    if (name == 0 || name >= all.size() || !all[name].isName()) return change;
    change.kind = word(0, "update") ? Update : word(0, "insert") ? Insert : Delete;
    change.table = change.alias = nameOf(all[name]);
    const bool named =
        name + 1 < all.size() && all[name + 1].isName() && !word(name + 1, "set") && !word(name + 1, "where");
    if (named && change.kind != Insert) change.alias = nameOf(all[name + 1]);

    // Where the outermost words and brackets stand.
    qsizetype set = -1, where = -1, end = sql.size();
    std::vector<std::pair<qsizetype, qsizetype>> brackets;
    for (size_t i = name + 1; i < all.size(); ++i) {
        if (all[i].depth != 0) continue;
        const qsizetype after = all[i].at + all[i].text.size();
        if (all[i].is("set") && set < 0) set = after;
        if (all[i].is("where") && where < 0) where = after;
        if (all[i].text == u"(") brackets.emplace_back(after, after);
        if (all[i].text == u")" && !brackets.empty()) brackets.back().second = all[i].at;
        if (all[i].text == u";") end = all[i].at;
    }
    const auto part = [&](qsizetype from, qsizetype to) { return sql.mid(from, to - from).trimmed(); };
    if (where >= 0) change.where = part(where, end);
    if (change.kind == Update && set >= 0) {
        for (const QString &item : SqlText::list(part(set, where < 0 ? end : where - 5))) {
            const qsizetype equals = item.indexOf(u'=');
            change.values.emplace_back(SqlText::column(item.left(equals)).alias, item.mid(equals + 1).trimmed());
        }
    } else if (change.kind == Insert && brackets.size() == 2) {
        const QStringList columns = SqlText::list(part(brackets[0].first, brackets[0].second)),
                          values = SqlText::list(part(brackets[1].first, brackets[1].second));
        for (qsizetype i = 0; i < std::min(columns.size(), values.size()); ++i)
            change.values.emplace_back(SqlText::column(columns[i]).alias, values[i]);
    }
    return change;
}

const QString *SqlChange::value(const QString &column) const
{
    const auto found = std::ranges::find(values, column, &std::pair<QString, QString>::first);
    return found == values.end() ? nullptr : &found->second;
}

std::optional<QStringList> SqlChange::row(const QStringList &key) const
{
    std::vector<std::pair<QString, QString>> equalities = values;
    if (kind != Insert) {
        equalities.clear();
        const QString all = where + " and";
        for (qsizetype from = 0; const Token &token : tokens(all)) {
            if (token.depth != 0 || !token.is("and")) continue;
            const QString condition = where.mid(from, token.at - from);
            const qsizetype equals = condition.indexOf(u'=');
            if (equals > 0)
                equalities.emplace_back(SqlText::column(condition.left(equals)).alias,
                                        condition.mid(equals + 1).trimmed());
            from = token.at + 3;
        }
    }
    QStringList row;
    for (const QString &column : key) {
        const auto found = std::ranges::find(equalities, column, &std::pair<QString, QString>::first);
        if (found == equalities.end() || !isLiteral(found->second)) return {};
        row << found->second;
    }
    return row.isEmpty() ? std::nullopt : std::optional(row);
}

std::vector<SqlTable> SqlText::tables(const QString &from)
{
    std::vector<SqlTable> found;
    const std::vector<Token> all = tokens(from);
    bool expected = true;
    for (size_t i = 0; i < all.size(); ++i) {
        if (all[i].depth != 0) continue;
        if (all[i].is("join") || all[i].text == u",") {
            expected = true;
            continue;
        }
        if (!expected || !all[i].isName()) continue;
        expected = false;
        SqlTable table{nameOf(all[i]), nameOf(all[i])};
        size_t next = i + 1;
        while (next < all.size() && (all[next].depth > 0 || all[next].text == u"(" || all[next].text == u")"))
            ++next; // a procedure's
        if (next < all.size() && all[next].is("as")) ++next;
        static const char *const notAliases[] = {"left",    "right", "full", "inner", "cross",
                                                 "natural", "join",  "on",   "using"};
        if (next < all.size() && all[next].isName()
            && std::none_of(
                std::begin(notAliases), std::end(notAliases), [&](const char *word) { return all[next].is(word); })) {
            table.alias = nameOf(all[next]);
            i = next;
        }
        found.push_back(table);
    }
    return found;
}

QString SqlText::joinedFirst(const QString &from, const QString &alias)
{
    const std::vector<Token> all = tokens(from);
    const auto beginsJoin = [&](size_t i) {
        static const char *const words[] = {"left", "right", "full", "inner", "cross", "natural", "join"};
        return all[i].depth == 0 && std::ranges::any_of(words, [&](const char *word) { return all[i].is(word); });
    };
    std::vector<size_t> joins; // where each begins
    for (size_t i = 0; i < all.size(); ++i) {
        if (all[i].depth == 0 && all[i].text == u",") return from;
        if (beginsJoin(i) && (i == 0 || !beginsJoin(i - 1))) joins.push_back(i);
    }
    const std::vector<SqlTable> read = tables(from);
    if (joins.empty() || read.size() != joins.size() + 1) return from;
    for (size_t join = 0; join < joins.size(); ++join) {
        if (read[join + 1].alias != alias) continue;
        const size_t begin = joins[join], end = join + 1 < joins.size() ? joins[join + 1] : all.size();
        if (!all[begin].is("left") || !all[begin + 1].is("join")) return from;
        size_t on = begin;
        while (on < end && !all[on].is("on") && all[on].text != u"(") ++on;
        if (on == end || !all[on].is("on")) return from; // a procedure
        for (size_t i = on + 1; i < end; ++i) {          // A.X = B.Y and ...
            if (!all[i].isName() || all[i].is("and") || all[i - 1].text == u".") continue;
            const bool isTable = i + 1 < end && all[i + 1].text == u".";
            if (!isTable || (nameOf(all[i]) != alias && nameOf(all[i]) != read.front().alias)) return from;
        }
        const auto at = [&](size_t token) { return token < all.size() ? all[token].at : from.size(); };
        const qsizetype first = at(joins.front());
        return from.left(first) + from.mid(at(begin + 1), at(end) - at(begin + 1)).trimmed() + u' '
               + from.mid(first, at(begin) - first) + from.mid(at(end));
    }
    return from;
}

SqlColumn SqlText::column(const QString &item)
{
    const std::vector<Token> all = tokens(item);
    if (all.empty() || !all.back().isName()) return {item, {}};
    const Token &last = all.back();
    if (all.size() == 1 || all[all.size() - 2].text == u".") return {item, nameOf(last)};
    const Token &before = all[all.size() - 2];
    const bool endsExpression = before.kind != Token::Other || before.text == u")" || before.text[0].isDigit();
    if (!endsExpression || last.is("end")) return {item, {}};
    return {item.left(before.is("as") ? before.at : last.at).trimmed(), nameOf(last)};
}

QStringList SqlText::list(const QString &text)
{
    QStringList parts;
    qsizetype from = 0;
    for (const Token &token : tokens(text)) {
        if (token.depth != 0 || token.text != u",") continue;
        parts << text.mid(from, token.at - from).trimmed();
        from = token.at + 1;
    }
    const QString last = text.mid(from).trimmed();
    if (!last.isEmpty()) parts << last;
    return parts;
}

QStringList SqlText::statements(const QString &script)
{
    QStringList found;
    QString end = QStringLiteral(";");
    qsizetype from = 0;
    for (const Token &token : tokens(script)) {
        if (token.at < from || QStringView(script).mid(token.at, end.size()) != end) continue;
        const QString statement = script.mid(from, token.at - from).trimmed();
        from = token.at + end.size();
        const std::vector<Token> words = tokens(statement);
        if (words.size() > 2 && words[0].is("set") && words[1].is("term")) end = statement.mid(words[2].at).trimmed();
        else if (!words.empty()) found << statement;
    }
    const QString last = script.mid(from).trimmed();
    if (!tokens(last).empty()) found << last;
    return found;
}

SqlText::Parameters SqlText::parameters(const QString &sql)
{
    Parameters result;
    result.text = replaceParameters(sql, [&](const QString &name) {
        result.names << name;
        return QStringLiteral("?");
    });
    return result;
}

std::vector<qsizetype> SqlText::equalledPlaces(const SqlSelect &select)
{
    // Without a plain column it may be a sum, and of nothing, too, that is a row.
    const QStringList columns = list(select.columns);
    const bool listsRows = std::ranges::any_of(columns, [](const QString &item) {
        return std::ranges::all_of(
            tokens(item), [](const Token &part) { return part.isName() || part.text == u"." || part.text == u"*"; });
    });
    const std::vector<Token> all = tokens(select.where);
    const bool isOneChain = std::ranges::none_of(
        all, [](const Token &token) { return token.depth == 0 && (token.is("or") || token.is("case")); });
    if (!select.hasTableRows() || !listsRows || !isOneChain) return {};

    std::vector<qsizetype> found;
    const QString before = select.before + u' ' + select.limit + u' ' + select.columns + u' ' + select.from;
    qsizetype place = parameters(before).names.size();
    for (size_t from = 0, i = 0; i <= all.size(); ++i) {
        if (i < all.size() && all[i].text == u":") ++place;
        if (i < all.size() && (all[i].depth > 0 || !all[i].is("and"))) continue;
        // NAME = :x, or TABLE.NAME = :x
        const size_t length = i - from;
        if ((length == 4 || (length == 6 && all[from + 1].text == u".")) && all[from].isName() && all[i - 4].isName()
            && all[i - 3].text == u"=" && all[i - 2].text == u":")
            found.push_back(place - 1);
        from = i + 1;
    }
    return found;
}

QString SqlText::replaceParameters(const QString &sql, const std::function<QString(const QString &)> &replacement)
{
    QString text;
    qsizetype from = 0;
    const std::vector<Token> all = tokens(sql);
    const bool isBlock = all.size() > 1 && all[0].is("execute") && all[1].is("block");
    const bool definesCode = all.size() > 1 && (all[0].is("create") || all[0].is("recreate") || all[0].is("alter"));
    for (size_t i = 0; i + 1 < all.size() && !definesCode; ++i) {
        if (isBlock && all[i].depth == 0 && all[i].is("as")) break; // its own variables follow
        if (all[i].text != u":" || !all[i + 1].isName() || all[i + 1].at != all[i].at + 1) continue;
        text += sql.mid(from, all[i].at - from) + replacement(nameOf(all[i + 1]));
        from = all[i + 1].at + all[i + 1].text.size();
    }
    return text + sql.mid(from);
}

const QVariant *SqlText::valueOf(const QString &name, const QVariantMap &values)
{
    for (auto value = values.begin(); value != values.end(); ++value)
        if (name.compare(value.key(), Qt::CaseInsensitive) == 0) return &*value;
    return nullptr;
}

std::logic_error SqlText::missingValue(const QString &name, const QString &sql)
{
    return std::logic_error("no value for :" + name.toStdString() + " in " + sql.simplified().left(300).toStdString());
}
