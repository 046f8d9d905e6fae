#include "app/Script.h"

#include "base/money.h"

#include <QDateTime>

#include <algorithm>

namespace {

bool isNamePart(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'$'; }

// The statement with its values in the place of their :names; what stands within quotes is left alone.
QString withLiterals(const QString &sql, const QVariantMap &values)
{
    const auto literal = [&](QStringView name) {
        const auto found = std::find_if(values.keyBegin(), values.keyEnd(), [&](const QString &key) {
            return name.compare(key, Qt::CaseInsensitive) == 0;
        });
        return found == values.keyEnd() ? u':' + name.toString() : SqlLiteral(values[*found]);
    };

    QString text;
    QChar quote;
    for (qsizetype i = 0; i < sql.size(); ++i) {
        if (quote.isNull() && sql[i] == u':') {
            qsizetype end = i + 1;
            while (end < sql.size() && isNamePart(sql[end])) ++end;
            text += literal(QStringView(sql).mid(i + 1, end - i - 1));
            i = end - 1;
            continue;
        }
        if (sql[i] == quote) quote = {};
        else if (quote.isNull() && (sql[i] == u'\'' || sql[i] == u'"')) quote = sql[i];
        text += sql[i];
    }
    return text;
}

} // namespace

qint64 Script::execute(const QString &sql, const QVariantMap &values)
{
    const qint64 rows = m_connection.execute(sql, values);
    if (!afterExecute.empty()) {
        const QString text = withLiterals(sql, values);
        for (const auto &hook : afterExecute) hook(text);
    }
    return rows;
}

QString SqlLiteral(const QVariant &value)
{
    const auto quoted = [](QString text) { return u'\'' + text.replace(u'\'', QStringLiteral("''")) + u'\''; };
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
    default: return quoted(value.toString());
    }
}
