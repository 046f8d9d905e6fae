#include "base/paths.h"

#include "base/wholefile.h"

#include <QCoreApplication>
#include <QDir>
#include <QUrl>

#include <dirent.h>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

namespace {

QString folder;
std::vector<std::pair<QString, QString>> mapped;

QString withSlashes(QString path) { return path.replace(u'\\', u'/'); }
QString asFolder(const QString &path) { return path.endsWith(u'/') ? path : path + u'/'; }

// The name as it stands in the folder, whatever its letter case.
QString existingName(const QString &in, const QString &name)
{
    if (QFileInfo::exists(in + name)) return name;
    // Every new file comes here, and a folder of fiscal documents holds very many: QDir takes three times as long.
    const std::unique_ptr<DIR, int (*)(DIR *)> listing(opendir(QFile::encodeName(in).constData()), closedir);
    while (const dirent *entry = listing ? readdir(listing.get()) : nullptr)
        if (const QString found = QFile::decodeName(entry->d_name); found.compare(name, Qt::CaseInsensitive) == 0)
            return found;
    return name;
}

QString below(QString base, const QString &rest)
{
    base = asFolder(base);
    for (const QString &name : rest.split(u'/', Qt::SkipEmptyParts)) {
        if (name == u'.') continue;
        base += existingName(base, name) + u'/';
    }
    if (!rest.endsWith(u'/')) base.chop(1);
    return base;
}

} // namespace

QString Paths::programFolder()
{
    if (folder.isEmpty()) {
        const QString home = qEnvironmentVariable("FRELVANO_HOME");
        folder = asFolder(home.isEmpty() ? QCoreApplication::applicationDirPath() : QDir(home).absolutePath());
    }
    return folder;
}

void Paths::setProgramFolder(const QString &path) { folder = asFolder(QDir(path).absolutePath()); }

void Paths::map(const QString &prefix, const QString &target)
{
    mapped.emplace_back(asFolder(withSlashes(prefix)), target);
}

QString Paths::real(const QString &stored)
{
    const QString path = withSlashes(stored);
    if (path.startsWith(u"file:///")) return QUrl(path).toLocalFile(); // copied or dragged from the files' window
    for (const auto &[prefix, target] : mapped)
        if (asFolder(path).startsWith(prefix, Qt::CaseInsensitive)) return below(target, path.mid(prefix.size()));

    if (path.startsWith(programFolder())) return below(programFolder(), path.mid(programFolder().size()));
    if (path.startsWith(u"//")) return below(programFolder(), path);                    // \\server\share
    if (path.size() > 1 && path[1] == u':') return below(programFolder(), path.mid(2)); // C:\...
    if (path.startsWith(u'/')) return below(QStringLiteral("/"), path);
    return below(programFolder(), path);
}

QString Paths::fileName(const QString &text)
{
    QString name;
    for (QChar c : text) name += c < u' ' || QStringView(u"\\/:*?\"<>|").contains(c) ? QChar(u'_') : c;
    name = name.trimmed();
    return name.isEmpty() || name == u"." || name == u".." ? QStringLiteral("_") : name;
}

void Paths::writeWhole(const QString &path, const QByteArray &content)
{
    WholeFile file(path);
    if (file.open(QIODevice::WriteOnly)) file.write(content);
    if (!file.commit()) throw std::runtime_error(QStringLiteral("%1: %2").arg(path, file.errorString()).toStdString());
}
