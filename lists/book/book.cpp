#include "book.h"

#include "document/file/put_aside.h"
#include "platform/system/system.h"
#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/files/file_names.h"
#include "shell/members/absent_server.h"

#include <algorithm>
#include <QScopeGuard>

using namespace EntryRules;

namespace {

Book::End endOf(ListFile &list, const BookPlace &place, const basBrisk::OldCopies &copies)
{
    Book::End end{.count = list.count()};
    int last = end.count > 0 ? list.entry(end.count).number : 0;
    end.isSound = list.isCountSound() && (end.count == 0 || last > 0);
    if (!end.isSound) {
        const ListImage image = list.image();
        for (int index = 1; index <= image.count(); ++index)
            last = std::max(last, image.number(index));
    }
    end.next = last + 1;
    const Shelf shelf(place, list.header());
    // The paper of a deleted document may have gone out under its number. And a copy is only looked at.
    while (end.next <= PickEntry::highestNumber && (copies.has(end.next) || !shelf.findDeleted(end.next).isEmpty()))
        ++end.next;
    end.hasRoom = end.count < ListFile::limit() && end.next <= PickEntry::highestNumber;
    return end;
}

// Only a restore leaves one there, and it may hold what was written last.
bool isEarlierState(const QString &path, const QString &document)
{
    const auto identity = File::exists(path) ? FileHead::readIdentity(path) : std::nullopt;
    return identity && identity == FileHead::readIdentity(document);
}

bool isNamedLike(const PickEntry &entry, const PickEntry &seen)
{
    return entry.name == seen.name && entry.customer == seen.customer;
}

// While the user was being asked, another station may have swapped another document to that number.
int indexAsSeen(const ListImage &list, const PickEntry &seen)
{
    const int index = seen.number > 0 ? list.indexOf(seen.number) : 0;
    return isNamedLike(list.entry(index), seen) ? index : 0;
}

// Its name only says where to look first, since it may have been renamed, too. Over a slow line the search ends early,
// and the work becomes a new document, as if this one were deleted.
int indexOfMoved(const ListImage &list, const Shelf &shelf, const PickEntry &asOpened, const Book::IsSame &isSame)
{
    constexpr double patience = 3;
    const double end = monotonic() + patience;
    std::vector<int> rows;
    for (int index = list.count(); index > 0; --index)
        rows.push_back(index);
    std::ranges::stable_partition(rows, [&](int index) { return isNamedLike(list.entry(index), asOpened); });
    for (const int index : rows) {
        if (monotonic() > end)
            break;
        if (const auto files = shelf.find(list.number(index)); files && isSame(*files))
            return index;
    }
    return 0;
}

bool isUnused(const PickEntry &entry, const Station &who)
{
    return entry.name.isEmpty() && !entry.amount && !isEditedByOther(entry, who);
}

}

QStringList Book::titlesWhere(const std::function<bool(const PickEntry &)> &isMeant)
{
    QStringList titles;
    for (const DocumentKind kind : {DocumentKind::Estimate, DocumentKind::Bill})
        for (int number = 0; number <= books.BookMax; ++number)
            tried([&] {
                const Book book(BookPlace::own(kind, number));
                const ListImage list = book.read().image();
                for (int index = 1; index <= list.count(); ++index)
                    if (const PickEntry entry = list.entry(index); isMeant(entry))
                        titles.append(basQuillon::FilePart(book.shelf().takeFileName(entry.number)));
            });
    return titles;
}

// Whoever copies or transfers from another folder does not work there.
basBrisk::OldCopies Book::oldCopies() const
{
    return basQuillon::isSamePath(bookPlace.dataFolder, folders.DataPath)
               ? basBrisk::oldCopies(bookPlace.dataFolder, bookPlace.wk, bookPlace.BS)
               : basBrisk::OldCopies();
}

