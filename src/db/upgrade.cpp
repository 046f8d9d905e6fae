// The server can't change tables and then their rows in one transaction, so the backup makes the whole: while the
// databases are neither old nor new, the main one's description names it, and whoever finds that restores it first.
#include "db/upgrade.h"

#include "base/clock.h"
#include "base/paths.h"
#include "data/backup.h"

#include <QDir>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QSysInfo>

#include <stdexcept>

namespace {

const QString backupPrefix = QStringLiteral("antes-da-atualizacao-");
const QString restoring = QStringLiteral("/restaurando"); // beside the backup, for as long as that lasts
const QString mainFile = QStringLiteral("/FRELVANO.fbk"), auxiliaryFile = QStringLiteral("/FRELVANO AUXILIAR.fbk");

[[noreturn]] void refuse(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

// The server's monitoring tables stand still for a transaction.
QVariant monitor(Connection &database, const QString &sql)
{
    const TransactionGuard now(database);
    return database.value(sql);
}

const QString whoUpgrades = QStringLiteral("select count(*) from MON$CONTEXT_VARIABLES "
                                           "where MON$VARIABLE_NAME = 'ATUALIZANDO' and MON$ATTACHMENT_ID ");

[[noreturn]] void refuseTheSecond()
{
    refuse("O banco de dados está sendo atualizado em outro computador.\nTente novamente em alguns minutos.");
}

// Others stay out from here until the connection ends, however it ends; who is in already keeps the upgrade out. Of
// stations that begin together the first one goes on.
void takeAlone(Connection &database)
{
    database.value("select rdb$set_context('USER_SESSION', 'ATUALIZANDO', 'T') from RDB$DATABASE");
    QString others;
    for (int attempt = 0; attempt < 10; ++attempt, Clock::sleep(200)) { // some are just leaving
        if (monitor(database, whoUpgrades + "< current_connection").toInt() > 0) refuseTheSecond();
        others = monitor(database, "select list(distinct coalesce(MON$REMOTE_HOST, 'este computador'), ', ') "
                                   "from MON$ATTACHMENTS "
                                   "where MON$SYSTEM_FLAG = 0 and MON$ATTACHMENT_ID <> current_connection")
                     .toString();
        if (others.isEmpty()) return;
    }
    refuse("O banco de dados precisa ser atualizado para esta versão do sistema, mas ainda está em uso.\n"
           "Feche o sistema em todos os computadores e abra-o novamente.\n\nAinda aberto em: "
           + others);
}

struct Condition
{
    bool isTakenByAnother = false;
    QString unfinished; // the backup that undoes an upgrade which has not ended; empty: there is none
};

// Asked together: every start of the program waits for the answer.
Condition conditionOf(Connection &database)
{
    const DataRow row = database.row("select RDB$DESCRIPTION as BACKUP, (" + whoUpgrades
                                     + "<> current_connection) as OTHERS from RDB$DATABASE");
    const QString name = row["BACKUP"].toString();
    return {row["OTHERS"].toInt() > 0, name.startsWith(backupPrefix) ? Paths::fileName(name) : QString()};
}

bool bringsSomething(const Upgrade &program, Connection &toMain, Connection &toAuxiliary)
{
    const QList<Schema::Age> ages = {program.mainSchema.ageOf(toMain), program.auxiliarySchema.ageOf(toAuxiliary)};
    const bool isOlder = ages.contains(Schema::Age::Older);
    if (ages.contains(Schema::Age::Newer) || (!isOlder && ages.contains(Schema::Age::Replaced)))
        refuse("O banco de dados já foi atualizado por uma versão mais nova do sistema.\n"
               "Instale a versão nova também neste computador.");
    return isOlder;
}

void setUnfinished(Connection &database, const QString &backup)
{
    database.execute(QStringLiteral("comment on database is '%1'").arg(backup));
}

// Also tells on which computer it is. Only letters, digits and hyphens: it is written into SQL.
QString newBackupName()
{
    const QString name = backupPrefix + Clock::now().toString(u"yyyy-MM-dd-HHmmss-") + QSysInfo::machineHostName();
    return QString(name).remove(QRegularExpression("[^A-Za-z0-9-]"));
}

// A restore makes the indexes last. Throws DatabaseError when the server doesn't answer: then nobody can tell.
bool isWhole(const Connection::Address &address)
{
    try {
        Connection database;
        database.setAddress(address);
        return database.value("select count(*) from RDB$RELATIONS where RDB$SYSTEM_FLAG = 0").toInt() > 0
               && database.value("select count(*) from RDB$INDICES where RDB$INDEX_INACTIVE <> 0").toInt() == 0;
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        return false;
    }
}

class Run
{
public:
    Run(const Upgrade &upgrade, const Upgrade::Progress &goOn) : m_upgrade(upgrade), m_goOn(goOn)
    {
        m_main.setAddress(upgrade.main);
        m_auxiliary.setAddress(upgrade.auxiliary);
    }

    void all()
    {
        takeAlone(m_main);
        if (const QString backup = conditionOf(m_main).unfinished; !backup.isEmpty()) {
            restore(backup);
            takeAlone(m_main);
        }
        takeAlone(m_auxiliary); // a copy restored beside the main one shares it with those who work
        if (!bringsSomething(m_upgrade, m_main, m_auxiliary)) return; // whoever begins later is sent away
        const QString backup = newBackupName();
        save(backup);
        try {
            change(backup);
        } catch (const std::exception &error) {
            const QString reason = QString::fromUtf8(error.what());
            restore(backup, reason);
            refuse("Não foi possível atualizar o banco de dados. Ele ficou como estava, e a versão anterior do sistema "
                   "pode ser usada.\n\n"
                   + reason);
        }
    }

    // The main one last: its mark goes with it.
    void restore(const QString &backup, const QString &reason = {})
    {
        m_goOn(QStringLiteral("Restaurando a cópia de segurança..."));
        try {
            Paths::writeWhole(folder(backup) + restoring, {});
            m_auxiliary.close();
            restoreDatabase(folder(backup) + auxiliaryFile, m_upgrade.auxiliary);
            m_main.close();
            restoreDatabase(folder(backup) + mainFile, m_upgrade.main);
            QFile::remove(folder(backup) + restoring);
        } catch (const std::exception &error) {
            refuse(QStringLiteral("A atualização do banco de dados foi interrompida e ainda precisa ser desfeita.\n"
                                  "Abra o sistema no computador que tem a cópia de segurança \"%1\".\n\n%2\n%3")
                       .arg(backup, QString::fromUtf8(error.what()), reason)
                       .trimmed());
        }
    }

private:
    QString folder(const QString &backup) const { return QDir(m_upgrade.backups).filePath(backup); }

    void save(const QString &backup)
    {
        const auto told = [&](qint64 written) {
            return m_goOn(QStringLiteral("Cópia de segurança: %1 MB gravados").arg(written >> 20));
        };
        auto tidy = qScopeGuard([&] { QDir(folder(backup)).removeRecursively(); });
        try {
            if (!QDir().mkpath(folder(backup))) refuse("Não foi possível criar a pasta " + folder(backup));
            backupDatabase(m_upgrade.main, folder(backup) + mainFile, told);
            backupDatabase(m_upgrade.auxiliary, folder(backup) + auxiliaryFile, told);
            tidy.dismiss();
        } catch (const BackupCancelled &) {
            throw;
        } catch (const std::exception &error) {
            refuse("O banco de dados não foi atualizado, pois isso exige uma cópia de segurança.\n\n"
                   + QString::fromUtf8(error.what()));
        }
    }

    void change(const QString &backup)
    {
        m_goOn(QStringLiteral("Atualizando as tabelas..."));
        setUnfinished(m_main, backup);
        m_upgrade.auxiliarySchema.bringUp(m_auxiliary);
        m_upgrade.mainSchema.bringUp(m_main);
        setUnfinished(m_main, {});
    }

    const Upgrade &m_upgrade;
    const Upgrade::Progress &m_goOn;
    Connection m_main, m_auxiliary;
};

} // namespace

bool Upgrade::isNeeded(Connection &toMain, Connection &toAuxiliary) const
{
    const Condition now = conditionOf(toMain); // of a connection that has just been opened
    if (now.isTakenByAnother) refuseTheSecond();
    if (!now.unfinished.isEmpty()) return true;
    return bringsSomething(*this, toMain, toAuxiliary);
}

void Upgrade::run(const Progress &goOn) const { Run(*this, goOn).all(); }
void Upgrade::restore(const QString &backup, const Progress &goOn) const { Run(*this, goOn).restore(backup); }

QString Upgrade::cutOffRestore() const
{
    if (main.server.isEmpty()) return {}; // there the old file stays until the new one is whole
    const QDir folder(backups);
    for (const QString &backup : folder.entryList({backupPrefix + u'*'}, QDir::Dirs)) {
        const QString mark = folder.filePath(backup) + restoring;
        if (!QFile::exists(mark)) continue;
        try {
            if (!isWhole(main) || !isWhole(auxiliary)) return backup;
        } catch (const DatabaseError &) {
            return {}; // the mark stays for the next start
        }
        QFile::remove(mark); // somebody else has restored them
    }
    return {};
}
