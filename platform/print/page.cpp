#include "page.h"

#include "replay.h"

#include "platform/graphics/painting.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <QImage>
#include <QPainter>
#include <QPolygonF>
#include <QTransform>

namespace {

// PDF knows no darkening. Ink that is as transparent as the picture is light looks the same on white, and lets
// through what lies below.
Picture asInk(const Picture &picture)
{
    QImage image = picture.image().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        QRgb *const line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const QRgb dot = line[x];
            const int white = std::min({qRed(dot), qGreen(dot), qBlue(dot)});
            line[x] = qRgba(qRed(dot) - white, qGreen(dot) - white, qBlue(dot) - white, qAlpha(dot) - white);
        }
    }
    return Picture(image);
}

QPainter::CompositionMode bitOperation(Page::Blend blend)
{
    switch (blend) {
    case Page::Blend::Erases: return QPainter::RasterOp_SourceAndNotDestination;
    case Page::Blend::Inverts: return QPainter::RasterOp_SourceXorDestination;
    case Page::Blend::Covers:
    case Page::Blend::Darkens:
    case Page::Blend::Lightens: break;
    }
    return QPainter::RasterOp_SourceOrDestination;
}

// Nor does PDF know operations on bits. They are done on an image of that part of the page, which then covers it.
Picture joined(const Page &ground, const QRectF &part, const Page::Placed &placed, Page::Blend blend)
{
    constexpr double dotsPerMillimetre = 300 / 25.4;
    QImage image((part.size() * dotsPerMillimetre).toSize().expandedTo({1, 1}), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.scale(image.width() / part.width() / replayUnits, image.height() / part.height() / replayUnits);
    painter.translate(-(ground.corner() + part.topLeft()) * replayUnits);
    replay(painter, ground, Medium::Paper);
    painter.setCompositionMode(bitOperation(blend));
    painter.drawImage(QRectF((ground.corner() + placed.box.topLeft()) * replayUnits, placed.box.size() * replayUnits),
                      placed.picture.image());
    painter.end();
    return Picture(image);
}

}

double widthOf(const QString &text, const Font &font)
{
    return font.width(text) / twipsPerMillimetre;
}

double heightOf(const Font &font)
{
    return font.height() / twipsPerMillimetre;
}

double baselineOf(const Font &font)
{
    return textBaseline * heightOf(font);
}

QSizeF sizeOf(const Picture &picture)
{
    if (picture.isEmpty())
        return {0, 0};
    const QImage &image = picture.image();
    return {image.width() * 1000.0 / image.dotsPerMeterX(), image.height() * 1000.0 / image.dotsPerMeterY()};
}

Figure::Figure(const QRectF &box) : corners{box.topLeft(), box.topRight(), box.bottomRight(), box.bottomLeft()} {}

Figure Figure::ellipse(const QRectF &box)
{
    constexpr int steps = 180; // On a whole sheet the corners stray less than 0.02 mm from the curve.
    QList<QPointF> points;
    for (int i = 0; i < steps; ++i) {
        const double angle = 2 * std::numbers::pi * i / steps;
        points += box.center() + QPointF(box.width() / 2 * std::cos(angle), box.height() / 2 * std::sin(angle));
    }
    return points;
}

QRectF Figure::bounds() const
{
    return QPolygonF(corners).boundingRect();
}

QRectF Page::Text::box() const
{
    const QRectF level(0, 0, widthOf(text, font), heightOf(font));
    return QTransform().rotate(-font.angle).mapRect(level).translated(at);
}

QRectF Page::printable() const
{
    return {QPointF(), (QRectF(QPointF(), sheet) - border).size()};
}

Page::Layer &Page::top()
{
    return stack.isEmpty() ? stack.emplaceBack() : stack.last();
}

