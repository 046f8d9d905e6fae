// Money and other measured amounts (weights, rates, quantities): exact to four decimal places.
#pragma once

#include <QMetaType>
#include <QString>

#include <compare>
#include <optional>

class Money
{
public:
    static constexpr qint64 unit = 10000; // ten-thousandths in 1,00

    constexpr Money() = default;
    constexpr Money(int whole) : m_parts(whole * unit) {}
    static constexpr Money fromParts(qint64 tenThousandths) { Money m; m.m_parts = tenThousandths; return m; }
    static constexpr Money fromCents(qint64 cents) { return fromParts(cents * 100); }
    static Money fromDouble(double value); // to four places, halves to even

    // Reads what a person types or a file holds: "1.234,56", "1234,5", "-10", "1234.56" (a single point followed by
    // anything but three digits is a decimal point). Nothing when the text is no number.
    static std::optional<Money> fromText(const QString &text);

    constexpr qint64 parts() const { return m_parts; }
    double toDouble() const { return double(m_parts) / unit; }
    qint64 cents() const { return rounded(2).m_parts / 100; } // halves to even
    Money rounded(int places) const;                          // halves to even, 0 to 4 places

    QString toText(int places = 2) const; // "1.234,56"
    QString toPlain(int places, QChar point = u'.') const; // "1234.56": files, XML
    QString toShortest(QChar point = u'.') const;          // "12.5": SQL, notes

    constexpr bool isZero() const { return m_parts == 0; }
    constexpr auto operator<=>(const Money &) const = default;
    constexpr Money operator-() const { return fromParts(-m_parts); }
    constexpr Money &operator+=(Money o) { m_parts += o.m_parts; return *this; }
    constexpr Money &operator-=(Money o) { m_parts -= o.m_parts; return *this; }
    friend constexpr Money operator+(Money a, Money b) { return a += b; }
    friend constexpr Money operator-(Money a, Money b) { return a -= b; }
    friend Money operator*(Money a, Money b); // to four places, halves to even
    friend Money operator/(Money a, Money b); // likewise; the divisor is not zero
    // a × b / c rounded once, at the end: 150,00 for 1000 kg, so much for 120,5 kg.
    static Money proportion(Money a, Money b, Money c, int places = 4);

private:
    qint64 m_parts = 0;
};

Q_DECLARE_METATYPE(Money)
