// The entries that an extraction has found. They are kept by their numbers: a deletion at another station moves their
// indexes, and one that has left the list drops out.
#pragma once

#include "cover_scan.h"
#include "progress.h"

class Extract {
public:
    Extract() = default;
    // Stopped half-way, it holds what was found until then.
    static Extract of(const ListImage &, int first, int last, CoverScan &, const ListProgress &);

    int count() const { return int(picks.size()); }
    bool isEmpty() const { return picks.isEmpty(); }
    Pick at(int position) const { return picks.value(position - 1); }
    int positionOf(int number) const; // 0: it is not in the extract
    std::set<int> numbers() const;
    void follow(const ListImage &);

    // Each station notes the indexes in its program folder, though nothing here reads them again.
    static QString path(DocumentKind);
    void store(DocumentKind) const;
    static void discard(DocumentKind kind)
    {
        tried([kind] { File::remove(path(kind)); });
    }

private:
    QList<Pick> picks;
};
