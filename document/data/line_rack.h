// The one way to insert, remove and bring back lines. Each operation carries everything with it that hangs on them:
// sheets below and their links, the parts that the lines of a part head stand for, totals, item tree, undo history.
#pragma once

#include "line_references.h"
#include "unit_words.h"
#include "window.h"

#include <optional>
#include <QStringList>

class clsEstData;
class clsEstimate;

// What some parts have in the sheets below their head. Whatever comes and goes there meanwhile, each line finds its
// own.
struct PartColumns {
    struct Sheet {
        LineReferences::Origin was;
        std::vector<BySide<std::vector<PartCells>>> lines;
    };
    std::vector<Sheet> sheets;
};

// What was removed last, and what is known of the place.
struct RackContent {
    int origin = -1, width = 0;    // The lines came from this sheet, which had so many parts.
    bool isWhole = true;           // All below them is in memory.
    LineReferences::Origin before; // what the sheet was then
    std::vector<SheetLine> lines;
    PartColumns parts;

    struct Gone {
        int level; // of a subtotal; 0: an ordinary line
        LineReferences::Origin place;
    };
    // All subtotals that were removed, or became ordinary lines, and what was deleted although formulas name it.
    std::vector<Gone> gone;
};

class LineRack : private RackContent {
public:
    enum Result {
        Done,
        Busy,       // Something else is being done with the document.
        Refused,    // The window has refused, and said why.
        Full,       // The sheet takes no more lines.
        Unreadable, // A sheet below cannot be read now.
        Empty,      // There is nothing to remove or to bring back.
        OtherSheet, // The removed lines belong elsewhere, or the sheets below them have changed.
        OtherParts  // The sheet has another number of parts by now.
    };

    explicit LineRack(clsEstimate &owner) : document(owner) {}

    Result insert(int id, int line, int count) { return add(id, line, count, Guard::Insert); }
    // Adds a blank line at the end. Except on a part head this is no change: nothing has to be saved, all can be
    // undone.
    Result append(int sheet);
    // The lines go for good; the rack keeps what it holds.
    Result discard(int id, int first, int count) { return takeOut(id, first, count, Fate::Gone); }
    // The lines go into the rack, in place of what was there.
    Result remove(int id, int first, int count) { return takeOut(id, first, count, Fate::Rack); }
    // So they do here, and nothing stands for them by itself.
    Result cut(int id, int first, int count) { return takeOut(id, first, count, Fate::Elsewhere); }
    // Call after an edit: formulas read what was entered in place of a line that was deleted.
    void fillPlaces();
    Result restore(int sheet, int line);                     // The rack's lines come back above that one.
    bool isFrom(int sheet) const { return sheet == origin; } // They can come back only there.
    std::optional<int> formerPlace() const;                  // There they were, if the lines around them still tell.
    // The quantities of a part head's lines, for others of the same head. There is none when a sheet cannot be read.
    std::optional<PartColumns> columns(int head, int first, int count);
    Result fillParts(int head, int first, const PartColumns &);
    // Gives the line the mark of another kind. Formulas read a new subtotal in place of one that was removed there.
    void setKind(int sheet, int line, int mark);
    int room(int sheet) const;                      // The sheet can still take so many lines.
    int capacity(int level, bool isPartHead) const; // Such a sheet takes so many in all.

    const std::vector<SheetLine> &content() const { return lines; }
    bool outlivesSaves() const { return isWhole; } // Not if a sheet below the lines cannot be read.
    void RackErase();                              // The sheets below the rack's lines leave the document for good.
    void leaveFile();                              // Call when a full save has written the document without them.
    void takeWords(const UnitWords &before, const UnitWords &now);
    // Call when a sheet leaves the document: lines removed from it can no longer be restored.
    void forgetSheet(int sheet);
    void clear();

private:
    enum class Fate { Rack, Elsewhere, Gone };

    Result add(int sheet, int line, int count, Guard::Change);
    Result takeOut(int sheet, int first, int count, Fate);
    bool loadBelow(const clsEstData &, int first, int count);
    void keep(const clsEstData &, int first, int count, const std::vector<int> &partSheets);
    PartColumns columnsIn(const std::vector<int> &sheets, int first, int count);
    void fillColumns(const std::vector<int> &sheets, int first, const PartColumns &);
    // The deepest come first. There is no answer when one of them cannot be read.
    std::optional<std::vector<int>> partSheets(const clsEstData &head);
    void changeParts(clsEstData &head, const std::vector<int> &sheets, int first, int count);
    void prepareLines(clsEstData &, int first, int count);
    void setUse(int sheet, int use);
    void done(clsEstData &);

    friend class UndoHistory;

    clsEstimate &document;
    bool isTouched = true; // The content may differ from what the history knows.
};
