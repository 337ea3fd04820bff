#include "left_work.h"

#include "document_copy.h"
#include "double_claims.h"
#include "document/file/held_file.h"
#include "document/file/working_copy.h"
#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/files/file_names.h"
#include "shell/members/absent_server.h"
#include "shell/members/moved_server.h"

using namespace basQuillon;

static int numberOf(const WorkingCopy &copy)
{
    return FilePart(copy.home).mid(2).toInt();
}

template<class Visit> static void forEachBook(Visit visit)
{
    for (const DocumentKind kind : {DocumentKind::Estimate, DocumentKind::Bill})
        for (int BS = 0; BS <= books.BookMax; ++BS)
            visit(kind, BS);
}

bool LeftWork::isFromLoneDays(const WorkingCopy &copy)
{
    return copy.before.isEmpty() && basBrisk::isOnOwnDisk(copy.home) &&
           !copy.home.startsWith(folders.DataPath, Qt::CaseInsensitive);
}

// The server may have another name by now, but a document's own name tells its book.
std::optional<BookPlace> LeftWork::missingFrom(const WorkingCopy &copy)
{
    const int number = numberOf(copy);
    const auto cover = FileHead::coverIn(copy.before);
    const auto isDocument = [&](const DocumentFiles &files) {
        return copy.isOf(files.base, FileHead::readIdentity(files.coverFile()));
    };
    std::optional<BookPlace> found;
    forEachBook([&](DocumentKind kind, int BS) {
        const Book book(BookPlace::own(kind, BS));
        if (found || number < 1 || !File::exists(book.place().listPath()))
            return;
        const Shelf shelf = book.shelf();
        if (FilePart(shelf.takeFileName(number)).compare(FilePart(copy.home), Qt::CaseInsensitive) != 0)
            return;
        if (isFromLoneDays(copy))
            return void(found = book.place());
        const PickEntry listed = cover ? EntryRules::entryOf(kind, number, *cover) : PickEntry{.number = number};
        if (!shelf.isOutOfReach(number) && !book.holds(listed, isDocument))
            found = book.place();
    });
    return found;
}

QStringList LeftWork::doubleClaims(const WorkingCopy &copy)
{
    QStringList claims;
    if (const auto cover = FileHead::coverIn(File::content(copy.path + ".mit")))
        for (int BS = 0; BS <= books.BookMax; ++BS)
            claims += DoubleClaims::in(Book(BookPlace::own(DocumentKind::Bill, BS)), *cover);
    return claims;
}

std::optional<int> LeftWork::addAnew(const WorkingCopy &copy, const BookPlace &place)
{
    const auto work = DocumentCopy::ofFile(copy.path + ".mit");
    if (!work)
        return {};
    Book book(place);
    int number = numberOf(copy);
    ListOutcome outcome = isFromLoneDays(copy) ? ListOutcome::Taken : work->fill(book, number);
    while (outcome == ListOutcome::Taken) {
        number = book.end().next;
        outcome = work->addTo(book, number);
    }
    if (outcome != ListOutcome::Done)
        return {};
    DoneAll(book.takeWritten());
    copy.remove();
    return number;
}

static bool areSame(const QString &file, const QString &other)
{
    const auto printOf = [](const QString &path) { return Fingerprint::of({File::content(path), {}}); };
    return File::exists(other) && printOf(file) == printOf(other);
}

bool LeftWork::keepFrom(const QString &dataFolder, const QDateTime &since)
{
    const QList<WorkingCopy> copies = WorkingCopy::all();
    const auto isKept = [&](const DocumentFiles &files) { // An earlier try may have been cut short.
        return std::ranges::any_of(
            copies, [&](const WorkingCopy &copy) { return copy.home == files.base && copy.isChanged(); });
    };
    bool areAllKept = true;
    forEachBook([&](DocumentKind kind, int BS) {
        const BookPlace place = BookPlace::below(dataFolder, kind, BS);
        const Shelf present(BookPlace::own(kind, BS), {});
        const basBrisk::OldCopies old = basBrisk::oldCopies(dataFolder, kind, BS);
        if (!Folder::exists(place.kindFolder))
            return;
        for (const auto &[number, files] : Book(place).shelf().inventory()) {
            const int error = tried([&] {
                const QString file = files.coverFile();
                if (old.has(number) || files.isPair() || (since.isValid() && File::date(file) < since) ||
                    isKept(files) || areSame(file, present.takeFileName(number) + ".mit"))
                    return;
                const WorkingCopy copy{.path = WorkingCopy::freePath(), .home = files.base};
                copy.note();
                File::copy(file, copy.path + ".mit");
            });
            areAllKept = areAllKept && error == 0;
        }
    });
    return areAllKept;
}
