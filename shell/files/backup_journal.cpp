#include "backup_journal.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"

#include "platform/files/file.h"

#include <QRegularExpression>
#include <QSet>

namespace basQuillon {

QString journalPath()
{
    return folders.DataPath + "Done.bat";
}

// An older version may have left this one, when it was stopped in the middle of a backup.
static QString unfinishedPath()
{
    return folders.DataPath + "Did.bat";
}

static QStringList linesOf(const QString &journal)
{
    QStringList lines;
    if (File::exists(journal))
        for (File file = File::input(journal); !file.atEnd();)
            lines.append(file.line());
    return lines;
}

static void addLines(const QStringList &lines)
{
    QSet<QString> known;
    for (const QString &line : linesOf(journalPath()))
        known.insert(line.toCaseFolded());
    QStringList fresh;
    for (const QString &line : lines) {
        if (!known.contains(line.toCaseFolded()))
            fresh.append(line);
        known.insert(line.toCaseFolded());
    }
    if (!fresh.isEmpty())
        File::appendLine(journalPath(), fresh.join("\r\n"));
}

static void addAll(const QString &mark, const QStringList &relativePaths)
{
    const basBrisk::FileWork work;
    QStringList lines;
    for (const QString &path : relativePaths)
        lines.append("COPY " + mark + path + " BKU>");
    addLines(lines);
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

// Anybody who may write to the folder could otherwise have a colleague's own files copied, or written over.
static QString fileOf(const QString &line)
{
    static const QRegularExpression command(R"(^COPY (ORG|ENV)>([^\\/:*?"<>|][^:*?"<>|]*) BKU>$)");
    const QRegularExpressionMatch found = command.match(line);
    const QString path = found.captured(2);
    if (path.isEmpty() || path.split(QRegularExpression(R"([\\/])")).contains(".."))
        return {};
    return (found.captured(1) == "ORG" ? folders.DataPath : folders.ProgPath) + path;
}

BackupJournal BackupJournal::read()
{
    BackupJournal journal;
    tried([&] {
        if (File::exists(journalPath()))
            journal.content = File::content(journalPath());
        for (const QString &line : linesOf(unfinishedPath()) + linesOf(journalPath())) {
            const QString file = fileOf(line.trimmed());
            if (!file.isEmpty())
                journal.files.append(file);
            else if (line.startsWith("COPY "))
                journal.refused.append(line);
        }
    });
    return journal;
}

void BackupJournal::remove() const
{
    tried([&] {
        if (File::exists(unfinishedPath()))
            File::remove(unfinishedPath());
        if (File::exists(journalPath()) && File::content(journalPath()) == content)
            File::remove(journalPath());
    });
}

}
