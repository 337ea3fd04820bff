// Lines as spreadsheets exchange them: a row of text for each row of the grid, with Tabs between its cells. Lines that
// come back to this program do so whole, from a copy that it has kept: no cost figure leaves with the clipboard.
#pragma once

#include "line_block.h"

#include "document/data/clsEstMdi.h"

struct DocumentFlags;

namespace ClipboardLines {

enum class Formulas { Calculated, AsTyped };

QString write(const clsEstimate &, const clsEstMdi &, int first, int last, Formulas); // As the panel shows them.
QByteArray keep(LineBlock);                    // Put the answered mark beside the text.
const LineBlock *kept(const QByteArray &mark); // null: something else was copied since

bool holdsLines(const QString &text);

struct Table {
    LineBlock block;
    std::vector<std::optional<Money>> amounts; // what each row says of itself
};
Table read(const QString &text, const DocumentFlags &);

// How the lines that were put in from that one on differ from what the table said; empty if they do not.
QString difference(const Table &, const clsEstData &, int first);

LineBlock textsOf(const LineBlock &); // A part head takes no units and no figures.

}
