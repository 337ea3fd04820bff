#include "clsPrint.h"

#include "address_sheets.h"
#include "ListExport.h"
#include "shell/config/printers.h"
#include "shell/core/build.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/dialogs/status_box.h"

#include <algorithm>

using namespace basQuillon;

void clsPrint::choosePaper(const QString &usualSize, const QString &usualOrient, int bin)
{
    if (PaperSize.isEmpty())
        PaperSize = usualSize;
    if (Orient.isEmpty())
        Orient = usualOrient;
    if (strPrinterName.isEmpty())
        strPrinterName = services.PrinterName;
    PrinterSelect(strPrinterName);
    recorded.printer = printer;
    recorded.printer.paper = paperSize(PaperSize);
    recorded.printer.landscape = Orient != "縦";
    recorded.printer.bin = BinNumber(bin);
}

void clsPrint::begin(Output to, const QString &reportMode)
{
    output = to;
    recorded.caption = Header;
    recorded.pages.clear();
    recorded.logLine = {.title = reportMode};
    if (!Header.isEmpty())
        recorded.logLine.number = Header;
    rows.reset();
    sink.reset();
    cfont.emplace(recorded);
    delivery.emplace(to, Delivery::Subject::List);
    labelCount = 0;
    hasTotals = false;
    dropped = false;
    Break = Stop::None;
}

void clsPrint::beginTable(Output to, const QString &reportMode, int bin)
{
    choosePaper("A4", "横", bin);
    begin(to, reportMode);
    rows.emplace(*cfont, *this);
}

void clsPrint::Arrange(const Setup &setup)
{
    PitchRatio = setup.lpitch;
    pitch = setup.skip;
    VartLine = setup.vart.value_or(VartLine);
    const bool continues = setup.Cont && rows;
    if (!continues)
        beginTable(setup.Prev, setup.reportMode, setup.bin);
    hasTotals = true;
    HeadData(setup.columns);
    if (continues)
        rows->continueBelow();
}

void clsPrint::dicArrange(const QList<Column> &columns, Output Prev, int bin)
{
    if (PitchRatio == 0)
        PitchRatio = 1.2;
    if (pitch == 0)
        pitch = 5;
    beginTable(Prev, "辞書", bin);
    rows->repeatAcross(columns);
}

void clsPrint::init(Output Prev)
{
    PaperSize = "A4";
    Orient = "縦";
    if (PitchRatio == 0)
        PitchRatio = Setup().lpitch;
    beginTable(Prev, Setup().reportMode, PaperBin::automatic);
}

int clsPrint::Arrange(const QString &path, const QStringList &titles, Separator separator)
{
    const int error =
        tried([&] { sink = std::make_unique<ListExport>(File::output(path), separator, Header, titles); });
    if (error)
        Cancel();
    return error;
}

void clsPrint::Arrange(const ListChart::Setup &setup)
{
    const std::shared_ptr<Form> window = basBrisk::NewChart();
    if (as<ChartWindow>(window.get())) {
        sink = std::make_unique<ListChart>(window, Header, setup);
        return;
    }
    msgBox("グラフの機能は使えません", Msg::Critical, "グラフ");
    Cancel();
}

void clsPrint::Cancel()
{
    dropped = true;
    Break = Stop::Stopped;
    if (cfont)
        cfont->AbtDoc();
    sink.reset();
    delivery.reset();
}

bool clsPrint::isRunning()
{
    if (dropped || Break != Stop::None)
        Cancel();
    return !dropped;
}

void clsPrint::HeadData(const QList<Column> &columns)
{
    recorded.caption = Header;
    if (table())
        rows->HeadData(columns);
}

void clsPrint::PitchAdjust(double ratio)
{
    PitchRatio = ratio;
    if (table())
        rows->PitchAdjust();
}

void clsPrint::OneLine(const Row &row)
try {
    const OnError report;
    members.IdleCount = 0;
    if (!isRunning() || IDout)
        return;
    if (sink && sink->OneLine(row) == Result::Failed)
        return Cancel();
    Counter(row.progress);
    if (table())
        rows->OneLine(row.cells);
}
catch (const Leave &) {
    Cancel();
}

