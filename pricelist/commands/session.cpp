#include "session.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/termination.h"
#include "shell/core/folders.h"
#include "shell/members/absent_server.h"

namespace Prices {

Session::Session(Desk &shared, LevelCommands &levelCommands) : desk(shared), book(shared.book), levels(levelCommands)
{
    PriceFrame &frame = desk.frame;
    frame.mnuPriceLine.on.click = [this](int line) { desk.run("mnuPriceLine_Click", [&] { choosePriceLine(line); }); };
    frame.mnuFile.on.click = [this] { desk.view.showStatus(); }; // It says why a grey command does nothing.
    frame.mnuReturn.on.click = frame.btnReturn.on.click = [this] { desk.run("form_Close", [this] { leave(); }); };
}

void Session::serve(const Ref<Form> &father)
{
    desk.father.form = father;
    book.udPos = desk.father.preferredLine();
}

void Session::choosePriceLine(int line)
{
    desk.father.prefer(line);
    book.udPos = line;
}

void Session::follow(const Ref<Form> &father)
{
    const int before = book.udPos;
    serve(father);
    if (book.udPos != before)
        desk.view.refresh();
    comeBack();
}

void Session::comeBack()
{
    const bool isIdle = inUse && !desk.isRunning() && desk.frame.editing() == PriceFrame::Editing::Nothing;
    const bool wasLocked = book.Locked();
    if (isIdle && (desk.learnNews() || book.Locked() != wasLocked))
        desk.view.refresh();
    desk.view.showMenus();
}

void Session::open(const Ref<Form> &father)
{
    desk.run(inUse ? "PriceChange" : "form_Set", [&] {
        serve(father);
        if (inUse)
            desk.learnNews();
        else
            Form_Set();
        PriceChange();
    });
    desk.frame.show();
    desk.frame.focusGrid();
}

void Session::Form_Set()
{
    if (!Folder::exists(folders.PricePath))
        refuse("単価リストのフォルダ「" + folders.PricePath +
                   "」が見つかりません。\rディスクをつなぐか、「ﾌｧｲﾙ」→「ﾊﾟｽ」で選び直してください。",
               "単価リスト");
    desk.hasDeclined = false;
    book.open(folders.PricePath);
    if (desk.hasDeclined && askYesNo("他の端末の変更を残します。\rこのパソコンに残っている自分の変更を破棄しますか",
                                     Msg::Exclamation + Msg::SecondDefault, "単価リスト保存"))
        book.folder().dropKept();
    desk.frame.listCells.undoCls();
    inUse = true;
    followed.reset();
    closingFailed = false;
    tellDay();
}

void Session::tellDay()
{
    const bool areOld = basBrisk::lacksOfficePrices(), isNews = areOld && !knowsDay;
    knowsDay = areOld;
    if (const QDateTime day = isNews ? basBrisk::dateOfPrices(folders.PricePath) : QDateTime(); day.isValid())
        msgBox("データサーバにつながっていないので、" + day.toString("yyyy年M月d日") + "の単価です", Msg::Exclamation,
               "単価リスト");
}

// An open list goes with the estimate to another sheet, and otherwise stays where the user has left it.
void Session::PriceChange()
{
    const QString title = desk.father.MidleName();
    const bool isThere = book.level() != Level::Items && book.item().name.text() == title;
    if (std::exchange(followed, title) == title || isThere || book.goToItems() != Outcome::Done)
        return;
    const bool isFound = !title.isEmpty() && book.FindMidleItem(title);
    desk.view.select({std::max(book.CurRow(), 1), 1});
    if (isFound && (!book.item().isHeading() || book.item().list > 0)) // Its items stand below it.
        levels.ui2ud();
}

// A disk that never comes back must not hold the user for ever: the second attempt offers to give the changes up.
bool Session::Form_Close(Closing closing)
{
    if (!inUse)
        return true;
    desk.hasDeclined = false;
    const Outcome outcome =
        book.close(closing == Closing::Forced ? PriceFolder::Use::Forcing : PriceFolder::Use::Leaving);
    desk.tellUsual(outcome);
    if (outcome != Outcome::Done && Unattended::now()) {
        book.keepHere();
        book.abandon();
    }
    else if (outcome != Outcome::Done && book.isChanged()) {
        const bool isFirst = !std::exchange(closingFailed, true) && !desk.hasDeclined;
        const QString question = desk.hasDeclined
                                     ? "他の端末の変更を残します。\r自分の変更を破棄して単価リストを閉じますか"
                                     : "単価リストを保存できません。\r変更を破棄して閉じますか";
        if (isFirst || !askYesNo(question, Msg::Exclamation + Msg::SecondDefault, "単価リスト保存"))
            return false;
        book.abandon();
    }
    inUse = false;
    desk.frame.savePlaceAndChecks();
    return true;
}

bool Session::leave(Closing closing)
{
    if (!Form_Close(closing))
        return false;
    desk.frame.hide();
    if (desk.father.window())
        desk.father.form->show();
    return true;
}

}
