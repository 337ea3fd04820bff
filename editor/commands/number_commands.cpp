#include "number_commands.h"

#include "frmRate.h"

#include "document/data/formula.h"
#include "document/view/shown_name.h"
#include "platform/dialogs/dialogs.h"
#include "shell/config/environment.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <QScopeGuard>

namespace {

const QString figureWanted = "数量または単価欄にカーソルを移動してもう一度指定してください";

int lineToRepeat(int line, const std::function<bool(int)> &isPassed)
{
    do
        --line;
    while (line > 0 && isPassed(line));
    return line;
}

}

NumberCommands::NumberCommands(const EstimateParts &parts) : EstimateParts(parts)
{
    EstimateMenus &menus = window.menus;
    menus.mnuChCopy.on.click = {this, &NumberCommands::mnuChCopy_Click};
    menus.mnuChDel.on.click = [this] { changeByRate("mnuChDel_Click", RateUse::Clear); };
    menus.mnuChMulti.on.click = [this] { changeByRate("mnuChMulti_Click", RateUse::Multiply); };
    menus.mnuChDevide.on.click = [this] { changeByRate("mnuChDevide_Click", RateUse::Divide); };
    menus.mnuChergeSet.on.click = {this, &NumberCommands::mnuChergeSet_Click};
}

NeededRight NumberCommands::toChange(Right::Column column, Right::Row row) const
{
    return {Right::EditCell(protection.EstTyp(), column, row), "数字の変更"};
}

// From an amount it is the prices that change, also those of other lines.
NeededRight NumberCommands::toChange(const Cell &cell) const
{
    return toChange(cell.kind == Cell::Quantity ? Right::Column::Quantity : Right::Column::Price,
                    cell.side == Side::Estimate ? Right::Row::Estimate : Right::Row::Cost);
}

// It asks for the right to the column where the cursor stands, on its side. A formula that reads other cells follows
// them, so the change leaves it or clears it: a figure in its place would be only today's.
void NumberCommands::changeColumn(const char *name, const std::function<void(const Cell &, Lines)> &change)
{
    if (!panels.isOnSheet())
        return;
    if (!panels.cursorCell().holdsFigure())
        return notices.refuse(figureWanted, "掛け率");
    const Command command{.name = name,
                          .changes = true,
                          .right = toChange(panels.cursorCell()),
                          .whenBusy = {"保存中に付き変更できません", "掛け率"}};
    runner.run(command, [&] {
        const Cell cell = panels.cursorCell();
        const SelectedLines selected = panels.selection();
        const int last = panels.sheet().numEnd();
        change(cell, panels.hasSelection() ? Lines{selected.first, std::min(selected.last, last)} : Lines{1, last});
        if (!panels.hasSelection()) // Selected lines stay so, for the next command.
            panels.aim(cell.row, cell.col);
    });
}

void NumberCommands::mnuChCopy_Click()
{
    changeColumn("mnuChCopy_Click", [this](const Cell &cell, Lines lines) { fillDown(cell, lines); });
}

void NumberCommands::changeByRate(const char *name, RateUse::Operation operation)
{
    changeColumn(name, [&](const Cell &cell, Lines lines) { apply({.operation = operation}, placeOf(cell, lines)); });
}

void NumberCommands::fillDown(const Cell &cell, Lines lines)
{
    clsEstData &sheet = panels.sheet();
    const int part = panels.view().Bpos;
    const bool isPrice = cell.column.kind != DataColumn::Quantity;
    const DataColumn column(isPrice ? DataColumn::Price : DataColumn::Quantity, cell.column.part);
    // A lump sum's price is an amount of its own, and may be missing on purpose. Only who selects it wants it filled.
    const bool passesLumpSums = isPrice && !panels.hasSelection();
    const auto isPassed = [&](int line) {
        return sheet.kind(line).takesFigures() &&
               (sheet.holdsTextOnly(line, part) || sheet.isPercentage(line, cell.side) ||
                (passesLumpSums && sheet.isLumpSum(line, cell.side)));
    };
    std::vector<int> blank;
    for (int line = lines.first; line <= lines.last; ++line) {
        const bool isClosed = !sheet.kind(line).takesFigures() || (isPrice && sheet.isPricedBelow(line));
        if (!isClosed && !isPassed(line) && basQuillon::IsBlankZero(sheet.Data(line, column, cell.side)))
            blank.push_back(line);
    }
    const bool seesCosts = protection.mayShowCosts();
    const auto above = [&](int line) {
        const int repeated = lineToRepeat(line, isPassed);
        const Value stored = sheet.Data(repeated, column, cell.side);
        return seesCosts || !Formula::readsCosts(stored) ? stored : sheet.eData(repeated, column, cell.side);
    };
    if (blank.empty())
        return notices.lastWord("上の行の値を入れる空欄はありません");
    runner.account("一括").deed = "%1行の空欄に、上の行の値を入れました。"; // Elsewhere its key selects the text.
    for (const int line : blank) {
        if (!isPrice)
            sheet.completeUnit(line, cell.side);
        const bool isOne = !isPrice && sheet.isLumpSum(line, cell.side);
        sheet.Data(line, column, cell.side, isOne ? Value(1) : above(line));
    }
    cEst.flags.FaceDirty = true;
    panels.sheetChanged(sheet.id);
    cEst.coverView->taxAdjust();
}

