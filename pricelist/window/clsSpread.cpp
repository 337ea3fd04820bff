#include "clsSpread.h"

#include "input/clsKeyin.h"
#include "platform/system/system.h"
#include "shell/windows/grid_routines.h"
#include "shell/windows/window_menus.h"

using basQuillon::enableMenu;

namespace {

constexpr int mostSteps = 5;
constexpr Color black = 1; // To the grid, 0 means its own colour.

::Align alignmentOf(const Value &given)
{
    const QString letter = given.isNumeric() ? QString("LRC").mid(toInteger(given), 1) : given.text();
    return letter == "R" ? ::Align::Right : letter == "C" ? ::Align::Center : ::Align::Left;
}

Twips heightIfShown(Form &form, const char *menu, const char *bar)
{
    const MenuItem *item = form.find<MenuItem>(menu);
    return item && item->checked() && form.control(bar) ? form.control(bar)->height() : 0;
}

}

void clsSpread::init(Form &owner, Grid &sprd, TextBox *txt, const QList<Value> &sal, int count, Records kind)
try {
    const OnError report;
    form = &owner;
    cursor = as<SpreadOwner>(&owner);
    grid = &sprd;
    editor = txt;
    dirty = false;
    records = count;
    FixG = kind == Records::Fixed;
    deletedRows.clear();
    undoCls();
    enableMenu(form, "mnuRev", false);

    const QString corner = grid->text(1, 0);
    const bool hasLabels = !corner.isEmpty() && leadingNumber(corner) <= 0;
    for (int row = 1; row < grid->rows(); ++row) {
        grid->setRowHeight(row, 1.1 * owner.textHeight("A"));
        if (row > lastRow())
            grid->cells(row, hasLabels ? 1 : 0, row, lastCol()).clear();
    }
    if (records == 0)
        ClearAll();

    alignments.clear();
    for (const Value &given : sal)
        alignments += alignmentOf(given);
    if (const QString first = grid->text(grid->fixedRows(), 0);
        grid->fixedCols() == 1 && (first.isEmpty() || isNumeric(first))) {
        grid->cells(1, 0, grid->rows() - 1, 0).align(::Align::Right).fore(black).back(SystemColor::Face);
        Numbering();
    }
    if (editor && lastRow() > grid->fixedRows()) {
        growTo(lastRow());
        selectRows({lastRow(), 1});
    }
    else if (editor) {
        selectRows({grid->fixedRows(), grid->rows() - grid->fixedRows()});
    }
    Align();
}
catch (const Leave &) {
}

// ------------------------------------------------------------------------------------------------ rows

void clsSpread::DataMax(int count)
{
    if (grid)
        records = count;
}

void clsSpread::DataClear(std::optional<int> count)
{
    records = count.value_or(0);
    if (count && grid->height() < 1.02 * grid->rowHeight(1) * (lastRow() + 1))
        grid->setScrollBars(Bars::Vertical);
}

void clsSpread::ClearAll()
{
    grid->cells(1, 0, grid->rows() - 1, lastCol()).clear();
    selectRows({1, 1});
    records = 1;
}

void clsSpread::Numbering()
{
    if (!AutoNumber || grid->fixedCols() == 0)
        return;
    const Grid::Frozen frozen(*grid);
    growTo(lastRow());
    for (int row = 1; row < grid->rows(); ++row) {
        const bool beginsRecord = row >= bias && row <= lastRow() && (row - bias) % skip == 0;
        grid->cells(row, 0).text(beginsRecord ? QString::number((row - bias) / skip + 1) : "").align(::Align::Right);
    }
}

void clsSpread::growTo(int row)
{
    const int before = grid->rows();
    if (before > row)
        return;
    grid->setRows(row + 1);
    alignRows(before, row);
}

void clsSpread::alignRows(int first, int last)
{
    for (int col = 0; col <= lastCol() && first <= last; ++col) {
        if (col < grid->fixedCols())
            grid->cells(first, col, last, col).align(::Align::Right);
        else if (col < alignments.size())
            grid->cells(first, col, last, col).align(alignments[col]);
    }
}

void clsSpread::resetColours(int row)
{
    for (int col = 0; col <= lastCol(); ++col)
        grid->cells(row, col).fore(black).back(col < grid->fixedCols() ? SystemColor::Face : White);
}

