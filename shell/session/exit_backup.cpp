#include "exit_backup.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/files/file_names.h"
#include "shell/files/old_folder.h"
#include "shell/network/file_transfer.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"

#include <optional>

namespace basQuillon {

namespace {

bool isGone(const QString &target)
{
    return target.startsWith("ftp", Qt::CaseInsensitive) ? RemoteExists(target) : !Folder::exists(target);
}

// A folder that is away looks like one with nothing to copy.
bool dataAreThere()
{
    return step([] {
        if (!Folder::exists(folders.DataPath))
            fail(Err::NoPath);
        return true;
    });
}

// A document is one file, or the older pair of a cover and its details.
QStringList documents(const QStringList &prefixes)
{
    QStringList patterns;
    for (const QString &prefix : prefixes)
        patterns += {prefix + "*.mit", prefix + "*.fc", prefix + "*.dt"};
    return patterns;
}

QByteArray journalContent()
{
    return File::exists(journalPath()) ? File::content(journalPath()) : QByteArray();
}

QString spelledOut(QString path, const QString &target)
{
    for (const auto &[mark, folder] :
         {std::pair{"ORG>", folders.DataPath}, {"ENV>", folders.ProgPath}, {"BKU>", target}})
        if (const qsizetype at = path.indexOf(mark); at >= 0)
            path.replace(at, 4, folder);
    return path;
}

}

ExitBackup::ExitBackup() : target(setting.place)
{
    if (target.mid(1, 1) == ":")
        target = TrimPathSlash(target);
}

bool ExitBackup::offered() const
{
    return !target.isEmpty() && (folders.BackupOn || File::exists(journalPath()));
}

QString ExitBackup::failure() const
{
    return "バックアップ先 : " + target + (firstFailed.isEmpty() ? "" : "\rファイル : " + firstFailed);
}

Result ExitBackup::copy(const QString &from, const QString &to)
{
    const Result result = FileTrans(from, AddSlash(to) + FilePart(from));
    if (result == Result::Failed && firstFailed.isEmpty())
        firstFailed = from;
    return result;
}

ExitBackup::Copied ExitBackup::doBackup(const QString &folder, const QString &pattern, const QString &to)
{
    if (folder.isEmpty())
        return Copied::All;
    const auto names = step([&] { return std::optional(Folder::list(folder + pattern)); });
    if (!names || !dataAreThere())
        return Copied::NoMore;
    Copied result = Copied::All;
    for (const QString &name : *names) {
        if (copy(folder + name, to) == Result::Done)
            continue;
        if (isGone(to))
            return Copied::NoMore;
        result = Copied::NotAll;
    }
    return result;
}

bool ExitBackup::playBackup(const std::function<void(const QString &)> &say)
try {
    const OnError report;
    const auto refuse = [](const QString &why) {
        Screen::setPointer(Pointer::Default);
        msgBox(why, Msg::Critical, "バックアップ");
        return false;
    };
    const BusyPointer busy;
    if (folders.DataPath.compare(folders.BackupFrom, Qt::CaseInsensitive) != 0)
        return refuse("バックアップするディスクが指定ディスクと違うためバックアップできません");
    if (RemoteExists(target))
        return refuse("FTPのバックアップはできません");
    if (!dataAreThere())
        return false;
    const basBrisk::FileWork work;
    if (!folders.BackupOn && !File::exists(journalPath()))
        return true;
    say("バックアップ中");
    const bool done = folders.BackupOn ? copyAll() : playJournal();
    say(done               ? "バックアップ終了しました"
        : folders.BackupOn ? "バックアップに失敗しました"
                           : "バックアップは実行できませんでした");
    return done;
}
catch (const Leave &) {
    say("バックアップは実行できませんでした");
    return false;
}

bool ExitBackup::copyAll()
{
    const Folders &f = folders;
    const auto old = [&](DocumentKind kind) {
        const QString folder = oldFolderIn(f.DataPath, kind);
        return Folder::exists(folder) ? folder : QString();
    };
    // clang-format off
    const std::pair<QString, QStringList> sets[] = {
        {old(DocumentKind::Estimate), documents({"?i"})},
        {old(DocumentKind::Bill), documents({"?b"})},
        {f.EstPath, documents({"Mi", "Ni", "Oi", "Pi", "Qi", "Ri"})},
        {f.EstPath, {"Pe*.mit", "Order*.mit"}},
        {f.DataPath, {"Fiorgn.mit"}},
        {f.BilPath, documents({"Mb", "Nb", "Ob"})},
        {f.EstPath, documents({"Pb", "Qb", "Rb"})},
        {f.BilPath, documents({"Pb", "Qb", "Rb"})},
        {f.BilPath, {"Order*.mit"}},
        {f.DataPath, {"Fborgn.mit"}},
        {f.SitePath, {"si*.mit", "Or*.mit", "Pa*.mit"}},
        {f.CustomPath, {"cx*.mit"}},
        {f.DataPath, {"Pd*.mit", "Se*.mit"}},
        {setting.withPrices ? f.DataPath : "", {"Pr*.dt"}},
        {f.ObjectPath, {"object.mdb"}},
        {f.CustomPath, {"Cust1.mit"}},
    };
    // clang-format on
    const QByteArray journal = journalContent();
    bool done = true;
    for (const auto &[folder, patterns] : sets)
        for (const QString &pattern : patterns) {
            const Copied copied = doBackup(folder, pattern, target);
            if (copied == Copied::NoMore)
                return false;
            done &= copied == Copied::All; // One bad file does not keep the others from being saved.
        }
    // What another station has entered meanwhile may have come too late for this backup.
    if (done && File::exists(journalPath()) && journalContent() == journal)
        File::remove(journalPath());
    return done;
}

// What a run before this one left unfinished comes first; the newer journal then waits for the next end.
bool ExitBackup::playJournal()
{
    const QString running = folders.DataPath + "Did.bat", kept = folders.DataPath + "done.bak";
    if (FileTrans(journalPath(), kept) == Result::Failed)
        return false;
    if (!File::exists(running))
        File::rename(journalPath(), running);
    if (runJournal(running))
        return true;
    restoreJournal(kept);
    return false;
}

bool ExitBackup::runJournal(const QString &path)
{
    bool copied = true;
    const int error = tried([&] {
        for (File file = File::input(path); !file.atEnd();) {
            const QString line = file.line().trimmed();
            if (!line.startsWith("COPY "))
                continue;
            const QString from = spelledOut(line.section(' ', 1, -2), target),
                          to = spelledOut(line.section(' ', -1), target);
            const bool deleted = !File::exists(from) && Folder::exists(folders.DataPath);
            copied = deleted || copy(from, to) == Result::Done;
            if (!copied)
                return;
        }
        File::remove(path);
    });
    if (error)
        msgBox(errorText(error) + "\rバックアップの実行ができません", Msg::Critical, "バックアップ");
    return copied && !error;
}

}
