// What the document window and the transfer dialog ask of the list of estimates or of bills: as<DocumentList>(form).
// Documents are named by book and number, whichever book the list shows by now.
#pragma once

#include "document_window.h"

#include "document/file/file_head.h"
#include "document/file/held_file.h"

#include <functional>

struct DocumentList {
    virtual ~DocumentList() = default;

    // Writes the document's row and gives its lock back. False: it was not written, and nobody has been told. Whoever
    // closes a bill is asked about others that depend on what he has changed or entered in it.
    [[nodiscard]] virtual bool DirModal(const DocumentId &, const ListedCover &, const PaymentNews &) = 0;
    virtual bool releaseLock(const DocumentId &) = 0; // False: the list could not be written.
    // What was noted on the bill may be what the customer had paid too much for another one. Whoever closes it is
    // asked.
    virtual bool mayBeCredit(const DocumentId &, const QStringList &Face, Money noted) = 0;

    // A lock counts only on the day on which it was taken, and can be taken off before. Other stations may then
    // exchange, move or delete the document. This finds it again and renews its lock.
    enum class Renewal { Renewed, TakenByOther, Gone, Failed };
    struct Whereabouts {
        Renewal renewal = Renewal::Failed;
        int EstNum = 0;
        QString EstFile; // the path without its extension
        QString holder;  // "佐藤が開いています", when somebody else has taken it
    };
    using IsStoredIn = std::function<bool(const DocumentPaths &)>;
    virtual Whereabouts renewLock(const DocumentToOpen &, const IsStoredIn &) = 0;
    virtual Whereabouts addAgain(const DocumentToOpen &) = 0; // A document that has gone gets a new entry.

    virtual QString takeFileName(const DocumentId &) = 0; // the path without its extension

    // Both answer the document's window, or null when none was opened.
    virtual std::shared_ptr<Form> EstmLoad(const DocumentId &, Showing view) = 0;
    // The document comes into the list's own book. Its window is not shown yet.
    virtual std::shared_ptr<Form> EstmNew(int ex, int wishedNumber = 0) = 0;
    virtual void takeBack(const DocumentId &) = 0; // an entry that EstmNew has just made

    // Of a list window that was made for nothing else: shows it modally, and answers the document that was chosen.
    virtual std::optional<DocumentId> pickForMerge() = 0;
};
