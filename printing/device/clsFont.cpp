#include "clsFont.h"

#include "shell/core/look.h"

#include "platform/forms/scale_units.h"
#include "platform/values/sjis.h"

#include <cmath>
#include <QScopedValueRollback>
#include <QtMath>

using Alignment = FontSpec::Alignment;

namespace {

constexpr double penStep = 0.1;

// "System" is the screen's own font and has only one size.
QString printable(const QString &fontName)
{
    return fontName == "System" ? "ＭＳ 明朝" : fontName;
}

QSizeF unitOnPaper(Scale scale)
{
    return scale == Scale::Pixels ? unitOf(Scale::Millimetres) * penStep : unitOf(scale);
}

QString blanks(qsizetype count, At at)
{
    return ensure(count >= 0, Err::BadCall, at) ? QString(count, ' ') : QString();
}

}

clsFont::clsFont(Printout &target) : printout(target)
{
    const FontSpec standard = FontSpec::standard();
    Font_ = {.name = standard.name, .size = standard.size};
    FontName(look.PrintFont.name);
    FontSize(look.PrintFont.size);
    init();
}

void clsFont::init()
{
    blank = printout.printer.blankPage();
    StrDoc();
    CurrentX = 0;
    CurrentY = 0;
}

// What leaves no mark, as an empty text or a white fill, begins no page.
template<class Drawing> void clsFont::draw(Drawing drawing)
{
    if (ended)
        return;
    if (begun)
        return drawing(printout.pages.last());
    Page page = blank;
    drawing(page);
    begun = !page.isEmpty();
    if (begun)
        printout.pages += page;
}

void clsFont::StrDoc()
{
    ended = false;
    NewPage();
}

void clsFont::Cls()
{
    if (std::exchange(begun, false))
        printout.pages.removeLast();
}

void clsFont::KillDoc()
{
    printout.pages.clear();
    begun = false;
}

void clsFont::EndDoc()
{
    NewPage();
    ended = true;
}

void clsFont::AbtDoc()
{
    KillDoc();
    EndDoc();
}

void clsFont::FontName(const QString &name)
{
    if (!name.isEmpty())
        Font_.name = printable(name);
}

void clsFont::FontSize(double points)
{
    if (points > 0)
        Font_.size = points;
}

double clsFont::ScaleX(double width, Scale from, Scale to)
{
    return width * unitOnPaper(from).width() / unitOnPaper(to).width();
}

double clsFont::ScaleY(double height, Scale from, Scale to)
{
    return height * unitOnPaper(from).height() / unitOnPaper(to).height();
}

void clsFont::PrintText(const QString &text)
{
    if (!FontSideways && Font_.angle == 0)
        return printStacked(text);
    if (FontPich == 0)
        return printPiece(text);
    for (const QString &character : characters(text))
        printPiece(character);
}

void clsFont::printPiece(const QString &text)
{
    const Page::Text piece{{CurrentX, CurrentY}, text, Font_, ForeColor};
    draw([&](Page &page) {
        if (!FontTransparent && BackColor != White)
            page.fill(piece.box(), {.color = BackColor, .covers = DrawMode == Mix::Cover});
        page.text(piece.at, text, Font_, ForeColor);
    });
    const double advance = TextWidth(text) + FontPich;
    CurrentX += advance * std::cos(qDegreesToRadians(Font_.angle));
    CurrentY -= advance * std::sin(qDegreesToRadians(Font_.angle));
}

void clsFont::printStacked(const QString &text)
{
    const double column = TextWidth("あ");
    for (const QString &character : characters(text)) {
        const QPointF at(CurrentX + (column - TextWidth(character)) / 2, CurrentY);
        draw([&](Page &page) { page.text(at, character, Font_, ForeColor); });
        CurrentY += TextHeight() + FontPich;
    }
}

QString clsFont::PrintAdjustText(const QString &text, double width, TooWide remedy, Alignment alignment)
{
    if (width <= 0 || text.isEmpty())
        return {};
    const double needed = TextWidth(text);
    if (needed <= width + 1e-6) {
        if (alignment == Alignment::Centre)
            CurrentX += (width - needed) / 2;
        else if (alignment == Alignment::Right)
            CurrentX += width - needed;
        PrintText(text);
        return text;
    }
    QString rest;
    if (remedy == TooWide::Cut)
        for (const QString &character : characters(text)) {
            if (TextWidth(rest + character + u'…') > width)
                break;
            rest += character;
        }
    if (rest.isEmpty()) {
        printCondensed(text, 0.98 * width / needed);
        return text;
    }
    rest += u'…';
    PrintText(rest);
    return rest;
}

// It stands on the line on which it would stand in its full size.
void clsFont::printCondensed(const QString &text, double share)
{
    const Font whole = std::exchange(Font_, condensed(Font_, share));
    const double lower = baselineOf(whole) - baselineOf(Font_);
    CurrentY += lower;
    PrintText(text);
    CurrentY -= lower;
    Font_ = whole;
}

