// The one way to insert, remove and bring back lines. Each operation carries everything with it that hangs on the
// lines: sheets below, links, the item tree, totals, parts, the undo history.
#pragma once

#include "line.h"

class clsEstimate;

class LineRack {
public:
    explicit LineRack(clsEstimate &owner) : document(owner) {}

    enum Result { Done, Refused, Full, OtherSheet, OtherParts, Empty };

    Result insert(int sheet, int line, int count);
    Result remove(int sheet, int first, int count);             // into the rack, in place of what was there
    Result restore(int sheet, int line);                        // above the line
    bool isEmpty() const { return lines.empty(); }
    const std::vector<Line> &content() const { return lines; }  // the file keeps their sheets until the next full save
    void RackErase();                       // their sheets leave the document for good

private:
    clsEstimate &document;
    int sheet = -1;
    std::vector<Line> lines;
};
