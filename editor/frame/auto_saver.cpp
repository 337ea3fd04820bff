#include "auto_saver.h"

#include "platform/forms/screen.h"
#include "shell/core/services.h"
#include "shell/members/server_watch.h"
#include "shell/session/frmOpen.h"
#include "shell/windows/control_routines.h"

#include <QScopedValueRollback>
#include <QScopeGuard>

namespace {

// The count goes on from one document to the next.
int secondsOfLastWindow = 0;

}

AutoSaver::AutoSaver(const EstimateParts &parts, Arrangement &places, ListEntry &listEntry)
    : EstimateParts(parts), arrangement(places), entry(listEntry), seconds(std::exchange(secondsOfLastWindow, 0))
{
    window.timFileSave.on.tick = cEst.lock.inBackground([this] { timFileSave_Timer(); });
}

AutoSaver::~AutoSaver()
{
    secondsOfLastWindow = seconds;
}

void AutoSaver::timFileSave_Timer()
{
    if (entry.isLockOver() && basBrisk::isServerThere())
        entry.keepLock();
    if (mayCount() && ++seconds >= services.AutoSave * 60)
        save();
}

bool AutoSaver::mayCount() const
{
    return services.AutoSave > 0 && !cEst.flags.Locked && cEst.flags.GFLAG != FileState::Damaged &&
           !window.mdiMove.visible() && !isSigningIn() && now().time() <= QTime(23, 55);
}

void AutoSaver::save()
{
    seconds = 0;
    if (!cEst.file.isChanged())
        return;
    if (!cEst.file.isWithinReach()) {
        constexpr int soon = 10;
        seconds = services.AutoSave * 60 - soon;
        return;
    }
    const bool hadScreenSaver = basQuillon::ScreenSaverActive();
    if (hadScreenSaver)
        basQuillon::ScreenSaverActive(false);
    const auto screenSaver = qScopeGuard([&] {
        if (hadScreenSaver)
            basQuillon::ScreenSaverActive(true);
    });
    const BusyPointer busy;
    const QString hint = window.pctStatus.message;
    const QScopedValueRollback filing(cEst.flags.FilingMsg, QString("自動保存中..."));
    notices.hint(cEst.flags.FilingMsg);
    arrangement.keepLayout();
    if (cEst.file.autoSave() == Result::Done)
        notices.hint(hint);
    else // Enter is for the next cell, not for a question. 保存 and closing ask.
        notices.lastWord(entry.isOvertaken() ? entry.state() + "。書込み禁止です" : failure);
    cEst.flags.Esc = false;
}
