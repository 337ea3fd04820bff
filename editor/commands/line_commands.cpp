#include "line_commands.h"

#include "document/data/formula.h"
#include "document/view/rows.h"
#include "document/view/shown_name.h"
#include "editor/exchange/table_words.h"
#include "editor/rules/formula_doubts.h"
#include "input/clsKeyin.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include <algorithm>

using basQuillon::toldAmount;

namespace {

bool holdsFigures(const clsEstData &sheet, int line)
{
    return sheet.hasSheetBelow(line) || sheet.LTotal(line, Side::Estimate) || sheet.LTotal(line, Side::Cost) ||
           !basQuillon::IsBlankZero(sheet.peace(line, Side::Estimate)) ||
           !basQuillon::IsBlankZero(sheet.price(line, Side::Estimate));
}

// Each part's amount is cut to whole yen, and the document sums up these.
Money worth(const SideCells &cells)
{
    Money sum;
    for (const PartCells &part : cells.parts)
        sum += part.amount;
    return cells.parts.empty() ? cells.amount : sum;
}

// Whoever stands on a heading wants the sum of what is above it.
bool mayBecomeSubtotal(const clsEstData &sheet, int line)
{
    const QString name = sheet.Name(line, Side::Estimate);
    const bool isTitle = namesCosts(name) && line < sheet.numEnd() && !sheet.isBlank(line + 1);
    return !holdsFigures(sheet, line) && (sheet.isBlank(line) || (namesSum(name) && !isTitle));
}

}

LineCommands::LineCommands(const EstimateParts &parts) : EstimateParts(parts)
{
    EstimateMenus &menus = window.menus;
    menus.mnuIns.on.click = menus.mnuPopIns.on.click = {this, &LineCommands::mnuIns_Click};
    menus.mnuDel.on.click = menus.mnuPopdel.on.click = {this, &LineCommands::mnuDel_Click};
    menus.mnuRev.on.click = menus.mnuPoprev.on.click = {this, &LineCommands::mnuRev_Click};
    menus.mnuMidleSet.on.click = {this, &LineCommands::mnuMidleSet_Click};
    menus.mnuNumbering.on.click = {this, &LineCommands::mnuNumbering_Click};
}

bool LineCommands::succeeded(LineRack::Result result, const QString &caption)
{
    switch (result) {
    case LineRack::Full: panels.tellFull(panels.view().nephew); break;
    case LineRack::Unreadable: notices.refuse("データに異常があります", caption); break;
    case LineRack::OtherSheet: notices.refuse("行削除した明細書と違うため行復活はできません", caption); break;
    case LineRack::OtherParts: notices.refuse("部位別の部位数が違います", caption); break;
    case LineRack::Done:
    case LineRack::Busy:
    case LineRack::Refused:
    case LineRack::Empty: break;
    }
    return result == LineRack::Done;
}

std::optional<LineBlock> LineCommands::take(clsEstimate &document, int sheet, int first, int count, Way way) const
{
    auto block = LineBlock::take(document, sheet, first, count);
    if (!block)
        return {};
    block->origin.areMoved = way == Way::Move;
    block->costsOf = protection.EstTyp().code();
    if (!protection.mayShowCosts())
        block->calculate(document.estm(sheet), first,
                         [](DataColumn::Kind, const Value &cell) { return Formula::readsCosts(cell); });
    if (document.estm(sheet).isPartHead())
        block->columns = document.rack.columns(sheet, first, count).value_or(PartColumns());
    return block;
}

// Who took the lines may be another member.
std::optional<Right::Path> LineCommands::missingRight(const LineBlock &block) const
{
    constexpr Right::Kind kinds[] = {DocumentKind::Estimate, DocumentKind::Bill, Right::Kind::reference()};
    const auto source = std::ranges::find(kinds, block.costsOf, &Right::Kind::code);
    const bool isHidden =
        source != std::end(kinds) && *source != protection.EstTyp() && protection.lacks(Right::ShowCosts(*source));
    return isHidden ? std::optional(Right::ShowCosts(*source)) : std::nullopt;
}

