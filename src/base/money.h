// Money and other measured amounts (weights, rates, quantities): exact to four decimal places. A result beyond its
// range throws std::overflow_error, a division by zero std::domain_error.
#pragma once

#include <QMetaType>
#include <QString>

#include <compare>
#include <concepts>
#include <optional>

class Money
{
public:
    static constexpr qint64 unit = 10000; // ten-thousandths in 1,00

    constexpr Money() = default;
    template <std::integral Whole> constexpr Money(Whole whole)
    {
        check(__builtin_mul_overflow(+whole, unit, &m_parts));
    }
    template <std::floating_point Inexact>
    Money(Inexact) = delete; // 12 % of an amount is proportion(amount, 12, 100); 0,12 is fromCents(12)
    static constexpr Money fromParts(qint64 tenThousandths)
    {
        Money m;
        m.m_parts = tenThousandths;
        return m;
    }
    static constexpr Money fromCents(qint64 cents)
    {
        Money m;
        check(__builtin_mul_overflow(cents, 100, &m.m_parts));
        return m;
    }
    static Money fromDouble(double value); // to four places, halves to even

    // What a person types: "1.234,56", "1234,5", "-10". Points divide thousands where they can ("1.500"); elsewhere a
    // single one is the decimal point ("0.500", "1234.56"). Nothing when the text is no number ("1.2.3").
    static std::optional<Money> fromText(const QString &text);
    // What a file holds: "1234.56"; "1.500" is one and a half.
    static std::optional<Money> fromPlain(const QString &text);
    static std::optional<QString> typedToPlain(const QString &text); // the rule of fromText, for finer numbers

    constexpr qint64 parts() const { return m_parts; }
    double toDouble() const { return double(m_parts) / unit; }
    constexpr qint64 whole() const { return m_parts / unit; } // the fraction dropped
    qint64 cents() const { return rounded(2).m_parts / 100; } // halves to even
    Money rounded(int places) const;                          // halves to even, 0 to 4 places

    QString toText(int places = 2) const;                  // "1.234,56"
    QString toPlain(int places, QChar point = u'.') const; // "1234.56": files, XML
    QString toShortest(QChar point = u'.') const;          // "12.5": SQL, notes

    constexpr bool isZero() const { return m_parts == 0; }
    constexpr auto operator<=>(const Money &) const = default;
    constexpr Money operator-() const { return Money() -= *this; }
    constexpr Money &operator+=(Money o)
    {
        check(__builtin_add_overflow(m_parts, o.m_parts, &o.m_parts));
        return *this = o;
    }
    constexpr Money &operator-=(Money o)
    {
        check(__builtin_sub_overflow(m_parts, o.m_parts, &o.m_parts));
        return *this = o;
    }
    friend constexpr Money operator+(Money a, Money b) { return a += b; }
    friend constexpr Money operator-(Money a, Money b) { return a -= b; }
    friend Money operator*(Money a, Money b); // to four places, halves to even
    friend Money operator/(Money a, Money b); // likewise
    // a × b / c rounded once, at the end: 150,00 for 1000 kg, so much for 120,5 kg.
    static Money proportion(Money a, Money b, Money c, int places = 4);

private:
    static constexpr void check(bool overflow)
    {
        if (overflow) throwOverflow();
    }
    [[noreturn]] static void throwOverflow();

    qint64 m_parts = 0;
};

// In a QVariant, toString() gives "150,75", toDouble() the amount and toLongLong() its whole().
Q_DECLARE_METATYPE(Money)
