// The formats of the price files, their damage, and what two stations do to each other.
#include "price_lists.h"

#include "platform/values/sjis.h"
#include "pricelist/files/price_copy.h"

#include "print.h"

#include <gmock/gmock.h>
#include <QDir>
#include <QRandomGenerator>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct PriceFiles : testing::Test, PriceLists {};

QByteArray file(QString lines)
{
    return Sjis::encode(lines.replace('|', "\r\n"));
}

struct Watcher : CopyWatcher {
    int stopsAt = -1;
    bool mayCopy(int number, int) override { return number != stopsAt; }
    bool mayPassOver(const QString &, int) override { return false; }
};

}

TEST_F(PriceFiles, TheIndexIsWrittenAsItWasRead)
{
    const QByteArray bytes =
        file("PRICE ITEM| 9  3 |躯体|,1|鉄筋|9,-1|[SPONSER]|,-1|標準||特価|[SPONSER]|\"電材, 東\",KD,045|建材,MK,|");
    PriceIndex index = PriceIndex::ofBytes(bytes);
    EXPECT_FALSE(index.damaged);
    EXPECT_EQ(index.items.all(), (QList{itemOf("躯体", 0, 1), itemOf("鉄筋", 9), itemOf("[SPONSER]")}));
    EXPECT_EQ(index.suppliers(), (QList<Supplier>{{"電材, 東", "KD", "045"}, {"建材", "MK", ""}}));
    EXPECT_EQ(index.bytes(PriceHeader::free()), bytes);

    index.setSuppliers({{"甲,乙", "5\"管", "一\r\n二"}});
    EXPECT_EQ(PriceIndex::ofBytes(index.bytes(PriceHeader::free())).suppliers(),
              (QList<Supplier>{{"甲,乙", "5”管", "一 二"}}));
    EXPECT_EQ(PriceIndex::ofBytes(file("PRICE ITEM| 2  2 |古|2|零|1,0|\x1A")).items.all(),
              (QList{itemOf("古", 2), itemOf("零", 1)}));
}

TEST_F(PriceFiles, AListKeepsItsColumnsAndTheCodesOfItsCharacters)
{
    const QByteArray narrow = file("PRICE OF pr1.dt| 1 |") + "\xED\x40" + file(QString(14, '|'));
    const QByteArray wide = file("PRICE OF pr1.dt| 1 , 26 |" + QString(25, '|') + "余|");
    EXPECT_EQ(PriceList::ofBytes(1, wide).bytes(), wide);
    EXPECT_EQ(PriceList::ofBytes(1, narrow).bytes(),
              file("PRICE OF pr1.dt| 1 , 24 |") + "\xED\x40" + file(QString(24, '|')));
    company.DosCompat = true;
    EXPECT_EQ(PriceList::ofBytes(1, narrow).bytes(), narrow);
}

TEST_F(PriceFiles, LineBreaksAndTheDatesOfUnusedLinesAreNotWritten)
{
    const QString today = "2026/05/07";
    const Cells dates{{PriceRow::date(0), today}, {PriceRow::date(1), today}, {PriceRow::date(2), today}};
    PriceRow third = rowOf(dates);
    third.set(PriceRow::price(2), "5");
    write(1, {rowOf("一\r\n二\n三"), rowOf(dates), third});
    EXPECT_EQ(stored(1).rows.all(), (QList{rowOf("一 二 三"), rowOf(Cells{{PriceRow::date(0), today}}), third}));
}

TEST_F(PriceFiles, ADamagedIndexIsToldAndNotWrittenOver)
{
    members.NetWork = true;
    for (const char *text : {"PRICE ITEM| 2  2000000000 |甲|1,-1|", "PRICE ITEM| 2  3 |甲|1,-1|乙|2,-1|標準|得意先||",
                             "PRICE ITEM| 2  1 |甲|1,-1|乙|2,-1||||", "PRICE ITEM|no numbers|甲|1,-1|",
                             "P| 1  1 |甲|1,-1|", "PRICE ITEM\n 1  1 \n甲\n1,-1\n"}) {
        File::replace(path + "Price.dt", file(text));
        PriceStation station;
        EXPECT_THAT(station.asked, ElementsAre("damaged Price.dt")) << text;
        EXPECT_EQ(station.book.store(1, itemOf("丙")), Outcome::ReadOnly);
        EXPECT_EQ(station.book.close(), Outcome::Done);
        EXPECT_EQ(station.book.close(PriceFolder::Use::Forcing), Outcome::Done);
        EXPECT_EQ(File::content(path + "Price.dt"), file(text));
    }
}

