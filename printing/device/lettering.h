// Text in a stored font: wrapped, aligned and underlined within a box.
#pragma once

#include "shell/core/font_spec.h"

#include "platform/print/page.h"

// In millimetres.
struct TextBlock {
    double width = 0;  // Lines wrap at it. 0 sets no limit; a negative one aligns them to the right and does not wrap.
    double height = 0; // No further line begins beyond it; 0 sets no limit.
    double angle = 0;  // degrees, anticlockwise
};

class Lettering {
public:
    Lettering(const FontSpec &, const TextBlock &);

    double secondRule = 1; // how far the second line of a double underline lies below the first
    double ruleWidth = 0.2;
    Color ground = White;    // behind the lines of a text that is aligned to the left
    bool inOnePiece = false; // True breaks no line, whatever the text and the width.

    QStringList lines(const QString &) const;
    double pitch() const { return heightOf(font) * 1.2; }
    double width(const QString &) const; // of its widest line
    void draw(Page &, QPointF topLeft, const QString &) const;

private:
    void drawLine(Page &, QPointF topLeft, const QString &) const;
    void spread(Page &, QPointF topLeft, const QString &) const;
    void underline(Page &, QPointF topLeft, const QString &) const;
    QPointF turned(double along, double down) const;
    FontSpec::Alignment alignment() const;

    FontSpec spec;
    TextBlock block;
    Font font;
};

// Condensed further than to this share of its usual width, a text cannot be read.
constexpr double leastReadable = 0.5;
bool isReadableWithin(double width, const QString &, const Font &);
// So much narrower: condensed as far as it can be read, and smaller beyond that.
Font condensed(Font, double share);
FontSpec condensed(FontSpec, double share);

QStringList characters(const QString &); // A pair of surrogates is one.
// Breaks a line near its middle, between two words where it has some.
QStringList halvesOf(const QString &, const Font &);
