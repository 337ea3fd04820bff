// The list of one book: a header and a record for each document, numbered from 1. Several stations may share it, so it
// is opened alone for a change (File::WriteAlone), and the change reads what it changes right before.
#pragma once

#include "platform/files/file.h"
#include "shell/core/rounding.h"
#include "shell/members/absent_server.h"

#include <functional>
#include <QDate>

struct PickHeader {
    // While two documents change places, their files go by names that no list reads.
    enum State : char { Quiet = 0, Transferring = 'D', Reorganising = 'R', Exchanging = 'X', Exchanged = 'Y' };

    QString DiskName;
    int count = 0;

    // The documents up to the number OldLast lie in this folder.
    QString OldFolder;
    int OldLast = 0;

    // So many entries were locked and not released on that day of the month.
    int locks = 0;
    int lockDay = 0;

    char state = Quiet;
    bool mnuToolBox = true;
    bool mnuStatus = true;
};

struct PickEntry {
    static constexpr int highestNumber = 0xFFFFFF;
    static constexpr int memberLock = 255;
    static constexpr int oldCopy = 256;  // It was here before the office's server went away. No list stores this.
    static constexpr int personRoom = 8; // in bytes
    static constexpr int highestTax = 100;
    static constexpr auto highestRounding = Rounding::Up; // There are two bits for it.
    static constexpr int taxHeld = 1000; // The amount has its tax already. Other programs take this rate for none.

    int number = 0; // of the document
    QString name;
    QString customer;
    QString person; // as much of the name as there is room for
    Money amount;   // before tax, unless that is taxHeld
    QDate date;
    int tax = 0;                         // in tenths of a percent; 0: none is shown
    Rounding rounding = Rounding::AsSet; // of the amount with tax; not above highestRounding
    bool site = false;                   // belongs to a site ledger
    int lock = 0;                        // the day of the month, memberLock or oldCopy
    int member = 0;                      // who locked it

    bool operator==(const PickEntry &) const = default;
};

// Entries move whenever another station deletes one, so the number decides. The index only says where to look first.
struct Pick {
    int number = 0;
    int index = 0;
};

using HeaderEdit = std::function<void(PickHeader &)>;

// A whole list in memory, byte for byte. What a cut-off file lacks reads as zeros.
class ListImage {
public:
    enum class Text { Name, Customer, Person };

    explicit ListImage(QByteArray stored = {}, basBrisk::OldCopies = {});
    const QByteArray &bytes() const { return records; }

    PickHeader header() const;
    int count() const { return entries; }
    int number(int index) const;
    int indexOf(int number) const; // of the last entry with that number, or 0
    QString text(int index, Text) const;
    PickEntry entry(int index) const;

    void change(const HeaderEdit &);
    void clear() { setCount(0); }
    void append(const PickEntry &);
    void setEntry(int index, const PickEntry &);
    void remove(int index);
    void exchange(int first, int second); // The numbers stay where they are.

private:
    QByteArrayView record(int index) const;
    void setRecord(int index, QByteArrayView);
    void setCount(int);

    QByteArray records;
    int entries;
    basBrisk::OldCopies copies;
};

class ListFile {
public:
    static constexpr int oldFolderWidth = 20;
    static int limit(); // More entries could not be read back.

    ListFile() = default; // reads as an empty list
    static ListFile open(const QString &path, File::Use = File::Read, basBrisk::OldCopies = {});

    PickHeader header();
    int count();         // of the entries that can be addressed, whatever a damaged header says
    bool isCountSound(); // One that is not reads as 0.
    PickEntry entry(int index);
    QList<PickEntry> entries(int first, int count);
    int indexOf(Pick); // 0: the number is not in the list
    ListImage image();

    // The entry of a document that was never saved holds its year as the older programs wrote it.
    enum class Year { Since1900, OfCentury };

    void change(const HeaderEdit &);
    void setEntry(int index, const PickEntry &);
    int add(const PickEntry &, Year = Year::Since1900); // its index; 0: the list is full
    void renew(const ListImage &);

private:
    QByteArray headerRecord();
    QByteArray read(int firstRecord, int count);

    File file;
    bool exists = false;
    basBrisk::OldCopies copies;
    std::shared_ptr<QByteArray> ownHeader; // While the list is open alone, nobody else changes it.
};