bool LineCommands::put(const LineBlock &block, int line, const QString &caption, const MayGoBelow &mayGoBelow)
{
    const std::optional<Right::Path> missing = missingRight(block);
    NeededRight toRead = protection.toReadCosts();
    toRead.path = missing.value_or(toRead.path);
    clsEstData &sheet = panels.sheet();
    if (!sheet.isPartHead() && block.readsCosts() && protection.refuses(toRead))
        return false;
    sheet.Bpos(panels.view().Bpos); // Lines without parts are those of the part that is shown.
    line = std::clamp(line, 1, sheet.numEnd() + 1);
    const std::vector<bool> areBack = LineReferences::areBack(sheet, block.origin, block.count());
    const QString byParts = "部位別" + window.estTitle();
    ToldRows left;
    const PutWatcher watcher{
        .mayGoBelow = mayGoBelow,
        .lostPartHead = [&] { notices.lastWord(byParts + "の中に" + byParts + "を組み込むことはできません"); },
        .leaves = [&](const QString &what, const QString &why) { left.add(what, why); },
        .leavesCosts = missing.has_value()};
    if (!succeeded(block.put(cEst, sheet.id, line, watcher), caption))
        return false;
    if (sheet.isPartHead())
        (void)cEst.rack.fillParts(sheet.id, line,
                                  LineReferences::isHome(sheet, block.origin) ? block.columns : PartColumns());
    cEst.followReferences(); // What is told of the lines is read beside the new total.
    const bool areCopies = !block.origin.lines.empty() && !block.origin.areMoved; // not a table or a file
    if (areCopies && !LineReferences::isHome(sheet, block.origin) && block.readsOthers())
        notices.lastWord("元の明細書の他の行を参照していた計算式は、ここでは同じ位置の行を参照します");
    else if (const QString lost = lostLines(); !lost.isEmpty())
        notices.lastWord(lost);
    QStringList told{left.below("次の%1つは、元と違います。")};
    if (std::ranges::count(areBack, true) == 0) // Who moves a subtotal wants it to sum up something else.
        told += otherSums(block, line, sheet.isPartHead() || !left.isEmpty());
    told.removeAll(QString());
    if (!told.isEmpty()) {
        panels.follow();
        notices.tell(told.join("\r\r"), caption);
    }
    return true;
}

// A subtotal sums up what it finds above itself, also above the lines that came with it. Then, and where figures were
// left, the user is told which lines are worth something else.
QString LineCommands::otherSums(const LineBlock &block, int line, bool hasLeftFigures) const
{
    const clsEstData &sheet = panels.sheet();
    const bool isAtTop = line == 1; // There is nothing else to sum up.
    ToldRows differing;
    bool sumsOthers = false;
    for (const LineBlock::Line &came : block.lines) {
        const SideCells &cells = came.side.estimate;
        const Money ofLine =
            block.onlyPart > 0 ? cells.cell({DataColumn::Amount, block.onlyPart}).money() : worth(cells);
        const Money there = came.sum.value_or(ofLine);
        const Money here = came.sum ? sheet.MidleAmount(line, Side::Estimate) : worth(sheet.line(line).side.estimate);
        if (there != here && (came.sum || sheet.kind(line).takesFigures())) {
            differing.add(shownName(sheet, line, Side::Estimate), toldAmount(there) + " → " + toldAmount(here));
            sumsOthers = sumsOthers || (came.sum && !isAtTop);
        }
        ++line;
    }
    if (differing.isEmpty() || !(sumsOthers || hasLeftFigures) || cEst.ex == 0) // Old files have no subtotals.
        return {};
    return differing.below("%1行の金額が、元の金額と違います。") +
           (sheet.isPartHead()
                ? "\r\r部位の一覧には名称だけが入ります。数量と金額は、その部位の明細書に入れてください。"
            : sumsOthers ? "\r\r小計は、入れた所より上の行も合計します。\r"
                           "元の金額のままにするには、行を一つ作り、その明細書に入れてください。"
                         : "\r\rCtrl+Z で元に戻ります。");
}

