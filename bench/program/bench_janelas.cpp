// Every window of the menu and the ribbon must open in a company of a million bills within twice its time in the
// made-up carrier: bench_program [PATTERN OF THE ENTRIES' NAMES]
//
// It lists the best of five times from the click until the window is painted and closed again. An entry that prints at
// once is timed until its last page and not judged: it has far more to print. The times are the processor's, since the
// database engine runs in this process. BENCH_ROUNDS is for a machine with other work, or less patience.
#include "atwork.h"
#include "entries.h"
#include "offscreen.h"

#include <cstdio>
#include <ctime>

namespace {

constexpr qint64 million = 1000000;
const int rounds = qEnvironmentVariable("BENCH_ROUNDS", "5").toInt();

struct Entry : MenuEntry
{
    struct Time
    {
        double milliseconds = INFINITY;
        int pages = 0;
    } small{}, big{};
};

std::vector<Entry> entries(const QRegularExpression &wanted)
{
    const AtWork anywhere(0);
    std::vector<Entry> all;
    for (MenuEntry &entry : menuEntries(wanted)) all.push_back({std::move(entry)});
    return all;
}

void measure(qint64 bills, std::vector<Entry> &all, Entry::Time Entry::*which)
{
    const AtWork company(bills);
    Escritorio clerk;
    for (Entry &entry : all) {
        Entry::Time &best = entry.*which;
        const std::clock_t start = std::clock();
        clerk.aciona(entry.name, entry.steps);
        best.milliseconds = std::min(best.milliseconds, 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC);
        best.pages = clerk.impressos.empty() ? 0 : clerk.impressos.front().pageCount();
    }
}

// Gives the number of windows that took too long.
int list(const std::vector<Entry> &all)
{
    int slow = 0;
    std::printf("%-72s %9s %9s %7s  %s\n", "", "made-up", "million", "times", "pages");
    for (const Entry &entry : all) {
        const Entry::Time &small = entry.small, &big = entry.big;
        const double times = big.milliseconds / small.milliseconds;
        const bool tooSlow = times > 2 && !entry.prints;
        std::printf("%-72s %6.1f ms %6.1f ms %7.1f", qPrintable(entry.name), small.milliseconds, big.milliseconds,
                    times);
        if (entry.prints) std::printf("  %d, %d", small.pages, big.pages);
        std::puts(tooSlow ? "  TOO SLOW" : "");
        slow += tooSlow;
    }
    std::printf("%d of %zu too slow\n", slow, all.size());
    return slow;
}

} // namespace

int main(int argc, char **argv)
{
    OffscreenApplication application(argc, argv);
    std::vector<Entry> all = entries(QRegularExpression(Application::arguments().value(1)));
    for (int round = 0; round < rounds; ++round) {
        measure(0, all, &Entry::small);
        measure(million, all, &Entry::big);
    }
    return list(all) > 0;
}
