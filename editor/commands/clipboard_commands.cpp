#include "clipboard_commands.h"

#include "document/data/formula.h"
#include "document/view/rows.h"
#include "document/view/sheet_table.h"
#include "editor/exchange/clipboard_lines.h"
#include "editor/exchange/table_text.h"
#include "editor/exchange/table_words.h"
#include "editor/rules/cell_entry.h"
#include "input/clsKeyin.h"
#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "platform/values/foreign_text.h"
#include "shell/members/members.h"
#include "shell/text/change_account.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <ranges>

namespace {

QString called(const clsEstData &sheet, const Cell &cell)
{
    QString text;
    for (const Side side : {cell.side, Side::Estimate}) // Costs seldom have texts of their own.
        for (const QString &each : {sheet.Name(cell.line, side), sheet.Form(cell.line, side)})
            text = text.isEmpty() ? each : text;
    return QString("%1行目「%2」").arg(cell.line).arg(text);
}

bool holdsFigures(const LineBlock &table)
{
    return std::ranges::any_of(table.lines, [](const LineBlock::Line &line) {
        return !basQuillon::IsBlankZero(line.side.estimate.peace) || !basQuillon::IsBlankZero(line.side.estimate.price);
    });
}

bool takes(const clsEstData &sheet, const Cell &cell, const QString &text)
{
    const auto obstacle = cell.obstacle(sheet);
    return obstacle == Cell::Obstacle::None || (obstacle == Cell::Obstacle::LumpSum && figureIn(text) == Money(1));
}

bool holdsFormula(const clsEstData &sheet, int line, DataColumn column, Side side)
{
    return sheet.Data(line, column, side).text().startsWith(u'=');
}

// The heading knows its column. At a line whose price can't be typed the cursor stands at the amount.
SheetTable::Slot slotOf(const CopiedCells &copied, SheetTable::Slot cursor)
{
    const auto kind = columnKind(copied.heading.value_or(QString()));
    const auto hasSecond = [](const QStringList &row) { return figureIn(row.value(1)).has_value(); };
    const bool areTwo = std::ranges::any_of(copied.rows, hasSecond);
    const bool arePrices = kind == DataColumn::Price || (cursor == SheetTable::Amount && (copied.heading || areTwo));
    return kind == DataColumn::Amount                ? SheetTable::Amount
           : kind == DataColumn::Quantity && !areTwo ? SheetTable::Quantity
           : arePrices                               ? SheetTable::Price
                                                     : cursor;
}

// A lump sum has its amount typed, whichever of both somebody pastes from there down. Other lines take only prices.
bool mayBePrices(const clsEstData &sheet, const Cell &first, const QList<QStringList> &rows)
{
    return std::ranges::any_of(rows, [&, line = first.line - 1](const QStringList &row) mutable {
        return ++line <= sheet.numEnd() && figureIn(row.first()) && isItem(sheet, first, line) &&
               !showsAmountOnly(sheet, line, first.side, first.column.part) &&
               !basQuillon::IsBlankZero(sheet.peace(line, first.side)) &&
               basQuillon::IsBlankZero(sheet.price(line, first.side));
    });
}

// Who wants the prices goes to their column, but may have copied the quantities beside them.
bool repeatsQuantity(const clsEstData &sheet, const Cell &cell, const QStringList &figures)
{
    const Value stored = sheet.eData(cell.line, {DataColumn::Quantity, cell.column.part}, cell.side);
    const Money quantity = basQuillon::ToCurrency(stored);
    const auto next = figureIn(figures.value(1));
    const bool isPrice = next && abs(quantity * quantity - *next) >= 1; // Else the first may be one as well.
    return cell.slot == SheetTable::Price && quantity && figureIn(figures.first()) == quantity && isPrice;
}

// The lines that formulas may read
struct ReadLines {
    ReadLines(const clsEstData &sheet, int first, int count)
    {
        for (int line = first; line < first + count; ++line)
            if (sheet.kind(line).showsSum())
                sums.push_back(line);
            else if (!sheet.holdsTextOnly(line, 0))
                items.push_back(line);
    }

