#include "direct_print.h"

#include "clsFont.h"
#include "shell/config/printers.h"

#include "platform/print/print_job.h"

#include <utility>

namespace basQuillon {

namespace {

struct DirectRun {
    std::unique_ptr<PrintJob> job = WinDLLDC::PrinterDC();
    Page page = printer.blankPage();

    void endPage()
    {
        if (!page.isEmpty())
            job->add(std::exchange(page, Page(page.sheet, page.border)));
    }
};

std::unique_ptr<DirectRun> DirectPrinter;

}

void DirectPrintStart()
{
    DirectPrinter = std::make_unique<DirectRun>();
}

Page *DirectDC()
{
    return DirectPrinter ? &DirectPrinter->page : nullptr;
}

void DirectPageEnd(clsFont &device)
{
    device.NewPage();
    if (DirectPrinter)
        DirectPrinter->endPage();
}

bool DirectPrintEnd()
{
    const std::unique_ptr<DirectRun> run = std::move(DirectPrinter);
    if (!run)
        return false;
    run->endPage();
    return run->job->finish();
}

}
