// What was done with a document, step by step, so that it can be taken back. Nobody has to say beforehand what he is
// going to change: the history keeps the document as the last step has left it, and what differs when a command or an
// entry ends is the next one. Until then it tells what a command has done so far:
//
//     raisePrices();
//     const UndoHistory::Changes changes = document.history.changes();
//     for (const UndoHistory::Line &line : changes.lines)
//         tellPrice(line.before->estimate.price, line.after->estimate.price);
//     if (!agrees(changes.before.estimate, changes.after.estimate)) // the totals
//         document.history.takeBack();                              // as if nothing had been done
#pragma once

#include "clsEstMdi.h"
#include "cover.h"
#include "line_rack.h"

#include <deque>
#include <memory>
#include <optional>
#include <QString>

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
        int sheet, line;                                // its number now, or the one that it had when it went
        std::optional<BySide<SideCells>> before, after; // It came, or it went, if one of them is missing.
    };
    struct Changes {
        std::vector<Line> lines;
        BySide<Money> before, after; // the document's totals
        UndoPlace place;
    };
    Changes changes() const;       // since the last step
    Changes undoneChanges() const; // by the step that can be redone

    bool endStep();   // Call when a command or an entry has ended. It answers whether that was a step.
    void goOn();      // Somebody has come back to what he typed last: the rest of it belongs to the same step.
    void keepSoFar(); // Call before the document is saved while somebody types: what he types next is the same step.
    void settle();    // What has changed since the last step by itself, as in saving, is none.

    // What has changed since the last step is gone. Whoever wants it after all can have it back.
    struct Step;
    using TakenBack = std::shared_ptr<Step>;
    TakenBack takeBack();
    void repeat(const TakenBack &);

    bool undo();
    bool redo();
    bool canUndo() const { return done > 0; }
    bool canRedo() const { return done < steps.size(); }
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
    struct Head;
    struct Sheet;
    struct SheetChange;
    struct CoverState;
    struct CoverChange;
    enum class Kind { Edit, ByItself };

    void begin();
    void keep(Kind);
    std::shared_ptr<const RackContent> rackNow() const;
    Sheet &copy(int sheet);
    void copyAnew(int sheet);
    void takeCopies(const Step &);
    std::shared_ptr<Step> difference() const;
    std::optional<SheetChange> difference(int sheet) const;
    bool isSound(const Step &) const;
    bool isReal(const Step &) const;
    bool isReal(const SheetChange &) const;
    bool isEmpty(int sheet) const;
    UndoPlace placeOf(const Step &) const;
    void push(std::shared_ptr<Step>);
    void forgetOldest();
    void count(const Step &, int times);
    void undoAside();
    void exchange(Step &);
    void exchangeAll(Step &);
    void exchange(SheetChange &);
    void exchangeCover(CoverChange &);
    void showAll();
    void show(UndoPlace);
    bool isPayment(size_t step) const;
    Changes told(const Step &) const;

    clsEstimate &document;
    std::vector<Sheet> copies;         // as the last step has left them
    std::unique_ptr<CoverState> cover; // There is none before the first step.
    std::shared_ptr<const RackContent> rack;

    std::deque<std::shared_ptr<Step>> steps;
    size_t done = 0;                          // So many of them, and the others can be redone.
    std::vector<std::shared_ptr<Step>> aside; // What came since then and is no step, such as an empty last line.
    std::vector<int> named;                   // So many steps know each sheet.
    bool isOpen = false;                      // What comes next belongs to the last step.
    bool hasLeftPayment = false;
};
