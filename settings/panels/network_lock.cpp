#include "network_lock.h"

#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/office_day.h"

using namespace basQuillon;

static int holderOfToday(const QStringList &lock)
{
    if (lock.size() != 2 || Value(lock[0]).date().date() != basBrisk::officeDay())
        return 0;
    return int(leadingNumber(lock[1]));
}

void NetworkLock::take()
{
    if (members.ChergeNum < 1)
        return;
    const auto isFree = [this](const QStringList &lock) {
        const int member = holderOfToday(lock);
        other = member > 0 && member != members.ChergeNum;
        return !other;
    };

    // A station that may not write the file must still learn of the lock.
    QStringList seen;
    Exload(WinFileName(), "LOCK", seen);
    if (isFree(withoutEmptyEnd(seen)))
        exChange(WinFileName(), "LOCK", [&](QStringList &lock) {
            if (isFree(lock))
                lock = {basBrisk::officeDay().toString("yyyy/MM/dd"), QString::number(members.ChergeNum)};
        });
    held = other ? 0 : members.ChergeNum;
}

void NetworkLock::release()
{
    if (held)
        exChange(WinFileName(), "LOCK", [this](QStringList &lock) {
            if (holderOfToday(lock) == held)
                lock.clear();
        });
    held = 0;
    other = false;
}
