#include "platform/forms/form.h"
#include "platform/forms/waits.h"
#include "platform/grid/grid.h"

#include <benchmark/benchmark.h>

namespace {

struct frmTable : Form {
    frmTable() : Form("frmTable", "表", 1920 * 15, 1000 * 15) { db.setScrollBars(Bars::None); }
    Grid db{this, "db", {0, 0, 1920 * 15, 1000 * 15}};
};

void fill(Grid &db, int rows)
{
    const Grid::Frozen frozen(db);
    db.setRows(rows);
    db.setCols(8);
    const QString text = "鉄筋 1,234,567";
    for (int r = 0; r < rows; ++r)
        for (int c = 0; c < 8; ++c)
            db.setText(r, c, text);
    db.cells(1, 4, rows - 1, 7).align(Align::Right);
}

void fill20000Rows(benchmark::State &state)
{
    const auto form = std::make_shared<frmTable>();
    for (auto _ : state) {
        form->db.setRows(0);
        fill(form->db, 20000);
    }
    form->unload();
}
BENCHMARK(fill20000Rows)->Unit(benchmark::kMillisecond);

void repaintFullScreen(benchmark::State &state)
{
    const auto form = std::make_shared<frmTable>();
    fill(form->db, 20000);
    for (int c = 0; c < 8; ++c)
        form->db.setColWidth(c, 240 * 15);
    form->show();
    doEvents();
    for (auto _ : state)
        form->db.refresh();
    form->unload();
}
BENCHMARK(repaintFullScreen)->Unit(benchmark::kMillisecond);

void list32767Rows(benchmark::State &state)
{
    const auto form = std::make_shared<frmTable>();
    form->show();
    for (auto _ : state) {
        form->db.setRows(0);
        form->db.setRows(32768);
        form->db.setTopRow(32000);
        form->db.refresh();
    }
    form->unload();
}
BENCHMARK(list32767Rows)->Unit(benchmark::kMillisecond);

}
