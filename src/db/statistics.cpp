#include "db/statistics.h"

#include "base/clock.h"

bool refreshStatistics(const Connection::Address &address, std::stop_token stop)
{
    Connection database;
    database.setAddress(address);
    const qint64 today = Clock::today().toJulianDay();
    const qint64 last = database.value("select gen_id(DIA_DAS_ESTATISTICAS, 0) from RDB$DATABASE").toLongLong();
    if (last == today) return false;

    const QString names = database
                              .value("select list(trim(RDB$INDEX_NAME), '/') from RDB$INDICES "
                                     "where RDB$SYSTEM_FLAG = 0 and coalesce(RDB$INDEX_INACTIVE, 0) = 0")
                              .toString();
    for (QString name : names.split(u'/', Qt::SkipEmptyParts)) {
        if (stop.stop_requested()) return false;
        database.execute(QStringLiteral("set statistics index \"%1\"").arg(name.replace(u'"', "\"\"")));
    }
    database.execute(QStringLiteral("set generator DIA_DAS_ESTATISTICAS to %1").arg(today));
    return true;
}