void LineCommands::mnuIns_Click()
{
    if (!panels.isOnSheet())
        return;
    const Command command{.name = "mnuIns_Click",
                          .changes = true,
                          .right = protection.toInsertLines(),
                          .whenBusy = {"保存ができないので挿入ができません", "行挿入"}};
    runner.run(command, [this] {
        const clsEstData &sheet = panels.sheet();
        const SelectedLines lines = panels.selection();
        const int first = std::min(lines.first, sheet.numEnd() + 1);
        notices.hint(sheet.isPartHead() ? "挿入:部位別" : "行の挿入:");
        if (succeeded(cEst.rack.insert(sheet.id, first, lines.count()), "行挿入"))
            panels.aim(rowOf(first));
    });
}

bool LineCommands::remove(Removal why)
{
    if (!panels.isOnSheet())
        return false;
    const Command command{.name = "mnuDel_Click",
                          .changes = true,
                          .right = NeededRight{Right::CopyOrDeleteLines(protection.EstTyp())},
                          .whenBusy = {"保存ができないので行削除ができません", "行削除"}};
    if (why == Removal::Deletion && !confirmBehindUndo())
        return false;
    bool areGone = false;
    runner.run(command, [&] {
        const clsEstData &sheet = panels.sheet();
        const SelectedLines lines = panels.selection();
        const int count = std::min(lines.last, sheet.numEnd()) - lines.first + 1;
        if (count < 1)
            return panels.aim(rowOf(std::max(sheet.numEnd(), 1)));
        const QString name = count == 1 ? shownName(sheet, lines.first, Side::Estimate).trimmed() : QString();
        const auto takeOut = why == Removal::Move ? &LineRack::cut : &LineRack::remove;
        if (!confirmDeletion(count) || !succeeded((cEst.rack.*takeOut)(sheet.id, lines.first, count), "行削除"))
            return;
        areGone = true;
        stayAfterRemoval(lines.first, why);
        const QString gone = name.isEmpty() ? QString("%1行").arg(count) : "「" + name + "」の行";
        const QString untilClosed = " で戻りますが、" + window.estTitle() + "を閉じると戻せません";
        const QString back = cEst.rack.content().empty() ? "Ctrl+Z" + untilClosed
                             : !cEst.rack.outlivesSaves()
                                 ? "読み込めない明細書があるため、保存した後は行復活ができません"
                             : sheet.isPartHead() ? "Ctrl+R" + untilClosed
                                                  : "Ctrl+R で戻ります";
        notices.lastWord(gone + "を削除しました。" + back + (lostLines().isEmpty() ? "" : "。" + lostLines()));
    });
    return areGone;
}

// In other programs Ctrl+Y does again what Ctrl+Z has undone.
bool LineCommands::confirmBehindUndo()
{
    const bool mayRedo = cEst.history.canRedo() || keyin().CheckUndoEnabled(History::Redo);
    return !mayRedo || notices.warn("Ctrl+Y は行の削除です。戻した入力をやり直すのは Ctrl+Q です。\r"
                                    "行を削除しますか",
                                    "行削除");
}

bool LineCommands::confirmDeletion(int count)
{
    const clsEstData &sheet = panels.sheet();
    if (sheet.isPartHead() && count == sheet.numEnd())
        return notices.confirmLoss(
            "すべての部位と数量を削除します。Ctrl+Z で戻りますが、閉じると戻せません\r実行しますか", "行削除");
    const QString question = sheet.Bnum > 0 ? "部位別で行削除を行うと他の部位の同じ行が削除されます。\r実行しますか。"
                             : sheet.isPartHead() ? "部位別筆頭で行数の調整をすると時間がかかります\r実行しますか"
                                                  : "";
    return question.isEmpty() || notices.confirm(question, "行削除");
}

