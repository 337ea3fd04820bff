#include "restore.h"

#include "document/file/approvals.h"
#include "document/file/approver.h"
#include "document/file/block_file.h"
#include "document/file/file_head.h"
#include "document/file/held_file.h"
#include "document/file/put_aside.h"
#include "input/dictionary_file.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/files/document_folders.h"
#include "shell/files/file_names.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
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
using PutAside::isSameDocument;

namespace {

const QString anyNumber = "*";
const QString newNumber = "%1番は別の書類が使っているので、%2番に戻しました。";

bool isOfDocument(const QString &name) // It may also be half of an older pair.
{
    static const QRegularExpression document("^[M-R][ib][0-9]+\\.", QRegularExpression::CaseInsensitiveOption);
    return document.match(name).hasMatch();
}

// Numbers of deleted documents are not given again, nor those in the list whose files lie elsewhere.
QString freeTitle(const QString &prefix)
{
    return prefix + QString::number(freeNumber(prefix));
}

QList<Permit> stampsIn(const QString &document)
{
    return File::exists(document)
               ? Approvals::in(File::binary(document, File::Read).get(1, BlockFile::headSize)).permits
               : QList<Permit>();
}

// Whatever stamps they have.
bool isSameText(const QByteArray &one, const QByteArray &other)
{
    const auto of = [](const QByteArray &file) { return Fingerprint::of({file, {}}); };
    return one == other || (of(one).identity == of(other).identity && of(one).content == of(other).content &&
                            FileHead::sheetSettings(one) == FileHead::sheetSettings(other) &&
                            Approvals::in(one).issueDate == Approvals::in(other).issueDate);
}

// Nothing is gained by putting the other one in its place: at most it has other stamps, or none.
bool isAsGood(const QByteArray &present, const QByteArray &other)
{
    return isSameText(present, other) &&
           (isApproved(Approvals::in(present).permits) || !isApproved(Approvals::in(other).permits));
}

std::optional<DocumentKind> documentsIn(const BackupCategory &category)
{
    const QString first = QString(category.sets.first().pattern).replace('%', '1');
    return isOfDocument(first) ? std::optional(kindOf(first)) : std::nullopt;
}

// What replaces something asks for the right to change it.
std::optional<Right::Path> neededFor(const BackupCategory &category)
{
    using enum DocumentKind;
    if (const auto kind = documentsIn(category))
        return Right::Reorganise(*kind);
    const QMap<QString, Right::Path> others{{"見積書印刷書式", Right::SetPrintFormat(Estimate)},
                                            {"請求書印刷書式", Right::SetPrintFormat(Bill)},
                                            {"単価表", Right::ArrangePrices}};
    const auto found = others.find(category.name);
    return found == others.end() ? std::nullopt : std::optional(*found);
}

bool hasEntries(const QString &list)
{
    constexpr qint64 beforeEntries = 256;
    return File::exists(list) && File::size(list) > beforeEntries;
}

// The files of a pair differ only in their extensions, so they keep them. And "Pr3.del" is a list that was deleted in
// the price list, which takes it back when it finds no other.
QString keptName(const QString &name)
{
    static const QRegularExpression ofPrices("^Pr[0-9]+\\.", QRegularExpression::CaseInsensitiveOption);
    const bool isWhole = !isDocument(name) && (isOfDocument(name) || ofPrices.match(name).hasMatch());
    return (isWhole ? name : TitlePart(name)) + ".DEL";
}

QString earlierPath()
{
    return Folder::temporary() + "Earlier.tmp";
}

// The typed number's document, as the backup has it.
QString copiedPath()
{
    return Folder::temporary() + "Copied.tmp";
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

QStringList Restore::categories()
{
    QStringList all;
    for (const BackupCategory &category : backupTable())
        if (category.isOffered)
            all.append(category.name);
    return all;
}

Restore::Restore() = default;
Restore::~Restore()
{
    for (const QString &file : {earlierPath(), copiedPath()})
        tried([&] { File::remove(file); });
}

// A backup without a single file is one that is not there.
void Restore::look()
{
    if (BackupTarget::asSet().place.isEmpty())
        whyEmpty = "バックアップ先が設定されていません。";
    else if (!backup.open())
        whyEmpty = backup.failure();
    else if (backup.names().isEmpty())
        whyEmpty = "まだバックアップがありません。";
    names = whyEmpty.isEmpty() ? backup.names() : QStringList();
}

void Restore::choose(const QStringList &categories, const QString &number)
{
    wanted = number.isEmpty() ? anyNumber : number;
    for (const BackupCategory &category : backupTable()) {
        if (!categories.isEmpty() && !categories.contains(category.name))
            continue;
        if (const auto right = neededFor(category); right && ChergeProtect(*right) == Access::Refused) {
            if (category.isOffered)
                outcome.refused.append(category.name + "（使用者制限）");
            continue;
        }
        if (!categories.isEmpty() && !findHere(category) && lacks(category) && whyEmpty.isEmpty())
            outcome.failed.append(category.name + " : バックアップにありません。");
        chosen.append(category);
    }
    if (!whyEmpty.isEmpty() && files().isEmpty() && !backup.isCancelled())
        outcome.failed.append(whyEmpty);
}

QStringList Restore::files() const
{
    QStringList all;
    for (const BackupCategory &category : chosen)
        for (const BackupSet &set : category.sets)
            all += matching(set);
    return all;
}

QStringList Restore::deletedSince() const
{
    QStringList deleted = files();
    deleted.removeIf([this](const QString &name) { return !backup.wasDeleted(name); });
    return deleted;
}

QStringList Restore::changedSince()
{
    if (wanted != anyNumber)
        return {};
    QStringList approved, others;
    const auto look = [&](const QString &name, const QString &file) {
        const QDateTime saved = backup.savedAt(name);
        if (!isDocument(name) || !saved.isValid() || !File::exists(file) || File::date(file) <= saved)
            return;
        const QList<Permit> stamps = stampsIn(file);
        if (approverOver(stamps)) // It will stay as it is.
            return;
        // Whoever closes a document gives it a new date.
        if (BackupTarget::asSet().isFolder() && backup.get(name, copiedPath()) &&
            isSameText(File::content(file), File::content(copiedPath())))
            return;
        if (isApproved(stamps))
            approved.append(spokenName(name) + "（承認済み）");
        else
            others.append(spokenName(name));
    };
    for (const BackupCategory &category : chosen)
        for (const BackupSet &set : category.sets)
            for (const QString &name : matching(set))
                tried([&] { look(name, set.folderOf(name) + name); });
    return approved + others;
}

void Restore::leaveOut(const QStringList &files)
{
    names.removeIf([&](const QString &name) { return files.contains(name, Qt::CaseInsensitive); });
}

bool Restore::has(const QString &title) const
{
    return std::ranges::any_of(
        files(), [&](const QString &name) { return TitlePart(name).compare(title, Qt::CaseInsensitive) == 0; });
}

// One file that cannot come back keeps no other away, but without its line none does.
Restore::Outcome Restore::run()
{
    const basBrisk::FileWork work;
    locked = lockedDocuments();
    for (const BackupCategory &category : chosen)
        if (!bring(category))
            break;
    return outcome;
}

QStringList Restore::matching(const BackupSet &set) const
{
    const QStringList own = names.filter(set.copies(wanted));
    return own.isEmpty() ? names.filter(set.copiesOfAnybody(wanted)) : own;
}

// Whoever asks for particular files must hear that the backup has none of them.
bool Restore::lacks(const BackupCategory &category) const
{
    const bool byNumber = category.sets.last().pattern.contains('%');
    if (byNumber && wanted == anyNumber)
        return false;
    return std::ranges::all_of(category.sets, [&](const BackupSet &set) {
        return (byNumber && set.kind == BackupSet::Ledger) || matching(set).isEmpty();
    });
}

// What was made today is in no backup yet. Still a deleted document is there, and so is what another one was before.
// The deleted ones come first: they take nobody's place.
bool Restore::findHere(const BackupCategory &category)
{
    const QString name = QString(category.sets.first().pattern).replace('%', wanted), title = TitlePart(name);
    if (wanted == anyNumber || !isDocument(name))
        return false;
    const QStringList listed = documentFiles(name);
    QStringList documents;
    const auto isAmong = [](const QStringList &files, const QString &file) {
        return std::ranges::any_of(files, [&](const QString &other) { return isSameDocument(file, other); });
    };
    for (const QString &file : documentFiles(title + ".DEL") + documentFiles(title + "-*.DEL")) {
        const auto identity = FileHead::readIdentity(file);
        if (!isAmong(listed + documents, file) && !(identity && present(title.left(2)).contains(*identity)))
            documents.append(file);
    }
    QStringList &meant = here[name.toUpper()];
    for (const QString &file : documents + listed) {
        const QStringList copies = PutAside::of(name, file);
        if (copies.isEmpty())
            continue;
        const auto isWhole = [](const QString &path) { return FileHead::isWhole(File::content(path)); };
        const auto whole = std::ranges::find_if(copies, isWhole);
        meant.append(isWhole(file) || whole == copies.end() ? file : *whole); // A damaged one never comes back.
    }
    if (!meant.isEmpty() && !names.contains(name, Qt::CaseInsensitive))
        names.append(name);
    return !meant.isEmpty();
}

// False: nothing more will come.
bool Restore::bring(const BackupCategory &category)
{
    const bool single = category.sets.last().pattern.contains('%') && wanted != anyNumber;
    // Where that folder is lost, the list would wait for it, though the documents are back.
    if (const auto kind = documentsIn(category); kind && !single)
        tried([&] { Folder::makeAll(oldFolderIn(folders.DataPath, *kind)); });
    QSet<QString> halved; // Of these pairs the details have not come.
    for (const BackupSet &set : category.sets) {
        if (single && set.kind == BackupSet::Ledger)
            continue;
        for (const QString &name : set.kind == BackupSet::Prices ? wantedPrices(set) : matching(set)) {
            if (backup.isCancelled())
                return false;
            const QString title = TitlePart(name).toUpper();
            if ((set.kind == BackupSet::Covers && halved.contains(title)) || !bringOf(set, name)) {
                halved.insert(title);
                if (backup.isCancelled())
                    return false;
                noteFailure(name);
                if (backup.isLost()) {
                    outcome.failed.append("バックアップ先から読めなくなったので、残りは戻していません。\r" +
                                          backup.failure());
                    return false;
                }
            }
            else if (isOfDocument(name)) {
                outcome.hasDocuments = true;
            }
            doEvents();
        }
        if (single && set.kind == BackupSet::Records)
            if (const auto record = basBrisk::CustomGet(BackupTarget::asSet().place, wanted.toInt()); !record.isEmpty())
                basBrisk::CustomPut(set.to, wanted.toInt(), record);
    }
    return true;
}

bool Restore::bringOf(const BackupSet &set, const QString &name)
{
    const QString folder = set.folderOf(name);
    switch (set.kind) {
    case BackupSet::Covers: return bringFile(name, folder + name) && uncoverPair(name, folder);
    case BackupSet::Ledger: return mayReplaceLedger(name) && bringFile(name, folder + name);
    case BackupSet::List: return hasEntries(folder + name) || bringFile(name, folder + name);
    case BackupSet::Words: return bringWords(set, name);
    case BackupSet::Prices: return bringFile(name, set.to + withoutStation(name));
    case BackupSet::Records:
    case BackupSet::Plain: break;
    }
    return wanted != anyNumber && isDocument(name) ? bringMeant(name, folder + name) : bringFile(name, folder + name);
}

// Whoever types a number may mean the document that has it now, or another one that had it.
bool Restore::bringMeant(const QString &name, const QString &current)
{
    QStringList meant = here.value(name.toUpper());
    if (backup.names().contains(name, Qt::CaseInsensitive)) {
        if (!backup.get(name, copiedPath()))
            return false;
        const auto join = [&] {
            const auto isCopied = [](const QString &file) { return isSameDocument(file, copiedPath()); };
            if (const auto same = std::ranges::find_if(meant, isCopied); same != meant.end())
                *same = copiedPath();
            else
                meant.append(copiedPath());
        };
        if (tried(join) != 0)
            return false;
    }
    isAnswered = false;
    for (const QString &document : meant)
        if (!isAnswered && !bringFile(name, current, document))
            return false;
    return true;
}

// The station's own price list. A new computer has none there, and only the user knows whose will do.
QStringList Restore::wantedPrices(const BackupSet &set)
{
    const QStringList all = matching(set);
    if (all.isEmpty() || set.copies(wanted).match(all.first()).hasMatch())
        return all;
    QMap<QString, QStringList> lists; // by the marks of their stations
    for (const QString &name : all)
        lists[name.section('-', 1)].append(name);
    for (const QStringList &list : lists) {
        QDateTime saved;
        for (const QString &name : list)
            saved = std::max(saved, backup.savedAt(name));
        if (askYesNo("バックアップに、このパソコンの単価表はありません。\r" +
                         saved.toString("yyyy/MM/dd hh:mm に保存された") + "単価表を、ここで使いますか",
                     Msg::Question, "復元"))
            return list;
    }
    return {};
}

// Both files of a pair are one document.
void Restore::noteFailure(const QString &name)
{
    if (const QString spoken = spokenName(name); !outcome.failed.contains(spoken))
        outcome.failed.append(spoken);
}

// Only the station's own words replace what is there; those of others are added.
bool Restore::bringWords(const BackupSet &set, const QString &name)
{
    const QString current = set.to + set.pattern, fetched = Folder::temporary() + "Restore.tmp";
    const auto clean = qScopeGuard([&] { tried([&] { File::remove(fetched); }); });
    const bool isOwn = set.copies().match(name).hasMatch();
    const auto merge = [&] {
        const QByteArray before = File::exists(current) ? File::content(current) : QByteArray();
        const auto words = isOwn ? QList<DicEntry>() : DicEntries(before);
        const QByteArray after = DicFile(DicMerge(words, {}, DicEntries(File::content(fetched))));
        File::replace(current, after);
        outcome.hasChanged |= after != before;
    };
    if (!backup.get(name, fetched) || tried(merge) != 0)
        return false;
    DicLoad(); // The words in memory would be saved over the file.
    // At a data server each member has words of his own. They gain what they lack, and are saved with the next ones.
    if (const auto all = DicMerge(dictionary.DicTable(), {}, DicEntries(File::content(current)));
        all != dictionary.DicTable())
        dictionary.setTable(all);
    return true;
}

// A single file of the same number would be opened in place of the pair. If the backup has none, it is set aside, or
// the pair makes room for it when it is another document.
bool Restore::uncoverPair(const QString &cover, const QString &folder)
{
    const QString title = TitlePart(cover), single = title + ".mit";
    if (names.contains(single, Qt::CaseInsensitive) || !File::exists(folder + single))
        return true;
    return tried([&] {
               if (isSameDocument(folder + cover, folder + single)) {
                   if (isProtected(folder + single)) // It is what opens.
                       return;
                   PutAside::keep(folder + single, folder + keptName(single));
                   return File::remove(folder + single);
               }
               const QString free = freeTitle(title.left(2));
               for (const char *extension : {".dt", ".fc"})
                   File::rename(folder + title + extension, folder + free + extension);
               noteMove(newNumber, title, free);
           }) == 0;
}

// Only a folder tells how old its file is.
bool Restore::mayReplaceLedger(const QString &name) const
{
    const BackupTarget target = BackupTarget::asSet();
    if (!target.isFolder())
        return true;
    QString date;
    tried([&] { date = File::date(AddSlash(target.place) + name).toString("yyyy/MM/dd H:mm:ss"); });
    const QString question = QString("%1を復元すると%2以降に入力した%1の全てのデータが消えます\r\n%1を復元しますか");
    return askYesNo(question.arg(spokenName(name), date), Msg::Exclamation, "復元");
}

bool Restore::bringFile(const QString &name, const QString &current, const QString &source)
{
    const QString folder = FolderPart(current), fetched = Folder::temporary() + "Restore.tmp";
    const auto clean = qScopeGuard([&] { tried([&] { File::remove(fetched); }); });
    const bool isFetched =
        source.isEmpty() ? backup.get(name, fetched) : tried([&] { File::copy(source, fetched); }) == 0;
    if (!isFetched || !isWhole(name, fetched) || !losesDayLock(FilePart(current), fetched))
        return false;
    tried([&] { Folder::makeAll(folder); });
    bool isElsewhere = false;
    const auto look = [&] {
        const auto identity = FileHead::identity(File::content(fetched));
        isElsewhere = File::exists(current) ? !isSameDocument(current, fetched)
                                            : identity && present(name.left(2)).contains(*identity);
    };
    if (isDocument(name) && tried(look) != 0)
        return false;
    if (isElsewhere)
        return bringElsewhere(name, fetched, folder);
    return replace(name, current, fetched);
}

// What lies there stays beside it.
bool Restore::replace(const QString &name, const QString &current, const QString &fetched)
{
    const bool isChosen = isDocument(name) && wanted != anyNumber, isThere = File::exists(current);
    if (isChosen && isProtected(current))
        return true;
    const QString content = isChosen ? wantedContent(name, current, fetched) : fetched;
    if (content.isEmpty())
        return outcome.noneIsWanted = true;
    outcome.noneIsWanted = false;
    bool isTheSame = false, spoils = false, losesStamps = false;
    const auto compare = [&] {
        if (content != fetched)
            File::copy(content, fetched);
        const QByteArray copied = File::content(fetched), then = withDueStamps(name, copied);
        if (then != copied) // Else its date stays, too.
            File::replace(fetched, then);
        const QByteArray now = isThere ? File::content(current) : QByteArray();
        isTheSame = isThere && (isDocument(name) ? isAsGood(now, then) : now == then);
        spoils = isThere && isDocument(name) && FileHead::isWhole(now) && !FileHead::isWhole(then);
        losesStamps = then != copied && !(isTheSame && isApproved(Approvals::in(now).permits));
    };
    if (tried(compare) != 0 || spoils)
        return false;
    if (isTheSame) {
        outcome.same[current] = backup.savedAt(name);
        outcome.unapproved += losesStamps;
        return true;
    }
    if (isProtected(current))
        return true;
    const auto keep = [&] { PutAside::keep(current, FolderPart(current) + keptName(FilePart(current))); };
    if ((isThere && tried(keep) != 0) || FileTrans(fetched, current) != Result::Done)
        return false;
    if (!isThere && isOfDocument(name))
        noteOldCopy(current);
    outcome.hasChanged = isAnswered = true;
    outcome.unapproved += losesStamps;
    if (isThere && isDocument(name))
        outcome.replaced.append(spokenName(FilePart(current)));
    return true;
}

// While the server is away, the office's documents come back as copies. What was deleted here was written here.
void Restore::noteOldCopy(const QString &document)
{
    const QString title = TitlePart(document);
    const auto identity = FileHead::readIdentity(document);
    if (!identity || !filesLike(title.left(2) + "*.DEL").contains(*identity))
        basBrisk::noteOldCopy(title);
}

// What replaces a document asks what changing it asks. A damaged one cannot be changed in any other way.
bool Restore::isProtected(const QString &document)
{
    const QString name = FilePart(document);
    const bool isHalf = isOfDocument(name) && !isDocument(name); // An older pair has locks, but no stamps.
    QString why;
    tried([&] {
        if (!File::exists(document) || (!isHalf && (!isDocument(name) || !FileHead::isWhole(File::content(document)))))
            return;
        if (const int approver = isHalf ? 0 : approverOver(stampsIn(document)))
            why = memberNumbered(approver).Name + "によって承認済み";
        else if (locked.contains(TitlePart(name), Qt::CaseInsensitive))
            why = "ロックされています";
    });
    if (const QString refused = spokenName(name) + "（" + why + "）";
        !why.isEmpty() && !outcome.refused.contains(refused))
        outcome.refused.append(refused);
    return !why.isEmpty();
}

// It has changed places with another document, or somebody gave its number again after it was deleted.
bool Restore::bringElsewhere(const QString &name, const QString &fetched, const QString &folder)
{
    const QString prefix = name.left(2);
    QString target;
    bool isPresent = false;
    const int error = tried([&] {
        const auto identity = FileHead::identity(File::content(fetched));
        QHash<QUuid, QString> &places = present(prefix);
        isPresent = identity && places.contains(*identity);
        target = isPresent ? places[*identity] : folder + freeTitle(prefix) + ".mit";
        if (identity)
            places[*identity] = target;
    });
    if (error)
        return false;
    // The backup has it under its present number, too, and this is what it was before.
    if (isPresent && (backup.wasDeleted(name) || !isMeant(name, target)))
        return noteMove("%1番だった書類は、いま%2番にあります。", name, target);
    return replace(name, target, fetched) &&
           (outcome.noneIsWanted ||
            noteMove(isPresent ? "%1番だった書類は、いまの番号の%2番に戻しました。" : newNumber, name, target));
}

// Whoever types a number may mean the document that has it now.
bool Restore::isMeant(const QString &name, const QString &target) const
{
    const QString question =
        QString("バックアップの%1番は、いま%2番にある書類です。\r%2番を、バックアップの内容に戻しますか");
    return wanted == anyNumber ||
           askYesNo(question.arg(TitlePart(name).mid(2), TitlePart(target).mid(2)), Msg::Question, "復元");
}

bool Restore::noteMove(const QString &text, const QString &name, const QString &now)
{
    outcome.moved.append(text.arg(TitlePart(name).mid(2), TitlePart(now).mid(2)));
    return true;
}

QHash<QUuid, QString> &Restore::filesLike(const QString &pattern)
{
    if (const auto known = documents.find(pattern); known != documents.end())
        return *known;
    QHash<QUuid, QString> &found = documents[pattern];
    for (const QString &file : documentFiles(pattern))
        if (const auto identity = FileHead::readIdentity(file))
            found[*identity] = file;
    return found;
}

// A stamp says what its owner has seen, and anybody can fill a folder and call it a backup. So only rank "A", which may
// take every stamp off, brings any back, and none of a number that is somebody else's by now.
QByteArray Restore::withDueStamps(const QString &name, QByteArray document) const
{
    if (isDocument(name))
        dropStampsOfStrangers(document, members.ChergeRank == "A" ? backup.membersOf(name) : QMap<int, QString>());
    return document;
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

// A mistake is often noticed when the backup has it already, and whoever has restored too much wants that back. So with
// a number typed the user says which content is meant, before anything is replaced. "": it is none of them.
QString Restore::wantedContent(const QString &name, const QString &current, const QString &fetched)
{
    const QList<Content> contents = contentsOf(name, current, fetched);
    if (contents.isEmpty()) // It is the same, or nobody can read what it is.
        return fetched;
    bool losesApproval = false;
    tried([&] { losesApproval = isApproved(stampsIn(current)); });
    const QString place = spokenName(FilePart(current)), former = spokenName(name);
    const bool isGone = !File::exists(current) && place != former;
    const QString request = isGone          ? place + "として戻しますか"
                            : losesApproval ? "いまの内容は承認済みです。それでも、これに戻しますか"
                                            : "これに戻しますか";
    for (int shown = 1; const Content &content : contents) {
        const QString question = QString(isGone ? "一覧にない%1の、次の内容が残っています。（%2/%3）\r\r"
                                                : "%1には、次の内容が残っています。（%2/%3）\r\r")
                                     .arg(isGone ? former : place)
                                     .arg(shown++)
                                     .arg(contents.size()) +
                                 content.saved.toString("yyyy/MM/dd hh:mm に保存　") + content.name + "　" +
                                 format(content.amount, "#,##0円") +
                                 (content.paid != 0 ? format(content.paid, "　既入金額 #,##0円") : "") +
                                 (content.isApproved ? "　承認済み" : "") +
                                 (content.path == copiedPath() ? "（最後のバックアップ）" : "") + "\r\r" + request;
        const int answer = msgBox(question, Msg::YesNoCancel + Msg::Question, "復元");
        isAnswered = answer != Msg::noPressed;
        if (answer == Msg::yesPressed)
            return content.path;
        if (isAnswered)
            break;
    }
    return {};
}

// What is known of the document besides its current content. The latest is the first.
QList<Restore::Content> Restore::contentsOf(const QString &name, const QString &current, const QString &fetched)
{
    QList<Content> contents;
    QList<QByteArray> known;
    const auto add = [&](const QString &path, const QDateTime &saved) {
        const QByteArray file = withDueStamps(name, File::content(path));
        const bool isKnown = std::ranges::any_of(known, [&](const QByteArray &other) { return isAsGood(other, file); });
        if (const auto cover = FileHead::coverIn(file); cover && !isKnown) {
            const Payments payments = cover->payments();
            const Money paid = kindOf(name) == DocumentKind::Bill ? payments.received() : Money();
            contents.append({path, saved, cover->fields.value(Cover::Name), cover->claim(kindOf(name)).amount, paid,
                             isApproved(Approvals::in(file).permits)});
        }
        known.append(file);
    };
    tried([&] {
        if (File::exists(current))
            known.append(File::content(current));
        if (File::exists(copiedPath()) && isSameDocument(copiedPath(), fetched))
            add(copiedPath(), backup.savedAt(name));
        for (const QString &path : PutAside::of(current, fetched))
            add(path, File::date(path));
        if (const QString earlier = fetchEarlier(name, fetched); !earlier.isEmpty())
            add(earlierPath(), backup.savedAt(earlier));
    });
    std::ranges::stable_sort(contents, std::ranges::greater(), &Content::saved);
    return contents;
}

// Answers its name in the backup. The document may have had another number on that day, but to look through all files
// of a server takes too long.
QString Restore::fetchEarlier(const QString &name, const QString &document)
{
    const QString own = BackupStore::earlierName(name);
    const QRegularExpression ofBook("^" + name.left(2) + "[0-9]+\\.BAK$", QRegularExpression::CaseInsensitiveOption);
    QStringList all = names.filter(ofBook);
    if (all.contains(own, Qt::CaseInsensitive))
        all.prepend(own);
    else if (!BackupTarget::asSet().isFolder() || !FileHead::readIdentity(document))
        return {};
    for (const QString &earlier : all)
        if (backup.get(earlier, earlierPath()) && isSameDocument(document, earlierPath()))
            return earlier;
    return {};
}
