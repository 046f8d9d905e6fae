#include "ui/mask.h"

#include <algorithm>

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
}

Mask::Mask(const QString &masks, const QString &text) : Mask()
{
    const QStringList all = masks.split(u'|');
    if (all.size() == 1) {
        *this = Mask(masks);
        return;
    }
    if (std::any_of(text.begin(), text.end(), [](QChar c) { return c.isLetter(); })) return;
    const auto digits = std::count_if(text.begin(), text.end(), [](QChar c) { return c.isDigit(); });
    qsizetype most = 0;
    for (const QString &one : all) {
        const Mask mask(one);
        most = std::max(most, mask.openPlaces());
        if (mask.openPlaces() != digits) continue;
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
    default: return c >= u'0' && c <= u'9';
    }
}

QString Mask::typed(const QString &text) const
{
    if (isEmpty()) return text;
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
    if (isEmpty()) return text;
    const QString characters = typed(text);
    const qsizetype before = cursor ? typed(text.left(*cursor)).size() : 0;
    QString result;
    qsizetype next = 0;
    for (int place = 0; place < m_places.size() && next < characters.size(); ++place) {
        result += m_open[place] ? characters[next++] : m_places[place];
        if (cursor && next == before && m_open[place]) *cursor = int(result.size());
    }
    if (cursor && before == 0) *cursor = 0;
    return result;
}
