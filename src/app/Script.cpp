#include "app/Script.h"

#include "base/atend.h"
#include "base/money.h"
#include "data/sqltext.h"

#include <QDateTime>
#include <QSignalBlocker>

void Script::execute(const QString &sql, const QVariantMap &values) { run(sql, values, false); }

qint64 Script::executeCounting(const QString &sql, const QVariantMap &values) { return run(sql, values, true); }

qint64 Script::run(const QString &sql, const QVariantMap &values, bool counting)
{
    // A hook may begin a transaction, so that what it writes elsewhere comes with the statement or not at all. To the
    // open datasets it is the statement alone.
    Transaction &transaction = m_connection.transaction();
    const bool isHeld = transaction.inTransaction();
    const QSignalBlocker quiet(isHeld ? nullptr : &transaction);
    std::vector<std::function<void()>> undo;
    const AtEnd undone([&] {
        for (const auto &step : undo) step();
        if (!isHeld) transaction.rollback();
    });
    if (!beforeExecute.empty()) {
        const QString text = SqlText::replaceParameters(sql, [&](const QString &name) {
            const QVariant *value = SqlText::valueOf(name, values);
            if (!value) throw SqlText::missingValue(name, sql);
            return SqlLiteral(*value);
        });
        for (const auto &hook : beforeExecute)
            if (auto step = hook(text)) undo.push_back(std::move(step));
    }
    if (!counting && undo.empty()) {
        m_connection.execute(sql, values);
        return 0;
    }
    const qint64 rows = m_connection.executeCounting(sql, values);
    if (rows == 0) return 0;
    undo.clear();
    if (!isHeld) transaction.commit();
    return rows;
}

namespace {

QString quoted(QString text) { return u'\'' + text.replace(u'\'', QStringLiteral("''")) + u'\''; }

// A memo may be longer than the server lets one literal be.
constexpr qsizetype longest = 30000;

QString textLiteral(const QString &text)
{
    if (text.size() <= longest) return quoted(text);
    QString joined = QStringLiteral("cast('' as blob sub_type text)");
    for (qsizetype at = 0; at < text.size(); at += longest) joined += " || " + quoted(text.mid(at, longest));
    return joined;
}

QString binaryLiteral(const QByteArray &bytes)
{
    const auto part = [&](qsizetype at) { return "x'" + QString::fromLatin1(bytes.mid(at, longest).toHex()) + u'\''; };
    if (bytes.size() <= longest) return part(0);
    QString joined = QStringLiteral("cast('' as blob sub_type binary)");
    for (qsizetype at = 0; at < bytes.size(); at += longest) joined += " || " + part(at);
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
    case QMetaType::QByteArray: return binaryLiteral(value.toByteArray());
    case QMetaType::Double: return QString::number(value.toDouble(), 'g', 17);
    case QMetaType::Int:
    case QMetaType::LongLong: return QString::number(value.toLongLong());
    default: return textLiteral(value.toString());
    }
}
