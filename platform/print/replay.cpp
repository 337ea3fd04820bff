#include "replay.h"

#include "page.h"
#include "platform/graphics/painting.h"

#include <cmath>
#include <QImage>
#include <QPainterPath>
#include <span>

namespace {

QPolygonF inUnits(const QList<QPointF> &points)
{
    return QTransform::fromScale(replayUnits, replayUnits).map(QPolygonF(points));
}

QRectF inUnits(const QRectF &box)
{
    return {box.topLeft() * replayUnits, box.size() * replayUnits};
}

// Stroke and gap in turns, in millimetres.
QList<double> rhythm(Dash dash)
{
    switch (dash) {
    case Dash::Dash: return {3, 1};
    case Dash::Dot: return {1, 1};
    case Dash::DashDot: return {3, 1, 1, 1};
    case Dash::Solid: break;
    }
    return {};
}

QPen toQt(const Pen &pen, double width)
{
    QPen result(::toQt(pen.color), width, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin);
    if (pen.dash == Dash::Solid)
        return result;
    QList<double> pattern = rhythm(pen.dash);
    for (double &length : pattern)
        length *= replayUnits / width;
    result.setDashPattern(pattern);
    result.setCapStyle(Qt::FlatCap);
    return result;
}

bool isRuled(const QPolygonF &points)
{
    for (qsizetype i = 1; i < points.size(); ++i)
        if (points[i].x() != points[i - 1].x() && points[i].y() != points[i - 1].y())
            return false;
    return true;
}

// Rules are moved to whole pixels, or some would look grey and twice as wide as their neighbours.
// One that is thinner than a pixel is drawn paler, so that thick and thin can still be told apart.
QPen sharpened(const QPainter &painter, const Pen &pen, QPolygonF &points)
{
    const QTransform device = painter.deviceTransform();
    const double exact = pen.width * replayUnits * device.m11();
    const double pixels = std::max(1.0, std::round(exact));
    if (isRuled(points)) {
        const double middle = std::fmod(pixels, 2) / 2;
        points = device.map(points);
        for (QPointF &point : points)
            point = {std::round(point.x() - middle) + middle, std::round(point.y() - middle) + middle};
        points = device.inverted().map(points);
    }
    QPen result = toQt(pen, pixels / device.m11());
    QColor color = result.color();
    color.setAlphaF(float(std::min(1.0, 0.25 + 0.75 * exact)));
    result.setColor(color);
    return result;
}

void draw(QPainter &painter, const Page::Stroke &stroke, Medium medium)
{
    QPolygonF points = inUnits(stroke.points);
    const double width = std::max(1.0, stroke.pen.width * replayUnits);
    painter.setPen(medium == Medium::Screen ? sharpened(painter, stroke.pen, points) : toQt(stroke.pen, width));
    if (stroke.closed)
        painter.drawPolygon(points);
    else
        painter.drawPolyline(points);
}

// Qt's own hatches are made of device pixels: too coarse on screen, and a grey smear in a PDF.
void drawHatch(QPainter &painter, const QRectF &box, Hatch hatch)
{
    constexpr double step = 1.5 * replayUnits;
    if (hatch == Hatch::Horizontal || hatch == Hatch::Cross)
        for (double y = box.top() + step; y < box.bottom(); y += step)
            painter.drawLine(QLineF(box.left(), y, box.right(), y));
    if (hatch == Hatch::Vertical || hatch == Hatch::Cross)
        for (double x = box.left() + step; x < box.right(); x += step)
            painter.drawLine(QLineF(x, box.top(), x, box.bottom()));
    for (double x = box.left() - box.height(); x < box.right(); x += step) {
        if (hatch == Hatch::Falling || hatch == Hatch::DiagonalCross)
            painter.drawLine(QLineF(x, box.top(), x + box.height(), box.bottom()));
        if (hatch == Hatch::Rising || hatch == Hatch::DiagonalCross)
            painter.drawLine(QLineF(x, box.bottom(), x + box.height(), box.top()));
    }
}

void draw(QPainter &painter, const Page::Area &area, const QRectF &printable)
{
    QPainterPath path;
    path.setFillRule(Qt::WindingFill);
    path.addPolygon(inUnits(area.figure.corners));
    if (area.fill.hatch == Hatch::Plain)
        return painter.fillPath(path, ::toQt(area.fill.color));
    painter.save();
    painter.setClipPath(path, Qt::IntersectClip);
    painter.setPen(toQt({.color = area.fill.color}, Pen().width * replayUnits));
    drawHatch(painter, path.boundingRect() & printable, area.fill.hatch);
    painter.restore();
}

void draw(QPainter &painter, const Page::Text &text)
{
    const double em = heightOf(text.font) / text.font.tall * replayUnits;
    drawText(painter, text.at * replayUnits, text.text, text.font, ::toQt(text.color), em);
}

Color inGrey(Color color)
{
    const int grey = qGray(::toQt(color).rgb());
    return rgb(grey, grey, grey);
}

// Qt's own conversion would lose what is transparent.
Picture inGrey(const Picture &picture)
{
    QImage image = picture.image().convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < image.height(); ++y)
        for (QRgb &dot : std::span(reinterpret_cast<QRgb *>(image.scanLine(y)), size_t(image.width())))
            dot = qRgba(qGray(dot), qGray(dot), qGray(dot), qAlpha(dot));
    return Picture(image);
}

Page::Layer inGrey(Page::Layer layer)
{
    for (Page::Area &area : layer.areas)
        area.fill.color = inGrey(area.fill.color);
    for (Page::Placed &placed : layer.pictures)
        placed.picture = inGrey(placed.picture);
    for (Page::Stroke &stroke : layer.strokes)
        stroke.pen.color = inGrey(stroke.pen.color);
    for (Page::Text &text : layer.texts)
        text.color = inGrey(text.color);
    return layer;
}

}

void replay(QPainter &painter, const Page &page, Medium medium)
{
    constexpr double halfRule = 0.25; // A rule on the very edge keeps its width.
    const QRectF printable = inUnits(page.printable().adjusted(-halfRule, -halfRule, halfRule, halfRule));
    painter.save();
    painter.setRenderHints(QPainter::Antialiasing | QPainter::LosslessImageRendering);
    painter.translate(page.corner() * replayUnits);
    painter.setClipRect(printable, Qt::IntersectClip);
    painter.setBrush(Qt::NoBrush);
    for (const Page::Layer &recorded : page.layers()) {
        const Page::Layer layer = page.color ? recorded : inGrey(recorded);
        for (const Page::Area &area : layer.areas)
            draw(painter, area, printable);
        for (const Page::Placed &placed : layer.pictures)
            drawPicture(painter, inUnits(placed.box), placed.picture);
        for (const Page::Stroke &stroke : layer.strokes)
            draw(painter, stroke, medium);
        for (const Page::Text &text : layer.texts)
            draw(painter, text);
    }
    painter.restore();
}
