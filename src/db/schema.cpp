#include "db/schema.h"

#include "data/sqltext.h"

#include <QCryptographicHash>
#include <QDirIterator>
#include <QRegularExpression>

#include <stdexcept>

namespace {

enum class Kind { Step, Tables, Code, Template };
using Version = QMap<QString, QString>; // VERSAO_BANCO: the digest of each file, and of what it was before

QString former(const QString &file, const QString &digest) { return file + u' ' + digest; }

Kind kindOf(const QString &file)
{
    const QString place = file.section(u'/', 1);
    if (place.startsWith(u"steps/")) return Kind::Step;
    if (place.startsWith(u"tables")) return Kind::Tables;
    return place.startsWith(u"reports/") ? Kind::Template : Kind::Code;
}

QString digest(const QByteArray &content)
{
    return QString::fromLatin1(QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex());
}

Schema::Files carried(const QString &folder)
{
    const QString root = QStringLiteral(":/db/");
    Schema::Files files;
    for (QDirIterator found(root + folder, QDir::Files, QDirIterator::Subdirectories); found.hasNext();)
        if (QFile file(found.next()); file.open(QIODevice::ReadOnly))
            files.insert(file.fileName().mid(root.size()), file.readAll());
    return files;
}

Version versionOf(Connection &database)
{
    Version version;
    for (const DataRow &row : database.rows("select ARQUIVO, RESUMO from VERSAO_BANCO"))
        version.insert(row["ARQUIVO"].toString(), row["RESUMO"].toString());
    return version;
}

void runScript(Connection &database, const QByteArray &script)
{
    for (const QString &statement : SqlText::statements(QString::fromUtf8(script))) database.execute(statement);
}

// What db/describe.awk does for a new database.
void describe(Connection &database, const QByteArray &tables)
{
    static const QRegularExpression tableLine("^create (?:global temporary )?table ([A-Z0-9_$]+)");
    static const QRegularExpression columnLine("^  ([A-Z][A-Z0-9_$]*)");
    TransactionGuard together(database);
    QString table;
    for (const QString &line : QString::fromUtf8(tables).split(u'\n')) {
        const auto comment = [&](const QString &object) {
            QString text = line.section(QStringLiteral(" -- "), 1, 1).trimmed();
            database.execute(QStringLiteral("comment on %1 is '%2'").arg(object, text.replace(u'\'', "''")));
        };
        if (const auto begins = tableLine.match(line); begins.hasMatch()) {
            table = begins.captured(1);
            comment("table " + table);
        } else if (line.startsWith(u')')) {
            table.clear();
        } else if (const auto column = columnLine.match(line); column.hasMatch() && !table.isEmpty()) {
            comment("column " + table + u'.' + column.captured(1));
        }
    }
    together.commit();
}

// `before` is the digest of the template as the database was last given it. One that users changed or deleted since,
// and one of their own under this name, stay as they are.
void storeTemplate(Connection &database, const QString &name, const QByteArray &text, const QString &before)
{
    const DataRow stored = database.row("select ITEM_ID, TEMPLATE from RB_ITEM where NAME = :name", {{"name", name}});
    const bool isNew = stored.isEmpty() && before.isEmpty();
    const bool untouched = !stored.isEmpty() && digest(stored["TEMPLATE"].toByteArray()) == before;
    if (!isNew && !(untouched && digest(text) != before)) return;
    if (isNew)
        database.execute("insert into RB_ITEM (ITEM_ID, FOLDER_ID, NAME, ITEM_TYPE) "
                         "values (next value for GEN_RB_ITEM, 0, :name, 1)",
                         {{"name", name}});
    database.execute("update RB_ITEM set TEMPLATE = :text, ITEM_SIZE = :size, "
                     "MODIFIED = datediff(day, date '1899-12-30', current_date) where NAME = :name",
                     {{"text", text}, {"size", text.size()}, {"name", name}});
}

} // namespace

Schema Schema::main() { return Schema(carried(QStringLiteral("main"))); }
Schema Schema::auxiliary() { return Schema(carried(QStringLiteral("auxiliary"))); }

Schema::Age Schema::ageOf(Connection &database) const
{
    const Version version = versionOf(database);
    for (const QString &file : version.keys())
        if (kindOf(file) == Kind::Step && !m_files.contains(file)) return Age::Newer;
    Age age = Age::Current;
    for (const auto &[file, content] : m_files.asKeyValueRange()) {
        const QString ours = digest(content);
        if (version.contains(file) && (kindOf(file) == Kind::Step || version[file] == ours)) continue;
        if (!version.contains(former(file, ours))) return Age::Older;
        age = Age::Replaced;
    }
    return age;
}

void Schema::bringUp(Connection &database) const
{
    const auto each = [&](Kind kind, const auto &work) {
        for (const auto &[file, content] : m_files.asKeyValueRange()) {
            try {
                if (kindOf(file) == kind) work(file, content);
            } catch (const DatabaseError &error) {
                throw std::runtime_error((file + ":\n" + error.message()).toStdString());
            }
        }
    };
    Version version = versionOf(database);
    each(Kind::Step, [&](const QString &file, const QByteArray &sql) {
        if (!version.contains(file)) runScript(database, sql);
    });
    each(Kind::Tables, [&](const QString &, const QByteArray &sql) { describe(database, sql); });
    each(Kind::Code, [&](const QString &, const QByteArray &sql) { runScript(database, sql); });

    version = versionOf(database); // steps may have told it more
    TransactionGuard together(database);
    each(Kind::Template, [&](const QString &file, const QByteArray &text) {
        storeTemplate(database, QFileInfo(file).completeBaseName(), text, version.value(file));
    });
    const auto note = [&](const QString &file, const QString &digest) {
        database.execute("update or insert into VERSAO_BANCO (ARQUIVO, RESUMO) values (:file, :digest)",
                         {{"file", file}, {"digest", digest}});
    };
    for (const auto &[file, content] : m_files.asKeyValueRange()) {
        const QString ours = digest(content), before = version.value(file, ours);
        if (before != ours && kindOf(file) != Kind::Step) note(former(file, before), before);
        note(file, ours);
    }
    together.commit();
}
