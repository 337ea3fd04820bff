#include "surface.h"

#include "canvas.h"
#include "scale_units.h"

#include <cmath>
#include <QElapsedTimer>

namespace {

Qt::PenStyle penStyle(DrawStyle style)
{
    constexpr Qt::PenStyle styles[] = {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine};
    return size_t(style) < std::size(styles) ? styles[int(style)] : Qt::NoPen;
}

// Shows a frame over everything that stands on a form, and takes no click from it.
class Band final : public QWidget {
public:
    Band(QWidget *parent, QRect place) : QWidget(parent)
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
        setGeometry(place);
        setMask(QRegion(rect()) - rect().adjusted(2, 2, -2, -2));
        raise();
        show();
    }

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), toQt(SystemColor::Highlight));
        painter.setPen(QPen(Qt::white, 1, Qt::DotLine));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }
};

}

QPainter::CompositionMode compositionOf(DrawMode mode)
{
    switch (mode) {
    case DrawMode::Invert: return QPainter::RasterOp_NotDestination;
    case DrawMode::Xor: return QPainter::RasterOp_SourceXorDestination;
    case DrawMode::NotXor: return QPainter::RasterOp_NotSourceXorDestination;
    case DrawMode::Copy: break;
    }
    return QPainter::CompositionMode_SourceOver;
}

Surface::Surface(Control &owner) : canvas(new Canvas(*this, owner)) {}
Surface::~Surface()
{
    for (const auto &[place, band] : canvas->bands)
        delete band;
}

Surface::Canvas::Axis Surface::Canvas::across() const
{
    if (scale != Scale::User)
        return {0, twipsPerPixel / unitOf(scale).width()};
    return {corners.left(), corners.width() * twipsPerPixel / std::max(1.0, owner.innerSize().width())};
}

Surface::Canvas::Axis Surface::Canvas::down() const
{
    if (scale != Scale::User)
        return {0, twipsPerPixel / unitOf(scale).height()};
    return {corners.top(), corners.height() * twipsPerPixel / std::max(1.0, owner.innerSize().height())};
}

QPointF Surface::Canvas::scaled(QPointF pixels) const
{
    const Axis x = across(), y = down();
    return {x.from + pixels.x() * x.step, y.from + pixels.y() * y.step};
}

QColor Surface::Canvas::color(Color c) const
{
    return toQt(c != notSet ? c : surface.drawColor != notSet ? surface.drawColor : owner.foreColor());
}

void Surface::Canvas::fill(QPainter &painter) const
{
    const QSizeF size = owner.innerSize() / twipsPerPixel;
    painter.fillRect(QRectF(QPointF(), size), toQt(owner.backColor()));
    if (const Picture ground = surface.ground(); !ground.isEmpty())
        drawPicture(painter, QRectF(QPointF(), ground.pixels()), ground);
}

// The image to draw on: begun anew for another size, ground colour or life of the form.
QImage &Surface::Canvas::fresh()
{
    const QSizeF inner = owner.innerSize() / twipsPerPixel;
    const Color ground = plain(owner.backColor());
    QWidget *const widget = owner.view() ? owner.view()->client(-1) : nullptr;
    const double dense = widget ? widget->devicePixelRatioF() : 1;
    const QSize size(std::max(1, qCeil(inner.width() * dense)), std::max(1, qCeil(inner.height() * dense)));
    if (image.size() == size && back == ground && drawnFor == widget)
        return image;
    image = QImage(size, QImage::Format_RGB32);
    image.setDevicePixelRatio(dense);
    back = ground;
    drawnFor = widget;
    QPainter painter(&image);
    fill(painter);
    return image;
}

void Surface::Canvas::paint(QPainter &painter)
{
    if (image.isNull())
        fill(painter);
    else
        painter.drawImage(QPointF(), fresh());
}

