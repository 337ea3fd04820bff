#include "clsEstimate.h"

#include <algorithm>
#include <tuple>
#include <utility>

void UndoHistory::clear()
{
    UndoPos = UndoEnd = 0;
    steps.fill({});
    isOpen = false;
}

void UndoHistory::forgetSheet(int sheet)
{
    const auto isOfSheet = [&](const UndoStep &step) {
        return step.sheet == sheet || std::ranges::count(step.lines, sheet, &UndoStep::Kept::sheet) > 0;
    };
    if (std::ranges::any_of(steps, isOfSheet))
        clear();
}

void UndoHistory::UndoPush(int field, const QString &old)
{
    UndoStep step;
    step.field = field;
    step.text = old;
    UndoPush(std::move(step));
}

void UndoHistory::UndoPush(int field, const Payments &old)
{
    UndoStep step;
    step.field = field;
    step.amounts = old;
    UndoPush(std::move(step));
}

void UndoHistory::UndoPush(int panel, int line, DataColumn column, Side side, int count)
{
    const clsEstMdi &view = document.Ewn(panel);
    UndoStep step;
    step.sheet = view.nephew;
    step.line = line;
    step.column = column;
    step.side = side;
    step.count = count;
    step.panel = panel;
    step.row = view.DBrow;
    step.col = view.DBcol;
    step.Bdsp = view.Bdsp;
    step.Bpos = view.Bpos;
    UndoPush(std::move(step));
}

static BySide<SideCells> cellsOf(const clsEstData &sheet, int line)
{
    return line <= sheet.numEnd() ? sheet.line(line).side : BySide<SideCells>();
}

void UndoHistory::goOn()
{
    endStep();
    isGoingOn = true;
}

bool UndoHistory::join(UndoStep &step) const
{
    const auto place = [](const UndoStep &of) {
        return std::tuple(of.field, of.sheet, of.line, of.count, of.column, of.side, of.isWide);
    };
    if (!canUndo() || place(steps[size_t(UndoPos) - 1]) != place(step))
        return false;
    const UndoStep &begun = steps[size_t(UndoPos) - 1];
    step.text = begun.text;
    step.amounts = begun.amounts;
    step.last = begun.last;
    for (const UndoStep::Kept &first : begun.lines) {
        const auto isSame = [&](const UndoStep::Kept &now) {
            return now.sheet == first.sheet && now.line == first.line;
        };
        const auto now = std::ranges::find_if(step.lines, isSame);
        (now == step.lines.end() ? step.lines.emplace_back(first) : *now).before = first.before;
    }
    return true;
}

void UndoHistory::UndoPush(UndoStep step)
{
    const bool goesOn = isGoingOn;
    endStep();
    if (step.field < 0) {
        const clsEstData *sheet = &document.estm(step.sheet);
        step.last = sheet->numEnd();
        for (int line = step.line; line < step.line + step.count; ++line)
            keep(step, sheet->id, line);
        if (step.line + step.count <= sheet->numEnd())
            keep(step, sheet->id, step.line + step.count);
        while (sheet->Mother >= 0) {
            const bool isHead = document.estm(sheet->Mother).isPartHead();
            const int below = isHead ? 0 : sheet->hNum(sheet->mLebel());
            sheet = &document.estm(sheet->Mother);
            for (int line = isHead ? 1 : below; line <= (isHead ? sheet->numEnd() : below); ++line)
                keep(step, sheet->id, line);
        }
    }
    if (goesOn && join(step))
        --UndoPos;
    put(std::move(step));
    isOpen = true;
}

void UndoHistory::keep(UndoStep &step, int sheet, int line) const
{
    step.lines.push_back({sheet, line, cellsOf(document.estm(sheet), line), {}});
}

void UndoHistory::put(UndoStep step)
{
    if (UndoPos == int(steps.size())) {
        std::move(steps.begin() + 1, steps.end(), steps.begin());
        --UndoPos;
    }
    steps[size_t(UndoPos)] = std::move(step);
    UndoEnd = ++UndoPos;
}

void UndoHistory::endStep()
{
    isGoingOn = false;
    if (!std::exchange(isOpen, false))
        return;
    finish(steps[size_t(UndoPos) - 1]);
}

void UndoHistory::finish(UndoStep &step) const
{
    for (UndoStep::Kept &kept : step.lines)
        kept.after = cellsOf(document.estm(kept.sheet), kept.line);
    std::erase_if(step.lines, [](const UndoStep::Kept &kept) { return kept.before == kept.after; });
}

bool UndoHistory::change(UndoStep step, const std::function<bool()> &edit, const std::function<bool()> &mayStay)
{
    endStep();
    step.isWide = true;
    step.last = document.estm(step.sheet).numEnd();
    std::vector<bool> dirty;
    for (int id = 0; id <= document.UboundEstm(); ++id) {
        dirty.push_back(document.estm(id).dirty);
        for (int line = 1; line <= document.estm(id).numEnd() && !document.estm(id).NonUse(); ++line)
            keep(step, id, line);
    }
    const bool isWhole = edit();
    finish(step);
    exchangeCells(step); // The question is asked beside what it is about.
    if (isWhole && mayStay()) {
        exchangeCells(step);
        put(std::move(step));
        return true;
    }
    for (size_t id = 0; id < dirty.size(); ++id)
        document.estm(int(id)).dirty = dirty[id];
    return false;
}

