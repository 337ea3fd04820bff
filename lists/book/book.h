// One book, which other stations change too. No list stays open: each change opens it alone, tests again whatever the
// user was asked about, writes, and lets go. An error lets go as well before the caller's rule is asked, and "again"
// repeats the whole change.
#pragma once

#include "entry_rules.h"
#include "shelf.h"

enum class ListOutcome {
    Failed,
    Done,
    Gone,    // The entry or its document is not there.
    Locked,  // Somebody else has it.
    Refused, // A member's lock may not be released by this member.
    Approved,
    Taken, // Another station had that number first.
    Full,
    Damaged, // The list needs a reorganisation.
    Away,    // The old folder, where the document lies, is out of reach.
};

class Book {
public:
    explicit Book(BookPlace where = {}) : bookPlace(std::move(where)) {}
    const BookPlace &place() const { return bookPlace; }

    // The header also notes how the window looked that last changed the list.
    HeaderEdit noteWindow = [](PickHeader &) {};

    // Reading never waits. A list that is missing in an existing folder is an empty one.
    ListFile read() const;
    Shelf shelf() const { return {bookPlace, read().header()}; }
    QString holder(const PickEntry &) const; // of a locked one: "佐藤が開いています", "1月5日の写しです"
    std::optional<PickEntry> find(Pick) const;

    struct End {
        int count = 0;
        int next = 1; // the number for a further document
        bool isSound = true;
        bool hasRoom = true;
    };
    End end() const;
    // Whether the document that was listed as that row is still there, under whatever number. Names do not tell it from
    // its copies, so the function looks into the files.
    using IsSame = std::function<bool(const DocumentFiles &)>;
    bool holds(const PickEntry &asListed, const IsSame &) const;
    // The documents of all books whose entries are as asked, by the titles of their files, such as "MI7".
    static QStringList titlesWhere(const std::function<bool(const PickEntry &)> &isMeant);
    // A document lies under that number, though the list has no entry for it.
    bool hasStray(int number) const { return shelf().find(number) && !find({number}); }

    bool isWritable();

    // No other station can change the list in between.
    bool keepHold();
    void endHold() { kept.reset(); }
    bool isHeld() const { return kept.has_value(); }

    struct Opening {
        ListOutcome outcome = ListOutcome::Failed; // Locked: it may only be read
        DocumentFiles files;
        int index = 0;
        PickEntry entry;          // as its file is, but for a lock that others have
        PickEntry listed = entry; // Whoever saved it last may not have been there to hear what depends on that.
    };
    Opening open(Pick, const Station &);
    ListOutcome DirModal(const PickEntry &, const Station &); // The lock is given back with it.
    ListOutcome release(int number, const Station &);

    Opening renewLock(const PickEntry &asOpened, const IsSame &, const Station &); // of a document that may have moved
    ListOutcome toggleMemberLock(const PickEntry &asSeen, const Station &);

    ListOutcome change(const HeaderEdit &);
    ListOutcome setState(PickHeader::State);

    // A further document. The function gets the lowest number that it may take, makes the files and answers their
    // entry, or none when it cannot live with that number.
    using Arrival = std::function<std::optional<PickEntry>(int next, const Shelf &, FileMoves &)>;
    // What was paid for other bills, as the user has seen it and as it is to be. All of them change, or none.
    struct Account {
        PickEntry bill;
        QString name; // "7番 山田邸改修"
        Payments seen, now;
        std::optional<QUuid> identity = {};
        std::optional<Money> givenOut = {}; // what had come when it went out, if that changes, too
    };
    ListOutcome add(const Arrival &, const QList<Account> &others = {});
    ListOutcome settle(const QList<Account> &);
    ListOutcome addNew(int number, const Station &);   // Its window writes the file later.
    ListOutcome takeBack(int number, const Station &); // It undoes addNew, unless somebody has made use of the entry.
    ListOutcome fill(int number, const Arrival &, const Station &); // Its window never wrote the file.

    // These take the entries as the user saw them. One that names another document by now counts as gone.
    enum class Charts { Stay, Follow };
    ListOutcome remove(const PickEntry &, const Station &, const QList<Account> &others = {});
    ListOutcome swap(const PickEntry &first, const PickEntry &second, Charts, const Station &);
    ListOutcome restore(int number); // It brings back the file alone; a reorganisation lists it again.

    // Moves one document into the folder, then sets the last number of the old range.
    ListOutcome move(Pick, const QString &folder, int OldLast, const Station &);

    std::optional<ListImage> snapshot(); // No change of another station is half done in it.

    // The function gets the list as it is now, and answers the one that takes its place, or none.
    ListOutcome rewrite(const std::function<std::optional<ListImage>(const ListImage &, const Shelf &)> &);

    // The files written since the last call. They go into the backup journal once the list is let go.
    QStringList takeWritten() { return std::exchange(written, {}); }

private:
    basBrisk::OldCopies oldCopies() const;
    template<class Change> auto holding(Change);
    ListOutcome append(const Arrival &, ListFile::Year, const QList<Account> &others = {});
    ListOutcome settle(ListFile &, ListImage, const QList<Account> &);
    PickEntry withoutLeftLock(const PickEntry &, const Shelf &);
    void writeWithLock(ListFile &, int index, PickEntry, int lock, const Station &);
    void replace(ListFile &, ListImage, FileMoves &);
    void exchange(ListFile &, ListImage, const std::function<void(FileMoves &)> &setOut);
    void endExchange(ListFile &);
    void arrive(ListFile &);

    BookPlace bookPlace;
    std::optional<ListFile> kept;
    QStringList written;
};
