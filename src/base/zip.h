// ZIP archives: several files under names of their own, compressed as they are read, whatever their size below 4 GB.
#pragma once

#include "base/wholefile.h"

#include <QIODevice>
#include <QString>

#include <vector>

class Zip
{
public:
    // The archive appears under this name when it is finished; until then an older one stays.
    explicit Zip(const QString &path);

    void add(const QString &name, QIODevice &content); // all throw std::runtime_error
    void add(const QString &name, const QByteArray &content);
    void addFile(const QString &path, const QString &name = {}); // without a name: its own, without folders
    void finish();

private:
    struct Entry
    {
        QByteArray name;
        quint32 crc = 0, packed = 0, size = 0, offset = 0;
    };
    void write(const QByteArray &bytes);

    WholeFile m_file;
    std::vector<Entry> m_entries;
    quint32 m_moment; // date and time of all entries
};
