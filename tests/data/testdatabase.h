// A folder with databases of its own for one test: copies of the empty ones that the build makes, there in
// milliseconds. Any folder's tests may use it:
//
//     #include "../data/testdatabase.h"        and in CMakeLists.txt: floor_tests(ui DATABASES)
//
//     TestDatabase database;
//     database.execute("insert into SETOR (COD_SETOR) values (1)");
//     Query setores(database.connection);
//
// With TestDatabase::Installation the folder is a whole program folder: all three databases and Ini.conf. What one such
// folder has been filled with, others can begin with, once its connection is closed.
#pragma once

#include "data/connection.h"
#include "folders.h"

#include <QDir>
#include <QFile>
#include <QStorageInfo>
#include <QTemporaryDir>

#include <stdexcept>

class TestDatabase
{
public:
    enum Content { Main, Installation };

    explicit TestDatabase(Content content = Main, const QString &from = inBuild("db/")) : m_folder(place())
    {
        copy(from + "FRELVANO.FDB");
        if (content == Installation)
            for (const char *file : {"FRELVANO AUXILIAR.FDB", "CEP.FDB", "Ini.conf"}) copy(from + file);
        connection.setAddress(address());
    }
    ~TestDatabase() { connection.close(); }

    QString folder() const { return m_folder.path() + u'/'; }
    Connection::Address address(const QString &file = QStringLiteral("FRELVANO.FDB")) const
    {
        return {.database = folder() + file};
    }
    void execute(const QString &sql, const QVariantMap &values = {}) { connection.execute(sql, values); }
    QVariant value(const QString &sql, const QVariantMap &values = {}) { return connection.value(sql, values); }

private:
    // In memory, where a commit needn't wait for a disk.
    static QString place()
    {
        const QStorageInfo memory(QStringLiteral("/dev/shm"));
        const bool fits = memory.isReady() && !memory.isReadOnly() && memory.bytesAvailable() > (1LL << 30);
        return (fits ? QStringLiteral("/dev/shm") : QDir::tempPath()) + QStringLiteral("/frelvano-test-XXXXXX");
    }
    void copy(const QString &file)
    {
        if (!QFile::copy(file, folder() + QFileInfo(file).fileName()))
            throw std::runtime_error("no " + file.toStdString() + ": floor_tests(NAME DATABASES) makes it");
    }

    QTemporaryDir m_folder;

public:
    Connection connection; // opens by itself
};
