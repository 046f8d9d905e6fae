// The benchmarks of this folder work on a new installation; each fills in what it needs. BENCH_FOLDER keeps it for the
// next run.
#include "app/DataModulo.h"
#include "app/IniConf.h"
#include "base/paths.h"
#include "base/settings.h"
#include "folders.h"
#include "ui/application.h"

#include <QDir>
#include <QTemporaryDir>
#include <benchmark/benchmark.h>

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Application application(argc, argv);
    benchmark::Initialize(&argc, argv);
    const QTemporaryDir temporary;
    const QString folder = qEnvironmentVariable("BENCH_FOLDER", temporary.path()) + u'/';
    QDir().mkpath(folder);
    for (const char *file : {"FRELVANO.FDB", "FRELVANO AUXILIAR.FDB", "CEP.FDB", "Ini.conf"})
        QFile::copy(inBuild("db/") + file, folder + file);
    Paths::setProgramFolder(folder);
    Settings::reload();
    TDados data;
    data.DefineEnderecos(IniConf::le());
    data.AbreTabelas();
    benchmark::RunSpecifiedBenchmarks();
    data.Desconecta();
}