bool UndoHistory::undo()
{
    endStep();
    if (!canUndo())
        return false;
    exchange(steps[size_t(--UndoPos)]);
    return true;
}

bool UndoHistory::redo()
{
    if (!canRedo())
        return false;
    exchange(steps[size_t(UndoPos++)]);
    return true;
}

// The next line may have come since, and say "the same unit".
static void keepUnitBehind(const UndoStep &step, clsEstData &sheet)
{
    const int next = step.line + step.count;
    const auto changesUnit = [](const UndoStep::Kept &kept) {
        return kept.before.estimate.unit != kept.after.estimate.unit;
    };
    const auto isNext = [&](const UndoStep::Kept &kept) { return kept.sheet == step.sheet && kept.line == next; };
    if (next <= sheet.numEnd() && std::ranges::any_of(step.lines, changesUnit) &&
        std::ranges::none_of(step.lines, isNext))
        sheet.raw().setData(next, DataColumn::Unit, Side::Estimate, sheet.fUnit(next, Side::Estimate));
}

bool UndoHistory::isPayment(const UndoStep &step) const
{
    const Payments now = document.cover.payments();
    return step.amounts && step.amounts->withTotal(now.total).withReceived(now.received()) == now;
}

void UndoHistory::exchange(UndoStep &step)
{
    if (step.field >= 0) {
        Cover &cover = document.cover;
        if (step.amounts)
            cover.agree(*std::exchange(step.amounts, cover.payments()));
        else
            std::swap(step.text, cover.Face[step.field]);
        document.flags.FaceDirty = true;
        document.coverView->fieldChanged(step.field);
        return;
    }
    document.panels->show(step);
    exchangeCells(step);
}

void UndoHistory::exchangeCells(UndoStep &step)
{
    clsEstData &sheet = document.estm(step.sheet);
    const int last = sheet.numEnd();
    keepUnitBehind(step, sheet);
    bool isWhole = true;
    for (UndoStep::Kept &kept : step.lines) {
        isWhole = giveBack(step, kept) && isWhole;
        std::swap(kept.before, kept.after);
    }
    for (const UndoStep::Kept &kept : step.lines)
        if (kept.sheet != step.sheet && !step.isWide)
            document.panels->lineChanged(kept.sheet, kept.line);
    for (int panel = 0; panel <= document.MaxDetail && step.isWide; ++panel)
        if (const int shown = document.Ewn(panel).nephew; shown >= 0)
            document.panels->sheetChanged(shown);
    if (!sheet.isPartHead()) { // Lines came with the edit.
        sheet.dropBlank(step.last);
        sheet.raw().numEnd(std::max(sheet.numEnd(), step.last));
    }
    step.last = last;
    for (int line = step.line; line < step.line + step.count && line <= sheet.numEnd(); ++line)
        if (const int son = sheet.son(line); son > 0) // The line may have got its sheet since.
            document.carry(document.estm(son));
    if (!isWhole && step.isWide)
        document.Account();
    else if (!isWhole)
        document.carry(sheet);
    document.panels->sheetChanged(step.sheet);
    document.coverView->taxAdjust();
}

// What the edit had changed is taken back. The answers say whether the line has to be calculated.

template<class Cell> static bool take(Cell &now, const Cell &before, const Cell &after)
{
    return before != after && std::exchange(now, before) != before;
}

static bool merge(PartCells &now, const PartCells &before, const PartCells &after)
{
    take(now.note, before.note, after.note);
    const bool quantity = take(now.peace, before.peace, after.peace);
    return take(now.price, before.price, after.price) || quantity;
}

static bool merge(SideCells &now, const SideCells &before, const SideCells &after)
{
    take(now.name, before.name, after.name);
    take(now.form, before.form, after.form);
    take(now.note, before.note, after.note);
    bool counts = take(now.unit, before.unit, after.unit);
    counts = take(now.peace, before.peace, after.peace) || counts;
    counts = take(now.price, before.price, after.price) || counts;
    for (size_t part = 0; part < now.parts.size(); ++part) {
        const auto of = [&](const SideCells &cells) {
            return part < cells.parts.size() ? cells.parts[part] : PartCells();
        };
        counts = merge(now.parts[part], of(before), of(after)) || counts;
    }
    return counts;
}

bool UndoHistory::giveBack(const UndoStep &step, const UndoStep::Kept &kept)
{
    clsEstData &sheet = document.estm(kept.sheet);
    SheetLine now{.side = cellsOf(sheet, kept.line)};
    if (now.side == kept.after) {
        now.side = kept.before;
        sheet.raw().exchange(kept.line, now);
        return true;
    }
    if (kept.sheet != step.sheet && !step.isWide) // Its amount comes from below.
        return false;
    bool counts = false;
    for (const Side side : bothSides)
        counts = merge(now.side[side], kept.before[side], kept.after[side]) || counts;
    sheet.raw().exchange(kept.line, now);
    if (counts)
        sheet.raw().calculate(kept.line);
    return false;
}
