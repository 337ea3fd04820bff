// Eight stations work on two books at random and are killed at random. BRISK_KILLS asks for a longer run.
#include "books.h"

#include "lists/runs/old_folder_move.h"
#include "lists/runs/reorganisation.h"

#include <atomic>
#include <csignal>
#include <gtest/gtest.h>
#include <QDeadlineTimer>
#include <random>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int stations = 8;
constexpr int most = 1 << 16;
const QDate today(2026, 3, 5);
const auto goOn = [](int, int) { return true; };

// What the stations have begun and what was confirmed to them. A document is known by its name, which is an id, and
// counts its saves in its total.
struct Diary {
    struct Document {
        std::atomic<int> confirmed; // its last save
        std::atomic<int> writer;
        std::atomic<bool> isDeleted;
        std::atomic<bool> isInDoubt;
    };
    struct Work {
        std::atomic<int> book;
        std::atomic<int> numbers[2];
        std::atomic<int> ids[2];
    };
    Document documents[most];
    std::atomic<bool> numberInDoubt[2][most]; // A station was killed at work on it, and the others leave it alone.
    Work work[stations];
    std::atomic<int> lastId;
    std::atomic<int> operations;
    std::atomic<bool> isOver;
    std::atomic<int> faults;
    char firstFault[200];

    void fault(const QString &what)
    {
        if (faults++ == 0)
            qstrncpy(firstFault, what.toUtf8().constData(), sizeof firstFault);
    }
};

class Worker {
public:
    Worker(Diary &shared, int place, unsigned seed)
        : diary(shared), work(shared.work[place]), who{.member = place + 1, .network = true, .today = today},
          random(seed)
    {}

    void run()
    {
        const OnError rule{[this](int error) {
            if (error != Err::Locked && error != Err::Cancelled)
                diary.fault(QString("error %1 in operation %2").arg(error).arg(choice));
            return error == Err::Locked ? Answer::Retry : Answer::Next;
        }};
        while (!diary.isOver) {
            book = Book(BookPlace::own(Estimate, upTo(1)));
            work.book = book.place().BS;
            operate();
            begin(0, {});
            begin(1, {});
            ++diary.operations;
        }
    }

private:
    int upTo(int highest) { return std::uniform_int_distribution(0, highest)(random); }
    bool isInDoubt(int number) const { return diary.numberInDoubt[work.book][number]; }

    void begin(int slot, const PickEntry &entry)
    {
        work.numbers[slot] = entry.number;
        work.ids[slot] = entry.name.toInt();
    }

    // They all crowd around the newest entries.
    PickEntry any()
    {
        const ListImage list = book.read().image();
        QList<PickEntry> near;
        for (int index = list.count(); index > 0 && near.size() < 6; --index)
            if (!isInDoubt(list.number(index)))
                near.append(list.entry(index));
        return near.isEmpty() ? PickEntry() : near[upTo(int(near.size()) - 1)];
    }

    void operate()
    {
        const PickEntry one = any();
        choice = one.name.isEmpty() ? 0 : upTo(19);
        if (choice < 3)
            create();
        else if (choice < 8)
            edit(one);
        else if (choice < 11)
            remove(one);
        else if (choice < 15)
            swap(one, any());
        else if (choice == 15)
            copy(one);
        else if (choice == 16 && (!EntryRules::isLocked(one, who) || one.lock == PickEntry::memberLock))
            book.toggleMemberLock(one, {.member = who.member, .rankA = true, .network = true, .today = today});
        else if (choice == 17)
            book.change([&](PickHeader &header) { header.DiskName = one.name; });
        else if (choice == 18)
            OldFolderMove(book, who, {}).run(book.shelf().OldLast() + upTo(12) - 4, goOn);
        else if (choice == 19)
            Reorganisation(book, who, {}).run(goOn);
    }

    void save(int number, const QString &file, int id, int version)
    {
        const ListedCover cover = coverOf(QString::number(id), version);
        File::replace(file, FileHead::withCover({}, cover));
        diary.documents[id].writer = 0;
        if (book.DirModal(EntryRules::entryOf(Estimate, number, cover), who) != ListOutcome::Done)
            diary.fault("the row of an open document has gone");
        for (int before = 0; !diary.documents[id].confirmed.compare_exchange_weak(before, std::max(before, version));) {
        }
    }

