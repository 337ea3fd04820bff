// Reads the covers of a book's documents and lets those through that meet the criteria.
#pragma once

#include "list_criteria.h"

#include "lists/book/shelf.h"

#include <set>

class CoverScan {
public:
    CoverScan(const Shelf &, CoverFilter);

    void keepOnly(const std::set<int> &listed);
    QList<int> numbers(int first, int last) const; // of the documents that exist
    std::optional<ListedCover> passing(int number);

    // The user must learn of these: a sum would lack them without a word.
    const QList<int> &unreadable() const { return failures; }
    int lastOutOfReach() const { return unreached; } // of an old folder that is away; else 0

    // Such documents stand in the list alone: their files are on another disk, or lost.
    void countAbsent(const ListImage &, int first, int last = PickEntry::highestNumber);
    int absent() const { return absentees; }

private:
    Shelf shelf;
    Shelf::Inventory documents;
    CoverFilter filter;
    QList<int> failures;
    int unreached;
    int absentees = 0;
};
