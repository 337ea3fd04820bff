#include "level_commands.h"

#include "platform/dialogs/dialogs.h"

namespace Prices {

static bool hasPrice(const PriceRow &row)
{
    const auto isGiven = [&](PriceRow::Column column) { return !row[column].isEmpty(); };
    return isGiven(PriceRow::Content) || isGiven(PriceRow::price(0)) || isGiven(PriceRow::price(1)) ||
           isGiven(PriceRow::price(2));
}

LevelCommands::LevelCommands(Desk &shared) : desk(shared), book(shared.book)
{
    PriceFrame &frame = desk.frame;
    frame.mnuDown.on.click = frame.btnDN.on.click =
        desk.command("mnuDown_Click", std::nullopt, this, &LevelCommands::openRow);
    frame.mnuUP.on.click = frame.btnUP.on.click = [this] {
        if (desk.frame.editing() == PriceFrame::Editing::Detail)
            return desk.editors.commit();
        desk.run("mnuUP_Click", [this] { desk.tellUsual(book.goUp()); });
    };
    frame.mnuFloor.on.click =
        desk.command("mnuFloor_Click", NeededRight{Right::ArrangePrices, "階層化"}, this, &LevelCommands::group);
    frame.mnuRef.on.click =
        desk.command("mnuRef_Click", NeededRight{Right::ArrangePrices, "復元"}, this, &LevelCommands::dissolve);
    frame.mnuSponser.on.click = desk.command("mnuSponser_Click", NeededRight{Right::ArrangePrices, "ｽﾎﾟﾝｻｰ行設定"},
                                             this, &LevelCommands::makeSupplierRow);

    const auto stepping = [this](const char *procedure, LevelStep step) {
        return [this, procedure, step] { desk.run(procedure, [&] { stepLevel(step); }); };
    };
    frame.mnuFloorUP.on.click = stepping("mnuFloorUP_Click", LevelStep::Up);
    frame.mnuFloorDown.on.click = stepping("mnuFloorDown_Click", LevelStep::Down);
    frame.mnuFloorClear.on.click = stepping("mnuFloorClear_Click", LevelStep::Clear);
}

void LevelCommands::ui2ud()
{
    if (desk.father.showsOldBreakdown())
        return refuse("見積書が従来型の内訳書の時は名称には移動できません");
    desk.tellUsual(book.ui2ud(desk.father.MidleName()));
}

void LevelCommands::udDown()
{
    if (book.linkAt(book.CurRow()))
        return desk.tellUsual(book.followLink());
    if (book.CurRow() > book.RowCount() && book.room() == 0)
        return desk.tellUsual(Outcome::Full);
    if (!desk.details.DetailView() && hasRight("単価詳細", Right::OpenPriceDetail))
        desk.editors.detail.open();
}

void LevelCommands::openRow()
{
    if (!desk.learnNews())
        book.level() == Level::Items ? ui2ud() : udDown();
}

void LevelCommands::group()
{
    book.SetCurRow(desk.view.selection().first);
    const Outcome outcome = book.group();
    if (outcome == Outcome::Marked)
        return refuse("引用マークをしていると階層化はできません");
    if (outcome == Outcome::Link)
        return refuse("既に階層化されています");
    if (outcome == Outcome::SponsorRow)
        return refuse("スポンサー行は階層化できません");
    desk.tellUsual(outcome);
}

void LevelCommands::dissolve()
{
    const Outcome outcome = book.dissolve();
    if (outcome == Outcome::Marked)
        return refuse("引用マークをしていると復元はできません");
    if (outcome == Outcome::Full)
        return refuse("行数制限のため復元はできません", "単価復元");
    desk.tellUsual(outcome);
}

void LevelCommands::makeSupplierRow()
{
    if (book.level() == Level::Names && !book.linkAt(book.CurRow()) && hasPrice(book.currentRow()) &&
        !askYesNo("この行の内容と単価は使えなくなります。\rｽﾎﾟﾝｻｰ行にしますか", Msg::Exclamation + Msg::SecondDefault,
                  "ｽﾎﾟﾝｻｰ行設定"))
        return;
    const Outcome outcome = book.makeSupplierRow();
    outcome == Outcome::Link ? refuse("既に階層化されています") : desk.tellUsual(outcome);
}

void LevelCommands::stepLevel(LevelStep step)
{
    const PriceTable<PriceItem> &items = book.index().items;
    const int row = book.CurRow();
    if (book.level() != Level::Items || !desk.frame.mnuItemTree.checked() || !items.has(row) ||
        !hasRight("階層の変更", Right::ArrangePrices))
        return;
    PriceItem item = items[row];
    item.level = steppedLevel(items, row, step);
    desk.tellUsual(book.store(row, item));
}

}
