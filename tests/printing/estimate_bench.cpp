#include "estimates.h"
#include "home.h"

#include "document/formats/built_in_formats.h"
#include "platform/files/file.h"
#include "platform/print/print_job.h"
#include "printing/estimate/estimate_layout.h"
#include "shell/config/printers.h"

#include <benchmark/benchmark.h>

namespace {

struct LargeEstimate {
    explicit LargeEstimate(const QList<int> &lines)
    {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        Folder::makeAll("C:\\EST");
        fillEvenly(document, document.estm(0), lines);
    }
    Printout layOut()
    {
        const PrintFormat form = basEstimate::builtInFormat(basEstimate::standardA4, DocumentKind::Estimate);
        return PrintOut({document}, form, {}, {.name = "PDF"}).value();
    }

    Home home;
    clsEstimate document;
};

// The preview shows its first page when it has the last.
void layOut20000Lines(benchmark::State &state)
{
    LargeEstimate estimate({20, 10, 100});
    for (auto _ : state)
        benchmark::DoNotOptimize(estimate.layOut());
}
BENCHMARK(layOut20000Lines)->Unit(benchmark::kMillisecond);

void estimateOf200PagesToPdf(benchmark::State &state)
{
    LargeEstimate estimate({42, 100});
    basQuillon::SetPdfFileName("C:\\EST\\out.pdf");
    for (auto _ : state) {
        const Printout printout = estimate.layOut();
        PrintJob job(printout.printer, printout.caption);
        for (const Page &page : printout.pages)
            job.add(page);
        job.finish();
        state.counters["pages"] = double(printout.pages.size());
    }
}
BENCHMARK(estimateOf200PagesToPdf)->Unit(benchmark::kMillisecond);

}
