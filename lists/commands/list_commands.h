// What all commands of the list window share. Each runs the same way: it checks the right, looks the marked entry up
// by its number, asks, calls the book, tells the outcome, and shows the rows anew.
#pragma once

#include "document/peers/document_window.h"
#include "lists/runs/cover_scan.h"
#include "lists/runs/double_claims.h"
#include "lists/window/list_view.h"
#include "platform/dialogs/dialogs.h"
#include "shell/members/rights.h"

#include <QSet>

struct ListParts {
    ListFrame &frame;
    ListAccess &access;
    ListRows &rows;
    ListView &view;
    ListActivity &activity;
};

class ListCommands : protected ListParts {
public:
    explicit ListCommands(const ListParts &parts) : ListParts(parts) {}
    Q_DISABLE_COPY_MOVE(ListCommands)

    bool mayBeCredit(const DocumentId &, const ListedCover &, Money noted); // all of it

protected:
    QString title() const { return frame.KindTitle(); }
    DocumentId idOf(int number) const { return {frame.wk, frame.BS, number}; }

    static void refuse(const QString &text, const QString &caption);
    static bool has(Right::Path, const QString &refusal, const QString &caption);
    NeededRight needed(Right::Path, const QString &refused) const; // which begins behind the kind

    // The marked entry as the list holds it now. When it has gone, the rows are shown anew.
    std::optional<PickEntry> markedEntry();
    QSet<int> openNumbers() const; // of this book, in this station's windows
    static void saveAll();

    // What reads files takes what is on the screen: open documents are saved first. False: one of them could not be, as
    // the user has been told.
    bool saveOpen(const QString &caption, std::optional<int> number = {}) const;

    // True: the command must not go on, and the user knows why.
    bool LockProtect(const PickEntry &, const QString &label, const QString &command);

    // The number for a further document of any book; none when the user or the list says no.
    std::optional<int> nextNumber(Book &, const QString &caption);
    static bool isUsable(double number, const QString &caption);

    static void tellNotWritten(ListOutcome);
    // Where this bill has ended before and now, the next one of the job begins.
    void offerToFollow(const DocumentId &, const ListedCover &, const QList<Money> &formerEnds, Money end);
    void offerToFollow(const DocumentId &cause, const QString &whose, const QList<Book::Account> &);
    QList<Book::Account> creditsIn(const DocumentId &, const ListedCover &, Money noted);
    // What the customer had paid too much for other bills may be part of what was noted on this one.
    void offerToMove(const DocumentId &, const ListedCover &, Money noted);
    void offerToSettle(const DocumentId &,
                       const ListedCover &); // earlier bills, with the sum that was noted on this one
    QList<Book::Account> lookUp(const std::function<QList<Book::Account>()> &); // in the files; none if that fails
    static QString differenceOf(const Book::Account &); // "7番 山田邸改修（山田）は50,000円足りません。"
    static bool isFree(const BookPlace &, const PickEntry &); // It can be changed, and its file holds all of it.
    static std::optional<ListedCover> coverIn(const Book &, int number);
    static void showSettled(const BookPlace &, const QList<Book::Account> &); // in their windows
    static void tellMemberLock();
    // What a run has left out, or has not as it is today, for the one message with its result.
    QStringList lacking(const CoverScan &, int first, Money Claim::*figure, int absent) const;
    QString nothingFound(const ListCriteria &) const;
    static void tellResult(const QString &result, const QStringList &lacks, const QString &caption);
    static QString listOf(const QList<int> &numbers);

private:
    // All of them change, or the user is told what to do about that field.
    void settle(const QList<Book::Account> &, const DocumentId &cause, const QString &field);
};
