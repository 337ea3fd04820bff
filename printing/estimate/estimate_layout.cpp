#include "estimate_layout.h"

#include "cover_page.h"
#include "sheet_walk.h"

#include "shell/config/printers.h"

std::optional<Printout> PrintOut(const PrintedDocument &source, const PrintFormat &format, const PrintOptions &options,
                                 const Printer &chosen, const Progress &progress)
try {
    const OnError report{Answer::Report, {"clsEstimate", "PrintOut"}};
    Printout printout{.printer = chosen,
                      .caption = source.estTitle(),
                      .logLine = logLine(source, source.estTitle()),
                      .document = source.Face(Cover::Name)};
    printout.printer.landscape = !format.portrait();
    if (!format.PaperSize.isEmpty())
        printout.printer.paper = basQuillon::paperSize(format.PaperSize);

    clsFont device(printout);
    const PrintRun run{source, format, options, device};
    const PartsKept parts(source.document);
    if (options.cover) {
        if (progress && !progress("表紙印刷中"))
            return {};
        CoverPage(run).FacePrint();
    }
    SheetWalk(run, progress).ItemPrint();
    return printout;
}
catch (const SheetWalk::Unreadable &) {
    tellUnreadable(source);
    return {};
}
catch (const SheetWalk::Stopped &) {
    return {};
}
catch (const Leave &) {
    return {};
}
