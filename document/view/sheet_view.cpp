#include "sheet_view.h"

#include "rows.h"
#include "sheet_table.h"
#include "shown_name.h"

#include "document/data/clsEstimate.h"
#include "shell/core/look.h"

#include <algorithm>
#include <QScopedValueRollback>

// A panel while it is being written: nothing is drawn before the end.
struct SheetView::Shown {
    Shown(SheetView &v, int index)
        : panel(index), view(v.document.Ewn(index)), sheet(v.document.estm(view.nephew)), grid(v.controls.DB[index]),
          frame(v.controls.mdiDetail[index]), frozen(grid), table(v.document, sheet, view, v.mnuEcal)
    {}
    const int panel;
    clsEstMdi &view;
    clsEstData &sheet;
    Grid &grid;
    MDIchild &frame;
    const Grid::Frozen frozen;
    SheetTable table;

    int lastCol() const { return std::min(int(table.columns.size()), grid.cols()) - 1; }
};

// Fewer lines are written before anybody could read how far it has come.
static constexpr int linesOfAnInstant = 1000;

// Two rows for each line, and one for the headings.
static int wholeLines(int rows)
{
    return rows | 1;
}

static double widths(const Grid &grid)
{
    double sum = 0;
    for (int col = 0; col < grid.cols(); ++col)
        sum += grid.colWidth(col);
    return sum;
}

static Place clientArea(const MDIchild &frame)
{
    return {frame.scaleLeft(), frame.scaleTop(), std::max(frame.scaleWidth(), Twips(0)),
            std::max(frame.scaleHeight(), Twips(0))};
}

SheetView::SheetView(clsEstimate &shown, const Controls &window) : document(shown), controls(window) {}

bool SheetView::shows(int panel) const
{
    if (panel < 0 || panel > document.MaxDetail || !controls.DB.has(panel))
        return false;
    return document.Ewn(panel).nephew >= 0;
}

Font SheetView::fontOf(const clsEstMdi &view) const
{
    const double size = look.ScreenFont.size > 0 ? look.ScreenFont.size : 10;
    return {.name = look.ScreenFont.name, .size = size * double(esz) * double(view.mds > 0 ? view.mds : 1)};
}

// The layout of a panel

void SheetView::DetailFormat(int panel)
try {
    const OnError report;
    if (formatting || !shows(panel))
        return;
    const QScopedValueRollback busy(formatting, true);
    clsEstMdi &view = document.Ewn(panel);
    if (!document.estm(view.nephew).isBelowPartHead())
        view.Bdsp = PartDisplay::Standard;
    Shown it(*this, panel);
    layOut(it);
    const bool isInside = view.DBrow > 0 && view.DBrow < it.grid.rows();
    view.DBcol = isInside ? std::clamp(view.DBcol, 1, it.grid.cols() - 1) : 1;
    view.DBrow = isInside ? view.DBrow : 1;
    it.grid.select(view.DBrow, view.DBcol, view.DBrow, view.DBcol);
}
catch (const Leave &) {
}

void SheetView::layOut(Shown &it)
{
    const QScopedValueRollback off(mdiDetailOff, true);
    Grid &grid = it.grid;
    const Font font = fontOf(it.view);
    grid.setFont(font);
    Font typed = controls.txtDetail[it.panel].font();
    typed.size = font.size;
    controls.txtDetail[it.panel].setFont(typed);

    grid.setHighlight(false);
    grid.setScrollBars(Bars::None);
    grid.setUserResizing(!document.flags.ColFix);
    grid.setCols(int(it.table.columns.size()));
    const double text = font.width("感"), figure = font.width("A");
    for (int col = 0; col < grid.cols(); ++col) {
        const SheetTable::Column &column = it.table.columns[size_t(col)];
        const double characters = it.table.width(col);
        // This is for the edges, and too little to count as one more character.
        const double spare = col == 0 && characters > 0 ? 0.45 : 0;
        grid.setColWidth(col, (characters + spare) * (column.isText() ? text : figure));
        grid.setColAlign(col, column.align);
        grid.setText(0, col, it.table.title(col, DetailTitle));
    }
    grid.cells(0, 0, 0, grid.cols() - 1).align(Align::Center).fore(Black).back(SystemColor::Face);

    const double height = 1.3 * font.height();
    grid.setRowHeightMin(height);
    grid.setRows(
        wholeLines(std::max(2 * it.sheet.numEnd() + 3, 2 * int(double(clientArea(it.frame).height) / height))));
    grid.setRowHeights(height);
    grid.setFixedRows(1);
    grid.setFixedCols(1);
    formatRows(it, 1);

    it.frame.setScrollBars(Bars::Both);
    fitWidth(it);
    ScrollBarsView(it.panel);
    fitWidth(it); // Only now is it known which bars take room.
}

