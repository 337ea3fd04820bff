#include "books.h"
#include "elsewhere.h"
#include "office.h"

#include "document/file/approvals.h"
#include "document/file/block_file.h"
#include "document/file/cover_titles.h"
#include "document/file/stored_estimate.h"
#include "document/file/working_copy.h"
#include "document/pricing/tax.h"
#include "lists/runs/disk_transfer.h"
#include "lists/runs/document_copy.h"
#include "lists/runs/double_claims.h"
#include "lists/runs/left_work.h"
#include "lists/runs/list_rows.h"
#include "lists/runs/list_search.h"
#include "lists/runs/old_folder_move.h"
#include "lists/runs/reorganisation.h"
#include "lists/window/list_columns.h"
#include "shell/core/company.h"
#include "shell/files/section_files.h"
#include "shell/members/moved_server.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <numeric>
#include <QDir>
#include <QScopedValueRollback>
#include <random>

using testing::ElementsAre;

namespace {

const auto goOn = [](int, int) { return true; };

struct Runs : testing::Test, DataFolder {
    using Ending = Reorganisation::Ending;
    Book book{BookPlace::own(Estimate, 0)};
    const Station sato{.member = 3, .network = true, .today = {2026, 3, 5}};
    const Station ito{.member = 4, .network = true, .today = {2026, 3, 5}};

    PickEntry entry(int number) const { return book.find({number}).value_or(PickEntry()); }
    QString file(int number) const { return book.shelf().takeFileName(number) + ".mit"; }
    void stray(int number) const { FileHead::FaceWrite(file(number), coverOf("工事" + QString::number(number))); }
    Ending reorganise(const Reorganisation::Plan &plan = {}, const ListProgress &progress = goOn)
    {
        return Reorganisation(book, sato, plan).run(progress);
    }
    ListOutcome moveUpTo(int last, const ListProgress &progress = goOn)
    {
        return OldFolderMove(book, sato, {}).run(last, progress).outcome;
    }
    static DiskTransfer::Ending run(DiskTransfer &transfer, const ListProgress &progress = goOn,
                                    DiskTransfer::Choice choice = DiskTransfer::Choice::New)
    {
        const auto ending = transfer.look(goOn);
        return ending == DiskTransfer::Ending::Completed ? transfer.run(choice, progress) : ending;
    }
    static std::unique_ptr<StoredEstimate> opened(const Book &where, int number)
    {
        auto document = std::make_unique<StoredEstimate>();
        document->file.locate(where.shelf().takeFileName(number));
        document->file.FaceGet();
        document->file.FaceR();
        document->file.ItemGet();
        return document;
    }
};

}

TEST_F(Runs, AReorganisationListsAllFromItsStart)
{
    for (const int number : {1, 2, 5, 26008, 2700001})
        stray(number);
    // clang-format off
    const struct { int start; Ending ending; const char *listed; } cases[] = {
        {      1, Ending::Completed,    "1.工事1 2.工事2 5.工事5 26008.工事26008 2700001.工事2700001"},
        {      3, Ending::Completed,    "5.工事5 26008.工事26008 2700001.工事2700001"},
        {9000000, Ending::NothingFound, "5.工事5 26008.工事26008 2700001.工事2700001"},
    };
    // clang-format on
    for (const auto &c : cases) {
        EXPECT_EQ(reorganise({.start = c.start}), c.ending) << c.start;
        EXPECT_EQ(contents(book), c.listed);
    }
}

TEST_F(Runs, AnOldFolderThatIsAwayIsNotEmpty)
{
    fill(book, {1, 2, 3, 4});
    ASSERT_EQ(moveUpTo(3), ListOutcome::Done);
    const QString all = contents(book);
    File::rename(data + "OldEST", data + "away");
    EXPECT_EQ(reorganise(), Ending::OldFolderAway);
    EXPECT_EQ(moveUpTo(0), ListOutcome::Away);
    EXPECT_EQ(book.swap(entry(2), entry(4), Book::Charts::Stay, sato), ListOutcome::Away);
    EXPECT_EQ(book.remove(entry(2), sato), ListOutcome::Away);
    File::rename(data + "away", data + "OldEST");
    EXPECT_EQ(contents(book), all);
}

TEST_F(Runs, AReorganisationMendsTheListAndKeepsWhatItCannotRead)
{
    fill(book, {1, 2, 3, 4, 5});
    putPair(book, 6, "旧");
    book.toggleMemberLock(entry(1), sato);
    File::replace(file(2), File::content(file(2)).left(22));
    File::replace(file(3), QByteArray(3000, 'x'));
    File::remove(file(4));
    book.setState(PickHeader::Transferring);
    const QByteArray before = File::content(book.place().listPath());

    EXPECT_EQ(reorganise({}, [](int number, int) { return number < 3; }), Ending::Stopped);
    EXPECT_EQ(File::content(book.place().listPath()), before);
    EXPECT_EQ(reorganise(), Ending::Completed);
    EXPECT_EQ(contents(book), "1.工事1 3.工事3≠none 5.工事5 6.旧");
    EXPECT_EQ(std::tuple(entry(1).lock, book.read().header().state), std::tuple(0, 0));
    EXPECT_EQ(File::content(data + "Back.mit"), before);

    File::replace(book.place().listPath(), QByteArray(1000, '\xFF'));
    EXPECT_EQ(reorganise(), Ending::Completed);
    EXPECT_EQ(contents(book), "1.工事1 5.工事5 6.旧");
}

TEST_F(Runs, JobsWhoseDocumentsLieElsewhereStayInTheRegister)
{
    fill(book, {1, 2, 3, 4});
    book.toggleMemberLock(entry(2), sato);
    for (const int number : {1, 2, 4})
        File::remove(file(number));
    EXPECT_EQ(reorganise({.keepsAbsent = true}), Ending::Completed);
    EXPECT_EQ(contents(book), "1.工事1≠none 2.工事2≠none 3.工事3 4.工事4≠none");
    EXPECT_EQ(entry(2).lock, 0);
    EXPECT_EQ(reorganise({.start = 2, .keepsAbsent = true}), Ending::Completed);
    EXPECT_EQ(contents(book), "2.工事2≠none 3.工事3 4.工事4≠none");
    EXPECT_EQ(reorganise(), Ending::Completed);
    EXPECT_EQ(contents(book), "3.工事3");
}

