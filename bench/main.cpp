// For the benchmarks that work in windows.
#include "offscreen.h"

#include <benchmark/benchmark.h>

int main(int argc, char **argv)
{
    OffscreenApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
