#include "folders.h"

QString inSource(const QString &path) { return QString::fromUtf8(SOURCE_DIR "/") + path; }
QString inBuild(const QString &path) { return QString::fromUtf8(BINARY_DIR "/") + path; }
