#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"
#include "platform/forms/waits.h"

#include <benchmark/benchmark.h>

namespace {

class frmLarge : public Form {
public:
    frmLarge() : Form("frmLarge", "300", 12000, 9000)
    {
        for (int i = 0; i < 100; ++i) {
            const Place place{i % 10 * 1000, i / 10 * 800, 900, 300};
            labels.push_back(std::make_unique<Label>(this, "lbl", place, "名称"));
            texts.push_back(std::make_unique<TextBox>(this, "txt", place, "内容"));
            buttons.push_back(std::make_unique<Button>(this, "cmd", place, "実行"));
        }
    }
    std::vector<std::unique_ptr<Label>> labels;
    std::vector<std::unique_ptr<TextBox>> texts;
    std::vector<std::unique_ptr<Button>> buttons;
};

void load300Controls(benchmark::State &state)
{
    frmLarge form;
    for ([[maybe_unused]] auto _ : state) {
        form.load();
        state.PauseTiming();
        form.unload();
        doEvents();
        state.ResumeTiming();
    }
}
BENCHMARK(load300Controls)->Unit(benchmark::kMillisecond);

void typeIntoLogOfMegabytes(benchmark::State &state)
{
    Form form("frmLog", "Log", 9000, 6000);
    TextBox log(form, "txtLog", {0, 0, 9000, 6000}, {}, {.multiLine = true});
    form.load();
    log.setText(QString("2024/05/01 12:00 見積書を保存しました\r\n").repeated(100000));
    log.select(1000, 0);
    for ([[maybe_unused]] auto _ : state)
        log.setSelText("あ");
}
BENCHMARK(typeIntoLogOfMegabytes)->Unit(benchmark::kMillisecond);

}
