#include "titles.h"

#include "book.h"

#include "shell/core/books.h"
#include "shell/files/file_names.h"

QStringList titlesWhere(const std::function<bool(const PickEntry &)> &isMeant)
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
