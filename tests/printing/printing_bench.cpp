#include "home.h"

#include "printing/list/clsPrint.h"
#include "shell/config/printers.h"
#include "shell/core/services.h"

#include "platform/files/file.h"
#include "platform/forms/waits.h"
#include "platform/print/print_job.h"

#include <benchmark/benchmark.h>

namespace {

using Column = ListPrinter::Column;

struct Station {
    Station()
    {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        services.PrinterName = "PDF";
        Folder::makeAll("C:\\EST");
        basQuillon::SetPdfFileName("C:\\EST\\out.pdf");
    }
    Home home;
};

ListPrinter::Row rowOf(int number)
{
    return {QString::number(number),
            {number, "本社ビル外壁改修及び防水工事", "12,345,678*", "㈱山田建設", "2024/05/01", "佐藤", "A-1024"}};
}

void gather(clsPrint &list, int rows)
{
    list.upSide = 16;
    list.Arrange({.columns = {{"番号", 12, Column::Right},
                              {"名称", 70},
                              {"金額", 30, Column::Right},
                              {"顧客名", 60},
                              {"発行日", 24, Column::Right},
                              {"担当者", 24},
                              {"工事番号", 18, Column::Right}}});
    for (int row = 1; row <= rows; ++row)
        list.OneLine(rowOf(row));
}

void writePdf(const QList<Page> &pages)
{
    PrintJob job({.name = "PDF"}, "一覧");
    for (const Page &page : pages)
        job.add(page);
    job.finish();
}

Page fullPage()
{
    clsPrint list;
    gather(list, 30);
    return list.printout().pages.first();
}

void pagesToPdf(benchmark::State &state)
{
    const Station station;
    const QList<Page> pages(200, fullPage());
    for (auto _ : state)
        writePdf(pages);
}
BENCHMARK(pagesToPdf)->Unit(benchmark::kMillisecond);

void rowsToPdf(benchmark::State &state)
{
    const Station station;
    for (auto _ : state) {
        clsPrint list;
        gather(list, 3000);
        writePdf(list.printout().pages);
    }
}
BENCHMARK(rowsToPdf)->Unit(benchmark::kMillisecond);

void rowsToFile(benchmark::State &state)
{
    const Station station;
    for (auto _ : state) {
        clsPrint list;
        benchmark::DoNotOptimize(list.Arrange("C:\\EST\\list.csv", {"番号"}, ListPrinter::Separator::Comma));
        for (int row = 1; row <= 30'000; ++row)
            list.OneLine(rowOf(row));
        list.fin();
    }
}
BENCHMARK(rowsToFile)->Unit(benchmark::kMillisecond);

// The width is that of the sheet in pixels; a zoomed one is seen only in part.
void turnPage(benchmark::State &state)
{
    struct frmSheet : Form {
        frmSheet() : Form("frmSheet", "", 1280 * 15, 900 * 15) {}
        PageView view{this, "view"};
    };
    const Station station;
    const Page page = fullPage();
    frmSheet &window = the<frmSheet>();
    const double width = double(state.range(0)) * 15;
    window.view.place({0, 0, width, width * page.sheet.height() / page.sheet.width()});
    window.show();
    doEvents();
    for (auto _ : state) {
        window.view.setPage(page);
        window.view.refresh();
    }
    window.unload();
}
BENCHMARK(turnPage)->Arg(1280)->Arg(2560)->Unit(benchmark::kMillisecond);

}
