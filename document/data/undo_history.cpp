#include "clsEstimate.h"

#include <algorithm>

void UndoHistory::clear()
{
    UndoPos = UndoEnd = 0;
    steps.fill({});
}

void UndoHistory::recalculated()
{
    for (UndoStep &step : steps)
        step.settled = false;
}

void UndoHistory::UndoPush(int field, const QString &old)
{
    UndoStep step;
    step.field = field;
    step.text = old;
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

void UndoHistory::UndoPush(UndoStep step)
{
    if (step.field < 0) {
        const clsEstData *sheet = &document.estm(step.sheet);
        const auto keep = [&](int line) {
            step.lines.push_back({sheet->id, line, line <= sheet->numEnd() ? sheet->line(line) : SheetLine()});
        };
        step.last = sheet->numEnd();
        for (int line = step.line; line < step.line + step.count; ++line)
            keep(line);
        if (step.line + step.count <= sheet->numEnd())
            keep(step.line + step.count);
        while (sheet->Mother >= 0) {
            const bool isHead = document.estm(sheet->Mother).isPartHead();
            const int below = isHead ? 0 : sheet->hNum(sheet->mLebel());
            sheet = &document.estm(sheet->Mother);
            for (int line = isHead ? 1 : below; line <= (isHead ? sheet->numEnd() : below); ++line)
                keep(line);
        }
    }
    if (UndoPos == int(steps.size())) {
        std::move(steps.begin() + 1, steps.end(), steps.begin());
        --UndoPos;
    }
    steps[size_t(UndoPos)] = std::move(step);
    UndoEnd = ++UndoPos;
}

bool UndoHistory::undo()
{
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

void UndoHistory::exchange(UndoStep &step)
{
    if (step.field >= 0) {
        std::swap(step.text, document.cover.Face[step.field]);
        document.flags.FaceDirty = true;
        document.coverView->fieldChanged(step.field);
        return;
    }
    clsEstData &sheet = document.estm(step.sheet);
    document.panels->show(step);
    const int last = sheet.numEnd();
    for (UndoStep::Kept &kept : step.lines) {
        if (kept.sheet != step.sheet && !step.settled)
            continue;
        const bool isEdited = kept.sheet == step.sheet && kept.line >= step.line && kept.line < step.line + step.count;
        if (!isEdited || step.column != DataColumn::Note || step.side != Side::Cost) // marks set since then stay
            kept.cells.side[Side::Cost].note =
                document.estm(kept.sheet).Data(kept.line, DataColumn::Note, Side::Cost).text();
        document.estm(kept.sheet).raw().exchange(kept.line, kept.cells);
        if (kept.sheet != step.sheet)
            document.panels->lineChanged(kept.sheet, kept.line);
    }
    if (!sheet.isPartHead())
        sheet.dropBlank(step.last); // lines that came with the edit
    step.last = last;
    for (int line = step.line; line < step.line + step.count && line <= sheet.numEnd(); ++line)
        if (const int son = sheet.son(line); son > 0) // The line may have got its sheet since.
            document.carry(document.estm(son));
    if (!step.settled)
        document.carry(sheet);
    document.panels->sheetChanged(step.sheet);
    document.coverView->taxAdjust();
}