template<class Change> auto Book::holding(Change work)
{
    return step([&] {
        ListFile list = kept ? *kept : ListFile::open(bookPlace.listPath(), File::WriteAlone, oldCopies());
        if (!written.contains(bookPlace.listPath()))
            written.prepend(bookPlace.listPath());
        endExchange(list);
        return work(list);
    });
}

static bool isExchanging(const PickHeader &header)
{
    return header.state == PickHeader::Exchanging || header.state == PickHeader::Exchanged;
}

// A station may have died before the files that its list stands for had arrived.
ListFile Book::read() const
{
    return step([this] {
        const auto open = [this] { return ListFile::open(bookPlace.listPath(), File::Read, oldCopies()); };
        try {
            ListFile list = open();
            if (!isExchanging(list.header()))
                return list;
            list = ListFile();
            tried([this] {
                Book left(bookPlace);
                left.isWritable();
                basQuillon::DoneAll(left.takeWritten());
            });
            return open();
        }
        catch (const Error &error) {
            if (error.number != Err::NoFile)
                throw;
            return ListFile();
        }
    });
}

QString Book::holder(const PickEntry &entry) const
{
    if (entry.lock != PickEntry::oldCopy)
        return EntryRules::holder(entry);
    QDate day;
    tried([&] {
        if (const auto files = shelf().find(entry.number))
            day = File::date(files->coverFile()).date();
    });
    return day.toString(day.year() == now().date().year() ? "M月d日の" : "yyyy年M月d日の") + "写しです";
}

std::optional<PickEntry> Book::find(Pick pick) const
{
    ListFile list = read();
    const int index = list.indexOf(pick);
    return index ? std::optional(list.entry(index)) : std::nullopt;
}

bool Book::holds(const PickEntry &asListed, const IsSame &isSame) const
{
    const ListImage list = read().image();
    const Shelf shelf(bookPlace, list.header());
    const auto files = shelf.find(asListed.number);
    return (files && isSame(*files)) || indexOfMoved(list, shelf, asListed, isSame) > 0;
}

Book::End Book::end() const
{
    ListFile list = read();
    return endOf(list, bookPlace, oldCopies());
}

bool Book::isWritable()
{
    return holding([](ListFile &) { return true; });
}

bool Book::keepHold()
{
    holding([this](ListFile &list) { kept = list; });
    return isHeld();
}

static PickEntry asSaved(const PickEntry &listed, const DocumentFiles &files, DocumentKind kind)
{
    PickEntry entry = listed;
    tried([&] {
        if (const auto cover = files.cover())
            entry = entryOf(kind, listed.number, *cover);
    });
    return entry;
}

// Its station may have died after it had saved the document, and before it told the row and the backup.
PickEntry Book::withoutLeftLock(const PickEntry &listed, const Shelf &shelf)
{
    if (listed.lock == 0 || listed.lock >= PickEntry::memberLock)
        return listed;
    PickEntry entry = listed;
    if (const auto files = shelf.find(listed.number)) {
        entry = unasked(bookPlace.wk, asSaved(listed, *files, bookPlace.wk), listed);
        written += {files->coverFile(), files->detailFile()};
    }
    entry.lock = entry.member = 0;
    return entry;
}

void Book::writeWithLock(ListFile &list, int index, PickEntry entry, int lock, const Station &who)
{
    setLock(entry, lock, who);
    list.setEntry(index, entry);
    if (!who.network && lock > 0 && lock != PickEntry::memberLock)
        return;
    const int today = who.today.day();
    if (list.header().lockDay != today) { // The day of the month comes back, and with it what was left locked then.
        const ListImage image = list.image();
        const Shelf shelf(bookPlace, image.header());
        for (int other = 1; other <= image.count(); ++other)
            if (const PickEntry left = image.entry(other); left.lock != 0 && left.lock != today)
                list.setEntry(other, withoutLeftLock(left, shelf));
    }
    list.change([&](PickHeader &header) {
        const int before = header.lockDay == today ? header.locks : 0;
        header.locks = std::max(before + (lock > 0 ? 1 : -1), 0);
        header.lockDay = today;
    });
}