TEST_F(PriceFiles, UnlockingIsTheWayToGoOnWithADamagedIndex)
{
    const QByteArray cut = file("PRICE ITEM| 2  9 |甲|1,-1|乙");
    File::replace(path + "Price.dt", cut);
    PriceStation station;
    EXPECT_EQ(station.book.unlock(), Outcome::Done);
    EXPECT_EQ(station.book.store(2, itemOf("丙")), Outcome::Done);
    EXPECT_EQ(station.book.close(), Outcome::Done);
    EXPECT_EQ(storedIndex().items.all(), (QList{itemOf("甲", 1), itemOf("丙")}));
    EXPECT_EQ(File::content(path + "Price.bak"), cut);
}

TEST_F(PriceFiles, ADamagedListIsShownButNotChanged)
{
    writeUsual();
    const QString row = "甲" + QString(24, '|');
    for (const QString &text : {"P| 2 , 24 |" + row, "P| 0 , 24 |" + row, "P| 2000000000 , 999 |" + row,
                                "P| 1 , 2000000000 |" + row, "P| -1 , 0 |" + row, QString("rubbish")}) {
        File::replace(path + "pr1.dt", file(text));
        const auto before = files();
        PriceStation station;
        EXPECT_EQ(station.down(1), Outcome::Done);
        EXPECT_THAT(station.asked, ElementsAre("damaged pr1.dt")) << qPrintable(text);
        EXPECT_LE(station.book.RowCount(), 1);
        EXPECT_EQ(station.book.store(1, rowOf("乙")), Outcome::ReadOnly);
        EXPECT_EQ(station.book.group(), Outcome::ReadOnly);
        EXPECT_EQ(station.book.close(), Outcome::Done);
        EXPECT_EQ(files(), before);
    }
}

TEST_F(PriceFiles, TheDayLockLetsOneStationWrite)
{
    members.NetWork = true;
    {
        PriceStation first; // of a price list that does not exist yet
        first.book.open(path);
        EXPECT_FALSE(first.book.Locked());
        EXPECT_EQ(header(), "LOCK7");
    }
    writeUsual();
    PriceStation a;
    PriceStation b;
    ASSERT_TRUE(b.book.Locked());
    const auto before = files();
    EXPECT_EQ(b.down(3), Outcome::Done);
    EXPECT_EQ(b.book.store(1, rowOf("新")), Outcome::ReadOnly);
    EXPECT_EQ(b.book.close(), Outcome::Done);
    EXPECT_EQ(files(), before);

    a.book.store(4, itemOf("設備"));
    EXPECT_EQ(a.book.DataPut(), Outcome::Done);
    EXPECT_EQ(header(), "LOCK7");

    day = 8;
    b.book.open(path);
    EXPECT_FALSE(b.book.Locked());
    EXPECT_EQ(a.book.close(), Outcome::Done);
    EXPECT_EQ(header(), "LOCK8");
    a.book.open(path);
    EXPECT_EQ(a.book.close(PriceFolder::Use::Forcing), Outcome::Done);
    EXPECT_EQ(header(), "PRICE ITEM");
}

TEST_F(PriceFiles, AStationThatHasClosedClaimsNoLaterDayLock)
{
    members.NetWork = true;
    writeUsual();
    PriceStation a;
    PriceStation b;
    ASSERT_EQ(b.book.close(PriceFolder::Use::Forcing), Outcome::Done);
    ASSERT_EQ(a.book.close(), Outcome::Done);
    b.book.open(path);
    a.book.open(path);
    EXPECT_FALSE(b.book.Locked());
    EXPECT_TRUE(a.book.Locked());
}

