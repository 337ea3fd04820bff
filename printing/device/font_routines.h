// For other editions: between stored fonts and the fonts that things are drawn in.
#pragma once

#include "shell/core/font_spec.h"

#include "platform/values/value.h"

namespace basQuillon {

FontSpec GetFontSpec(const Font &);
// Name and size change only where the record has them; the styles always do.
void CopyFont(Font &, const FontSpec &, double scale = 1);
// Lays the estimate font and then these three over the font.
void ScaleFonts(Font &, const FontSpec &, const FontSpec &, const FontSpec &);

QList<Value> FontArray(const FontSpec &);
FontSpec ArrayFont(const QList<Value> &); // What cannot be read stays empty.

}
