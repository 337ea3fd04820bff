#include "display_record.h"

#include "shell/core/look.h"
#include "shell/files/section_files.h"

namespace {

// clang-format off
enum Value {
    EstimateFore, EstimateBack, CostFore, CostBack, Zoom,
    Fixed = 7, CostQuantities, Widths, EstimateDecimals = 17, CostDecimals = 20, PriceLine = 23,
    State, Left, Top, Width, Height, PanelWidth, PanelHeight, LumpSumUnit, DittoMark, SkipsNumbers, Lettered
};
// clang-format on

struct Record {
    QStringList values;

    bool has(int value) const { return value < values.size(); }
    QString text(int value) const { return values.value(value).trimmed(); }
    double number(int value) const { return leadingNumber(text(value)); }
    int whole(int value) const { return int(std::clamp(number(value), -32768.0, 32767.0)); }
    Color color(int value) const { return Color(qint64(std::clamp(number(value), -0x1p31, 0x1p32))); }

    QString decimals(int first) const
    {
        QString code;
        for (int value = first; value < first + 3; ++value)
            code += text(value).isEmpty() ? u'/' : text(value).front();
        return code;
    }
};

void takeColors(const Record &record, Layout &layout)
{
    const bool isStored = record.has(Zoom);
    look.ForeColors = {isStored ? record.color(EstimateFore) : Black,
                       isStored ? record.color(CostFore) : rgb(255, 0, 0)};
    look.BackColors = {isStored ? record.color(EstimateBack) : White,
                       isStored ? record.color(CostBack) : SystemColor::Face};
    layout.ColFore = {look.ForeColors[0], look.ForeColors[1]};
    layout.ColBack = {look.BackColors[0], look.BackColors[1]};
    layout.madoScale = record.number(Zoom) > 0 ? float(record.number(Zoom)) : 1;
}

void takePlace(const Record &record, Form &window)
{
    const auto state = WindowState(std::clamp(record.whole(State), 0, 2));
    window.setWindowState(state);
    if (state == WindowState::Normal && record.whole(Width) > 0 && record.whole(Height) > 0)
        window.place({record.whole(Left), record.whole(Top), record.whole(Width), record.whole(Height)});
}

// A stored document counts by its own units and decimals, however it is shown.
void beginAsFixed(const Record &record, clsEstimate &cEst)
{
    const FixedFormat &fixed = cEst.layout.fixed;
    cEst.cover.entry.decimals = fixed.decimals;
    cEst.cover.entry.autoCostQuantity = fixed.autoCostQuantity;
    if (record.has(LumpSumUnit))
        cEst.flags.SetUnit = record.text(LumpSumUnit);
    if (record.has(DittoMark))
        cEst.flags.SameUnit = record.text(DittoMark);
}

}

void applyDisplayRecord(EstimateWindow &window, DetailPanels &panels)
{
    Record record;
    basQuillon::ExWork(window.wk() == DocumentKind::Estimate ? "[見積明細]" : "[請求明細]", record.values);
    clsEstimate &cEst = window.cEst;
    DocumentFlags &flags = cEst.flags;
    takeColors(record, cEst.layout);
    flags.ColFix = record.has(PriceLine) && record.whole(Fixed) != 0;
    if (!flags.ColFix)
        return;

    cEst.layout.fixed = {{record.decimals(EstimateDecimals), record.decimals(CostDecimals)},
                         record.whole(CostQuantities) == 1};
    if (window.source.Append)
        beginAsFixed(record, cEst);
    for (int column = 0; column < 8; ++column)
        panels.DefColW[size_t(column)] = record.whole(Widths + column);
    if (record.has(Height))
        takePlace(record, window);
    if (record.has(PanelHeight)) {
        panels.DefColW[DetailPanels::widthSlot] = record.whole(PanelWidth);
        panels.DefColW[DetailPanels::heightSlot] = record.whole(PanelHeight);
    }
    if (record.has(SkipsNumbers))
        flags.NumberSkip = record.text(SkipsNumbers) != "0";
    if (record.has(Lettered))
        flags.TopAbc = record.whole(Lettered) != 0;
}