TEST_F(PriceFiles, ADayLockIsFreedByItsOwnerAlone)
{
    members.NetWork = true;
    writeUsual();
    PriceStation former, owner;
    ASSERT_EQ(owner.book.unlock(), Outcome::Done);
    ASSERT_EQ(former.book.close(), Outcome::Done);
    EXPECT_TRUE(PriceStation().book.Locked());
    ASSERT_EQ(owner.book.close(), Outcome::Done);
    EXPECT_FALSE(PriceStation().book.Locked());
}

TEST_F(PriceFiles, RowsTypedAfterUnlockingGoIntoAListThatTheirItemOpens)
{
    writeUsual();
    PriceStation a;
    a.book.store(4, itemOf("設備"));
    ASSERT_EQ(PriceStation().book.lock(), Outcome::Done);
    ASSERT_EQ(a.book.DataPut(), Outcome::ReadOnly);
    a.down(4);
    ASSERT_EQ(a.book.unlock(), Outcome::Done);
    a.book.store(1, rowOf("管"));
    ASSERT_EQ(a.book.close(), Outcome::Done);
    EXPECT_EQ(storedIndex().items[4].list, 5);
    EXPECT_EQ(listed(stored(5)), "管:");
}

TEST_F(PriceFiles, DecliningToSaveAShortIndexStillFreesTheLock)
{
    members.NetWork = true;
    write({itemOf("甲"), itemOf("乙")});
    const auto before = files();
    PriceStation station;
    station.savesFew = false;
    EXPECT_EQ(station.book.LineDel({2, 1}), Outcome::Done);
    EXPECT_EQ(station.book.close(), Outcome::Done);
    EXPECT_EQ(files(), before);
    station.book.open(path);
    station.book.store(1, itemOf("丙")); // It has not become shorter.
    EXPECT_EQ(station.book.close(), Outcome::Done);
    EXPECT_EQ(storedIndex().items[1].name.text(), "丙");
}

TEST_F(PriceFiles, AStationThatMayOnlyReadLearnsOfNewPricesAndWritesOnceTheOtherHasLeft)
{
    members.NetWork = true;
    writeUsual();
    PriceStation writer, reader;
    writer.down(1);
    reader.down(1);
    EXPECT_EQ(reader.book.udTake(), Outcome::Done);
    EXPECT_FALSE(reader.book.isRenewed());
    EXPECT_FALSE(reader.book.marks().isEmpty());

    writer.book.store(2, rowOf("壁", "塗装", "950"));
    EXPECT_EQ(writer.book.DataPut(), Outcome::Done);
    reader.book.SetCurRow(2);
    EXPECT_TRUE(reader.book.isRenewed());
    EXPECT_TRUE(reader.book.Locked());
    EXPECT_EQ(reader.book.CurRow(), 2);
    EXPECT_EQ(reader.book.record(2, 0).price, "950");

    reader.book.udTake();
    EXPECT_EQ(writer.book.close(), Outcome::Done);
    EXPECT_FALSE(reader.book.isRenewed());
    EXPECT_FALSE(reader.book.Locked());
    EXPECT_EQ(reader.book.marks().count(), 2);
    EXPECT_EQ(header(), "LOCK7");
}

TEST_F(PriceFiles, RowsStayMarkedWhereverAnotherStationHasMovedThem)
{
    members.NetWork = true;
    writeUsual();
    PriceStation writer, reader;
    const auto mark = [&](int row) {
        reader.book.SetCurRow(row);
        EXPECT_EQ(reader.book.udTake(), Outcome::Done);
    };
    mark(2);
    reader.down(1);
    mark(1);
    mark(2);
    reader.down(3);
    mark(2);

    EXPECT_EQ(writer.book.LineIns({1, 1}), Outcome::Done);
    writer.down(2);
    EXPECT_EQ(writer.book.LineDel({1, 1}), Outcome::Done);
    writer.book.store(1, rowOf("壁", "塗装", "950"));
    writer.book.keep();
    EXPECT_TRUE(reader.book.isRenewed());
    QStringList marked;
    for (const QuoteMarks::Mark &each : reader.book.marks().all())
        marked += QString("%1-%2 %3 %4").arg(each.key.list).arg(each.key.row).arg(each.record.name, each.record.price);
    EXPECT_THAT(marked, ElementsAre("0-3 外装 ", "1-1 壁 950", "3-2 扉 55000"));
}

