// From the start of the program to the login, without the operating system's part in it, and on to the main window.
//     QT_QPA_PLATFORM=offscreen bench_app
#include "../../tests/data/testdatabase.h"
#include "app/DataModulo.h"
#include "app/inicio/Senha.h"
#include "app/principal/Principal.h"
#include "base/paths.h"
#include "ui/application.h"

#include <benchmark/benchmark.h>

static void StartToLogin(benchmark::State &state)
{
    const TestDatabase files(TestDatabase::Installation);
    Paths::setProgramFolder(files.folder());
    for (auto _ : state) {
        TDados data;
        if (!data.DataModuleCreate()) std::abort();
        TfrmPrincipal window;
        TfrmSenha login;
        login.show();
        Application::processEvents();
    }
}
BENCHMARK(StartToLogin)->Unit(benchmark::kMillisecond)->UseRealTime();

static void ShowMainWindow(benchmark::State &state)
{
    const TestDatabase files(TestDatabase::Installation);
    Paths::setProgramFolder(files.folder());
    TDados data;
    if (!data.DataModuleCreate()) std::abort();
    for (auto _ : state) {
        TfrmPrincipal window;
        window.show();
        Application::processEvents();
    }
}
BENCHMARK(ShowMainWindow)->Unit(benchmark::kMillisecond)->UseRealTime();

int main(int argc, char **argv)
{
    Application application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
