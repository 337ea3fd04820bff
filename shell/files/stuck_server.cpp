#include "stuck_server.h"

#include "shell/core/folders.h"

#include "platform/files/file.h"
#include "platform/files/inquiry.h"

static QString stuck, away;

static bool isAlone()
{
    return !folders.NetPath.isEmpty() && folders.DataPath.compare(folders.NetPath, Qt::CaseInsensitive) != 0;
}

bool basBrisk::serverHangs()
{
    constexpr int patience = 5000; // ms. A far server takes some seconds.
    Inquiry inquiry;
    inquiry.ask([] { return QByteArray::number(Folder::exists(folders.NetPath)); });
    return !inquiry.answer(patience);
}

void basBrisk::lookForServer()
{
    stuck = isAlone() && serverHangs() ? folders.NetPath : QString();
    away = isAlone() && (!stuck.isEmpty() || !File::exists(folders.NetPath + "Win.dt")) ? folders.NetPath : QString();
}

bool basBrisk::isServerStuck()
{
    return !stuck.isEmpty() && stuck == folders.NetPath && isAlone();
}

bool basBrisk::isServerAway()
{
    return !away.isEmpty() && away == folders.NetPath && isAlone();
}
