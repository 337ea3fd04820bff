// A conversion must be over within a key press.
#include "input/dictionary_file.h"

#include <benchmark/benchmark.h>
#include <random>

namespace {

constexpr int words = 20000;

Dictionary filled()
{
    std::mt19937 random(1);
    Dictionary full;
    for (int i = 0; i < words; ++i) {
        QString reading;
        for (unsigned length = 2 + random() % 7; length; --length)
            reading += QChar(char16_t(0xFF71 + random() % 45));
        full.DicAppend(reading, {.word = "材料", .number = i % 3 == 0});
    }
    return full;
}

void Search(benchmark::State &state)
{
    Dictionary full = filled();
    QString word;
    int i = 0;
    for (auto _ : state) {
        i = (i + 7919) % full.DicCount();
        benchmark::DoNotOptimize(full.DicSearch("12" + full.DicTable()[i].reading, word));
        benchmark::DoNotOptimize(full.DicSearch("", word));
    }
}
BENCHMARK(Search)->Unit(benchmark::kMicrosecond);

void Register(benchmark::State &state)
{
    Dictionary full = filled();
    for (auto _ : state) {
        full.DicAppend("ﾎﾝ", {"本"});
        full.remove(
            int(std::ranges::find(full.DicTable(), QString("ﾎﾝ"), &DicEntry::reading) - full.DicTable().begin()), 0);
    }
}
BENCHMARK(Register)->Unit(benchmark::kMicrosecond);

void ReadFile(benchmark::State &state)
{
    const QByteArray file = basQuillon::DicFile(filled().DicTable());
    for (auto _ : state)
        benchmark::DoNotOptimize(basQuillon::DicEntries(file));
}
BENCHMARK(ReadFile)->Unit(benchmark::kMillisecond);

void Merge(benchmark::State &state)
{
    const Dictionary before = filled();
    Dictionary mine = before, theirs = before;
    mine.DicAppend("ｱ", {"亜"});
    theirs.DicAppend("ｲ", {"位"});
    for (auto _ : state)
        benchmark::DoNotOptimize(basQuillon::DicMerge(mine.DicTable(), before.DicTable(), theirs.DicTable()));
}
BENCHMARK(Merge)->Unit(benchmark::kMillisecond);

}