void clsFont::PrintInCell(const QString &text, const QRectF &cell, Alignment alignment)
{
    CurrentX = cell.left();
    if (isReadableWithin(cell.width(), text, Font_)) {
        PrintAdjustText(text, cell.width(), TooWide::Condense, alignment);
        return;
    }
    const QScopedValueRollback font(Font_);
    const QScopedValueRollback top(CurrentY);
    Font_.size *= std::min(1.0, 0.48 * cell.height() / TextHeight());
    CurrentY = cell.center().y() - TextHeight();
    for (const QString &line : halvesOf(text, Font_)) {
        CurrentX = cell.left();
        PrintAdjustText(line, cell.width(), TooWide::Condense, alignment);
        CurrentY += TextHeight();
    }
}

FontSpec clsFont::resolved(const FontSpec &given, const FontSpec &base, const FontSpec &override) const
{
    FontSpec spec = !override.name.isEmpty() ? override : !given.name.isEmpty() ? given : base;
    if (given.size > 0 || override.size > 0)
        spec.size = given.size > 0 ? given.size : override.size;
    if (override.underline != FontSpec::Underline::None)
        spec.underline = override.underline;
    spec.bold |= override.bold;
    spec.italic |= override.italic;
    if (override.ratio != FontSpec::Normal && override.ratio > 0)
        spec.ratio = override.ratio;
    if (override.align != Alignment::Left)
        spec.align = override.align;

    spec.color = ForeColor;
    for (const Color color : {override.color, given.color})
        if (color != Black && color <= White)
            spec.color = color;

    for (const FontSpec &fallback : {look.EstFont, FontSpec::standard()}) {
        if (spec.name.isEmpty())
            spec.name = fallback.name;
        if (spec.size <= 0)
            spec.size = fallback.size;
    }
    spec.name = printable(spec.name);
    return spec;
}

double clsFont::ShowFont(const QString &text, double x, double y, const FontSpec &spec, const TextBlock &block)
{
    Lettering lettering(resolved(spec, spec), block);
    lettering.ground = BackColor;
    const QPointF topLeft(std::abs(x), y);
    draw([&](Page &page) { lettering.draw(page, topLeft, text); });
    const double width = lettering.width(text);
    CurrentX = topLeft.x() + width;
    return block.width != 0 ? block.width : width;
}

double clsFont::ShowFont(const QString &text, double x, double y)
{
    return ShowFont(text, x, y, {.name = Font_.name, .size = Font_.size, .italic = Font_.italic, .bold = Font_.bold});
}

Pen clsFont::pen(std::optional<Color> color) const
{
    return {mixed(color.value_or(ForeColor)), std::max(1, DrawWidth) * penStep, DrawStyle};
}

void clsFont::PrintLine(QPointF from, QPointF to, Shape shape, std::optional<Color> color)
{
    const QRectF box = QRectF(from, to).normalized();
    draw([&](Page &page) {
        if (shape == Shape::Line || box.isEmpty())
            return page.line(from, to, pen(color));
        if (shape == Shape::FilledBox)
            page.fill(box, fill(FillColor));
        // A white outline darkens nothing.
        if (pen(color).color != White || DrawMode == Mix::Cover)
            page.outline(box, pen(color));
    });
}

void clsFont::LineDot(double x, double y, double width, double height, Shape shape)
{
    const bool unfilled = shape == Shape::FilledBox && DrawStyle != Dash::Solid;
    PrintLine({x, y}, {x + width, y + height}, unfilled ? Shape::Box : shape);
}

void clsFont::PrintCircle(QPointF centre, double radius, Inside inside, std::optional<Color> color)
{
    const Figure circle = Figure::ellipse({centre.x() - radius, centre.y() - radius, 2 * radius, 2 * radius});
    draw([&](Page &page) {
        if (inside == Inside::Filled)
            page.fill(circle, fill(FillColor));
        page.outline(circle, pen(color));
    });
}

void clsFont::PrintPolygon(const QList<QPointF> &corners, int penWidth, Color lineColor, Color fillColor)
{
    draw([&](Page &page) {
        page.fill(corners, FillStyle ? fill(fillColor, *FillStyle) : fill(BackColor));
        page.outline(corners, {mixed(lineColor), std::max(1, penWidth) * penStep, DrawStyle});
    });
}

QSizeF clsFont::printedSize(const Picture &picture, QSizeF size) const
{
    QSizeF own = sizeOf(picture);
    if (own.isEmpty())
        return {};
    if (const QSizeF sheet = blank.sheet; own.boundedTo(sheet) != own)
        own.scale(sheet, Qt::KeepAspectRatio);
    if (size.width() <= 0 && size.height() <= 0)
        return own;
    if (size.width() <= 0)
        return own * (size.height() / own.height());
    return size.height() <= 0 ? own * (size.width() / own.width()) : size;
}

void clsFont::PrintPicture(const Picture &picture, QPointF topLeft, QSizeF size, Page::Blend blend)
{
    if (const QSizeF printed = printedSize(picture, size); !printed.isEmpty())
        draw([&](Page &page) { page.picture({topLeft, printed}, picture, blend); });
}

QString clsFont::FormatLeft(const QString &text, int bytes, At at)
{
    return text.trimmed() + blanks(bytes - Sjis::length(text), at);
}

QString clsFont::FormatRight(const QString &text, int bytes, At at)
{
    return blanks(bytes - Sjis::length(text), at) + text.trimmed();
}

QString clsFont::FormatCenter(const QString &text, int bytes, At at)
{
    return blanks(bytes / 2 - Sjis::length(text) / 2, at) + text.trimmed();
}
