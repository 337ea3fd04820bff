#include "books.h"
#include "elsewhere.h"
#include "document/tax_texts.h"

#include "lists/window/list_columns.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>

using enum ListOutcome;

namespace {

struct OneBook : testing::Test, DataFolder {
    Book book{BookPlace::own(Estimate, 0)};
    const QDate today{2026, 3, 5};
    const Station sato{.member = 3, .network = true, .today = today};
    const Station ito{.member = 4, .network = true, .today = today};
    const Station chief{.member = 1, .rankA = true, .network = true, .today = today};

    static bool nobody(const DocumentFiles &) { return false; }
    static bool anyone(const DocumentFiles &) { return true; }
    PickEntry entry(int number) const { return book.find({number}).value_or(PickEntry()); }
    QString base(int number) const { return book.shelf().takeFileName(number); }
};

}

TEST_F(OneBook, ARowRepeatsTheCoverWithItsTax)
{
    company.TaxRate = 100;
    // clang-format off
    const struct { int total; const char *tax, *shown; } cases[] = {
        {1000, "",                      "1,000 "},
        {1000, "外税 税率５％切り捨て", "1,050*"},
        { 999, "外税 税率8%切り捨て",   "1,078*"},
        { 999, "外税 税率8%四捨五入",   "1,079*"},
        {1001, "外税 税率8%切り上げ",   "1,082*"},
        {1000, "外税",                  "1,100*"},
        {1000, "内税 税率8%",           "1,000 "},
        {1000, "-100",                  "900 "},
        {1000, "10%",                   "1,100 "},
        {1000, "外税 税率１２％",       "1,120*"}, // An entry has no room for such a rate.
        {   0, "",                      "0 "},
    };
    // clang-format on
    for (const auto &c : cases)
        EXPECT_EQ(ListColumns::texts(EntryRules::entryOf(Estimate, 7, coverOf("", c.total, {{Cover::Tax, c.tax}})))[2],
                  c.shown)
            << c.tax;
    for (const TaxExample &each : taxExamples) {
        company = {.TaxRate = 50, .TaxRound = each.round};
        const PickEntry row = EntryRules::entryOf(Estimate, 7, coverOf("", each.amount, {{Cover::Tax, each.text}}));
        company = {.TaxRate = 100, .TaxRound = Rounding::HalfUp};
        EXPECT_EQ(EntryRules::withTax(row), each.total) << each.text;
    }

    const auto cover = coverOf(
        "倉庫", 5, {{Cover::Customer, "株式会社サトウ"}, {Cover::SiteNumber, "12"}, {Cover::PersonInCharge, "伊藤"}});
    EXPECT_EQ(ListColumns::texts(EntryRules::entryOf(Estimate, 7, cover)).first(6),
              (QStringList{"7･", "倉庫", "5 ", "㈱ｻﾄｳ", "2024/04/01", "伊藤"}));
}

TEST_F(OneBook, AMissingListIsEmptyUntilItsFirstChange)
{
    EXPECT_EQ(book.end().next, 1);
    EXPECT_FALSE(File::exists(book.place().listPath()));
    EXPECT_EQ(book.addNew(100, sato), Done);
    EXPECT_EQ(File::content(book.place().listPath()).mid(256 + 110, 16),
              QByteArray("\x1A\3\5\0\0\0\0\0\0\0\0\0\0\3\0\5", 16));
    EXPECT_EQ(book.addNew(100, ito), Taken);
    FileHead::FaceWrite(base(100) + ".mit", coverOf(""));
    EXPECT_EQ(book.takeBack(100, ito), Taken);
    EXPECT_EQ(book.takeBack(100, sato), Done);
    EXPECT_EQ(std::tuple(book.end().count, book.hasStray(100)), std::tuple(0, false));
    EXPECT_EQ(tried([] { Book(BookPlace::below("C:\\none\\", Bill, 0)).end(); }), Err::NoPath);
}

