// 一覧印刷: turns the covers that pass into the columns, rows and totals of a list, a cost list or a total sheet.
// Paper, pages and the export's file are the printer's business.
#pragma once

#include "cover_scan.h"
#include "progress.h"

#include "shell/core/list_printer.h"

// What the user has asked for, of an extraction too.
struct ListRequest {
    enum Layout { List, Costs, TotalSheet };

    int first = 1;
    int last = 0;
    ListCriteria criteria;
    bool ofExtract = false; // The list shows an extract, and nothing else is meant.
    QString period;         // The two date boxes as they read, if either holds a date.
    Layout layout = List;

    QString FileName; // An export has one.
    Output output = Output::Paper;
    Font font;
    QString printer;
    int bin = 0;

    bool isExport() const { return !FileName.isEmpty(); }
};

class ListReport {
public:
    ListReport(ListRequest, DocumentKind, ListPrinter &);

    [[nodiscard]] int arrange(); // 0, or the error that keeps the export's file from being made

    // A total sheet reads all covers before its first line, tells how far it is, and asks before it goes to a customer.
    using Question = std::function<bool()>;
    void print(CoverScan &, const ListProgress &, const Question &mayGoOut);
    enum Outcome { Printed, NothingFound, NothingOwed, Withheld };
    Outcome outcome() const { return letter; } // A letter about nothing is not printed.

    QString kindLabel() const;
    QString conditions() const;

private:
    struct Listed { // a document as the columns show it
        int number;
        const ListedCover &cover;
        QString customer;
        Money amount;
        Money cost;
        bool isExport;
    };
    struct Sums {
        Money amount;
        Money cost;
        int count = 0;
    };
    struct Shown {
        ListPrinter::Column column;
        QString (*text)(const Listed &);
        QString (*total)(const Sums &); // stands below the column
    };
    QList<Shown> layOut() const;
    void printList(CoverScan &, const ListProgress &);
    void printTotalSheet(CoverScan &, const ListProgress &, const Question &mayGoOut);
    void letterHead();
    ListPrinter::Row rowOf(int number, const ListedCover &); // It is added to the totals.
    ListPrinter::Row totals() const;
    Money amountOf(const Claim &) const;
    QString progressAt(int number) const { return QString::number(number) + '/' + QString::number(request.last); }
    // A letter on a period repeats what was asked for then. Any other one is about what is owed now.
    bool isOfDebts() const { return kind == DocumentKind::Bill && !request.criteria.from.isValid(); }
    bool isToCustomer() const { return request.layout == ListRequest::TotalSheet && !request.isExport(); }
    bool isStopped() const { return printer.Break != ListPrinter::Stop::None; }

    const ListRequest request;
    const DocumentKind kind;
    ListPrinter &printer;
    Font font;
    QList<Shown> columns;
    QString addressee; // of a letter
    Outcome letter = Printed;
    QHash<QString, QString> customers; // as an export writes each of them
    Sums sums;
};
