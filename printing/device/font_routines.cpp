#include "font_routines.h"

#include "shell/core/font_weight.h"
#include "shell/core/look.h"

#include <algorithm>

namespace basQuillon {

using Alignment = FontSpec::Alignment;
using Underline = FontSpec::Underline;

FontSpec GetFontSpec(const Font &font)
{
    return {.name = font.name,
            .size = font.size,
            .italic = font.italic,
            .bold = font.bold,
            .underline = font.underline ? Underline::Solid : Underline::None,
            .strikethrough = font.strikeout};
}

void CopyFont(Font &font, const FontSpec &spec, double scale)
{
    if (!spec.name.isEmpty())
        font.name = spec.name;
    if (spec.size > 1)
        font.size = spec.size * (scale > 0 ? scale : 1);
    font.bold = spec.bold;
    font.italic = spec.italic;
    font.underline = spec.underline != Underline::None;
    font.strikeout = spec.strikethrough;
}

void ScaleFonts(Font &font, const FontSpec &first, const FontSpec &second, const FontSpec &third)
{
    for (const FontSpec &spec : {look.EstFont, first, second, third})
        CopyFont(font, spec);
}

QList<Value> FontArray(const FontSpec &spec)
{
    const auto stored = [](bool flag) { return flag ? -1 : 0; };
    return {spec.name,         spec.size,           stored(spec.italic),
            stored(spec.bold), int(spec.underline), stored(spec.strikethrough),
            spec.reserved,     spec.color,          int(spec.align),
            spec.ratio};
}

FontSpec ArrayFont(const QList<Value> &values)
{
    enum Field { Name, Size, Italic, Bold, Underlined, Struck, Reserved, Colour, Aligned, Ratio };
    const OnError skip{Answer::Next};
    const auto whole = [&](Field field) { return toLong(values.value(field)); };
    const double ratio = values.value(Ratio).number();
    return {.name = values.value(Name).text(),
            .size = values.value(Size).number(),
            .italic = (whole(Italic) & 1) != 0,
            .bold = meansBold(whole(Bold)),
            .underline = FontSpec::underlineOf(whole(Underlined)),
            .strikethrough = whole(Struck) != 0,
            .reserved = whole(Reserved),
            .color = Color(whole(Colour)),
            .align = Alignment(std::clamp(whole(Aligned), 0, int(Alignment::Spread))),
            .ratio = ratio != 0 ? ratio : FontSpec::Normal};
}

}
