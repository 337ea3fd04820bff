#include "network_lock.h"

#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

using namespace basQuillon;

static int holder() // of today
{
    QStringList lock;
    Exload(WinFileName(), "LOCK", lock);
    lock = withoutEmptyEnd(lock);
    if (lock.size() != 2 || Value(lock[0]).date().date() != now().date())
        return 0;
    return int(leadingNumber(lock[1]));
}

void NetworkLock::take()
{
    if (members.ChergeNum < 1)
        return;
    const int member = holder();
    other = member > 0 && member != members.ChergeNum;
    held = other ? 0 : members.ChergeNum;
    if (held)
        exSave(WinFileName(), "LOCK", {now().date().toString("yyyy/MM/dd"), QString::number(members.ChergeNum)});
}

void NetworkLock::release()
{
    if (held && holder() == held)
        exSave(WinFileName(), "LOCK", {});
    held = 0;
    other = false;
}
