#include "drawing_routines.h"

#include "direct_print.h"
#include "shell/core/look.h"

#include "platform/controls/label.h"
#include "platform/files/file.h"

#include <cmath>

namespace basQuillon {

namespace {

FontSpec completed(FontSpec spec, const FontSpec &fallback, double scale)
{
    for (const FontSpec &other : {fallback, look.EstFont}) {
        if (spec.name.isEmpty())
            spec.name = other.name;
        if (spec.size <= 0.1)
            spec.size = other.size;
    }
    if (spec.ratio == 0)
        spec.ratio = fallback.ratio;
    spec.size *= scale;
    return spec;
}

}

double ShowFont(Page &target, const QString &text, QPointF topLeft, const FontSpec &spec, const FontSpec &fallback,
                const TextBlock &block, double scale)
{
    Page &page = DirectDC() ? *DirectDC() : target;
    const QPointF at(std::abs(topLeft.x()), std::abs(topLeft.y()));
    if (at.x() > page.printable().width())
        return 0;
    const FontSpec font = completed(spec, fallback, scale);
    Lettering lettering(font, block);
    lettering.secondRule = heightOf(font) / 10;
    lettering.ruleWidth = Pen().width;
    lettering.inOnePiece = font.ratio == 0;
    lettering.draw(page, at, text);
    return block.width != 0 ? block.width : lettering.width(text);
}

void PlaceText(Page &page, const QString &text, int position, const FontSpec &spec, const FontSpec &fallback,
               const QMarginsF &margins, double scale)
{
    const Font font = completed(spec, fallback, scale);
    const QRectF room = page.printable() - margins;
    const int across = (position - 1) % 3;
    const int down = (position - 1) / 3;
    const QPointF topLeft(room.left() + (room.width() - widthOf(text, font)) * across / 2,
                          room.top() + (room.height() - heightOf(font)) * down / 2);
    ShowFont(page, text, topLeft, spec, fallback, {}, scale);
}

void DashLine(Page &page, const QRectF &span, const Pen &pen, LineShape shape)
{
    if (pen.dash == Dash::DashDot)
        return;
    if (shape == LineShape::Line)
        return page.line(span.topLeft(), span.bottomRight(), pen);
    if (shape == LineShape::FilledBox && pen.dash == Dash::Solid)
        page.fill(span.normalized(), {.color = pen.color});
    page.outline(span.normalized(), pen);
}

void DrawPoly(Page &page, const QList<QPointF> &corners, const Pen &pen, std::optional<Color> fill)
{
    if (fill)
        page.fill(corners, {.color = *fill, .covers = true});
    page.outline(corners, pen);
}

void FitCaption(Label &label, const QString &text)
{
    const QStringList lines =
        Lettering({.name = label.font().name, .size = label.font().size, .bold = label.font().bold},
                  {.width = label.width() / twipsPerMillimetre})
            .lines(text);
    label.setCaption(text.size() > 2 ? lines.join(' ') : text);
}

Picture pictureOrEmpty(const QString &path)
try {
    const OnError rule{[](int error) { return error == Err::NoFile ? Answer::Leave : Answer::Report; }};
    return !path.isEmpty() && File::exists(path) ? Picture::load(path) : Picture();
}
catch (const Leave &) {
    return {};
}

bool SaveImage(const Picture &picture, const QString &path)
{
    return tried([&] { picture.save(path); }) == 0;
}

}
