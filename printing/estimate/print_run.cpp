#include "print_run.h"

#include "platform/dialogs/dialogs.h"
#include "shell/core/look.h"

bool PrintRun::tableSharesCover() const
{
    const bool hasPlace = options.userFormat && format.BodyHeight[0] > 0 && format.BodyLines[0] > 0;
    return format.BreakdownOnCover && hasPlace && options.cover && (options.breakdown || options.details);
}

// No row is high enough for larger letters, and headings and captions keep to their size.
static constexpr double largestSize = 19;

FontSpec PrintRun::DialogFont() const
{
    const Font &chosen = source.document.DialogFont;
    return chosen.name.isEmpty() ? FontSpec()
                                 : FontSpec{.name = chosen.name, .size = std::min(chosen.size, largestSize)};
}

Font laidOver(Font font, const FontSpec &spec)
{
    if (!spec.name.isEmpty() && spec.name != "System")
        font.name = spec.name;
    if (spec.size > 1)
        font.size = spec.size;
    return font;
}

Font styledAs(Font font, const FontSpec &spec)
{
    font.bold = spec.bold;
    font.italic = spec.italic;
    font.underline = spec.underline != FontSpec::Underline::None;
    return laidOver(font, spec);
}

Font PrintRun::bodyFont() const
{
    const Font estimateFont = laidOver(FontSpec::standard(), look.EstFont);
    Font font = laidOver(laidOver(estimateFont, format.MainFont), DialogFont());
    font.size = std::min(font.size, largestSize);
    return font;
}

// Figures have the size of the text beside them, and only a face of their own.
Font PrintRun::numberFont() const
{
    for (const FontSpec &spec : {DialogFont(), format.NumberFont, format.MainFont, look.PrintFont})
        if (!spec.name.isEmpty())
            return laidOver(bodyFont(), {.name = spec.name});
    return bodyFont();
}

Color PrintRun::colour(Side side) const
{
    const Color onScreen = plain(source.document.layout.ColFore[side]);
    return onScreen == White ? Black : onScreen;
}

void PrintRun::write(const QString &text, QPointF topLeft, double room, FontSpec::Alignment alignment) const
{
    device.CurrentX = topLeft.x();
    device.CurrentY = topLeft.y();
    device.PrintAdjustText(text, room, clsFont::TooWide::Condense, alignment);
}

void PrintRun::rule(QPointF from, QPointF to, int width, Dash dash) const
{
    device.DrawWidth = width;
    device.DrawStyle = dash;
    device.PrintLine(from, to, clsFont::Shape::Line, format.RuleColour);
    device.DrawStyle = Dash::Solid;
}

QString profitShare(Money estimate, Money cost)
{
    if (!estimate)
        return "***";
    return format(Value(estimate - cost).number() / Value(estimate).number(), "###0.0%");
}

OutputRecord logLine(const PrintedDocument &source, const QString &title)
{
    return {.title = title,
            .number = QString::number(source.EstNum),
            .addressee = source.Face(Cover::Customer),
            .name = source.Face(Cover::Name),
            .total = generalText(source.document.Total(Side::Estimate))};
}

void tellUnreadable(const PrintedDocument &source)
{
    msgBox("読み込めない明細書があるため印刷できません", Msg::Critical, source.estTitle() + "印刷");
}
