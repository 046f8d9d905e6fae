#include "ui/mask.h"

#include "base/rotinas.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

bool isDigit(QChar c) { return c >= u'0' && c <= u'9'; }
bool isSeparator(QChar c) { return QStringView(u"/:.,- ").contains(c); }

} // namespace

Mask::Mask(const QString &mask)
{
    const QStringList parts = mask.split(u';');
    m_keepsLiterals = parts.value(1) != u"0";
    const QString &places = parts.first();
    for (qsizetype i = 0; i < places.size(); ++i) {
        const bool quoted = places[i] == u'\\' && i + 1 < places.size();
        if (quoted) ++i;
        else if (QStringView(u"!<>").contains(places[i])) continue;
        m_places += places[i];
        m_open << (!quoted && QStringView(u"90#LlAaCc").contains(places[i]));
    }
    static const QRegularExpression dateOrTime(QStringLiteral("^[90]{2,4}([/: ][90]{2,4})+$")),
        separator(QStringLiteral("[/: ]"));
    if (!dateOrTime.match(m_places).hasMatch()) return;
    for (const QString &group : m_places.split(separator)) m_groups << int(group.size());
    m_separators = QString(m_places).removeIf(isDigit);
}

Mask::Mask(const QString &masks, const QString &text) : Mask()
{
    const QStringList all = masks.split(u'|');
    if (all.size() == 1) {
        *this = Mask(masks);
        return;
    }
    if (TemLetras(text)) return;
    const QString digits = SoNumeros(text);
    if (masks.startsWith(u'(') && digits.startsWith(u'0')) return; // a telephone's, but this one has no area code
    qsizetype most = 0;
    for (const QString &one : all) {
        const Mask mask(one);
        most = std::max(most, mask.openPlaces());
        if (mask.openPlaces() != digits.size()) continue;
        *this = mask;
        return;
    }
    *this = Mask(QString(most, u'9') + QStringLiteral(";0"));
}

bool Mask::takes(int place, QChar c) const
{
    switch (m_places[place].toUpper().unicode()) {
    case u'L': return c.isLetter();
    case u'A': return c.isLetterOrNumber();
    case u'C': return true;
    default: return isDigit(c);
    }
}

QString Mask::sample() const
{
    QString sample = m_places;
    for (int place = 0; place < m_places.size(); ++place)
        if (m_open[place]) sample[place] = takes(place, u'A') ? u'M' : u'0';
    return sample;
}

// Letters count only where the mask takes some: "Tel. 3133334444" is a telephone number.
bool Mask::fits(const QString &text) const
{
    if (isEmpty()) return true;
    if (hasGroups()) return text.isEmpty() || !grouped(text, nullptr).isNull();
    bool letters = false;
    for (int place = 0; place < m_places.size(); ++place) letters = letters || (m_open[place] && takes(place, u'A'));
    const auto count = [letters](const QString &of) {
        return std::count_if(of.begin(), of.end(),
                             [letters](QChar c) { return isDigit(c) || (letters && c.isLetter()); });
    };
    return count(placed(text)) == count(text);
}

QString Mask::typed(const QString &text) const { return isEmpty() || !fits(text) ? text : placed(finished(text)); }

QString Mask::placed(const QString &text) const
{
    QString result;
    qsizetype next = 0;
    for (int place = 0; place < m_places.size() && next < text.size(); ++place) {
        if (!m_open[place]) {
            if (text[next] == m_places[place]) ++next;
            continue;
        }
        while (next < text.size() && !takes(place, text[next])) ++next;
        if (next < text.size()) result += text[next++];
    }
    return result;
}

QString Mask::shown(const QString &text, int *cursor) const
{
    if (isEmpty() || !fits(text)) return text;
    if (hasGroups()) return grouped(text, cursor);
    const QString characters = placed(text);
    const qsizetype before = cursor ? placed(text.left(*cursor)).size() : 0;
    QString result;
    qsizetype next = 0;
    for (int place = 0; place < m_places.size() && next < characters.size(); ++place) {
        result += m_open[place] ? characters[next++] : m_places[place];
        if (cursor && next == before && m_open[place]) *cursor = int(result.size());
    }
    if (cursor && before == 0) *cursor = 0;
    return result;
}

// ---- Dates and times ------------------------------------------------------------------------------------------------

// Each digit stays in the group in which it was typed, also while another is being corrected: "05//2026".
QString Mask::grouped(const QString &text, int *cursor) const
{
    QString result = QStringLiteral("");
    qsizetype group = 0;
    int digits = 0, moved = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const bool digit = isDigit(text[i]), last = group == m_groups.size() - 1;
        const bool more = std::any_of(text.begin() + i, text.end(), isDigit);
        const bool ends = digit ? digits == m_groups[group]
                                : isSeparator(text[i]) && (digits > 0 ? more || !last : more && text[i] != u' ');
        if (ends && last) return {};
        if (ends) result += m_separators[group++], digits = 0;
        if (digit) result += text[i], ++digits;
        if (cursor && i < *cursor) moved = int(result.size());
    }
    if (cursor) *cursor = moved;
    return result;
}

QString Mask::finished(const QString &text) const
{
    if (!hasGroups() || !fits(text)) return text;
    // "130" may mean 1:30 or 13:00, so single minutes at the end stay single, and are no time.
    static const QRegularExpression single(QStringLiteral(R"((?<!\d)(\d)(?=[/:])|(?<=^\d/|^\d\d/)(\d)$)"));
    return grouped(text, nullptr).replace(single, QStringLiteral("0\\1\\2"));
}

Mask::Range Mask::replacedBy(QChar key, const QString &text, int cursor) const
{
    const auto digitAt = [&](int at) { return at >= 0 && at < text.size() && isDigit(text[at]); };
    int from = cursor, to = cursor;
    while (digitAt(from - 1)) --from;
    while (digitAt(to)) ++to;
    if (isSeparator(key) && cursor == from && from > 0) return {from - 1, 1}; // the group has ended already
    if (isSeparator(key)) return {cursor, cursor > from && to < text.size() ? to - cursor + 1 : 0};
    const qsizetype group = text.left(from).removeIf(isDigit).size();
    if (!isDigit(key) || to - from < m_groups.value(group) || cursor == text.size()) return {cursor, 0};
    return cursor < to ? Range{cursor, 1} : replacedBy(key, text, cursor + 1);
}
