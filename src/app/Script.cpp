#include "app/Script.h"

#include "base/money.h"
#include "data/sqltext.h"

#include <QDateTime>

qint64 Script::execute(const QString &sql, const QVariantMap &values)
{
    const qint64 rows = m_connection.execute(sql, values);
    if (!afterExecute.empty()) {
        const QString text = SqlText::replaceParameters(
            sql, [&](const QString &name) { return SqlLiteral(*SqlText::valueOf(name, values)); });
        for (const auto &hook : afterExecute) hook(text);
    }
    return rows;
}

namespace {

QString quoted(QString text) { return u'\'' + text.replace(u'\'', QStringLiteral("''")) + u'\''; }

// A memo may be longer than the server lets one literal be.
QString textLiteral(const QString &text)
{
    constexpr qsizetype longest = 30000;
    if (text.size() <= longest) return quoted(text);
    QString joined = QStringLiteral("cast('' as blob sub_type text)");
    for (qsizetype at = 0; at < text.size(); at += longest) joined += " || " + quoted(text.mid(at, longest));
    return joined;
}

} // namespace

QString SqlLiteral(const QVariant &value)
{
    if (!value.isValid() || value.isNull()) return QStringLiteral("NULL");
    if (value.userType() == qMetaTypeId<Money>()) return value.value<Money>().toShortest();
    switch (value.userType()) {
    case QMetaType::QDate: return quoted(value.toDate().toString(u"dd.MM.yyyy"));
    case QMetaType::QTime: return quoted(value.toTime().toString(u"HH:mm:ss"));
    case QMetaType::QDateTime: return quoted(value.toDateTime().toString(u"dd.MM.yyyy HH:mm:ss"));
    case QMetaType::QByteArray: return QStringLiteral("x'") + QString::fromLatin1(value.toByteArray().toHex()) + u'\'';
    case QMetaType::Double: return QString::number(value.toDouble(), 'g', 17);
    case QMetaType::Int:
    case QMetaType::LongLong: return QString::number(value.toLongLong());
    default: return textLiteral(value.toString());
    }
}