// A panel that is neither minimised nor maximised is as wide as its columns, if the window has the room.
void SheetView::fitWidth(Shown &it)
{
    if (it.frame.windowState() != WindowState::Normal)
        return;
    const Twips wanted = it.frame.width() - it.frame.scaleWidth() + Twips(widths(it.grid)) + 35;
    const Twips room = Twips(controls.pctClient.innerSize().width()) - it.frame.left();
    it.frame.setWidth(std::clamp(room, Twips(0), wanted));
    it.grid.place(clientArea(it.frame));
}

void SheetView::ScrollBarsView(int panel)
{
    // A minimised panel is fitted when it is opened again.
    if (!shows(panel) || controls.mdiDetail[panel].windowState() == WindowState::Minimised)
        return;
    const QScopedValueRollback off(mdiDetailOff, true);
    Grid &grid = controls.DB[panel];
    MDIchild &frame = controls.mdiDetail[panel];
    const clsEstMdi &view = document.Ewn(panel);
    if (frame.scaleHeight() < 0)
        frame.setHeight(frame.height() - frame.scaleHeight());

    const int step = view.gk ? 1 : 2, last = 2 * document.estm(view.nephew).numEnd(), unit = rowsOfBar(panel);
    for (int attempt = 0; attempt < 3; ++attempt) { // each bar takes room that may make the other one needed
        grid.place(clientArea(frame));
        const int seen = int(double(grid.height()) / std::max(grid.rowHeight(1), 15.0));
        const bool down = last + 3 > seen * step, across = widths(grid) > double(grid.width());
        frame.setVScrollMin(1);
        frame.setVScrollMax(down ? std::max((last + 5 - seen * step) / unit, 1) : 1);
        frame.setVScrollSmallChange(std::max(step / unit, 1));
        frame.setVScrollLargeChange(across ? 10 / unit : std::max((seen - 1) * step / unit, 1));
        frame.setHScrollMin(1);
        frame.setHScrollMax(across ? std::max(grid.cols() + grid.leftCol() - grid.rightCol(), 1) : 1);
        if (!down)
            frame.setVScrollValue(1);
        if (!across)
            frame.setHScrollValue(1);
        const Bars bars = barsFor(across, down);
        if (bars == frame.scrollBars())
            break;
        frame.setScrollBars(bars);
    }
    grid.setVisible(true);
    grid.toFront();
}

// A panel's bar counts to 32767. Where that is not enough for the rows it counts lines.
int SheetView::rowsOfBar(int panel) const
{
    return 2 * document.estm(document.Ewn(panel).nephew).numEnd() + 5 > 32767 ? 2 : 1;
}

void SheetView::scrollGrid(int panel)
{
    if (!shows(panel))
        return;
    Grid &grid = controls.DB[panel];
    grid.setTopRow((controls.mdiDetail[panel].vScrollValue() - 1) * rowsOfBar(panel) + 1);
    grid.setLeftCol(controls.mdiDetail[panel].hScrollValue());
}

void SheetView::scrollBars(int panel)
{
    if (!shows(panel))
        return;
    const Grid &grid = controls.DB[panel];
    MDIchild &frame = controls.mdiDetail[panel];
    // Both are read before the first bar moves, since that scrolls the grid.
    const int top = (grid.topRow() - 1) / rowsOfBar(panel) + 1, left = grid.leftCol();
    frame.setVScrollValue(std::min(top, frame.vScrollMax()));
    frame.setHScrollValue(std::min(left, frame.hScrollMax()));
}

void SheetView::GenkaShow(int panel)
{
    if (!shows(panel))
        return;
    Grid &grid = controls.DB[panel];
    const Grid::Frozen frozen(grid);
    const double height = document.Ewn(panel).gk ? grid.rowHeightMin() : 0;
    for (int row = 2; row < grid.rows(); row += 2)
        grid.setRowHeight(row, height);
}

void SheetView::DetailCaption(int panel)
{
    if (!shows(panel))
        return;
    const clsEstMdi &view = document.Ewn(panel);
    const clsEstData &sheet = document.estm(view.nephew);
    const int level = sheet.mLebel();
    QString caption = "内訳書";
    if (level > 0) {
        QStringList numbers;
        for (int i = 1; i <= level; ++i)
            numbers += document.sNumber(sheet.id, sheet.hNumOf(i, view.Bpos), i - 1);
        const QString name = sheet.hTitle(level, Side::Estimate, view.Bpos);
        const QString kind = view.Bdsp == PartDisplay::Quantities ? "数量表"
                             : view.Bdsp == PartDisplay::Amounts  ? "合計表"
                                                                  : "";
        caption = numbers.join(u'.') + u'>';
        if (!sheet.isBelowPartHead())
            caption += name;
        else if (level == sheet.Btop + 1)
            caption += sheet.bttl(view.Bpos) + " (部位別" + kind + u')';
        else
            caption += u'(' + sheet.bttl(view.Bpos) + u')' + name + (kind.isEmpty() ? kind : u'-' + kind);
    }
    if (sheet.isPartHead())
        caption += " (部位別筆頭)";
    controls.mdiDetail[panel].setCaption(caption);
}

