#include "folders.h"

#include <QFile>

QString inSource(const QString &path) { return QString::fromUtf8(SOURCE_DIR "/") + path; }
QString inBuild(const QString &path) { return QString::fromUtf8(BINARY_DIR "/") + path; }

QString inSchemas(const QString &path)
{
    return qEnvironmentVariable("DFE_SCHEMAS", inSource("../shared/schemas")) + u'/' + path;
}

QByteArray contentOf(const QString &file)
{
    QFile opened(file);
    return opened.open(QIODevice::ReadOnly) ? opened.readAll() : QByteArray();
}
