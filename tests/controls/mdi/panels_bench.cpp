#include "controls/mdi/MDIchild.h"
#include "platform/controls.h"

#include <benchmark/benchmark.h>

namespace {

struct frmForty : Form {
    frmForty() : Form("frmForty", "", 15000, 10000)
    {
        for (int i = 0; i < 40; ++i) {
            panels.push_back(
                std::make_unique<MDIchild>(this, "panel", Place(i % 8 * 1800, i / 8 * 1900, 3000, 1800), "明細書"));
            texts.push_back(std::make_unique<TextBox>(*panels.back(), "text", Place(200, 600, 1500, 300), "鉄筋"));
        }
    }
    std::vector<std::unique_ptr<MDIchild>> panels;
    std::vector<std::unique_ptr<TextBox>> texts;
};

void loadAndShow(benchmark::State &state)
{
    for ([[maybe_unused]] auto _ : state) {
        const auto form = std::make_shared<frmForty>();
        form->show();
        form->refresh();
        form->unload();
        doEvents();
    }
}

void resizeAndRepaint(benchmark::State &state)
{
    const auto form = std::make_shared<frmForty>();
    form->show();
    Twips wider = 0;
    for ([[maybe_unused]] auto _ : state) {
        wider = wider ? 0 : 150;
        for (const auto &panel : form->panels)
            panel->setWidth(3000 + wider);
        form->refresh();
    }
    form->unload();
}

void readProperty(benchmark::State &state)
{
    const auto form = std::make_shared<frmForty>();
    form->load();
    for ([[maybe_unused]] auto _ : state)
        benchmark::DoNotOptimize(form->panels[0]->scaleWidth());
    form->unload();
}

}

BENCHMARK(loadAndShow)->Unit(benchmark::kMillisecond);
BENCHMARK(resizeAndRepaint)->Unit(benchmark::kMillisecond);
BENCHMARK(readProperty);
