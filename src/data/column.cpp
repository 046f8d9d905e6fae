#include "base/ansi.h"
#include "base/rotinas.h"
#include "data/dataset.h"
#include "data/format.h"

#include <QRegularExpression>

#include <cmath>

namespace {

// The place of the first character that the database doesn't have; -1: none.
qsizetype foreignCharacter(QStringView text) { return Ansi::encode(text, '\0').indexOf('\0'); }

QString storable(const QString &text) { return foreignCharacter(text) < 0 ? text : Ansi::plain(text); }

// A letter whose capital the database doesn't have ("µ") stays as it is.
QString inCapitals(const QString &text)
{
    QString capitals = text.toUpper();
    if (foreignCharacter(capitals) < 0) return capitals;
    capitals.clear();
    for (const QChar letter : text) {
        const QString capital = QString(letter).toUpper();
        capitals += foreignCharacter(capital) < 0 ? capital : QString(letter);
    }
    return capitals;
}

QString inOneForm(const QString &text, Column::Digits digits)
{
    static const QRegularExpression code("^[ .-]*\\d[\\d .-]*$"), number("^ *\\d+(\\.\\d{3})* *$"), zeros("^0+(?=\\d)");
    constexpr int accessKey = 44; // known by its length, whatever a file's name, a web page or a paper has around it
    if (digits == Column::Digits::AsTyped) return text;
    const QString only = SoNumeros(text);
    if (digits == Column::Digits::Code) return only.size() == accessKey || code.match(text).hasMatch() ? only : text;
    return number.match(text).hasMatch() ? QString(only).remove(zeros) : text;
}

std::optional<double> readNumber(const QString &text)
{
    const std::optional<QString> plain = Money::typedToPlain(text);
    return plain && std::isfinite(plain->toDouble()) ? std::optional(plain->toDouble()) : std::nullopt;
}

std::optional<qint64> readInteger(const QString &text)
{
    static const QRegularExpression printed("^\\d{3}(\\.\\d{3})+$"); // "001.234", as papers have their number
    QString digits = text.trimmed();
    if (printed.match(digits).hasMatch()) digits.remove(u'.');
    bool ok = false;
    const qint64 plain = digits.toLongLong(&ok);
    if (ok) return plain;
    const std::optional<Money> amount = Money::fromText(text); // "1.234"
    if (amount && *amount == amount->rounded(0)) return amount->whole();
    return std::nullopt;
}

std::optional<Money> readMoney(const QVariant &value)
{
    qint64 parts = 0;
    switch (value.typeId()) {
    case QMetaType::QString: return Money::fromText(value.toString());
    case QMetaType::Double:
    case QMetaType::Float:
        if (!(std::abs(value.toDouble()) < 9e14)) return std::nullopt;
        return Money::fromDouble(value.toDouble());
    default:
        bool ok = false;
        if (__builtin_mul_overflow(value.toLongLong(&ok), Money::unit, &parts) || !ok) return std::nullopt;
        return Money::fromParts(parts);
    }
}

QDate readDate(const QString &text)
{
    const QString first = text.trimmed().section(u' ', 0, 0).section(u'T', 0, 0);
    const QDate iso = QDate::fromString(first, Qt::ISODate);
    return iso.isValid() ? iso : TextoParaData(first);
}

QTime readTime(const QString &text)
{
    const QString last = text.trimmed().section(QRegularExpression(QStringLiteral("[ T]")), -1);
    for (const char *format : {"H:m:s.z", "H:m:s", "H:m"})
        if (const QTime time = QTime::fromString(last, QLatin1String(format)); time.isValid()) return time;
    return {};
}

QVariant asText(const QVariant &value)
{
    if (value.typeId() == QMetaType::Bool) return QString(value.toBool() ? u'T' : u'F');
    if (value.typeId() == QMetaType::QDate) return Format::date(value, QStringLiteral("dd/mm/yyyy"));
    if (value.typeId() == QMetaType::QTime) return Format::date(value, QStringLiteral("hh:nn:ss"));
    if (value.typeId() == QMetaType::QDateTime) return Format::date(value, QStringLiteral("dd/mm/yyyy hh:nn:ss"));
    if (value.typeId() == QMetaType::Double) return Format::number(value, QStringLiteral("0.##########"));
    return value.toString();
}

// An invalid variant stands for "can't be one".
QVariant converted(const Column &column, const QVariant &value)
{
    const int type = value.typeId();
    const bool isText = type == QMetaType::QString;
    const bool isMoney = type == qMetaTypeId<Money>();
    switch (column.type) {
    case Column::Type::Text:
    case Column::Type::Memo: {
        const QString text = inOneForm(storable(asText(value).toString()), column.digits);
        return column.letters == Column::Case::Upper   ? inCapitals(text)
               : column.letters == Column::Case::Lower ? text.toLower()
                                                       : text;
    }
    case Column::Type::Integer: {
        if (isMoney) return qlonglong(value.value<Money>().rounded(0).whole());
        if (isText) {
            const std::optional<qint64> number = readInteger(value.toString());
            return number ? QVariant(qlonglong(*number)) : QVariant();
        }
        bool ok = false;
        const qlonglong number = type == QMetaType::Double ? std::llround(value.toDouble(&ok)) : value.toLongLong(&ok);
        return ok ? QVariant(number) : QVariant();
    }
    case Column::Type::Money: {
        const std::optional<Money> money = isMoney ? value.value<Money>() : readMoney(value);
        if (!money) return {};
        const bool fewer = column.scale > 0 && column.scale < 4;
        return QVariant::fromValue(fewer ? money->rounded(column.scale) : *money);
    }
    case Column::Type::Number: {
        if (isMoney) return value.value<Money>().toDouble();
        const std::optional<double> number = isText ? readNumber(value.toString()) : std::optional(value.toDouble());
        return number ? QVariant(*number) : QVariant();
    }
    case Column::Type::Date: {
        const QDate date = isText ? readDate(value.toString()) : value.toDate();
        return date.isValid() ? QVariant(date) : QVariant();
    }
    case Column::Type::Time: {
        const QTime time = isText ? readTime(value.toString()) : value.toTime();
        return time.isValid() ? QVariant(time) : QVariant();
    }
    case Column::Type::DateTime: {
        if (type == QMetaType::QDate) return QVariant(value.toDate().startOfDay());
        if (!isText) return value.toDateTime().isValid() ? QVariant(value.toDateTime()) : QVariant();
        const QDate date = readDate(value.toString());
        const QTime time = readTime(value.toString());
        if (!date.isValid()) return {};
        return Format::moment(date, time.isValid() ? time : QTime(0, 0));
    }
    case Column::Type::Binary: return isText ? QVariant(value.toString().toUtf8()) : QVariant(value.toByteArray());
    }
    return {};
}

bool isNothing(const QVariant &value)
{
    switch (value.typeId()) {
    case QMetaType::QString: return value.toString().isEmpty();
    case QMetaType::QByteArray: return value.toByteArray().isEmpty();
    case QMetaType::QDate: return !value.toDate().isValid();
    case QMetaType::QTime: return !value.toTime().isValid();
    case QMetaType::QDateTime: return !value.toDateTime().isValid();
    default: return value.isNull();
    }
}

} // namespace