    std::vector<int> items, sums;
};

// Whatever read lines that a table has replaced reads its sums for theirs, also for a lone item, and else its items if
// they are as many.
void followReplaced(clsEstData &sheet, const ReadLines &before, const LineReferences::Origin &then,
                    const ReadLines &now)
{
    const auto follow = [&](const std::vector<int> &old, const std::vector<int> &lines) {
        for (size_t end = 1; end <= std::min(old.size(), lines.size()); ++end)
            LineReferences::takePlace(sheet, lines[lines.size() - end], then.lines[size_t(old[old.size() - end])]);
    };
    follow(before.sums, now.sums);
    if (before.items.size() == now.items.size())
        follow(before.items, now.items);
    else if (before.items.size() == 1 && before.sums.empty())
        follow(before.items, now.sums);
}

// The next sum below lines that arrive. It should take in all of them, or none.
class SumBelow {
public:
    SumBelow(const clsEstData &of, int line) : sheet(of), first(line), at(line)
    {
        while (at <= sheet.numEnd() && !sheet.kind(at).showsSum())
            ++at;
        before = at <= sheet.numEnd() ? sheet.MidleAmount(at, Side::Estimate) : Money();
    }

    QString remark(int count) const // so many have arrived
    {
        const int now = at + count;
        const Money more = now <= sheet.numEnd() ? sheet.MidleAmount(now, Side::Estimate) - before : Money();
        Money all;
        for (int line = first; line < first + count; ++line)
            all += sheet.kind(line).showsSum() ? Money() : sheet.LTotal(line, Side::Estimate);
        return !more || more == all ? QString()
                                    : QString("　下の「%1」に入ったのは、その一部（%2円）だけです")
                                          .arg(sheet.Name(now, Side::Estimate), basQuillon::toldAmount(more));
    }

private:
    const clsEstData &sheet;
    const int first;
    int at;
    Money before;
};

}

ClipboardCommands::ClipboardCommands(const EstimateParts &parts, Editors &boxes, LineCommands &lineCommands)
    : EstimateParts(parts), editors(boxes), lines(lineCommands)
{
    EditMenu &edit = window.menus.edit;
    edit.mnuCut.on.click = {this, &ClipboardCommands::mnuCut_Click};
    edit.mnuCopy.on.click = {this, &ClipboardCommands::mnuCopy_Click};
    edit.mnuPaste.on.click = {this, &ClipboardCommands::mnuPaste_Click};
}

void ClipboardCommands::mnuCopy_Click()
{
    if (cEst.lock.isHeld())
        return;
    const bool isOnlyRead = cEst.flags.Locked && panels.hasSelection();
    if (isOnlyRead && as<DocumentWindow>(&window)->catchUp() == News::Arrived)
        return notices.refuse("他の端末で変更されていたので、読み直しました。\rもう一度選んでからコピーしてください",
                              "コピー");
    const Notices::Passing copying(notices, "コピー");
    if (panels.hasSelection())
        runner.run({.name = "mnuCopy_Click", .changes = false, .right = std::nullopt}, [this] {
            const Copied copied = DBcopy(LineCommands::Way::Copy);
            Clipboard::setText(copied.text, copied.mark);
        });
    else
        Clipboard::setText(selectedText());
}

void ClipboardCommands::mnuCut_Click()
{
    if (protection.Protect() || cEst.lock.isHeld())
        return;
    if (panels.hasSelection()) {
        notices.hint("切り取り");
        const Copied taken = DBcopy(LineCommands::Way::Move);
        if (!lines.remove(LineCommands::Removal::Move))
            return;
        Clipboard::setText(taken.text, taken.mark);
        cut = {taken.mark, cEst.history.steps()};
        return;
    }
    const Notices::Passing cutting(notices, "切り取り");
    Clipboard::setText(selectedText());
    editors.paste({});
}

