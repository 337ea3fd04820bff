#include "grid_table.h"

#include "platform/forms/view.h"

#include <algorithm>
#include <QScopedValueRollback>

namespace {

int toSize(double twips) // what shows at all is a pixel at least
{
    return twips > 0 ? std::max(int(std::lround(std::min(twips, 480000.0) / twipsPerPixel)), 1) : 0;
}

int toColumn(double twips) // a text that was measured for its column fits into it
{
    return toSize(twips + 0.45 * twipsPerPixel * (twips > 0));
}

bool within(bool inRange, At at)
{
    return ensure(inRange, Err::BadValue, at);
}

}

Grid::Grid(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra.colored(SystemColor::Window).with<Events>()),
      on(static_cast<Events &>(Control::on)), kept(std::make_unique<Kept<Table>>(this, Table()))
{}

Grid::~Grid() = default;

Grid::Table &Grid::table() const
{
    return **kept;
}

int Grid::rows() const
{
    return table().down.count();
}
int Grid::cols() const
{
    return table().across.count();
}
int Grid::fixedRows() const
{
    return table().down.fixed;
}
int Grid::fixedCols() const
{
    return table().across.fixed;
}

void Grid::setRows(int count)
{
    count = std::max(count, 0);
    if (count == rows())
        return;
    table().setRows(count);
    keepInside();
}

void Grid::setCols(int count)
{
    count = std::max(count, 0);
    if (count == cols())
        return;
    table().setCols(count);
    keepInside();
}

void Grid::setFixedRows(int count)
{
    table().down.setFixed(count);
    keepInside();
}

void Grid::setFixedCols(int count)
{
    table().across.setFixed(count);
    keepInside();
}

double Grid::rowHeight(int row, At at) const
{
    return within(table().down.has(row), at) ? std::abs(table().down.sizes[size_t(row)]) * twipsPerPixel : 0;
}

double Grid::colWidth(int col, At at) const
{
    return within(table().across.has(col), at) ? table().across.size(col) * twipsPerPixel : 0;
}

double Grid::rowHeightMin() const
{
    return table().heightMin * twipsPerPixel;
}

void Grid::setRowHeight(int row, double twips, At at)
{
    if (!within(table().down.has(row), at))
        return;
    table().setHeight(row, toSize(twips));
    if (table().folds)
        table().fold();
    settle();
}

void Grid::setRowHeights(double twips)
{
    for (int r = 0; r < rows(); ++r)
        table().setHeight(r, toSize(twips));
    if (table().folds)
        table().fold();
    settle();
}

void Grid::setRowHeightMin(double twips)
{
    table().heightMin = toSize(twips);
    for (int &size : table().down.sizes)
        if (size != 0)
            size = size < 0 ? std::min(size, -table().heightMin) : std::max(size, table().heightMin);
    settle();
}

void Grid::setColWidth(int col, double twips, At at)
{
    if (!within(table().across.has(col), at) || table().across.sizes[size_t(col)] == toColumn(twips))
        return;
    table().across.sizes[size_t(col)] = toColumn(twips);
    changed();
    if (drawing())
        on.scroll.raise(*this);
}

void Grid::setColAlign(int col, Align align, At at)
{
    if (within(table().across.has(col), at))
        table().colAligns[size_t(col)] = align, changed();
}

void Grid::setMergeRow(int row, bool merged, At at)
{
    if (within(table().down.has(row), at))
        table().rows[size_t(row)].merged = merged, changed();
}

void Grid::moveRow(int from, int to, At at)
{
    if (within(table().down.has(from) && table().down.has(to), at))
        table().move(from, to), settle();
}

void Grid::sortDownTo(int lastRow, int col, bool ascending, At at)
{
    if (within(table().across.has(col), at))
        table().sort(lastRow, col, ascending), settle();
}

Grid::Cells::Cells(Grid &g, int row, int col, int toRow, int toCol)
    : grid(g), top(std::min(row, toRow)), left(std::min(col, toCol)), bottom(std::max(row, toRow)),
      right(std::max(col, toCol))
{}

template<class F> Grid::Cells &Grid::Cells::each(F change)
{
    for (int r = top; r <= bottom; ++r)
        for (int c = left; c <= right; ++c)
            change(grid.table().written(r, c));
    grid.changed();
    return *this;
}

Grid::Cells &Grid::Cells::text(const QString &t)
{
    return each([&](Table::Cell &c) { c.text = t; });
}
Grid::Cells &Grid::Cells::fore(Color color)
{
    return each([=](Table::Cell &c) { c.fore = color; });
}
Grid::Cells &Grid::Cells::back(Color color)
{
    return each([=](Table::Cell &c) { c.back = color; });
}
Grid::Cells &Grid::Cells::align(Align align)
{
    return each([=](Table::Cell &c) { c.align = align; });
}
Grid::Cells &Grid::Cells::bold(bool bold)
{
    return each([=](Table::Cell &c) { c.bold = bold; });
}
Grid::Cells &Grid::Cells::clear()
{
    return text({});
}
QString Grid::Cells::clip() const
{
    return grid.table().clip(top, left, bottom, right);
}

