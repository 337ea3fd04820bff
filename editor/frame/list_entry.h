// The document's entry in its list: the row, and the lock that keeps other stations from writing meanwhile.
#pragma once

#include "document/peers/document_list.h"
#include "editor/panels/cover_panel.h"

#include <QDate>

class ListEntry {
public:
    ListEntry(EstimateWindow &, Notices &, CoverPanel &);

    void takeOver(); // the lock, if the list took it for this window
    void keepLock(); // A lock counts for one day; a document may stay open for longer.
    bool hasLostLock() const { return lost; }
    bool addAgain(); // The work goes on in a new entry. False: the list could not take it.

    void write(const std::optional<ListedCover> &); // and gives the lock back
    void release();

private:
    DocumentList::Renewal renewLock();
    DocumentFile::Search findAgain();
    void tell(const QString &);
    void follow(const DocumentList::Whereabouts &);
    bool giveLockBack();
    std::shared_ptr<Form> list() const;

    EstimateWindow &window;
    Notices &notices;
    CoverPanel &cover;
    std::optional<QDate> lockedOn;
    bool lost = false;
};
