#include "exit_backup.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/files/backup_table.h"
#include "shell/files/file_names.h"
#include "shell/text/text_parts.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/sharing.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <algorithm>
#include <optional>
#include <QHash>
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

// Whoever only looks at a document changes its list, and whoever deletes one has no more use for it.
void add(BackupStore::Sources &sources, const QString &path, const QString &name, BackupSet::Kind kind)
{
    tried([&] { // It may have been deleted a moment ago.
        const BackupStore::State state{File::size(path), File::date(path).toMSecsSinceEpoch()};
        const bool isWork = kind != BackupSet::List && !name.endsWith(".del", Qt::CaseInsensitive);
        sources[name.toUpper()] = {path, name, state, isWork};
    });
}

// In the target all lie in one folder.
BackupStore::Sources allFiles(const BackupTarget &setting)
{
    BackupStore::Sources sources;
    QHash<QString, QHash<QString, QStringList>> listed; // A folder on a server is listed once.
    const auto startOf = [](const QString &name) { return name.left(2).toUpper(); };
    const auto namesIn = [&](const QString &folder) {
        if (!listed.contains(folder)) {
            auto &names = listed[folder];
            for (const QString &name :
                 !folder.isEmpty() && Folder::exists(folder) ? Folder::list(folder + '*') : QStringList())
                names[startOf(name)].append(name);
        }
        return listed[folder];
    };
    for (const BackupCategory &category : backupTable(setting))
        for (const BackupSet &set : category.sets)
            for (const QString &folder : set.from)
                for (const QString &name : namesIn(folder).value(startOf(set.pattern)).filter(set.names()))
                    add(sources, folder + name, set.owner == BackupSet::Station ? nameOfStation(name) : name, set.kind);
    // An older version may have entered more, and so may the price list.
    for (const QString &path : BackupJournal::read().files) {
        const bool isOfStation = path.startsWith(folders.ProgPath, Qt::CaseInsensitive) &&
                                 !path.startsWith(folders.DataPath, Qt::CaseInsensitive);
        const QString name = FilePart(path);
        if (!sources.contains(name.toUpper()) && File::exists(path))
            add(sources, path, isOfStation ? nameOfStation(name) : name, BackupSet::Plain);
    }
    return sources;
}

// The price list may lie on a share of its own.
bool isAway(const BackupSet &set)
{
    return std::ranges::any_of(set.from, [](const QString &folder) {
        return !folder.isEmpty() && !folder.startsWith(folders.DataPath, Qt::CaseInsensitive) &&
               !Folder::answers(folder);
    });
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
    const bool hasTarget = !setting.place.isEmpty();
    std::optional<BackupStore::Sources> missing;
    const auto look = [&] {
        const BackupStore::Sources all = allFiles(setting);
        missing = hasTarget ? BackupStore::missingSinceLast(setting, all) : BackupStore::missingEverywhere(all);
    };
    if (!Folder::exists(folders.DataPath) || tried(look) != 0)
        return {};
    if (!missing)
        return "バックアップは設定されていません";
    missing->removeIf([](const auto &source) { return !source.value().isWork; });
    if (missing->isEmpty() && hasTarget)
        return setting.isFolder() && !Folder::answers(setting.place)
                   ? "バックアップ先がつながっていないので、中を確かめていません"
                   : "";
    if (missing->isEmpty())
        return "見積書と請求書は、ほかのパソコンのバックアップにあります";
    QStringList names;
    for (const QString &name : missing->keys().first(std::min<qsizetype>(most, missing->size())))
        names.append(spokenName(name));
    const qsizetype more = missing->size() - names.size();
    return "バックアップにないもの : " + names.join("、") + (more ? QString(" ほか %1 件").arg(more) : "");
}

QString ExitBackup::failure() const
{
    QStringList lines{"バックアップ先 : " + setting.place};
    if (!away.isEmpty())
        lines.append(away + "のフォルダにつながらないので、" + away + "は写していません");
    if (!firstFailed.isEmpty() || !reason.isEmpty())
        lines.append((firstFailed.isEmpty() ? "" : spokenName(firstFailed) + " : ") + reason);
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
                      "各種構成の「バックアップ」で場所を確かめて、「Ok」を押してください。");
    if (store->wasEmptied() && diesWith(setting.place, folders.DataPath) &&
        !askYesNo("バックアップ先「" + setting.place +
                      "」が空になっています。\rディスクがつながっていないと、データと同じディスクに写すことになり、"
                      "\rそのディスクが壊れたときに、どちらも失われます。\rそれでも、ここにバックアップしますか",
                  Msg::Exclamation + Msg::SecondDefault, "バックアップ")) {
        reason = "バックアップ先のディスクがつながっていないようです";
        say("バックアップは実行できませんでした");
        return false;
    }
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
    // Whoever backs up less than another station says nothing of the rest, nor of what he cannot see.
    QList<QRegularExpression> own;
    for (const BackupCategory &category : backupTable(setting))
        for (const BackupSet &set : category.sets)
            if (isAway(set))
                away = category.name;
            else if (!set.from.isEmpty())
                own.append(set.copies());
    const auto isGone = [&](const QString &name) {
        return !all.contains(name) &&
               std::ranges::any_of(own, [&](const auto &pattern) { return pattern.match(name).hasMatch(); });
    };
    if (!store->begin(isGone)) {
        reason = store->failure();
        return false;
    }
    bool done = away.isEmpty();
    int count = 0;
    double told = monotonic();
    for (const BackupStore::Source &source : missing) {
        breatheStoppably(form);
        if (!store->put(source)) {
            done = false; // One bad file does not keep the others from being saved.
            if (firstFailed.isEmpty()) {
                firstFailed = source.name.toUpper();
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
    if (!dataAreThere() || !store->finish(isGone) || !done)
        return false;
    journal.remove();
    if (!store->unreadable().isEmpty())
        msgBox("次の書類は読めなくなっています。バックアップには、前の内容を残しました。\r" +
                   firstOf(store->unreadable()).join('\r') +
                   "\r各種構成の「バックアップ」の「復元」で、番号を入れて戻せます。",
               Msg::Exclamation, "バックアップ");
    if (!journal.refused.isEmpty())
        msgBox("変更の記録「Done.bat」に、データのほかを写す行がありました。実行していません。\r" +
                   journal.refused.first(),
               Msg::Exclamation, "バックアップ");
    return true;
}

}