// While the server is away, those are only looked at.
TEST_F(OneBook, ANewDocumentTakesNoNumberOfACopyThatHasComeBack)
{
    fill(book, {1, 2});
    folders.NetPath = "N:\\EST\\DATA\\";
    basQuillon::exSave(basQuillon::NameFileName(), "[サーバのない日]",
                       {folders.DataPath, "2026-03-05T09:00:00", "3,1", "1,1", "MI3", "Mi4"});
    FileHead::FaceWrite(base(3) + ".mit", coverOf("戻した"));
    const int next = book.end().next;
    EXPECT_EQ(book.addNew(next, sato), Done);
    EXPECT_EQ(std::pair(next, entry(next).lock), std::pair(5, today.day()));
}

TEST_F(OneBook, ADayLockKeepsOthersOutOnItsDay)
{
    fill(book, {10});
    const Book::Opening first = book.open({10}, sato);
    EXPECT_EQ(first.outcome, Done);
    EXPECT_EQ(book.open({10}, ito).outcome, Locked);
    EXPECT_EQ(Book::titlesWhere([&](const PickEntry &it) { return EntryRules::isBeingEdited(it, ito); }),
              QStringList{"MI10"});
    FileHead::FaceWrite(base(10) + ".mit", coverOf("保存後"));
    book.takeWritten();
    EXPECT_EQ(book.open({10}, sato).outcome, Done) << "after a crash";
    EXPECT_EQ(std::tuple(entry(10).name, book.takeWritten().contains(base(10) + ".mit")), std::tuple("保存後", true));
    EXPECT_EQ(book.remove(entry(10), chief), Locked);
    EXPECT_EQ(book.open({11}, sato).outcome, Gone);

    Station itoTomorrow = ito;
    Station satoTomorrow = sato;
    itoTomorrow.today = satoTomorrow.today = today.addDays(1);
    EXPECT_EQ(book.open({10}, itoTomorrow).outcome, Done);
    EXPECT_EQ(book.read().header().locks, 1);
    EXPECT_EQ(book.renewLock(first.entry, anyone, satoTomorrow).outcome, Locked);
    EXPECT_EQ(book.DirModal({.number = 10, .name = "改"}, satoTomorrow), Done);
    EXPECT_EQ(book.release(10, satoTomorrow), Done);
    EXPECT_EQ(std::tuple(entry(10).name, entry(10).lock, entry(10).member), std::tuple("改", 6, 4));
    EXPECT_EQ(book.release(10, itoTomorrow), Done);
    EXPECT_EQ(std::tuple(entry(10).lock, book.read().header().locks), std::tuple(0, 0));

    book.open({10}, sato);
    EXPECT_EQ(book.open({10}, {.today = today}).outcome, Done) << "outside a network";
}

TEST_F(OneBook, ALockDoesNotComeBackAMonthLater)
{
    fill(book, {10, 11});
    book.open({10}, sato);
    Station later = ito;
    later.today = today.addDays(1);
    book.open({11}, later);
    later.today = today.addMonths(1);
    EXPECT_EQ(book.open({10}, later).outcome, Done);
}

TEST_F(OneBook, ADocumentIsFoundAgainWhereverItHasGone)
{
    fill(book, {1, 2, 3});
    const PickEntry opened = book.open({2}, sato).entry;
    Station next = sato;
    next.today = today.addDays(1);
    const auto isSame = [](const DocumentFiles &files) { return nameIn(files) == "工事2"; };
    EXPECT_EQ(book.renewLock(opened, isSame, next).entry.number, 2);

    book.release(2, next);
    book.swap(entry(2), entry(3), Book::Charts::Stay, ito);
    EXPECT_EQ(book.renewLock(opened, nobody, next).outcome, Gone);
    EXPECT_EQ(book.renewLock(opened, isSame, next).files.base, base(3));
    EXPECT_EQ(std::tuple(entry(2).lock, entry(3).lock), std::tuple(0, 6));

    book.release(3, next);
    book.remove(entry(3), ito);
    EXPECT_EQ(book.renewLock(opened, isSame, next).outcome, Gone);
}

