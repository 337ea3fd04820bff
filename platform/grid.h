// The grid of all tables. Row 0 and column 0 are ordinary cells; "fixed" only tells scrolling and painting.
#pragma once

#include "control.h"

class Grid : public Control {
public:
    struct Events : Control::Events {
        Event<> cellChange{"RowColChange"}, scroll{"AfterScroll"};
        Event<int> columnResize{"AfterUserResize"}, collapse{"AfterCollapse"};
    } &on;
    Grid(In, const char *name, Place = {}, const QString &caption = {}, const Extra & = {});
    ~Grid() override;
    const char *typeName() const override { return "vsFlexArray"; }

    int rows() const, cols() const, fixedRows() const, fixedCols() const;
    void setRows(int), setCols(int), setFixedRows(int), setFixedCols(int);      // contents stay
    double rowHeight(int row) const, colWidth(int col) const, rowHeightMin() const;         // twips; 0 hides
    void setRowHeight(int row, double), setRowHeights(double), setColWidth(int col, double), setRowHeightMin(double);
    void setColAlign(int col, Align), setMergeRow(int row, bool);
    void insertRow(int at), removeRow(int row), moveRow(int from, int to);
    void sort(int col, bool ascending = true);

    // A rectangle of cells. Setters chain: cells(1, 0, 9, 3).back(grey).align(Align::Right)
    class Cells {
    public:
        Cells &text(const QString &), &fore(Color), &back(Color), &align(Align), &bold(bool), &picture(const Picture &), &clear();
        Cells &setClip(const QString &);    // Tab between cells, CR or CR LF between rows; missing cells are emptied
        QString clip() const;

    private:
        friend Grid;
        Cells(Grid &g, int r1, int c1, int r2, int c2) : grid(g), top(r1), left(c1), bottom(r2), right(c2) {}
        Grid &grid;
        int top, left, bottom, right;
    };
    Cells cells(int row, int col, At = {});
    Cells cells(int row, int col, int toRow, int toCol, At = {});
    Cells selection();
    QString text(int row, int col, At = {}) const;
    void setText(int row, int col, const QString &, At = {});
    QString textArray(int index, At = {}) const;        // row × cols + col
    void setTextArray(int index, const QString &, At = {});
    Color fore(int row, int col) const, back(int row, int col) const;           // 0 is the default, 1 is black
    Align align(int row, int col) const;

    // Setting them from code collapses the selection, never scrolls and raises no click.
    int row() const, col() const, rowSel() const, colSel() const;
    void setRow(int, At = {}), setCol(int, At = {}), setRowSel(int, At = {}), setColSel(int, At = {});
    void select(int row, int col, int rowSel, int colSel, At = {});
    bool highlight() const;                 // the program's own "block or single line"
    void setHighlight(bool), setSelectionColor(Color);

    int topRow() const, leftCol() const, bottomRow() const, rightCol() const, mouseRow() const, mouseCol() const;
    void setTopRow(int), setLeftCol(int);   // clamped
    bool isVisible(int row, int col) const;
    double cellLeft() const, cellTop() const, cellWidth() const, cellHeight() const;        // of the cursor's cell, seen or not
    void setScrollBars(Bars), setUserResizing(bool);

    void setTreeCol(int);
    int level(int row) const;
    void setLevel(int row, int level, bool heading);
    bool collapsed(int row) const;
    void setCollapsed(int row, bool);

    class Frozen {                          // holds the drawing back until the scope ends; nests
    public:
        explicit Frozen(Grid &);
        ~Frozen();
        Frozen(const Frozen &) = delete;

    private:
        Grid &grid;
    };
    bool drawing() const;

protected:
    std::unique_ptr<View> makeView() override;
    struct Table;
    std::unique_ptr<Table> table;
};
