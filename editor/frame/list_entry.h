// The document's entry in its list: the row, and the lock that keeps other stations from writing meanwhile.
#pragma once

#include "document/peers/document_list.h"
#include "editor/window/notices.h"

#include <QDate>

class ListEntry {
public:
    ListEntry(EstimateWindow &, Notices &);

    void takeOver(); // the lock, if the list took it for this window
    void keepLock(); // A lock counts for one day; a document may stay open for longer.
    bool hasLostLock() const { return lost; }

    void write(const std::optional<ListedCover> &); // and gives the lock back
    void release();

private:
    bool giveLockBack();
    std::shared_ptr<Form> list() const;

    EstimateWindow &window;
    Notices &notices;
    std::optional<QDate> lockedOn;
    bool lost = false;
};
