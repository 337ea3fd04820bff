// The one way to insert, remove and bring back lines. Each operation carries everything with it that hangs on them:
// sheets below and their links, the parts that the lines of a part head stand for, totals, item tree, undo history.
#pragma once

#include "line.h"

#include <array>
#include <optional>

class clsEstData;
class clsEstimate;

class LineRack {
public:
    enum Result {
        Done,
        Busy,       // something else is being done with the document
        Refused,    // by the window, which has said why
        Full,       // the sheet takes no more lines
        Unreadable, // a sheet below cannot be read now
        Empty,      // nothing to remove or to bring back
        OtherSheet, // the removed lines belong elsewhere, or the sheets below them changed
        OtherParts
    };

    explicit LineRack(clsEstimate &owner) : document(owner) {}

    Result insert(int sheet, int line, int count);
    Result remove(int sheet, int first, int count); // into the rack, in place of what was there
    Result restore(int sheet, int line);            // above the line
    int room(int sheet) const;                      // lines that the sheet can still take

    const std::vector<SheetLine> &content() const { return lines; } // a full save gives their sheets up
    void RackErase();                                               // their sheets leave the document for good
    void left(int sheet);                                           // the document; its lines cannot come back
    void clear();

private:
    struct Parts { // taken out of one sheet below a part head: by line and side
        int sheet;
        std::vector<std::array<std::vector<PartCells>, 2>> cells;
    };

    std::optional<std::vector<int>> partSheets(const clsEstData &head); // deepest first; nothing: one cannot be read
    void changeParts(clsEstData &head, const std::vector<int> &sheets, int first, int count);
    void prepareHead(clsEstData &, int first, int count);
    void setUse(int sheet, int use);
    void done(clsEstData &);

    clsEstimate &document;
    int origin = -1, width = 0; // the sheet they came from, and its number of parts
    std::vector<SheetLine> lines;
    std::vector<Parts> parts;
};
