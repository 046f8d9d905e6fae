#include "base/money.h"

#include <cmath>

namespace {

using Wide = __int128;

qint64 divideToEven(Wide value, Wide divisor)
{
    if (divisor < 0) value = -value, divisor = -divisor;
    Wide quotient = value / divisor;
    const Wide rest = 2 * (value % divisor < 0 ? -(value % divisor) : value % divisor);
    if (rest > divisor || (rest == divisor && quotient % 2 != 0)) quotient += value < 0 ? -1 : 1;
    return qint64(quotient);
}

constexpr qint64 step[] = {10000, 1000, 100, 10, 1}; // the smallest amount of 0 to 4 places

QString plain(qint64 parts, int places, QChar point, bool grouped)
{
    const quint64 size = parts < 0 ? -quint64(parts) : quint64(parts);
    QString whole = QString::number(size / Money::unit);
    if (grouped)
        for (int at = int(whole.size()) - 3; at > 0; at -= 3) whole.insert(at, u'.');
    if (places > 0)
        whole += point + QString::number(size % Money::unit).rightJustified(4, u'0').left(places);
    return parts < 0 ? u'-' + whole : whole;
}

} // namespace

Money Money::fromDouble(double value)
{
    // A double holds 2.675 as 2.67499…: what lies within its own precision of a half is one.
    const double scaled = value * unit;
    const double below = std::floor(scaled);
    const double rest = scaled - below;
    const double slack = std::abs(scaled) * 4e-16 + 1e-9;
    qint64 parts = qint64(below);
    if (std::abs(rest - 0.5) <= slack) parts += parts % 2 != 0;
    else if (rest > 0.5) ++parts;
    return fromParts(parts);
}

std::optional<Money> Money::fromText(const QString &text)
{
    QString digits = text.trimmed();
    const bool negative = digits.startsWith(u'-');
    if (negative || digits.startsWith(u'+')) digits.remove(0, 1);

    const bool pointIsDecimal =
        !digits.contains(u',') && digits.count(u'.') == 1 && digits.size() - digits.indexOf(u'.') != 4;
    if (!pointIsDecimal) digits.remove(u'.').replace(u',', u'.');

    const qsizetype point = digits.indexOf(u'.');
    QString whole = point < 0 ? digits : digits.left(point);
    QString fraction = point < 0 ? QString() : digits.mid(point + 1);
    if (whole.isEmpty() && fraction.isEmpty()) return {};
    for (QChar c : whole + fraction)
        if (c < u'0' || c > u'9') return {};
    if (whole.size() > 14) return {};

    const QString kept = fraction.left(4).leftJustified(4, u'0');
    Wide parts = Wide(whole.isEmpty() ? 0 : whole.toLongLong()) * unit + kept.toLongLong();
    if (fraction.size() > 4) { // round what was cut off, halves to even
        const QString rest = fraction.mid(4);
        const bool half = rest[0] == u'5' && rest.count(u'0') == rest.size() - 1;
        if (half ? parts % 2 != 0 : rest[0] >= u'5') ++parts;
    }
    return fromParts(qint64(negative ? -parts : parts));
}

Money Money::rounded(int places) const
{
    return fromParts(divideToEven(m_parts, step[places]) * step[places]);
}

QString Money::toText(int places) const { return plain(rounded(places).m_parts, places, u',', true); }
QString Money::toPlain(int places, QChar point) const { return plain(rounded(places).m_parts, places, point, false); }

QString Money::toShortest(QChar point) const
{
    int places = 4;
    while (places > 0 && m_parts % step[places - 1] == 0) --places;
    return toPlain(places, point);
}

Money operator*(Money a, Money b) { return Money::fromParts(divideToEven(Wide(a.parts()) * b.parts(), Money::unit)); }
Money operator/(Money a, Money b) { return Money::fromParts(divideToEven(Wide(a.parts()) * Money::unit, b.parts())); }

Money Money::proportion(Money a, Money b, Money c, int places)
{
    return fromParts(divideToEven(Wide(a.parts()) * b.parts(), Wide(c.parts()) * step[places]) * step[places]);
}
