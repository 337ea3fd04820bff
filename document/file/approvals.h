// Stamps and the date of issue are given by other people than the one who writes a document, often while it is open at
// another station. So they are never written from memory alone, but joined with what the file holds at that moment.
#pragma once

#include "document/data/cover.h"

#include <QByteArray>
#include <QMap>

struct Approvals {
    QDate issueDate;
    QList<Permit> permits;

    static Approvals in(QByteArrayView file);
    void putInto(QByteArray &file) const;

    bool operator==(const Approvals &) const; // Slots without a stamp do not count.
    QList<Permit> stampsSince(const Approvals &earlier) const;
    // These were made from `base`, and so were `theirs`; the answer has the changes of both. Of two stamps in one slot
    // the first counts.
    Approvals joined(const Approvals &base, const Approvals &theirs) const;
};

bool isApproved(const QList<Permit> &); // Somebody has stamped the document.

// Call when a document comes from another office, or from another time: a number may stand for somebody else here, who
// has never seen it. The names are those of the members there.
void dropStampsOfStrangers(QByteArray &file, const QMap<int, QString> &membersThere);
