// A large document of 200 sheets: 100 lines each, then ten times as many.
#include "documents.h"

#include <benchmark/benchmark.h>

static std::unique_ptr<StoredEstimate> filled(const Documents &documents, int lines)
{
    auto document = documents.created(lines > 100 ? 48 : 14);
    document->estm(0).raw().numEnd(199);
    for (int sheet = 0; sheet < 200; ++sheet) {
        if (sheet > 0)
            document->ItemPush(0, sheet);
        clsEstData &items = document->estm(sheet);
        for (int line = 1; line <= (sheet ? lines : 199); ++line) {
            items.Name(line, Side::Estimate, "水盛遣方 平部共");
            items.Form(line, Side::Estimate, "W-1200 手摺先行");
            items.Unit(line, Side::Estimate, "㎡");
            for (const Side side : bothSides) {
                items.peace(line, side, Money(line));
                if (sheet > 0)
                    items.price(line, side, Money(380 + line));
            }
        }
    }
    (void)document->file.DataPut();
    return document;
}

static void openWithAllSheets(StoredEstimate &document)
{
    for (int line = 1; line <= document.estm(0).numEnd(); ++line)
        document.LinePush(0, line);
}

static void open(benchmark::State &state)
{
    const Documents documents;
    filled(documents, int(state.range(0)));
    for (auto _ : state)
        openWithAllSheets(*documents.opened());
}

static void recalculate(benchmark::State &state)
{
    const Documents documents;
    const auto document = filled(documents, int(state.range(0)));
    for (auto _ : state)
        document->Account();
}

static void save(benchmark::State &state)
{
    const Documents documents;
    const auto document = filled(documents, int(state.range(0)));
    for (auto _ : state) {
        for (int sheet = 0; sheet < 200; ++sheet)
            document->estm(sheet).dirty = true;
        if (document->file.DataPut() == Result::Failed)
            state.SkipWithError("not saved");
    }
}

BENCHMARK(open)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(recalculate)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(save)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
