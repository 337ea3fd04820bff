#include "debug_log.h"

#include "shell/core/folders.h"
#include "shell/core/services.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"

namespace basQuillon {

static void trace(const QString &path, const QString &line)
{
    if (services.DebugFlag)
        tried([&] { File::appendLine(path, line); });
}

void DebugMessage(const QString &text)
{
    if (services.DebugFlag)
        msgBox(text, Msg::Information, "デバッグ");
}

void DebugLog(const QString &line)
{
    trace(folders.ProgPath + "QuilErr.log", line);
}

void BugPrint(const QString &line)
{
    trace("c:\\est\\BugPrint.log", line);
}

}
