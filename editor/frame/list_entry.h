// The document's entry in its list: the row, and the lock that keeps other stations from writing meanwhile. A lock can
// run out or be taken off. When another member has opened, changed or approved the document since, it is his, and the
// work here can only go on in a new entry.
#pragma once

#include "document/peers/document_list.h"
#include "editor/editing/editors.h"

#include <QDate>

class ListEntry {
public:
    ListEntry(EstimateWindow &, Notices &, CoverPanel &, Editors &);

    void takeOver(); // the lock, if the list took it for this window
    bool isOurs() const { return lockedOn.has_value(); }
    DocumentList::Renewal lookAgain(); // where the document is by now, and whether somebody else has it
    bool isLockOver() const;           // It counts for one day; a document may stay open for longer.
    void keepLock();
    bool isOvertaken() const { return !overtaker.isEmpty(); } // The window is read-only since then.
    QString state() const;                                    // "この見積書は佐藤が変更しました"

    void write(const std::optional<ListedCover> &); // and gives the lock back
    void release();
    bool giveLockBack(); // without a word

private:
    bool findAgain(const std::optional<DocumentFile::Rival> &);
    using IsSame = bool (DocumentFile::*)(const DocumentPaths &) const;
    DocumentList::Whereabouts find(IsSame) const;
    DocumentList::Renewal renewLock();
    static QString deedOf(const DocumentFile::Rival &);
    void overtake(const QString &deed);
    bool keepAsNew();
    bool addAgain(const QString &news);
    void tell(const QString &);
    void follow(const DocumentList::Whereabouts &);
    void goTo(const DocumentList::Whereabouts &);
    std::shared_ptr<Form> list() const;

    EstimateWindow &window;
    Notices &notices;
    CoverPanel &cover;
    Editors &editors;
    std::optional<QDate> lockedOn;
    QString overtaker; // and what he did: "佐藤が変更しました"
};
