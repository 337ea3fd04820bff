// What the format dialog shows of a sheet and its document, and what follows when it is changed.
#pragma once

#include "document/peers/format_dialog.h"

class clsEstData;
class clsEstimate;

namespace SheetFormat {

FormatSettings read(const clsEstData &); // What concerns window and panel is left to the caller.
void apply(clsEstData &, const FormatSettings &);
bool entersCostQuantities(const clsEstimate &); // A typed quantity is that of the cost side too.

}