void LineCommands::stayAfterRemoval(int first, Removal why)
{
    const bool leavesLine = why == Removal::Move && !panels.sheet().isPartHead();
    const int last = std::max(panels.sheet().numEnd(), 1);
    if (first > last)
        panels.aim(rowOf(leavesLine ? first : last));
    else if (panels.hasSelection())
        panels.aim(rowOf(first));
    else
        panels.aimAtCursor();
    if (const QString lost = lostLines(); !lost.isEmpty())
        notices.lastWord(lost);
}

QString LineCommands::lostLines() const
{
    return FormulaDoubts::readLostLines(panels.sheet())
               ? "なくなった行を参照する計算式があります。その行は0として計算します"
               : "";
}

void LineCommands::mnuRev_Click()
{
    if (!panels.isOnSheet())
        return;
    const Command command{.name = "mnuRev_Click",
                          .changes = true,
                          .right = std::nullopt,
                          .whenBusy = {"保存ができないので復活ができません", "行復活"}};
    runner.run(command, [this] {
        notices.hint(panels.sheet().isPartHead() ? "復活:部位別" : "行の復活");
        const std::optional<int> former = cEst.rack.formerPlace();
        const int cursor = panels.line();
        const bool wereLast = former == cursor + 1 && cursor == panels.sheet().numEnd();
        const int line = wereLast ? *former : cursor; // The cursor had to leave the place where they were.
        if (!succeeded(cEst.rack.restore(panels.view().nephew, line), "行復活"))
            return;
        panels.dropUnnamedPart(panels.current()); // It waited for a name where the cursor was.
        cEst.Account();
        panels.aim(rowOf(line), std::max(panels.grid().col(), 1));
        notices.lastWord(former && line != former ? QString("カーソルの行に戻しました。元は%1行目です").arg(*former)
                                                  : "削除した行を戻しました");
    });
}

void LineCommands::mnuMidleSet_Click(int level)
{
    if (!panels.isOnSheet())
        return;
    const NeededRight right{Right::EditCell(protection.EstTyp(), Right::Column::Price, Right::Row::Estimate), "小計行"};
    runner.run({.name = "mnuMidleSet_Click", .changes = true, .right = right}, [&] {
        clsEstData &sheet = panels.sheet();
        const int line = std::min(panels.line(), sheet.numEnd() + 1);
        const int before = sheet.MidleTotal(line);
        if (level == before || (level > 0 && !mayHoldSubtotals()))
            return;
        const bool needsLine = before == 0 && (line > sheet.numEnd() || !mayBecomeSubtotal(sheet, line));
        if (needsLine && !succeeded(cEst.rack.insert(sheet.id, line, 1), "小計設定"))
            return;
        cEst.rack.setKind(sheet.id, line, level);
        sheet.Name(line, Side::Estimate, shownName(sheet, line, Side::Estimate));
        panels.sheetChanged(sheet.id);
        panels.aimAtCursor();
    });
}

bool LineCommands::mayHoldSubtotals()
{
    const clsEstData &sheet = panels.sheet();
    if (cEst.ex == 0)
        notices.refuse("従来型では小計設定はできません", "小計設定");
    else if (sheet.isPartHead() || sheet.isBelowPartHead())
        notices.refuse("部位別では小計設定はできません", "小計設定");
    else
        return true;
    return false;
}

void LineCommands::mnuNumbering_Click()
{
    if (!panels.isOnSheet())
        return;
    const NeededRight right{Right::EditCell(protection.EstTyp(), Right::Column::Name, Right::Row::Estimate),
                            "行番号の変更"};
    runner.run({.name = "mnuNumbering_Click", .changes = true, .right = right}, [this] {
        clsEstData &sheet = panels.sheet();
        const SelectedLines lines = panels.selection();
        const bool numbered = !sheet.LNumbering(lines.first);
        for (int line = lines.first; line <= lines.last; ++line)
            sheet.LNumbering(line, numbered);
        panels.sheetChanged(sheet.id);
    });
}