TEST_F(Runs, AReorganisationKeepsWhatOthersDoMeanwhile)
{
    fill(book, {1, 2, 3, 4, 5, 6});
    book.open({4}, ito);
    book.addNew(7, ito);
    Book other(book.place());
    QList<int> repaired;
    const auto meanwhile = [&](int number, int) {
        if (number == 6) {
            other.remove(entry(1), ito);
            other.swap(entry(2), entry(5), Book::Charts::Stay, ito);
            put(other, 8, coverOf("追加"));
            other.change([](PickHeader &header) { header.DiskName = "本社"; });
        }
        return true;
    };
    const auto repair = [&](int number, const DocumentFiles &) { repaired.append(number); };
    EXPECT_EQ(reorganise({.open = {3}, .repair = repair}, meanwhile), Ending::Completed);
    EXPECT_EQ(contents(book), "2.工事5 3.工事3 4.工事4 5.工事2 6.工事6 7.≠none 8.追加");
    EXPECT_EQ(std::tuple(entry(4).member, book.read().header().DiskName), std::tuple(4, "本社"));
    EXPECT_THAT(repaired, ElementsAre(1, 2, 5, 6));

    const auto moving = [&](int, int) {
        return OldFolderMove(other, ito, {}).run(3, goOn).outcome == ListOutcome::Done;
    };
    EXPECT_EQ(reorganise({}, moving), Ending::OldRangeMoved);
}

TEST_F(Runs, AFileThatWasAwayForAMomentKeepsItsEntry)
{
    fill(book, {1, 2, 3});
    File::rename(file(2), folders.EstPath + "MISWAP.mit");
    const auto putBack = [&](int number, int) {
        if (number == 3)
            File::rename(folders.EstPath + "MISWAP.mit", file(2));
        return true;
    };
    EXPECT_EQ(reorganise({}, putBack), Ending::Completed);
    EXPECT_EQ(contents(book), "1.工事1 2.工事2 3.工事3");
}

TEST_F(Runs, OldDocumentsMoveThereAndBack)
{
    fill(book, {1, 2});
    putPair(book, 3, "旧");
    fill(book, {5, 9});
    const QString all = contents(book);
    const QString old = data + "OldEST\\";

    book.open({5}, ito);
    EXPECT_EQ(moveUpTo(6), ListOutcome::Locked);
    EXPECT_EQ(moveUpTo(4), ListOutcome::Done);
    EXPECT_EQ(Folder::list(old + '*'), (QStringList{"MI1.mit", "MI2.mit", "MI3.dt", "MI3.fc"}));
    EXPECT_EQ(book.shelf().OldLast(), 3);
    EXPECT_EQ(reorganise(), Ending::Completed);
    EXPECT_EQ(std::tuple(contents(book), book.shelf().OldLast()), std::tuple(all, 3));

    File::rename(file(9), old + "MI9.mit"); // The station died before it wrote the boundary.
    EXPECT_EQ(contents(book), all);
    book.release(5, ito);
    EXPECT_EQ(moveUpTo(1000), ListOutcome::Done);
    EXPECT_EQ(book.shelf().OldLast(), 9);
    File::replace(folders.EstPath + "MI2.mit", "in the way");
    EXPECT_EQ(moveUpTo(-1), ListOutcome::Done);
    EXPECT_EQ(std::tuple(contents(book), book.shelf().OldLast()), std::tuple(all, 0));
    EXPECT_EQ(File::content(folders.EstPath + "MI2.bak"), "in the way");
    EXPECT_EQ(Folder::list(old + '*'), QStringList());
}

TEST_F(Runs, OfTwoDocumentsUnderOneNumberOneGetsItsOwn)
{
    const QString old = data + "OldEST\\";
    fill(book, {1, 2, 3, 4});
    EXPECT_EQ(moveUpTo(1), ListOutcome::Done);
    File::copy(file(2), folders.EstPath + "MI1.mit");
    File::copy(file(3), old + "MI2.mit");
    File::rename(file(4), old + "MI4.mit"); // From here on all below 4 are looked for there first.
    File::replace(file(5), "damaged");
    EXPECT_EQ(reorganise(), Ending::Completed);
    EXPECT_EQ(contents(book), "1.工事1 2.工事2 3.工事3 4.工事4 5.工事2 6.工事3");
}

TEST_F(Runs, TheOldFolderIsFoundUnderALongPathAndAnotherLetter)
{
    const QString far = "C:\\A rather long name\\DATA\\";
    Folder::makeAll(far + "EST");
    for (const QString &folder : {far, data}) {
        book = Book(BookPlace::below(folder, Estimate, 0));
        fill(book, {1, 2});
        EXPECT_EQ(moveUpTo(1), ListOutcome::Done);
        EXPECT_EQ(book.read().header().OldFolder, folder == far ? "OldEST\\" : data + "OldEST\\");
    }
    QDir(home.path() + "/drives").rename("c", "e");
    for (const QString &folder : {far, data})
        EXPECT_EQ(contents(Book(BookPlace::below('E' + folder.mid(1), Estimate, 0))), "1.工事1 2.工事2");
}

