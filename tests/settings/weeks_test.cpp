// Random weeks of an office that deletes, copies, exchanges, moves aside, backs up and restores, until its disk breaks.
// Whatever was saved once is in the list, or comes back the way the help tells, and nothing takes another's place.
#include "lists/books.h"

#include "settings/exchange/restore.h"

#include "document/file/file_head.h"
#include "lists/runs/document_copy.h"
#include "lists/runs/old_folder_move.h"
#include "lists/runs/reorganisation.h"
#include "platform/dialogs/dialogs.h"
#include "shell/core/list_window.h"
#include "shell/files/backup_table.h"
#include "shell/files/document_folders.h"
#include "shell/session/exit_backup.h"

#include <gtest/gtest.h>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <random>

namespace {

const auto goOn = [](int, int) { return true; };

struct Weeks : testing::Test, DataFolder {
    const Station who{.today = {2026, 3, 5}};
    std::vector<Book> shelves{Book(BookPlace::own(Estimate, 0)), Book(BookPlace::own(Estimate, 1)),
                              Book(BookPlace::own(Bill, 0))};
    std::vector<std::map<QString, int>> saved{shelves.size()}; // each document's name, and its number at last
    std::mt19937 random;
    QString story;
    int named = 0;
    QScopedValueRollback<decltype(basBrisk::NextNumber)> next{basBrisk::NextNumber, {[](DocumentKind kind, int book) {
                                                                  return Book(BookPlace::own(kind, book)).end().next;
                                                              }}};
    QString missed; // Somebody reads the names of what he is offered until it is this one.
    QScopedValueRollback<decltype(msgBoxReply)> answer{
        msgBoxReply, [this](const QString &text, int style, const QString &) {
            const bool isOther = (style & 15) == Msg::YesNoCancel && !text.contains(missed);
            return isOther ? Msg::noPressed : Msg::yesPressed;
        }};

    int below(int end) { return int(random() % unsigned(end)); }
    void note(const QString &what) { story += what + '\n'; }

    void workAt(QChar station)
    {
        folders.ProgPath = QString("C:\\") + station + '\\';
        folders.BackupTo = QString("C:\\Back") + station;
        for (const QString &folder : {folders.ProgPath, folders.BackupTo})
            Folder::makeAll(folder);
    }

    static std::map<QString, int> listed(const Book &book)
    {
        std::map<QString, int> numbers;
        const ListImage list = book.read().image();
        for (int index = 1; index <= list.count(); ++index)
            numbers[nameIn(book.shelf().find(list.number(index)))] = list.number(index);
        return numbers;
    }

    std::optional<PickEntry> someEntry(Book &book)
    {
        const ListImage list = book.read().image();
        return list.count() ? std::optional(list.entry(1 + below(list.count()))) : std::nullopt;
    }

