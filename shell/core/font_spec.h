// A font as it is stored in settings and print formats.
#pragma once

#include "platform/graphics/color.h"
#include "platform/graphics/font.h"

struct FontSpec {
    enum class Underline { None, Solid, Double, Dotted };
    enum class Alignment { Left, Centre, Right, Spread };
    // A ratio is one of these codes or, from LeastPercent on, a percentage of the normal width.
    static constexpr double Normal = 1, DoubleWidth = 2, DoubleHeight = 3, DoubleBoth = 4, LeastPercent = 10;

    // An empty name and a size of 0 leave the choice to the font that this one is laid over.
    QString name;
    double size = 0; // The unit is the point.
    bool italic = false;
    bool bold = false;
    Underline underline = Underline::None;
    bool strikethrough = false;
    int reserved = 0; // Files carry this number along; it means nothing.
    Color color = Black;
    Alignment align = Alignment::Left;
    double ratio = Normal;

    // The screen and the printouts have this font until the user chooses another.
    static FontSpec standard();
    // Older files store a flag in place of the kind of line, and -1 for true.
    static Underline underlineOf(int stored);

    double wide() const;
    double tall() const;
    // A Font knows one kind of underline only: whoever wants a double or a dotted one draws it.
    operator Font() const;
    bool operator==(const FontSpec &) const = default;
};
