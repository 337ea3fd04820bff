// Opens a cell for typing, and stores what was typed. Each grid has a box that is laid over the open cell.
//
// The box keeps the focus while its cell is scrolled out of view, and while another window is in front; it has no size
// then. So whatever is typed next finds it.
#pragma once

#include "column_modes.h"
#include "former_text.h"

#include "editor/panels/detail_panels.h"
#include "editor/rules/cursor_move.h"
#include "editor/window/protection.h"

class CellEditor {
public:
    CellEditor(EstimateWindow &, Notices &, Protection &, DetailPanels &, FormerText &);

    ColumnModes modes;

    bool isOpen() const { return opened.has_value(); }
    [[nodiscard]] bool commit();
    void storeSoFar();
    void drop();
    void resume();  // Only a cell that was aimed at is scrolled into view.
    bool openNow(); // The focus is on its way, but is told only when the running handler has returned.

    // The open cell
    const Cell *cell() const { return opened ? &opened->cell : nullptr; }
    bool isWritable() const { return opened && opened->isWritable; }
    TextBox &box() const { return window.txtDetail[opened->panel]; }
    void replaceText(const QString &); // as if it had been typed
    void paste(const QString &);
    QString keptText() const; // This stays when a key replaces what is selected.
    void click();
    void goToEnd(); // Nothing is selected then.
    // The click was meant for another figure. What is typed at once would take the place of this one, so it is refused.
    void openInstead(const QString &why);
    void expectQuantity();   // Enter alone has made the line a lump sum.
    bool holdsPrice() const; // in the note of such a line
    bool isInstead() const { return opened && opened->isInstead && box().selStart() == box().text().size(); }

    // Behind a first "=" a figure is typed, or a formula. Either has its own way of typing, until the cell is left.
    void awaitFormula();
    bool awaitsFormula() const { return opened && opened->awaitsFormula; }
    bool beginsFormula(char16_t);           // False: it belongs to a figure, or there was no "=".
    char16_t inFormula(char16_t key) const; // The system's input method gives its characters in full width.
    void reveal();
    void followCell(); // after its grid has scrolled

    CursorMove cursor() { return {panels.sheet(), panels.view(), KeepCol}; } // in the current panel

private:
    struct Opened {
        int panel;
        Cell cell;
        bool isWritable;
        QString stored = {}; // The box held this when the cell was opened.
        bool awaitsFormula = false;
        bool isInstead = false;
        bool isWhole = true; // Neither click nor change has come since it was opened with all its text selected.
    };

    void txtDetail_GotFocus(int panel);
    void txtDetail_LostFocus(int panel);
    void txtDetail_Change();

    void open();
    GridPlace target();
    void dress();
    void attach();
    FieldMode mode() const;
    void showFormula(const QString &);
    Twips nameWidth() const;
    void showProfitRate();

    bool store();
    void splitLumpSum();
    QString readFormula(const QString &written) const; // Other texts stay as they are.
    QString doubtAbout(const QString &typed) const;    // what he is told who expects a figure of it
    QString takeSum();
    bool enter(const QString &written);
    void close();
    void leaveBox();
    void putAway(int panel);
    LeftText::Place whereabouts() const;
    clsEstData &sheet() const { return cEst.estm(cEst.Ewn(opened->panel).nephew); }

    EstimateWindow &window;
    clsEstimate &cEst;
    Notices &notices;
    Protection &protection;
    DetailPanels &panels;
    FormerText &former;
    std::optional<Opened> opened;
    LeftText left{cEst.history};
    std::optional<std::pair<int, int>> unitless; // In that line of a sheet a quantity may come as the amount.
    std::optional<LeftText::Place> lastPlace;
    int KeepCol = 0;
    bool isStoring = false; // A message may be up meanwhile, during which changes of the focus are told.
};
