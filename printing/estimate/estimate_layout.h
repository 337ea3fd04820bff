// Lays out a whole estimate or bill: the cover, the breakdown and the detail sheets. It needs no window.
#pragma once

#include "print_options.h"

#include "document/formats/print_format.h"
#include "printing/device/printout.h"

// The format gives the printer its orientation, and its paper where it names one. Nothing comes of a run that the
// user stops, or that meets a sheet which cannot be read; of that he is told.
std::optional<Printout> PrintOut(const PrintedDocument &, const PrintFormat &, const PrintOptions &, const Printer &,
                                 const Progress & = {});
