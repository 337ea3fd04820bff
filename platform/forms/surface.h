// Drawing outside paint events: visible at once, kept until clear() or a new size, on hidden windows too.
#pragma once

#include "platform/graphics/color.h"
#include "platform/graphics/font.h"
#include "platform/graphics/picture.h"

#include <memory>
#include <QList>
#include <QPointF>

class Control;

enum class Scale {
    User = 0,
    Twips = 1,
    Points = 2,
    Pixels = 3,
    Characters = 4,
    Inches = 5,
    Millimetres = 6,
    Centimetres = 7
};
enum class DrawStyle { Solid, Dash, Dot, DashDot, Invisible = 5 };
enum class DrawMode { Invert = 6, Xor = 7, NotXor = 10, Copy = 13 };
enum class FillStyle { Solid, None };

class Surface {
public:
    enum class LineEnd { With, Without };
    enum class Paint { Outline, Filled }; // Filled: all of it in the colour given, whatever fillStyle says.

    virtual ~Surface();

    Scale scale() const;
    void setScale(Scale);
    void setScale(double left, double top, double right, double bottom); // own coordinates of the corners
    double innerWidth() const;                                           // These are in the surface's scale.
    double innerHeight() const;
    double innerLeft() const;
    double innerTop() const;
    double toTwipsX(double) const; // lengths
    double toTwipsY(double) const;
    double fromTwipsX(double) const;
    double fromTwipsY(double) const;

    double currentX = 0, currentY = 0;
    int drawWidth = 1; // pixels
    DrawStyle drawStyle = DrawStyle::Solid;
    DrawMode drawMode = DrawMode::Copy;
    FillStyle fillStyle = FillStyle::None;
    Color fillColor = Black, drawColor = notSet; // notSet: the text colour
    bool opaqueText = false;

    void print(const QString &text, LineEnd = LineEnd::With);
    double textWidth(const QString &) const;
    double textHeight(const QString & = {}) const;
    void line(double x1, double y1, double x2, double y2, Color = notSet);
    void box(double x1, double y1, double x2, double y2, Color = notSet, Paint = Paint::Outline);
    void circle(double x, double y, double radius, Color = notSet, double aspect = 1);
    void polygon(const QList<QPointF> &, Color = notSet, Paint = Paint::Filled);
    void draw(const Picture &, double x, double y, double width, double height);
    void clear();
    Picture drawing() const;

    // Rubber band above all children; the same call removes it.
    void outline(double x, double y, double width, double height);

    struct Canvas;

protected:
    explicit Surface(Control &owner);
    virtual Picture ground() const { return {}; } // lies under the drawing
    const std::unique_ptr<Canvas> canvas;
};
