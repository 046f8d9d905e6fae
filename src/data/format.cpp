#include "data/format.h"

#include "base/money.h"

#include <QLocale>

#include <algorithm>

namespace {

// The value without its sign, with exactly `decimals` places and a point.
QString plainDigits(const QVariant &value, int decimals, bool &negative)
{
    QString text;
    if (value.typeId() == qMetaTypeId<Money>() && decimals <= 4)
        text = value.value<Money>().rounded(decimals).toPlain(decimals, u'.');
    else if (value.typeId() == qMetaTypeId<Money>())
        text = value.value<Money>().toPlain(4, u'.') + QString(decimals - 4, u'0');
    else if (value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Float)
        text = QString::number(value.toDouble(), 'f', decimals);
    else
        text = value.toString() + (decimals > 0 ? u'.' + QString(decimals, u'0') : QString());
    negative = text.startsWith(u'-');
    if (negative) text.remove(0, 1);
    return text;
}

QString grouped(const QString &digits)
{
    QString text = digits;
    for (qsizetype i = text.size() - 3; i > 0; i -= 3) text.insert(i, u'.');
    return text;
}

bool isSlot(QChar c) { return QStringView(u"09#LlAaCc").contains(c); }

// What has its points already is not masked again, though it be as long as the digits of another mask.
bool fitsSlot(QChar typed, QChar slot) { return (slot != u'9' && slot != u'0') || typed.isDigit() || typed == u' '; }

} // namespace

QString Format::number(const QVariant &value, const QString &pattern)
{
    if (value.isNull()) return {};
    const QStringList sections = pattern.split(u';');
    QString section = sections.first();
    const auto decimalsOf = [](const QString &s) {
        const qsizetype point = s.indexOf(u'.');
        return point < 0
                   ? 0
                   : int(std::count_if(s.begin() + point, s.end(), [](QChar c) { return c == u'0' || c == u'#'; }));
    };
    bool negative = false;
    QString digits = plainDigits(value, decimalsOf(section), negative);
    const bool zero = std::all_of(digits.begin(), digits.end(), [](QChar c) { return c == u'0' || c == u'.'; });
    if (negative && !zero && sections.size() > 1 && !sections[1].isEmpty()) {
        section = sections[1];
        digits = plainDigits(value, decimalsOf(section), negative);
        negative = false; // the section has its own sign
    }

    // What stands before and after the digits is copied; the digits themselves are counted.
    const auto isDigit = [](QChar c) { return QStringView(u"0#,.").contains(c); };
    const auto from = std::find_if(section.begin(), section.end(), isDigit);
    const auto to =
        std::find_if(std::make_reverse_iterator(section.end()), std::make_reverse_iterator(from), isDigit).base();
    const QString core(from, to - from);
    const qsizetype point = core.indexOf(u'.');
    const QString wholeCore = point < 0 ? core : core.left(point);
    const qsizetype firstZero = QString(wholeCore).remove(u',').indexOf(u'0');
    const qsizetype least = firstZero < 0 ? 0 : QString(wholeCore).remove(u',').size() - firstZero;

    QString whole = digits.section(u'.', 0, 0);
    while (whole.startsWith(u'0')) whole.remove(0, 1);
    whole = whole.rightJustified(least, u'0');
    if (wholeCore.contains(u',')) whole = grouped(whole);

    QString decimals = digits.section(u'.', 1);
    if (point >= 0) {
        const qsizetype kept = QString(core.mid(point + 1)).remove(u',').lastIndexOf(u'0') + 1;
        while (decimals.size() > kept && decimals.endsWith(u'0')) decimals.chop(1);
    }
    QString text = whole + (decimals.isEmpty() ? QString() : u',' + decimals);
    if (negative && !zero) text.prepend(u'-');
    return QString(section.begin(), from - section.begin()) + text + QString(to, section.end() - to);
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
        if (lower == u'h')
            afterHour = true;
        else if (lower == u'd' || lower == u'y')
            afterHour = false;
        if (lower == u'm')
            qt += afterHour ? u'm' : u'M';
        else if (lower == u'n')
            qt += u'm';
        else if (lower == u'h')
            qt += u'H';
        else
            qt += QStringView(u"dys").contains(lower) ? lower : c;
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
    for (const QString &mask : masks.split(u'|')) {
        const QString slots_ = mask.section(u';', 0, 0);
        QString result;
        qsizetype used = 0;
        bool filled = true;
        for (qsizetype i = 0; i < slots_.size() && filled; ++i) {
            const QChar c = slots_[i];
            if (c == u'!' || c == u'<' || c == u'>') continue; // directions for typing
            if (c == u'\\' && i + 1 < slots_.size())
                result += slots_[++i];
            else if (!isSlot(c))
                result += c;
            else if (filled = used < text.size() && fitsSlot(text[used], c); filled)
                result += text[used++];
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
