// The cover of a document and its approvals.
#pragma once

#include "line.h"
#include "payments.h"

#include <algorithm>
#include <array>
#include <optional>
#include <QDate>
#include <QList>
#include <QStringList>

struct EntryFormat { // how figures are entered in new sheets; a file keeps eight characters of it
    BySide<QString> decimals{"//0", "//0"};
    bool autoCostQuantity = false; // The cost side gets each quantity that is typed.
    int priceLine = 1;             // Quoting takes this one of the price list's three.

    static EntryFormat of(const QString &codes)
    {
        return {{codes.left(3), codes.mid(3, 3)}, codes.mid(6, 1).toInt() != 0, codes.mid(7, 1).toInt()};
    }
    QString codes() const
    {
        const auto code = [](const QString &text) { return text.leftJustified(3, u' ', true); };
        return code(decimals.estimate) + code(decimals.cost) + (autoCostQuantity ? "1" : " ") +
               (priceLine ? QString::number(priceLine) : " ");
    }
    bool operator==(const EntryFormat &) const = default;
};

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
        PersonInCharge,
        End
    };
    static constexpr int fields = End - 1;
    static constexpr std::array amounts{Total, Received, ThisTime, Later};

    // The fields count from 1, and numbers are kept without "\" and ",". A file or a list of titles may bring more.
    QStringList Face = QStringList(fields + 1);
    QDate issueDate;
    EntryFormat entry;
    QList<Permit> permits;

    struct Stored { // The file held this total for this sum and tax text.
        Money sum;
        QString tax;
        QString total;
        bool operator==(const Stored &) const = default;
    } stored;

    struct TypedTax {
        Money tax; // 0 where the text reckons it
        Money sum; // The lines made this when it was typed, or when it last went out.
        bool operator==(const TypedTax &) const = default;
    } typedTax;

    // What had been paid for the bill when it was printed, or came with it from an earlier one. What comes later stays
    // off the paper that was approved.
    std::optional<Money> givenOut;

    // The total changes with every line, and what other bills ask for with each of them. What is due later takes the
    // difference until nothing is, and only then this bill does. That always starts from the amounts that were typed
    // or read, so that a change which is taken back leaves no trace in them.
    Payments agreed, followed;
    Payments payments() const { return Payments::in(Face, followed); }
    void agree(const Payments &now);

    int maxFaces() const { return int(Face.size()) - 1; }
    void extendTo(int last) { Face.resize(std::max(last, maxFaces()) + 1); }
};
