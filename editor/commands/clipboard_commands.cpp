#include "clipboard_commands.h"

#include "document/data/formula.h"
#include "document/view/rows.h"
#include "document/view/sheet_table.h"
#include "editor/exchange/clipboard_lines.h"
#include "editor/exchange/pasted_table.h"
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
#include <QRegularExpression>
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

bool saysLumpSum(const QString &text)
{
    static const QRegularExpression once(R"(^\s*[一1１]?\s*式\s*$)");
    return once.match(text).hasMatch();
}

bool holdsFigures(const LineBlock &table)
{
    return std::ranges::any_of(table.lines, [](const LineBlock::Line &line) {
        return !basQuillon::IsBlankZero(line.side.estimate.peace) || !basQuillon::IsBlankZero(line.side.estimate.price);
    });
}

bool holdsFigure(const QStringList &row)
{
    return std::ranges::any_of(row, [](const QString &cell) { return figureIn(cell).has_value(); });
}

// The headings may stand on each page. Above the first are a date, the firm, or the sum, unless it is that of a later
// page.
CopiedCells belowHeadings(const QList<QStringList> &table)
{
    const auto isHeading = [&](const QStringList &row) {
        const auto isSum = [](const QString &cell) { return cell.isEmpty() || namesOnlySum(cell); };
        return !holdsFigure(row) && namedFigures(row) > 0 &&
               (&row == &table.first() || !std::ranges::all_of(row, isSum));
    };
    auto first = std::ranges::find_if(table, isHeading), rest = std::find_if_not(first, table.end(), isHeading);
    if (rest - first == 1 && first->join(QString()).startsWith(u'御')) // 御見積金額 is above the column.
        if (const auto next = std::find_if(rest, table.end(), isHeading); next != table.end()) {
            first = next;
            rest = std::find_if_not(first, table.end(), isHeading);
        }
    const QList<QStringList> headings(first, rest);
    if (rest == table.end())
        return {table};
    CopiedCells copied;
    const bool isBelow =
        first != rest && !holdsFigure(table.first()) && std::count_if(table.begin(), first, holdsFigure) < 2;
    if (isBelow)
        copied.heading = headings.last().first();
    copied.headings = headings.size();
    for (auto row = isBelow ? first : table.begin(); row != table.end(); ++row)
        if (headings.contains(*row))
            copied.pages.insert(copied.rows.size());
        else
            copied.rows += *row;
    return copied;
}

