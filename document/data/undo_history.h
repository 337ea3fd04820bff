// The last edits of cover fields and cells. A step keeps what the edit changed, as it was before and after. Undoing
// gives back that and nothing else: what came since stays, even in the same line.
#pragma once

#include "clsEstMdi.h"
#include "payments.h"

#include <array>
#include <functional>
#include <optional>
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
        BySide<SideCells> before, after;
    };
    QString text;
    std::optional<Payments> amounts; // In place of the text: one that is typed changes others.
    std::vector<Kept> lines;         // the edited ones, the next (its ditto mark may change), those above them
    int last = 0;                    // This was the sheet's last line.
    bool isWide = false;             // The edit reached into other sheets, and every line was kept for it.
};

class UndoHistory {
public:
    explicit UndoHistory(clsEstimate &owner) : document(owner) {}

    void UndoPush(int field, const QString &old);
    void UndoPush(int field, const Payments &old);
    void UndoPush(int panel, int line, DataColumn, Side, int count); // Call it before the edit is stored.
    void UndoPush(UndoStep);
    void endStep(); // What changes from now on belongs to no step.
    void goOn();    // Call before UndoPush, for the rest of what was typed into the same place last.
    // An edit that reaches into other sheets is one step as well. It is tried out first: after a no, or when the edit
    // itself says that it could not be finished, nothing has changed.
    bool change(UndoStep, const std::function<bool()> &edit, const std::function<bool()> &mayStay);
    bool undo();
    bool redo();
    bool canUndo() const { return UndoPos > 0; }
    bool canRedo() const { return UndoPos < UndoEnd; }
    // An approved bill takes payments, so they can be taken back there as well.
    bool undoesPayment() const { return canUndo() && isPayment(steps[size_t(UndoPos) - 1]); }
    bool redoesPayment() const { return canRedo() && isPayment(steps[size_t(UndoPos)]); }
    void clear();
    void forgetSheet(int sheet); // Call when a sheet leaves the document.

private:
    bool isPayment(const UndoStep &) const; // It changes nothing else.
    void keep(UndoStep &, int sheet, int line) const;
    bool join(UndoStep &) const; // False: the last step was made elsewhere.
    void put(UndoStep);
    void finish(UndoStep &) const;
    void exchange(UndoStep &);
    void exchangeCells(UndoStep &);
    bool giveBack(const UndoStep &, const UndoStep::Kept &); // False: the line has changed since, and stays so.

    clsEstimate &document;
    std::array<UndoStep, 6> steps;
    int UndoPos = 0, UndoEnd = 0; // next slot; behind the last one filled
    bool isOpen = false;          // The last step's edit is still being stored.
    bool isGoingOn = false;
};
