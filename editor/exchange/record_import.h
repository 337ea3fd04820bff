// The records of another program's text file as lines, perhaps gathered under group lines by a code.
#pragma once

#include "line_block.h"

#include "shell/core/import_settings.h"

struct DocumentFlags;

// Is told now and then which line and record come next, and answers whether to go on.
using ImportProgress = std::function<bool(int line, int record)>;

// The sheets of the groups take the given attributes. There is no block when the reading was stopped.
std::optional<LineBlock> importedLines(QByteArrayView text, const ImportSettings &, const DocumentFlags &,
                                       const SheetAttributes &ofGroups, const ImportProgress &);
