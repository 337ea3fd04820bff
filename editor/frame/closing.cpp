#include "closing.h"

#include "document/peers/price_list_window.h"
#include "editor/outward/outside.h"
#include "platform/forms/screen.h"
#include "platform/forms/termination.h"
#include "shell/core/build.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/backup_journal.h"
#include "shell/files/section_files.h"

Closing::Closing(const EstimateParts &parts, Editors &boxes, JumpPanel &jumpPanel, OrderCommands &orderCommands,
                 Arrangement &places, ListEntry &listEntry, WayBack &caller)
    : EstimateParts(parts), editors(boxes), jump(jumpPanel), orders(orderCommands), arrangement(places),
      entry(listEntry), wayBack(caller)
{
    window.menus.mnuReturn.on.click = [this] { window.unload(); };
}

bool Closing::close()
try {
    const OnError report{Answer::Report, Where("frmEstimate", "form_Unload")};
    jump.hide();
    if (isNeeded())
        return false;
    const auto hold = cEst.WaitForSaving();
    if (!hold)
        return refuseWhileBusy(hold.reason());
    if (!editors.commit()) {
        if (!Unattended::now())
            return false;
        editors.drop();
    }
    const Editors::Pause pause(editors);
    const BusyPointer busy;
    entry.keepLock();
    arrangement.keepLayout();
    orders.closeWindows(); // The order sheet may write its suppliers back as it goes.
    const Outcome outcome = store();
    if (outcome == Outcome::Stays)
        return false;
    if (handBack(outcome))
        saveSettings(); // Last, since on a full disk each of them raises an error from which the program can be ended.
    return true;
}
catch (const Leave &) {
    return false;
}

void Closing::abandon()
{
    editors.drop();
    orders.closeWindows();
    (void)handBack(Outcome::Dropped);
}

// A ledger that was opened from this document goes first. Only the lists of sites and customers can do without it.
bool Closing::isNeeded()
{
    const auto forms = Form::all();
    for (const auto &form : forms | std::views::reverse) {
        const auto *ledger = as<LedgerWindow>(form.get());
        const bool standsAlone = as<LedgerList>(form.get()) && !as<ObjectLedgerList>(form.get());
        if (!ledger || ledger->unUse || standsAlone || ledger->relatives.EstAncestor.lock().get() != &window)
            continue;
        notices.tell(window.estTitle() + "から呼び出されている｢" + form->caption() + "｣を先に閉じてください",
                     window.estTitle());
        tried([&] { form->show(); });
        return true;
    }
    return false;
}

bool Closing::refuseWhileBusy(EditingLock::Use use)
{
    notices.refuse(toldUse(use) + "閉じることができません");
    return false;
}

void Closing::saveSettings()
{
    if (cEst.flags.noMsg)
        return;
    const OnError skip{Answer::Next};
    const basQuillon::SavingTogether together;
    window.savePlace({"0", QString::number(cEst.layout.amountPos)});
    editors.saveModes();
}

Closing::Outcome Closing::store()
{
    DocumentFile &file = cEst.file;
    if (cEst.flags.Locked && !(entry.isOvertaken() && file.isChanged()))
        return Outcome::Dropped;
    if (!file.isChanged() && !file.wasSaved()) {
        file.FaceW();
        return Outcome::Unchanged;
    }
    notices.hint("終了保存中...");
    const bool isStored = cEst.flags.GFLAG != FileState::Damaged && file.DataPut() == Result::Done;
    notices.hint("");
    if (isStored)
        return Outcome::Saved;
    const bool hasWork = entry.isOvertaken() ? file.hasNewText() : file.isChanged();
    return hasWork ? dropOrStay() : Outcome::Dropped;
}

Closing::Outcome Closing::dropOrStay()
{
    DocumentFile &file = cEst.file;
    if (Unattended::now()) {
        (void)file.putAside();
        return Outcome::Dropped;
    }
    if (cEst.flags.noMsg)
        return Outcome::Dropped;
    if (!entry.isOvertaken()) { // Else he has just declined to save it as a new document.
        if (!notices.confirm("保存できなかった変更を、このパソコンに残して閉じますか\r"
                             "次にクイロンを始めたときにお知らせし、続きから始められます。",
                             window.estTitle()))
            return Outcome::Stays;
        if (file.putAside() == Result::Done) {
            entry.giveLockBack(); // He need not be told once more that the server is away.
            return Outcome::Dropped;
        }
    }
    return notices.confirmLoss("保存しないで閉じますか") ? Outcome::Dropped : Outcome::Stays;
}

// The row is written only when the file is at home: another station must not open the old one in between.
bool Closing::handBack(Outcome outcome)
{
    const OnError skip{Answer::Next};
    DocumentFile &file = cEst.file;
    window.timFileSave.setRunning(false);
    const bool isNew = window.source.Append && outcome == Outcome::Unchanged;
    const bool isHome = file.fin(outcome == Outcome::Saved) == Result::Done;
    const bool isServerThere = isHome || entry.isOvertaken();
    if (isHome && (file.wasSaved() || isNew || file.paymentNews().isReceivedEntered))
        announceSaving();
    else if (isServerThere)
        entry.release();
    if (outcome != Outcome::Dropped)
        wayBack.EstListWrite();
    wayBack.go();
    letGoOfOthers();
    return isServerThere;
}

// The row describes the file, which after a dropped change is not what the window has shown.
void Closing::announceSaving()
{
    const DocumentFile &file = cEst.file;
    if (file.paymentNews().isReceivedEntered && !Unattended::now())
        tried([&] { (void)FileHead::takeUnasked(file.EstFile + file.xf); }); // The list asks now.
    basQuillon::Done(file.EstFile + file.xf);
    if (file.xd != file.xf)
        basQuillon::Done(file.EstFile + file.xd);
    entry.write(FileHead::FaceRead(file.EstFile + file.xf));
}

void Closing::letGoOfOthers()
{
    const std::shared_ptr<Form> prices = basBrisk::PriceForm;
    if (auto *list = as<PriceListWindow>(prices.get()); list && list->serves(window) && list->Form_Close())
        prices->unload();
    for (const auto &form : Form::all())
        if (auto *related = as<HasRelatives>(form.get());
            related && related->relatives.EstAncestor.lock().get() == &window)
            related->relatives.EstAncestor = {};
    if (!window.source.noMsg) // Else the box is that of the long run which has opened the document.
        basQuillon::StatusBox("", Box::Close);
}