TEST_F(Runs, AWholeCopyLosesOnlyItsApproval)
{
    basQuillon::exSave(basQuillon::NameFileName(), "[見積書表紙内容]", {"名", "番", "場所", "物", "宛"});
    put(book, 7, coverOf("倉庫", 1000, {{Cover::Customer, "佐藤"}}));
    approve(file(7));
    patch(file(7), 2561, "lines\t\t\t\r\r");
    patch(file(7), 2561 + 512, "deleted"); // behind the block of the breakdown
    File::replace(book.shelf().chart(7), "chart");
    stray(8);

    const auto copy = DocumentCopy::of(book.shelf(), 7, book.place(), {.withChart = true});
    EXPECT_EQ(copy->addTo(book, 7), ListOutcome::Taken);
    EXPECT_EQ(copy->addTo(book, 8), ListOutcome::Done);
    const DocumentFiles files = *book.shelf().find(8);
    const QStringList fields = files.cover()->fields;
    EXPECT_EQ(std::tuple(fields[Cover::Site], fields[Cover::Customer]), std::tuple("場所", "佐藤"));
    EXPECT_FALSE(files.isApproved());
    EXPECT_TRUE(book.shelf().find(7)->isApproved());
    EXPECT_TRUE(File::content(files.coverFile()).contains("lines"));
    EXPECT_FALSE(File::content(files.coverFile()).contains("deleted"));
    EXPECT_EQ(File::content(book.shelf().chart(8)), "chart");
    EXPECT_EQ(FileHead::FaceRead(files.base + ".bak")->fields[Cover::Name], "工事8");

    putPair(book, 9, "旧");
    stray(10);
    DocumentCopy::of(book.shelf(), 9, book.place(), {})->addTo(book, 10);
    EXPECT_EQ(contents(book), "7.倉庫 8.倉庫 9.旧 10.旧");
    EXPECT_EQ(File::content(book.shelf().find(10)->coverFile()).at(19), 23) << "the next free sector";
    EXPECT_EQ(File::content(book.shelf().find(10)->detailFile()), "details of 旧");
}

TEST_F(Runs, OnlyCopiesGetAnotherIdentity)
{
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(book, {1, 2, 3});
    fill(there, {4});
    const auto identity = [&](int number) {
        return FileHead::readIdentity(book.shelf().find(number)->coverFile()).value();
    };
    const QUuid one = identity(1), two = identity(2);

    book.swap(entry(1), entry(2), Book::Charts::Stay, sato);
    moveUpTo(1);
    book.remove(entry(2), sato);
    book.restore(2);
    reorganise();
    FileHead::FaceWrite(file(1), coverOf("改"));
    EXPECT_EQ(std::tuple(identity(1), identity(2)), std::tuple(two, one));

    DocumentCopy::of(book.shelf(), 1, book.place(), {})->addTo(book, 4);
    DocumentCopy::of(book.shelf(), 1, book.place(), {.coverOnly = true})->addTo(book, 5);
    DiskTransfer transfer(*TransferSource::on("d:", Estimate, 0), book, Book::Charts::Stay);
    run(transfer);
    File::copy(file(1), file(9));
    reorganise();
    std::set<QUuid> all{QUuid(), FileHead::readIdentity(there.shelf().takeFileName(4) + ".mit").value()};
    for (const int number : {1, 2, 3, 4, 5, 6, 9})
        EXPECT_TRUE(all.insert(identity(number)).second) << number;
}

TEST_F(Runs, WorkWhoseDocumentIsNotInTheListBecomesANewEntry)
{
    fill(book, {1, 2, 3});
    const auto takeAway = [&](int number) {
        const QString base = book.shelf().takeFileName(number), path = WorkingCopy::freePath();
        File::copy(base + ".mit", path + ".mit");
        const WorkingCopy copy{path, base, File::content(base + ".mit")};
        copy.note();
        FileHead::FaceWrite(path + ".mit", coverOf("夜の仕事"));
        approve(path + ".mit");
        return copy;
    };
    const WorkingCopy kept = takeAway(1), exchanged = takeAway(2), deleted = takeAway(3);
    book.swap(entry(1), entry(2), Book::Charts::Stay, sato);
    book.remove(entry(3), sato);
    EXPECT_FALSE(LeftWork::missingFrom(kept) || LeftWork::missingFrom(exchanged));
    put(book, 3, coverOf("別の工事"));

    const auto place = LeftWork::missingFrom(deleted);
    ASSERT_TRUE(place && place->isSame(book.place()));
    EXPECT_EQ(LeftWork::addAnew(deleted, *place), 4);
    EXPECT_EQ(contents(book), "1.工事2 2.工事1 3.別の工事 4.夜の仕事");
    EXPECT_TRUE(book.shelf().find(4)->isApproved()) << "by somebody who has seen just this";
    EXPECT_EQ(WorkingCopy::all().size(), 2);

    const WorkingCopy fresh{WorkingCopy::freePath(), "N:\\EST\\DATA\\EST\\MI5"}; // of a server that has died
    File::replace(fresh.path + ".mit", fileOf(coverOf("新築")));
    book.addNew(5, ito);
    EXPECT_EQ(LeftWork::addAnew(fresh, LeftWork::missingFrom(fresh).value()), 5) << "It still waits for its document.";
    EXPECT_EQ(contents(book), "1.工事2 2.工事1 3.別の工事 4.夜の仕事 5.新築");
}

TEST_F(Runs, ABillWrittenAloneMayStandInTheOfficeAlready)
{
    Book bills(BookPlace::own(Bill, 0));
    const auto billOf = [](const char *name, const char *customer) {
        return coverOf(name, 110'000,
                       {{Cover::Customer, customer}, {Cover::Total, "110000"}, {Cover::ThisTime, "110000"}});
    };
    put(bills, 1, billOf("門扉", "佐藤"));
    const WorkingCopy fresh{WorkingCopy::freePath(), "C:\\ALONE\\BIL\\MI1"};
    for (const auto &[customer, claims] : {std::pair("佐藤", QStringList{"1番 門扉　110,000円"}), {"伊藤", {}}}) {
        File::replace(fresh.path + ".mit", fileOf(billOf("門扉", customer)));
        EXPECT_EQ(LeftWork::doubleClaims(fresh), claims) << customer;
    }
}