void clsPrint::Counter(const QString &progress)
{
    Message(progress.contains("：") ? progress : (doPreview() ? "ﾌﾟﾚﾋﾞｭｰ：" : "印刷中：") + progress);
}

void clsPrint::Message(const QString &text)
{
    members.IdleCount = 0;
    if (isRunning() && delivery && !delivery->progress(Header, text))
        Cancel();
}

void clsPrint::DirectPrint(const QString &text, Across x, Down y, const std::optional<Font> &font)
{
    if (table())
        rows->DirectPrint(text, x, y, font);
}

void clsPrint::HeadNew(std::optional<double> y)
{
    if (table())
        rows->HeadNew(y);
}

void clsPrint::labelArrange(const LabelLayout &layout, Output Prev, int bin)
{
    choosePaper("A4", "縦", bin);
    begin(Prev, "ラベル");
    LabelLayout &kept = addresses.emplace<LabelLayout>(layout);
    kept.lblX = std::max(1, kept.lblX);
    kept.lblY = std::max(1, kept.lblY);
}

void clsPrint::postArrange(const PostcardLayout &layout, Output Prev, int bin)
{
    choosePaper("A6", "縦", bin);
    begin(Prev, "はがき");
    addresses = layout;
    if (!doPreview() && !recorded.printer.takes(recorded.printer.paper))
        msgBox("プリンタの用紙をはがき用紙へ交換してください。", Msg::Exclamation, "はがき印刷");
}

void clsPrint::MailArrange(const EnvelopeLayout &layout, Output Prev, int bin)
{
    const bool upright = layout.size.height() > layout.size.width();
    Orient = upright ? "縦" : "横";
    choosePaper("A4", Orient, bin);
    const QSizeF size = upright ? layout.size : layout.size.transposed();
    recorded.printer.paper = Prev == Output::Preview ? size : envelopePaper(size);
    begin(Prev, "宛名印刷");
    addresses = layout;
    if (!doPreview() && !recorded.printer.takes(recorded.printer.paper))
        msgBox("プリンタの用紙を交換してください。", Msg::Exclamation, "はがき印刷");
}

void clsPrint::LabelPrint(const AddressRecord &record)
{
    const auto *layout = std::get_if<LabelLayout>(&addresses);
    if (!layout || !isRunning())
        return;
    if (labelCount % (layout->lblX * layout->lblY) == 0) {
        cfont->NewPage();
        if (doPreview())
            drawGuides(*cfont, *layout, margins());
    }
    drawLabel(*cfont, *layout, margins(), labelCount++, record);
    Message("印刷中: " + record.note);
}

void clsPrint::postPrint(const AddressRecord &card)
{
    const auto *layout = std::get_if<PostcardLayout>(&addresses);
    if (!layout || !isRunning())
        return;
    if (doPreview())
        drawGuides(*cfont, *layout);
    drawPostcard(*cfont, *layout, margins(), card);
    cfont->NewPage();
    Message("印刷中: " + card.note);
}

void clsPrint::MailPrint(const AddressRecord &record)
try {
    const OnError report;
    const auto *layout = std::get_if<EnvelopeLayout>(&addresses);
    if (!layout || !isRunning())
        return;
    // The layout's margins make up for the way one printer feeds; the preview shows the envelope as it is meant.
    const QPointF corner(cfont->ScaleLeft(), cfont->ScaleTop());
    if (doPreview())
        drawGuides(*cfont, *layout);
    drawEnvelope(*cfont, *layout, doPreview() ? corner : layout->margins, record);
    cfont->NewPage();
    Message("宛名印刷中: " + layout->name);
}
catch (const Leave &) {
    Cancel();
}

void clsPrint::fin()
{
    StatusBox("", Box::Close);
    if (hasTotals && table())
        rows->printTotals();
    rows.reset();
    addresses = {};
    if (!isRunning())
        return;
    if (cfont)
        cfont->EndDoc();

    bool done = true;
    if (sink) {
        done = sink->fin() == Result::Done;
    }
    else if (delivery && !recorded.pages.isEmpty()) {
        const Delivery::Outcome outcome = delivery->deliver(recorded);
        done = outcome == Delivery::Outcome::Printed || outcome == Delivery::Outcome::Shown;
    }
    sink.reset();
    delivery.reset();
    if (!done)
        Break = Stop::Stopped;
}
