// 複写 copies the marked document to any book; ﾃﾞｨｽｸ転写 brings all documents of another disk into this one.
#pragma once

#include "list_commands.h"

#include "lists/dialogs/frmEstCopy.h"
#include "lists/runs/disk_transfer.h"
#include "lists/runs/document_copy.h"

class CopyCommands : public ListCommands {
public:
    explicit CopyCommands(const ListParts &);

    void mnuDiskCopy_Click();

private:
    void mnuCopy_Click();
    static bool mayBring(DocumentKind, const QString &folder, const BookPlace &target, const QString &refusal,
                         const QString &caption);
    BookPlace destinationOf(const frmEstCopy::Choice &) const;
    // Those that have to wait are left.
    QList<Book::Account> askAboutDifferences(DocumentCopy &, const Book &destination, int former, QStringList &left);
    std::optional<int> place(const DocumentCopy &, Book &destination, const QList<Book::Account> &others);
    std::optional<QStringList> doubleClaims(const DocumentCopy &, const BookPlace &target);
    static bool mayClaimTwice(const QStringList &claims);
    bool takesStored(int number); // What a colleague has not saved yet is on his screen alone.
    static void askAboutPayments(DocumentCopy &);
    static void tellWhatIsNew(const DocumentCopy &, DocumentKind, int number, const QStringList &left,
                              const QString &caption);
    static void linkToSite(const ListedCover &, DocumentKind, int number);

    QString noTransfer() const { return "使用者制限のため" + title() + "の転写はできません"; }
    std::optional<TransferSource> confirmSource(const frmEstCopy::Choice &);
    DiskTransfer::Ending transfer(DiskTransfer &);
    static std::optional<DiskTransfer::Choice> askAgain(int all, int known);
    void tellEnding(DiskTransfer::Ending, const QString &results) const;
};
