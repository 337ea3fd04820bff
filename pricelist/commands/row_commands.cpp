#include "row_commands.h"

#include "platform/dialogs/dialogs.h"

namespace Prices {

RowCommands::RowCommands(Desk &shared) : desk(shared), book(shared.book)
{
    PriceFrame &frame = desk.frame;
    frame.mnuIns.on.click = frame.mnuPopLineIns.on.click = desk.command(
        "mnuIns_Click", NeededRight{Right::ArrangePrices, "単価リストの行挿入"}, this, &RowCommands::insert);
    frame.mnuDel.on.click = frame.mnuPopLineDel.on.click = desk.command(
        "mnuDel_Click", NeededRight{Right::ArrangePrices, "単価リストの行削除"}, this, &RowCommands::remove);
    frame.mnuRev.on.click = frame.mnuPopLineRev.on.click = desk.command(
        "mnuRev_Click", NeededRight{Right::ArrangePrices, "単価リストの行復活"}, this, &RowCommands::revive);
    frame.mnuAllSel.on.click = [this] {
        desk.run("mnuAllSel_Click", [this] { desk.view.select({1, book.RowCount()}); });
    };
    frame.mnuItemInp.on.click = desk.command("mnuItemInp_Click", std::nullopt, this, &RowCommands::editItemName);
    frame.mnuLineName.on.click = [this] { desk.run("mnuLineName_Click", [this] { desk.editors.lineNames.open(); }); };
}

void RowCommands::insert()
{
    RowRange rows = desk.view.selection();
    rows.count -= desk.view.foldedInSelection();
    const Outcome outcome = book.LineIns(rows);
    outcome == Outcome::Marked ? refuse("引用マーク中は挿入はできません") : desk.tellUsual(outcome);
    if (outcome == Outcome::Done)
        desk.view.select(rows);
    desk.frame.listCells.undoCls(); // Its steps name cells by their rows.
}

void RowCommands::remove()
{
    if (book.RowCount() == 0)
        return;
    if (book.mayMoveRows() == Outcome::Marked)
        return refuse("引用マーク中は削除はできません");
    if (desk.view.runsUpwards())
        return beep();
    const RowRange rows = desk.view.selection();
    const int count = std::min(rows.count, book.RowCount() - rows.first + 1);
    QString more = desk.view.revealSelection();
    if (const int behind = book.rowsBehind(rows))
        more += QString("中にある単価%1行も一緒に消えます。").arg(behind);
    const QString question = more + (count > 1 ? QString("%1件すべてを").arg(count) : QString()) + "削除しますか";
    if (!more.isEmpty() && !askYesNo(question, Msg::Exclamation + Msg::SecondDefault, "行削除"))
        return;
    const Outcome outcome = book.LineDel(rows);
    desk.tellUsual(outcome);
    if (outcome == Outcome::Done)
        desk.sayAfterwards(QString("%1行を削除しました。行復活で戻ります").arg(count));
    desk.view.select({book.CurRow(), 1});
    desk.frame.listCells.undoCls();
}

void RowCommands::revive()
{
    const int count = book.deletedCount();
    const Outcome outcome = book.revive();
    if (outcome == Outcome::Marked)
        return refuse("引用中は復活はできません");
    if (outcome == Outcome::SponsorRow)
        return refuse("スポンサー行の上には復活できません");
    if (outcome == Outcome::Full)
        return refuse("行数制限のため復活はできません", "単価復元");
    if (outcome != Outcome::Done)
        return desk.tellUsual(outcome);
    desk.view.select({book.CurRow(), count});
    desk.frame.listCells.undoCls();
}

void RowCommands::editItemName()
{
    if (book.level() != Level::Items || desk.learnNews() || book.isReadOnly())
        return;
    if (desk.frame.mnuItemTree.checked())
        msgBox("ツリー表示中は項目名の変更はできません。");
    else if (book.CurRow() > book.RowCount() && book.room() == 0)
        desk.tellUsual(Outcome::Full);
    else
        desk.editors.itemName.open();
}

}
