// One estimate or bill in memory: cover, sheets and what belongs to them. Sheet 0 is the breakdown; sheets refer to
// each other by their index here. Every change of an amount reaches the total at once.
#pragma once

#include "clsEstData.h"
#include "clsEstMdi.h"
#include "cover.h"
#include "delay_queue.h"
#include "editing_lock.h"
#include "flags.h"
#include "item_tree.h"
#include "layout.h"
#include "line_rack.h"
#include "recalculation.h"
#include "undo_history.h"
#include "window.h"

#include "shell/core/member_rank.h"

#include "platform/graphics/font.h"

#include <memory>
#include <optional>
#include <ranges>

class clsEstimate {
public:
    clsEstimate() { InitAll(); }
    clsEstimate(const clsEstimate &) = delete;

    DocumentFlags flags;
    Cover cover;
    Layout layout;
    int ex = 2;      // The size class of the file; 0 is the old pair of files.
    Font DialogFont; // The print dialog chooses it.
    void SetTmpfont(const QString &name, double size) { DialogFont = {.name = name, .size = size}; }

    Asked<Messages> messages;
    Asked<Guard> guard;
    Asked<CoverView> coverView;
    Asked<Panels> panels;
    Asked<TreeRows> rows;
    Asked<SheetStore> store;

    EditingLock lock;
    DelayQueue delayed;
    ItemTree tree{*this};
    LineRack rack{*this};
    UndoHistory history{*this};

    // Takes the lock, and first shows what was delayed.
    [[nodiscard]] EditingLock::Hold WaitForSaving(EditingLock::Use = EditingLock::Typing);
    void InitAll(); // Nothing is left but an empty breakdown.
    // Empties the sheets for a document of that size class. Cover, approvals, column widths and layout stay.
    void clearSheets(int sizeClass);
    MemberRank PermissionRank() const; // The highest among those who have approved.
    bool hasUnwrittenText() const;

    // Sheets
    clsEstData &estm(int sheet) const { return *sheets[size_t(sheet)]; }
    int UboundEstm() const { return int(sheets.size()) - 1; }
    // The sheet and all those below it, each before its own ones. What is not in memory is read first, and if that
    // fails there is no answer: nobody changes, prices or writes a document without some of its sheets.
    std::optional<std::vector<clsEstData *>> allSheets(int top = 0);
    // For what follows each key: it reads nothing, and leaves out those of deleted lines.
    auto sheetsInMemory() const
    {
        const auto isInUse = [](const auto &sheet) { return !sheet->NonUse(); };
        const auto itself = [](const auto &sheet) -> clsEstData & { return *sheet; };
        return sheets | std::views::filter(isInUse) | std::views::transform(itself);
    }
    int GetNewId();                    // Makes a fresh sheet, at the index of one that has left if there is any.
    int ItemPush(int above, int line); // Makes an empty sheet below the line; -1 if there cannot be one.
    // Finds or reads the sheet below the line; -1 if it has none that can be read. The part through which the way leads
    // becomes its current one.
    int LinePush(int above, int line);
    bool takeWords(const UnitWords &); // Lines say the same in the new words. False: a sheet cannot be read.
    void unlink(int sheet);            // The sheet leaves the document, and its line keeps nothing of it.
    void keepHeader(int sheet);        // Call when the sheet's own attributes have changed: the line above stores them.
    void closePanels(int sheet, int part = 0); // Closes the panels that show the sheet, or just that part of it.
    bool isShown(int sheet) const;
    // The number in front of a line of the sheet, or of the sheet above it that has the given level.
    QString sNumber(int sheet, int number, int level = -1) const;

    // Totals
    Money Total(Side side) const { return sheets.empty() ? Money() : estm(0).Total(side); }
    int Account(const Recalculation::Visitor &visitor = {}) { return Recalculation(*this, visitor).run(); }
    void giveOut(); // Call when a bill has left the house, on whatever road: what comes from now on is its payment.
    // Call after an edit: in the sheets in memory, lines whose formulas read other cells or totals take their amounts
    // anew.
    void followReferences()
    {
        rack.fillPlaces();
        Recalculation(*this, {}).followReferences();
    }
    void carry(const clsEstData &below); // The sheet's sum goes into the line above it, and so on upward.

    // Panels
    int MaxDetail = 0; // The index of the last panel.
    int dtIndex = -1;  // The user works in this panel; -1 is the cover.
    clsEstMdi &Ewn(int panel) { return views[size_t(panel + 1)]; }
    const clsEstMdi &Ewn(int panel) const { return views[size_t(panel + 1)]; }
    // These find the panel that shows the sheet below that panel's current line, or at a position from Str2Arr; else
    // -1.
    int FindDetail(int panel) const; // Both are for other editions.
    int FindDetail(const QList<int> &position) const;

private:
    friend class LineRack;
    friend class Recalculation;
    friend class UndoHistory;
    int below(int above, int line); // Does as LinePush, but leaves the current part of the sheet as it is.
    bool load(clsEstData &);
    int createBelow(int above, int line);
    void release(int sheet);     // Its index becomes free, and so do those of all sheets below it.
    void renumber(clsEstData &); // Call when lines came, went, or have sub-items now.

    std::vector<std::unique_ptr<clsEstData>> sheets;
    qint64 partCells = 0;           // So many were read from the file.
    std::array<clsEstMdi, 5> views; // The cover's comes first.
};