QStringList clsSpread::textsOf(Rows rows) const
{
    QStringList texts;
    for (int index = rows.first * grid->cols(); index < (rows.last() + 1) * grid->cols(); ++index)
        texts += grid->textArray(index);
    return texts;
}

clsSpread::Rows clsSpread::wholeRecords(int first, int last) const
{
    first -= (first - bias) % skip;
    return {first, (last - first) / skip * skip + skip};
}

void clsSpread::openRows(Rows rows)
{
    growTo(std::max(lastRow() + rows.count, rows.last()));
    for (int row = lastRow(); row >= rows.first; --row)
        for (int col = 1; col <= lastCol(); ++col)
            grid->setText(row + rows.count, col, grid->text(row, col));
    grid->cells(rows.first, 1, rows.last(), lastCol()).clear();
    records += qRound(double(rows.count) / skip);
    if (grid->fixedCols() == 1)
        Numbering();
}

void clsSpread::removeRows(Rows rows)
{
    for (int row = rows.first; row + rows.count <= lastRow(); ++row)
        for (int col = 0; col <= lastCol(); ++col) {
            const int from = row + rows.count;
            grid->cells(row, col).text(grid->text(from, col)).fore(grid->fore(from, col)).back(grid->back(from, col));
        }
    for (int row = lastRow() - rows.count + 1; row <= lastRow() + 1 && row < grid->rows(); ++row) {
        grid->cells(row, 0, row, lastCol()).clear();
        if (skip == 1)
            resetColours(row);
    }
    records -= qRound(double(rows.count) / skip);
    if (grid->fixedCols() == 1)
        Numbering();
}

// ------------------------------------------------------------------------------------------------ commands

void clsSpread::commitEditor()
{
    tried([this] { grid->setFocus(); });
    if (!editor || !editor->visible())
        return;
    grid->setText(grid->row(), grid->col(), editor->text());
    editor->setVisible(false);
}

// With an editor, typing goes on where it was; without one, the rows are left selected.
void clsSpread::resumeAt(int row, int col, Rows selected)
{
    cursor->nextRow = selected.first;
    cursor->nextCol = col;
    grid->setHighlight(!editor);
    if (!editor)
        return selectRows(selected);
    grid->select(row, col, row, col);
    basQuillon::CellEdit(*grid, *editor);
    editor->setVisible(true);
    tried([this] { editor->setFocus(); });
}

int clsSpread::LineIns()
{
    if (FixG || records == 0)
        return records;
    const Grid::Frozen frozen(*grid);
    commitEditor();
    const int row = grid->row();
    const int col = grid->col();
    const int end = grid->highlight() ? grid->rowSel() : row;
    const Rows rows = wholeRecords(std::max(bias, std::min(row, end)), std::max({bias, row, end}));
    UndoPush(Change::Inserted, row, col, rows.first, rows.count);
    openRows(rows);
    resumeAt(row, col, {rows.first, 1});
    dirty = true;
    return records;
}

int clsSpread::LineDel()
{
    if (FixG || records == 0)
        return records;
    const Grid::Frozen frozen(*grid);
    const int row = grid->row();
    const int col = grid->col();
    const int end = grid->highlight() ? grid->rowSel() : row;
    if (row > lastRow() || end < std::max(row, bias))
        return records;
    tried([this] { grid->setFocus(); });
    if (editor)
        editor->setVisible(false);

    const Rows rows = wholeRecords(std::max(row, bias), std::min(end, lastRow()));
    UndoPush(Change::Deleted, row, col, rows.first, rows.count);
    deletedRows = grid->cells(rows.first, grid->fixedCols(), rows.last(), lastCol()).clip().replace("\r", "\r\n");
    removeRows(rows);

    const int bottom = std::max(bias, lastRow());
    enableMenu(form, "mnuRev", true);
    if (editor)
        keyin().dirty = false;
    resumeAt(std::clamp(row, bias, bottom), col, {std::min(rows.first, bottom), 1});
    dirty = true;
    return records;
}

