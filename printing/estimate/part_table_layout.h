// 部位別印刷: the table of a part head, in as many slices as it needs or shrunk onto one page.
#pragma once

#include "print_options.h"

#include "document/data/part_table.h"
#include "document/formats/print_format.h"
#include "printing/device/printout.h"

struct PartOptions {
    QString head;  // the number of its sheet: "3-2"
    int depth = 0; // levels below it; 0 for all
    PartFigures figures = PartFigures::Amounts;
    Side side = Side::Estimate;
    bool fitsPaper = false;
};

// The format only gives the widths of the rules. Nothing comes of a request that is refused; the user is told why.
std::optional<Printout> BuiPrint(const PrintedDocument &, const PrintFormat &, const PartOptions &, const Printer &);
