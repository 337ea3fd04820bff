// 複写: a document, or only its cover, as a further entry of any book. The copy is made ready in memory, so that each
// of its files is one write.
#pragma once

#include "lists/book/book.h"

class DocumentCopy {
public:
    struct Options {
        bool coverOnly = false;  // Its one line carries the totals.
        bool withNumber = false; // The cover names the document that it came from, if it has a field for it.
        bool withChart = false;
    };

    // None: the document is not there, or it is damaged.
    static std::optional<DocumentCopy> of(const Shelf &, int number, const BookPlace &destination, Options);

    static bool keepsNumber(const BookPlace &destination); // Its covers have a field for that.

    const ListedCover &cover() const { return listed; }
    ListOutcome addTo(Book &, int number) const;

private:
    DocumentCopy() = default;
    void takeCoverOnly(const QString &lineName);
    void becomeOtherKind(const BookPlace &source, const BookPlace &destination);
    void fillBlanks(DocumentKind from, const BookPlace &destination);

    ListedCover listed;
    QByteArray coverFile;
    std::optional<QByteArray> detailFile; // of an older pair
    QString chart;
};