TEST_F(PriceFiles, AChangeInAListThatWasLeftIsNoNewsAndThatAListWasDeletedOnlyOnce)
{
    members.NetWork = true;
    writeUsual();
    PriceStation writer, reader;
    reader.down(1);
    EXPECT_EQ(reader.book.goUp(), Outcome::Done);
    reader.down(2);
    writer.down(1);
    writer.book.store(2, rowOf("壁", "塗装", "950"));
    EXPECT_EQ(writer.book.DataPut(), Outcome::Done);
    EXPECT_FALSE(reader.book.isRenewed());
    EXPECT_EQ(listed(reader.book.list()), "屋根:瓦");

    EXPECT_EQ(writer.book.goUp(), Outcome::Done);
    EXPECT_EQ(writer.book.LineDel({2, 1}), Outcome::Done);
    EXPECT_FALSE(reader.book.isRenewed());
    EXPECT_EQ(reader.book.goUp(), Outcome::Done);
    reader.down(2);
    EXPECT_EQ(listed(reader.book.list()), "屋根:瓦");
    EXPECT_FALSE(reader.book.isRenewed());
    EXPECT_EQ(writer.book.DataPut(), Outcome::Done);
    EXPECT_TRUE(reader.book.isRenewed());
    EXPECT_FALSE(reader.book.isRenewed());
    EXPECT_EQ(reader.book.level(), Level::Items);
}

// What each item costs is known beside them. Their locks end with the day, and a list may stay open over night.
TEST_F(PriceFiles, TwoStationsQuoteAndRegisterTodaysPrices)
{
    members.NetWork = true;
    QRandomGenerator random(3);
    for (int turn = 0; turn < 20; ++turn) {
        writeUsual();
        QStringList prices{"1200", "800"};
        PriceStation stations[2];
        for (int step = 0; step < 12; ++step) {
            PriceStation &station = stations[random.bounded(2)];
            PriceBook &book = station.book;
            const int row = 1 + random.bounded(2);
            day = 1 + (day + (random.bounded(3) == 0)) % 28;
            if (random.bounded(4) == 0) {
                EXPECT_EQ(book.close(), Outcome::Done);
                book.open(folders.PricePath);
            }
            (void)book.isRenewed();
            if (book.level() == Level::Items) {
                ASSERT_EQ(station.down(1), Outcome::Done);
            }
            EXPECT_EQ((QStringList{book.record(1, 0).price, book.record(2, 0).price}), prices) << turn << ' ' << step;
            if (book.Locked() || random.bounded(2))
                continue;
            PriceRow changed = book.list().rows[row];
            changed.set(PriceRow::FirstPrice, prices[row - 1] = QString::number(1000 + step));
            EXPECT_EQ(book.store(row, changed), Outcome::Done);
            book.keep();
        }
        EXPECT_THAT(stations[0].asked + stations[1].asked, IsEmpty()) << turn;
    }
}

// A backup takes no list that lies aside.
TEST_F(PriceFiles, AListThatAnotherRowStillOpensIsThereWhenTheListIsClosed)
{
    writeUsual();
    PriceStation station;
    station.book.store(4, itemOf("? 扉", 3));
    EXPECT_EQ(station.book.LineDel({4, 1}), Outcome::Done);
    EXPECT_FALSE(exists("pr3.dt"));
    EXPECT_EQ(station.book.close(), Outcome::Done);
    EXPECT_TRUE(exists("pr3.dt"));
}

