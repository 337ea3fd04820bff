#include "captions.h"

#include "cover_texts.h"

#include "shell/config/sender.h"
#include "shell/core/company.h"

using Alignment = FontSpec::Alignment;

// Our fonts fill their line to its edges, and would touch the rule.
static constexpr double ruleClearance = 0.6;

PrintedCaption pageCaption(const PrintRun &run, int page)
{
    const PrintFormat &format = run.format;
    return {QString(format.PageCapText).replace(u'*', QString::number(page)), format.PageCapPlace, format.PageCapFont};
}

PrintedCaption companyCaption(const PrintRun &run)
{
    const PrintFormat &format = run.format;
    return {captionText(run, format.CorpCapText, basQuillon::sender().value(0)), format.CorpCapPlace,
            format.CorpCapFont};
}

QString captionText(const PrintRun &run, const QString &pattern, const QString &subject)
{
    return ExpandTemplate(pattern.isEmpty() ? subject : QString(pattern).replace(u'*', subject),
                          run.source.document.cover, run.options);
}

static Alignment alignmentOf(const PrintedCaption &caption)
{
    return Alignment((caption.place - 1) % 3);
}

static double roomFor(Alignment alignment, const std::array<double, 3> &needed, double width)
{
    constexpr double gap = 3;
    const auto [left, wantedCentre, right] = needed;
    const double centre = std::min(wantedCentre, left > 0 || right > 0 ? width / 2 : width);
    if (alignment == Alignment::Centre)
        return centre;
    if (centre > 0)
        return (width - centre) / 2 - gap;
    const double opposite = alignment == Alignment::Left ? right : left;
    return opposite > 0 ? std::max(width / 2, width - opposite) - gap : width;
}

void DrawCaptions(const PrintRun &run, QList<PrintedCaption> captions, const QRectF &box)
{
    captions.removeIf([](const PrintedCaption &caption) { return caption.place <= 0 || caption.text.isEmpty(); });
    std::array<double, 3> above{}, below{};
    for (const PrintedCaption &caption : captions) {
        double &needed = (caption.isAbove() ? above : below)[size_t(alignmentOf(caption))];
        needed = std::max(needed, widthOf(caption.text, styledAs(run.bodyFont(), caption.font)));
    }

    clsFont &device = run.device;
    for (const PrintedCaption &caption : captions) {
        device.Font_ = styledAs(run.bodyFont(), caption.font);
        device.ForeColor = caption.font.color;
        const Alignment alignment = alignmentOf(caption);
        const double room = roomFor(alignment, caption.isAbove() ? above : below, box.width());
        const double height = device.TextHeight();
        const double x = box.left() + (box.width() - room) * int(alignment) / 2;
        const double y = caption.isAbove() ? box.top() - height * 1.12 - ruleClearance
                                           : box.bottom() + height * 0.05 + ruleClearance;
        run.write(caption.text, {x, y}, room, alignment);
    }
}
