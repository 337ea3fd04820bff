#include "restore.h"

#include "document/file/approvals.h"
#include "document/file/file_head.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/files/file_names.h"
#include "shell/files/old_folder.h"
#include "shell/network/file_transfer.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/waits.h"

#include <algorithm>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QSet>
#include <QUuid>

using namespace basQuillon;

namespace {

const QString anyNumber = "*";

}

struct Restore::FileSet {
    enum Kind {
        Plain,
        Covers,  // Each belongs to an older pair, whose details have come before it.
        Ledger,  // One file holds all records, so the user is asked first.
        Records, // Each file has a record in the ledger, which comes along when only one is wanted.
        Words,   // The words in memory would be saved over the file.
    };
    QString pattern; // "%" stands for the number.
    QString folder;
    Kind kind = Plain;
    QString oldFolder{};

    // A document that has been moved is opened from there, so that is the file to replace.
    QString folderOf(const QString &name) const
    {
        const auto holds = [title = TitlePart(name)](const QString &place) {
            return File::exists(place + title + ".mit") || File::exists(place + title + ".fc") ||
                   File::exists(place + title + ".dt");
        };
        return !oldFolder.isEmpty() && holds(oldFolder) && !holds(folder) ? oldFolder : folder;
    }
    QString patternFor(const QString &number) const { return QString(pattern).replace('%', number); }
};

struct Restore::Category {
    QString name;
    QList<FileSet> sets;
};

namespace {

bool isDocument(const QString &name)
{
    static const QRegularExpression document("^[M-R][ib][0-9]+\\.mit$", QRegularExpression::CaseInsensitiveOption);
    return document.match(name).hasMatch();
}

// Documents that were last saved before they had an identity are compared by what a list says of them.
bool isSameDocument(const QString &path, const QString &other)
{
    const QByteArray one = File::content(path), two = File::content(other);
    if (const QUuid its = FileHead::identity(one), others = FileHead::identity(two); !its.isNull() && !others.isNull())
        return its == others;
    const auto cover = FileHead::coverIn(one), otherCover = FileHead::coverIn(two);
    return !cover || !otherCover ||
           (cover->fields.value(Cover::Name) == otherCover->fields.value(Cover::Name) &&
            cover->fields.value(Cover::Customer) == otherCover->fields.value(Cover::Customer));
}

// "Mi7.mit" has the prefix "Mi". Numbers of deleted documents are not given again.
int freeNumber(const QString &prefix, const QStringList &places)
{
    int highest = 0;
    for (const QString &folder : places)
        for (const QString &file : folder.isEmpty() ? QStringList() : Folder::list(folder + prefix + '*'))
            highest = std::max(highest, int(leadingNumber(TitlePart(file).mid(prefix.size()))));
    return highest + 1;
}

// The files of a pair differ only in their extensions, so they keep them.
QString keptName(const QString &name)
{
    const bool ofPair = QRegularExpression::fromWildcard(u"[M-R][ib][0-9]*").match(name).hasMatch() &&
                        !name.endsWith(".mit", Qt::CaseInsensitive);
    return (ofPair ? name : TitlePart(name)) + ".DEL";
}

// Whoever had the price list open when it was copied left the day in it, and on such a day nobody could write it.
bool losesDayLock(const QString &name, const QString &fetched)
{
    if (name.compare("Price.dt", Qt::CaseInsensitive) != 0)
        return true;
    return tried([&] {
               QByteArray content = File::content(fetched);
               constexpr QByteArrayView header = "PRICE ITEM";
               if (content.startsWith("LOCK") && !content.startsWith("LOCKED")) // That one is meant to stay.
                   File::replace(fetched, content.replace(0, header.size(), header));
           }) == 0;
}

}

