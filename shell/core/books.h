// Documents are of a kind, estimate (見積) or bill (請求), and belong to a book. A firm that trades under several
// names keeps one book for each (別会社).
#pragma once

#include <array>
#include <QList>
#include <QString>

struct Books {
    struct Kind {
        QString label, letter, listName;
    };
    struct Book {
        QString label, letter, extension;
    };
    QList<Kind> KindTable{{"見 積", "i", "File"}, {"請 求", "b", "Bill"}};
    QList<Book> BookTable{{"通 常", "M", ".mit"}, {"", "N", "n.mit"}, {"", "O", "o.mit"}};
    int KindMax = 1, BookMax = 0;       // These are the last indexes in use, not counts.
    int CurKind = 0, CurBook = 0;       // The user is working in this kind and this book.
    std::array<int, 2> DetailMax{1, 1}; // Detail sheets can be nested this deep.
};
inline Books books;
