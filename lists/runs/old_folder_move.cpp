#include "old_folder_move.h"

#include "shell/files/document_folders.h"

#include <algorithm>
#include <QHash>

// The documents of a range in rising order, with the indexes that they had at the start.
static QList<Pick> picksIn(const ListImage &list, const Shelf::Inventory &documents, int above, int upTo)
{
    QHash<int, int> indexes;
    for (int index = 1; index <= list.count(); ++index)
        indexes.insert(list.number(index), index);
    QList<Pick> picks;
    for (auto next = documents.upper_bound(above); next != documents.end() && next->first <= upTo; ++next)
        picks.append({next->first, indexes.value(next->first)});
    return picks;
}

OldFolderMove::OldFolderMove(Book &whose, const Station &station, QSet<int> openInWindows)
    : book(whose), who(station), open(std::move(openInWindows))
{}

OldFolderMove::Ending OldFolderMove::run(int last, const ListProgress &goOn)
{
    const auto list = book.snapshot();
    if (!list)
        return {};
    const int top = list->number(list->count());
    const int from = std::min(list->header().OldLast, top);
    const int to = std::clamp(last, 0, top);
    if (from == to)
        return {ListOutcome::Done};
    if (Shelf(book.place(), list->header()).isOutOfReach(1))
        return {ListOutcome::Away};
    if (const int number = firstInUse(*list, std::min(from, to), std::max(from, to)))
        return {ListOutcome::Locked, number};

    // The list's range grows or shrinks with each document.
    const Shelf shelf(book.place(), list->header());
    const bool isForward = from < to;
    const QString folder = isForward ? prepareOldFolder(shelf) : book.place().kindFolder;
    if (folder.isEmpty())
        return {};
    QList<Pick> picks = picksIn(*list, shelf.inventory(), std::min(from, to), std::max(from, to));
    if (!isForward)
        std::ranges::reverse(picks);
    for (const Pick &pick : picks) {
        if (!goOn(pick.number, std::max(from, to)))
            return {.outcome = ListOutcome::Done, .isStopped = true};
        const ListOutcome outcome = book.move(pick, folder, isForward ? pick.number : pick.number - 1, who);
        if (outcome != ListOutcome::Done)
            return {outcome, pick.number};
    }
    return {isForward ? ListOutcome::Done : book.change([to](PickHeader &header) { header.OldLast = to; })};
}

// Its window would save it to the place that it has left.
int OldFolderMove::firstInUse(const ListImage &list, int above, int upTo) const
{
    for (int index = 1; index <= list.count(); ++index) {
        const int number = list.number(index);
        if (number > above && number <= upTo &&
            (open.contains(number) || EntryRules::isBeingEdited(list.entry(index), who) ||
             list.entry(index).lock == PickEntry::oldCopy))
            return number;
    }
    return 0;
}

// The list names the folder before anything lies in it.
QString OldFolderMove::prepareOldFolder(const Shelf &shelf)
{
    const BookPlace &place = book.place();
    QString folder = shelf.OldFolder();
    const bool isInUse = shelf.OldLast() > 0 || !shelf.inventoryOf(folder).empty();
    if (!isInUse && (!Folder::exists(folder) || Folder::list(folder + "mi*.mit").isEmpty())) {
        folder = oldFolderIn(place.dataFolder, place.wk);
        Folder::makeAll(folder);
        if (book.change([&](PickHeader &header) { header.OldFolder = shelf.storedForm(folder); }) != ListOutcome::Done)
            return {};
    }
    return folder;
}
