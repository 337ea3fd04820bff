#include "folder_commands.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "shell/config/base_settings.h"
#include "shell/config/data_folder.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/members/members.h"

namespace Prices {

namespace {

const QString copyTitle = "単価表の複写";

// Whoever opens a copy reads there what everything costs.
bool mayLeaveCopy()
{
    if (basQuillon::mayTakeCostsOut(DocumentKind::Estimate))
        return true;
    refuse("使用者制限の為単価表の複写はできません", copyTitle);
    return false;
}

}

FolderCommands::FolderCommands(Desk &shared) : desk(shared), book(shared.book)
{
    PriceFrame &frame = desk.frame;
    frame.mnuLock.on.click = desk.command("mnuLock_Click", NeededRight{Right::EditPriceItems, "単価リストのロック"},
                                          this, &FolderCommands::toggleLock);
    frame.mnuRepaire.on.click = desk.command("mnuRepaire_Click", NeededRight{Right::ArrangePrices, "項目再編成"}, this,
                                             &FolderCommands::rebuild);
    frame.mnuPath.on.click =
        desk.command("mnuPath_Click", NeededRight{Right::MovePrices, "単価パス"}, this, &FolderCommands::moveFolder);
    frame.mnuPriceCopy.on.click = desk.command("mnuPriceCopy_Click", NeededRight{Right::CopyPrices, "単価複写"}, this,
                                               &FolderCommands::copyFolder);
}

void FolderCommands::toggleLock()
{
    if (!book.Locked()) {
        if (askYesNo("単価表をロックしますか", Msg::Question, "単価表"))
            desk.tellUsual(book.lock());
        return;
    }
    const QString reason = members.NetWork ? "他の人が単価表を使用している可能性があります\r" : "単価表の";
    if (askYesNo(reason + "ロックを解除しますか", members.NetWork ? Msg::Exclamation : Msg::Question, "単価表"))
        desk.tellUsual(book.unlock());
}

void FolderCommands::rebuild()
{
    if (!askOkCancel("単価リストの項目を再編成します。\r\r項目名は｢名称｣の1行目の名称になります。\r"
                     "また階層化している名称も項目リストに表示されます。",
                     Msg::Exclamation + Msg::SecondDefault, "項目再編成"))
        return;
    const BusyPointer busy;
    desk.tellUsual(book.rebuild([this](int list) { desk.frame.StatusDisp(QString("項目再編成中 %1").arg(list)); }));
    desk.frame.listCells.undoCls();
    desk.view.select({book.CurRow(), 1});
}

// ------------------------------------------------------------------------------------------------ other folders

QString FolderCommands::askOtherFolder(const QString &prompt, const QString &caption)
{
    const QString folder = basQuillon::AskPath(desk.frame, book.folder().path(), prompt, caption);
    return folder.isEmpty() || Folder::same(folder, book.folder().path()) ? QString() : basQuillon::AddSlash(folder);
}

bool FolderCommands::save()
{
    const Outcome outcome = book.DataPut();
    desk.tellUsual(outcome);
    return outcome == Outcome::Done || !book.isChanged();
}

void FolderCommands::moveFolder()
{
    if (book.level() != Level::Items)
        return;
    const QString folder = askOtherFolder("移動先のﾊﾟｽ名を指定してください", "単価表のパス");
    if (folder.isEmpty() || !save())
        return;
    const QString question = "指定パス(" + folder + ")には単価表はありません\r単価表をコピーしますか";
    const CopyTarget target(folder, desk);
    if (!target.holdsPrices() && book.RowCount() > 0 && askYesNo(question, Msg::Question, copyTitle)) {
        if (!mayLeaveCopy())
            return;
        const Copied copied = copyTo(target);
        if (copied.state == Copied::Changed)
            msgBox("他の端末が先に単価表を作りました。\rコピーせずに、その単価表を開きます", Msg::Information,
                   copyTitle);
        else if (copied.state != Copied::Whole)
            return;
    }
    book.abandon();
    book.open(folder);
    folders.PricePath = folder;
    basQuillon::BaseSave(); // After a kill the program must not go on with the list that was left behind.
    desk.frame.listCells.undoCls();
    desk.view.select({1, 1});
}

void FolderCommands::copyFolder()
{
    if (!mayLeaveCopy())
        return;
    const QString folder = askOtherFolder("複写先のﾊﾟｽ名を指定してください", {});
    if (folder.isEmpty())
        return;
    Copied copied{Copied::Changed};
    bool overwrites = false;
    while (copied.state == Copied::Changed) {
        const CopyTarget target(folder, desk);
        overwrites = target.holdsPrices();
        if (!mayReplace(target) || !save())
            return;
        copied = copyTo(target);
    }
    const QString former = copied.former.isEmpty() ? QString() : "\r前の単価表は「" + copied.former + "」にあります";
    if (copied.state == Copied::Whole || copied.state == Copied::Stopped)
        msgBox((copied.state == Copied::Whole ? "終了しました" : "中止しました") + former, Msg::Information, copyTitle);
    if (copied.state != Copied::Failed)
        return;
    const QString failure = QString("複写に失敗しました %1").arg(copied.error);
    if (overwrites)
        refuse(failure + (former.isEmpty() ? "\r複写先は前の単価表のままです" : former), copyTitle);
    else if (askYesNo(failure + "\r複写先の単価を削除しますか？", Msg::Question, copyTitle))
        removePriceFiles(PriceFolder(folder, desk));
}

bool FolderCommands::mayReplace(const CopyTarget &target)
{
    const QString place = "指定パス(" + target.folder().path() + ')', question = "\r単価表を複写しますか?";
    if (!target.holdsPrices())
        return askYesNo(place + "には単価表はありません" + question, Msg::Question, copyTitle);
    const QString sizes =
        QString("\rいまの%1項目が、%2項目の単価表に替わります").arg(target.items()).arg(book.RowCount());
    return askYesNo(place + "には単価表があります。コピーすると上書きをします" + sizes + question,
                    Msg::Exclamation + Msg::SecondDefault, copyTitle);
}

Copied FolderCommands::copyTo(const CopyTarget &target)
{
    const BusyPointer busy;
    stopAsked = false;
    if (book.takeBackLists() != Outcome::Done)
        return {Copied::Stopped};
    const Copied copied = CopyListFiles(book.folder(), target, *this);
    if (copied.state == Copied::Refused)
        refuse("指定パス(" + target.folder().path() +
                   ")の単価表は、他の端末が使用中か、書込み禁止のため、複写できません。\r"
                   "だれも使っていないときは、その単価表を開いて「ﾛｯｸ」を解除してください",
               copyTitle);
    return copied;
}

bool FolderCommands::mayCopy(int file, int lastFile)
{
    desk.frame.StatusDisp(QString("単価複写中：%1/%2").arg(file).arg(lastFile));
    breatheStoppably();
    return !std::exchange(stopAsked, false) || !askYesNo("中止しますか？", Msg::Question, "単価複写");
}

bool FolderCommands::mayPassOver(const QString &file, int error)
{
    return askYesNo('"' + errorText(error) + "\"のため複写できません(" + file + ")\r続けますか", Msg::Exclamation,
                    copyTitle);
}

}