void ClipboardCommands::mnuPaste_Click()
{
    if (protection.Protect() || !Clipboard::hasText() || cEst.lock.isHeld())
        return;
    const QString text = Clipboard::text();
    if (text.isEmpty())
        return notices.lastWord("コピー元のプログラムが応答しないため、貼り付けできません");
    if (!panels.isOnSheet() && text.trimmed().contains(u'\n'))
        return notices.refuse("表紙の項目に入るのは1行だけです。\r表は内訳書に貼り付けてください", "貼り付け");
    if (!panels.isOnSheet())
        return pasteText(text);
    if (editors.isInstead()) // What was copied is meant for the amount that was clicked, and this is the price.
        return beep();
    const SheetTable::Slot column = panels.cursorCell().slot;
    if (TableText::isTable(text)) {
        const bool isAtFigures = column >= SheetTable::Quantity && column <= SheetTable::Amount;
        if (!isAtFigures || ClipboardLines::kept(Clipboard::mark()))
            return pasteTable(text);
        const CopiedCells below = belowHeadings(TableText::rows(text));
        const auto figures = figuresIn(below.rows);
        if (!figures)
            return pasteTable(text);
        return runner.run({.name = "mnuPaste_Click", .changes = true, .right = std::nullopt}, [&] {
            pasteCells({*figures, below.heading, below.headings, below.pages});
        });
    }

    QStringList rows = text.split("\r\n");
    while (rows.size() > 1 && rows.last().isEmpty())
        rows.removeLast();
    const bool mayBeOneText = column == SheetTable::Specification || column == SheetTable::Note;
    const QString question =
        "%1行あります。この欄から下へ、1行に一つずつ入れますか\r「いいえ」では、この欄に続けて入れます";
    const std::optional<bool> areLines = rows.size() == 1 ? false
                                         : mayBeOneText   ? notices.choose(question.arg(rows.size()), "貼り付け")
                                                          : std::optional(true);
    if (!areLines)
        return;
    if (!*areLines)
        pasteText(rows.join(u' '));
    else if (column == SheetTable::Name)
        runner.run({.name = "mnuPaste_Click", .changes = true, .right = protection.toInsertLines()},
                   [&] { pasteNames(rows); });
    else
        runner.run({.name = "mnuPaste_Click", .changes = true, .right = std::nullopt}, [&] {
            const QList<QStringList> cells = TableText::rows(rows.join("\r\n") + "\r\n"); // One may have several lines.
            pasteCells(mayBeOneText ? CopiedCells{cells} : belowHeadings(cells));
        });
}

void ClipboardCommands::pasteText(const QString &text)
{
    const Notices::Passing pasting(notices, "貼り付け");
    editors.paste(text);
    if (!keyin().remark.isEmpty())
        notices.lastWord(keyin().remark);
}

// They are no table, or flats that are called 101 and 102 would be figures.
void ClipboardCommands::pasteNames(const QStringList &names)
{
    LineBlock block;
    for (const QString &name : names)
        block.lines.emplace_back().side.estimate.name = ForeignText::ofCell(name.trimmed());
    if (mayEnter(block) && put(block, panels.line()))
        notices.lastWord(QString("%1行が入りました").arg(names.size()));
}

void ClipboardCommands::pasteTable(const QString &text)
{
    runner.run({.name = "mnuPaste_Click", .changes = true, .right = protection.toInsertLines()},
               [&] { pasteLines(text, Clipboard::mark()); });
}

void ClipboardCommands::drop(int panel, const QString &text)
{
    if (!TableText::isTable(text) || protection.Protect() || cEst.lock.isHeld())
        return;
    const int row = window.DB[panel].mouseRow();
    runner.run({.name = "drop", .changes = true, .right = protection.toInsertLines()}, [&] {
        panels.makeCurrent(panel);
        if (row > 0)
            panels.grid().setRow(row);
        panels.unselect();
        pasteLines(text);
    });
}