Book::Opening Book::open(Pick pick, const Station &who)
{
    return holding([&](ListFile &list) -> Opening {
        const Shelf shelf(bookPlace, list.header());
        const auto files = shelf.find(pick.number);
        if (pick.number < 1 || !files)
            return {ListOutcome::Gone};
        const int index = list.indexOf(pick);
        if (!index)
            return {ListOutcome::Done, *files};
        const PickEntry listed = list.entry(index);
        if (!mayWrite(listed, who))
            return {ListOutcome::Locked, *files, index, listed};
        PickEntry entry = withoutLeftLock(listed, shelf);
        if (bookPlace.wk == DocumentKind::Bill)
            entry = asSaved(entry, *files, DocumentKind::Bill);
        writeWithLock(list, index, entry, who.today.day(), who);
        return {ListOutcome::Done, *files, index, entry, listed};
    });
}

ListOutcome Book::DirModal(const PickEntry &row, const Station &who)
{
    return holding([&](ListFile &list) {
        const int index = list.indexOf({row.number});
        if (!index)
            return ListOutcome::Gone;
        if (const PickEntry present = list.entry(index); isEditedByOther(present, who)) {
            PickEntry stillLocked = row;
            stillLocked.lock = present.lock;
            stillLocked.member = present.member;
            list.setEntry(index, stillLocked);
        }
        else {
            writeWithLock(list, index, row, 0, who);
        }
        return ListOutcome::Done;
    });
}

ListOutcome Book::release(int number, const Station &who)
{
    return holding([&](ListFile &list) {
        const int index = list.indexOf({number});
        if (!index)
            return ListOutcome::Gone;
        const PickEntry entry = list.entry(index);
        if (!mayRelease(entry, who))
            return ListOutcome::Refused;
        if (!isEditedByOther(entry, who))
            writeWithLock(list, index, entry, 0, who);
        return ListOutcome::Done;
    });
}

Book::Opening Book::renewLock(const PickEntry &asOpened, const IsSame &isSame, const Station &who)
{
    return holding([&](ListFile &list) -> Opening {
        const ListImage image = list.image();
        const Shelf shelf(bookPlace, image.header());
        int index = image.indexOf(asOpened.number);
        if (const auto files = shelf.find(asOpened.number); files && !isSame(*files)) // A new one has no file yet.
            index = 0;
        if (!index)
            index = indexOfMoved(image, shelf, asOpened, isSame);
        if (!index)
            return {ListOutcome::Gone};
        const PickEntry listed = image.entry(index);
        const DocumentFiles files =
            shelf.find(listed.number).value_or(DocumentFiles{shelf.takeFileName(listed.number)});
        if (!mayWrite(listed, who))
            return {ListOutcome::Locked, files, index, listed};
        const PickEntry entry = withoutLeftLock(listed, shelf);
        writeWithLock(list, index, entry, who.today.day(), who);
        return {ListOutcome::Done, files, index, entry};
    });
}

ListOutcome Book::toggleMemberLock(const PickEntry &asSeen, const Station &who)
{
    const int lock = isLocked(asSeen, who) ? 0 : PickEntry::memberLock;
    return holding([&](ListFile &list) {
        const int index = list.indexOf({asSeen.number});
        if (!index)
            return ListOutcome::Gone;
        const PickEntry entry = list.entry(index);
        if (!lock && !isLocked(entry, who))
            return ListOutcome::Done;
        if (isLocked(entry, who) && (entry.lock != asSeen.lock || entry.member != asSeen.member))
            return ListOutcome::Locked;
        if (!mayRelease(entry, who))
            return ListOutcome::Refused;
        // Nobody decides by the document's own mark, so a file that is protected must not keep the entry from changing.
        if (const auto files = Shelf(bookPlace, list.header()).find(entry.number))
            tried([&] { FileHead::FileLock(files->coverFile(), lock); });
        writeWithLock(list, index, entry, lock, who);
        return ListOutcome::Done;
    });
}

