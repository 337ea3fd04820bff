// What the user waits for: a long sheet shown for the first time, written anew, and four panels after a recalculation.
#include "host.h"

#include <benchmark/benchmark.h>

namespace {

struct Window {
    explicit Window(int lines) : sample(form->cEst, lines) { form->show(); }
    ~Window() { form->unload(); }
    std::shared_ptr<frmHost> form = std::make_shared<frmHost>();
    Sample sample;
};

void paint(frmHost &form)
{
    for (Grid &grid : form.DB.each())
        grid.refresh();
}

void open(benchmark::State &state)
{
    Window window(int(state.range(0)));
    for ([[maybe_unused]] auto _ : state) {
        window.form->open(0, window.sample.detail, {0, 0, 9000, 11000});
        paint(*window.form);
    }
}

void rewrite(benchmark::State &state)
{
    Window window(int(state.range(0)));
    window.form->open(0, window.sample.detail, {0, 0, 9000, 11000});
    for ([[maybe_unused]] auto _ : state) {
        window.form->sheets.DetailDisp(0);
        paint(*window.form);
    }
}

void recalculate(benchmark::State &state)
{
    Window window(int(state.range(0)));
    const Sample &sample = window.sample;
    for (int panel = 0; const int sheet : {0, sample.detail, sample.detail, sample.byPart}) {
        window.form->open(panel, sheet, {0, Twips(panel * 2800), 9000, 2800});
        ++panel;
    }
    for ([[maybe_unused]] auto _ : state) {
        window.form->sheets.DetailAllDisp();
        window.form->totals.AmountDisp(0);
        paint(*window.form);
    }
}

void changeLine(benchmark::State &state)
{
    Window window(int(state.range(0)));
    window.form->open(0, window.sample.detail, {0, 0, 9000, 11000});
    for ([[maybe_unused]] auto _ : state) {
        window.form->sheets.lineChanged(window.sample.detail, 7);
        paint(*window.form);
    }
}

BENCHMARK(open)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);
BENCHMARK(rewrite)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);
BENCHMARK(recalculate)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(changeLine)->Arg(2000)->Unit(benchmark::kMillisecond);

}
