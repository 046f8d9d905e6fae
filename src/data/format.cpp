#include "data/format.h"

#include "base/money.h"

#include <QLocale>

#include <algorithm>

namespace {

// The value without its sign, with exactly `decimals` places and a point.
QString plainDigits(const QVariant &value, int decimals, bool &negative)
{
    QString text;
    if (value.typeId() == qMetaTypeId<Money>() && decimals <= 4) text = value.value<Money>().toPlain(decimals, u'.');
    else if (value.typeId() == qMetaTypeId<Money>())
        text = value.value<Money>().toPlain(4, u'.') + QString(decimals - 4, u'0');
    else if (value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Float)
        text = QString::number(value.toDouble(), 'f', decimals);
    else text = value.toString() + (decimals > 0 ? u'.' + QString(decimals, u'0') : QString());
    negative = text.startsWith(u'-');
    if (negative) text.remove(0, 1);
    return text;
}

// One part of a pattern. What stands before and after the digits is copied; the digits themselves are counted.
struct NumberPattern
{
    QStringView before, after;
    qsizetype least = 0;        // digits of the whole part
    int decimals = 0, kept = 0; // so many at most, and so many though they be zeros
    bool grouped = false;

    explicit NumberPattern(QStringView text)
    {
        const auto isDigit = [](QChar c) { return c == u'0' || c == u'#' || c == u',' || c == u'.'; };
        const auto from = std::find_if(text.begin(), text.end(), isDigit);
        const auto to = std::find_if(text.rbegin(), std::make_reverse_iterator(from), isDigit).base();
        before = {text.begin(), from};
        after = {to, text.end()};
        const auto point = std::find(from, to, u'.');
        for (QChar c : QStringView(from, point)) {
            if (c == u',') grouped = true;
            else if (c == u'0' || least > 0) ++least;
        }
        for (QChar c : QStringView(point, to)) {
            if (c == u'0') kept = ++decimals;
            else if (c == u'#') ++decimals;
        }
    }

    // Written in one pass: a long report spends much of its time here.
    QString write(QStringView digits, bool minus) const
    {
        const qsizetype point = std::ranges::find(digits, u'.') - digits.begin();
        QStringView whole = digits.first(point), fraction = digits.mid(point + 1);
        while (whole.startsWith(u'0')) whole = whole.sliced(1);
        while (fraction.size() > kept && fraction.endsWith(u'0')) fraction.chop(1);

        QString text;
        text.reserve(before.size() + 2 * (least + digits.size()) + after.size());
        text += before;
        if (minus) text += u'-';
        for (qsizetype left = std::max(least, whole.size()); left > 0; --left) {
            text += left > whole.size() ? QChar(u'0') : whole[whole.size() - left];
            if (grouped && left > 1 && left % 3 == 1) text += u'.';
        }
        if (!fraction.isEmpty()) text.append(u',').append(fraction);
        return text += after;
    }
};

bool isSlot(QChar c) { return QStringView(u"09#LlAaCc").contains(c); }

// What has its points already is not masked again, though it be as long as the digits of another mask.
bool fitsSlot(QChar typed, QChar slot) { return (slot != u'9' && slot != u'0') || typed.isDigit() || typed == u' '; }

} // namespace

QString Format::number(const QVariant &value, const QString &pattern)
{
    if (value.isNull()) return {};
    const auto semicolon = std::find(pattern.begin(), pattern.end(), u';');
    const NumberPattern usual({pattern.begin(), semicolon});
    bool negative = false;
    const QString digits = plainDigits(value, usual.decimals, negative);
    negative = negative && std::ranges::any_of(digits, [](QChar c) { return c != u'0' && c != u'.'; });
    const QString forNegative = negative ? pattern.section(u';', 1, 1) : QString();
    if (forNegative.isEmpty()) return usual.write(digits, negative);
    const NumberPattern own(forNegative); // it has its own sign
    return own.write(plainDigits(value, own.decimals, negative), false);
}

QString Format::date(const QVariant &value, const QString &pattern)
{
    if (value.isNull()) return {};
    QString qt;
    bool afterHour = false, quoted = false;
    for (QChar c : pattern) {
        if (c == u'"') quoted = !quoted;
        if (c == u'"' || quoted) {
            qt += c == u'"' ? u'\'' : c;
            continue;
        }
        const QChar lower = c.toLower();
        if (lower == u'h') afterHour = true;
        else if (lower == u'd' || lower == u'y') afterHour = false;
        if (lower == u'm') qt += afterHour ? u'm' : u'M';
        else if (lower == u'n') qt += u'm';
        else if (lower == u'h') qt += u'H';
        else qt += QStringView(u"dys").contains(lower) ? lower : c;
    }
    static const QLocale brazil(QLocale::Portuguese, QLocale::Brazil);
    switch (value.typeId()) {
    case QMetaType::QDate: return brazil.toString(value.toDate(), qt);
    case QMetaType::QTime: return brazil.toString(value.toTime(), qt);
    default: return brazil.toString(value.toDateTime(), qt);
    }
}

QString Format::masked(const QString &text, const QString &masks)
{
    if (masks.startsWith(u'(') && text.startsWith(u'0')) return text; // a telephone's, but this one has no area code
    for (const QString &mask : masks.split(u'|')) {
        const QString slots_ = mask.section(u';', 0, 0);
        QString result;
        qsizetype used = 0;
        bool filled = true;
        for (qsizetype i = 0; i < slots_.size() && filled; ++i) {
            const QChar c = slots_[i];
            if (c == u'!' || c == u'<' || c == u'>') continue; // directions for typing
            if (c == u'\\' && i + 1 < slots_.size()) result += slots_[++i];
            else if (!isSlot(c)) result += c;
            else if (filled = used < text.size() && fitsSlot(text[used], c); filled) result += text[used++];
        }
        if (filled && used == text.size()) return result;
    }
    return text;
}

QDateTime Format::moment(QDate day, QTime time)
{
    const QDateTime exact(day, time);
    return exact.isValid() ? exact : QDateTime(day, time.addSecs(3600));
}

QString Format::folded(QStringView text)
{
    if (std::all_of(text.begin(), text.end(), [](QChar c) { return c < u'\x80'; })) return text.toString().toLower();
    QString plain;
    for (QChar c : text.toString().normalized(QString::NormalizationForm_D))
        if (c.category() != QChar::Mark_NonSpacing) plain += c.toLower();
    return plain;
}
