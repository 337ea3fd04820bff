#include "backup_journal.h"

#include "shell/core/state.h"

#include "platform/files/file.h"

namespace basQuillon {

QString journalPath()
{
    return folders.DataPath + "Done.bat";
}

void addToJournal(const QString &mark, const QString &relativePath)
{
    const QString journal = journalPath(), line = "COPY " + mark + relativePath + " BKU>";
    if (File::exists(journal))
        for (File file = File::input(journal); !file.atEnd();)
            if (file.line().compare(line, Qt::CaseInsensitive) == 0)
                return;
    File::appendLine(journal, line);
}

void Done(const QString &path)
try {
    const OnError report;
    const QString &data = folders.DataPath;
    if (folders.BackupTo.isEmpty() || folders.BackupFrom.isEmpty() ||
        folders.BackupFrom.compare(data, Qt::CaseInsensitive) != 0)
        return;
    if (path.startsWith(data, Qt::CaseInsensitive))
        addToJournal("ORG>", path.mid(data.size()));
}
catch (const Leave &) {
}

}