TEST_F(OneBook, AMembersLockIsTheirOwn)
{
    fill(book, {10});
    const PickEntry free = entry(10);
    EXPECT_EQ(book.toggleMemberLock(free, sato), Done);
    EXPECT_EQ(File::content(base(10) + ".mit").at(22), '\xFF');
    EXPECT_EQ(book.open({10}, sato).outcome, Locked);
    EXPECT_EQ(book.toggleMemberLock(free, ito), Locked) << "who was asked whether to lock it";
    EXPECT_EQ(book.toggleMemberLock(entry(10), ito), Refused);

    const PickEntry locked = entry(10);
    EXPECT_EQ(book.toggleMemberLock(locked, chief), Done);
    EXPECT_EQ(book.toggleMemberLock(locked, sato), Done);
    EXPECT_EQ(entry(10).lock, 0);
    book.open({10}, ito);
    EXPECT_EQ(book.toggleMemberLock(locked, chief), Locked);
}

TEST_F(OneBook, ANumberFindsItsRowWhereverThatHasGone)
{
    fill(book, {4, 5, 12, 13});
    book.open({12, 3}, sato);
    EXPECT_EQ(book.remove(entry(5), ito), Done);
    EXPECT_EQ(book.open({13, 2}, ito).files.base, "C:\\EST\\DATA\\EST\\MI13");
    EXPECT_EQ(book.DirModal({.number = 12, .name = "工事12", .amount = 7}, sato), Done);
    EXPECT_EQ(book.DirModal({.number = 5, .name = "消えた"}, sato), Gone);
    EXPECT_EQ(contents(book), "4.工事4 12.工事12 13.工事13");
    EXPECT_EQ(std::tuple(entry(12).amount, entry(12).lock, entry(13).member), std::tuple(Money(7), 0, 4));
}

TEST_F(OneBook, DeletingPutsTheFileAside)
{
    fill(book, {1, 2, 3});
    putPair(book, 4, "旧");
    File::replace(book.shelf().chart(1), "chart");
    File::replace(base(1) + ".del", "older");
    approve(base(2) + ".mit");
    approve(base(3) + ".mit");
    patch(base(3) + ".mit", 2, QByteArray(1, 0)); // An old-style document has a name at that place.

    EXPECT_EQ(book.remove(entry(2), sato), Approved);
    for (const int number : {1, 3, 4})
        EXPECT_EQ(book.remove(entry(number), sato), Done);
    EXPECT_EQ(contents(book), "2.工事2");
    EXPECT_EQ(Folder::list(folders.EstPath + '*'),
              (QStringList{"File.MIT", "MI1.del", "MI2.mit", "MI3.del", "PE1.del"}));
    EXPECT_EQ(book.restore(1), Done);
    EXPECT_EQ(nameIn(book.shelf().find(1)), "工事1");

    EXPECT_EQ(book.addNew(3, sato), Taken); // No second document gets the number of a deleted one.
    EXPECT_EQ(book.end().next, 4);
}

TEST_F(OneBook, DeletingKeepsWhatARestoreHasPutAside)
{
    fill(book, {1});
    FileHead::renewIdentity(base(1) + ".mit");
    const QByteArray work = File::content(base(1) + ".mit") + "work";
    File::replace(base(1) + ".DEL", work);
    EXPECT_EQ(book.remove(entry(1), sato), Done);
    EXPECT_EQ(File::content(base(1) + "-1.del"), work);
    EXPECT_EQ(book.restore(1), Done);
}

TEST_F(OneBook, SwappingExchangesAllButTheNumbers)
{
    fill(book, {10, 11});
    putPair(book, 12, "旧");
    File::replace(book.shelf().chart(12), "chart");
    File::replace(folders.EstPath + "MISWAP.mit", "the only copy");
    const PickEntry seen = entry(10);

    EXPECT_EQ(book.swap(seen, entry(12), Book::Charts::Follow, sato), Done);
    EXPECT_EQ(contents(book), "10.旧 11.工事11 12.工事10");
    EXPECT_EQ(File::content(base(10) + ".dt"), "details of 旧");
    EXPECT_EQ(File::content(book.shelf().chart(10)), "chart");
    EXPECT_EQ(File::content(folders.EstPath + "MISWAP.mit"), "the only copy");
    EXPECT_EQ(book.remove(seen, ito), Gone) << "who was asked about the document that was there before";

    book.open({11}, ito);
    EXPECT_EQ(book.swap(entry(11), entry(12), Book::Charts::Stay, sato), Locked);
    const File beingSaved = File::binary(base(12) + ".mit", File::Change);
    EXPECT_EQ(tried([&] { book.swap(entry(10), entry(12), Book::Charts::Stay, sato); }), Err::Locked);
    EXPECT_EQ(contents(book), "10.旧 11.工事11 12.工事10");
}

