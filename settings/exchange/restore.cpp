#include "restore.h"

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

using namespace basQuillon;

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

const QString anyNumber = "*";

// Some servers list names with their folder, and none may choose where a file of ours is replaced.
QString bareName(const QString &listed)
{
    static const QRegularExpression separator(R"([/\\:])");
    return listed.mid(listed.lastIndexOf(separator) + 1);
}

// The files of a pair differ only in their extensions, so they keep them.
QString keptName(const QString &name)
{
    const bool ofPair = QRegularExpression::fromWildcard(u"[M-R][ib][0-9]*").match(name).hasMatch() &&
                        !name.endsWith(".mit", Qt::CaseInsensitive);
    return (ofPair ? name : TitlePart(name)) + ".DEL";
}

}

QList<Restore::Category> Restore::table()
{
    const QString data = AddSlash(folders.BackupFrom);
    const bool flat = folders.DiskState == Folders::Flat && data.compare(folders.DataPath, Qt::CaseInsensitive) == 0;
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

Restore::Restore()
{
    if (backup.place.isEmpty())
        return;
    backup.place = AddSlash(backup.place);
    if (!backup.isFolder())
        for (const QString &listed : FTPDir(backup.place))
            names.append(bareName(listed));
    else if (Folder::answers(backup.place))
        tried([this] { names = Folder::list(backup.place + '*'); });
}

// A backup without a single file is one that is not there.
bool Restore::isReady() const
{
    return !names.isEmpty() && !folders.BackupFrom.isEmpty();
}

Result Restore::everything() const
{
    const auto comesBack = [this](const Category &category) { return bring(category, anyNumber) == Result::Done; };
    return isReady() && std::ranges::all_of(table(), comesBack) ? Result::Done : Result::Failed;
}

Result Restore::only(const QStringList &chosen, const QString &number) const
{
    if (!isReady())
        return Result::Failed;
    const QString wanted = number.isEmpty() ? anyNumber : number;
    for (const Category &category : table())
        if (chosen.contains(category.name) && (lacks(category, wanted) || bring(category, wanted) == Result::Failed))
            return Result::Failed;
    return Result::Done;
}

QStringList Restore::matching(const FileSet &set, const QString &number) const
{
    return names.filter(QRegularExpression::fromWildcard(set.patternFor(number).replace('[', "[[]")));
}

// Whoever asks for particular files must hear that the backup has none of them.
bool Restore::lacks(const Category &category, const QString &number) const
{
    const bool byNumber = category.sets.last().pattern.contains('%');
    if (byNumber && number == anyNumber)
        return false;
    return std::ranges::all_of(category.sets, [&](const FileSet &set) {
        return (byNumber && set.kind == FileSet::Ledger) || matching(set, number).isEmpty();
    });
}

Result Restore::bring(const Category &category, const QString &number) const
{
    const basBrisk::FileWork work;
    const bool single = category.sets.last().pattern.contains('%') && number != anyNumber;
    Result result = Result::Done;
    for (const FileSet &set : category.sets) {
        if (single && set.kind == FileSet::Ledger)
            continue;
        for (const QString &name : matching(set, number)) {
            if (set.kind == FileSet::Ledger && !mayReplaceLedger(category.name, name))
                return Result::Failed;
            const QString folder = set.folderOf(name);
            if (bringFile(name, folder) == Result::Failed ||
                (set.kind == FileSet::Covers && result == Result::Done && uncoverPair(name, folder) == Result::Failed))
                result = Result::Failed;
            else if (set.kind == FileSet::Words)
                DicLoad();
            doEvents();
        }
        if (single && set.kind == FileSet::Records)
            if (const auto record = basBrisk::CustomGet(backup.place, number.toInt()); !record.isEmpty())
                basBrisk::CustomPut(set.folder, number.toInt(), record);
    }
    return result;
}

// A single file of the same number would be opened in place of the pair. If the backup has none, it is set aside.
Result Restore::uncoverPair(const QString &cover, const QString &folder) const
{
    const QString single = TitlePart(cover) + ".mit";
    if (names.contains(single, Qt::CaseInsensitive) || !File::exists(folder + single))
        return Result::Done;
    const bool isAside = FileTrans(folder + single, folder + keptName(single)) == Result::Done &&
                         tried([&] { File::remove(folder + single); }) == 0;
    return isAside ? Result::Done : Result::Failed;
}

// Only a folder tells how old its file is.
bool Restore::mayReplaceLedger(const QString &category, const QString &name) const
{
    if (!backup.isFolder())
        return true;
    QString date;
    tried([&] { date = File::date(backup.place + name).toString("yyyy/MM/dd H:mm:ss"); });
    const QString question = QString("%1を復元すると%2以降に入力した%1の全てのデータが消えます\r\n%1を復元しますか");
    return askYesNo(question.arg(category, date), Msg::Exclamation, "復元");
}

Result Restore::bringFile(const QString &name, const QString &folder) const
{
    const QString current = folder + name;
    tried([&] { Folder::makeAll(folder); });
    if (!backup.isFolder() && File::exists(current) && FileTrans(current, folder + keptName(name)) == Result::Failed)
        return Result::Failed;
    return FileTrans(backup.place + name, current);
}
