// A page is recorded once, in millimetres from the printable corner, and replayed for preview, PDF and paper.
// The darker wins: fills lie under lines and lines under texts, in whatever order they were drawn.
#pragma once

#include "platform/graphics/color.h"
#include "platform/graphics/font.h"
#include "platform/graphics/picture.h"

#include <QList>
#include <QMarginsF>
#include <QRectF>

constexpr double twipsPerMillimetre = 1440 / 25.4;

// Measures in millimetres; they hold on screen and on paper alike.
double widthOf(const QString &, const Font &);
double heightOf(const Font &);
double baselineOf(const Font &); // below a line's top
QSizeF sizeOf(const Picture &);

enum class Dash { Solid, Dash, Dot, DashDot };
enum class Hatch { Plain, Horizontal, Vertical, Falling, Rising, Cross, DiagonalCross };

struct Pen {
    Color color = Black;
    double width = 0.1;
    Dash dash = Dash::Solid;
};

struct Fill {
    Color color = Black;
    Hatch hatch = Hatch::Plain;
    bool covers = false; // True hides what was drawn there before.
};

struct Figure {
    Figure(const QRectF &);
    Figure(QList<QPointF> points) : corners(std::move(points)) {}
    static Figure ellipse(const QRectF &);
    QRectF bounds() const;

    QList<QPointF> corners;
};

class Page {
public:
    struct Text {
        QPointF at; // top left
        QString text;
        Font font;
        Color color;
        QRectF box() const;
    };
    struct Stroke {
        QList<QPointF> points;
        Pen pen;
        bool closed;
    };
    struct Area {
        Figure figure;
        Fill fill;
    };
    struct Placed {
        QRectF box;
        Picture picture;
    };
    // Whatever covers begins a new layer above all that was drawn before.
    struct Layer {
        QList<Area> areas;
        QList<Placed> pictures;
        QList<Stroke> strokes;
        QList<Text> texts;
    };
    // The last three join the bits of picture and ground: picture AND NOT ground, XOR and OR.
    enum class Blend { Covers, Darkens, Erases, Inverts, Lightens };

    Page() = default;
    explicit Page(QSizeF sheetSize, QMarginsF edges = {}) : sheet(sheetSize), border(edges) {}

    QSizeF sheet{210, 297}; // It is measured as it is read: a lying sheet is wider than high.
    QMarginsF border;       // the edges that the printer cannot reach
    bool color = true;      // False shows everything in grey.
    QPointF corner() const { return {border.left(), border.top()}; } // The page's measures begin here.
    QRectF printable() const;

    void text(QPointF topLeft, const QString &, const Font &, Color = Black);
    void line(QPointF, QPointF, const Pen & = {});
    void outline(const Figure &, const Pen & = {});
    void fill(const Figure &, const Fill &);
    void picture(const QRectF &, const Picture &, Blend = Blend::Covers);

    // Around all texts and lines but those that lie beside the sheet. Pictures and fills may well run off it.
    QRectF written() const;
    void rearrange(double scale, QPointF shift); // of all that stands on it
    void shrinkTo(const Page &smaller);          // as a whole, with its edges

    bool isEmpty() const { return stack.isEmpty(); }
    const QList<Layer> &layers() const { return stack; }
    QList<Text> texts() const; // They come in the order in which they were drawn.
    QList<Stroke> strokes() const;

private:
    Layer &top();

    QList<Layer> stack;
};
