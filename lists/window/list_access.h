// The window's way to its book: it waits for other stations, reports errors under the command's name, and notes written
// files for the backup. Work that fails answers its empty value.
#pragma once

#include "list_frame.h"

#include "lists/book/book.h"
#include "shell/dialogs/wait_for_station.h"
#include "shell/files/backup_journal.h"

#include <QScopeGuard>

class ListAccess {
public:
    explicit ListAccess(ListFrame &);

    Book book;
    bool PickBlocked = false; // The user has given up waiting, and the list is left alone until its next set-up.
    std::function<void()> beforeReport; // This may tell more about an error that is about to be reported.

    void turnTo(const BookPlace &);

    template<class Work> auto attempt(const char *procedure, Work work) { return attempt(procedure, book, work); }
    template<class Work> auto attempt(const char *procedure, Book &, Work) -> std::invoke_result_t<Work>;

    // The work gets that book of the program's data folder, whichever the window shows by now.
    template<class Work> auto attemptIn(DocumentKind kind, int BS, const char *procedure, Work work)
    {
        Book other(BookPlace::own(kind, BS));
        Book &meant = other.place().isSame(book.place()) ? book : other;
        return attempt(procedure, meant, [&] { return work(meant); });
    }

    // For work that only reads: it is repeated whole, and answers none when it fails.
    template<class Work> auto read(const char *procedure, Work work)
    {
        return attempt(procedure, [&] { return step([&] { return std::make_optional(work()); }); });
    }

private:
    WaitForStation waitFor(const Book &) const;
    Answer answer(int error, const WaitForStation &);

    ListFrame &frame;
};

template<class Work>
auto ListAccess::attempt(const char *procedure, Book &whose, Work work) -> std::invoke_result_t<Work>
{
    if (PickBlocked)
        return {};
    const auto journal = qScopeGuard([&] {
        if (const QStringList files = whose.takeWritten(); !files.isEmpty())
            basQuillon::DoneAll(files);
    });
    const WaitForStation wait = waitFor(whose);
    try {
        const OnError rule{[&](int error) { return answer(error, wait); }, Where("frmEstimatePick", procedure)};
        return work();
    }
    catch (const Leave &) {
        PickBlocked = wait.wasAbandoned() && &whose == &book;
        return {};
    }
}