void SheetView::Numbering(int panel)
{
    if (!shows(panel))
        return;
    Shown it(*this, panel);
    writeNumbers(it);
}

void SheetView::writeNumbers(Shown &it, int from)
{
    it.sheet.ReNumber();
    const bool skips = document.flags.NumberSkip;
    for (int line = 1, number = 0; rowOf(line, Side::Cost) < it.grid.rows(); ++line) {
        const bool isNumbered = line <= it.sheet.numEnd() && (skips || it.sheet.LNumbering(line));
        number += isNumbered;
        if (line < from)
            continue;
        QString text = line <= it.sheet.numEnd() ? "***" : "";
        if (isNumbered)
            text = (line > 100 ? "" : " ") + document.sNumber(it.sheet.id, skips ? line : number);
        it.grid.setText(rowOf(line), 0, text);
        color(it, line);
    }
}

// Lines

void SheetView::DetailDisp(int panel)
try {
    const OnError report;
    if (!shows(panel) || document.flags.noMsg)
        return;
    const QScopedValueRollback quiet(document.flags.EndlessNomsg,
                                     true); // Nobody can answer a question beside half a sheet.
    clsEstMdi &view = document.Ewn(panel);
    if (clsEstData &sheet = document.estm(view.nephew); sheet.numEnd() < 1 && !sheet.missing)
        sheet.raw().numEnd(1);
    if (int(SheetTable(document, document.estm(view.nephew), view).columns.size()) != controls.DB[panel].cols())
        DetailFormat(panel); // parts came or went
    {
        Shown it(*this, panel);
        const int last = it.sheet.numEnd();
        for (int line = 1; line <= last; ++line) {
            if (line % linesOfAnInstant == 0)
                document.messages->progress("表示中 " + QString::number(line) + QString(12, u' '));
            write(it, line);
        }
        if (last >= linesOfAnInstant)
            document.messages->progress({});
        for (int row = rowOf(last, Side::Cost) + 1; row < it.grid.rows(); ++row)
            it.grid.setMergeRow(row, false);
        if (rowOf(last, Side::Cost) + 1 < it.grid.rows()) // left over from a longer sheet
            it.grid.cells(rowOf(last, Side::Cost) + 1, 1, it.grid.rows() - 1, it.grid.cols() - 1).clear();
        writeNumbers(it);
        if (view.selBegin < 1) { // A selection has put the cursor into the first column.
            view.DBrow = it.grid.row();
            view.DBcol = it.grid.col();
        }
    }
    DetailCaption(panel);
    fitBars(panel);
}
catch (const Leave &) {
}

void SheetView::DetailAllDisp()
{
    for (int panel = 0; panel <= document.MaxDetail; ++panel)
        DetailDisp(panel);
}

void SheetView::DetailDump(int panel, int line, bool adjust)
try {
    const OnError report;
    if (!shows(panel) || document.flags.noMsg || line < 1)
        return;
    Shown it(*this, panel);
    write(it, line);
    if (adjust)
        MidleAdjust(panel, line);
}
catch (const Leave &) {
}

void SheetView::write(Shown &it, int line)
{
    if (it.grid.rows() < 2 * line + 2)
        LineFormat(it.panel, 2 * line + 1);
    color(it, line);
    if (line > it.sheet.numEnd()) {
        it.grid.cells(rowOf(line, Side::Estimate), 1, rowOf(line, Side::Cost), it.lastCol()).clear();
        return;
    }
    for (const Side side : bothSides) {
        for (int col = 1; col <= it.lastCol(); ++col)
            it.grid.setText(rowOf(line, side), col, it.table.text(line, col, side));
        flow(it, line, side);
    }
}

void SheetView::color(Shown &it, int line)
{
    for (const Side side : bothSides) {
        const int row = rowOf(line, side);
        const SheetTable::Mark mark = it.table.mark(line, side);
        it.grid.cells(row, 0).back(mark.back).fore(mark.fore);
        it.grid.cells(row, 1, row, it.grid.cols() - 1)
            .back(it.table.ground(line, side))
            .fore(document.layout.ColFore[side]);
    }
}

