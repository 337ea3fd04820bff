#include "painting.h"

#include <cmath>

QRectF onPixels(const QPainter &painter, const QRectF &box)
{
    const QTransform device = painter.deviceTransform();
    const QRectF dots = device.mapRect(box);
    // Thin strokes are equally wide wherever they stand; larger areas meet without a gap.
    const auto size = [](double from, double length) {
        return std::max(1.0, length < 8 ? std::round(length) : std::round(from + length) - std::round(from));
    };
    const QSizeF whole(size(dots.left(), dots.width()), size(dots.top(), dots.height()));
    return device.inverted().mapRect(QRectF({std::round(dots.left()), std::round(dots.top())}, whole));
}

void drawFrame(QPainter &painter, const QRectF &box, const QColor &color, double width)
{
    drawEdges(painter, box, color, color, width);
}

void drawEdges(QPainter &painter, const QRectF &box, const QColor &topLeft, const QColor &bottomRight, double width)
{
    const QRectF all = onPixels(painter, box), line = onPixels(painter, {all.topLeft(), QSizeF(width, width)});
    const double thick = std::min({line.width(), all.width() / 2, all.height() / 2});
    const double inside = all.height() - 2 * thick;
    painter.fillRect(QRectF(all.left(), all.top(), all.width(), thick), topLeft);
    painter.fillRect(QRectF(all.left(), all.top() + thick, thick, inside), topLeft);
    painter.fillRect(QRectF(all.right() - thick, all.top() + thick, thick, inside), bottomRight);
    painter.fillRect(QRectF(all.left(), all.bottom() - thick, all.width(), thick), bottomRight);
}

void drawTriangle(QPainter &painter, QPointF centre, Qt::ArrowType tip, double halfBase, double halfHeight,
                  const QColor &color)
{
    QPolygonF corners{{-halfBase, -halfHeight}, {halfBase, -halfHeight}, {0, halfHeight}};
    const bool backwards = tip == Qt::UpArrow || tip == Qt::LeftArrow;
    const bool sideways = tip == Qt::LeftArrow || tip == Qt::RightArrow;
    for (QPointF &corner : corners) {
        if (backwards)
            corner = -corner;
        corner = centre + (sideways ? corner.transposed() : corner);
    }
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawPolygon(corners);
    painter.restore();
}
