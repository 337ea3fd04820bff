#include "price_view.h"

#include "menu_state.h"

#include "pricelist/prices/row_texts.h"
#include "shell/members/members.h"
#include "shell/windows/grid_routines.h"

#include <numeric>

namespace Prices {

namespace {

constexpr double scrollBar = 250;
constexpr double edges = 30; // The grid's frame takes so much, across and down.

// To the grid, 0 means its own colour.
Color visible(Color colour)
{
    return colour == Black ? 1 : colour;
}

}

PriceView::PriceView(PriceFrame &window, PriceBook &prices, const Father &estimate)
    : frame(window), grid(window.spdPriceList), book(prices), father(estimate)
{
    frame.resized = [this] { refresh(); };
    frame.mnuUnit.on.click = [this] { toggle(frame.mnuUnit); };
    frame.mnuItemTree.on.click = [this] { toggle(frame.mnuItemTree); };
    frame.mnuColFix.on.click = [this] { toggle(frame.mnuColFix); };
    grid.on.collapse = [this](int heading) {
        outline.toggled(heading);
        if (const int hiding = outline.foldedInto(book.CurRow()))
            moveTo(hiding);
    };
}

void PriceView::toggle(MenuItem &item)
{
    item.setChecked(!item.checked());
    refresh();
}

void PriceView::refresh()
try {
    const OnError report;
    const std::pair now{book.level(), book.level() == Level::Items ? 0 : book.list().number};
    const bool isOtherList = std::exchange(shown, now) != now;
    if (isOtherList) {
        anchor = 0;
        frame.listCells.undoCls();
    }
    {
        const Grid::Frozen frozen(grid);
        PbLayout();
        book.level() == Level::Items ? ShowItems() : ShowNames();
        outline.unfoldTo(book.CurRow());
    }
    if (isOtherList)
        grid.setTopRow(std::max(1, book.CurRow() - visibleRows() / 2));
    selline();
    showStatus();
}
catch (const Leave &) {
}

void PriceView::showMenus()
{
    MenuChecked(frame, book, father);
}

void PriceView::showStatus()
{
    switch (frame.editing()) {
    case PriceFrame::Editing::Detail: return frame.StatusDisp("詳細入力");
    case PriceFrame::Editing::ItemName: return frame.StatusDisp("項目名称の入力");
    case PriceFrame::Editing::LineNames: return frame.StatusDisp("優先単価行の名前の入力");
    case PriceFrame::Editing::Nothing:
        frame.StatusDisp(book.isReadOnly() ? book.told("現在単価ﾘｽﾄは書込み禁止です").replace(u'\r', u'　')
                                           : nameOf(book.level()));
    }
}

// ------------------------------------------------------------------------------------------------ layout

int PriceView::markColumn() const
{
    return book.level() == Level::Items ? int(PriceFrame::ItemMarkColumn) : int(PriceFrame::MarkColumn);
}

int PriceView::visibleRows() const
{
    return std::max(1, int((grid.height() - edges) / grid.rowHeight(0)) - 1);
}

double PriceView::layOutLabels()
{
    constexpr double margin = 60;
    const double line = frame.textHeight("A");
    QStringList titles;
    if (book.level() != Level::Items)
        titles += "項目:" + book.item().name.text();
    if (book.level() == Level::SubList)
        titles +=
            (book.linkRow().link()->kind == Link::Variants ? "名称:" : "ｽﾎﾟﾝｻｰ:") + book.linkRow()[PriceRow::Name];
    for (Label &label : frame.itemName.each()) {
        label.setCaption(titles.value(label.index()).replace('&', "&&"));
        label.place({margin, (0.2 + 1.4 * label.index()) * line, std::max(0.0, frame.innerWidth() - margin), line});
        label.setVisible(label.index() < titles.size());
    }
    return 1.4 * line * double(titles.size());
}

void PriceView::PbLayout()
{
    const double labels = layOutLabels();
    const double top = frame.pctPriceLine.visible() ? frame.pctPriceLine.height() : labels;
    const double bottom = frame.pctDetail.visible() ? frame.pctDetail.top() : frame.pctClient.innerHeight();
    grid.place({0, top, frame.pctClient.innerWidth(), std::max(0.0, bottom - top)});

    const bool items = book.level() == Level::Items;
    const double rowHeight = 1.4 * frame.textHeight("A");
    grid.setRowHeight(0, rowHeight);
    grid.setRows(std::max(book.RowCount() + 2, visibleRows() + 1));
    grid.setRowHeights(rowHeight);
    const auto maySeeCosts = [] { return basQuillon::ChergeProtect(Right::ShowPriceCosts) == Access::Allowed; };
    grid.setCols(items || !frame.mnuUnit.checked() ? 4 : maySeeCosts() ? 6 : 5);
    grid.setFixedCols(markColumn() + 1);
    grid.setTreeCol(items && frame.mnuItemTree.checked() ? PriceFrame::TreeColumn : -1);
    outline.show(items && frame.mnuItemTree.checked() ? book.index().items.all() : QList<PriceItem>());
    grid.setUserResizing(!frame.mnuColFix.checked());
    grid.setScrollBars(frame.mnuColFix.checked() ? Bars::Vertical : Bars::Both);
    fitColumns();

    grid.cells(0, 0, grid.rows() - 1, grid.cols() - 1).clear().align(Align::Right).fore(0).back(0).bold(false);
    grid.cells(0, 0, 0, grid.cols() - 1).align(Align::Center);
    grid.cells(1, markColumn(), grid.rows() - 1, markColumn()).align(Align::Center);
}

// The name takes what the other columns leave.
void PriceView::fitColumns()
{
    const bool items = book.level() == Level::Items;
    const double digit = frame.textWidth("8");
    const double tree = frame.mnuItemTree.checked() ? outline.width() : 0;
    QList<double> widths{2 * digit, 5 * digit, 0, 12 * digit};
    if (items)
        widths = {tree, 2 * digit, 10 * digit, 0};
    else if (frame.mnuUnit.checked())
        widths = {2 * digit, 5 * digit, 0, 5 * digit, 12 * digit, 12 * digit};
    widths.resize(grid.cols());

    const double reserve = grid.rows() > visibleRows() + 1 ? scrollBar : 0;
    const double others = std::accumulate(widths.begin(), widths.end(), reserve + edges);
    widths[items ? int(PriceFrame::ItemNameColumn) : int(PriceFrame::NameColumn)] =
        std::max(4 * digit, grid.width() - others);

    // Widths that the user has set are kept for as long as the columns mean the same.
    const bool areOtherColumns = std::exchange(fitted, {items, grid.cols()}) != std::pair(items, grid.cols());
    for (int col = 0; col < grid.cols(); ++col)
        if (frame.mnuColFix.checked() || areOtherColumns || col == 0)
            grid.setColWidth(col, widths[col]);
}

// ------------------------------------------------------------------------------------------------ rows

void PriceView::ShowItems()
{
    const PriceTable<PriceItem> &items = book.index().items;
    const QStringList numbers = ItemNumberTexts(items.all());
    grid.cells(0, 0, 0, grid.cols() - 1).setClip("\t\t番号\t名称");
    grid.cells(1, PriceFrame::ItemNameColumn, grid.rows() - 1, PriceFrame::ItemNameColumn).align(Align::Left);
    for (int row = 1; row <= items.count(); ++row) {
        grid.setText(row, PriceFrame::ItemMarkColumn, book.markedLine(row) ? ">" : "");
        grid.cells(row, PriceFrame::ItemNumberColumn).text(numbers[row - 1]).bold(items[row].isHeading());
        grid.cells(row, PriceFrame::ItemNameColumn).text(items[row].name.text()).bold(items[row].isHeading());
    }
}

void PriceView::ShowNames()
{
    const bool withUnit = frame.mnuUnit.checked();
    const int last = grid.rows() - 1;
    const auto isNamed = [this](int line) { return !book.index().lineNames[size_t(line)].isEmpty(); };
    const bool hasChoice = book.udPos > 0 || isNamed(0) || isNamed(1) || isNamed(2);
    const QStringList titles{"*", "番号", "名称", hasChoice ? book.lineName(book.udPos) : "単価"};
    grid.cells(0, 0, 0, grid.cols() - 1)
        .setClip((withUnit ? titles.mid(0, 3) + QStringList{"単位", titles[3], "原価"} : titles).join(u'\t'));
    grid.cells(1, PriceFrame::NameColumn, last, PriceFrame::NameColumn).align(Align::Left);
    if (withUnit)
        grid.cells(1, PriceFrame::UnitColumn, last, PriceFrame::UnitColumn).align(Align::Center);
    for (int row = 1; row <= book.RowCount(); ++row) {
        const RowTexts texts = udDump(book, row);
        QStringList cells{texts.mark, texts.number, texts.name};
        if (!texts.linkSign.isEmpty())
            cells += texts.linkSign;
        else
            cells += withUnit ? QStringList{texts.unit, texts.price, texts.cost} : QStringList{texts.price};
        for (int col = 0; col < std::min(int(cells.size()), grid.cols()); ++col)
            grid.setText(row, col, cells[col]);
        if (texts.back != White || texts.fore != Black)
            grid.cells(row, 1, row, grid.cols() - 1).back(visible(texts.back)).fore(visible(texts.fore));
    }
}

// ------------------------------------------------------------------------------------------------ cursor

void PriceView::selline()
{
    const int row = book.CurRow();
    if (anchor > book.RowCount() + 1 || anchor == row)
        anchor = 0;
    upwards &= anchor != 0;
    const bool isTyping = frame.editing() == PriceFrame::Editing::ItemName;
    grid.setHighlight(!isTyping);
    if (isTyping)
        grid.select(row, PriceFrame::ItemNameColumn, row, PriceFrame::ItemNameColumn);
    else
        grid.select(anchor ? anchor : row, 0, row, grid.cols() - 1);
    grid.reveal(row, grid.leftCol());
    placeEditor();
    showMenus();
}

// The editor stays open while its cell is scrolled out of sight.
void PriceView::placeEditor()
{
    if (!frame.txtPrice.visible())
        return;
    basQuillon::fitCellEditor(grid, frame.txtPrice);
    if (!grid.isVisible(grid.row(), grid.col()))
        frame.txtPrice.setTop(grid.height());
}

RowRange PriceView::selection() const
{
    const int other = anchor ? anchor : book.CurRow();
    return {std::min(other, book.CurRow()), std::abs(other - book.CurRow()) + 1};
}

QList<int> PriceView::selectedRows() const
{
    QList<int> rows;
    const RowRange range = selection();
    for (int row = range.first; row < range.first + range.count && row <= book.RowCount(); ++row)
        if (!outline.foldedInto(row))
            rows += row;
    return rows;
}

int PriceView::foldedInSelection() const
{
    int folded = 0;
    const RowRange rows = selection();
    for (int row = rows.first; row < rows.first + rows.count; ++row)
        folded += outline.foldedInto(row) > 0;
    return folded;
}

QString PriceView::revealSelection()
{
    const int folded = foldedInSelection();
    if (folded == 0)
        return {};
    const RowRange rows = selection();
    for (int row = rows.first; row < rows.first + rows.count; ++row)
        outline.unfoldTo(row);
    selline();
    return QString("閉じた見出しの中の%1件も選択されています。").arg(folded);
}

void PriceView::select(RowRange rows)
{
    book.SetCurRow(rows.first);
    anchor = rows.first + std::max(rows.count, 1) - 1;
    upwards = false;
}

void PriceView::moveTo(int row)
{
    book.SetCurRow(row);
    anchor = 0;
    selline();
}

void PriceView::extendTo(int row)
{
    if (anchor == 0)
        anchor = book.CurRow();
    book.SetCurRow(row);
    upwards = book.CurRow() < anchor;
    selline();
}

// Rows that are folded away are passed over.
int PriceView::rowFrom(int row, int steps) const
{
    const int direction = steps < 0 ? -1 : 1;
    const int last = book.RowCount() + (std::abs(steps) == 1 ? 1 : 0);
    for (int next = row + direction; steps != 0 && next >= 1 && (direction < 0 || next <= last); next += direction) {
        if (outline.foldedInto(next))
            continue;
        row = next;
        steps -= direction;
    }
    return row;
}

bool PriceView::move(const Key &key)
{
    const int page = std::max(2, visibleRows() - 1);
    int target = 0;
    switch (key.code) {
    case Keys::Up: target = rowFrom(book.CurRow(), -1); break;
    case Keys::Down: target = rowFrom(book.CurRow(), 1); break;
    case Keys::PageUp: target = rowFrom(book.CurRow(), -page); break;
    case Keys::PageDown: target = rowFrom(book.CurRow(), page); break;
    case Keys::Home: moveTo(1); return true;
    case Keys::End: moveTo(rowFrom(1, std::max(2, book.RowCount()))); return true;
    case Keys::Left:
    case Keys::Right: return true;
    default: return false;
    }
    if (key.shift & Keys::Shift)
        extendTo(target);
    else
        moveTo(target);
    return true;
}

}
