#include "base/zip.h"

#include <QFile>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <gtest/gtest.h>

// Read back by another program: its own sums must hold, names and contents too.
TEST(Zip, IsReadByOthers)
{
    const QTemporaryDir folder;
    QByteArray large(3'000'000, Qt::Uninitialized); // many blocks, and nothing to compress
    QRandomGenerator(7).generate(large.begin(), large.end());
    QFile file(folder.filePath("grande.bin"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(large) == large.size());
    file.close();

    const QString path = folder.filePath("teste.zip");
    {
        Zip unfinished(path);
        unfinished.add("metade", QByteArray("x"));
    }
    EXPECT_FALSE(QFile::exists(path));

    Zip zip(path);
    zip.add("São Paulo/carta.txt", QByteArray("Olá"));
    zip.add("vazio", QByteArray());
    zip.addFile(file.fileName());
    for (const QString &unread : {folder.filePath("ausente"), QString("/proc/self/mem")}) // opens, and can't be read
        EXPECT_THROW(zip.addFile(unread), std::runtime_error) << unread.toStdString();
    zip.finish();

    const auto unzip = [&](const QStringList &arguments) {
        QProcess process;
        process.start("unzip", arguments);
        process.waitForFinished();
        EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
        return process.readAllStandardOutput();
    };
    unzip({"-tq", path});
    EXPECT_EQ(unzip({"-p", path, "grande.bin"}), large);
    EXPECT_EQ(unzip({"-p", path, "S*carta.txt"}), "Olá");
}

// A year of a carrier's documents is more files than the plain format can count.
TEST(Zip, HoldsMoreThan65535Files)
{
    const QTemporaryDir folder;
    Zip zip(folder.filePath("ano.zip"));
    for (int file = 0; file < 66'000; ++file) zip.add(QString::number(file), QByteArray());
    zip.finish();

    QProcess unzip;
    unzip.start("unzip", {"-Z1", folder.filePath("ano.zip")});
    unzip.waitForFinished();
    EXPECT_EQ(unzip.exitCode(), 0);
    EXPECT_EQ(unzip.readAllStandardOutput().count('\n'), 66'000);
}
