// Lines that leave for the clipboard: a row of text for each row of the grid. Those that come back to this program do
// so whole, from a copy that it has kept: costs that are not shown never leave with the clipboard.
#pragma once

#include "line_block.h"

#include "document/data/clsEstMdi.h"

namespace ClipboardLines {

enum class Formulas { Calculated, AsTyped };

QString write(const clsEstimate &, const clsEstMdi &, int first, int last, Formulas); // As the panel shows them.
QByteArray keep(LineBlock);                    // Put the answered mark beside the text.
const LineBlock *kept(const QByteArray &mark); // null: something else was copied since

}