void Page::text(QPointF topLeft, const QString &text, const Font &font, Color color)
{
    const bool ruled = font.underline || font.strikeout;
    if (text.isEmpty() || (QStringView(text).trimmed().isEmpty() && !ruled))
        return;
    top().texts.append({topLeft, text, font, color});
}

void Page::line(QPointF from, QPointF to, const Pen &pen)
{
    if (from != to)
        top().strokes.append({.points = {from, to}, .pen = pen, .closed = false});
}

void Page::outline(const Figure &figure, const Pen &pen)
{
    if (figure.corners.size() > 1)
        top().strokes.append({.points = figure.corners, .pen = pen, .closed = true});
}

void Page::fill(const Figure &figure, const Fill &fill)
{
    const bool hides = fill.covers && !isEmpty();
    if (figure.corners.size() < 3 || (plain(fill.color) == White && !hides))
        return;
    (hides ? stack.emplaceBack() : top()).areas.append({figure, fill});
}

// No printer shows more dots, and all those of a photograph would make each PDF huge.
static Picture withNeededDots(const Picture &picture, QSizeF size)
{
    constexpr double dotsPerMillimetre = 600 / 25.4;
    const QSize most = (size * dotsPerMillimetre).toSize().expandedTo({1, 1});
    const Picture drawn(picture.image(most));
    const QSize needed = drawn.pixels().boundedTo(most);
    return needed == drawn.pixels() ? drawn : drawn.scaled(needed);
}

void Page::picture(const QRectF &box, const Picture &given, Blend blend)
{
    if (given.isEmpty() || box.isEmpty())
        return;
    const Picture picture = withNeededDots(given, box.size());
    if (blend == Blend::Covers)
        stack.emplaceBack().pictures.append({box, picture});
    else if (blend == Blend::Darkens)
        top().pictures.append({box, asInk(picture)});
    else if (const QRectF part = box & printable(); !part.isEmpty())
        this->picture(part, joined(*this, part, {box, picture}, blend));
}

QRectF Page::written() const
{
    const QRectF whole(-corner(), sheet);
    QPolygonF corners;
    const auto add = [&](const QRectF &box) {
        if (box.left() < whole.right() && box.right() > whole.left() && box.top() < whole.bottom() &&
            box.bottom() > whole.top())
            corners << box.topLeft() << box.bottomRight();
    };
    for (const Text &text : texts())
        add(text.box());
    for (const Stroke &stroke : strokes())
        add(Figure(stroke.points).bounds());
    return corners.boundingRect();
}

void Page::rearrange(double scale, QPointF shift)
{
    const auto moved = [&](QPointF point) { return point * scale + shift; };
    for (Layer &layer : stack) {
        for (Area &area : layer.areas)
            std::ranges::transform(area.figure.corners, area.figure.corners.begin(), moved);
        for (Placed &placed : layer.pictures)
            placed.box = {moved(placed.box.topLeft()), placed.box.size() * scale};
        for (Stroke &stroke : layer.strokes) {
            std::ranges::transform(stroke.points, stroke.points.begin(), moved);
            stroke.pen.width *= scale;
        }
        for (Text &text : layer.texts) {
            text.at = moved(text.at);
            text.font.size *= scale;
        }
    }
}

void Page::shrinkTo(const Page &smaller)
{
    const QSizeF room = smaller.printable().size();
    const QSizeF whole = printable().size();
    const double scale = std::min({1.0, room.width() / whole.width(), room.height() / whole.height()});
    rearrange(scale, {});
    const QSizeF free = (room - whole * scale) / 2;
    sheet = smaller.sheet;
    border = smaller.border + QMarginsF(free.width(), free.height(), free.width(), free.height());
}

QList<Page::Text> Page::texts() const
{
    QList<Text> all;
    for (const Layer &layer : stack)
        all += layer.texts;
    return all;
}

QList<Page::Stroke> Page::strokes() const
{
    QList<Stroke> all;
    for (const Layer &layer : stack)
        all += layer.strokes;
    return all;
}
