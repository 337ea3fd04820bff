#include "reorganisation.h"

#include "document/file/put_aside.h"
#include "shell/files/file_names.h"

#include <QHash>
#include <QUuid>

namespace {

constexpr int wholeCover = 2048, stub = 10; // A stub counts as missing.

PickEntry unlocked(PickEntry entry)
{
    entry.lock = 0;
    entry.member = 0;
    return entry;
}

std::optional<PickEntry> entryIn(const std::map<int, PickEntry> &entries, int number)
{
    const auto entry = entries.find(number);
    return entry == entries.end() ? std::nullopt : std::optional(entry->second);
}

bool isShorterThan(qint64 size, const DocumentFiles &files)
{
    bool isShort = false;
    tried([&] { isShort = File::size(files.coverFile()) < size; });
    return isShort;
}

// The list cuts long texts, so two entries are compared as they would be stored.
PickEntry asStored(const PickEntry &entry)
{
    ListImage list;
    list.append(entry);
    return list.entry(1);
}

}

Reorganisation::Reorganisation(Book &whose, const Station &station, Plan wanted)
    : book(whose), who(station), plan(std::move(wanted))
{}

Reorganisation::Ending Reorganisation::run(const ListProgress &goOn)
{
    const BookPlace &place = book.place();
    const auto start = book.snapshot();
    if (start && Shelf(place, start->header()).isOutOfReach(1))
        return Ending::OldFolderAway;
    const bool isSaved = start && step([&] {
                             File::copy(place.listPath(), place.dataFolder + "Back.mit");
                             return true;
                         });
    if (!isSaved)
        return Ending::Failed;
    tried([&] { File::remove(place.listPath(".TDR")); });
    before = entriesOf(*start);
    if (!walk(Shelf(place, start->header()), goOn))
        return Ending::Stopped;
    if (found.empty() && !before.empty())
        return Ending::NothingFound;
    separateCopies(Shelf(place, start->header()));
    const Ending ending = finish(start->header());
    if (ending == Ending::Completed)
        tried([&] { separateNumbers(start->header().OldLast); });
    return ending;
}

// Where both folders have a document of that number, one of them was listed. The other one gets a number of its own.
void Reorganisation::separateNumbers(int oldLastAtStart)
{
    const Shelf shelf = book.shelf();
    const Shelf::Inventory current = shelf.inventoryOf(shelf.place().kindFolder);
    for (const auto &[number, old] : shelf.inventoryOf(shelf.OldFolder())) {
        const auto namesake = current.find(number);
        if (namesake == current.end() || !found.contains(number))
            continue;
        DocumentFiles listed = namesake->second, hidden = old;
        if (number <= oldLastAtStart)
            std::swap(listed, hidden);
        (void)book.add([&](int next, const Shelf &now, FileMoves &moves) -> std::optional<PickEntry> {
            const bool areThere = File::exists(listed.coverFile()) && File::exists(hidden.coverFile());
            const auto cover = areThere ? hidden.cover() : std::nullopt;
            if (!cover || PutAside::isSameDocument(hidden.coverFile(), listed.coverFile()))
                return {};
            now.makeRoom(next, moves);
            const QString base = now.takeFileName(next);
            moves.rename(hidden.coverFile(), base + hidden.xf);
            if (hidden.isPair() && File::exists(hidden.detailFile()))
                moves.rename(hidden.detailFile(), base + hidden.xd);
            return EntryRules::entryOf(now.place().wk, next, *cover);
        });
    }
}

// A file that was copied by hand is a document of its own from here on.
void Reorganisation::separateCopies(const Shelf &shelf) const
{
    Entries all = found;
    all.insert(before.begin(), before.end()); // The original may have a number below the start.
    std::map<QStringList, QList<int>> namesakes;
    for (const auto &[number, entry] : all) {
        const PickEntry listed = asStored(entry);
        namesakes[{listed.name, listed.customer}].append(number);
    }
    // A copy stands behind its original, unless somebody has put it into a gap of the list.
    const auto isInGap = [this](int number) {
        return !before.contains(number) && !before.empty() && number > before.begin()->first;
    };
    for (const auto &[names, numbers] : namesakes) {
        QHash<QUuid, int> originals;
        for (const int number : numbers.size() > 1 ? numbers : QList<int>()) {
            std::optional<QUuid> identity;
            if (const auto files = shelf.find(number))
                tried([&] { identity = FileHead::readIdentity(files->coverFile()); });
            if (!identity)
                continue;
            int &original = originals[*identity];
            int copy = number;
            if (!original || (isInGap(original) && !isInGap(number)))
                std::swap(original, copy);
            const auto listed = entryIn(before, copy);
            if (copy && !plan.open.contains(copy) && !(listed && EntryRules::isBeingEdited(*listed, who)))
                tried([&] { FileHead::renewIdentity(shelf.find(copy)->coverFile()); });
        }
    }
}

