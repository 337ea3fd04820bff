// The cover of a document and its approvals.
#pragma once

#include "line.h"

#include <array>
#include <QDate>
#include <QList>
#include <QString>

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

    std::array<QString, fields + 1> Face; // 1 to 28, as stored: numbers without "\" and ","
    QDate issueDate;
    std::array<QString, 4> exf = {"//0", "//0", " ", "1"};
    QList<Permit> permits;

    QString decimals(Side side) const { return exf[size_t(side)]; } // New sheets take this code.
};