TEST_F(OneBook, AnExchangeWhoseStationDiedIsEndedByTheNext)
{
    fill(book, {1, 2});
    putPair(book, 3, "旧");
    File::replace(book.shelf().chart(1), "chart");
    const auto die = [](PickHeader &) { ::_exit(0); };
    elsewhere([&] {
        book.noteWindow = die;
        book.swap(entry(1), entry(3), Book::Charts::Follow, sato);
    });
    EXPECT_EQ(contents(book), "1.工事1 2.工事2 3.旧") << "Whoever reads the list ends it.";

    // Its list stands already, and the files have not arrived.
    book.swap(entry(1), entry(3), Book::Charts::Follow, sato);
    File::rename(base(3) + ".mit", folders.EstPath + "MISWAP1-3.mit");
    for (const char *extension : {".fc", ".dt"})
        File::rename(base(1) + extension, folders.EstPath + "MISWAP3-1" + extension);
    book.change([](PickHeader &header) { header.state = PickHeader::Exchanged; });
    EXPECT_EQ(contents(book), "1.旧 2.工事2 3.工事1");
    EXPECT_EQ(File::content(book.shelf().chart(3)), "chart");
}

TEST_F(OneBook, ADifferenceThatMovesIsInBothBillsOrInNone)
{
    book = Book(BookPlace::own(Bill, 0));
    ListedCover bill = coverOf("改修", 1000);
    bill.agree({.total = 1000, .paid = 900});
    put(book, 1, bill);
    const Payments seen = bill.payments(), settled = seen.withReceived(1000);
    const auto more = [&](int next, const Shelf &shelf, FileMoves &moves) {
        moves.write(shelf.takeFileName(next) + ".mit", fileOf(bill));
        return std::optional(EntryRules::entryOf(Bill, next, bill));
    };
    const auto paid = [&] { return book.shelf().find(1)->cover()->payments().paid; };
    const auto move = [&] { return book.add(more, {{entry(1), "", seen, settled}}); };
    elsewhere([&] {
        book.noteWindow = [](PickHeader &) { ::_exit(0); };
        move();
    });
    EXPECT_EQ(std::tuple(paid(), book.end().count), std::tuple(900, 1));
    EXPECT_THAT(Folder::list(folders.BilPath + "*SWAP*"), testing::IsEmpty());

    const QByteArray before = File::content(base(1) + ".mit");
    EXPECT_EQ(move(), Done);
    File::rename(base(1) + ".mit", folders.BilPath + "MBSWAP0-1.mit"); // The list stands, and this has not arrived.
    File::replace(base(1) + ".mit", before);
    book.change([](PickHeader &header) { header.state = PickHeader::Exchanged; });
    EXPECT_EQ(std::tuple(paid(), book.end().count), std::tuple(1000, 2));
    EXPECT_EQ(move(), Locked) << "The bill is not as the user has seen it.";
    EXPECT_EQ(book.end().count, 2);
}

