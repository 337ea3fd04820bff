#include "exit_backup.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/backup_journal.h"
#include "shell/files/file_names.h"
#include "shell/files/old_folder.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <QRegularExpression>

namespace basQuillon {

namespace {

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

// Whoever works alone may have the price list in the program's folder. In an office each station has its own there.
QString priceFolder()
{
    const QString used = folders.PricePath.isEmpty() ? folders.ProgPath : AddSlash(folders.PricePath);
    const bool isOwn = !members.NetWork && used.startsWith(folders.ProgPath, Qt::CaseInsensitive);
    return isOwn ? used : folders.DataPath;
}

void add(BackupStore::Sources &sources, const QString &path)
{
    tried([&] { // It may have been deleted a moment ago.
        const BackupStore::State state{File::size(path), File::date(path).toMSecsSinceEpoch()};
        sources[FilePart(path).toUpper()] = {path, state};
    });
}

// In the target all lie in one folder. Of two with one name the later is taken.
BackupStore::Sources allFiles(const BackupTarget &setting)
{
    const Folders &f = folders;
    // clang-format off
    const std::pair<QString, QStringList> sets[] = {
        {oldFolderIn(f.DataPath, DocumentKind::Estimate), documents({"?i"})},
        {oldFolderIn(f.DataPath, DocumentKind::Bill), documents({"?b"})},
        {f.EstPath, documents({"Mi", "Ni", "Oi", "Pi", "Qi", "Ri"}) + QStringList{"Pe*.mit", "Order*.mit"}},
        {f.DataPath, {"Fiorgn.mit"}},
        {f.BilPath, documents({"Mb", "Nb", "Ob"})},
        {f.EstPath, documents({"Pb", "Qb", "Rb"})},
        {f.BilPath, documents({"Pb", "Qb", "Rb"}) + QStringList{"Order*.mit"}},
        {f.DataPath, {"Fborgn.mit"}},
        {f.SitePath, {"si*.mit", "Or*.mit", "Pa*.mit"}},
        {f.CustomPath, {"cx*.mit", "Cust1.mit"}},
        {f.DataPath, {"Pd*.mit", "Se*.mit"}},
        {setting.withPrices ? priceFolder() : "", {"Pr*.dt"}},
        {setting.hasPriority ? f.ProgPath : "", {"Dic1.dt"}},
        {f.ObjectPath, {"object.mdb"}},
    };
    // clang-format on
    BackupStore::Sources sources;
    QHash<QString, QStringList> listed; // A folder on a server is listed once.
    for (const auto &[folder, patterns] : sets) {
        if (!listed.contains(folder))
            listed[folder] = folder.isEmpty() || !Folder::exists(folder) ? QStringList() : Folder::list(folder + '*');
        for (const QString &name : listed[folder])
            if (std::ranges::any_of(patterns, [name = name.toLower()](const QString &pattern) {
                    return like(name, pattern.toLower());
                }))
                add(sources, folder + name);
    }
    // An older version may have entered more, and so may the price list.
    for (const QString &path : BackupJournal::read().files)
        if (!sources.contains(FilePart(path).toUpper()) && File::exists(path))
            add(sources, path);
    return sources;
}

// "MI7.MIT" is 見積書7. Of a further book it is 見積書7(2).
QString spoken(const QString &name)
{
    static const QRegularExpression document("^([M-R])([IB])0*([0-9]+)\\.");
    const QRegularExpressionMatch found = document.match(name);
    if (!found.hasMatch())
        return name;
    const int book = found.captured(1)[0].unicode() - u'M' + 1;
    return (found.captured(2) == "I" ? "見積書" : "請求書") + found.captured(3) +
           (book > 1 ? QString("(%1)").arg(book) : "");
}

}

ExitBackup::ExitBackup()
{
    if (setting.place.mid(1, 1) == ":")
        setting.place = TrimPathSlash(setting.place);
}

bool ExitBackup::offered() const
{
    return !setting.place.isEmpty() && (folders.BackupOn || !lacking().isEmpty());
}

QString ExitBackup::lacking(int most) const
{
    if (setting.place.isEmpty())
        return BackupStore::isMade() ? "" : "バックアップは設定されていません";
    BackupStore::Sources missing;
    tried([&] { missing = BackupStore::missingSinceLast(setting, allFiles(setting)); });
    if (missing.isEmpty())
        return {};
    QStringList names;
    for (const QString &name : missing.keys().first(std::min<qsizetype>(most, missing.size())))
        names.append(spoken(name));
    const qsizetype more = missing.size() - names.size();
    return "バックアップにないもの : " + names.join("、") + (more ? QString(" ほか %1 件").arg(more) : "");
}

QString ExitBackup::failure() const
{
    QStringList lines{"バックアップ先 : " + setting.place};
    if (!firstFailed.isEmpty() || !reason.isEmpty())
        lines.append((firstFailed.isEmpty() ? "" : spoken(firstFailed) + " : ") + reason);
    lines.append(lacking(1));
    return lines.join('\r');
}

void ExitBackup::cancel()
{
    cancelled = true;
    if (store)
        store->cancel();
}

bool ExitBackup::playBackup(const std::function<void(const QString &)> &say, Form *form)
try {
    const OnError report;
    const BusyPointer busy;
    const auto refuse = [&](const QString &why) {
        Screen::setPointer(Pointer::Default);
        say("バックアップは実行できませんでした");
        msgBox(why, Msg::Critical, "バックアップ");
        return false;
    };
    if (folders.DataPath.compare(folders.BackupFrom, Qt::CaseInsensitive) != 0)
        return refuse("バックアップするディスクが指定ディスクと違うためバックアップできません");
    if (!dataAreThere())
        return false;
    if (setting.isAmongData())
        return refuse("バックアップ先がデータフォルダの中になっています。\r"
                      "各種構成の「バックアップ」で、別の場所を指定してください。");
    const basBrisk::FileWork work;
    say("バックアップ中");
    store = std::make_shared<BackupStore>(setting);
    if (!store->open()) {
        reason = store->failure();
        if (setting.isAddress() && !cancelled)
            return refuse("FTPのバックアップはできません\r" + reason);
        say("バックアップは実行できませんでした");
        return false;
    }
    if (store->isOfOthers())
        return refuse("このバックアップ先には、別のデータフォルダのバックアップがあります。\r"
                      "各種構成の「バックアップ」で、バックアップ先を指定し直してください。");
    const bool done = copyMissing(say, form);
    say(done               ? "バックアップ終了しました"
        : folders.BackupOn ? "バックアップに失敗しました"
                           : "バックアップは実行できませんでした");
    folders.BackupOn = folders.BackupOn && !done;
    return done;
}
catch (const Leave &) {
    say("バックアップは実行できませんでした");
    return false;
}

bool ExitBackup::copyMissing(const std::function<void(const QString &)> &say, Form *form)
{
    const BackupJournal journal = BackupJournal::read();
    const BackupStore::Sources all = step([&] { return allFiles(setting); });
    if (folders.BackupOn)
        store->forget();
    const BackupStore::Sources missing = store->missing(all);
    if (!store->begin()) {
        reason = store->failure();
        return false;
    }
    bool done = true;
    int count = 0;
    double told = monotonic();
    for (const BackupStore::Source &source : missing) {
        breatheStoppably(form);
        if (!store->put(source)) {
            done = false; // One bad file does not keep the others from being saved.
            if (firstFailed.isEmpty()) {
                firstFailed = FilePart(source.path).toUpper();
                reason = store->failure();
            }
            if (store->isLost() || !dataAreThere())
                return false;
        }
        ++count;
        if (monotonic() > told + 0.5) {
            told = monotonic();
            say(QString("バックアップ中  %1 / %2").arg(count).arg(missing.size()));
        }
    }
    if (!dataAreThere() || !store->finish(all) || !done)
        return false;
    journal.remove();
    if (!journal.refused.isEmpty())
        msgBox("変更の記録「Done.bat」に、データのほかを写す行がありました。実行していません。\r" +
                   journal.refused.first(),
               Msg::Exclamation, "バックアップ");
    return true;
}

}
