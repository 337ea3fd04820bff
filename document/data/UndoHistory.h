// The last edits of cover fields and cells. Undoing exchanges what is kept with what stands there now, so the same
// step serves both directions.
#pragma once

#include "line.h"

#include <array>

class clsEstimate;

struct UndoStep {
    enum Kind { None, CoverField, Cell, Column } kind = None;
    int field = 0;                          // of the cover
    int sheet = -1, line = 0, column = 0, side = 0, count = 1;
    int panel = -1, row = 0, col = 0, Bdsp = 0, Bpos = 0;           // where it was made
    QString text;
    std::vector<Line> lines;                // the edited lines and the one after them, whose ditto mark an edit may fix
};

class UndoHistory {
public:
    explicit UndoHistory(clsEstimate &owner) : document(owner) {}

    void pushField(int field, const QString &old);
    void push(UndoStep);                    // before the edit is stored; takes the lines itself
    bool undo(), redo();
    void clear();
    bool canUndo() const { return UndoPos > 0; }
    bool canRedo() const { return UndoPos < UndoEnd; }

private:
    void exchange(UndoStep &);

    clsEstimate &document;
    std::array<UndoStep, 6> steps;
    int UndoPos = 0, UndoEnd = 0;           // next step to push; behind the last one kept
};
