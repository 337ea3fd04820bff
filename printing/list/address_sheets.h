// For other editions, as AddressLayout.h: draws one address. The guides show in the preview what is already printed or
// cut on the paper.
#pragma once

#include "AddressLayout.h"

class clsFont;

// The origin is the top left of the margins. Labels are counted over all sheets, from 0.
void drawLabel(clsFont &, const LabelLayout &, QPointF origin, int number, const AddressRecord &);
void drawPostcard(clsFont &, const PostcardLayout &, QPointF origin, const AddressRecord &);
void drawEnvelope(clsFont &, const EnvelopeLayout &, QPointF origin, const AddressRecord &);

// The standard paper by which printers know an envelope of this upright size; any other goes by its own size.
QSizeF envelopePaper(QSizeF);

void drawGuides(clsFont &, const LabelLayout &, QPointF origin);
void drawGuides(clsFont &, const PostcardLayout &);
void drawGuides(clsFont &, const EnvelopeLayout &);