ListOutcome Book::change(const HeaderEdit &edit)
{
    return holding([&](ListFile &list) {
        list.change([&](PickHeader &header) {
            noteWindow(header);
            edit(header);
        });
        return ListOutcome::Done;
    });
}

ListOutcome Book::setState(PickHeader::State state)
{
    return change([state](PickHeader &header) { header.state = state; });
}

ListOutcome Book::add(const Arrival &arrival, const QList<Account> &others)
{
    return append(arrival, ListFile::Year::Since1900, others);
}

ListOutcome Book::settle(const QList<Account> &accounts)
{
    return holding([&](ListFile &list) { return settle(list, list.image(), accounts); });
}

ListOutcome Book::settle(ListFile &list, ListImage image, const QList<Account> &accounts)
{
    const Shelf shelf(bookPlace, image.header());
    std::map<int, QByteArray> changed;
    for (const auto &[bill, name, seen, now, identity, givenOut] : accounts) {
        const int index = indexAsSeen(image, bill);
        const auto files = index ? shelf.find(bill.number) : std::nullopt;
        const PickEntry present = image.entry(index);
        const QByteArray file = files ? File::content(files->coverFile()) : QByteArray();
        auto cover = FileHead::coverIn(file);
        if (!cover || cover->payments() != seen || !mayWrite(present, Station::here()) || !files->isWritable())
            return ListOutcome::Locked;
        if (now.before != seen.before && files->isApproved()) // It may only take payments.
            return ListOutcome::Approved;
        cover->agree(now);
        if (givenOut)
            cover->givenOut = givenOut;
        changed[bill.number] = FileHead::withCover(file, *cover);
        if (now.asked() == seen.asked())
            continue;
        PickEntry row = entryOf(bookPlace.wk, bill.number, *cover);
        row.lock = present.lock;
        row.member = present.member;
        image.setEntry(index, row);
    }
    if (changed.empty()) {
        FileMoves none;
        replace(list, std::move(image), none);
        return ListOutcome::Done;
    }
    exchange(list, std::move(image), [&](FileMoves &moves) {
        for (const auto &[number, file] : changed)
            shelf.setOut(number, file, moves);
    });
    return ListOutcome::Done;
}

ListOutcome Book::addNew(int number, const Station &who)
{
    const auto arrival = [&](int next, const Shelf &shelf, FileMoves &moves) -> std::optional<PickEntry> {
        if (number < next)
            return {};
        shelf.makeRoom(number, moves);
        PickEntry entry{.number = number, .date = who.today};
        setLock(entry, who.network ? who.today.day() : 0, who);
        return entry;
    };
    return append(arrival, ListFile::Year::OfCentury);
}

// The count is raised last, so it never covers a record or a file that is not there yet.
ListOutcome Book::append(const Arrival &arrival, ListFile::Year year, const QList<Account> &others)
{
    return holding([&](ListFile &list) {
        if (basBrisk::isStandIn(bookPlace.dataFolder))
            fail(Err::NoPath);
        const End end = endOf(list, bookPlace, oldCopies());
        if (!list.isCountSound())
            return ListOutcome::Damaged;
        if (!end.hasRoom)
            return ListOutcome::Full;
        FileMoves moves;
        const Shelf shelf(bookPlace, list.header());
        const auto entry = arrival(end.next, shelf, moves);
        if (!entry)
            return ListOutcome::Taken;
        if (others.isEmpty()) {
            list.change(noteWindow);
            list.add(*entry, year);
        }
        else {
            ListImage image = list.image();
            image.append(*entry);
            if (const ListOutcome outcome = settle(list, std::move(image), others); outcome != ListOutcome::Done)
                return outcome;
        }
        written += moves.keep();
        return ListOutcome::Done;
    });
}