QList<Restore::Category> Restore::table()
{
    const QString data = folders.DataPath;
    const bool flat = folders.DiskState == Folders::Flat;
    const auto below = [&](const char *kind) { return flat ? data : data + kind + '\\'; };
    const QString est = below("est");
    const QString site = below("site");
    const QString custom = below("custom");
    const QString prices = folders.PricePath.isEmpty() ? folders.ProgPath : AddSlash(folders.PricePath);

    QList<Category> all;
    const auto addBooks = [&](const QString &name, const QString &letter, const QString &folder, DocumentKind kind) {
        for (int book = 1; const QChar first : QString("MNOPQR")) {
            const QString old = oldFolderIn(data, kind);
            all.append({book == 1 ? name : name + QString("(%1)").arg(book),
                        {{first + letter + "%.mit", folder, FileSet::Plain, old},
                         {first + letter + "%.dt", folder, FileSet::Plain, old},
                         {first + letter + "%.fc", folder, FileSet::Covers, old}}});
            ++book;
        }
    };
    addBooks("見積書", "i", est, DocumentKind::Estimate);
    addBooks("請求書", "b", below("bil"), DocumentKind::Bill);
    // clang-format off
    return all + QList<Category>{
        {"工事台帳",       {{"Si%.mit", site}, {"Co%.mit", site}, {"Po%.mit", site}, {"Or%.mit", site}}},
        {"顧客台帳",       {{"Cust1.mit", custom, FileSet::Ledger}, {"Cx%.mit", custom, FileSet::Records}}},
        {"物件台帳",       {{"Object.mdb", below("object"), FileSet::Ledger}}},
        {"工事工程表",     {{"Pa%.mit", site}, {"Pe%.mit", est}}},
        {"見積書印刷書式", {{"Fiorgn.mit", data}}},
        {"請求書印刷書式", {{"Fborgn.mit", data}}},
        {"単価表",         {{"Pr%.dt", prices}}},
        {"辞書",           {{"Dic1.dt", folders.ProgPath, FileSet::Words}}},
    };
    // clang-format on
}

QStringList Restore::categories()
{
    QStringList all;
    for (const Category &category : table())
        all.append(category.name);
    return all;
}

Restore::Restore() = default;
Restore::~Restore() = default;

void Restore::look()
{
    if (backup.open() && !backup.names().isEmpty())
        names = backup.names();
    else if (!backup.isCancelled()) // A backup without a single file is one that is not there.
        failures.append(backup.failure().isEmpty() ? "バックアップがありません。" : backup.failure());
}

void Restore::choose(const QStringList &categories, const QString &number)
{
    wanted = number.isEmpty() ? anyNumber : number;
    for (const Category &category : table()) {
        if (!categories.isEmpty() && !categories.contains(category.name))
            continue;
        if (!categories.isEmpty() && !names.isEmpty() && lacks(category))
            failures.append(category.name + " : バックアップにありません。");
        chosen.append(category);
    }
}

QStringList Restore::deletedSince() const
{
    QStringList deleted;
    for (const Category &category : chosen)
        for (const FileSet &set : category.sets)
            for (const QString &name : matching(set))
                if (backup.wasDeleted(name))
                    deleted.append(name);
    return deleted;
}

void Restore::leaveOut(const QStringList &files)
{
    names.removeIf([&](const QString &name) { return files.contains(name, Qt::CaseInsensitive); });
}

bool Restore::has(const QString &title) const
{
    const auto brings = [&](const FileSet &set) {
        return std::ranges::any_of(matching(set), [&](const QString &name) {
            return TitlePart(name).compare(title, Qt::CaseInsensitive) == 0;
        });
    };
    return std::ranges::any_of(chosen,
                               [&](const Category &category) { return std::ranges::any_of(category.sets, brings); });
}

// One file that cannot come back keeps no other away.
void Restore::run()
{
    const basBrisk::FileWork work;
    for (const Category &category : chosen)
        bring(category);
}

QStringList Restore::matching(const FileSet &set) const
{
    return names.filter(QRegularExpression::fromWildcard(set.patternFor(wanted).replace('[', "[[]")));
}

// Whoever asks for particular files must hear that the backup has none of them.
bool Restore::lacks(const Category &category) const
{
    const bool byNumber = category.sets.last().pattern.contains('%');
    if (byNumber && wanted == anyNumber)
        return false;
    return std::ranges::all_of(category.sets, [&](const FileSet &set) {
        return (byNumber && set.kind == FileSet::Ledger) || matching(set).isEmpty();
    });
}

void Restore::bring(const Category &category)
{
    const bool single = category.sets.last().pattern.contains('%') && wanted != anyNumber;
    QSet<QString> halved; // Of these pairs the details have not come.
    for (const FileSet &set : category.sets) {
        if (single && set.kind == FileSet::Ledger)
            continue;
        for (const QString &name : matching(set)) {
            if (backup.isCancelled())
                return;
            if (set.kind == FileSet::Ledger && !mayReplaceLedger(category.name, name)) {
                failures.append(name);
                continue;
            }
            const QString folder = set.folderOf(name);
            const bool isHalf = set.kind == FileSet::Covers && halved.contains(TitlePart(name).toUpper());
            if (isHalf || !bringFile(name, folder) || (set.kind == FileSet::Covers && !uncoverPair(name, folder))) {
                halved.insert(TitlePart(name).toUpper());
                if (!backup.isCancelled())
                    failures.append(name);
            }
            else if (set.kind == FileSet::Words) {
                DicLoad();
            }
            doEvents();
        }
        if (single && set.kind == FileSet::Records)
            if (const auto record = basBrisk::CustomGet(BackupTarget::asSet().place, wanted.toInt()); !record.isEmpty())
                basBrisk::CustomPut(set.folder, wanted.toInt(), record);
    }
}