    void save(Book &book, int number, const QString &name)
    {
        const QString file = book.shelf().find(number)->coverFile();
        const ListedCover cover = coverOf(name, below(100'000));
        FileHead::FaceWrite(file, cover);
        EXPECT_EQ(book.DirModal(EntryRules::entryOf(book.place().wk, number, cover), who), ListOutcome::Done);
    }

    void reorganise(Book &book)
    {
        EXPECT_EQ(Reorganisation(book, who, {.keepsAbsent = true}).run(goOn), Reorganisation::Ending::Completed);
    }

    QString category(size_t which) const
    {
        const BookPlace &place = shelves[which].place();
        return QString(place.wk == Estimate ? "見積書" : "請求書") + (place.BS ? "(2)" : "");
    }

    void restore(const QStringList &categories, const QString &number)
    {
        note("restores " + categories.join(' ') + ' ' + number + " at " + folders.ProgPath);
        Restore backup;
        backup.look();
        if (!backup.hasBackup())
            return; // There is no backup yet.
        backup.choose(categories, number);
        if (below(2))
            backup.leaveOut(backup.deletedSince());
        const QSet<QByteArray> before = documents();
        backup.run();
        EXPECT_TRUE(documents().contains(before)) << "Something that was written is nowhere any more.";
        for (Book &book : shelves)
            if (book.read().count())
                reorganise(book);
    }

    static QStringList files(const QString &pattern)
    {
        QStringList all;
        for (const QString folder : {"est\\", "OldEST\\", "bil\\", "OldBIL\\"})
            for (const QString &name : Folder::list(folders.DataPath + folder + pattern))
                all.append(folders.DataPath + folder + name);
        return all;
    }

    // all that stands in a file, whatever its name
    static QSet<QByteArray> documents()
    {
        QSet<QByteArray> contents;
        for (const QString &file : files("M*") + files("N*"))
            contents += File::content(file);
        return contents;
    }

    void doSomething()
    {
        const size_t which = size_t(below(int(shelves.size())));
        Book &book = shelves[which];
        const QString name = "物件" + QString::number(++named);
        const auto entry = someEntry(book);
        const int what = entry ? below(14) : 0;
        if (what < 3) {
            // Older programs give the number of a deleted document again.
            const ListImage list = book.read().image();
            const int number = below(3) ? book.end().next : list.number(list.count()) + 1;
            note(QString("new %1 %2 in %3").arg(number).arg(name).arg(which));
            put(book, number, coverOf(name, below(100'000)));
            saved[which][name] = number;
        }
        else if (what < 5) {
            note(QString("edits %1 in %2").arg(entry->number).arg(which));
            save(book, entry->number, entry->name);
        }
        else if (what < 8) {
            for (const QString &earlier : files(prefix(which) + QString::number(entry->number) + ".del"))
                if (nameIn(DocumentFiles{earlier.chopped(4), ".del", ".del"}) != entry->name)
                    return; // Only one is kept under a number.
            note(QString("deletes %1 %2 in %3").arg(entry->number).arg(entry->name).arg(which));
            EXPECT_EQ(book.remove(*entry, who), ListOutcome::Done);
        }
        else if (what < 9) {
            const int number = book.end().next;
            note(QString("copies %1 to %2 %3 in %4").arg(entry->number).arg(number).arg(name).arg(which));
            EXPECT_EQ(DocumentCopy::of(book.shelf(), entry->number, book.place(), {})->addTo(book, number),
                      ListOutcome::Done);
            save(book, number, name);
            saved[which][name] = number;
        }
        else if (const auto other = someEntry(book); what < 10 && other->number != entry->number) {
            note(QString("swaps %1 and %2 in %3").arg(entry->number).arg(other->number).arg(which));
            EXPECT_EQ(book.swap(*entry, *other, Book::Charts::Stay, who), ListOutcome::Done);
        }
        else if (what >= 12) {
            const int last = below(2) * below(book.end().next);
            note(QString("moves aside up to %1 in %2").arg(last).arg(which));
            EXPECT_EQ(OldFolderMove(book, who, {}).run(last, goOn).outcome, ListOutcome::Done);
        }
        else if (what >= 10) {
            workAt(below(2) ? 'A' : 'B');
            const int much = below(3);
            const auto before = listed(book);
            restore(much == 0 ? QStringList() : QStringList(category(which)),
                    much == 2 ? QString::number(1 + below(book.end().next)) : QString());
            const auto after = listed(book);
            for (const auto &[still, number] : before)
                EXPECT_TRUE(after.contains(still)) << still.toStdString() << " has gone";
            EXPECT_EQ(after.size(), book.read().image().count()) << "something is there twice";
        }
    }

    // What was set aside beside another one is called "MI7-1.del", and still has the number 7.
    static QString numberOf(const QString &file)
    {
        return file.section('\\', -1).mid(2).section(QRegularExpression("[-.]"), 0, 0);
    }

    // As the help tells: 復元 with its number, with a backup or without.
    void bringBack(size_t which, const QString &name)
    {
        const QScopedValueRollback wanted(missed, "　" + name + "　");
        Book &book = shelves[which];
        for (const char station : {'A', 'B'}) {
            workAt(QChar(station));
            for (const QString &file : Folder::list(folders.BackupTo + '\\' + prefix(which) + "*.mit"))
                if (nameIn(DocumentFiles{folders.BackupTo + '\\' + file.chopped(4)}) == name) {
                    note("brings back " + name + ' ' + file);
                    Restore backup;
                    backup.look();
                    backup.choose({category(which)}, numberOf(file));
                    backup.run();
                    return reorganise(book);
                }
        }
        folders.BackupTo.clear();
        for (const QString &file : files(prefix(which) + "*.del"))
            if (nameIn(DocumentFiles{file.chopped(4), ".del", ".del"}) == name) {
                note("takes " + name + " from " + file);
                Restore backup;
                backup.look();
                backup.choose({category(which)}, numberOf(file));
                backup.run();
                return reorganise(book);
            }
    }

    QString prefix(size_t which) const { return shelves[which].shelf().takeFileName(1).section('\\', -1).chopped(1); }

    void loseTheDisk()
    {
        note("loses the disk");
        workAt('A');
        EXPECT_TRUE(basQuillon::ExitBackup().playBackup([](const QString &) {}));
        std::vector<std::map<QString, int>> before;
        for (const Book &book : shelves)
            before.push_back(listed(book));
        for (const QString &file : files("*"))
            File::remove(file);
        for (const auto kind : {Estimate, Bill})
            tried([&] { Folder::remove(oldFolderIn(folders.DataPath, kind)); });
        Restore backup;
        backup.look();
        backup.choose({});
        backup.leaveOut(backup.deletedSince());
        backup.run();
        for (size_t which = 0; which < shelves.size(); ++which) {
            if (!before[which].empty())
                reorganise(shelves[which]);
            EXPECT_EQ(listed(shelves[which]), before[which]);
        }
    }

    void live(unsigned seed)
    {
        random.seed(seed);
        story = QString("seed %1\n").arg(seed);
        for (int day = 1; day <= 5; ++day) {
            for (int work = 2 + below(5); work > 0; --work)
                doSomething();
            for (const char station : {'A', 'B'})
                if (below(3) == 0) {
                    workAt(QChar(station));
                    note(QString("backup at ") + station);
                    EXPECT_TRUE(basQuillon::ExitBackup().playBackup([](const QString &) {}));
                }
        }
        for (size_t which = 0; which < shelves.size(); ++which)
            for (const auto &[name, number] : saved[which]) {
                const auto before = listed(shelves[which]);
                if (before.contains(name))
                    continue;
                bringBack(which, name);
                const auto after = listed(shelves[which]);
                EXPECT_TRUE(after.contains(name)) << name.toStdString() << " is lost";
                for (const auto &[still, its] : before)
                    EXPECT_TRUE(after.contains(still)) << still.toStdString() << " has gone for " << name.toStdString();
            }
        loseTheDisk();
        if (HasFailure() || getenv("BRISK_SHOW"))
            std::cout << story.toStdString();
    }
};

}

TEST_F(Weeks, NothingThatWasSavedIsLostOrReplaced)
{
    folders.BackupFrom = folders.DataPath;
    live(qEnvironmentVariableIsSet("BRISK_SEED") ? unsigned(qEnvironmentVariableIntValue("BRISK_SEED")) : 6);
}