QVariant Column::convert(const QVariant &value) const
{
    if (isNothing(value)) return {};
    const QVariant result = converted(*this, value);
    if (!result.isValid())
        throw DatabaseError(DatabaseError::ConversionError, QStringLiteral("\"%1\" não é um valor válido para %2.")
                                                                .arg(value.toString(), label.isEmpty() ? name : label))
            .inColumn(name);
    return isNothing(result) ? QVariant() : result;
}

QString Column::refusal(const QVariant &value) const
{
    if (type != Type::Text && type != Type::Memo) return {};
    const QString text = value.toString(), called = label.isEmpty() ? name : label;
    if (type == Type::Text && size > 0 && text.size() > size)
        return QStringLiteral("O texto de %1 tem %2 caracteres; cabem %3.").arg(called).arg(text.size()).arg(size);
    if (const qsizetype at = foreignCharacter(text); at >= 0)
        return QStringLiteral("O banco de dados não guarda o caractere \"%1\" de %2.")
            .arg(text.mid(at, text[at].isSurrogate() ? 2 : 1), called);
    return {};
}

QString Column::text(const QVariant &value) const
{
    if (value.isNull()) return {};
    const auto format = [this](const char *standard) {
        return displayFormat.isEmpty() ? QString::fromLatin1(standard) : displayFormat;
    };
    switch (type) {
    case Type::Text: return editMask.isEmpty() ? value.toString() : Format::masked(value.toString(), editMask);
    case Type::Memo: return value.toString();
    case Type::Integer: return Format::number(value, format("0"));
    case Type::Money: return Format::number(value, format("#,0.00##"));
    case Type::Number: return Format::number(value, format("#,0.######"));
    case Type::Date: return Format::date(value, format("dd/mm/yyyy"));
    case Type::Time: return Format::date(value, format("hh:nn:ss"));
    case Type::DateTime: return Format::date(value, format("dd/mm/yyyy hh:nn:ss"));
    case Type::Binary: break;
    }
    return {};
}
