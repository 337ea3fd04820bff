// The kept image behind a Surface, for the views of forms and picture boxes.
#pragma once

#include "surface.h"
#include "view.h"

#include <QImage>

QPainter::CompositionMode compositionOf(DrawMode);

struct Surface::Canvas {
    Canvas(Surface &s, Control &c) : surface(s), owner(c) {}
    Surface &surface;
    Control &owner;

    void paint(QPainter &);               // ground and drawing
    QPointF scaled(QPointF pixels) const; // Mouse events report places in the surface's own scale.

private:
    friend Surface;
    struct Axis { // own scale = from + pixels * step
        double from = 0, step = twipsPerPixel;
        double pixel(double x) const { return (x - from) / step; }
    };
    Axis across() const;
    Axis down() const;
    QPointF pixel(double x, double y) const { return {across().pixel(x), down().pixel(y)}; }
    QColor color(Color) const;
    QImage &fresh();
    void fill(QPainter &) const;
    template<class F> void draw(DrawMode, Color, F strokes);
    void show();

    Scale scale = Scale::Twips;
    QRectF corners; // Scale::User is defined by these.
    QImage image;
    QPointer<QWidget> drawnFor;
    Color back = notSet;
    std::vector<std::pair<QRectF, QPointer<QWidget>>> bands;
};
