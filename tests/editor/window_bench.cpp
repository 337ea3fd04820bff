// What the estimator waits for, each time up to the painted window, and what the window keeps in memory.
#include "typist.h"

#include <benchmark/benchmark.h>
#include <QFile>

namespace {

struct LargeEstimate : Typist {
    // 200 sheets of 100 lines. Below the first line of the first lies a chain of two more, the last of 1,000 lines.
    LargeEstimate()
    {
        EXPECT_TRUE(window->editors.commit());
        clsEstData &items = document().estm(0);
        for (int line = 1; line <= 200; ++line)
            fillBelow(items, line, 100);
        fillBelow(fillBelow(document().estm(items.son(1)), 1, 100), 1, 1000);
        reopen();
        doEvents();
    }

    clsEstData &fillBelow(clsEstData &above, int line, int lines) const
    {
        fill(above, line, "仮設工事", 2, 0);
        clsEstData &below = document().estm(document().ItemPush(above.id, line));
        for (int each = 1; each <= lines; ++each) {
            fill(below, each, "水盛遣方 平部共", each + 1, 380 + each);
            below.Form(each, Side::Estimate, "W-1200 手摺先行");
        }
        return below;
    }

    void TestBody() override {}
};

double residentMiB()
{
    QFile status("/proc/self/status");
    if (!status.open(QIODevice::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
    return text.mid(text.indexOf("VmRSS:")).simplified().split(' ').value(1).toDouble() / 1024;
}

void openWindow(benchmark::State &state)
{
    LargeEstimate desk;
    state.counters["MiB at first"] = residentMiB();
    for (auto _ : state) {
        state.PauseTiming();
        desk.window->unload();
        desk.window.reset();
        doEvents();
        state.ResumeTiming();
        desk.open(desk.entry());
    }
    state.counters["MiB at last"] = residentMiB();
}

void goDown(benchmark::State &state)
{
    LargeEstimate desk;
    int line = 0;
    for (auto _ : state) {
        state.PauseTiming();
        desk.keys("Ctrl+U");
        desk.goTo(rowOf(++line), SheetTable::Name);
        doEvents();
        state.ResumeTiming();
        desk.keys("Ctrl+D");
        doEvents();
    }
}

// Each Enter stores a price, or adds a line and scrolls, in the deepest of four panels.
void enterAtTheEnd(benchmark::State &state)
{
    LargeEstimate desk;
    for (int level = 1; level <= 3; ++level)
        doubleClick(desk.window->cells.box());
    if (desk.sheet().numEnd() != 1000 || desk.window->panels.current() != 3)
        return state.SkipWithError("the long sheet is not in the fourth panel");
    const int col = int(state.range(0));
    int price = 0;
    for (auto _ : state) {
        state.PauseTiming();
        desk.goTo(rowOf(desk.sheet().numEnd()), col);
        if (col == SheetTable::Price)
            type(*desk.window, QString::number(++price));
        doEvents();
        state.ResumeTiming();
        desk.keys("Enter");
        doEvents();
    }
}

}

BENCHMARK(openWindow)->Iterations(100)->Unit(benchmark::kMillisecond);
BENCHMARK(goDown)->Iterations(100)->Unit(benchmark::kMillisecond);
BENCHMARK(enterAtTheEnd)->Arg(SheetTable::Price)->Arg(SheetTable::Note)->Iterations(100)->Unit(benchmark::kMillisecond);
