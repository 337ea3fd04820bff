// Attributes as files and blocks hold them: a text for each side, in one of two forms. The first has fixed places: 1-2
// the block in hexadecimal, 3-5 decimals, 6 cut, 7 print, 8 part, 9-10 parts, 11 upper unit; the cost side's text holds
// its decimals alone. Larger files have tags on the estimate side, "<S=12<P1=//0<P2=//0<C=1", and nothing on the other.
#pragma once

#include "line.h"

#include <QStringList>

namespace AttributeText {

bool isTagged(const QString &text);
void read(const QString &text, Side, SheetAttributes &into);
QString write(const SheetAttributes &, Side, int sizeClass);

// A document's header tells of its breakdown in the first form, without the block.
void readHeader(const QString &text, Side, SheetAttributes &into);
QString header(const SheetAttributes &, Side);

QString completed(const QString &decimals); // Shorter codes get their three figures.

QStringList lineMarks(); // all that the cost side's note can say of a line

}