Grid::Cells &Grid::Cells::setClip(const QString &text)
{
    grid.table().setClip(top, left, bottom, right, text);
    grid.changed();
    return *this;
}

Grid::Cells Grid::cells(int row, int col, At at)
{
    return cells(row, col, row, col, at);
}

Grid::Cells Grid::cells(int row, int col, int toRow, int toCol, At at)
{
    const GridAxis &down = table().down, &across = table().across;
    Cells cells(*this, row, col, toRow, toCol);
    if (!within(down.has(row) && down.has(toRow) && across.has(col) && across.has(toCol), at))
        cells.bottom = cells.top - 1; // passed over: no cells
    return cells;
}

Grid::Cells Grid::selection()
{
    return cells(row(), col(), rowSel(), colSel());
}

QString Grid::text(int row, int col, At at) const
{
    return within(table().has(row, col), at) ? table().cell(row, col).text : QString();
}

void Grid::setText(int row, int col, const QString &text, At at)
{
    if (!within(table().has(row, col), at))
        return;
    table().written(row, col).text = text;
    changed();
}

QString Grid::textArray(int index, At at) const
{
    return cols() > 0 ? text(index / cols(), index % cols(), at) : text(-1, 0, at);
}

void Grid::setTextArray(int index, const QString &text, At at)
{
    cols() > 0 ? setText(index / cols(), index % cols(), text, at) : setText(-1, 0, text, at);
}

Color Grid::fore(int row, int col, At at) const
{
    return within(table().has(row, col), at) ? table().cell(row, col).fore : 0;
}
Color Grid::back(int row, int col, At at) const
{
    return within(table().has(row, col), at) ? table().cell(row, col).back : 0;
}
Align Grid::align(int row, int col, At at) const
{
    return within(table().has(row, col), at) ? table().align(row, col) : Align::Default;
}

int Grid::row() const
{
    return table().row;
}
int Grid::col() const
{
    return table().col;
}
int Grid::rowSel() const
{
    return table().rowSel;
}
int Grid::colSel() const
{
    return table().colSel;
}
void Grid::setRow(int r, At at)
{
    select(r, col(), r, col(), at);
}
void Grid::setCol(int c, At at)
{
    select(row(), c, row(), c, at);
}

void Grid::select(int row, int col, int rowSel, int colSel, At at)
{
    if (within(table().has(row, col) && table().has(rowSel, colSel), at))
        go(row, col, rowSel, colSel);
}

bool Grid::highlight() const
{
    return table().highlight;
}

void Grid::setHighlight(bool on)
{
    table().highlight = on;
    changed();
}

void Grid::setSelectionColor(Color color)
{
    table().selectionColor = color;
    changed();
}

int Grid::topRow() const
{
    return table().down.first;
}
int Grid::leftCol() const
{
    return table().across.first;
}
int Grid::bottomRow() const
{
    return table().down.last(room().height);
}
int Grid::rightCol() const
{
    return table().across.last(room().width);
}
void Grid::setTopRow(int row)
{
    scroll(row, leftCol());
}
void Grid::setLeftCol(int col)
{
    scroll(topRow(), col);
}
int Grid::mouseRow() const
{
    return table().mouseRow;
}
int Grid::mouseCol() const
{
    return table().mouseCol;
}

bool Grid::isVisible(int row, int col) const
{
    const auto seen = [](const GridAxis &axis, int i, int room) {
        return axis.has(i) && axis.size(i) > 0 && (i < axis.frozen() || i >= axis.first) && axis.start(i) < room;
    };
    const Room room = this->room();
    return seen(table().down, row, room.height) && seen(table().across, col, room.width);
}

double Grid::cellLeft() const
{
    return (room().edge + table().across.start(col())) * twipsPerPixel;
}
double Grid::cellTop() const
{
    return (room().edge + table().down.start(row())) * twipsPerPixel;
}
double Grid::cellWidth() const
{
    return table().across.has(col()) ? table().across.size(col()) * twipsPerPixel : 0;
}
double Grid::cellHeight() const
{
    return table().down.has(row()) ? table().down.size(row()) * twipsPerPixel : 0;
}

void Grid::setScrollBars(Bars bars)
{
    table().bars = bars;
    settle();
}

void Grid::setUserResizing(bool on)
{
    table().resizing = on;
}

void Grid::setTreeCol(int col)
{
    table().treeCol = col;
    changed();
}

