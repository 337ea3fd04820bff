// A price list of 250 items with 250 rows each.
#include "price_lists.h"
#include "stand_ins.h"

#include "driver.h"

#include "platform/forms/waits.h"
#include "pricelist/frmPriceList.h"

#include <benchmark/benchmark.h>

namespace {

struct FullList : PriceLists {
    std::shared_ptr<StandInEstimate> estimate = std::make_shared<StandInEstimate>();
    std::shared_ptr<frmPriceList> window = std::make_shared<frmPriceList>();

    FullList()
    {
        PriceRow row = rowOf("石膏ボード", "t=12.5 準不燃 継目処理共", "1850");
        for (int line = 0; line < priceLines; ++line) {
            row.set(PriceRow::person(line), "山田");
            row.set(PriceRow::date(line), "2026/05/07");
        }
        QList<PriceItem> items;
        for (int number = 1; number <= mostRows; ++number) {
            items += itemOf(QString("工事%1").arg(number), number);
            write(number, QList<PriceRow>(mostRows, row));
        }
        write(items, mostRows);
        clsEstData &breakdown = estimate->cEst.estm(0);
        breakdown.Name(1, Side::Estimate, "工事200");
        estimate->selected->sheet = estimate->cEst.ItemPush(0, 1);
        open();
    }
    ~FullList() { window->unload(); }

    void open() const
    {
        window->open({std::shared_ptr<Form>(estimate)});
        doEvents();
    }
};

void opening(benchmark::State &state)
{
    const FullList list;
    for (auto _ : state) {
        state.PauseTiming();
        list.window->Form_Close();
        state.ResumeTiming();
        list.open();
    }
}

void quoting(benchmark::State &state)
{
    const FullList list;
    for (auto _ : state) {
        list.window->mnuUse.click();
        doEvents();
    }
}

void changingLevel(benchmark::State &state)
{
    const FullList list;
    for (auto _ : state) {
        (list.window->book().level() == Level::Items ? list.window->mnuDown : list.window->mnuUP).click();
        doEvents();
    }
}

void typing(benchmark::State &state)
{
    const FullList list;
    bool isOther = false;
    for (auto _ : state) {
        for (const char *key : {"Return", (isOther = !isOther) ? "7" : "8", "Return", "Escape"})
            press(*list.window, key);
        doEvents();
    }
}

}

BENCHMARK(opening)->Unit(benchmark::kMillisecond)->Iterations(50);
BENCHMARK(quoting)->Unit(benchmark::kMillisecond)->Iterations(50);
BENCHMARK(changingLevel)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK(typing)->Unit(benchmark::kMillisecond)->Iterations(50);