ListOutcome Book::fill(int number, const Arrival &arrival, const Station &who)
{
    return holding([&](ListFile &list) {
        const int index = list.indexOf({number});
        const Shelf shelf(bookPlace, list.header());
        if (!index || !isUnused(list.entry(index), who) || shelf.find(number))
            return ListOutcome::Taken;
        FileMoves moves;
        list.setEntry(index, arrival(number, shelf, moves).value());
        written += moves.keep();
        return ListOutcome::Done;
    });
}

ListOutcome Book::takeBack(int number, const Station &who)
{
    return holding([&](ListFile &list) {
        ListImage image = list.image();
        const int index = image.indexOf(number);
        if (!index)
            return ListOutcome::Gone;
        if (!isUnused(image.entry(index), who))
            return ListOutcome::Taken;
        const auto files = Shelf(bookPlace, image.header()).find(number);
        image.remove(index);
        FileMoves none;
        replace(list, std::move(image), none);
        if (files)
            tried([&] { File::remove(files->coverFile()); });
        return ListOutcome::Done;
    });
}

// What the others have got back would count twice if the deleted bill came back with it.
static void takeOff(const QString &deleted, const QList<Book::Account> &others)
{
    Money given;
    for (const Book::Account &it : others)
        given += it.now.paid - it.seen.paid;
    auto cover = given != 0 ? FileHead::FaceRead(deleted) : std::nullopt;
    if (!cover)
        return;
    const Payments seen = cover->payments(), now = seen.withReceived(seen.received() - given);
    cover->agree(now);
    if (cover->givenOut)
        cover->givenOut = now.paid;
    FileHead::FaceWrite(deleted, *cover);
}

ListOutcome Book::remove(const PickEntry &entry, const Station &who, const QList<Account> &others)
{
    return holding([&](ListFile &list) {
        ListImage image = list.image();
        const int index = indexAsSeen(image, entry);
        if (!index)
            return ListOutcome::Gone;
        if (isLocked(image.entry(index), who))
            return ListOutcome::Locked;
        const Shelf shelf(bookPlace, image.header());
        if (shelf.isOutOfReach(entry.number))
            return ListOutcome::Away;
        const auto files = shelf.find(entry.number);
        if (files && files->isApproved())
            return ListOutcome::Approved;

        FileMoves moves;
        if (files && !files->isPair()) {
            const QString deleted = files->base + ".del";
            for (const QString &earlier : shelf.findDeleted(entry.number))
                if (earlier != deleted || isEarlierState(earlier, files->coverFile()))
                    moves.rename(earlier, PutAside::freeName(earlier));
            moves.putAside(files->coverFile(), deleted);
        }
        if (const QString chart = shelf.chart(entry.number); shelf.hasCharts())
            moves.putAside(chart, chart.chopped(4) + ".del");
        image.remove(index);
        if (const ListOutcome outcome = settle(list, std::move(image), others); outcome != ListOutcome::Done)
            return outcome;
        written += moves.keep();
        if (files && !files->isPair())
            tried([&] { takeOff(files->base + ".del", others); });

        // Nothing is kept of an older pair, so it goes only when the entry has gone.
        if (files && files->isPair())
            for (const QString &file : {files->coverFile(), files->detailFile()})
                tried([&] { File::remove(file); });
        return ListOutcome::Done;
    });
}

