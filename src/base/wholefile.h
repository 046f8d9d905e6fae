// Every file that the program writes takes its name only when it is whole on the disk; until then an older one stays.
// What is at hand as a whole is written by Paths::writeWhole. When something fails, errorString() tells the user why.
#pragma once

#include <QSaveFile>

class WholeFile : public QSaveFile
{
public:
    using QSaveFile::QSaveFile;
    bool open(OpenMode mode) override;
    // False when anything was not written, also before; the older file is then untouched.
    bool commit();

    // The same for a file that a library has written beside `path`. Throws std::runtime_error with the reason.
    static void replace(const QString &path, const QString &written);
    // Why a library failed to write there, which itself says so in English or not at all.
    static QString reasonAt(const QString &path);

protected:
    qint64 writeData(const char *data, qint64 size) override;

private:
    bool m_hadRoom = true;
};