// A copy is what the sheet shows, that of one part or of all. Lines that are cut leave all parts, and take all along.
ClipboardCommands::Copied ClipboardCommands::DBcopy(LineCommands::Way way) const
{
    using enum ClipboardLines::Formulas;
    const SelectedLines selected = panels.selection();
    const clsEstMdi &view = panels.view();
    const bool showsOnePart = panels.sheet().Bnum > 0 && view.Bdsp == PartDisplay::Standard;
    clsEstMdi shown = view;
    shown.gk = view.gk && basQuillon::mayTakeCostsOut(protection.EstTyp());
    const QString text =
        ClipboardLines::write(cEst, shown, selected.first, selected.last, panels.mnuEcal ? AsTyped : Calculated);
    auto block = lines.take(cEst, selected.sheet, selected.first, selected.count(), way);
    if (block && showsOnePart && way == LineCommands::Way::Copy)
        block->onlyPart = view.Bpos;
    return {text, block ? ClipboardLines::keep(std::move(*block)) : QByteArray()};
}

QString ClipboardCommands::selectedText() const
{
    const auto *const box = dynamic_cast<const TextBox *>(window.activeControl());
    return box ? box->selText() : QString();
}

// Cells of a spreadsheet go down and to the right from the cursor.
void ClipboardCommands::pasteCells(const CopiedCells &copied)
{
    notices.hint("貼り付け");
    const clsEstData &sheet = panels.sheet();
    const clsEstMdi &view = panels.view();
    const auto cellAt = [&](int line, int col) { return Cell(sheet, view, rowOf(line, sideOf(view.DBrow)), col); };
    const auto &[rows, heading, headings, pages] = copied;
    Cell first = cellAt(panels.line(), view.DBcol);
    const bool isStandard = first.display == PartDisplay::Standard; // Else the columns are those of parts.
    if (isStandard)
        first = cellAt(first.line, slotOf(copied, first.slot));
    if (isStandard && !heading && first.slot == SheetTable::Amount && mayBePrices(sheet, first, rows)) {
        const auto arePrices =
            notices.choose("貼り付ける数字は単価ですか\r「いいえ」では、一式の行の金額だけが入ります", "貼り付け");
        if (!arePrices)
            return;
        first = *arePrices ? cellAt(first.line, SheetTable::Price) : first;
    }
    if (!mayFill(first, rows))
        return;
    std::map<int, QStringList> placed;
    if (pages.empty())
        placed = placeByItems(sheet, first, rows);
    else {
        const std::vector<PlacedRows> ways = waysToPlace(sheet, first, copied, headingsOfLists);
        placed = ways.front().rows;
        if (const auto line = ways.front().misfit)
            return notices.refuse("貼り付けていません。コピーした列の行が、ここの行と違います。\r" +
                                      called(sheet, cellAt(*line, first.col)) + "に「" +
                                      placed[*line].join(u' ').trimmed() + "」が当たります",
                                  "貼り付け");
        if (ways.size() > 1)
            return notices.refuse(
                "貼り付けていません。見出しの近くの空欄が、見出しの続きか、数字のない行か、分かりません。\r"
                "見出しを入れずに、見出しごとに最初の数字から下をコピーして、その数字の行に貼り付けてください",
                "貼り付け");
    }

    std::vector<std::pair<Cell, QString>> cells;
    for (const auto &[line, row] : placed) {
        const bool hasQuantity = repeatsQuantity(sheet, cellAt(line, first.col), row);
        for (int col = first.col; const QString &text : row.sliced(hasQuantity ? 1 : 0))
            cells.emplace_back(cellAt(line, col++), text);
    }
    if (!placed.empty() && placed.rbegin()->first - sheet.numEnd() > cEst.rack.room(sheet.id))
        return panels.tellFull(sheet.id);

    FigureAccount &account = runner.account("貼り付け");
    account.rest = "次の%1か所は、元のままです。";
    bool leavesCostQuantity = false;
    for (const auto &[cell, text] : cells) {
        const bool saysNothingNew = saysLumpSum(text) && sheet.isLumpSum(cell.line, cell.side);
        if (text.isEmpty() || (cell.kind == Cell::Quantity && saysNothingNew))
            continue;
        const auto counted =
            cell.kind == Cell::Quantity && !figureIn(text) && !saysLumpSum(text) ? countedUnitIn(text) : std::nullopt;
        const auto figure = figureIn(counted ? counted->quantity : text);
        if (isStandard && cell.slot == SheetTable::Amount && cell.col != first.col) { // It follows from those before.
            if (figure && abs(sheet.LTotal(cell.line, cell.side) - *figure) >= 1)
                account.leavesOut(called(sheet, cell), text);
            continue;
        }
        const bool isReadable = !cell.holdsFigure() || figure;
        const Value before = sheet.Data(cell.line, cell.column, cell.side);
        const bool isLess = cell.holdsFigure() && !before.isText() && before.money() < 0 && figure > Money() &&
                            calledBy(sheet.Name(cell.line, Side::Estimate)) == Called::Discount;
        const QString entry = cell.holdsFigure() && figure ? generalText(isLess ? -*figure : *figure) : text;
        CellEntry typed(cEst, panels.current(), cell);
        const Value quantity = sheet.Data(cell.line, {DataColumn::Quantity, cell.column.part}, cell.side);
        const bool isProduct = cell.slot == SheetTable::Amount && !basQuillon::IsBlankZero(quantity) &&
                               !showsAmountOnly(sheet, cell.line, cell.side, cell.column.part);
        if (!isReadable || isProduct || !takes(sheet, cell, text) ||
            holdsFormula(sheet, cell.line, cell.column, cell.side) || typed.store(entry) == CellEntry::Dropped)
            account.leavesOut(called(sheet, cell), text);
        leavesCostQuantity = leavesCostQuantity || typed.leavesCostQuantity();
    }
    if (leavesCostQuantity && protection.mayShowCosts())
        account.remark("原価の数量は、前のままです。");
    panels.sheetChanged(sheet.id);
    cEst.coverView->taxAdjust();
    panels.aim(first.row, first.col);
}