TEST_F(Runs, OnlyWhatIsNewSinceTheServerWentAwayGoesToIt)
{
    fill(book, {1, 2});
    folders.NetPath = data;
    const QString own = "C:\\ALONE\\";
    Book alone(BookPlace::below(own, Estimate, 0));
    Folder::makeAll(alone.place().kindFolder);
    fill(alone, {1, 2});
    QString taken;
    for (const int firstNew : {3, 4}) { // It goes away twice.
        basQuillon::exSave(
            basQuillon::NameFileName(), "[サーバのない日]",
            {own, "2099-01-01T09:00:00", QString::number(firstNew) + ",1", "1,1"}); // a clock that was wrong
        put(alone, firstNew, coverOf("青木様邸"));
        for (int again = 0; again < 2; ++again)
            EXPECT_TRUE(LeftWork::keepFrom(own, {}));
        const QList<WorkingCopy> kept = WorkingCopy::all();
        ASSERT_EQ(kept.size(), 1);
        EXPECT_TRUE(kept[0].isChanged());
        const auto place = LeftWork::missingFrom(kept[0]);
        taken += QString::number(LeftWork::addAnew(kept[0], place.value()).value());
    }
    EXPECT_EQ(taken, "34");
    EXPECT_EQ(contents(book), "1.工事1 2.工事2 3.青木様邸 4.青木様邸");

    basQuillon::exSave(basQuillon::NameFileName(), "[サーバのない日]",
                       {own, "2026-01-01T09:00:00"}); // by an earlier version
    EXPECT_TRUE(LeftWork::keepFrom(own, now().addSecs(60)));
    EXPECT_EQ(WorkingCopy::all().size(), 0);
}

TEST_F(Runs, ABillTakesOnlyTheTextsThatMeanTheSameInIt)
{
    QStringList stored(16);
    stored[Cover::Bank - 1] = "○○銀行";
    stored[Cover::Validity - 1] = "普通 1234567";
    basQuillon::exSave(basQuillon::NameFileName(), "[請求書表紙内容]", {stored.begin(), stored.end()});
    put(book, 7,
        coverOf("倉庫", 1000,
                {{Cover::Customer, "佐藤"},
                 {Cover::Validity, "３０日間"},
                 {Cover::PaymentTerms, "出来高払い"},
                 {Cover::Remarks, "図面１"},
                 {Cover::PlannedPeriod, "９０日"},
                 {Cover::Total, "1000"},
                 {Cover::ThisTime, "400"},
                 {Cover::Later, "600"}}));
    Book bills(BookPlace::own(Bill, 0));
    const auto copied = [&](const BookPlace &place) {
        const ListedCover cover = DocumentCopy::of(book.shelf(), 7, place, {.withNumber = true})->cover();
        const QStringList &fields = cover.fields;
        return QStringList{cover.issueDate == now().date() ? "today" : "then",
                           fields[Cover::Customer],
                           fields[Cover::Bank],
                           fields[Cover::Validity],
                           fields[Cover::PaymentTerms],
                           fields[Cover::Remarks],
                           fields[Cover::PlannedPeriod],
                           fields[Cover::ThisTime]}
            .join('|');
    };
    EXPECT_EQ(copied(bills.place()), "today|佐藤|○○銀行|普通 1234567||図面１|９０日|400");
    EXPECT_EQ(copied(book.place()), "today|佐藤||３０日間|出来高払い|図面１|９０日|400");
}

TEST_F(Runs, ABillInAnotherCompanysBookAsksForPaymentIntoItsAccount)
{
    company.TaxRate = 100;
    const auto store = [](const char *section, const QString &account, const QString &remarks) {
        QStringList texts(Cover::fields);
        texts[Cover::Bank - 1] = account;
        texts[Cover::Remarks - 1] = remarks;
        texts[Cover::Tax - 1] = "外税 税率１０％";
        storeForOffice(section, {texts.begin(), texts.end()});
    };
    store("請求書表紙内容", "青空銀行", "登録番号 T1");
    store("[請求書表紙内容(1)]", "若松銀行", "登録番号 T2");
    Book bills(BookPlace::own(Bill, 0));
    put(bills, 7,
        coverOf("倉庫", 1000,
                {{Cover::Customer, "佐藤"},
                 {Cover::Bank, "青空銀行 本店"},
                 {Cover::Validity, "普通 1111111"},
                 {Cover::Remarks, "登録番号 T1"},
                 {Cover::Tax, "外税 税率１０％"}}));
    put(bills, 8, coverOf("倉庫", 1000, {{Cover::Remarks, "別途"}}));
    const auto copied = [&](int number, int company) {
        const QStringList fields =
            DocumentCopy::of(bills.shelf(), number, BookPlace::own(Bill, company), {})->cover().fields;
        return QStringList{fields[Cover::Customer], fields[Cover::Bank], fields[Cover::Validity],
                           fields[Cover::Remarks], fields[Cover::Tax]}
            .join('|');
    };
    EXPECT_EQ(copied(7, 0), "佐藤|青空銀行 本店|普通 1111111|登録番号 T1|外税 税率１０％");
    EXPECT_EQ(copied(7, 1), "佐藤|若松銀行||登録番号 T2|外税 税率１０％");
    EXPECT_EQ(copied(8, 1), "|若松銀行||別途|");
}

