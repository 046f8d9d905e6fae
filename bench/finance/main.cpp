// The benchmarks of this folder work on a new installation; each fills in what it needs.
#include "app/DataModulo.h"
#include "app/IniConf.h"
#include "base/paths.h"
#include "base/settings.h"
#include "folders.h"
#include "offscreen.h"

#include <QTemporaryDir>
#include <benchmark/benchmark.h>

int main(int argc, char **argv)
{
    OffscreenApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    const QTemporaryDir folder;
    for (const char *file : {"FRELVANO.FDB", "FRELVANO AUXILIAR.FDB", "CEP.FDB", "Ini.conf"})
        QFile::copy(inBuild("db/") + file, folder.filePath(file));
    Paths::setProgramFolder(folder.path() + u'/');
    Settings::reload();
    TDados data;
    data.DefineEnderecos(IniConf::le());
    data.AbreTabelas();
    benchmark::RunSpecifiedBenchmarks();
    data.Desconecta();
}
