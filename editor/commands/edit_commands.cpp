#include "edit_commands.h"

#include "input/clsKeyin.h"

#include <algorithm>

EditCommands::EditCommands(const EstimateParts &parts, Editors &boxes)
    : EstimateParts(parts), history(parts.cEst.history), editors(boxes)
{
    window.menus.edit.mnuUndo.on.click = {this, &EditCommands::mnuUndo_Click};
    window.menus.edit.mnuRedo.on.click = {this, &EditCommands::mnuRedo_Click};
}

static QString nameOf(const BySide<SideCells> &before, const BySide<SideCells> &after)
{
    static constexpr std::pair<DataColumn::Kind, const char *> entries[] = {
        {DataColumn::Name, "名称の入力"},  {DataColumn::Specification, "内容の入力"},
        {DataColumn::Unit, "単位の入力"},  {DataColumn::Quantity, "数量の入力"},
        {DataColumn::Price, "単価の入力"}, {DataColumn::Note, "備考の入力"},
    };
    const Side side = before.estimate == after.estimate ? Side::Cost : Side::Estimate;
    const int parts = int(std::max(before[side].parts.size(), after[side].parts.size()));
    for (const auto &[kind, name] : entries)
        for (int part = 0; part <= parts; ++part)
            if (before[side].cell({kind, part}) != after[side].cell({kind, part}))
                return name;
    return "行の変更";
}

// A command is called by what it did to the lines, since their prices above follow by themselves.
static QString nameOf(const UndoHistory::Changes &changes)
{
    if (changes.place.field >= 0)
        return "表紙の入力";
    int came = 0, went = 0, changed = 0;
    const UndoHistory::Line *line = nullptr;
    for (const UndoHistory::Line &each : changes.lines) {
        came += !each.before;
        went += !each.after;
        if (each.sheet != changes.place.sheet || !each.before || !each.after)
            continue;
        ++changed;
        line = each.line == changes.place.line || !line ? &each : line;
    }
    if (came > 0 || went > 0)
        return went == 0 ? "行の挿入" : came == 0 ? "行の削除" : "行の入れ替え";
    return changed == 1  ? nameOf(line->before->side, line->after->side)
           : changed > 1 ? QString("%1行の変更").arg(changed)
                         : "変更";
}

void EditCommands::mnuUndo_Click()
{
    if (window.mdiMove.visible()) // Escape has opened it over what was typed.
        window.mdiMove.finish();
    if (!stepsInText(History::Undo) && history.canUndo())
        runner.run({.name = "mnuUndo_Click",
                    .changes = !(protection.takesPayments() && history.undoesPayment()),
                    .right = std::nullopt},
                   [this] { retrace(History::Undo); });
}

// The open text is not committed: that would be a new step, and the end of all that could be redone.
void EditCommands::mnuRedo_Click()
{
    const bool changes = !(protection.takesPayments() && history.redoesPayment());
    if (stepsInText(History::Redo) || !history.canRedo() || cEst.lock.isHeld() || (changes && protection.Protect()))
        return;
    editors.drop();
    runner.run({.name = "mnuRedo_Click", .changes = changes, .right = std::nullopt},
               [this] { retrace(History::Redo); });
}

// What the document settles anew behind it is no step, or nothing could be redone any more.
void EditCommands::retrace(History way)
{
    const bool isUndo = way == History::Undo;
    if (isUndo)
        history.undo();
    const QString name = nameOf(history.undoneChanges());
    if (!isUndo)
        history.redo();
    notices.lastWord(history.leavesPayment() ? "入金は、その後に変わっているので、そのままです"
                     : isUndo ? "元に戻しました：" + name + (history.canUndo() ? "" : "　これより前には戻れません")
                              : "やり直しました：" + name);
    cEst.followReferences();
    history.settle();
}

// Under the system's input method a text's history begins with a step that changes nothing.
bool EditCommands::stepsInText(History way) const
{
    const auto *box = dynamic_cast<const TextBox *>(window.activeControl());
    if (!box || !editors.isTyping())
        return false;
    const QString before = box->text();
    while (keyin().undo(way))
        if (box->text() != before)
            return true;
    return false;
}