// A long run of drawing is seen while it goes on, without painting the screen for each of its lines.
void Surface::Canvas::show()
{
    static QElapsedTimer sincePaint;
    QWidget *const widget = owner.view() ? owner.view()->client(-1) : nullptr;
    if (!widget || !widget->isVisible())
        return;
    widget->update();
    if (sincePaint.isValid() && sincePaint.elapsed() < 30)
        return;
    widget->repaint();
    sincePaint.start();
}

template<class F> void Surface::Canvas::draw(DrawMode mode, Color c, F strokes)
{
    {
        QPainter painter(&fresh());
        painter.setCompositionMode(compositionOf(mode));
        painter.setRenderHint(QPainter::Antialiasing, mode == DrawMode::Copy);
        const int width = std::max(1, surface.drawWidth);
        painter.setPen(QPen(color(c), width, penStyle(surface.drawStyle), Qt::FlatCap, Qt::MiterJoin));
        painter.setBrush(surface.fillStyle == FillStyle::Solid ? QBrush(toQt(surface.fillColor)) : QBrush());
        strokes(painter);
    }
    show();
}

Scale Surface::scale() const
{
    return canvas->scale;
}

void Surface::setScale(Scale scale)
{
    if (scale == Scale::User && canvas->scale != Scale::User)
        canvas->corners = {0, 0, innerWidth(), innerHeight()};
    canvas->scale = scale;
}

void Surface::setScale(double left, double top, double right, double bottom)
{
    if (left == right || top == bottom)
        fail(Err::BadValue);
    canvas->corners = QRectF(left, top, right - left, bottom - top);
    canvas->scale = Scale::User;
}

double Surface::innerLeft() const
{
    return canvas->across().from;
}

double Surface::innerTop() const
{
    return canvas->down().from;
}

double Surface::innerWidth() const
{
    return fromTwipsX(canvas->owner.innerSize().width());
}

double Surface::innerHeight() const
{
    return fromTwipsY(canvas->owner.innerSize().height());
}

double Surface::toTwipsX(double length) const
{
    return length / canvas->across().step * twipsPerPixel;
}

double Surface::toTwipsY(double length) const
{
    return length / canvas->down().step * twipsPerPixel;
}

double Surface::fromTwipsX(double twips) const
{
    return twips * canvas->across().step / twipsPerPixel;
}

double Surface::fromTwipsY(double twips) const
{
    return twips * canvas->down().step / twipsPerPixel;
}

double Surface::textWidth(const QString &text) const
{
    double widest = 0;
    for (const QString &line : brokenLines(text, canvas->owner.font(), HUGE_VAL))
        widest = std::max(widest, canvas->owner.font().width(line));
    return std::abs(fromTwipsX(widest));
}

double Surface::textHeight(const QString &text) const
{
    const qsizetype lines = brokenLines(text, canvas->owner.font(), HUGE_VAL).size();
    return std::abs(fromTwipsY(canvas->owner.font().height() * double(lines)));
}

void Surface::print(const QString &text, LineEnd lineEnd)
{
    const Font font = canvas->owner.font();
    const QStringList lines = brokenLines(text, font, HUGE_VAL);
    const double lineHeight = fromTwipsY(font.height());
    canvas->draw(DrawMode::Copy, notSet, [&](QPainter &painter) {
        for (qsizetype i = 0; i < lines.size(); ++i) {
            const QPointF at = canvas->pixel(currentX, currentY);
            const double width = font.width(lines[i]);
            const QRectF ground(at, QSizeF(width, font.height()) / twipsPerPixel);
            if (opaqueText)
                painter.fillRect(ground, toQt(canvas->owner.backColor()));
            drawText(painter, at, lines[i], font, painter.pen().color());
            currentX += fromTwipsX(width);
            if (lineEnd == LineEnd::With || i + 1 < lines.size()) {
                currentX = innerLeft();
                currentY += lineHeight;
            }
        }
    });
}

