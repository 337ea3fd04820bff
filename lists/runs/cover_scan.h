// Reads the covers of a book's documents and lets those through that meet the criteria.
#pragma once

#include "list_criteria.h"

#include "document/file/working_copy.h"
#include "document/pricing/claim.h"
#include "lists/book/shelf.h"

#include <set>

class CoverScan {
public:
    CoverScan(const Shelf &, CoverFilter);

    void keepOnly(const std::set<int> &listed) { wanted = listed; }
    QList<int> numbers(int first, int last) const; // of the documents that exist
    QList<int> others(int first, int last) const;
    std::optional<ListedCover> passing(int number);
    void passOver(int number); // It is not wanted, but may be a near miss.

    // The user must learn of these: a sum would lack them without a word.
    const QList<int> &unreadable() const { return failures; }
    int lastOutOfReach() const { return unreached; } // of an old folder that is away; else 0

    const ListCriteria &criteria() const { return filter.wanted(); }

    // The list knows more than the files.
    void compareWith(const ListImage &, int first, int last = PickEntry::highestNumber);
    int absent() const { return absentees; } // The documents are on another disk, or lost.
    int oldCopies() const;                   // of those that have passed, while the server is away
    QStringList openElsewhere() const;       // those that have passed as they were saved last

    // Of those that have passed:
    const QStringList &beyondJob() const { return excessive; } // they ask for more than the job
    const QStringList &untaxed() const { return withoutTax; }  // by oversight
    const QStringList &keptHere() const { return notHome; }    // Changes have not come back to the server.

    // The near misses of each customer or member with their sum, as lines for a message.
    QStringList nearMisses(Money Claim::*figure) const;

private:
    bool isWanted(int number) const { return !wanted || wanted->contains(number); }
    std::optional<ListedCover> read(int number);
    bool isKeptHere(const DocumentFiles &) const;
    void leaveOut(const ListedCover &);
    enum class Persons { All, BeginningAlike }; // as the one that is sought
    QStringList persons(const ListImage &, Persons) const;
    QString personOf(const PickEntry &, int number) const;

    Shelf shelf;
    Shelf::Inventory documents;
    CoverFilter filter;
    std::optional<std::set<int>> wanted;
    QList<int> failures;
    QList<std::pair<QString, Claim>> missed; // with their customers or members
    int unreached;
    int absentees = 0;
    std::map<int, QString> edited; // by others, with their names
    std::set<int> copies;
    std::set<int> passed;
    QList<WorkingCopy> left;
    QStringList excessive, withoutTax, notHome;
};
