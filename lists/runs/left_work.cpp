#include "left_work.h"

#include "document_copy.h"
#include "document/file/working_copy.h"
#include "shell/core/books.h"
#include "shell/files/backup_journal.h"
#include "shell/files/file_names.h"

using namespace basQuillon;

std::optional<BookPlace> LeftWork::deletedFrom(const WorkingCopy &copy)
{
    const int number = FilePart(copy.home).mid(2).toInt();
    const auto cover = FileHead::coverIn(copy.before);
    const auto isDocument = [&](const DocumentFiles &files) {
        return copy.isOf(files.base, FileHead::readIdentity(files.coverFile()));
    };
    for (const DocumentKind kind : {DocumentKind::Estimate, DocumentKind::Bill})
        for (int BS = 0; BS <= books.BookMax; ++BS) {
            const Book book(BookPlace::own(kind, BS));
            if (number < 1 || !File::exists(book.place().listPath()))
                continue;
            const Shelf shelf = book.shelf();
            if (shelf.takeFileName(number).compare(copy.home, Qt::CaseInsensitive) != 0)
                continue;
            const PickEntry listed = cover ? EntryRules::entryOf(kind, number, *cover) : PickEntry{.number = number};
            const bool mayBeThere = shelf.isOutOfReach(number) || book.holds(listed, isDocument);
            return mayBeThere ? std::nullopt : std::optional(book.place());
        }
    return {};
}

std::optional<int> LeftWork::addAnew(const WorkingCopy &copy, const BookPlace &place)
{
    const auto work = DocumentCopy::ofFile(copy.path + ".mit");
    if (!work)
        return {};
    Book book(place);
    for (;;) {
        const int number = book.end().next;
        const ListOutcome outcome = work->addTo(book, number);
        if (outcome == ListOutcome::Taken)
            continue;
        if (outcome != ListOutcome::Done)
            return {};
        DoneAll(book.takeWritten());
        copy.remove();
        return number;
    }
}
