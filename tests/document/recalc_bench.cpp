#include "document/data/clsEstimate.h"

#include <benchmark/benchmark.h>

// Sheets of 100 lines, one below each line of the sheets above them.
static void fill(clsEstimate &document, int sheets)
{
    for (int id = 0; id < sheets; ++id) {
        clsEstData &sheet = document.estm(id);
        sheet.raw().numEnd(100);
        for (int line = 1; line <= 100; ++line) {
            for (const Side side : bothSides) {
                sheet.raw().setData(line, DataColumn::Name, side, "コンクリート打設");
                sheet.raw().setData(line, DataColumn::Unit, side, line % 3 == 0 ? "m3" : "〃");
                sheet.raw().setData(line, DataColumn::Quantity, side, QString::number(line * 1.5));
                sheet.raw().setData(line, DataColumn::Price, side, QString::number(1000 + line));
            }
            if (document.UboundEstm() + 1 < sheets)
                document.ItemPush(id, line);
        }
    }
    document.Account();
}

static void Recalculate(benchmark::State &state)
{
    clsEstimate document;
    fill(document, int(state.range(0)));
    for (auto _ : state)
        if (document.Account() != 1)
            state.SkipWithError("not consistent");
    state.SetItemsProcessed(state.iterations() * state.range(0) * 100);
}
BENCHMARK(Recalculate)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);

static void RecalculateAfterChange(benchmark::State &state)
{
    clsEstimate document;
    fill(document, 200);
    int price = 0;
    for (auto _ : state) {
        for (int id = 0; id < 200; ++id)
            document.estm(id).raw().setData(50, DataColumn::Price, Side::Estimate, QString::number(++price));
        benchmark::DoNotOptimize(document.Account());
    }
}
BENCHMARK(RecalculateAfterChange)->Unit(benchmark::kMillisecond);

static void TypeOnePrice(benchmark::State &state)
{
    clsEstimate document;
    fill(document, 200);
    int price = 0;
    for (auto _ : state)
        document.estm(199).price(50, Side::Estimate, ++price);
}
BENCHMARK(TypeOnePrice)->Unit(benchmark::kMicrosecond);