TEST_F(Runs, ACopyStartsWithNothingPaidUntilItIsSaidToGoOnWithTheJob)
{
    constexpr Money total = 1'100'000;
    company.TaxRate = 100;
    Book bills(BookPlace::own(Bill, 0));
    const auto shown = [](const DocumentCopy &copy) {
        const Payments now = copy.cover().payments();
        return std::tuple(now.received(), now.open(), now.later);
    };
    using Shown = std::tuple<Money, Money, Money>;
    const struct {
        const char *what;
        Payments bill;
        Money paidWhenGivenOut;
        std::optional<Shown> next;
    } cases[] = {
        {"a bill", {total}, 0, {}},
        {"paid", {.total = total, .paid = total}, 0, {}},
        {"printed with a payment", {.total = total, .paid = 50'000}, 50'000, {}},
        {"with a deposit that has its own bill",
         {.total = total, .before = 50'000, .paid = 20'000, .elsewhere = 50'000},
         20'000,
         Shown{total, 0, 0}},
        {"the first part, paid", {.total = total, .later = 800'000, .paid = 300'000}, 0, Shown{300'000, 800'000, 0}},
        {"the second part", {.total = total, .before = 300'000, .later = 600'000}, 0, Shown{500'000, 600'000, 0}},
        {"with what the first one lacks",
         {.total = total, .before = 300'000, .later = 600'000, .paid = 150'000},
         -50'000,
         Shown{500'000, 600'000, 0}},
        {"the last part of a job that grows",
         {.total = total, .before = 300'000, .paid = 800'000},
         0,
         Shown{total, 0, 0}},
    };
    for (int number = 1; const auto &[what, bill, paid, next] : cases) {
        ListedCover cover = coverOf("工事", 1'000'000, {{Cover::Tax, "外税 税率１０％"}, {Cover::SiteNumber, "12"}});
        cover.agree(bill);
        cover.givenOut = paid;
        put(bills, number, cover);
        auto copy = *DocumentCopy::of(bills.shelf(), number++, bills.place(), {});
        EXPECT_EQ(shown(copy), Shown(0, total, 0)) << what;
        EXPECT_FALSE(copy.cover().givenOut) << what;
        EXPECT_EQ(copy.cover().fields[Cover::SiteNumber], "12") << what;
        EXPECT_EQ(copy.isOfParts(), next.has_value()) << what;
        if (!next)
            continue;
        copy.claimNext();
        EXPECT_EQ(shown(copy), *next) << what;
    }
}

TEST_F(Runs, TheBillsOfAJobFollowWhicheverOfThemChanges)
{
    Book bills(BookPlace::own(Bill, 0));
    std::mt19937 random{7};
    for (int job = 0; job < 40; ++job) {
        SCOPED_TRACE(job);
        File::replace(bills.place().listPath(), "");
        const int count = 3 + int(random() % 4), changed = 1 + int(random() % unsigned(count - 1));
        QList<Money> asked;
        for (int number = 1; number < count; ++number)
            asked += 100'000 * int(1 + random() % 4);
        const Money total = std::accumulate(asked.begin(), asked.end(), Money(500'000));
        constexpr int nextHouse = 10; // The same customer has another one at that price.
        for (const int house : {0, nextHouse})
            for (int number = 1; number <= count; ++number) {
                const Money before = std::accumulate(asked.begin(), asked.begin() + number - 1, Money());
                const Money later = number < count ? total - before - asked[number - 1] : Money();
                ListedCover cover =
                    coverOf(QString("%1号棟 第%2回").arg(house).arg(number), total, {{Cover::Customer, "佐藤"}});
                cover.agree({.total = total, .before = before, .later = later});
                put(bills, house + number, cover);
            }
        const auto path = [&](int number) { return bills.shelf().takeFileName(number) + ".mit"; };
        ListedCover cover = *FileHead::FaceRead(path(changed));
        const Payments was = cover.payments();
        cover.agree(was.withOpen(100'000 * int(1 + random() % 4)));
        FileHead::FaceWrite(path(changed), cover);
        const Money now = cover.payments().next().before;
        EXPECT_EQ(bills.settle(DoubleClaims::following(bills, cover, changed, {was.next().before}, now)),
                  ListOutcome::Done);
        for (int number = 1; number < count; ++number)
            EXPECT_EQ(FileHead::FaceRead(path(number + 1))->payments().before,
                      FileHead::FaceRead(path(number))->payments().next().before);
        for (int number = 1; number < count; ++number)
            EXPECT_EQ(FileHead::FaceRead(path(nextHouse + number))->payments().asked(), asked[number - 1]);
    }
}

TEST_F(Runs, ADepositGoesFromTheEstimateToItsBillOnly)
{
    Book bills(BookPlace::own(Bill, 0));
    ListedCover cover = coverOf("倉庫", 200'000);
    cover.agree(Payments{.total = 200'000}.withReceived(50'000));
    put(book, 7, cover);
    EXPECT_EQ(DocumentCopy::of(book.shelf(), 7, book.place(), {})->cover().payments(), Payments{.total = 200'000});
    auto bill = *DocumentCopy::of(book.shelf(), 7, bills.place(), {});
    EXPECT_EQ(std::tuple(bill.payment(), bill.cover().payments().asked()), std::tuple(Money(50'000), Money(200'000)));
    bill.countElsewhere();
    EXPECT_EQ(std::tuple(bill.payment(), bill.cover().payments().asked()), std::tuple(Money(), Money(150'000)));
}

TEST_F(Runs, ACopyIsOfToday)
{
    company.TaxRate = 100;
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    const BookPlace bills = BookPlace::own(Bill, 0), away = BookPlace::below("D:\\EST\\DATA\\", Estimate, 0);
    const QDate today = now().date(), then{2019, 4, 1};
    const struct {
        const char *what;
        BookPlace to;
        QDate issued;
        QString tax;
        Money total;
        QDate copied;
        QString taxNow;
        Money totalNow;
    } cases[] = {
        {"an estimate", book.place(), then, "外税 税率５％", 1050, today, "外税 税率１０％", 1100},
        {"of a day when none named the rate", book.place(), then, "外税", 1050, today, "外税 税率１０％", 1100},
        {"its bill", bills, then, "外税 税率５％", 1050, today, "外税 税率１０％", 1100},
        {"the rate has changed this morning", bills, today, "外税 税率５％", 1050, today, "外税 税率１０％", 1100},
        {"tax included", book.place(), then, "内税", 1000, today, "内税 税率１０％", 1000},
        {"without tax", book.place(), then, "税抜", 1000, today, "税抜", 1000},
        {"nothing said", book.place(), then, "", 1000, today, "", 1000},
        {"not dated yet", book.place(), {}, "外税 税率５％", 1050, {}, "外税 税率５％", 1050},
        {"for another computer", away, then, "外税 税率５％", 1050, then, "外税 税率５％", 1050},
    };
    for (const auto &[what, to, issued, tax, total, copied, taxNow, totalNow] : cases) {
        ListedCover cover = coverOf("倉庫", 1000, {{Cover::Tax, tax}, {Cover::Total, generalText(total)}});
        cover.issueDate = issued;
        put(book, 7, cover);
        const auto copy = *DocumentCopy::of(book.shelf(), 7, to, {});
        const ListedCover &now = copy.cover();
        EXPECT_EQ(std::tuple(now.issueDate, now.fields[Cover::Tax], now.payments().asked(), copy.formerTotal()),
                  std::tuple(copied, taxNow, totalNow, total))
            << what;
    }

    Book ours(bills);
    ListedCover part = coverOf("倉庫", 1000, {{Cover::Tax, "外税 税率５％"}});
    part.agree({.total = 1050, .later = 700});
    put(ours, 1, part);
    auto next = *DocumentCopy::of(ours.shelf(), 1, bills, {});
    next.claimNext();
    EXPECT_EQ(std::tuple(next.cover().issueDate, next.cover().fields[Cover::Tax], next.cover().payments()),
              std::tuple(today, "外税 税率５％", Payments{.total = 1050, .before = 350}))
        << "What was billed is not taxed anew.";
}

TEST_F(Runs, AnOldPairKeepsTheTaxOfItsDay)
{
    company.TaxRate = 100;
    putPair(book, 7, "旧");
    const QString cover = book.shelf().takeFileName(7) + ".fc";
    patch(cover, 10, QByteArray("\x64\x08\x01", 3)); // August 2000
    patch(cover, 1657, Sjis::encode(u"外税") + '\xFE');
    EXPECT_EQ(ListColumns::texts(EntryRules::entryOf(Estimate, 7, *book.shelf().find(7)->cover()))[2], "1,050*");
    StoredEstimate document;
    document.file.locate(book.shelf().takeFileName(7));
    document.file.FaceGet();
    EXPECT_EQ(basEstimate::coverTotal(company, document.cover, 1000).total, 1050);
}

TEST_F(Runs, ACoverAloneBecomesADocumentOfOneLine)
{
    QStringList titles = basEstimate::GetEstFaceTitle(Bill, 0);
    titles[Cover::PlannedPeriod - 1] = "見積番号";
    basQuillon::exSave(basQuillon::NameFileName(), "[請求書表紙]", {titles.begin(), titles.end()});
    ListedCover cover = coverOf("倉庫", 123456);
    cover.rawSums[Side::Cost] = 100000;
    cover.ex = 12;
    put(book, 7, cover);
    approve(file(7));
    putPair(book, 8, "旧");
    Book bills(BookPlace::own(Bill, 0));
    for (const int number : {7, 8})
        DocumentCopy::of(book.shelf(), number, bills.place(), {.coverOnly = true, .withNumber = true})
            ->addTo(bills, number);

    const auto bill = opened(bills, 7);
    const clsEstData &items = bill->estm(0);
    EXPECT_EQ(std::tuple(bill->ex, items.numEnd(), items.Name(1, Side::Estimate)), std::tuple(2, 1, "見積番号 7"));
    EXPECT_EQ(std::tuple(items.LTotal(1, Side::Estimate), items.LTotal(1, Side::Cost)),
              std::tuple(Money(123456), Money(100000)));
    EXPECT_EQ(bill->cover.Face[16], " 7");
    EXPECT_TRUE(bill->cover.permits.isEmpty());

    const auto old = opened(bills, 8);
    const clsEstData &lines = old->estm(old->LinePush(0, 1));
    EXPECT_EQ(std::tuple(old->ex, lines.Name(1, Side::Estimate), lines.LTotal(1, Side::Estimate)),
              std::tuple(0, "見積番号 8", Money(1000)));
    EXPECT_EQ(File::content(bills.shelf().takeFileName(8) + ".mit").at(19), 20);
}

TEST_F(Runs, ATransferKeepsHigherNumbersAndNamesWhatStaysBehind)
{
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    EXPECT_FALSE(TransferSource::on("d:", Estimate, 0));
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {1, 2, 3, 50});
    putPair(there, 51, "旧");
    fill(there, {52});
    File::remove(there.shelf().takeFileName(51) + ".dt");
    File::remove(there.shelf().takeFileName(2) + ".mit");
    File::replace(there.shelf().takeFileName(3) + ".mit", "\xFF cut short");
    File::replace(there.shelf().chart(1), "chart");
    fill(book, {10});

    DiskTransfer transfer(*TransferSource::on("d: [USB]", Estimate, 0), book, Book::Charts::Follow);
    EXPECT_EQ(run(transfer, [](int done, int) { return done < 4; }), DiskTransfer::Ending::Stopped);
    EXPECT_EQ(contents(book), "10.工事10 11.工事1 50.工事50 51.旧");
    EXPECT_THAT(transfer.leftBehind(), ElementsAre(3));
    EXPECT_EQ(File::content(book.shelf().chart(11)), "chart");
    DiskTransfer bills(*TransferSource::on("d:", Bill, 0), book, Book::Charts::Stay);
    EXPECT_EQ(run(bills), DiskTransfer::Ending::Empty);
}

TEST_F(Runs, ATransferGoesOnWhereItWasCut)
{
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {1, 2, 3, 4, 5});
    // Killed behind its second document, and then before the third had its row.
    for (const auto &[all, listed] : {std::pair(2, "1.工事1 2.工事2"), {1, "1.工事1 2.工事2"}}) {
        elsewhere([&] {
            DiskTransfer transfer(*TransferSource::on("d:", Estimate, 0), book, Book::Charts::Stay);
            if (all == 1)
                book.noteWindow = [](PickHeader &) { ::_exit(0); };
            run(transfer, [&](int done, int) { return done < all || (::_exit(0), false); });
        });
        EXPECT_EQ(contents(book), listed);
    }
    DiskTransfer transfer(*TransferSource::on("d:", Estimate, 0), book, Book::Charts::Stay);
    EXPECT_EQ(run(transfer), DiskTransfer::Ending::Completed);
    EXPECT_EQ(contents(book), "1.工事1 2.工事2 3.工事3 4.工事4 5.工事5");
}

TEST_F(Runs, ADiskThatComesAgainBringsOnlyWhatIsNew)
{
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {1, 2});
    putPair(there, 3, "旧");
    fill(book, {1});
    put(there, 4, coverOf("工事1"));
    File::copy(file(1), there.shelf().takeFileName(4) + ".mit"); // as a backup of this very book has it
    const auto bring = [&](DiskTransfer::Choice choice = DiskTransfer::Choice::New) {
        DiskTransfer transfer(*TransferSource::on("d:", Estimate, 0), book, Book::Charts::Stay);
        EXPECT_EQ(run(transfer, goOn, choice), DiskTransfer::Ending::Completed);
        return std::pair(transfer.known(), transfer.changed());
    };
    bring();
    EXPECT_EQ(contents(book), "1.工事1 2.工事1 3.工事2 4.旧");
    FileHead::FaceWrite(file(2), coverOf("ここで改"));
    bring();
    EXPECT_EQ(book.end().count, 4);

    FileHead::FaceWrite(there.shelf().takeFileName(2) + ".mit", coverOf("そこで改"));
    fill(there, {5});
    EXPECT_THAT(bring().second, ElementsAre(5));
    EXPECT_TRUE(contents(book).endsWith(" 4.旧 5.そこで改 6.工事5"));
    bring(DiskTransfer::Choice::All);
    EXPECT_EQ(book.end().count, 11);
}

// At home anybody can be member 1 and have the head's name.
TEST_F(Runs, ATransferBringsOnlyTheStampsOfTheSameMembersFromTheOfficesOwnFolder)
{
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {1});
    const QString path = there.shelf().takeFileName(1) + ".mit";
    QByteArray stamped = File::content(path).leftJustified(BlockFile::headSize, 0);
    Approvals{{2026, 3, 5}, {{1, {2026, 3, 5}}, {2, {2026, 3, 6}}}}.putInto(stamped);
    File::replace(path, stamped);
    members.ChergeTable += {ChergeRec{.Number = 1, .Name = "社長"}, ChergeRec{.Number = 2, .Name = "支店長"}};
    basBrisk::leaveSign("D:\\EST\\DATA\\", data);
    members.ChergeTable[2].Name = "部長";

    TransferSource source = *TransferSource::on("d:", Estimate, 0);
    for (const int number : {1, 2}) {
        DiskTransfer transfer(source, book, Book::Charts::Stay);
        EXPECT_EQ(run(transfer, goOn, DiskTransfer::Choice::All), DiskTransfer::Ending::Completed);
        const QList<Permit> stamps = Approvals::in(File::content(file(number))).permits;
        EXPECT_EQ(std::tuple(stamps.value(0).number, stamps.value(1).number), std::tuple(number - 1, 0));
        source.members = basBrisk::membersIn("D:\\EST\\DATA\\");
    }
}

TEST_F(Runs, AnOlderDiskIsReadPastItsGaps)
{
    QDir(home.path()).mkpath("drives/a");
    File::replace("A:\\file.bas", "");
    for (const int number : {0, 100, 201})
        writePair("A:\\Mi" + QString::number(number), "旧" + QString::number(number));
    DiskTransfer transfer(*TransferSource::on("a:", Bill, 1), book, Book::Charts::Stay);
    EXPECT_EQ(run(transfer), DiskTransfer::Ending::Completed);
    EXPECT_EQ(contents(book), "1.旧0 2.旧100");
}

TEST_F(Runs, CriteriaPickCovers)
{
    const ListedCover cover = coverOf(
        "サトウ邸 改修", 0,
        {{Cover::SiteNumber, "M12"}, {Cover::CustomerNumber, "7"}, {Cover::PersonInCharge, "伊藤　℡090-1234-5678"}});
    // clang-format off
    const struct { ListCriteria criteria; bool passes; } cases[] = {
        {{},                                        true},
        {{.name = "さとう"},                        true},
        {{.name = "１２"},                          true},
        {{.name = "13"},                            false},
        {{.name = "ｻﾄｳ*修", .patterns = true},      true},
        {{.name = "ｻﾄｳ", .patterns = true},         false},
        {{.name = "*[", .patterns = true},          false},
        {{.customer = "7", .person = "伊藤"},       true},
        {{.person = "伊"},                          false},
        {{.person = "伊*", .patterns = true},       true},
        {{.customer = "\"\""},                      true},
        {{.customer = "\"\"", .patterns = true},    false},
        {{.person = "\"\""},                        false},
        {{.from = {2024, 4, 1}, .to = {2024, 4, 1}}, true},
        {{.from = {2024, 4, 2}},                    false},
        {{.contracted = true, .uncollected = true}, true},
    };
    // clang-format on
    for (int row = 0; const auto &c : cases)
        EXPECT_EQ(CoverFilter(c.criteria).ListPick(cover), c.passes) << row++;
    EXPECT_FALSE(CoverFilter({.to = {2030, 1, 1}}).ListPick({}));
    EXPECT_EQ(CoverFilter({.to = {2030, 1, 1}}).nearMiss({}), "発行日のないもの");
}

TEST_F(Runs, ACustomerIsFoundInAnyWritingAndALetterIsForHimAlone)
{
    const struct {
        QString sought;
        bool isPart, isWhole;
    } cases[] = {
        {"㈱桜台建設", true, true},    {"（株）桜台 建設", true, true}, {"株式会社桜台建設様", true, true},
        {"株式会社桜台", true, false}, {"会社さくら", false, false},    {"桜台建設工業", false, false},
    };
    using Text = ListImage::Text;
    int number = 0;
    for (const char *written : {"株式会社桜台建設", "㈱桜台建設", "(株)桜台　建設 御中"}) {
        const ListedCover cover = coverOf("工事", 1000, {{Cover::Customer, written}});
        put(book, ++number, cover);
        for (const auto &c : cases) {
            const ListSearch search{{c.sought, SoughtWord::Contained}, {Text::Customer}};
            EXPECT_EQ(CoverFilter({.customer = c.sought}).ListPick(cover), c.isPart) << written << qPrintable(c.sought);
            EXPECT_EQ(search.matches(book.read().image(), number), c.isPart) << written << qPrintable(c.sought);
            EXPECT_EQ(CoverFilter({.customer = c.sought, .isLetter = true}).ListPick(cover), c.isWhole)
                << written << qPrintable(c.sought);
        }
    }
}

TEST_F(Runs, WhatALetterLeavesOutIsNamedWithItsSum)
{
    const QScopedValueRollback office(members.ChergeTable);
    members.ChergeTable.append({.Name = "大森"});
    int number = 0;
    for (const auto &[customer, person] : {std::pair("㈱桜台建設", "森"),
                                           {"株式会社桜台建設様", "大森"},
                                           {"桜台建設 北支店", "森"},
                                           {"北桜台建設", "森"}})
        put(book, ++number, coverOf("工事", 1000, {{Cover::Customer, customer}, {Cover::PersonInCharge, person}}));
    const auto leftOut = [&](ListCriteria criteria) {
        criteria.customer = "(株)桜台建設";
        criteria.person = "森";
        CoverScan scan(book.shelf(), CoverFilter(criteria));
        int passed = 0;
        for (const int each : scan.numbers(1, number))
            passed += scan.passing(each).has_value();
        EXPECT_EQ(passed, 1);
        return scan.nearMisses(&Claim::amount);
    };
    EXPECT_THAT(leftOut({.isLetter = true}),
                testing::UnorderedElementsAre("㈱桜台建設　1,000円 (1件)", "桜台建設 北支店　1,000円 (1件)"));
    EXPECT_THAT(leftOut({.patterns = true}), ElementsAre("桜台建設 北支店　1,000円 (1件)"));
    members.ChergeTable.removeLast();
    EXPECT_THAT(leftOut({.patterns = true}),
                testing::UnorderedElementsAre("桜台建設 北支店　1,000円 (1件)", "大森　1,000円 (1件)"));
}

TEST_F(Runs, AMemberIsTheWholeNameOrElseTheFamilyNameOrElseAPartOfOne)
{
    int number = 0;
    for (const char *person : {"佐藤 一郎", "佐藤　一馬 090-1", "佐々木 健", "佐", "伊佐 修", "山本 佐藤"})
        put(book, ++number, coverOf("工事", 1000, {{Cover::PersonInCharge, person}}));
    const std::pair<const char *, QList<int>> cases[] = {
        {"佐藤一郎", {1}}, {"佐藤", {1, 2}}, {"佐々木", {3}}, {"佐", {4}}, {"修", {5}}, {"藤 一", {1, 2}}, {"森", {}}};
    for (const auto &[sought, meant] : cases) {
        CoverScan scan(book.shelf(), CoverFilter({.person = sought}));
        scan.compareWith(book.read().image(), 1);
        QList<int> passing;
        for (const int each : scan.numbers(1, number))
            if (scan.passing(each))
                passing += each;
        EXPECT_EQ(passing, meant) << sought;
    }
}

TEST_F(Runs, ASearchGoesRoundOnce)
{
    // clang-format off
    const struct { int count, current; ListSearch::Direction direction; int hit, found, questions; } cases[] = {
        {5, 2, ListSearch::Down, 4, 4, 0},
        {5, 5, ListSearch::Down, 2, 2, 0},
        {5, 3, ListSearch::Down, 1, 1, 1},
        {5, 3, ListSearch::Up,   5, 5, 1},
        {5, 3, ListSearch::Up,   3, 0, 1},
        {1, 1, ListSearch::Down, 1, 1, 0},
        {1, 1, ListSearch::Down, 0, 0, 1},
        {0, 0, ListSearch::Up,   1, 0, 0},
    };
    // clang-format on
    for (const auto &c : cases) {
        int questions = 0;
        const int found =
            ListSearch::next({c.count, c.current, c.direction, [&](int position) { return position == c.hit; },
                              [&] { return ++questions > 0; }, goOn});
        EXPECT_EQ(std::tuple(found, questions), std::tuple(c.found, c.questions)) << c.current << ' ' << c.hit;
    }
}

TEST_F(Runs, TheMarkAndTheExtractFollowTheirEntries)
{
    for (int number = 1; number <= 12; ++number)
        put(book, number, coverOf(number % 2 ? "奇" : "偶"));
    ListRows rows;
    rows.setRows(3);
    const auto shown = [&](const ListRows::Motion &motion = {}) {
        ListFile list = book.read();
        rows.read(list, motion);
        QString text;
        for (const PickEntry &row : rows.onScreen())
            text += (row.number == rows.markedPick().number ? " >" : " ") + QString::number(row.number);
        return text.trimmed();
    };
    EXPECT_EQ(shown(), "10 11 >12");
    EXPECT_EQ(shown([](ListCursor &at) { at.turnPages(-2); }), "6 7 >8");
    book.remove(entry(1), ito);
    EXPECT_EQ(shown([](ListCursor &at) { at.moveTo(at.fileNum() - 1); }), "6 >7 8");

    CoverScan scan(book.shelf(), CoverFilter({.name = "奇"}));
    rows.setExtract(Extract::of(book.read().image(), 1, 11, scan, goOn));
    EXPECT_EQ(shown(), "5 >7 9");
    book.remove(entry(2), ito);
    book.remove(entry(9), ito);
    EXPECT_EQ(shown(), "5 >7 11");
    rows.QuerySW(false);
    EXPECT_EQ(shown([](ListCursor &at) { at.moveTo(at.fileNum() + 1); }), "7 >8 10");
    rows.QuerySW(true);
    EXPECT_EQ(shown(), "5 7 >11");
}
