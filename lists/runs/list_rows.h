// The entries that are on the screen, of the full list or of the extract. Only these are read, and all in one opening.
#pragma once

#include "extract.h"
#include "list_cursor.h"

class ListRows {
public:
    // The mark first follows its entry to wherever other stations have moved it. Then the cursor may be moved.
    using Motion = std::function<void(ListCursor &)>;
    void read(ListFile &, const Motion & = {});
    void readAt(ListFile &, Pick, int rowsAbove); // An entry that is not among those shown leaves the mark where it is.
    void forget();                                // The list cannot be read; the mark returns with it.

    const PickHeader &header() const { return head; }
    const ListCursor &cursor() const { return showsExtract ? extractCursor : listCursor; }
    const QList<PickEntry> &onScreen() const { return entries; }
    bool isReadable() const { return isRead; }
    int fileEnd() const { return isRead ? cursor().count() : 0; }
    int highestNumber() const { return lastNumber; }
    std::optional<PickEntry> marked() const;
    Pick markedPick() const { return isRead ? mark : Pick(); }
    Pick pickAt(const ListImage &, int position) const;
    void markRow(int row); // of those on the screen, from 1
    void setRows(int);

    bool QuerySW() const { return showsExtract; }
    std::set<int> extracted() const { return extract.numbers(); }
    bool hasExtract() const { return !extract.isEmpty(); }
    void setExtract(Extract); // An empty one ends the extraction.
    void QuerySW(bool);       // The same entry stays marked if it is among those shown, else the last one.

private:
    ListCursor &moving() { return showsExtract ? extractCursor : listCursor; }
    int positionOf(ListFile &, Pick) const;
    int successorOf(ListFile &, int number) const;
    void noteMark();
    void readPage(ListFile &, const Motion &);

    PickHeader head;
    QList<PickEntry> entries;
    int lastNumber = 0;
    bool isRead = false;
    Pick mark;
    bool viewChanged = false;

    ListCursor listCursor;
    ListCursor extractCursor;
    Extract extract;
    bool showsExtract = false;
};
