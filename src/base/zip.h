// ZIP archives: several files under names of their own, compressed as they are added.
#pragma once

#include "base/wholefile.h"

#include <QString>

#include <memory>

struct archive;

class Zip
{
public:
    // The archive appears under this name when it is finished; until then an older one stays.
    explicit Zip(const QString &path);

    void add(const QString &name, const QByteArray &content); // all throw std::runtime_error
    void addFile(const QString &path);                        // under its own name, without folders
    void finish();

private:
    WholeFile m_file;
    std::unique_ptr<archive, int (*)(archive *)> m_archive;
};
