// The window's panels: which sheet each of them shows, which is the current one, and which lines are selected in it.
// Only this class puts a sheet into a panel or changes the current panel.
#pragma once

#include "totals.h"

#include "document/view/sheet_view.h"
#include "editor/rules/cell.h"
#include "editor/window/protection.h"

#include <array>

class DetailPanels : public SheetView {
public:
    DetailPanels(EstimateWindow &, Notices &, const Protection &, Totals &);

    struct Position {
        int sheet;
        int partLine; // It names the part, which may have another number by then.
        int row, col;
    };
    QList<Position> PrePosList; // Where the user was before he turned to another sheet, the last place at the end.

    // The widths of new sheets: those of the columns in characters, and in two further slots the panel's size in twips.
    static constexpr int widthSlot = 9;
    static constexpr int heightSlot = 10;
    std::array<int, 11> DefColW{};

    // The current panel. Sheet, view and grid must not be asked for while it is the cover.
    int current() const { return cEst.dtIndex; }
    bool isOnSheet() const { return current() != coverPanel && view().nephew >= 0; }
    clsEstData &sheet() const { return cEst.estm(view().nephew); }
    clsEstMdi &view() const { return cEst.Ewn(current()); }
    Grid &grid() const { return window.DB[current()]; }
    int line() const;        // under the cursor
    Cell cursorCell() const; // While lines are selected, it is the one where the cursor was before.
    // This line of the sheet above leads to the current one.
    int ownLine() const { return sheet().hNumOf(sheet().mLebel(), view().Bpos); }
    // A page key passes so many of the rows that are shown.
    int rowsOfPage() const { return std::max(int(grid().height() / std::max(grid().rowHeight(1), 1.0) / 1.1), 1); }

    // Below a part head one sheet serves all parts, and a panel shows one of them; other sheets have part 0.
    void show(int panel, int sheet, int part = 0);
    void close(int panel);
    void frameResized(int panel);           // A minimised one is left for one whose lines can be seen.
    int DetailOpen() const;                 // the panel for one more sheet: a free one, else the longest unused
    int showing(int sheet, int part) const; // -1: no panel does

    // Brings the panel forward and gives it the focus, without opening an editor. Tree and totals follow.
    void makeCurrent(int panel);
    void restFocus(); // on the current panel itself, where no key changes anything
    void follow();

    void aim(int row, int col = 1); // at the cell on which the editor is to open next
    void aimAtCursor();
    void showCosts(int panel, bool shown);
    void showParts(int panel, PartDisplay);
    void hideLostCosts(); // The right to them may have been taken away meanwhile.

    bool appendLine(int sheet); // False: refused; only write protection refuses in silence.
    // Down behind the last part has made one more. Without a name it goes again.
    void dropUnnamedPart(int panel);
    void tellFull(int sheet) const;

    // Without a selection, the line under the cursor counts as selected.
    bool hasSelection() const { return isOnSheet() && view().selBegin > 0; }
    SelectedLines selection() const;
    void select(int from, int to); // The cursor stays on the first line named.
    void unselect();

    // From the document
    void show(const UndoPlace &) override;
    void closed(int panel) override;
    void left(int sheet) override;

private:
    void rememberPlace();
    void mdiDetail_Resize(int panel);
    void takeSize(int panel);
    void markUsed(int panel);
    void TabStopSw(int panel);
    void offerToClearMark();
    int panelAfterClosing(int parent, int whenNoneIsShown) const;
    int parentOf(int panel) const; // the sheet above; -1: none

    EstimateWindow &window;
    clsEstimate &cEst;
    Notices &notices;
    const Protection &protection;
    Totals &totals;
};
