// One estimate or bill in memory: cover, sheets and what belongs to them. Sheet 0 is the breakdown; sheets refer to each
// other by their index here.
#pragma once

#include "clsEstData.h"
#include "clsEstMdi.h"
#include "cover.h"
#include "flags.h"
#include "ItemTree.h"
#include "LineRack.h"
#include "UndoHistory.h"
#include "window.h"

#include <memory>

class clsEstimate
{
public:
    clsEstimate();
    clsEstimate(const clsEstimate &) = delete;

    DocumentFlags flags;
    Cover cover;
    int ex = 2;                             // size class of the file; 0: old pair of files

    Asked<Messages> messages;
    Asked<Guard> guard;
    Asked<CoverView> coverView;
    Asked<Panels> panels;
    Asked<Outline> outline;
    Asked<SheetStore> store;

    ItemTree tree{*this};
    LineRack rack{*this};
    UndoHistory history{*this};

    void InitAll();                         // an empty breakdown

    // Sheets
    clsEstData &estm(int sheet) const { return *sheets[size_t(sheet)]; }
    int UboundEstm() const { return int(sheets.size()) - 1; }
    int GetNewId();                         // a fresh sheet
    int ItemPush(int below, int line);      // a new, empty sheet below the line; -1: none can be there
    int LinePush(int sheet, int line);      // the sheet below the line, read if need be; -1: none, or it cannot be read
    bool load(clsEstData &sheet);           // reads again what could not be read before
    void unlink(int sheet);                 // its line keeps nothing of it

    // Totals
    Money Total(int side) const { return estm(0).Total(side); }
    void carry(const clsEstData &from);     // its sum into the line above, and on
    enum class Mode { Check, Rate, Variables };
    int Account();                          // 1 consistent, 5 corrected, 2 stopped, 0 damaged
    QStringList VarList();

    // Panels
    int MaxDetail = 0, dtIndex = -1;        // last panel; current one, -1: the cover
    clsEstMdi &Ewn(int panel) { return views[size_t(panel + 1)]; }

private:
    std::vector<std::unique_ptr<clsEstData>> sheets;
    std::array<clsEstMdi, 5> views;         // the cover's first
};
