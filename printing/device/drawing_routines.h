// Drawing straight on a page, without a device; and the pictures that go there.
#pragma once

#include "lettering.h"

#include <optional>
#include <QMarginsF>

class Label;

namespace basQuillon {

// What the font leaves open is the fallback's, or else the estimate font's. Answers the width that it has used.
// While direct printing is open, the text goes to the printer instead.
double ShowFont(Page &, const QString &, QPointF topLeft, const FontSpec &, const FontSpec &fallback = {},
                const TextBlock & = {}, double scale = 1);

Picture pictureOrEmpty(const QString &path); // A file that is missing gives an empty picture.

// What follows is for other editions.
// The nine places of a page, in the order of reading, count from 1.
void PlaceText(Page &, const QString &, int position, const FontSpec &, const FontSpec &fallback = {},
               const QMarginsF & = {}, double scale = 1);
// A line runs from the span's first corner to its last. Only a solid box is filled, and dash-dot draws nothing.
enum class LineShape { Line, Box, FilledBox };
void DashLine(Page &, const QRectF &span, const Pen &, LineShape = LineShape::Line);
void DrawPoly(Page &, const QList<QPointF> &, const Pen &, std::optional<Color> fill = {});
// Puts blanks where the label's text must break.
void FitCaption(Label &, const QString &);
[[nodiscard]] bool SaveImage(const Picture &, const QString &path); // True means that it is saved.

}
