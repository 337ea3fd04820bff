// Lines as spreadsheets exchange them: a row of text for each row of the grid, with Tabs between its cells.
#pragma once

#include "line_block.h"

#include "document/data/clsEstMdi.h"

struct DocumentFlags;

namespace ClipboardLines {

enum class Formulas { Calculated, AsTyped };

QString write(const clsEstimate &, const clsEstMdi &, int first, int last, Formulas); // As the panel shows them.

bool holdsLines(const QString &text);
LineBlock read(const QString &text, const DocumentFlags &);
void keepTextsOnly(LineBlock &); // A part head takes no units and no figures.

}
