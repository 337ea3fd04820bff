#include "estimate_layout.h"

#include "cover_page.h"
#include "sheet_walk.h"

#include "shell/config/printers.h"

#include "platform/dialogs/dialogs.h"

// Printers cannot reach the edges of a sheet, and each has its own. What would be cut off there is moved, or all pages
// are made smaller alike.
static void keepWhole(QList<Page> &pages)
{
    constexpr double barely = 0.25; // A rule on the very edge is printed.
    QRectF written;
    for (const Page &page : pages)
        written |= page.written();
    const QRectF room = pages.isEmpty() ? QRectF() : pages.first().printable();
    if (room.adjusted(-barely, -barely, barely, barely).contains(written))
        return;
    const double scale = std::min({1.0, room.width() / written.width(), room.height() / written.height()});
    const auto shift = [scale](double from, double to, double end) {
        return std::max(std::min(0.0, end - to * scale), -from * scale);
    };
    for (Page &page : pages)
        page.rearrange(scale, {shift(written.left(), written.right(), room.right()),
                               shift(written.top(), written.bottom(), room.bottom())});
}

std::optional<Printout> PrintOut(const PrintedDocument &source, const PrintFormat &format, const PrintOptions &options,
                                 const Printer &chosen, const Progress &progress)
try {
    const OnError report{Answer::Report, {"clsEstimate", "PrintOut"}};
    Printout printout{.printer = chosen,
                      .caption = source.estTitle(),
                      .logLine = logLine(source, source.estTitle()),
                      .document = source.Face(Cover::Name),
                      .name = options.fileTitle(source)};
    printout.printer.landscape = !format.Portrait;
    if (!format.PaperSize.isEmpty())
        printout.printer.paper = basQuillon::paperSize(format.PaperSize);

    clsFont device(printout);
    const PrintRun run{source, format, options, device};
    if (options.cover) {
        if (progress && !progress("表紙印刷中"))
            return {};
        CoverPage(run).FacePrint();
    }
    SheetWalk(run, progress).ItemPrint();
    keepWhole(printout.pages);
    return printout;
}
catch (const SheetWalk::Unreadable &) {
    tellUnreadable(source);
    return {};
}
catch (const SheetWalk::NoSuchSheet &) {
    msgBox("指定した番号の明細書がありません", Msg::Exclamation, source.estTitle() + "印刷");
    return {};
}
catch (const SheetWalk::Stopped &) {
    return {};
}
catch (const Leave &) {
    return {};
}
