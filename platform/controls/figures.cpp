#include "figures.h"

#include "platform/forms/canvas.h"

namespace {

class ImageView final : public Control::View {
public:
    explicit ImageView(Image &i) : View(i), image(i) {}
    bool isGraphic() const override { return true; }

    void paint(QPainter &painter) override
    {
        QRectF box = widget->rect();
        if (image.border() > 0) {
            drawFrame(painter, box, toQt(SystemColor::Shadow));
            box.adjust(1, 1, -1, -1);
        }
        drawPicture(painter, image.stretch() ? box : QRectF(box.topLeft(), image.picture().pixels()), image.picture());
    }

private:
    Image &image;
};

class Figure : public Control::View {
public:
    explicit Figure(Control &c) : View(c) { widget->setAttribute(Qt::WA_TransparentForMouseEvents); }
    bool isGraphic() const override { return true; }
};

class LineView final : public Figure {
public:
    explicit LineView(Line &l) : Figure(l), line(l) {}

    void update() override
    {
        place();
        widget->update();
    }

    void place() override
    {
        const int around = line.lineWidth() / 2 + 1;
        widget->setGeometry(QRect(start(), end()).normalized().adjusted(-around, -around, around, around));
    }

    void paint(QPainter &painter) override
    {
        const QPoint from = start(), to = end();
        painter.translate(-widget->pos() + QPointF(0.5, 0.5));
        painter.setRenderHint(QPainter::Antialiasing, from.x() != to.x() && from.y() != to.y());
        painter.setPen(QPen(toQt(line.foreColor()), std::max(1, line.lineWidth()), Qt::SolidLine, Qt::FlatCap));
        painter.drawLine(from, to);
    }

private:
    QPoint start() const { return {toPixels(line.x1()), toPixels(line.y1())}; }
    QPoint end() const { return {toPixels(line.x2()), toPixels(line.y2())}; }
    Line &line;
};

class ShapeView final : public Figure {
public:
    explicit ShapeView(Shape &s) : Figure(s), shape(s) {}

    void paint(QPainter &painter) override
    {
        const int border = shape.border() < 0 ? 1 : shape.border();
        const Shape::Kind kind = shape.kind();
        QRectF box = widget->rect();
        if (kind == Shape::Square || kind == Shape::Circle || kind == Shape::RoundedSquare) {
            const double side = std::min(box.width(), box.height());
            box = QRectF(box.center() - QPointF(side, side) / 2, QSizeF(side, side));
        }
        const QColor color = toQt(shape.foreColor());
        const QBrush fill = shape.fillColor() == notSet ? QBrush() : QBrush(toQt(shape.fillColor()));
        painter.setCompositionMode(compositionOf(shape.drawMode()));
        if (kind == Shape::Rectangle || kind == Shape::Square) {
            if (border)
                drawFrame(painter, box, color, border);
            return painter.fillRect(onPixels(painter, box.adjusted(border, border, -border, -border)), fill);
        }
        const double half = border / 2.0, corner = std::min(box.width(), box.height()) / 6;
        box.adjust(half, half, -half, -half);
        painter.setRenderHint(QPainter::Antialiasing, shape.drawMode() == DrawMode::Copy);
        painter.setPen(border ? QPen(color, border) : QPen(Qt::NoPen));
        painter.setBrush(fill);
        if (kind == Shape::Oval || kind == Shape::Circle)
            painter.drawEllipse(box);
        else
            painter.drawRoundedRect(box, corner, corner);
    }

private:
    Shape &shape;
};

}

Image::Image(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), aspect(this, {Picture::resource(extra.picture), extra.stretch})
{
    changed();
}

std::unique_ptr<Control::View> Image::makeView()
{
    return std::make_unique<ImageView>(*this);
}

void Image::setPicture(const Picture &picture)
{
    aspect->picture = picture;
    changed();
}

void Image::changed()
{
    if (!aspect->stretch && !aspect->picture.isEmpty()) {
        const double edges = border() > 0 ? 2 : 0;
        const QSizeF size = (QSizeF(aspect->picture.pixels()) + QSizeF(edges, edges)) * twipsPerPixel;
        place({left(), top(), size.width(), size.height()});
    }
    Control::changed();
}

Line::Line(In in, const char *name, Twips x1, Twips y1, Twips x2, Twips y2, Color color, int width)
    : Control(in, name, {std::min(x1, x2), std::min(y1, y2), std::abs(x2 - x1), std::abs(y2 - y1)}, {},
              {.fore = color}),
      aspect(this, {x1, y1, x2, y2, width})
{}

std::unique_ptr<Control::View> Line::makeView()
{
    return std::make_unique<LineView>(*this);
}

void Line::setPoints(Twips x1, Twips y1, Twips x2, Twips y2)
{
    *aspect = {x1, y1, x2, y2, aspect->width};
    Control::place({std::min(x1, x2), std::min(y1, y2), std::abs(x2 - x1), std::abs(y2 - y1)});
    changed();
}

void Line::place(const Place &p, At)
{
    const bool leftward = x2() < x1(), upward = y2() < y1();
    const Twips right = p.left + p.width, bottom = p.top + p.height;
    setPoints(leftward ? right : p.left, upward ? bottom : p.top, leftward ? p.left : right, upward ? p.top : bottom);
}

Shape::Shape(In in, const char *name, const Place &place, Kind kind, const Extra &extra)
    : Control(in, name, place, {}, extra), aspect(this, {kind, extra.back, DrawMode::Copy})
{}

std::unique_ptr<Control::View> Shape::makeView()
{
    return std::make_unique<ShapeView>(*this);
}
