#include "left_work.h"

#include "document_copy.h"
#include "document/file/working_copy.h"
#include "shell/core/books.h"
#include "shell/files/backup_journal.h"
#include "shell/files/file_names.h"

using namespace basQuillon;

// An exchange or a reorganisation gives it another number, but leaves its name.
static bool holds(const ListImage &list, const Shelf &shelf, const WorkingCopy &copy, int number)
{
    const auto isAt = [&](int place) {
        const auto files = shelf.find(place);
        return files && copy.isOf(files->base, FileHead::readIdentity(files->coverFile()));
    };
    if (isAt(number))
        return true;
    const auto cover = FileHead::coverIn(copy.before);
    const QString name = cover ? cover->fields.value(Cover::Name) : QString();
    for (int index = 1; index <= list.count(); ++index)
        if (name.startsWith(list.text(index, ListImage::Text::Name)) && isAt(list.number(index)))
            return true;
    return false;
}

std::optional<BookPlace> LeftWork::deletedFrom(const WorkingCopy &copy)
{
    const int number = FilePart(copy.home).mid(2).toInt();
    for (const DocumentKind kind : {DocumentKind::Estimate, DocumentKind::Bill})
        for (int BS = 0; BS <= books.BookMax; ++BS) {
            const BookPlace place = BookPlace::own(kind, BS);
            if (number < 1 || !File::exists(place.listPath()))
                continue;
            const ListImage list = Book(place).read().image();
            const Shelf shelf(place, list.header());
            if (shelf.takeFileName(number).compare(copy.home, Qt::CaseInsensitive) == 0)
                return shelf.isOutOfReach(number) || holds(list, shelf, copy, number) ? std::nullopt
                                                                                      : std::optional(place);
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
