// The made-up carrier with a past of so many more bills (grow-company), for every benchmark that needs a big company.
//
// Each size is made at its first use and kept, in BENCH_COMPANIES or else in the build's folder "companies". Benchmarks
// leave their rows in it, and its last day stays the one on which it was made: delete the folder for new ones.
#pragma once

#include "folders.h"

#include <QDir>
#include <QProcess>

inline void run(const QString &program, const QStringList &arguments)
{
    if (QProcess::execute(program, arguments) != 0) qFatal("%s failed", qPrintable(program));
}

inline QString companyPath(const QString &name)
{
    return QDir(qEnvironmentVariable("BENCH_COMPANIES", inBuild("companies"))).absoluteFilePath(name);
}

// Only a folder that `make` has finished gets the name.
inline QString keptFolder(const QString &name, const std::function<void(const QString &)> &make)
{
    const QString folder = companyPath(name);
    if (const QString unfinished = folder + ".new"; !QFile::exists(folder)) {
        QDir(unfinished).removeRecursively();
        make(unfinished);
        QDir().rename(unfinished, folder);
    }
    return folder + u'/';
}

// Anew after a change to the databases: each station that starts there would begin with their upgrade.
inline QString carrierFolder()
{
    const QFileInfo databases(inBuild("db/made")), kept(companyPath("0/CEP.FDB"));
    if (kept.exists() && kept.lastModified() < databases.lastModified()) QDir(companyPath("0")).removeRecursively();
    return keptFolder("0", [](const QString &folder) {
        run(inSource("scripts/create-databases"), {folder, "--demo"});
        run(inBuild("tests/escritorio/demonstracao"), {folder});
    });
}

inline void copyCarrier(const QString &folder) { run("cp", {"-a", carrierFolder(), folder}); }

inline QString companyFolder(qint64 bills)
{
    if (bills == 0) return carrierFolder();
    return keptFolder(QString::number(bills), [bills](const QString &folder) {
        copyCarrier(folder);
        run(inSource("bench/grow-company"), {folder, QString::number(bills)});
    });
}

// The bills of that past have the numbers from here on; of each thousand, 400 to 499 are the second branch's.
constexpr qint64 firstGrownBill = 1000;