int Grid::level(int row, At at) const
{
    return within(table().down.has(row), at) ? table().rows[size_t(row)].level : 0;
}

void Grid::setLevel(int row, int level, bool heading, At at)
{
    if (!within(table().down.has(row), at))
        return;
    Table::Row &r = table().rows[size_t(row)];
    if (r.level == level && r.heading == heading)
        return;
    r.level = qint16(level);
    r.heading = heading;
    if (table().folds)
        table().fold();
    settle();
}

bool Grid::collapsed(int row, At at) const
{
    return within(table().down.has(row), at) && table().rows[size_t(row)].collapsed;
}

void Grid::setCollapsed(int row, bool collapsed, At at)
{
    if (!within(table().down.has(row), at) || table().rows[size_t(row)].collapsed == collapsed)
        return;
    table().rows[size_t(row)].collapsed = collapsed;
    table().fold();
    settle();
    on.collapse.raise(*this, row);
}

Grid::Frozen::Frozen(Grid &g) : grid(g)
{
    ++grid.table().frozen;
}

Grid::Frozen::~Frozen()
{
    Table &t = grid.table();
    if (--t.frozen > 0)
        return;
    if (std::exchange(t.unsettled, false))
        grid.settle();
    if (std::exchange(t.changed, false))
        grid.changed();
}

bool Grid::drawing() const
{
    return table().frozen == 0;
}

void Grid::changed()
{
    Table &t = kept->untouched();
    if (t.frozen > 0)
        t.changed = true;
    else
        Control::changed();
}

Grid::Room Grid::room() const
{
    const Table &t = table();
    Room r{border() > 0 ? 1 : 0, toSize(width()), toSize(height()), false, false};
    r.width -= 2 * r.edge;
    r.height -= 2 * r.edge;
    const bool beside = t.bars == Bars::Vertical || t.bars == Bars::Both,
               below = t.bars == Bars::Horizontal || t.bars == Bars::Both;
    r.barBeside = beside && !t.down.fits(r.height);
    r.barBelow = below && !t.across.fits(r.width - r.barBeside * Room::bar);
    if (r.barBelow && beside && !r.barBeside)
        r.barBeside = !t.down.fits(r.height - Room::bar);
    r.width -= r.barBeside * Room::bar;
    r.height -= r.barBelow * Room::bar;
    return r;
}

void Grid::go(int row, int col, int rowSel, int colSel)
{
    Table &t = table();
    const bool moved = row != t.row || col != t.col;
    if (!moved && rowSel == t.rowSel && colSel == t.colSel)
        return;
    t.row = row;
    t.col = col;
    t.rowSel = rowSel;
    t.colSel = colSel;
    changed();
    if (moved)
        on.cellChange.raise(*this);
}

// Cursor and view after rows or columns went away.
void Grid::keepInside()
{
    Table &t = table();
    const int lastRow = std::max(rows() - 1, 0), lastCol = std::max(cols() - 1, 0);
    t.down.first = std::clamp(t.down.first, t.down.frozen(), std::max(lastRow, t.down.frozen()));
    t.across.first = std::clamp(t.across.first, t.across.frozen(), std::max(lastCol, t.across.frozen()));
    go(std::min(t.row, lastRow), std::min(t.col, lastCol), std::min(t.rowSel, lastRow), std::min(t.colSel, lastCol));
    settle();
}

// Clamped; a cut request is told as well, so that bars outside the grid fall back.
void Grid::scroll(int topRow, int leftCol)
{
    Table &t = table();
    const Room r = room();
    const int top = std::clamp(topRow, t.down.frozen(), t.down.limit(r.height));
    const int left = std::clamp(leftCol, t.across.frozen(), t.across.limit(r.width));
    const bool moved = top != t.down.first || left != t.across.first, cut = top != topRow || left != leftCol;
    t.down.first = top;
    t.across.first = left;
    if (moved)
        changed();
    if (moved || (cut && !t.telling)) {
        const QScopedValueRollback telling(t.telling, true);
        on.scroll.raise(*this);
    }
}

void Grid::reveal(int row, int col)
{
    const Table &t = table();
    const Room r = room();
    const int top = t.down.revealing(row, r.height), left = t.across.revealing(col, r.width);
    if (top != t.down.first || left != t.across.first)
        scroll(top, left);
}

// The end of the cells never stands above a gap.
void Grid::settle()
{
    Table &t = table();
    if (t.frozen > 0) {
        t.changed = t.unsettled = true;
        return;
    }
    const Room r = room();
    const int top = std::min(t.down.first, t.down.limit(r.height)),
              left = std::min(t.across.first, t.across.limit(r.width));
    if (top != t.down.first || left != t.across.first)
        scroll(top, left);
    changed();
}