bool Reorganisation::walk(const Shelf &shelf, const ListProgress &goOn)
{
    Shelf::Inventory documents;
    const bool isListed = step([&] {
        documents = shelf.inventory();
        return true;
    });
    if (!isListed)
        return false;

    for (auto next = documents.lower_bound(plan.start); next != documents.end(); ++next) {
        const auto &[number, files] = *next;
        if (!goOn(number, documents.rbegin()->first))
            return false;
        if (basQuillon::FolderPart(files.base) == shelf.OldFolder())
            OldLast = number;
        const auto listed = entryIn(before, number);
        if (plan.repair && !plan.open.contains(number) && !(listed && EntryRules::isLocked(*listed, who)) &&
            !isShorterThan(stub, files))
            plan.repair(number, files);
        if (const auto entry = entryFor(number, files))
            found[number] = *entry;
    }
    return true;
}

// A file that is busy for a moment must not drop out of the list, nor one of a format that only other versions read.
std::optional<PickEntry> Reorganisation::entryFor(int number, const DocumentFiles &files) const
{
    std::optional<ListedCover> cover;
    if (tried([&] { cover = files.cover(); }))
        return entryIn(before, number);
    if (!cover)
        return isShorterThan(wholeCover, files) ? std::nullopt : entryIn(before, number);
    return EntryRules::entryOf(book.place().wk, number, *cover);
}

// The walk may have met a file in the middle of another station's work, of which the list shows no trace by now. So
// whatever would drop out is looked for again while the list is held, and so are other differences if they are few.
// Many are what the reorganisation was started for, and would keep the others waiting too long.
void Reorganisation::lookAgain(const Entries &present, const Shelf &shelf)
{
    constexpr int few = 100;
    QList<int> doubtful;
    for (const auto &[number, entry] : found)
        if (const auto listed = entryIn(present, number); !listed || unlocked(*listed) != unlocked(asStored(entry)))
            doubtful.append(number);
    if (doubtful.size() > few)
        doubtful.clear();
    for (const auto &[number, entry] : present)
        if (!found.contains(number) && number >= plan.start)
            doubtful.append(number);
    for (const int number : doubtful) {
        const auto files = shelf.find(number);
        if (const auto entry = files ? entryFor(number, *files) : std::nullopt)
            found[number] = *entry;
        else
            found.erase(number);
    }
}

Reorganisation::Entries Reorganisation::merged(const Entries &present) const
{
    Entries result;
    for (const auto &[number, entry] : found)
        if (present.contains(number) || !before.contains(number))
            result[number] = unlocked(entry);
    for (const auto &[number, entry] : present) {
        const auto earlier = entryIn(before, number);
        const bool keepsLock = entry != earlier || entry.lock == who.today.day() || plan.open.contains(number);
        if (!earlier || unlocked(*earlier) != unlocked(entry) || (keepsLock && !result.contains(number))) {
            result[number] = entry;
        }
        else if (keepsLock) {
            result[number].lock = entry.lock;
            result[number].member = entry.member;
        }
        else if (plan.keepsAbsent && number >= plan.start && !entry.name.isEmpty()) {
            result.try_emplace(number, unlocked(entry));
        }
    }
    return result;
}

Reorganisation::Ending Reorganisation::finish(const PickHeader &atStart)
{
    Ending refusal = Ending::Failed;
    const auto revise = [&](const ListImage &present, const Shelf &shelf) -> std::optional<ListImage> {
        const PickHeader header = present.header();
        if (header.OldLast != atStart.OldLast || header.OldFolder != atStart.OldFolder) {
            refusal = Ending::OldRangeMoved;
            return {};
        }
        const Entries listed = entriesOf(present);
        lookAgain(listed, shelf);
        const Entries entries = merged(listed);
        if (std::ssize(entries) > ListFile::limit()) {
            refusal = Ending::TooMany;
            return {};
        }
        ListImage fresh = present;
        fresh.clear();
        for (const auto &[number, entry] : entries)
            fresh.append(entry);
        fresh.change([this](PickHeader &changed) {
            changed.OldLast = OldLast;
            changed.state = PickHeader::Quiet;
        });
        // Nothing here reads this copy, and another reorganisation may be removing it just now.
        tried([&] { File::replace(book.place().listPath(".TDR"), fresh.bytes()); });
        return fresh;
    };
    return book.rewrite(revise) == ListOutcome::Done ? Ending::Completed : refusal;
}

Reorganisation::Entries Reorganisation::entriesOf(const ListImage &list)
{
    Entries entries;
    for (int index = 1; index <= list.count(); ++index)
        if (const int number = list.number(index); number > 0)
            entries.insert_or_assign(entries.end(), number, list.entry(index));
    return entries;
}