int clsSpread::LineRev()
{
    if (FixG)
        return records;
    const Grid::Frozen frozen(*grid);
    commitEditor();
    const int row = std::max(grid->row(), 1);
    const int col = grid->col();
    const Rows rows{row, int(deletedRows.count('\r')) + (deletedRows.endsWith("\r\n") ? 0 : 1)};
    UndoPush(Change::Inserted, row, col, rows.first, rows.count);
    openRows(rows);
    grid->cells(rows.first, grid->fixedCols(), rows.last(), lastCol()).setClip(deletedRows);
    resumeAt(row, col, rows);
    enableMenu(form, "mnuRev", false);
    return records;
}

void clsSpread::addRecord()
{
    ++records;
    growTo(lastRow());
    alignRows(lastRow() - skip + 1, lastRow());
    grid->setText(lastRow() - skip + 1, 0, QString::number(records));
}

void clsSpread::spdAddLine()
{
    addRecord();
    grid->setCol(1);
}

void clsSpread::swap(int a, int b)
{
    for (int part = 0; part < skip; ++part)
        for (int col = grid->fixedCols(); col <= lastCol(); ++col) {
            const int one = bias + (a - 1) * skip + part;
            const int other = bias + (b - 1) * skip + part;
            const QString text = grid->text(one, col);
            grid->setText(one, col, grid->text(other, col));
            grid->setText(other, col, text);
        }
}

void clsSpread::RowMove(int from, int to)
{
    Grid::Cells numbers = grid->cells(from, 0, to, 0);
    const QString inPlace = numbers.clip();
    grid->moveRow(from, to);
    if (grid->fixedCols() > 0)
        numbers.setClip(inPlace);
    selectRows({to, 1});
}

void clsSpread::LineSort(int col, Order order)
{
    if (records < 2)
        return;
    const bool isNumbered = grid->text(bias, 0) == "1";
    grid->sortDownTo(lastRow(), col, order == Order::Ascending);
    if (isNumbered)
        Numbering();
}

void clsSpread::mnuCopy()
{
    Clipboard::setText(grid->selection().clip().replace("\r", "\r\n") + "\r\n");
}

// ------------------------------------------------------------------------------------------------ cursor

int clsSpread::neighbour(int col, int step) const
{
    do
        col += step;
    while (col >= grid->fixedCols() && col <= lastCol() && grid->colWidth(col) == 0);
    return col;
}

clsSpread::Cell clsSpread::rowBelow(Cell from)
{
    const bool isLast = from.row >= lastRow();
    if (isLast && FixG)
        return from;
    if (isLast)
        addRecord();
    return {from.row + 1, neighbour(grid->fixedCols() - 1, 1)};
}

clsSpread::Cell clsSpread::targetOf(const Key &key)
{
    const Cell from{grid->row(), grid->col()};
    const bool shifted = key.shift & Keys::Shift;
    if (key.code == Keys::Up)
        return {std::max(from.row - 1, bias), from.col};
    if (key.code == Keys::Down && from.row < lastRow())
        return {from.row + 1, from.col};
    if (key.code == Keys::Down)
        return shifted ? rowBelow(from) : from;

    const int col = neighbour(from.col, shifted ? -1 : 1);
    if (col > lastCol())
        return rowBelow(from);
    if (col >= grid->fixedCols())
        return {from.row, col};
    return from.row > grid->fixedRows() ? Cell{from.row - 1, neighbour(grid->cols(), -1)} : from;
}

int clsSpread::KeyDown(const Key &key)
{
    if (!isOneOf(key.code, Keys::Enter, Keys::Tab, Keys::Up, Keys::Down))
        return records;
    const Cell target = targetOf(key);
    const int row = cursor->nextRow = std::max(target.row, grid->fixedRows());
    const int col = cursor->nextCol = std::max(target.col, grid->fixedCols());
    growTo(row);
    grid->select(row, col, row, col);
    grid->reveal(row, col);
    return records;
}

int clsSpread::InputDisp(Scrolling scrolling)
{
    if (!editor)
        return 0;
    if (cursor->nextRow > 0 && cursor->nextCol > 0)
        grid->select(cursor->nextRow, cursor->nextCol, cursor->nextRow, cursor->nextCol);
    cursor->nextRow = cursor->nextCol = -1;
    if (scrolling == Scrolling::IntoView)
        grid->reveal(grid->row(), grid->col());

    // The cursor's own row counts as a record only when a change in it is recorded.
    if (grid->text(1, 0) == "1" && grid->row() > lastRow()) {
        alignRows(lastRow() + 1, grid->row());
        for (int row = lastRow() + 1; row <= grid->row() && grid->fixedCols() == 1; ++row)
            grid->setText(row, 0, QString::number(row));
        records = qRound(double(grid->row() - bias) / skip);
    }
    grid->setHighlight(false);
    basQuillon::CellEdit(*grid, *editor);
    editor->setVisible(true);
    return records;
}