// A single file of the same number would be opened in place of the pair. If the backup has none, it is set aside.
bool Restore::uncoverPair(const QString &cover, const QString &folder) const
{
    const QString single = TitlePart(cover) + ".mit";
    if (names.contains(single, Qt::CaseInsensitive) || !File::exists(folder + single))
        return true;
    return FileTrans(folder + single, folder + keptName(single)) == Result::Done &&
           tried([&] { File::remove(folder + single); }) == 0;
}

// Only a folder tells how old its file is.
bool Restore::mayReplaceLedger(const QString &category, const QString &name) const
{
    const BackupTarget target = BackupTarget::asSet();
    if (!target.isFolder())
        return true;
    QString date;
    tried([&] { date = File::date(AddSlash(target.place) + name).toString("yyyy/MM/dd H:mm:ss"); });
    const QString question = QString("%1を復元すると%2以降に入力した%1の全てのデータが消えます\r\n%1を復元しますか");
    return askYesNo(question.arg(category, date), Msg::Exclamation, "復元");
}

bool Restore::bringFile(const QString &name, const QString &folder)
{
    const QString current = folder + name, fetched = Folder::temporary() + "Restore.tmp";
    const auto clean = qScopeGuard([&] { tried([&] { File::remove(fetched); }); });
    if (!backup.get(name, fetched) || !isWhole(name, fetched) || !hasOwnStamps(name, fetched) ||
        !losesDayLock(name, fetched))
        return false;
    tried([&] { Folder::makeAll(folder); });
    bool isTaken = false;
    if (isDocument(name) && File::exists(current) && tried([&] { isTaken = !isSameDocument(current, fetched); }) != 0)
        return false;
    if (isTaken)
        return bringAsFurther(name, fetched, folder);
    return putAside(name, folder) && FileTrans(fetched, current) == Result::Done;
}

// What lies there is kept, but not over another document that was deleted.
bool Restore::putAside(const QString &name, const QString &folder) const
{
    const QString current = folder + name, deleted = folder + keptName(name);
    if (!File::exists(current) || (BackupTarget::asSet().isFolder() && !isDocument(name)))
        return true;
    bool isFree = true;
    if (isDocument(name) && File::exists(deleted))
        tried([&] { isFree = isSameDocument(current, deleted); });
    return FileTrans(current, isFree ? deleted : folder + TitlePart(name) + ".bak") == Result::Done;
}

// Somebody has been given its number since it was deleted.
bool Restore::bringAsFurther(const QString &name, const QString &fetched, const QString &folder)
{
    const QString prefix = name.left(2);
    const DocumentKind kind = prefix[1].toLower() == u'i' ? DocumentKind::Estimate : DocumentKind::Bill;
    const int number = freeNumber(prefix, {folder, oldFolderIn(folders.DataPath, kind)});
    const bool worked = tried([&] {
                            QByteArray content = File::content(fetched);
                            FileHead::putIdentity(content, QUuid::createUuid());
                            File::replace(folder + prefix + QString::number(number) + ".mit", content);
                        }) == 0;
    if (worked)
        moved.append(
            QString("%1番は別の書類が使っているので、%2番に戻しました。").arg(TitlePart(name).mid(2)).arg(number));
    return worked;
}

// On a new computer the members may have been registered anew.
bool Restore::hasOwnStamps(const QString &name, const QString &fetched) const
{
    if (!isDocument(name) || backup.memberNames().isEmpty())
        return true;
    return tried([&] {
               QByteArray content = File::content(fetched);
               dropStampsOfStrangers(content, backup.memberNames());
               File::replace(fetched, content);
           }) == 0;
}

// An older version may have left half a document there, when its line dropped.
bool Restore::isWhole(const QString &name, const QString &fetched) const
{
    bool whole = false;
    tried([&] {
        const QByteArray content = File::content(fetched);
        whole = backup.isWhole(name, content.size()) || !isDocument(name) || FileHead::isWhole(content);
    });
    return whole;
}
