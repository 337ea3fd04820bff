#include "backup_journal.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"

#include "platform/files/file.h"

#include <QSet>

namespace basQuillon {

QString journalPath()
{
    return folders.DataPath + "Done.bat";
}

static void addAll(const QString &mark, const QStringList &relativePaths)
{
    const basBrisk::FileWork work;
    const QString journal = journalPath();
    QSet<QString> known;
    if (File::exists(journal))
        for (File file = File::input(journal); !file.atEnd();)
            known.insert(file.line().toCaseFolded());
    QStringList fresh;
    for (const QString &path : relativePaths) {
        const QString line = "COPY " + mark + path + " BKU>";
        if (!known.contains(line.toCaseFolded()))
            fresh.append(line);
        known.insert(line.toCaseFolded());
    }
    if (!fresh.isEmpty())
        File::appendLine(journal, fresh.join("\r\n"));
}

void addToJournal(const QString &mark, const QString &relativePath)
{
    addAll(mark, {relativePath});
}

void Done(const QString &path)
{
    DoneAll({path});
}

void DoneAll(const QStringList &paths)
try {
    const OnError report;
    const QString &data = folders.DataPath;
    if (folders.BackupTo.isEmpty() || folders.BackupFrom.isEmpty() ||
        folders.BackupFrom.compare(data, Qt::CaseInsensitive) != 0)
        return;
    QStringList inside;
    for (const QString &path : paths)
        if (path.startsWith(data, Qt::CaseInsensitive))
            inside.append(path.mid(data.size()));
    if (!inside.isEmpty())
        addAll("ORG>", inside);
}
catch (const Leave &) {
}

}
