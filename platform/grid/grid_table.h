// What a grid holds, and where it stands. Sizes are pixels of 96 dpi.
#pragma once

#include "grid.h"

#include <numeric>
#include <vector>

// Rows and columns scroll alike.
struct GridAxis {
    std::vector<int> sizes; // 0 hidden by the program; below 0 folded away with its heading
    int fixed = 1, first = 1;

    int count() const { return int(sizes.size()); }
    bool has(int i) const { return i >= 0 && i < count(); }
    int size(int i) const { return std::max(sizes[size_t(i)], 0); }
    int sum(int from, int to) const; // `to` is not included.
    void setFixed(int n);
    int frozen() const { return std::min(fixed, count()); }
    int start(int i) const;   // Before the first shown one it is negative, or lies under the fixed ones.
    int at(int pixel) const;  // the nearest one
    int last(int room) const; // the last of which something shows
    bool fits(int room) const;
    int limit(int room) const;          // scrolled further, the end would leave a gap
    int next(int from, int step) const; // the next shown one that the cursor may go to, or `from`
    int page(int from, int step, int room) const;
    int revealing(int i, int room) const; // the `first` with which it is seen, nearest to the one now
};

struct Grid::Room { // for cells
    int edge, width, height;
    bool barBeside, barBelow;
    static constexpr int bar = 15;
};

struct Grid::Table {
    struct Cell {
        QString text;
        Color fore = 0, back = 0;
        Align align = Align::Default;
        bool bold = false;
    };
    struct Row {
        std::vector<Cell> cells; // made at the first write
        qint16 level = 0;
        bool heading = false, collapsed = false, merged = false;
    };

    GridAxis down{{17, 17}}, across{{64, 64}};
    std::vector<Row> rows{2};
    std::vector<Align> colAligns{2};
    int heightMin = 0, treeCol = -1;
    int row = 1, col = 1, rowSel = 1, colSel = 1;
    int mouseRow = 0, mouseCol = 0;
    bool highlight = true, resizing = false;
    Color selectionColor = SystemColor::Highlight;
    Bars bars = Bars::None;
    int frozen = 0;
    bool changed = false, unsettled = false, telling = false;

    bool has(int r, int c) const { return down.has(r) && across.has(c); }
    const Cell &cell(int r, int c) const;
    Cell &written(int r, int c);
    Align align(int r, int c) const;
    bool selected(int r, int c) const;              // and highlighted
    std::pair<int, int> merged(int r, int c) const; // first and last column of the cell that (r, c) belongs to

    void setRows(int);
    void setCols(int);
    int newHeight() const { return heightMin ? heightMin : 17; }
    void setHeight(int r, int pixels);
    void move(int from, int to);
    void sort(int lastRow, int c, bool ascending);
    int depth(int r) const;
    bool hasContents(int r) const;
    void fold();        // Call it after a change of levels, headings or collapsed rows.
    bool folds = false; // some row is collapsed

    QString clip(int top, int left, int bottom, int right) const;
    void setClip(int top, int left, int bottom, int right, const QString &);
};
