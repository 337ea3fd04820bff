#include "price_folder.h"

#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/dialogs/wait_for_station.h"
#include "shell/files/backup_journal.h"
#include "shell/files/backup_target.h"
#include "shell/members/members.h"
#include "shell/members/server_watch.h"

#include "platform/forms/termination.h"
#include "platform/system/station_mark.h"
#include "platform/system/system.h"

#include <QDataStream>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <ranges>

namespace Prices {

namespace {

// The steps are repeated together, and answering "ignore" to one of them passes over all.
template<class Steps> bool attempt(const char *procedure, Steps steps, At at = {})
try {
    if (Unattended::now() && PriceFolder::isSilent())
        return false;
    const WaitForStation wait("単価リストが開きません。", "単価リスト");
    const OnError rule{[&](int error) { return members.NetWork ? wait(error) : Answer::Report; },
                       {"frmPriceList", procedure}};
    return step(
        [&] {
            steps();
            return true;
        },
        at);
}
catch (const Leave &) {
    return false;
}

// Only a file that is known not to be there is missing: a folder that does not answer is an error.
std::optional<QByteArray> contentOf(const QString &path)
{
    QByteArray bytes;
    const int error = tried([&] { bytes = File::content(path); });
    if (error == Err::NoFile)
        return {};
    if (error)
        fail(error);
    return bytes;
}

// The first line does not count: that of the index changes with every station that comes and goes.
size_t fingerprint(QByteArrayView file)
{
    const qsizetype end = file.indexOf('\n');
    const bool isOnlyHeader = end < 0 && file.size() <= PriceHeader::length;
    return qHash(isOnlyHeader ? QByteArrayView() : file.sliced(end + 1));
}

PriceHeader headerOf(File &file)
{
    return PriceHeader(file.get(1, int(std::min<qint64>(file.size(), PriceHeader::length))));
}

QList<int> numbersOf(const QString &folder, const QString &extension)
{
    const QRegularExpression name("^pr([1-9]\\d{0,8})\\." + extension + '$', QRegularExpression::CaseInsensitiveOption);
    QList<int> numbers;
    for (const QString &file : Folder::list(folder + "pr*." + extension))
        if (const int number = name.match(file).captured(1).toInt())
            numbers += number;
    return numbers;
}

void JournalFile(const QString &path)
try {
    if (folders.BackupTo.isEmpty() || !BackupTarget::asSet().withPrices || folders.BackupFrom.isEmpty() ||
        folders.BackupFrom.compare(folders.DataPath, Qt::CaseInsensitive) != 0)
        return;
    const OnError report;
    if (path.startsWith(folders.DataPath, Qt::CaseInsensitive))
        basQuillon::Done(path);
    else if (!members.NetWork && path.startsWith(folders.ProgPath, Qt::CaseInsensitive))
        basQuillon::addToJournal("ENV>", path.mid(folders.ProgPath.size()));
}
catch (const Leave &) {
}

}

// Two letters behind the day tell the lock of this station from that of another. Digits could be read as another day.
PriceFolder::PriceFolder(QString folder, PriceQuestions &user) : place(std::move(folder)), questions(&user)
{
    while (station.size() < 2)
        station +=
            QByteArray("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ")[QRandomGenerator::global()->bounded(52)];
}

// There are hundreds of files, and each question takes as long as many of them.
bool PriceFolder::isSilent()
{
    constexpr double fresh = 1; // second
    static double answeredAt = -fresh;
    if (monotonic() < answeredAt + fresh)
        return false;
    if (!basBrisk::arePricesThere())
        return true;
    answeredAt = monotonic();
    return false;
}

// ------------------------------------------------------------------------------------------------ index

// The lock is tested and taken in one opening, or two stations could both find it free.
std::optional<PriceFolder::Opened> PriceFolder::uiGet()
{
    Opened opened;
    const bool wasRead = attempt("uiGet", [&] {
        File held;
        const int refusal = members.NetWork ? tried([&] { held = File::binary(indexPath(), File::WriteAlone); }) : 0;
        if (refusal && refusal != Err::NoAccess) // A protected folder can still be read.
            fail(refusal);

        const QByteArray file = contentOf(indexPath()).value_or("");
        const PriceHeader found(file);
        foundHeader = found;
        if (File::exists(keptPath()) && PriceHeader(File::content(keptPath())) == found)
            ownHeader = found;
        opened.index = PriceIndex::ofBytes(file);
        opened.index.damaged &= fingerprint(file) != releasedDamage;
        opened.writable = !refusal && !isOthers(found) && !opened.index.damaged;
        if (opened.writable && held)
            putHeader(held, dayLock());
        hasBackup = false;
        fingerprints.clear(); // The lists are read afresh too.
        remember(opened.index, file);
    });
    if (!wasRead)
        return {};
    if (opened.index.damaged)
        questions->tellDamage(indexPath());
    const auto asRead = fingerprints;
    if (opened.writable && bringHome())
        return uiGet();
    fingerprints = asRead;
    return opened;
}

QString PriceFolder::keptPath() const
{
    return folders.ProgPath + "Price-" + markOf(place.toUpper().toUtf8()) + ".old";
}

PriceFolder::Kept PriceFolder::kept() const
{
    Kept files;
    QDataStream note(File::exists(keptPath()) ? File::content(keptPath()).mid(PriceHeader::length) : QByteArray());
    note >> files;
    return files;
}

// What waits there already may have had to wait for another station's lock.
void PriceFolder::keepHere(const QList<PriceList> &lists, const PriceIndex *index) const
{
    Kept files;
    tried([&] { files = kept(); });
    for (const PriceList &list : lists)
        files[list.number] = {fingerprints.value(listPath(list.number)), list.bytes()};
    if (index)
        files[0] = {fingerprints.value(indexPath()), index->bytes(PriceHeader::free())};
    keep(files);
}

void PriceFolder::keep(const Kept &files) const
{
    QByteArray bytes = ownHeader.bytes(); // This lock could not be given back.
    QDataStream note(&bytes, QDataStream::Append);
    note << files;
    tried([&] { File::replace(keptPath(), bytes); });
}

bool PriceFolder::bringHome()
{
    if (!File::exists(keptPath()))
        return false;
    Kept files;
    if (tried([&] { files = kept(); }))
        return false;
    const QList<int> numbers = files.keys();
    for (const int number : numbers | std::views::reverse) { // The index comes last.
        const auto [before, bytes] = files.take(number);
        const QString path = number ? listPath(number) : indexPath();
        tried([&] { // The last attempt may have been cut short.
            const size_t found = fingerprint(contentOf(path).value_or(""));
            fingerprints[path] = found == fingerprint(bytes) ? found : size_t(before);
        });
        if (number ? !udSave(PriceList::ofBytes(number, bytes))
                   : uiSave(PriceIndex::ofBytes(bytes), Use::Staying) != Saved::Done)
            return false;
        keep(files); // What is home may have been changed there when the rest follows.
    }
    return tried([&] { dropKept(); }) == 0;
}

PriceFolder::News PriceFolder::news(const QSet<int> &lists)
{
    News found = News::None;
    if (isSilent())
        return found;
    tried([&] {
        if (!fingerprints.contains(indexPath())) // It could not be opened, as the user has been told.
            return;
        const QByteArray index = contentOf(indexPath()).value_or("");
        foundHeader = PriceHeader(index);
        bool isSame = fingerprint(index) == fingerprints.value(indexPath());
        for (auto list = lists.cbegin(); list != lists.cend() && isSame; ++list) {
            if (!fingerprints.contains(listPath(*list))) // the index, or a list that has no file yet
                continue;
            std::optional<QByteArray> stored = contentOf(listPath(*list));
            if (!stored) // Its row was deleted, which is news only when the index is saved.
                stored = contentOf(asidePath(*list));
            isSame = fingerprint(stored.value_or("")) == fingerprints.value(listPath(*list));
        }
        found = !isSame ? News::Changed : isOthers(foundHeader) ? News::None : News::Free;
    });
    return found;
}

QString PriceFolder::whyReadOnly() const
{
    if (mayWrite || !isOthers(foundHeader))
        return {};
    if (foundHeader.isLocked())
        return "「編集」→「ﾛｯｸ」で、書き込めないようにしてあります";
    const int member = foundHeader.member();
    if (member > 0 && member == members.ChergeNum)
        return "自分の名前で開いたままです。ほかの端末で開いていなければ、「編集」→「ﾛｯｸ」で外せます";
    return (basQuillon::MemberIndex(member) ? basQuillon::memberNumbered(member).Name : "ほかの端末") +
           "が開いています";
}

PriceHeader PriceFolder::dayLock() const
{
    return PriceHeader::dayLock(members.ChergeNum, station);
}

void PriceFolder::remember(const PriceIndex &index, QByteArrayView file)
{
    fingerprints[indexPath()] = fingerprint(file);
    namedByIndex.clear();
    for (const PriceItem &item : index.items.all())
        namedByIndex += item.list;
}

// Our lock of yesterday has run out, and another station may have taken today's: that one is not ours to free.
bool PriceFolder::isOthers(const PriceHeader &found) const
{
    return found.isLocked() || (found.isTodaysLock() && found != ownHeader);
}

PriceHeader PriceFolder::headerFor(Use use, const PriceHeader &found) const
{
    if (use == Use::Forcing ? found.isLocked() : isOthers(found))
        return found;
    return use < Use::Leaving && members.NetWork ? dayLock() : PriceHeader::free();
}

// In a damaged file whose first line is too short, the header would reach into the second.
void PriceFolder::putHeader(File &held, const PriceHeader &header)
{
    if (!headerOf(held).bytes().contains('\r'))
        held.put(1, header.bytes());
    ownHeader = header;
}

bool PriceFolder::uiHead(Use use)
{
    return attempt("uiHead:", [&] {
        const std::optional<QByteArray> file = contentOf(indexPath());
        if (!file || headerFor(use, PriceHeader(*file)) == PriceHeader(*file))
            return;
        File held = File::binary(indexPath(), File::Change);
        const PriceHeader found = headerOf(held);
        if (const PriceHeader header = headerFor(use, found); header != found)
            putHeader(held, header);
    });
}

bool PriceFolder::lock()
{
    return attempt("mnuLock_Click", [&] {
        File held = File::binary(indexPath(), File::WriteAlone);
        putHeader(held, PriceHeader::locked());
    });
}

// It is also the one way to go on with a damaged index. The next save keeps that among the backups.
bool PriceFolder::unlock()
{
    return attempt("mnuLock_Click", [&] {
        File held = File::binary(indexPath(), File::WriteAlone);
        putHeader(held, members.NetWork ? dayLock() : PriceHeader::free());
        releasedDamage = fingerprints.value(indexPath());
    });
}

PriceFolder::Saved PriceFolder::uiSave(const PriceIndex &index, Use use)
{
    if (Unattended::now() && isSilent())
        return Saved::Failed;
    if (!std::exchange(hasBackup, true) || use != Use::Passing)
        rotateBackups();
    PriceHeader found;
    PriceHeader header;
    const bool answered = replace("uiSave:", indexPath(), [&](const QByteArray &file) -> std::optional<QByteArray> {
        found = PriceHeader(file);
        header = headerFor(use, found);
        if (found.isLocked())
            return {};
        return index.bytes(header);
    });
    if (!answered)
        return Saved::Failed;
    if (found.isLocked())
        return Saved::Locked;
    if (header != found)
        ownHeader = header;
    remember(index, index.bytes(header));
    return Saved::Done;
}

void PriceFolder::rotateBackups() const
{
    tried([&] { File::copy(place + "Price.bk2", place + "Price.bk3"); });
    tried([&] { File::copy(place + "Price.bak", place + "Price.bk2"); });
    backUpIndex();
}

// ------------------------------------------------------------------------------------------------ lists

std::optional<PriceList> PriceFolder::udGet(int number, int columnsIfMissing)
{
    std::optional<QByteArray> file;
    const bool wasRead = attempt("udGet", [&] {
        file = contentOf(listPath(number));
        if (file)
            return;
        file = contentOf(asidePath(number));
        if (file && mayWrite)
            File::rename(asidePath(number), listPath(number));
    });
    if (!wasRead)
        return {};
    fingerprints[listPath(number)] = fingerprint(file.value_or(""));
    return file ? PriceList::ofBytes(number, *file) : PriceList{.number = number, .columns = columnsIfMissing};
}

bool PriceFolder::udSave(const PriceList &list)
{
    return replace("udPut", listPath(list.number), [&](const QByteArray &) { return list.bytes(); });
}

bool PriceFolder::mayRemove(int number)
{
    QByteArray found;
    if (!attempt("udPut", [&] { found = contentOf(listPath(number)).value_or(""); }))
        return false;
    return isAsRead(listPath(number), found) || acceptChange(listPath(number), found);
}

bool PriceFolder::remove(int number)
{
    return mayRemove(number) && attempt("udPut", [&] {
               if (const int error = tried([&] { File::remove(listPath(number)); }); error && error != Err::NoFile)
                   fail(error);
               fingerprints.remove(listPath(number));
           });
}

bool PriceFolder::putAside(int number)
{
    return hasList(number) && attempt("LineDel", [&] {
               if (File::exists(asidePath(number)))
                   File::remove(asidePath(number));
               File::rename(listPath(number), asidePath(number));
           });
}

void PriceFolder::takeBack(int number)
{
    if (!hasList(number))
        attempt("mnuRev_Click", [&] { File::rename(asidePath(number), listPath(number)); });
}

std::optional<QList<int>> PriceFolder::lists() const
{
    QList<int> numbers;
    if (!attempt("CopyListFiles", [&] { numbers = numbersOf(place, "dt"); }))
        return {};
    std::sort(numbers.begin(), numbers.end());
    numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
    return numbers;
}

// A list that was put aside keeps its number: its row may be revived, or still stand in a file that was not saved.
int PriceFolder::NewListNumber(int counter, const QSet<int> &named) const
{
    QList<int> files;
    if (!Folder::exists(place) || tried([&] { files = numbersOf(place, "dt") + numbersOf(place, "del"); }))
        return 0;
    const QSet<int> taken = named + namedByIndex + QSet<int>(files.begin(), files.end());
    int number = std::max(counter, 1);
    while (taken.contains(number))
        ++number;
    return number;
}

// ------------------------------------------------------------------------------------------------ replacing

// An empty file may always be replaced.
bool PriceFolder::isAsRead(const QString &path, QByteArrayView found) const
{
    return fingerprint(found) == fingerprint({}) || fingerprint(found) == fingerprints.value(path);
}

bool PriceFolder::acceptChange(const QString &path, QByteArrayView found)
{
    if (!questions->mayOverwrite(path))
        return false;
    fingerprints[path] = fingerprint(found);
    return true;
}

// The file is held from the comparison until it is replaced, but not while the user thinks.
bool PriceFolder::replace(const char *procedure, const QString &path, const Renewal &renewal)
{
    for (;;) {
        std::optional<QByteArray> foreign;
        const bool worked = attempt(procedure, [&] {
            File file = File::output(path);
            const QByteArray found = contentOf(path).value_or("");
            const std::optional<QByteArray> bytes = renewal(found);
            if (!bytes)
                return;
            if (!isAsRead(path, found)) {
                foreign = found;
                return;
            }
            file.put(1, *bytes);
            file.close();
            fingerprints[path] = fingerprint(*bytes);
        });
        if (!worked || (foreign && !acceptChange(path, *foreign)))
            return false;
        if (!foreign)
            break;
    }
    JournalFile(path);
    return true;
}

}