// Whoever copies 数量 and 単価 alone has the lines already, also if he copies the units between them.
std::optional<QList<QStringList>> figuresIn(QList<QStringList> table)
{
    const auto isSum = [](const QStringList &row) { return std::ranges::any_of(row, namesSum); };
    if (std::ranges::all_of(table, isSum))
        return {};
    for (QStringList &row : table)
        if (isSum(row)) // It stays as it is here.
            row.fill(QString());
    while (table.size() > 1 && table.last().join(QString()).isEmpty())
        table.removeLast();
    constexpr int longestUnit = 4;
    const auto isFigure = [](const QString &cell) {
        const auto counted = countedUnitIn(cell); // "12㎡"
        return cell.isEmpty() || figureIn(cell) || saysLumpSum(cell) ||
               (counted && counted->unit.size() <= longestUnit);
    };
    const auto isUnit = [&](const QString &cell) { return !figureIn(cell) && cell.size() <= longestUnit; };
    for (qsizetype column = table.first().size() - 2; column > 0; --column)
        if (std::ranges::all_of(table, [&](const QStringList &row) { return isUnit(row.value(column, "-")); }))
            for (QStringList &row : table)
                row.removeAt(column);
    for (qsizetype column = 0; column < table.first().size(); ++column) {
        const auto holdsText = [&](const QStringList &row) { return !isFigure(row.value(column)); }; // 別途
        if (2 * std::ranges::count_if(table, holdsText) >= table.size())
            return {};
    }
    return table;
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

// A column of figures from elsewhere may know nothing of headings, sums, and fees that follow from other lines.
bool isItem(const clsEstData &sheet, const Cell &like, int line)
{
    const bool isNew = line > sheet.numEnd() || (line == sheet.numEnd() && sheet.isBlank(line));
    const auto follows = [&](DataColumn::Kind kind) {
        return Formula::refers(sheet.Data(line, {kind, like.column.part}, like.side));
    };
    return isNew || (!sheet.holdsTextOnly(line, like.column.part) && !sheet.kind(line).showsSum() &&
                     !follows(DataColumn::Quantity) && !follows(DataColumn::Price));
}

struct PlacedRows {
    std::map<int, QStringList> rows; // by their lines
    std::optional<int> misfit{};     // This one can't be meant.
    bool operator==(const PlacedRows &) const = default;
};

// Sums and 頁計 take no figure. Theirs are the sums of those above, or else the rows belong to another list, as they do
// where a figure meets a heading.
PlacedRows placeRowByRow(const clsEstData &sheet, const Cell &first, int line, const QList<QStringList> &rows)
{
    PlacedRows placed;
    std::vector<Money> amounts;
    const auto isSum = [&](Money rest) {
        const Money most = std::max<size_t>(amounts.size(), 1);
        return std::ranges::any_of(amounts | std::views::reverse, [&](Money each) { return abs(rest -= each) < most; });
    };
    for (const QStringList &row : rows) {
        const auto figure = figureIn(row.first());
        const bool isItem = line <= sheet.numEnd() && !sheet.holdsTextOnly(line, first.column.part);
        const Called called = calledBy(sheet.Name(line, Side::Estimate));
        const bool isOfSums = called != Called::Item && called != Called::Discount;
        const Money own = basQuillon::ToCurrency(sheet.ePEACE(line, first.side)),
                    quantity = first.slot != SheetTable::Price ? Money(1)
                               : own                           ? own
                                     : basQuillon::ToCurrency(sheet.ePEACE(line, Side::Estimate));
        if (isItem || (figure && called == Called::Tax))
            amounts.push_back(!figure ? sheet.LTotal(line, first.side)
                                      : *figure * quantity / (sheet.isPercentage(line, first.side) ? 100 : 1));
        else if (isOfSums ? figure && called != Called::Aside && !isSum(*figure) : holdsFigure(row))
            placed.misfit = line;
        if ((isItem || placed.misfit) && !row.join(QString()).isEmpty())
            placed.rows[line] = row;
        if (placed.misfit)
            break;
        ++line;
    }
    return placed;
}

// Where rows may begin that are all that stands below their heading: at the cursor, at one of the titles above it, or
// so that the first figure comes to it.
std::set<int> firstLines(const clsEstData &sheet, const Cell &cursor, const QList<QStringList> &rows)
{
    const auto isTitle = [&](int line) {
        return line > 0 && sheet.holdsTextOnly(line, cursor.column.part) && !sheet.kind(line).showsSum();
    };
    const int highest = std::max(cursor.line - int(std::ranges::find_if(rows, holdsFigure) - rows.begin()), 1);
    std::set lines{highest, cursor.line};
    for (int line = cursor.line - 1; !isTitle(cursor.line) && line > highest && isTitle(line); --line)
        lines.insert(line);
    return lines;
}

// A heading may be merged over two rows, or stand in the second of them. Then the column has a row more than the sheet
// on each page, or on each but the first, which begins below it. All ways that fit are told, or else a misfit.
std::vector<PlacedRows> waysToPlace(const clsEstData &sheet, const Cell &cursor, const CopiedCells &copied,
                                    const std::map<int, int> &headingsOfLists)
{
    const int highest = *firstLines(sheet, cursor, copied.rows).begin();
    int begin = copied.heading ? std::min(cursor.line, sheet.numEnd()) : 0; // of the list, if it is known
    while (begin >= highest && !headingsOfLists.contains(sheet.line(begin).identity))
        --begin;
    const int known = begin >= highest ? headingsOfLists.at(sheet.line(begin).identity) : 0;
    const qsizetype none = copied.rows.size() + 1;
    std::vector<PlacedRows> ways;
    for (const qsizetype firstWithTwo : {none, qsizetype(1), qsizetype(0)}) {
        if (known > 0 && (known > copied.headings) != (firstWithTwo < none))
            continue;
        QList<QStringList> rows = copied.rows;
        const auto mayBeHeading = [&](qsizetype at) { return at >= 0 && at < rows.size() && !holdsFigure(rows[at]); };
        for (const qsizetype page : copied.pages | std::views::reverse)
            if (const qsizetype at = mayBeHeading(page) ? page : page - 1; page >= firstWithTwo && mayBeHeading(at))
                rows.removeAt(at);
        const std::set<int> lines = known > 0        ? std::set{begin}
                                    : copied.heading ? firstLines(sheet, cursor, rows)
                                                     : std::set{cursor.line};
        for (const int line : lines) {
            const PlacedRows placed = placeRowByRow(sheet, cursor, line, rows);
            if (ways.empty() || (ways.front().misfit && !placed.misfit))
                ways = {placed};
            else if (!placed.misfit && std::ranges::find(ways, placed) == ways.end())
                ways.push_back(placed);
        }
    }
    return ways;
}

// Where each row goes. Those of another table than the sheet's pass over its headings, sums and fees. They are the
// sheet's own if some are blank, or if there is one for each line down to the end, unless its items are as many as the
// figures and stand elsewhere.
std::vector<int> linesFor(const clsEstData &sheet, const Cell &first, const QList<QStringList> &rows)
{
    const auto isBlank = [](const QStringList &row) { return std::ranges::all_of(row, &QString::isEmpty); };
    const auto takesFigure = [&](int line) { return !sheet.holdsTextOnly(line, first.column.part); };
    const auto isHereItem = [&](int line) { return isItem(sheet, first, line); };
    const auto fits = [&](int line) { return isBlank(rows[line - first.line]) || isHereItem(line); };
    const auto rowByRow = std::views::iota(first.line, first.line + int(rows.size()));
    const int end = sheet.numEnd(), last = end > 0 && sheet.isBlank(end) ? end - 1 : end;
    const auto figures = rows.size() - std::ranges::count_if(rows, isBlank);
    const bool hasOneForEachLine = rowByRow.back() == last && std::ranges::all_of(rowByRow, takesFigure);
    const bool hasOneForEachItem =
        figures == std::ranges::count_if(std::views::iota(first.line, last + 1), isHereItem) &&
        !(rowByRow.back() <= last && std::ranges::all_of(rowByRow, fits));
    if (!first.holdsFigure() || hasOneForEachLine || (figures < rows.size() && !hasOneForEachItem))
        return {rowByRow.begin(), rowByRow.end()};
    std::vector<int> lines;
    for (int next = first.line; const QStringList &row : rows) {
        while (!isBlank(row) && !isHereItem(next))
            ++next;
        lines.push_back(next);
        next += !isBlank(row);
    }
    return lines;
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
        const auto figures = column != SheetTable::Amount || below.heading ? figuresIn(below.rows) : std::nullopt;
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
    if (heading && first.display == PartDisplay::Standard && first.slot >= SheetTable::Price) // The cursor knows one.
        first = cellAt(first.line, columnKind(*heading) == DataColumn::Amount ? SheetTable::Amount : SheetTable::Price);
    if (!heading && first.slot == SheetTable::Amount && mayBePrices(sheet, first, rows)) {
        const auto arePrices =
            notices.choose("貼り付ける数字は単価ですか\r「いいえ」では、一式の行の金額だけが入ります", "貼り付け");
        if (!arePrices)
            return;
        first = *arePrices ? cellAt(first.line, SheetTable::Price) : first;
    }
    if (!mayFill(first, rows))
        return;
    std::map<int, QStringList> placed;
    if (pages.empty()) {
        const std::vector<int> places = linesFor(sheet, first, rows);
        for (size_t row = 0; row < places.size(); ++row)
            placed[places[row]] = rows[qsizetype(row)];
    }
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
                "見出しを入れずに、最初の数字から下をコピーして、その数字の行に貼り付けてください",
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
        if (cell.slot == SheetTable::Amount && cell.col != first.col) { // It follows from those before it.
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
    if (table.headings() > 0)
        headingsOfLists[sheet.line(line).identity] = table.headings();
    followReplaced(sheet, before, then, {sheet, line, count});
    cEst.followReferences();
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