bool ClipboardCommands::mayFill(const Cell &first, const QList<QStringList> &rows)
{
    const clsEstData &sheet = panels.sheet();
    for (int col = first.col; col < first.col + int(rows.first().size()); ++col) {
        const Cell cell(sheet, panels.view(), first.row, col);
        const char *const feature = cell.holdsFigure() ? "数字の変更" : "貼り付け";
        if ((col == first.col || cell.slot != SheetTable::Amount) &&
            protection.refuses({cell.right(sheet, protection.EstTyp()), feature}))
            return false;
    }
    const auto readCosts = [](const QStringList &row) { return std::ranges::any_of(row, &Formula::readsCosts); };
    return std::ranges::none_of(rows, readCosts) || !protection.refuses(protection.toReadCosts());
}

// Copied lines were entered by somebody who may do so, but a table from elsewhere is entered by whoever pastes it.
bool ClipboardCommands::mayEnter(const LineBlock &table)
{
    const struct {
        DataColumn::Kind kind;
        Right::Column column;
        const char *feature;
    } cells[] = {{DataColumn::Name, Right::Column::Name, "名称の記入"},
                 {DataColumn::Specification, Right::Column::Content, "内容の記入"},
                 {DataColumn::Unit, Right::Column::Unit, "単位の記入"},
                 {DataColumn::Quantity, Right::Column::Quantity, "数量の記入"},
                 {DataColumn::Price, Right::Column::Price, "単価の記入"},
                 {DataColumn::Note, Right::Column::Amount, "備考の記入"}};
    return std::ranges::none_of(cells, [&](const auto &cell) {
        const auto fills = [&](const LineBlock::Line &line) {
            return !basQuillon::IsBlankZero(line.side.estimate.cell(cell.kind));
        };
        return std::ranges::any_of(table.lines, fills) &&
               protection.refuses(
                   {Right::EditCell(protection.EstTyp(), cell.column, Right::Row::Estimate), cell.feature});
    });
}

bool ClipboardCommands::put(const LineBlock &block, int line)
{
    if (!lines.put(block, line))
        return false;
    panels.dropUnnamedPart(panels.current()); // It waited for a name, and is now behind them.
    panels.aim(rowOf(line));
    return true;
}

