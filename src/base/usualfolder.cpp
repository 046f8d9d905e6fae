#include "base/usualfolder.h"

#include <QStandardPaths>

QDir &usualFolder()
{
    const QDir documents(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    static QDir folder = documents;
    if (!folder.exists()) folder = documents.exists() ? documents : QDir::home(); // it was on a pen drive
    return folder;
}
