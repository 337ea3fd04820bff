#include "lettering.h"

#include <cmath>
#include <QtMath>

using Alignment = FontSpec::Alignment;
using Underline = FontSpec::Underline;

QStringList characters(const QString &text)
{
    QStringList all;
    for (const char32_t code : text.toUcs4())
        all += QString::fromUcs4(&code, 1);
    return all;
}

static bool isWithinWord(QChar before, QChar after)
{
    const auto isWestern = [](QChar character) { return character > u' ' && character <= u'~'; };
    return isWestern(before) && isWestern(after);
}

QStringList halvesOf(const QString &text, const Font &font)
{
    constexpr double wordsTornApart = 1.3; // That much longer a line may be before a word is divided.
    const double whole = widthOf(text, font);
    double used = 0, least = 2 * whole;
    qsizetype at = 0, place = text.size();
    for (const QString &character : characters(text)) {
        const bool divides = at > 0 && isWithinWord(text[at - 1], text[at]);
        if (const double length = std::max(used, whole - used) * (divides ? wordsTornApart : 1); length < least) {
            least = length;
            place = at;
        }
        used += widthOf(character, font);
        at += character.size();
    }
    return {text.left(place).trimmed(), text.mid(place).trimmed()};
}

bool isReadableWithin(double width, const QString &text, const Font &font)
{
    return widthOf(text, font) * std::min(1.0, leastReadable / font.wide) <= width;
}

Font condensed(Font font, double share)
{
    const double wide = font.wide * share;
    font.wide = std::max(wide, std::min(font.wide, leastReadable));
    font.size *= wide / font.wide;
    return font;
}

// A ratio in percent knows no double height, so the size takes that over.
FontSpec condensed(FontSpec spec, double share)
{
    const Font font = condensed(Font{.size = spec.size * spec.tall(), .wide = spec.wide() / spec.tall()}, share);
    spec.size = font.size;
    spec.ratio = std::max(FontSpec::LeastPercent, 100 * font.wide);
    return spec;
}

Lettering::Lettering(const FontSpec &stored, const TextBlock &box) : spec(stored), block(box), font(stored)
{
    font.underline = false;
    font.strikeout = false;
    font.angle = block.angle;
}

QStringList Lettering::lines(const QString &text) const
{
    if (inOnePiece)
        return {QString(text).remove("\r\n")};
    constexpr double rounding = 1e-6;
    const QStringList paragraphs = text.split("\r\n");
    if (block.width <= 0)
        return paragraphs;
    QStringList all;
    for (const QString &paragraph : paragraphs) {
        all += QString();
        double used = 0;
        for (const QString &character : characters(paragraph)) {
            const double needed = widthOf(character, font);
            if (used > 0 && used + needed > block.width + rounding) {
                const bool dividesHonorific = character == "中" && all.last().size() > 1 && all.last().endsWith(u'御');
                if (dividesHonorific)
                    all.last().chop(1);
                all += dividesHonorific ? "御" : "";
                used = widthOf(all.last(), font);
            }
            all.last() += character;
            used += needed;
        }
    }
    return all;
}

double Lettering::width(const QString &text) const
{
    double widest = 0;
    for (const QString &line : lines(text))
        widest = std::max(widest, widthOf(line, font));
    return widest;
}

void Lettering::draw(Page &page, QPointF topLeft, const QString &text) const
{
    QStringList all = lines(text);
    if (text.endsWith("\r\n") && !inOnePiece)
        all.removeLast();
    double down = 0;
    for (const QString &line : all) {
        if (block.height > 0 && down >= block.height)
            break;
        drawLine(page, topLeft + turned(0, down), line);
        underline(page, topLeft + turned(0, down), line);
        down += pitch();
    }
}

Alignment Lettering::alignment() const
{
    if (block.width == 0)
        return Alignment::Left;
    return block.width < 0 ? Alignment::Right : spec.align;
}

QPointF Lettering::turned(double along, double down) const
{
    const double sine = std::sin(qDegreesToRadians(block.angle));
    const double cosine = std::cos(qDegreesToRadians(block.angle));
    return {along * cosine + down * sine, down * cosine - along * sine};
}

void Lettering::drawLine(Page &page, QPointF topLeft, const QString &line) const
{
    const double spare = std::abs(block.width) - widthOf(line, font);
    switch (alignment()) {
    case Alignment::Centre: return page.text(topLeft + turned(spare / 2, 0), line, font, spec.color);
    case Alignment::Right: return page.text(topLeft + turned(spare, 0), line, font, spec.color);
    case Alignment::Spread: return spread(page, topLeft, line);
    case Alignment::Left:
        if (ground != White && !line.isEmpty())
            page.fill(Page::Text{topLeft, line, font, spec.color}.box(), {ground});
        page.text(topLeft, line, font, spec.color);
    }
}

void Lettering::spread(Page &page, QPointF topLeft, const QString &line) const
{
    const QStringList all = characters(line);
    const double gap = all.size() > 1 ? (block.width - widthOf(line, font)) / double(all.size() - 1) : 0;
    double along = 0;
    for (const QString &character : all) {
        page.text(topLeft + turned(along, 0), character, font, spec.color);
        along += widthOf(character, font) + gap;
    }
}

void Lettering::underline(Page &page, QPointF topLeft, const QString &line) const
{
    if (spec.underline == Underline::None)
        return;
    const Pen pen{spec.color, ruleWidth, spec.underline == Underline::Dotted ? Dash::Dot : Dash::Solid};
    const double length = block.width != 0 ? std::abs(block.width) : widthOf(line, font);
    const auto rule = [&](double down) { page.line(topLeft + turned(0, down), topLeft + turned(length, down), pen); };
    rule(heightOf(font));
    if (spec.underline == Underline::Double)
        rule(heightOf(font) + secondRule);
}