// ------------------------------------------------------------------------------------------------ undo

int clsSpread::UndoPush(Change change, int row, int col, int first, int count)
try {
    const OnError report;
    Step step{change, row, col, {first, count}};
    if (change == Change::Cell)
        step.texts += grid->text(row, col);
    if (change == Change::Deleted)
        step.texts = textsOf(step.rows);
    steps.resize(undoPos);
    steps += step;
    if (steps.size() > mostSteps)
        steps.removeFirst();
    undoPos = int(steps.size());
    showUndoMenus();
    if (grid->row() > lastRow())
        records = (grid->row() - bias) / skip + 1;
    return records;
}
catch (const Leave &) {
    return records;
}

void clsSpread::undoCls(std::optional<int> count)
{
    steps.clear();
    undoPos = 0;
    showUndoMenus();
    records = count.value_or(records);
}

int clsSpread::mnuUndo()
{
    if (canUndo())
        UnRedo(steps[--undoPos], Way::Back);
    showUndoMenus();
    return lastRow();
}

int clsSpread::mnuRedo()
{
    if (canRedo())
        UnRedo(steps[undoPos++], Way::Forward);
    showUndoMenus();
    return lastRow();
}

void clsSpread::UnRedo(Step &step, Way way)
try {
    const OnError report;
    cursor->nextRow = step.row;
    cursor->nextCol = step.col;
    if (step.change == Change::Cell) {
        const QString shown = grid->text(step.row, step.col);
        grid->setText(step.row, step.col, std::exchange(step.texts[0], shown));
    }
    else if ((step.change == Change::Deleted) == (way == Way::Back)) {
        openRows(step.rows);
        for (int i = 0; i < step.texts.size(); ++i)
            grid->setTextArray(step.rows.first * grid->cols() + i, step.texts[i]);
        Numbering();
    }
    else {
        step.texts = textsOf(step.rows);
        removeRows(step.rows);
    }
    tried([this] { editor && editor->visible() ? editor->setFocus() : grid->setFocus(); });
}
catch (const Leave &) {
}

void clsSpread::showUndoMenus()
{
    enableMenu(form, "mnuUndo", canUndo());
    enableMenu(form, "mnuRedo", canRedo());
}

// ------------------------------------------------------------------------------------------------ size

void clsSpread::Resize(Twips spdLeft, std::optional<Twips> spdTop, std::optional<Twips> spdHeight)
try {
    constexpr Twips leastHeight = 100, spare = 800;
    const OnError report;
    const Twips toolBar = heightIfShown(*form, "mnuToolBox", "toolBox");
    const Twips free = Twips(form->innerHeight()) - toolBar - heightIfShown(*form, "mnuStatus", "pctStatus");
    const Twips height = spdHeight.value_or(free) > 0 ? spdHeight.value_or(free) : leastHeight;
    grid->place(
        {spdLeft, spdTop.value_or(toolBar), std::max(0.0, grid->container()->innerSize().width() - spdLeft), height});

    const bool fits = (lastRow() + 1) * grid->rowHeight(1) < height - spare;
    if (fits)
        grid->setRows(int(skip * double(height) / grid->rowHeight(1)) + 2);
    growTo(lastRow());
    grid->setScrollBars(!fits && isVscroll() ? Bars::Both : Bars::Horizontal);
    grid->setTopRow(1);

    if (editor)
        editor->place({grid->cellLeft() + 10, grid->cellTop() + 10, std::max(0.0, grid->cellWidth() - 50),
                       std::max(0.0, grid->cellHeight() - 50)});
    grid->cells(0, 0, 0, lastCol()).align(::Align::Center);
    for (int col = 0; col < alignments.size() && col <= lastCol(); ++col)
        grid->setColAlign(col, alignments[col]);
}
catch (const Leave &) {
}
