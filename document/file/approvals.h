// Stamps and the date of issue are given by other people than the one who writes a document, often while it is open at
// another station. So they are never written from memory alone, but joined with what the file holds at that moment.
#pragma once

#include "document/data/cover.h"

#include <QByteArray>

struct Approvals {
    QDate issueDate;
    QList<Permit> permits;

    static Approvals in(QByteArrayView file);
    void putInto(QByteArray &file) const;

    bool operator==(const Approvals &) const; // Slots without a stamp do not count.
    // These were made from `base`, and so were `theirs`; the answer has the changes of both.
    Approvals joined(const Approvals &base, const Approvals &theirs) const;
};

bool isApproved(const QList<Permit> &); // Somebody has stamped the document.
