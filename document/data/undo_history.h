// The last edits of cover fields and cells. Undoing exchanges what was kept with what stands there now, so the same
// step serves both directions.
#pragma once

#include "clsEstMdi.h"

#include <array>
#include <QString>

class clsEstimate;

struct UndoStep {
    int field = -1; // A step holds one field of the cover, or cells if this is -1.
    int sheet = -1, line = 0, count = 1;
    DataColumn column;
    Side side = Side::Estimate;
    int panel = -1, row = 0, col = 0, Bpos = 0; // The edit was made here.
    PartDisplay Bdsp = PartDisplay::Standard;

    struct Kept {
        int sheet, line;
        SheetLine cells;
    };
    QString text;
    std::vector<Kept> lines; // the edited ones, the next (its ditto mark may change), those above them
    int last = 0;            // This was the sheet's last line.
    bool settled = true;     // nothing but edits happened since
};

class UndoHistory {
public:
    explicit UndoHistory(clsEstimate &owner) : document(owner) {}

    void UndoPush(int field, const QString &old);
    void UndoPush(int panel, int line, DataColumn, Side, int count = 1); // Call it before the edit is stored.
    void UndoPush(UndoStep);
    bool undo();
    bool redo();
    bool canUndo() const { return UndoPos > 0; }
    bool canRedo() const { return UndoPos < UndoEnd; }
    void clear();
    void recalculated(); // totals may have changed in between

private:
    void exchange(UndoStep &);

    clsEstimate &document;
    std::array<UndoStep, 6> steps;
    int UndoPos = 0, UndoEnd = 0; // next slot; behind the last one filled
};