    void create()
    {
        const int number = book.end().next;
        const int id = ++diary.lastId;
        begin(0, {.number = number, .name = QString::number(id)});
        if (book.addNew(number, who) == ListOutcome::Done)
            save(number, book.shelf().takeFileName(number) + ".mit", id, 1);
    }

    void edit(const PickEntry &entry)
    {
        begin(0, entry);
        const Book::Opening opening = book.open({entry.number}, who);
        if (opening.outcome != ListOutcome::Done || isInDoubt(entry.number))
            return;
        const auto cover = opening.files.cover();
        if (!cover)
            return;
        const int id = work.ids[0] = cover->fields[Cover::Name].toInt();
        if (diary.documents[id].writer.exchange(who.member))
            diary.fault("two members write one document");
        ::usleep(useconds_t(upTo(3000)));
        if (nameIn(DocumentFiles::at(opening.files.base)).toInt() != id)
            diary.fault("an open document was taken away");
        save(entry.number, opening.files.coverFile(), id, int(cover->rawSums[Side::Estimate].number()) + 1);
    }

    // The header is edited last, while the list is still held. Failing there takes the whole change back.
    void giveWayToTheDead()
    {
        book.noteWindow = [this](PickHeader &) {
            if (isInDoubt(work.numbers[0]) || isInDoubt(work.numbers[1]))
                fail(Err::Cancelled);
        };
    }

    void remove(const PickEntry &entry)
    {
        begin(0, entry);
        giveWayToTheDead();
        if (book.remove(entry, who) == ListOutcome::Done)
            diary.documents[entry.name.toInt()].isDeleted = true;
    }

    void swap(const PickEntry &one, const PickEntry &other)
    {
        begin(0, one);
        begin(1, other);
        giveWayToTheDead();
        book.swap(one, other, Book::Charts::Follow, who);
    }

    // The copy goes to the other book, and gets an id of its own on its way.
    void copy(const PickEntry &entry)
    {
        const Shelf source = book.shelf();
        book = Book(BookPlace::own(Estimate, 1 - work.book));
        work.book = book.place().BS;
        const int id = ++diary.lastId;
        const ListedCover cover = coverOf(QString::number(id), 1);
        const auto arrive = [&](int number, const Shelf &shelf, FileMoves &moves) -> std::optional<PickEntry> {
            QByteArray bytes;
            if (const auto files = source.find(entry.number);
                !files || tried([&] { bytes = File::content(files->coverFile()); }))
                return {};
            begin(0, {.number = number, .name = QString::number(id)});
            shelf.makeRoom(number, moves);
            moves.write(shelf.takeFileName(number) + ".mit", FileHead::withCover(bytes, cover));
            return EntryRules::entryOf(Estimate, number, cover);
        };
        int unsaved = 0;
        if (book.add(arrive) == ListOutcome::Done)
            diary.documents[id].confirmed.compare_exchange_strong(unsaved, 1);
    }

    Diary &diary;
    Diary::Work &work;
    const Station who;
    std::mt19937 random;
    Book book;
    int choice = 0;
};

