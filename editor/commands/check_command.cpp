#include "check_command.h"

#include "editor/rules/formula_doubts.h"
#include "editor/rules/lacking_fees.h"
#include "shell/dialogs/status_box.h"

CheckCommand::CheckCommand(const EstimateParts &parts) : EstimateParts(parts)
{
    window.menus.mnuRecalc.on.click = {this, &CheckCommand::mnuRecalc_Click};
}

void CheckCommand::mnuRecalc_Click()
{
    const Command command{
        .name = "mnuRecalc_Click",
        .changes = true,
        .right = NeededRight{Right::EditCell(protection.EstTyp(), Right::Column::Price, Right::Row::Estimate), "検算"},
        .use = EditingLock::Recalculating,
        .whenBusy = {"保存ができないので検算ができません", "検算"}};
    const bool wasDamaged = cEst.flags.GFLAG == FileState::Damaged;
    std::optional<Recalculation::Result> result;
    const auto ask = [this] {
        notices.hint("検算");
        return notices.confirm("検算をしますか?", "検算");
    };
    runner.runAfter(command, ask, [&] {
        cEst.cover.stored = {}; // Today's rounding counts from now on.
        const QString total = cEst.cover.Face[Cover::Total];
        result = Recalculation::Result(cEst.Account());
        cEst.flags.FaceDirty = cEst.flags.FaceDirty || cEst.cover.Face[Cover::Total] != total;
        panels.DetailAllDisp();
        notices.hint("");
    });
    if (result)
        tell(*result, wasDamaged);
}

void CheckCommand::tell(Recalculation::Result result, bool wasDamaged)
{
    const auto sheets = cEst.allSheets();
    QStringList doubts = sheets ? QStringList{FormulaDoubts::in(*sheets), lackingFees(*sheets)} : QStringList();
    doubts.removeAll(QString());
    if (result == Recalculation::Stopped)
        notices.tell("中断しました", "検算");
    else if (result != Recalculation::Damaged && !wasDamaged && !doubts.isEmpty())
        notices.tell(QString(result == Recalculation::Corrected ? "修正しました" : "終了しました") + "\r\r" +
                         doubts.join("\r\r"),
                     "検算");
    else if (result == Recalculation::Consistent)
        basQuillon::StatusBox("終了しました", Box::NoButtons + Msg::Information, "検算", 1);
    else if (result == Recalculation::Corrected && !wasDamaged)
        basQuillon::StatusBox("修正しました", Box::NoButtons + Msg::Exclamation, "検算", 5);
    else
        notices.refuse("データに異常があります", "検算");
}