void SheetView::LineFormat(int panel, int row)
{
    if (!shows(panel) || row < 1)
        return;
    Shown it(*this, panel);
    it.grid.setRows(wholeLines(std::max({it.grid.rows(), row + 2, 11})));
    formatRows(it, row);
}

void SheetView::formatRows(Shown &it, int from)
{
    const double height = it.grid.rowHeight(1);
    for (int line = RowToLine(from); rowOf(line, Side::Cost) < it.grid.rows(); ++line) {
        color(it, line);
        it.grid.setRowHeight(rowOf(line, Side::Estimate), height);
        it.grid.setRowHeight(rowOf(line, Side::Cost), it.view.gk ? height : 0);
    }
}

void SheetView::MidleTotalDisp(int panel, int line)
{
    if (shows(panel) && document.estm(document.Ewn(panel).nephew).kind(line).showsSum())
        DetailDump(panel, line);
}

// A subtotal reaches up to the one before it that is at least as high: below a line, one of each level can change.
void SheetView::MidleAdjust(int panel, int line)
{
    if (!shows(panel))
        return;
    const clsEstData &sheet = document.estm(document.Ewn(panel).nephew);
    for (int level = 0; ++line <= sheet.numEnd() && level < 3;)
        if (const int sumLevel = sheet.kind(line).sumLevel; sumLevel > level) {
            level = sumLevel;
            DetailDump(panel, line);
        }
}

void SheetView::NameFlow(int panel, int line, Side side)
{
    if (!shows(panel))
        return;
    Shown it(*this, panel);
    flow(it, line, side);
}

// The grid joins neighbours with the same text.
void SheetView::flow(Shown &it, int line, Side side)
{
    const int row = rowOf(line, side);
    const QString name = shownName(it.sheet, line, side), specification = it.sheet.Form(line, side),
                  quantity = it.grid.text(row, SheetTable::Quantity);
    const bool flows = it.view.Bdsp == PartDisplay::Standard && specification.isEmpty() && !name.isEmpty() &&
                       it.grid.font().width(name) >= it.grid.colWidth(SheetTable::Name) &&
                       (quantity.isEmpty() || quantity != it.grid.text(row, SheetTable::Price));
    it.grid.setText(row, SheetTable::Specification, flows ? name : specification);
    it.grid.setMergeRow(row, flows);
}

// Changes of the document

void SheetView::lineChanged(int sheet, int line)
{
    for (int panel = 0; panel <= document.MaxDetail; ++panel)
        if (document.Ewn(panel).nephew == sheet)
            DetailDump(panel, line, true);
}

void SheetView::showElsewhere(int sheet, int source)
{
    for (int panel = 0; panel <= document.MaxDetail; ++panel)
        if (panel != source && document.Ewn(panel).nephew == sheet)
            DetailDisp(panel);
        else if (panel != source)
            showBelow(panel, sheet);
}

void SheetView::appended(int sheet)
{
    const int line = document.estm(sheet).numEnd();
    for (int panel = 0; panel <= document.MaxDetail && !document.flags.noMsg; ++panel) {
        if (!shows(panel) || document.Ewn(panel).nephew != sheet)
            continue;
        {
            Shown it(*this, panel);
            write(it, line);
            writeNumbers(it, line);
        }
        fitBars(panel);
    }
}

// A bar that comes with new lines must not cost the last column.
void SheetView::fitBars(int panel)
{
    const float room = controls.mdiDetail[panel].scaleWidth();
    ScrollBarsView(panel);
    if (controls.mdiDetail[panel].scaleWidth() >= room)
        return;
    Shown it(*this, panel);
    fitWidth(it);
    ScrollBarsView(panel);
}

void SheetView::EwnFlip(int panel)
{
    if (shows(panel))
        showElsewhere(document.Ewn(panel).nephew, panel);
}

// The panel may lie below the sheet: its caption names lines of it, and the columns of parts are its lines.
void SheetView::showBelow(int panel, int sheet)
{
    if (!shows(panel))
        return;
    const clsEstMdi &view = document.Ewn(panel);
    int above = document.estm(view.nephew).Mother;
    while (above >= 0 && above != sheet)
        above = document.estm(above).Mother;
    if (above < 0)
        return;
    DetailCaption(panel);
    if (document.estm(sheet).isPartHead() && view.Bdsp != PartDisplay::Standard) {
        DetailFormat(panel);
        DetailDisp(panel);
    }
}

void SheetView::closed(int panel)
{
    if (controls.mdiDetail.has(panel))
        controls.mdiDetail[panel].setVisible(false);
}