TEST_F(OneBook, ABillThatCannotBeWrittenHoldsUpNoOther)
{
    book = Book(BookPlace::own(Bill, 0));
    fill(book, {1, 2, 3});
    const Payments seen = book.shelf().find(1)->cover()->payments();
    File::setReadOnly(base(1) + ".mit", true);
    EXPECT_EQ(book.settle({{entry(1), "", seen, seen.withReceived(100)}}), Locked);
    EXPECT_EQ(book.read().header().state, PickHeader::Quiet);

    // It was protected when the new list stood already.
    const QByteArray paid = fileOf(coverOf("工事1", 900));
    File::replace(folders.BilPath + "MBSWAP0-1.mit", paid);
    File::rename(base(2) + ".mit", folders.BilPath + "MBSWAP2-3.mit");
    File::rename(base(3) + ".mit", folders.BilPath + "MBSWAP3-2.mit");
    book.change([](PickHeader &header) { header.state = PickHeader::Exchanged; });
    EXPECT_EQ(contents(book), "1.工事1 2.工事2≠工事3 3.工事3≠工事2") << "Both have arrived.";
    EXPECT_NE(tried([&] { book.swap(entry(2), entry(3), Book::Charts::Stay, sato); }), 0);
    EXPECT_EQ(contents(book), "1.工事1 2.工事2≠工事3 3.工事3≠工事2");

    File::setReadOnly(base(1) + ".mit", false);
    EXPECT_EQ(book.swap(entry(2), entry(3), Book::Charts::Stay, sato), Done);
    EXPECT_EQ(std::tuple(File::content(base(1) + ".mit"), contents(book)),
              std::tuple(paid, "1.工事1 2.工事3≠工事2 3.工事2≠工事3"));
}

TEST_F(OneBook, AChangeThatIsCutShortLeavesEverythingAsItWas)
{
    fill(book, {1, 2, 3});
    File::replace(base(4) + ".mit", "stray");
    const PickEntry second = entry(2);
    const Payments seen = book.shelf().find(2)->cover()->payments();
    const auto more = [](int, const Shelf &shelf, FileMoves &moves) {
        moves.write(shelf.takeFileName(5) + ".mit", fileOf(coverOf("新")));
        return std::optional(EntryRules::entryOf(Estimate, 5, coverOf("新")));
    };
    const std::function<void()> changes[] = {
        [&] {
            book.add(more, {{second, {}, seen, seen.withReceived(100)}});
        },
        [&] { book.remove(entry(1), sato); },
        [&] { book.swap(entry(1), entry(3), Book::Charts::Follow, sato); },
        [&] { book.addNew(4, sato); },
        [&] { put(book, 5, coverOf("新")); },
    };
    const QStringList files = Folder::list(folders.EstPath + '*');
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    for (const auto &change : changes)
        for (const rlim_t room : {0, 100, 300, 500}) {
            const rlimit small{room, limit.rlim_max};
            setrlimit(RLIMIT_FSIZE, &small);
            const int error = tried(change);
            setrlimit(RLIMIT_FSIZE, &limit);
            EXPECT_EQ(error, Err::DiskFull);
            EXPECT_EQ(contents(book), "1.工事1 2.工事2 3.工事3");
            EXPECT_EQ(Folder::list(folders.EstPath + '*'), files);
            EXPECT_EQ(book.shelf().find(2)->cover()->payments(), seen);
        }
    signal(SIGXFSZ, handler);
}

TEST_F(OneBook, ADamagedOrFullListTakesNothingUnasked)
{
    fill(book, {1, 2, 3});
    const QString path = book.place().listPath();
    const QByteArray whole = File::content(path);
    File::replace(path, whole.left(4 * 128));
    EXPECT_EQ(std::tuple(book.end().isSound, book.end().next), std::tuple(false, 3));

    File::replace(path, whole);
    patch(path, 31, "\xFF\xFF");
    const QByteArray damaged = File::content(path);
    EXPECT_FALSE(book.end().isSound);
    EXPECT_EQ(book.addNew(1, sato), Damaged);
    EXPECT_EQ(File::content(path), damaged);

    patch(path, 31, "\xFF\x7F");
    ListFile::open(path, File::Write).setEntry(32767, {.number = 40000});
    EXPECT_EQ(book.addNew(40001, sato), Full);
}

TEST_F(OneBook, AKeptHoldShutsOthersOutButNotOneself)
{
    fill(book, {1, 2});
    book.keepHold();
    EXPECT_EQ(book.remove(entry(1), sato), Done);
    Book other(book.place());
    EXPECT_EQ(tried([&] { other.addNew(3, ito); }), Err::Locked);
    EXPECT_EQ(contents(other), "2.工事2");
    book.endHold();
    EXPECT_EQ(other.addNew(3, ito), Done);
}
