// The cover of a document and its approvals.
#pragma once

#include "line.h"

#include <algorithm>
#include <array>
#include <QDate>
#include <QList>
#include <QStringList>

struct Permit {
    int number = 0; // the member who approved
    QDate regdate;
};

struct Cover {
    // Named by their usual titles. The issue date is the window's field 0, but is stored apart from the others.
    enum Field {
        IssueDate,
        Name,
        SiteNumber,
        Site,
        ObjectNumber,
        Customer,
        CustomerNumber,
        CustomerDepartment,
        Contact,
        Telephone,
        ExcludedWork,
        Bank,
        Validity,
        PaymentTerms,
        Remarks,
        Total,
        PlannedPeriod,
        Received,
        ActualPeriod,
        ThisTime,
        Work,
        Later,
        Untitled22,
        Tax,
        Introducer,
        Untitled25,
        Department,
        Untitled27,
        PersonInCharge
    };
    static constexpr int fields = PersonInCharge;

    // The fields count from 1, and numbers are kept without "\" and ",". A file or a list of titles may bring more.
    QStringList Face = QStringList(fields + 1);
    QDate issueDate;
    std::array<QString, 4> exf = {"//0", "//0", " ", "1"};
    QList<Permit> permits;

    struct Stored { // The file held this total for this sum and tax text.
        Money sum;
        QString tax;
        QString total;
    } stored;

    int maxFaces() const { return int(Face.size()) - 1; }
    void extendTo(int last) { Face.resize(std::max(last, maxFaces()) + 1); }
    QString decimals(Side side) const { return exf[size_t(side)]; } // New sheets take this code.
};
