#include "detail_panel.h"

#include "input/clsKeyin.h"
#include "shell/members/members.h"
#include "shell/text/calculator.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/windows/grid_routines.h"
#include "shell/windows/status_bar.h"

#include "platform/system/system.h"

namespace Prices {

namespace {

constexpr int boxes = PriceFrame::NoteBox + 1;
constexpr Right::Path boxRights[boxes] = {Right::EditPriceLines, Right::EditPriceContents, Right::EditPriceUnits,
                                          Right::EditCostPrices, Right::EditPriceNotes};

PriceRow::Column columnOfBox(int box)
{
    return PriceRow::Column(PriceRow::Name + box);
}

PriceRow::Column columnOfCell(int row, int col)
{
    return PriceRow::Column(PriceRow::price(row - 1) + col - PriceFrame::PriceCell);
}

// A 0 that was typed stays, so that it can be told from a price that is missing.
QString typedNumber(const QString &text)
{
    return basQuillon::IsBlankZero(text) ? text : shownNumber(text);
}

// A formula is taken whole; the estimate that gets it works it out. Only a cell that shows a percentage takes one, and
// there "85" means 85%, unless it can only be a price. Nothing comes back for what is none of them.
std::optional<QString> typedAmount(const QString &typed, const QString &before)
{
    constexpr double mostPercent = 100; // of the list price
    if (const QString formula = basQuillon::plainFormula(typed); formula.startsWith(u'='))
        return basQuillon::canCalculate(formula.mid(1)) ? std::optional(formula) : std::nullopt;
    if (!before.endsWith(u'%'))
        return typedNumber(typed);
    const bool isPercent = typed.trimmed().endsWith(u'%');
    const QString number = isPercent ? typed.trimmed().chopped(1) : typed.trimmed();
    if (number.isEmpty() && !isPercent)
        return QString();
    if (!isNumeric(number))
        return {};
    return isPercent || leadingNumber(number) <= mostPercent ? number + u'%' : typedNumber(number);
}

FieldMode amountMode(const QString &shown)
{
    return shown.endsWith(u'%') || shown.startsWith(u'=') ? FieldMode::Alphanumeric : FieldMode::Number;
}

}

DetailPanel::DetailPanel(PriceFrame &window, PriceBook &prices, PriceView &rows)
    : frame(window), lines(window.spdUnitPrice), book(prices), view(rows)
{
    passTyping(frame.txtRegUnit.on);
    frame.txtRegUnit.on.gotFocus = {this, &DetailPanel::enterBox};
    frame.txtRegUnit.on.lostFocus = {this, &DetailPanel::leaveBox};
    frame.txtRegUnit.on.keyDown = {this, &DetailPanel::boxKey};
    frame.txtRegUnit.on.keyPress = [this](int box, char16_t &typed) {
        typeFigure(frame.txtRegUnit[box], typed, book, boxRights[box]);
    };

    passTyping(frame.txtUnitPrice.on);
    frame.txtUnitPrice.on.gotFocus = {this, &DetailPanel::enterCell};
    frame.txtUnitPrice.on.lostFocus = {this, &DetailPanel::leaveCells};
    frame.txtUnitPrice.on.keyDown = {this, &DetailPanel::cellKey};
    frame.txtUnitPrice.on.keyPress = [this](char16_t &typed) {
        typeFigure(frame.txtUnitPrice, typed, book, Right::EditPrices);
    };
    lines.on.mouseDown = [this] {
        if (lines.mouseRow() >= 1)
            edit({lines.mouseRow(), std::max<int>(lines.mouseCol(), PriceFrame::PriceCell)});
    };
    lines.on.resize = [this] {
        if (frame.txtUnitPrice.visible())
            basQuillon::fitCellEditor(lines, frame.txtUnitPrice);
    };
}

void DetailPanel::open()
{
    row = book.CurRow();
    isTouched = false;
    const PriceRow stored = book.currentRow();
    for (int box = 0; box < boxes; ++box)
        frame.txtRegUnit[box].setText(shownText(stored, columnOfBox(box)));
    const bool showsCost = basQuillon::ChergeProtect(Right::ShowPriceCosts) == Access::Allowed;
    frame.Label1[PriceFrame::CostBox].setVisible(showsCost);
    frame.txtRegUnit[PriceFrame::CostBox].setVisible(showsCost);
    for (int line = 1; line <= priceLines; ++line)
        for (int col = PriceFrame::PriceCell; col <= PriceFrame::DateCell; ++col)
            lines.setText(line, col, shownText(stored, columnOfCell(line, col)));
    frame.lineCells.undoCls();
    frame.boxHistory.undoCls();
    frame.pctDetail.setVisible(true);
    frame.pctDetail.toFront();
    frame.txtRegUnit[PriceFrame::NameBox].setFocus();
}

DetailTexts DetailPanel::texts() const
{
    DetailTexts typed;
    for (int box = 0; box < boxes; ++box)
        typed[columnOfBox(box)] = frame.txtRegUnit[box].text();
    for (int line = 1; line <= priceLines; ++line)
        for (int col = PriceFrame::PriceCell; col <= PriceFrame::DateCell; ++col)
            typed[columnOfCell(line, col)] = lines.text(line, col);
    return typed;
}

void DetailPanel::dt2ud()
{
    if (!frame.pctDetail.visible())
        return;
    for (int box = 0; box < boxes; ++box)
        leaveBox(box);
    takeCell();
    if (isTouched)
        book.storeEntered(row, withChanges(book.list().rowOrBlank(row), texts()));

    frame.pctDetail.setVisible(false);
    frame.txtUnitPrice.setVisible(false);
    frame.focusGrid();
    if (isTouched)
        book.keep();
    view.refresh();
}

// What was mistyped does not go into the list.
void DetailPanel::leaveByEscape()
{
    if (!keyin().takeBack())
        dt2ud();
}

void DetailPanel::retrace(History way)
{
    if (frame.activeControl() != &frame.txtUnitPrice) {
        auto &box = static_cast<TextBox &>(*frame.activeControl());
        leaveBox(box.index());
        way == History::Undo ? frame.boxHistory.mnuUndo() : frame.boxHistory.mnuRedo();
        if (frame.activeControl() == &box)
            enterBox(box.index());
        return;
    }
    takeCell();
    frame.nextRow = edited.row;
    frame.nextCol = edited.col;
    way == History::Undo ? frame.lineCells.mnuUndo() : frame.lineCells.mnuRedo();
    edit({frame.nextRow, frame.nextCol});
}

// ------------------------------------------------------------------------------------------------ boxes

void DetailPanel::enterBox(int box)
{
    attachInput(frame.txtRegUnit[box], book, boxRights[box],
                box == PriceFrame::CostBox ? amountMode(frame.txtRegUnit[box].text()) : FieldMode::Ime);
}

void DetailPanel::leaveBox(int box)
{
    TextBox &left = frame.txtRegUnit[box];
    const QString before = keyin().PreData();
    if (!detachInput(left) || left.text() == before)
        return;
    if (box == PriceFrame::CostBox) {
        const QString typed = left.text();
        const std::optional<QString> amount = typedAmount(typed, before);
        left.setText(amount.value_or(before));
        if (!amount)
            return refuse(typed);
    }
    isTouched = true;
    frame.boxHistory.UndoPush(box, before);
}

void DetailPanel::boxKey(int box, Key &key)
{
    keyin().Down(key);
    const bool isTab = key.code == Keys::Tab;
    const bool goesUp = key.code == Keys::Up || (isTab && key.shift & Keys::Shift);
    if (!isOneOf(key.code, Keys::Escape, Keys::Enter, Keys::Tab, Keys::Up, Keys::Down))
        return;
    if (key.code == Keys::Escape)
        leaveByEscape();
    else if (key.code == Keys::Up && box == PriceFrame::NameBox)
        dt2ud();
    else if (goesUp && box == PriceFrame::NameBox) // Tab goes round, in both directions.
        edit({priceLines, PriceFrame::DateCell});
    else if (!goesUp && box == PriceFrame::NoteBox)
        edit({});
    else
        boxBeside(box, goesUp ? -1 : 1).setFocus();
    key.code = Keys::None;
}

TextBox &DetailPanel::boxBeside(int box, int step)
{
    TextBox &next = frame.txtRegUnit[box + step];
    return next.visible() ? next : boxBeside(box + step, step);
}

// ------------------------------------------------------------------------------------------------ price lines

void DetailPanel::edit(Cell cell)
{
    takeCell();
    edited = cell;
    frame.nextRow = cell.row;
    frame.nextCol = cell.col;
    frame.txtUnitPrice.setAlign(cell.col == PriceFrame::PriceCell ? Align::Right : Align::Left);
    frame.lineCells.InputDisp(clsSpread::Scrolling::None);
    if (frame.txtUnitPrice.hasFocus()) {
        enterCell();
        if (cell.col != PriceFrame::DateCell) // The caret of the cell before means nothing here.
            frame.txtUnitPrice.selectAll();
    }
    else
        frame.txtUnitPrice.setFocus();
}

void DetailPanel::enterCell()
{
    constexpr int shortestDate = 8;
    const QString date = lines.text(edited.row, PriceFrame::DateCell);
    if (mayType(book, Right::EditPrices) && (!isDate(date) || date.size() < shortestDate)) {
        lines.setText(edited.row, PriceFrame::DateCell, format(now(), "yyyy/mm/dd"));
        frame.txtUnitPrice.setText(lines.text(edited.row, edited.col));
    }
    const FieldMode mode = edited.col == PriceFrame::PriceCell    ? amountMode(lines.text(edited.row, edited.col))
                           : edited.col == PriceFrame::PersonCell ? FieldMode::Ime
                                                                  : FieldMode::Date;
    attachInput(frame.txtUnitPrice, book, Right::EditPrices, mode);
}

void DetailPanel::takeCell()
{
    if (!detachInput(frame.txtUnitPrice))
        return;
    const QString typed = frame.txtUnitPrice.text();
    if (edited.col == PriceFrame::DateCell && !isDate(typed)) {
        basQuillon::StatusMessage(frame, typed + " という日付はありません");
        return beep();
    }
    const QString before = lines.text(edited.row, edited.col);
    const std::optional<QString> text =
        edited.col == PriceFrame::PriceCell ? typedAmount(typed, before) : std::optional(typed);
    if (!text)
        return refuse(typed);
    if (*text == before)
        return;
    isTouched = true;
    frame.lineCells.UndoPush(clsSpread::Change::Cell, edited.row, edited.col);
    lines.setText(edited.row, edited.col, *text);
}

// When only another window has come to the front, the editor waits where it is.
void DetailPanel::leaveCells()
{
    takeCell();
    if (frame.activeControl() != &frame.txtUnitPrice)
        frame.txtUnitPrice.setVisible(false);
}

void DetailPanel::refuse(const QString &amount)
{
    basQuillon::StatusMessage(frame, "「" + amount + "」は計算できないので、前のままです");
    beep();
}

std::optional<DetailPanel::Cell> DetailPanel::neighbour(const Key &key) const
{
    constexpr int across = PriceFrame::DateCell;
    const int along = key.shift & Keys::Shift ? -1 : 1;
    const int step = key.code == Keys::Up ? -across : key.code == Keys::Down ? across : along;
    const int place = (edited.row - 1) * across + edited.col - 1 + step;
    if (place < 0 || place >= priceLines * across)
        return {};
    return Cell{place / across + 1, place % across + 1};
}

void DetailPanel::cellKey(Key &key)
{
    keyin().Down(key);
    if (!isOneOf(key.code, Keys::Escape, Keys::Enter, Keys::Tab, Keys::Up, Keys::Down))
        return;
    const bool isTab = key.code == Keys::Tab;
    if (key.code == Keys::Escape)
        leaveByEscape();
    else if (const std::optional<Cell> next = neighbour(key))
        edit(*next);
    else if (key.code == Keys::Up || (isTab && key.shift & Keys::Shift))
        frame.txtRegUnit[PriceFrame::NoteBox].setFocus();
    else if (isTab)
        frame.txtRegUnit[PriceFrame::NameBox].setFocus();
    key.code = Keys::None;
}

}
