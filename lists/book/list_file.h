// The list of one book: a header and a record for each document, numbered from 1. Several stations may share it, so it
// is opened alone for a change (File::WriteAlone), and the change reads what it changes right before.
#pragma once

#include "platform/files/file.h"

#include <functional>
#include <QDate>

struct PickHeader {
    QString DiskName;
    int count = 0;
    QString OldFolder; // where the documents up to that number lie
    int OldLast = 0;
    int locks = 0, lockDay = 0; // entries locked on that day of the month
    char state = 0;             // "D": another disk's documents are coming in; "R": being reorganised
    bool mnuToolBox = true, mnuStatus = true;
};

struct PickEntry {
    int number = 0; // of the document
    QString name, customer, person;
    Money amount; // before tax
    QDate date;
    int tax = 0;              // in tenths of a percent; 0: none is shown
    int rounding = 0;         // of the amount with tax: 0 as set, 1 down, 2 half up, 3 up
    bool site = false;        // belongs to a site ledger
    int lock = 0, member = 0; // day of the month, or 255 for good; who locked it
};

class ListFile {
public:
    static QString path(int kind, int book, const QString &ListExt = ".MIT");
    static int limit(); // more entries could not be read back

    explicit ListFile(File records128) : file(std::move(records128)) {}
    static ListFile open(const QString &path, File::Use use = File::Read)
    {
        return ListFile(File::records(path, 128, use));
    }

    PickHeader header();
    void change(const std::function<void(PickHeader &)> &);
    PickEntry entry(int index);
    void setEntry(int index, const PickEntry &);
    int add(const PickEntry &); // its index; 0: the list is full

private:
    File file;
};
