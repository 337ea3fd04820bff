// A grid that shows records, each of `skip` rows: it counts and numbers them, inserts, deletes and revives them with
// five steps of undo, and lays a text box over the current cell.
#pragma once

#include "platform/controls/text_box.h"
#include "platform/forms/form.h"
#include "platform/grid/grid.h"
#include "platform/values/value.h"

#include <optional>

// The form of the grid. Where it has the menus mnuUndo, mnuRedo and mnuRev, the wrapper switches them.
struct SpreadOwner {
    virtual ~SpreadOwner() = default;

    // The cell that the editor goes to next, or -1.
    int nextRow = -1;
    int nextCol = -1;
};

class clsSpread {
public:
    bool dirty = false;
    int skip = 1; // rows of one record
    int bias = 1; // rows above the first record
    bool AutoNumber = true;
    bool FixG = false; // No record is added or removed.

    enum class Records { Free, Fixed };
    void init(Form &owner, Grid &sprd, TextBox *txt, const QList<Value> &sal, int count = 0, Records = Records::Free);

    // The members that answer a number answer DataMax.
    int DataMax() const { return records; }
    void ClearAll();
    void Numbering();

    enum class Scrolling { None, IntoView };
    int InputDisp(Scrolling = Scrolling::IntoView);

    enum class Change { Cell = 1, Deleted, Inserted, Pasted };
    int UndoPush(Change, int row, int col, int first = 0, int count = 0);
    void undoCls(std::optional<int> count = {});
    int mnuUndo(); // These two answer the last row.
    int mnuRedo();
    bool canUndo() const { return undoPos > 0; }
    bool canRedo() const { return undoPos < steps.size(); }

    void Align() { alignRows(grid->fixedRows(), grid->rows() - 1); }
    QString Matrix(int row, int col) const { return grid->text(row, col); }
    void Matrix(int row, int col, const QString &text) { grid->setText(row, col, text); }
    double RowHeight(int row) const { return grid->rowHeight(row); }
    void RowHeight(int row, double height) { grid->setRowHeight(row, height); }
    double ColWidth(int col) const { return grid->colWidth(col); }
    void ColWidth(int col, double width) { grid->setColWidth(col, width); }

    // What follows is for other editions.
    void DataMax(int count);
    void DataClear(std::optional<int> count = {});
    int LineIns();
    int LineDel();
    int LineRev();
    void spdAddLine();
    void swap(int a, int b);
    void RowMove(int from, int to);
    enum class Order { Ascending, Descending };
    void LineSort(int col, Order);
    void mnuCopy();
    int KeyDown(const Key &);
    void Resize(Twips spdLeft = 0, std::optional<Twips> spdTop = {}, std::optional<Twips> spdHeight = {});
    bool isVscroll() const { return grid->height() < (lastRow() + 2) * grid->rowHeight(0); }

private:
    struct Rows {
        int first;
        int count;
        int last() const { return first + count - 1; }
    };
    struct Cell {
        int row;
        int col;
    };
    struct Step {
        Change change;
        int row;
        int col;
        Rows rows;
        QStringList texts;
    };
    enum class Way { Back, Forward };

    int lastRow() const { return records * skip + bias - 1; }
    int lastCol() const { return grid->cols() - 1; }
    void growTo(int row);
    void alignRows(int first, int last);
    void resetColours(int row);
    QStringList textsOf(Rows) const;
    Rows wholeRecords(int first, int last) const;
    void selectRows(Rows rows) { grid->select(rows.first, grid->fixedCols(), rows.last(), lastCol()); }
    void openRows(Rows);
    void removeRows(Rows);
    void commitEditor();
    void resumeAt(int row, int col, Rows selected);
    void addRecord();
    int neighbour(int col, int step) const;
    Cell rowBelow(Cell);
    Cell targetOf(const Key &);
    void UnRedo(Step &, Way);
    void showUndoMenus();

    Form *form = nullptr;
    SpreadOwner *cursor = nullptr;
    Grid *grid = nullptr;
    TextBox *editor = nullptr;
    QList<::Align> alignments;
    QString deletedRows;
    int records = 0;
    QList<Step> steps;
    int undoPos = 0; // The steps before it can be undone, the others redone.
};