NumberCommands::RatePlace NumberCommands::placeOf(const Cell &cell, Lines lines) const
{
    return {.sheet = panels.view().nephew,
            .panel = panels.current(),
            .column = cell.column,
            .side = cell.side,
            .first = lines.first,
            .last = lines.last};
}

static QString whyItStays(basEstimate::FigureOrigin origin, bool hasParts)
{
    using enum basEstimate::FigureOrigin;
    switch (origin) {
    case LumpSum: return "数量は 1";
    case Percentage: return hasParts ? "％の率（全部の部位に共通）" : "％の率";
    case SheetBelow: return "明細書の合計";
    case Formula: return "計算式";
    case Typed: break;
    }
    return {};
}

void NumberCommands::apply(const RateUse &use, const RatePlace &place, const basEstimate::Agrees &agrees)
{
    FigureAccount &account = runner.account("掛け率");
    for (const auto &[sheet, line, why] : basEstimate::AllCherge(company, cEst, use, place, agrees)) {
        account.stays(cEst.estm(sheet), line, whyItStays(why, cEst.estm(sheet).Bnum > 0));
        if (why == basEstimate::FigureOrigin::SheetBelow)
            account.advice = "明細書の中の単価は、「掛率設定」の「全体」か、Ctrl+D で開いた明細書で変えます。";
    }
    cEst.coverView->taxAdjust();
}

void NumberCommands::mnuChergeSet_Click()
{
    if (!panels.isOnSheet())
        return;
    RateUse Play;
    const auto ask = [&] {
        Play = askRate();
        return Play.operation != RateUse::None;
    };
    // The rounding that was given with a command serves that once, and waits in the dialog if the command came to
    // nothing. It would go on in every price that is typed later.
    bool isDone = false;
    const auto endRounding = qScopeGuard([&, standing = company.RateTable.value(1)] {
        if (Play.operation == RateUse::None)
            return;
        untriedRounding = isDone ? std::nullopt : std::optional(company.RateTable[1].text());
        company.RateTable[1] = standing;
        basQuillon::RatesSave();
    });
    const Command command{.name = "mnuChergeSet_Click",
                          .changes = false,
                          .right = std::nullopt,
                          .whenBusy = {"保存中に付き変更できません", "掛け率"}};
    runner.runAfter(command, ask, [&] {
        const Cell cell = panels.cursorCell();
        if (!Play.copiesFirst && !cell.holdsFigure())
            return notices.refuse(figureWanted, "掛け率設定");
        if (protection.Protect() || !mayApply(Play, cell))
            return;
        apply(Play, placeOf(cell, {1, panels.sheet().numEnd()}),
              [&](const basEstimate::Effect &effect) { return isDone = confirm(Play, effect); });
        panels.DetailAllDisp();
    });
}

// Copying fills and rates the cost side, wherever the cursor stands.
bool NumberCommands::mayApply(const RateUse &Play, const Cell &cell)
{
    if (!Play.copiesFirst)
        return !protection.refuses(toChange(cell));
    return std::ranges::all_of(std::array{Right::Column::Quantity, Right::Column::Price}, [this](Right::Column column) {
        return !protection.refuses(toChange(column, Right::Row::Cost));
    });
}

basEstimate::RateUse NumberCommands::askRate()
{
    const Cell cell = panels.cursorCell();
    panels.aim(cell.row, cell.col);
    Grid &grid = panels.grid();
    grid.select(cell.row, cell.col, cell.row, cell.col);
    grid.setHighlight(true);

    const auto dialog = std::make_shared<frmRate>();
    dialog->father = &window;
    dialog->load();
    const auto unloading = qScopeGuard([&] { dialog->unload(); });
    QList<Value> &RateTable = company.RateTable;
    RateTable.resize(2);
    dialog->showRate(basQuillon::ToCurrency(RateTable[0]), untriedRounding.value_or(RateTable[1].text()));
    dialog->chkCopy.setEnabled(!window.SEE && protection.mayShowCosts());
    dialog->showModal();
    if (!window.isLoaded())
        return {};
    grid.setHighlight(false);
    if (dialog->Does) {
        untriedRounding.reset();
        RateTable = {dialog->rate(), dialog->roundingCode(RateTable[1].text())};
        basQuillon::RatesSave();
    }
    return dialog->Play;
}

bool NumberCommands::confirm(const RateUse &Play, const basEstimate::Effect &effect)
{
    const QString question = Play.copiesFirst
                                 ? "見積から原価側に単位,数量,単価をそれぞれコピーしてから\r単価に掛け率処理します"
                                 : window.estTitle() + "全体を一度に変更します";
    return notices.confirm(question + "\r\r" + effect.text(protection.mayShowCosts()), "掛け率");
}
