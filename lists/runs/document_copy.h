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

    static std::optional<DocumentCopy> ofFile(const QString &path); // as it is

    static bool keepsNumber(const BookPlace &destination); // Its covers have a field for that.

    const ListedCover &cover() const { return listed; }

    // Questions for the user, and what his yes does.
    bool isOfParts() const { return bill && (bill->before || bill->later); } // Others came before it, or will follow.
    void claimNext(); // What has been billed of the job keeps the tax that it was billed with.
    // It stands on the estimate that this bill was made of.
    Money payment() const { return bill ? Money() : listed.payments().paid; }
    void countElsewhere() { listed.agree(listed.payments().withoutAsked(payment())); }
    bool lacksTax() const; // It is a bill, and was made of an estimate without tax.
    void setTax(const QString &);

    bool isFurtherBill() const { return isFurther; }  // It asks for more, and replaces none.
    void takeAlong(Book::Account &unsettled);         // That bill is settled by what moves here.
    Money formerTotal() const { return totalBefore; } // with the tax of the original

    ListOutcome addTo(Book &, int number, const QList<Book::Account> &others = {}) const;
    ListOutcome fill(Book &, int number) const; // the entry of a document that was never written

private:
    DocumentCopy() = default;
    PickEntry putInto(const Shelf &, int number, FileMoves &) const;
    void beginToday();
    void dropStamps();
    void takeCoverOnly(const QString &lineName);
    void becomeOtherKind(const BookPlace &source, const BookPlace &destination);
    void leaveCompany(const BookPlace &source);
    void startPayments(DocumentKind from, DocumentKind to);
    void fillBlanks(const BookPlace &destination);

    ListedCover listed;
    bool isFurther = false;
    std::optional<Payments> bill; // It was made of this one. What came for that stays there.
    QString jobTax;
    Money totalBefore;
    QByteArray coverFile;
    std::optional<QByteArray> detailFile; // of an older pair
    QString chart;
};
