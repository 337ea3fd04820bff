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

#include "platform/graphics/font.h"

#include <memory>

class clsEstimate {
public:
    clsEstimate() { InitAll(); }
    clsEstimate(const clsEstimate &) = delete;

    DocumentFlags flags;
    Cover cover;
    Layout layout;
    int ex = 2;      // size class of the file; 0: old pair of files
    Font DialogFont; // chosen in the print dialog
    void SetTmpfont(const QString &name, double size) { DialogFont = {.name = name, .size = size}; }

    Asked<Messages> messages;
    Asked<Guard> guard;
    Asked<CoverView> coverView;
    Asked<Panels> panels;
    Asked<TreeRows> rows;
    Asked<SheetStore> store;

    EditingLock lock;
    DelayQueue delayed{*this};
    ItemTree tree{*this};
    LineRack rack{*this};
    UndoHistory history{*this};

    [[nodiscard]] EditingLock::Hold WaitForSaving(EditingLock::Use = EditingLock::Typing); // and for what is delayed
    void InitAll();                                                                        // an empty breakdown

    // Sheets
    clsEstData &estm(int sheet) const { return *sheets[size_t(sheet)]; }
    int UboundEstm() const { return int(sheets.size()) - 1; }
    int GetNewId();                    // a fresh sheet
    int ItemPush(int above, int line); // a new, empty sheet below the line; -1: there cannot be one
    int LinePush(int above, int line); // the sheet below the line, read if need be; -1: none, or it cannot be read
    void unlink(int sheet);            // the sheet leaves the document, its line keeps nothing of it
    void keepHeader(int sheet);        // its own attributes changed: the line above stores them
    void closePanels(int sheet, int part = 0); // those that show it, or just one part of it

    // Totals
    Money Total(int side) const { return sheets.empty() ? Money() : estm(0).Total(side); }
    int Account(const Recalculation::Visitor &visitor = {}) { return Recalculation(*this, visitor).run(); }
    void carry(const clsEstData &below); // its sum into the line above it, and on

    // Panels
    int MaxDetail = 0, dtIndex = -1; // the last; the current one, -1: the cover
    clsEstMdi &Ewn(int panel) { return views[size_t(panel + 1)]; }
    const clsEstMdi &Ewn(int panel) const { return views[size_t(panel + 1)]; }
    int FindDetail(int panel) const; // the panel that shows the sheet below that panel's current line; -1: none
    int FindDetail(const QList<int> &position) const; // as Str2Arr gives it

private:
    friend class LineRack;
    friend class Recalculation;
    int below(int above, int line); // as LinePush, but leaves a sheet in memory as it is
    bool load(clsEstData &);
    int createBelow(int above, int line);
    void renumber(clsEstData &); // lines came, went, or have sub-items now

    std::vector<std::unique_ptr<clsEstData>> sheets;
    qint64 partCells = 0;           // read from the file
    std::array<clsEstMdi, 5> views; // the cover's first
};