ListOutcome Book::swap(const PickEntry &first, const PickEntry &second, Charts charts, const Station &who)
{
    return holding([&](ListFile &list) {
        ListImage image = list.image();
        const int one = indexAsSeen(image, first);
        const int other = indexAsSeen(image, second);
        if (!one || !other || one == other)
            return ListOutcome::Gone;
        if (isLocked(image.entry(one), who) || isLocked(image.entry(other), who))
            return ListOutcome::Locked;

        const Shelf shelf(bookPlace, list.header());
        if (shelf.isOutOfReach(first.number) || shelf.isOutOfReach(second.number))
            return ListOutcome::Away;
        // The number is on its paper.
        for (const int number : {first.number, second.number})
            if (const auto files = shelf.find(number); files && files->isApproved())
                return ListOutcome::Approved;

        image.exchange(one, other);
        exchange(list, std::move(image), [&](FileMoves &moves) {
            shelf.setOut(first.number, second.number, Shelf::Exchanged::Documents, moves);
            if (charts == Charts::Follow && shelf.hasCharts())
                shelf.setOut(first.number, second.number, Shelf::Exchanged::Charts, moves);
        });
        return ListOutcome::Done;
    });
}

ListOutcome Book::restore(int number)
{
    return holding([&](ListFile &list) {
        const Shelf shelf(bookPlace, list.header());
        const QStringList deleted = shelf.findDeleted(number);
        if (deleted.isEmpty())
            return ListOutcome::Gone;
        if (shelf.isOutOfReach(number))
            return ListOutcome::Away;
        if (shelf.find(number) || list.indexOf({number}))
            return ListOutcome::Taken;
        const QString file = shelf.takeFileName(number) + ".mit";
        File::rename(deleted.first(), file);
        written.append(file);
        return ListOutcome::Done;
    });
}

ListOutcome Book::move(Pick pick, const QString &folder, int OldLast, const Station &who)
{
    return holding([&](ListFile &list) {
        const int index = list.indexOf(pick);
        const PickEntry entry = index ? list.entry(index) : PickEntry();
        if (isBeingEdited(entry, who) || entry.lock == PickEntry::oldCopy)
            return ListOutcome::Locked;
        written += Shelf(bookPlace, list.header()).move(pick.number, folder);
        list.change([OldLast](PickHeader &header) { header.OldLast = OldLast; });
        return ListOutcome::Done;
    });
}

std::optional<ListImage> Book::snapshot()
{
    return holding([](ListFile &list) { return std::optional(list.image()); });
}

ListOutcome Book::rewrite(const std::function<std::optional<ListImage>(const ListImage &, const Shelf &)> &revise)
{
    return holding([&](ListFile &list) {
        const ListImage present = list.image();
        auto revised = revise(present, Shelf(bookPlace, present.header()));
        if (!revised)
            return ListOutcome::Refused;
        FileMoves none;
        replace(list, *std::move(revised), none);
        return ListOutcome::Done;
    });
}

// The files go by other names until the list says that they belong to it.
void Book::exchange(ListFile &list, ListImage image, const std::function<void(FileMoves &)> &setOut)
{
    arrive(list);
    const auto end = qScopeGuard([&] { endExchange(list); });
    list.change([](PickHeader &header) { header.state = PickHeader::Exchanging; });
    FileMoves moves;
    setOut(moves);
    image.change([](PickHeader &header) { header.state = PickHeader::Exchanged; });
    FileMoves none;
    replace(list, std::move(image), none);
    moves.keep();
}

// It may be that of a station which has died. While it cannot be ended, the next change of the list tries again.
void Book::endExchange(ListFile &list)
{
    tried([&] { arrive(list); });
}

void Book::arrive(ListFile &list)
{
    const PickHeader header = list.header();
    if (!isExchanging(header))
        return;
    const bool isListed = header.state == PickHeader::Exchanged;
    Shelf(bookPlace, header).arrive(isListed ? Shelf::Way::On : Shelf::Way::Back, written);
    list.change([](PickHeader &ended) { ended.state = PickHeader::Quiet; });
}

// Records that change places are never moved within the file: a station that died meanwhile would leave one twice.
void Book::replace(ListFile &list, ListImage image, FileMoves &moves)
{
    image.change(noteWindow);
    list.renew(image);
    written += moves.keep();
}