TEST_F(PriceFiles, LockingSavesFirstAndRefusesTheSavesOfOthers)
{
    writeUsual();
    PriceStation a;
    PriceStation b;
    a.book.store(4, itemOf("設備"));
    b.book.store(4, itemOf("外構"));
    EXPECT_EQ(a.book.lock(), Outcome::Done);
    EXPECT_EQ(b.book.close(), Outcome::ReadOnly);
    EXPECT_EQ(b.book.close(PriceFolder::Use::Forcing), Outcome::ReadOnly);
    EXPECT_EQ(header(), "LOCKED");
    EXPECT_EQ(storedIndex().items[4], itemOf("設備"));

    EXPECT_EQ(b.book.unlock(), Outcome::Done);
    EXPECT_EQ(b.book.index().items[4], itemOf("外構"));
    EXPECT_EQ(b.book.close(), Outcome::Failed);
    EXPECT_THAT(b.asked, ElementsAre("overwrite Price.dt"));
}

TEST_F(PriceFiles, UnlockingReadsAllAgainAndStaysInItsList)
{
    members.NetWork = true;
    writeUsual();
    PriceStation a;
    PriceStation b;
    b.down(1);
    b.down(3);
    ASSERT_EQ(a.book.LineIns({1, 1}), Outcome::Done);
    a.down(2);
    a.down(3);
    a.book.store(3, rowOf("", "引戸"));
    ASSERT_EQ(a.book.close(), Outcome::Done);

    EXPECT_EQ(b.book.unlock(), Outcome::Done);
    EXPECT_EQ(header(), "LOCK7");
    EXPECT_EQ(b.book.currentItem(), 2);
    EXPECT_EQ(listed(b.book.list()), "扉:片開き :両開き :引戸");
}

TEST_F(PriceFiles, WhatAnotherStationChangedIsNotReplacedOrRemovedUnasked)
{
    writeUsual();
    PriceStation a;
    PriceStation b;
    PriceStation c;
    for (PriceStation *station : {&a, &b, &c})
        station->down(2);
    a.book.store(2, rowOf("樋"));
    b.book.store(2, rowOf("笠木"));
    ASSERT_EQ(c.book.LineDel({1, 1}), Outcome::Done);
    ASSERT_EQ(a.book.goUp(), Outcome::Done);

    for (PriceStation *late : {&b, &c}) {
        EXPECT_EQ(late->book.goUp(), Outcome::Failed);
        EXPECT_THAT(late->asked, ElementsAre("overwrite pr2.dt"));
    }
    EXPECT_EQ(listed(stored(2)), "屋根:瓦 樋:");
    b.overwrites = true;
    EXPECT_EQ(b.book.goUp(), Outcome::Done);
    EXPECT_EQ(listed(stored(2)), "屋根:瓦 笠木:");
}

TEST_F(PriceFiles, OnlyWhatStillWaitsHereIsAskedAbout)
{
    writeUsual();
    PriceStation leaving;
    leaving.down(3);
    leaving.book.store(1, rowOf("樋"));
    leaving.book.keepHere();
    write({itemOf("内装", 1), itemOf("外装", 2), itemOf("予備"), itemOf("外構")});
    for (const QString item : {"門", "塀"}) {
        PriceStation back;
        back.book.store(5, itemOf(item));
        EXPECT_EQ(back.book.DataPut(), Outcome::Done);
        EXPECT_THAT(back.asked, ElementsAre("overwrite Price.dt"));
        EXPECT_EQ(storedIndex().items[5].name.text(), item);
        EXPECT_EQ(listed(stored(5)), item == "門" ? "樋:" : "笠木:");
        write(5, {rowOf("笠木")});
    }
}

TEST_F(PriceFiles, AFolderThatIsAwayIsNotAnEmptyOne)
{
    writeUsual();
    errorAnswer = Answer::Next;
    const QString real = home.path() + "/drives/c/EST";
    PriceStation editing;
    PriceStation browsing;
    editing.down(2);
    editing.book.store(2, rowOf("樋"));

    ASSERT_TRUE(QDir().rename(real, real + "-away"));
    EXPECT_EQ(editing.book.close(), Outcome::Failed);
    EXPECT_EQ(browsing.down(1), Outcome::Failed);
    EXPECT_EQ(browsing.down(3), Outcome::NoNumber);
    EXPECT_TRUE(PriceStation().book.Locked());
    ASSERT_TRUE(QDir().rename(real + "-away", real));

    EXPECT_EQ(editing.book.close(), Outcome::Done);
    EXPECT_EQ(listed(stored(2)), "屋根:瓦 樋:");
}