void Surface::line(double x1, double y1, double x2, double y2, Color color)
{
    const QPointF from = canvas->pixel(x1, y1), to = canvas->pixel(x2, y2);
    currentX = x2;
    currentY = y2;
    canvas->draw(drawMode, color, [&](QPainter &painter) {
        const bool upright = std::round(from.x()) == std::round(to.x());
        const bool level = std::round(from.y()) == std::round(to.y());
        if (drawStyle != DrawStyle::Solid || !(upright || level)) {
            painter.setRenderHint(QPainter::Antialiasing, drawMode == DrawMode::Copy && !upright && !level);
            painter.drawLine(from + QPointF(0.5, 0.5), to + QPointF(0.5, 0.5));
            return;
        }
        const double thick = std::max(1, drawWidth), before = std::floor((thick - 1) / 2);
        const QRectF path = QRectF(from, to).normalized();
        const QRectF stroke = upright ? QRectF(path.left() - before, path.top(), thick, path.height())
                                      : QRectF(path.left(), path.top() - before, path.width(), thick);
        painter.fillRect(onPixels(painter, stroke), painter.pen().color());
    });
}

void Surface::box(double x1, double y1, double x2, double y2, Color color, Paint paint)
{
    const QRectF area = QRectF(canvas->pixel(x1, y1), canvas->pixel(x2, y2)).normalized().adjusted(0, 0, 1, 1);
    currentX = x2;
    currentY = y2;
    canvas->draw(drawMode, color, [&](QPainter &painter) {
        const QPen pen = painter.pen();
        const double thick = pen.widthF();
        painter.setRenderHint(QPainter::Antialiasing, false);
        if (paint == Paint::Filled)
            return painter.fillRect(onPixels(painter, area), pen.color());
        if (fillStyle == FillStyle::Solid)
            painter.fillRect(onPixels(painter, area.adjusted(thick, thick, -thick, -thick)), painter.brush());
        if (pen.style() == Qt::SolidLine)
            return drawFrame(painter, area, pen.color(), thick);
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(area.adjusted(thick / 2, thick / 2, -thick / 2, -thick / 2));
    });
}

void Surface::circle(double x, double y, double radius, Color color, double aspect)
{
    const double across = std::abs(toTwipsX(radius)) / twipsPerPixel;
    currentX = x;
    currentY = y;
    canvas->draw(drawMode, color, [&](QPainter &painter) {
        const QPointF centre = canvas->pixel(x, y) + QPointF(0.5, 0.5);
        painter.drawEllipse(centre, aspect > 1 ? across / aspect : across, aspect > 1 ? across : across * aspect);
    });
}

void Surface::polygon(const QList<QPointF> &corners, Color color, Paint paint)
{
    QPolygonF shape;
    for (const QPointF &corner : corners)
        shape += canvas->pixel(corner.x(), corner.y()) + QPointF(0.5, 0.5);
    canvas->draw(drawMode, color, [&](QPainter &painter) {
        if (paint == Paint::Filled)
            painter.setBrush(painter.pen().color());
        painter.drawPolygon(shape, Qt::WindingFill);
    });
}

void Surface::draw(const Picture &picture, double x, double y, double width, double height)
{
    canvas->draw(DrawMode::Copy, notSet, [&](QPainter &painter) {
        drawPicture(painter, QRectF(canvas->pixel(x, y), canvas->pixel(x + width, y + height)).normalized(), picture);
    });
}

void Surface::clear()
{
    canvas->image = {};
    currentX = innerLeft();
    currentY = innerTop();
    canvas->show();
}

Picture Surface::drawing() const
{
    return Picture(canvas->fresh());
}

void Surface::outline(double x, double y, double width, double height)
{
    const QRectF place = QRectF(canvas->pixel(x, y), canvas->pixel(x + width, y + height)).normalized();
    auto &bands = canvas->bands;
    const auto drawn = std::find_if(bands.begin(), bands.end(), [&](const auto &b) { return b.first == place; });
    if (drawn != bands.end()) {
        delete drawn->second;
        bands.erase(drawn);
    }
    else if (const auto view = canvas->owner.view(); view && view->widget)
        bands.emplace_back(place, new Band(view->client(-1), place.toAlignedRect()));
}
