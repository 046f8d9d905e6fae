#include "base/money.h"

#include <QList>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace {

using Wide = __int128;

constexpr const char *tooLarge = "O valor é grande demais.";

Money checked(Wide parts)
{
    if (parts != qint64(parts)) throw std::overflow_error(tooLarge);
    return Money::fromParts(qint64(parts));
}

Wide divideToEven(Wide value, Wide divisor)
{
    if (divisor == 0) throw std::domain_error("Divisão por zero.");
    if (divisor < 0) value = -value, divisor = -divisor;
    Wide quotient = value / divisor;
    const Wide rest = 2 * (value % divisor < 0 ? -(value % divisor) : value % divisor);
    if (rest > divisor || (rest == divisor && quotient % 2 != 0)) quotient += value < 0 ? -1 : 1;
    return quotient;
}

constexpr qint64 step[] = {10000, 1000, 100, 10, 1}; // the smallest amount of 0 to 4 places

QString plain(qint64 parts, int places, QChar point, bool grouped)
{
    const quint64 size = parts < 0 ? -quint64(parts) : quint64(parts);
    QString whole = QString::number(size / Money::unit);
    if (grouped)
        for (int at = int(whole.size()) - 3; at > 0; at -= 3) whole.insert(at, u'.');
    if (places > 0) whole += point + QString::number(size % Money::unit).rightJustified(4, u'0').left(places);
    return parts < 0 ? u'-' + whole : whole;
}

bool isDigits(QStringView text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

QStringView withoutSign(QStringView text)
{
    return text.startsWith(u'-') || text.startsWith(u'+') ? text.mid(1) : text;
}

// Digits with at most one point among them.
bool isPlain(QStringView digits)
{
    const qsizetype point = digits.indexOf(u'.');
    if (point < 0) return !digits.isEmpty() && isDigits(digits);
    return digits.size() > 1 && isDigits(digits.left(point)) && isDigits(digits.mid(point + 1));
}

// "1.234.567", but neither "0.500" nor "1234.567".
bool isGrouped(QStringView whole)
{
    const QList<QStringView> groups = whole.split(u'.');
    const QStringView first = groups.front();
    return groups.size() > 1 && !first.isEmpty() && first.size() <= 3 && first[0] != u'0'
           && std::all_of(groups.begin() + 1, groups.end(), [](QStringView group) { return group.size() == 3; });
}

[[maybe_unused]] const bool convertible =
    QMetaType::registerConverter<Money, QString>([](Money amount) { return amount.toShortest(u','); })
    && QMetaType::registerConverter<Money, double>([](Money amount) { return amount.toDouble(); })
    && QMetaType::registerConverter<Money, qlonglong>([](Money amount) { return amount.whole(); })
    && QMetaType::registerConverter<Money, int>([](Money amount) { return int(amount.whole()); });

} // namespace

void Money::throwOverflow() { throw std::overflow_error(tooLarge); }

Money Money::fromDouble(double value)
{
    check(!(std::abs(value) < 9e14));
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

std::optional<QString> Money::typedToPlain(const QString &text)
{
    QString number = text.trimmed();
    const QStringView whole = withoutSign(QStringView(number).left(number.indexOf(u',')));
    if (isGrouped(whole)) {
        if (number.contains(u',') && number.lastIndexOf(u'.') > number.indexOf(u',')) return {};
        number.remove(u'.');
    }
    number.replace(u',', u'.');
    return isPlain(withoutSign(number)) ? std::optional(number) : std::nullopt;
}

std::optional<Money> Money::fromText(const QString &text)
{
    const std::optional<QString> number = typedToPlain(text);
    return number ? fromPlain(*number) : std::nullopt;
}

std::optional<Money> Money::fromPlain(const QString &text)
{
    const QString number = text.trimmed();
    const bool negative = number.startsWith(u'-');
    const QString digits = withoutSign(number).toString();
    if (!isPlain(digits)) return {};
    const QString whole = digits.section(u'.', 0, 0), fraction = digits.section(u'.', 1);
    if (whole.toDouble() >= 1e14) return {};

    const QString kept = fraction.left(4).leftJustified(4, u'0');
    Wide parts = Wide(whole.isEmpty() ? 0 : whole.toLongLong()) * unit + kept.toLongLong();
    if (fraction.size() > 4) { // round what was cut off, halves to even
        const QString rest = fraction.mid(4);
        const bool half = rest[0] == u'5' && rest.count(u'0') == rest.size() - 1;
        if (half ? parts % 2 != 0 : rest[0] >= u'5') ++parts;
    }
    return fromParts(qint64(negative ? -parts : parts));
}

Money Money::rounded(int places) const { return checked(divideToEven(m_parts, step[places]) * step[places]); }

QString Money::toText(int places) const { return plain(rounded(places).m_parts, places, u',', true); }
QString Money::toPlain(int places, QChar point) const { return plain(rounded(places).m_parts, places, point, false); }

QString Money::toShortest(QChar point) const
{
    int places = 4;
    while (places > 0 && m_parts % step[places - 1] == 0) --places;
    return toPlain(places, point);
}

Money operator*(Money a, Money b) { return checked(divideToEven(Wide(a.parts()) * b.parts(), Money::unit)); }
Money operator/(Money a, Money b) { return checked(divideToEven(Wide(a.parts()) * Money::unit, b.parts())); }

Money Money::proportion(Money a, Money b, Money c, int places)
{
    return checked(divideToEven(Wide(a.parts()) * b.parts(), Wide(c.parts()) * step[places]) * step[places]);
}