TEST_F(PriceFiles, SavesRotateTheBackupsAndEnterTheJournalOnce)
{
    writeUsual();
    folders.DataPath = folders.BackupFrom = path + "DATA\\";
    folders.BackupTo = "D:\\";
    Folder::makeAll(folders.DataPath);
    PriceStation station;
    for (const char *name : {"一", "二", "三", "四"}) {
        station.book.store(1, itemOf(name, 1));
        ASSERT_EQ(station.book.DataPut(), Outcome::Done);
    }
    QString names;
    for (const char *extension : {"dt", "bak", "bk2", "bk3"})
        names += PriceIndex::ofBytes(File::content(path + "Price." + extension)).items[1].name.text();
    EXPECT_EQ(names, "四三二一");
    EXPECT_EQ(File::content(folders.DataPath + "Done.bat"), "COPY ENV>Price.dt BKU>\r\n");
}

TEST_F(PriceFiles, ACopyEndsWithTheIndexAndTouchesNothingElse)
{
    members.NetWork = true;
    writeUsual();
    File::replace(path + "print.dt", "other");
    const QString target = "C:\\COPY\\";
    Folder::make(target);
    File::replace(target + "profit.dt", "other");
    PriceStation station;
    Watcher watcher;

    watcher.stopsAt = 4;
    EXPECT_EQ(CopyListFiles(station.book.folder(), {target, station}, watcher).state, Copied::Stopped);
    EXPECT_THAT(Folder::list(target + "*"), ElementsAre("pr1.dt", "pr2.dt", "pr3.dt", "pr4.dt", "profit.dt"));
    watcher.stopsAt = -1;
    EXPECT_EQ(CopyListFiles(station.book.folder(), {target, station}, watcher).state, Copied::Whole);
    EXPECT_EQ(File::content(target + "Price.dt"), storedIndex().bytes(PriceHeader::free()));
    removePriceFiles(PriceFolder(target, station));
    EXPECT_THAT(Folder::list(target + "*"), ElementsAre("profit.dt"));
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(PriceFiles, ACopyReplacesOnlyTheListThatTheUserKnowsAndKeepsIt)
{
    members.NetWork = true;
    writeUsual();
    const QString target = "C:\\COPY\\";
    Folder::make(target);
    PriceStation station;
    Watcher watcher;
    const CopyTarget empty(target, station);
    const auto copy = [&](const CopyTarget &to) { return CopyListFiles(station.book.folder(), to, watcher); };
    const auto content = [](const QString &folder) {
        return File::content(folder + "Price.dt") + File::content(folder + "pr1.dt");
    };

    const QByteArray index = file("PRICE ITEM| 9  3 |躯体|,1|鉄筋|9,-1|");
    File::replace(target + "Price.dt", index);
    File::replace(target + "pr1.dt", "theirs");
    EXPECT_EQ(copy(empty).state, Copied::Changed) << "Another station was first.";

    const CopyTarget known(target, station);
    File::replace(target + "Price.dt", PriceHeader::dayLock().bytes() + index.mid(PriceHeader::length));
    EXPECT_EQ(copy(known).state, Copied::Refused) << "Somebody writes there.";
    File::replace(target + "Price.dt", index);
    watcher.stopsAt = 4;
    EXPECT_EQ(copy(known).state, Copied::Stopped);
    EXPECT_EQ(content(target), index + "theirs");
    EXPECT_THAT(Folder::list(target + "*"), ElementsAre("Price.dt", "pr1.dt"));

    watcher.stopsAt = -1;
    const Copied whole = copy(known);
    EXPECT_EQ(whole.state, Copied::Whole);
    EXPECT_EQ(content(target), storedIndex().bytes(PriceHeader::free()) + File::content(path + "pr1.dt"));
    EXPECT_EQ(content(whole.former), index + "theirs");
    EXPECT_THAT(errors, IsEmpty());
}
