// The grid of all tables. Row 0 and column 0 are ordinary cells; "fixed" only tells scrolling and painting.
#pragma once

#include "platform/forms/control.h"

class Grid : public Control {
public:
    struct Events : Control::Events {
        Event<> cellChange{"RowColChange"}, scroll{"AfterScroll"}; // scroll: the cells moved, or a request was cut
        Event<int> columnResize{"AfterUserResize"}, collapse{"AfterCollapse"};
    } & on;
    Grid(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    ~Grid() override;
    const char *typeName() const override { return "vsFlexArray"; }

    int rows() const;
    int cols() const;
    int fixedRows() const;
    int fixedCols() const;
    void setRows(int); // contents stay
    void setCols(int);
    void setFixedRows(int);
    void setFixedCols(int);
    double rowHeight(int row, At = {}) const; // in twips, but whole pixels; a row of height 0 is hidden
    double colWidth(int col, At = {}) const;
    double rowHeightMin() const;
    void setRowHeight(int row, double, At = {});
    void setColWidth(int col, double, At = {});
    void setRowHeights(double);
    void setRowHeightMin(double);
    void setColAlign(int col, Align, At = {}); // merged: equal neighbours are one cell
    void setMergeRow(int row, bool, At = {});
    void moveRow(int from, int to, At = {});
    void sortDownTo(int lastRow, int col, bool ascending = true, At = {});

    // A rectangle of cells. Setters chain: cells(1, 0, 9, 3).back(grey).align(Align::Right)
    class Cells {
    public:
        Cells &text(const QString &);
        Cells &fore(Color);
        Cells &back(Color);
        Cells &align(Align);
        Cells &bold(bool);
        Cells &clear();                  // the texts alone
        Cells &setClip(const QString &); // Tab between cells, CR or CR LF between rows; missing cells are emptied
        QString clip() const;

    private:
        friend Grid;
        Cells(Grid &g, int row, int col, int toRow, int toCol);
        template<class F> Cells &each(F);
        Grid &grid;
        int top, left, bottom, right;
    };
    Cells cells(int row, int col, At = {});
    Cells cells(int row, int col, int toRow, int toCol, At = {});
    Cells selection();
    QString text(int row, int col, At = {}) const;
    void setText(int row, int col, const QString &, At = {});
    QString textArray(int index, At = {}) const; // row × cols + col
    void setTextArray(int index, const QString &, At = {});
    Color fore(int row, int col, At = {}) const; // 0 is the default, 1 is black
    Color back(int row, int col, At = {}) const;
    Align align(int row, int col, At = {}) const;

    // Setting them from code collapses the selection, never scrolls and raises no click.
    int row() const;
    int col() const;
    int rowSel() const;
    int colSel() const;
    void setRow(int, At = {});
    void setCol(int, At = {});
    void select(int row, int col, int rowSel, int colSel, At = {});
    bool highlight() const; // the program's own "block or single line"
    void setHighlight(bool);
    void setSelectionColor(Color);

    int topRow() const;
    int leftCol() const;
    int bottomRow() const;
    int rightCol() const;
    void setTopRow(int); // clamped
    void setLeftCol(int);
    void reveal(int row, int col); // Scrolls no further than it takes to show the whole cell.
    int mouseRow() const;          // Where the button was pressed, a thing was dropped, or else the mouse has moved.
    int mouseCol() const;
    bool isVisible(int row, int col) const;
    double cellLeft() const; // These measure the cursor's cell, seen or not.
    double cellTop() const;
    double cellWidth() const;
    double cellHeight() const;
    void setScrollBars(Bars);
    void setUserResizing(bool);

    void setTreeCol(int); // With -1 no column shows the tree.
    int level(int row, At = {}) const;
    void setLevel(int row, int level, bool heading, At = {});
    bool collapsed(int row, At = {}) const;
    void setCollapsed(int row, bool, At = {});

    class Frozen { // holds the drawing back until the scope ends; nests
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
    void changed() override;

private:
    struct Table;
    class Sheet;
    struct Room;
    Table &table() const; // loads the form
    Room room() const;
    void go(int row, int col, int rowSel, int colSel);
    void scroll(int topRow, int leftCol);
    void keepInside();
    void settle();

    const std::unique_ptr<Kept<Table>> kept;
};