// What the lines come to here is known when they are in, but the question is asked beside what it is about.
QString ClipboardCommands::questionAbout(const PastedTable &table, const SelectedLines &replaced)
{
    const clsEstData &sheet = panels.sheet();
    ToldRows lost;
    for (int line = replaced.first; line <= replaced.last; ++line)
        if (sheet.hasSheetBelow(line) || sheet.LTotal(line, Side::Cost))
            lost.add(sheet.Name(line, Side::Estimate), sheet.hasSheetBelow(line) ? "明細書" : "原価");
    LineRack::Result result = table.lines().put(cEst, sheet.id, replaced.first);
    if (result == LineRack::Full && cEst.rack.discard(sheet.id, replaced.first, replaced.count()) == LineRack::Done)
        result = table.lines().put(cEst, sheet.id, replaced.first);
    const QString question = result == LineRack::Done ? table.question(sheet, replaced.first) : QString();
    cEst.history.takeBack();
    if (lost.isEmpty())
        return question;
    return lost.below("選んだ行と入れ替えると、次の%1行の原価や明細書もなくなります。") + "\r\r" +
           (question.isEmpty() ? "このまま入れますか" : question);
}

// A table from another program takes the place of selected lines, as it does in a spreadsheet.
void ClipboardCommands::putTable(const PastedTable &table, const SelectedLines &replaced)
{
    clsEstData &sheet = panels.sheet();
    const int line = replaced.first, count = table.lines().count();
    const ReadLines before(sheet, line, replaced.count());
    const LineReferences::Origin then = LineReferences::origin(sheet, line);
    if (replaced.count() > 0 && !lines.succeeded(cEst.rack.cut(sheet.id, line, replaced.count()), "貼り付け"))
        return;
    const SumBelow sum(sheet, line);
    if (!put(table.lines(), line)) {
        cEst.history.takeBack();
        return;
    }
    if (sheet.isPartHead())
        return;
    followReplaced(sheet, before, then, {sheet, line, count});
    cEst.followReferences();
    if (table.headings() > 0)
        headingsOfLists[sheet.line(line).identity] = table.headings();
    const QString lost = replaced.count() > 0 ? lines.lostLines() : QString();
    notices.lastWord(table.account(sheet, line) + sum.remark(count) + (lost.isEmpty() ? lost : u'　' + lost));
}

void ClipboardCommands::pasteLines(const QString &text, const QByteArray &mark)
{
    notices.hint("貼り付け");
    const clsEstData &sheet = panels.sheet();
    const int line = std::min(panels.line(), sheet.numEnd() + 1);
    const bool isPartHead = sheet.isPartHead();
    if (const LineBlock *const copied = ClipboardLines::kept(mark)) {
        if (cut == std::pair(mark, cEst.history.steps()))
            cEst.history.goOn(); // They were moved, and one step takes them back.
        put(*copied, line);
        return;
    }
    if (TableText::filledRows(text) > 2 * clsEstData::lastLine) // Reading it would take minutes.
        return panels.tellFull(sheet.id);
    SelectedLines replaced{sheet.id, line, line - 1}; // none
    if (panels.hasSelection())
        replaced = {sheet.id, panels.selection().first, std::min(panels.selection().last, sheet.numEnd())};
    const auto choose = [this](const QString &question, int choices) {
        return notices.pick(question, choices, "貼り付け");
    };
    const PastedTable table(text, sheet, replaced.first, choose, replaced.count());
    if (!table.isChosen())
        return notices.lastWord("番号が入らなかったので、何も貼り付けていません");
    if (sheet.Bnum > table.lines().parts && panels.view().Bdsp != PartDisplay::Standard && holdsFigures(table.lines()))
        return notices.refuse("部位を並べた表示では、見出しのない表は貼り付けられません。\r"
                              "部位の名称の見出しも一緒にコピーするか、数字だけをその部位の欄に貼り付けてください",
                              "貼り付け");
    const NeededRight toReplace{Right::CopyOrDeleteLines(protection.EstTyp())};
    if (!mayEnter(table.lines()) ||
        (replaced.count() > 0 && (protection.refuses(toReplace) || !lines.confirmDeletion(replaced.count()))))
        return;
    const QString question = isPartHead ? QString() : questionAbout(table, replaced);
    if (question.isEmpty() || notices.confirm(question, "貼り付け"))
        putTable(table, replaced);
}
