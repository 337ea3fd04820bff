// What older versions wrote: one format to a file, its values told by their places.
#pragma once

#include "format_fields.h"

#include "shell/core/document_kind.h"

namespace basEstimate {

enum class OldLayout { Oldest, New };

void readPositional(FormatFields &, PrintFormat &, OldLayout, DocumentKind);
void readOldForm(FormatFields &, PrintFormat &, int records, int linesPerRecord);
void applyStyleList(PrintFormat &, const QList<double> &); // Today's "[Style]" is this list too.

}