struct Stations : testing::Test, DataFolder {
    Diary &diary =
        *new (::mmap(nullptr, sizeof(Diary), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Diary();
    std::array<Book, 2> shared{Book(BookPlace::own(Estimate, 0)), Book(BookPlace::own(Estimate, 1))};
    std::mt19937 random{std::random_device()()};
    pid_t processes[stations] = {};

    ~Stations() override { ::munmap(&diary, sizeof diary); }

    void start(int place)
    {
        const unsigned seed = unsigned(random());
        if ((processes[place] = ::fork()) != 0)
            return;
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        Worker(diary, place, seed).run();
        ::_exit(0);
    }

    // It is halted first, so that all know what it was at before any of them gets the list after it.
    void kill(int place)
    {
        int status = 0;
        ::kill(processes[place], SIGSTOP);
        ::waitpid(processes[place], &status, WUNTRACED);
        if (!WIFSTOPPED(status))
            return diary.fault("a station has crashed");
        Diary::Work &work = diary.work[place];
        for (int slot = 0; slot < 2; ++slot) {
            if (const int number = work.numbers[slot].exchange(0))
                diary.numberInDoubt[work.book][number] = true;
            diary.documents[work.ids[slot].exchange(0)].isInDoubt = true;
        }
        ::kill(processes[place], SIGKILL);
        ::waitpid(processes[place], &status, 0);
    }

    void expectRisingNumbers()
    {
        for (const Book &book : shared) {
            const ListImage list = book.read().image();
            for (int index = 1; index <= list.count(); ++index)
                if (list.number(index) <= list.number(index - 1))
                    diary.fault("the numbers do not rise");
        }
    }

    void work(int kills)
    {
        for (int place = 0; place < stations; ++place)
            start(place);
        for (int killed = 0; killed < kills && !diary.faults; ++killed) {
            const int due = diary.operations + int(random() % 16);
            for (const QDeadlineTimer stuck(60'000); diary.operations < due && !diary.faults; ::usleep(1000))
                if (stuck.hasExpired())
                    diary.fault("a hold has outlasted its process");
            ::usleep(useconds_t(random() % 5000));
            const int place = int(random() % stations);
            kill(place);
            expectRisingNumbers();
            start(place);
        }
        diary.isOver = true;
        for (const pid_t process : processes) {
            int status = 0;
            ::waitpid(process, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }

    std::map<int, int> versionsOnDisk() const
    {
        std::map<int, int> versions;
        for (const QString &folder : {folders.EstPath, data + "OldEST\\"})
            for (const QString &name : Folder::list(folder + "?I*"))
                if (const auto cover = name.startsWith("File") ? std::nullopt : FileHead::FaceRead(folder + name)) {
                    int &version = versions[cover->fields[Cover::Name].toInt()];
                    version = std::max(version, int(cover->rawSums[Side::Estimate].number()));
                }
        return versions;
    }

    // Each row that is not in doubt describes its file. The answer holds the rows by the ids of their documents.
    std::multimap<int, PickEntry> checkedRows(const std::function<bool(int book, int number)> &isExcused) const
    {
        std::multimap<int, PickEntry> rows;
        for (const Book &book : shared) {
            const ListImage list = book.read().image();
            const Shelf shelf = book.shelf();
            for (int index = 1; index <= list.count(); ++index) {
                const PickEntry entry = list.entry(index);
                rows.emplace(entry.name.toInt(), entry);
                if (isExcused(book.place().BS, entry.number))
                    continue;
                const auto files = shelf.find(entry.number);
                EXPECT_EQ(nameIn(files), entry.name) << entry.number;
                EXPECT_TRUE(files && files->cover()->rawSums[Side::Estimate] == entry.amount) << entry.number;
            }
        }
        return rows;
    }
};

}

TEST_F(Stations, LoseAndDoubleNothingWheneverTheyDie)
{
    for (Book &book : shared) {
        book.change([](PickHeader &) {});
        patch(book.place().listPath(), 33, "kept!!");
    }
    const int kills = qEnvironmentVariableIsSet("BRISK_KILLS") ? qEnvironmentVariableIntValue("BRISK_KILLS") : 30;
    work(kills);
    ASSERT_EQ(diary.faults.load(), 0) << diary.firstFault;

    const auto rows = checkedRows([this](int book, int number) { return diary.numberInDoubt[book][number].load(); });
    auto versions = versionsOnDisk();
    int sure = 0;
    for (int id = 1; id <= diary.lastId; ++id) {
        const Diary::Document &document = diary.documents[id];
        if (document.isDeleted) {
            EXPECT_EQ(rows.count(id), 0u) << id << " has come back";
        }
        else if (document.confirmed && !document.isInDoubt) {
            ++sure;
            ASSERT_EQ(rows.count(id), 1u) << id;
            EXPECT_EQ(rows.find(id)->second.amount, Money(document.confirmed.load())) << id;
        }
        if (!document.isDeleted && !document.isInDoubt) {
            EXPECT_GE(versions[id], document.confirmed.load()) << id << " is lost";
        }
    }

    for (Book &book : shared) {
        Reorganisation mending(book, {.today = today.addDays(1)}, {});
        EXPECT_NE(mending.run(goOn), Reorganisation::Ending::Failed);
        EXPECT_EQ(File::content(book.place().listPath()).mid(32, 6), "kept!!");
    }
    expectRisingNumbers();
    const auto mended = checkedRows([this](int book, int) { return shared[size_t(book)].shelf().inventory().empty(); });
    EXPECT_EQ(diary.faults.load(), 0) << diary.firstFault;
    std::cout << kills << " kills, " << diary.operations << " operations, " << sure << " documents beyond doubt, "
              << mended.size() << " rows at the end\n";
}
