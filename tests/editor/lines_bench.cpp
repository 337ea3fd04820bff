// Moving many lines: into a long sheet, from the clipboard, through a transfer file, and from another estimate.
#include "typist.h"

#include "editor/exchange/line_block.h"
#include "platform/system/system.h"

#include <benchmark/benchmark.h>

namespace {

QString rows(int count)
{
    QString text;
    for (int row = 1; row <= count; ++row)
        text += QString("水盛遣方 平部共\tW-1200 手摺先行\t㎡\t%1.5\t1,380\t\t支給品\r\n").arg(row);
    return text;
}

struct Bench : Typist {
    void TestBody() override {}

    // 200 sheets of 100 lines
    void fillLarge() const
    {
        EXPECT_TRUE(window->editors.commit());
        LineBlock items;
        while (items.count() < 200) {
            LineBlock::Line &item = items.lines.emplace_back();
            item.side.estimate = {.name = "仮設工事", .unit = "式"};
            item.below = std::make_unique<LineBlock>();
            for (int line = 1; line <= 100; ++line)
                item.below->lines.emplace_back().side.estimate = {
                    .name = "水盛遣方 平部共", .unit = "㎡", .peace = line, .price = 1380};
        }
        items.put(document(), 0, 1);
    }

    void writeTransferFile() const
    {
        File file = File::output(path);
        EXPECT_TRUE(window->DataPrint(file, {.cost = true}));
        file.close();
    }

    void beginAnother()
    {
        window->unload();
        create(2).menus.mnuItem.click();
    }

    const QString path = "C:\\EST\\transfer.txt";
};

void insertAboveAThousand(benchmark::State &state)
{
    Bench desk;
    Clipboard::setText(rows(1000));
    desk.keys("Ctrl+V");
    for ([[maybe_unused]] auto _ : state) {
        desk.keys("Ctrl+I");
        desk.grid().refresh();
    }
}

void pasteAThousand(benchmark::State &state)
{
    Bench desk;
    Clipboard::setText(rows(1000));
    for ([[maybe_unused]] auto _ : state) {
        state.PauseTiming();
        desk.beginAnother();
        state.ResumeTiming();
        desk.keys("Ctrl+V");
        desk.grid().refresh();
    }
}

void writeTransfer(benchmark::State &state)
{
    Bench desk;
    desk.fillLarge();
    for ([[maybe_unused]] auto _ : state)
        desk.writeTransferFile();
}

void readTransfer(benchmark::State &state)
{
    Bench desk;
    desk.fillLarge();
    desk.writeTransferFile();
    for ([[maybe_unused]] auto _ : state) {
        File file = File::binary(desk.path, File::Read);
        EXPECT_TRUE(desk.window->DataInput(file));
    }
}

void merge(benchmark::State &state)
{
    Bench desk;
    desk.fillLarge();
    const QScopedValueRollback<decltype(basBrisk::NewPickForm)> picker(
        basBrisk::NewPickForm, [](basBrisk::List) { return std::make_shared<NotingList>(); });
    for ([[maybe_unused]] auto _ : state) {
        state.PauseTiming();
        desk.beginAnother();
        state.ResumeTiming();
        desk.window->menus.mnuMerge.click();
        desk.grid().refresh();
    }
}

BENCHMARK(insertAboveAThousand)->Iterations(30)->Unit(benchmark::kMillisecond);
BENCHMARK(pasteAThousand)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(writeTransfer)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(readTransfer)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(merge)->Iterations(5)->Unit(benchmark::kMillisecond);

}
