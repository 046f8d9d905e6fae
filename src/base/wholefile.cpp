#include "base/wholefile.h"

#include <QFile>
#include <QFileInfo>

#include <cerrno>
#include <cstdio>
#include <stdexcept>
#include <unistd.h>

namespace {

QString inPlainWords(const QString &reason)
{
    static const struct
    {
        int error;
        const char *words;
    } known[] = {{ENOSPC, "não há espaço no disco. Libere espaço e tente novamente."},
                 {EDQUOT, "não há espaço no disco. Libere espaço e tente novamente."},
                 {EROFS, "a pasta é só de leitura."},
                 {EACCES, "a pasta é só de leitura."},
                 {ENOENT, "a pasta não existe."}};
    if (reason == QFile().errorString()) // none is kept of a piece that was written in part: the rest had no room
        return inPlainWords(qt_error_string(ENOSPC));
    for (const auto &[error, words] : known)
        if (reason == qt_error_string(error)) return QString::fromUtf8(words);
    return reason;
}

bool isOnDisk(int file) { return fsync(file) == 0 || errno == EINVAL || errno == ENOSYS; } // or it can't be asked

} // namespace

bool WholeFile::open(OpenMode mode)
{
    if (QSaveFile::open(mode)) return true;
    const QFileInfo older(fileName()); // a colleague's in a shared folder: the toolkit says so in English
    setErrorString(older.isFile() && !older.isWritable()
                       ? QStringLiteral("já existe um arquivo com este nome, e você não pode substituí-lo.")
                       : inPlainWords(errorString()));
    return false;
}

qint64 WholeFile::writeData(const char *data, qint64 size)
{
    const qint64 written = QSaveFile::writeData(data, size);
    if (written != size) {
        m_hadRoom = false;
        setErrorString(inPlainWords(errorString()));
    }
    return written;
}

// QSaveFile itself notices neither a piece that was written in part nor that writing out its last 16 KB fails.
bool WholeFile::commit()
{
    QString reason;
    if (error() != NoError || !flush()) reason = errorString();
    else if (!m_hadRoom) reason = qt_error_string(ENOSPC);
    else if (!isOnDisk(handle())) reason = qt_error_string();
    if (reason.isEmpty()) {
        if (QSaveFile::commit()) return true;
        reason = errorString();
    } else if (isOpen()) {
        cancelWriting();
        QSaveFile::commit();
    }
    setErrorString(inPlainWords(reason));
    return false;
}

void WholeFile::replace(const QString &path, const QString &written)
{
    QFile file(written);
    if (!file.open(QIODevice::ReadOnly) || !isOnDisk(file.handle())
        || std::rename(QFile::encodeName(written), QFile::encodeName(path)) != 0)
        throw std::runtime_error(QStringLiteral("%1: %2").arg(path, inPlainWords(qt_error_string())).toStdString());
}

QString WholeFile::reasonAt(const QString &path)
{
    WholeFile attempt(path);
    return attempt.open(WriteOnly) ? inPlainWords(qt_error_string(ENOSPC)) : attempt.errorString();
}
