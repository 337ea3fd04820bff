// What was done with a document, step by step, so that it can be taken back. Nobody has to say beforehand what he is
// going to change: the history keeps what the document was after each step, and whatever differs when a command or an
// entry ends is the next one. Until then it tells what that has done so far:
//
//     raisePrices();
//     const UndoHistory::Changes changes = document.history.changes();
//     for (const UndoHistory::Line &line : changes.lines)
//         tellPrice(line.before->side.estimate.price, line.after->side.estimate.price);
//     if (!agrees(changes.before.estimate, changes.after.estimate)) // the totals
//         document.history.takeBack();                              // as if nothing had been done
#pragma once

#include "clsEstMdi.h"
#include "cover.h"
#include "line_rack.h"

#include <deque>
#include <map>
#include <memory>
#include <optional>

class clsEstimate;

struct UndoPlace {  // of a change
    int field = -1; // on the cover, or in a sheet if this is -1
    int sheet = 0, line = 1;
    Side side = Side::Estimate;
    int col = 0, part = 0;
    PartDisplay display = PartDisplay::Standard;
};

class UndoHistory {
public:
    explicit UndoHistory(clsEstimate &owner);
    ~UndoHistory();

    struct Line {
        int sheet, line;                                // its number after the change, or the last that it had
        std::shared_ptr<const SheetLine> before, after; // It came, or it went, if one of them is missing.
    };
    struct Changes {
        std::vector<Line> lines;
        BySide<Money> before, after; // the document's totals
        UndoPlace place;
    };
    Changes changes() const;       // since the last step has ended
    Changes undoneChanges() const; // by the step that can be redone

    bool endStep();   // Call when a command or an entry has ended. It answers whether that was a step.
    void goOn();      // Somebody has come back to what he typed last: the rest of it belongs to the same step.
    void keepSoFar(); // Call before the document is saved while somebody types: what he types next is the same step.
    void settle();    // What has changed since the last step by itself, as in saving, is none.

    // What has changed since the last step is gone. Whoever wants it after all can have it back.
    struct State;
    using TakenBack = std::shared_ptr<const State>;
    TakenBack takeBack();
    void repeat(const TakenBack &);

    bool undo();
    bool redo();
    int steps() const { return stepsSoFar; } // that were ever made, so that somebody can tell whether others have come
    bool canUndo() const { return done > 0; }
    bool canRedo() const { return done + 1 < states.size(); }
    // An approved bill takes payments, so they can be taken back there as well.
    bool undoesPayment() const;
    bool redoesPayment() const;
    bool leavesPayment() const { return hasLeftPayment; } // It had changed since the step that was undone or redone.

    void clear(); // Call when the document has been read anew.

    // For the document, which reads sheets when they are needed and gives their indices to others
    void loaded(const clsEstData &);
    bool needs(int sheet) const; // It has left the document, and can come back.
    void settleCover();

private:
    struct CoverState;
    struct Sheet;
    enum class Kind { Edit, ByItself };

    State now() const;
    std::shared_ptr<const Sheet> sheetNow(int id) const;
    int below(const SheetLine &) const;
    static Changes changes(const State &from, const State &to);
    bool losesSheet(const Changes &) const;
    bool isReal(const State &from, const State &to) const;
    bool leadsNowhere(const SheetLine &) const;
    bool isTakenBack(const State &now) const; // The open step has come to nothing.
    UndoPlace placeOf(const State &) const;
    static bool isPayment(const State &);

    void keep(Kind);
    void push(const std::shared_ptr<State> &);
    void goBack(const State &from, const State &to);
    void goOnTo(const State &from, const State &to);
    void exchange(const State &from, const State &to);
    void put(const Sheet *, clsEstData &) const;
    void changeCover(const CoverState &from, const CoverState &to);
    void showAll();
    void show(UndoPlace);

    clsEstimate &document;
    std::deque<std::shared_ptr<State>> states; // before the first step, and after each
    size_t done = 0;                           // The document is in this one of them.
    std::map<int, int> read;                   // From that block of the file came this sheet.
    bool isOpen = false;                       // What comes next belongs to the last step.
    int stepsSoFar = 0;
    bool hasLeftPayment = false;
};
