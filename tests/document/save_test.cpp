// Saves that fail, run out of room, or meet lines that were deleted.
#include "documents.h"
#include "full_disk.h"

#include "document/file/block_file.h"
#include "document/file/file_head.h"
#include "document/file/working_copy.h"
#include "shell/core/membership.h"

#include "platform/values/sjis.h"

#include <csignal>
#include <gmock/gmock.h>
#include <QScopedValueRollback>
#include <sys/wait.h>
#include <unistd.h>

using testing::Contains;

namespace {

struct Saves : testing::Test, Documents {
    Answers answers;
    RandomEdits random{7};

    QByteArray bytes() const { return File::content(path + ".mit"); }
    int freeBlocks() const { return BlockFile(bytes()[1], bytes()).freeBlocks(); }

    std::unique_ptr<StoredEstimate> filled(int sizeClass, int edits)
    {
        auto document = created(sizeClass);
        document->messages = &answers;
        random.edit(*document, edits);
        EXPECT_EQ(document->file.DataPut(), Result::Done);
        return document;
    }
};

// Below a line a sheet, below its line another, three in all, with the text in each.
void addSheets(StoredEstimate &document, int line, const QString &text)
{
    for (int sheet = 0, level = 0; level < 3; level++, line = 1) {
        document.estm(sheet).Name(line, Side::Estimate, text);
        sheet = document.ItemPush(sheet, line);
        document.estm(sheet).Name(1, Side::Estimate, text);
    }
}

}

TEST_F(Saves, CutShortAnywhereChangeNothing)
{
    const auto document = filled(2, 200);
    const QByteArray stored = bytes();
    random.edit(*document, 50);
    const QString before = listed(*document);

    for (rlim_t room = 0; room < rlim_t(stored.size()); room += 1024) {
        {
            const FullDisk disk(room);
            EXPECT_EQ(document->file.DataPut(), Result::Failed);
        }
        ASSERT_EQ(bytes(), stored) << room;
    }

    EXPECT_EQ(difference(listed(*document), before), "");
    EXPECT_TRUE(document->estm(0).dirty && document->flags.FaceDirty);
    EXPECT_THAT(answers.asked, Contains(testing::ResultOf(
                                   [](const QString &text) { return text.endsWith("保存を中止しますか"); }, true)));
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(difference(listed(*opened()), before), "");
}

// An older folder of its name lies below the share.
TEST_F(Saves, FindNoPlaceWhereTheShareHasDropped)
{
    const auto document = filled(2, 20);
    const QString below = "C:\\BELOW\\";
    const QScopedValueRollback data(folders.DataPath, below);
    const QScopedValueRollback program(folders.ProgPath, QString("D:\\EST\\"));
    Folder::makeAll(below);
    File::replace(below + "Win.dt", Sjis::encode("[控えのデータサーバ]\r\n" + below + "\r\n"));
    File::remove(path + ".mit");
    document->estm(0).Name(1, Side::Estimate, "typed");
    EXPECT_EQ(document->file.DataPut(), Result::Failed);
    EXPECT_FALSE(File::exists(path + ".mit"));
}

TEST_F(Saves, KilledAtAnyMomentLeaveTheOldOrTheNewDocument)
{
    const auto document = created(1);
    document->messages = &answers; // whose file was changed by the station before
    document->estm(0).raw().numEnd(8);
    for (int line = 1; line <= 8; ++line)
        document->ItemPush(0, line);
    const auto save = [&](int version) {
        for (int sheet = 0; sheet <= 8; ++sheet)
            document->estm(sheet).Name(1, Side::Estimate, QString::number(version));
        (void)document->file.DataPut();
    };
    save(0);
    for (int round = 0; round < 20; ++round) {
        const pid_t station = fork();
        if (station == 0)
            for (int version = 1;; ++version)
                save(version);
        usleep(unsigned(random.number(500, 20000)));
        kill(station, SIGKILL);
        waitpid(station, nullptr, 0);

        const auto left = opened(&answers);
        for (int line = 1; line <= 8; ++line)
            ASSERT_EQ(left->estm(left->LinePush(0, line)).Name(1, Side::Estimate),
                      left->estm(0).Name(1, Side::Estimate));
    }
    EXPECT_EQ(answers.told, QStringList());
}

TEST_F(Saves, WaitForALostFolder)
{
    const auto document = filled(2, 100);
    document->estm(0).Name(1, Side::Estimate, "new");
    File::rename("C:\\EST\\DATA", "C:\\EST\\AWAY");
    EXPECT_EQ(document->file.DataPut(), Result::Failed);
    File::rename("C:\\EST\\AWAY", "C:\\EST\\DATA");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(difference(listed(*opened()), listed(*document)), "");
}

TEST_F(Saves, NeverReplaceWhatAnotherStationHasSavedOrApproved)
{
    const auto here = filled(2, 20), there = opened(), approving = opened();
    members.ChergeNum = 3;
    const auto stored = [&] { return opened()->estm(0).Name(1, Side::Estimate); };
    QStringList rivals;
    bool mayBeNew = false;
    here->file.findAgain = [&](const std::optional<DocumentFile::Rival> &rival) {
        if (!rival)
            return true;
        rivals += QString::number(rival->writer);
        for (const Permit &stamp : rival->stamps)
            rivals.last() += " approved by " + QString::number(stamp.number);
        if (mayBeNew) {
            here->file.becomeNew();
            here->file.moveTo(path + "0");
        }
        return mayBeNew;
    };
    there->estm(0).Name(1, Side::Estimate, "there");
    EXPECT_EQ(there->file.DataPut(), Result::Done);
    EXPECT_EQ(here->file.autoSave(), Result::Done); // has nothing to save
    EXPECT_EQ(rivals, QStringList());

    here->estm(0).Name(1, Side::Estimate, "here");
    EXPECT_EQ(here->file.autoSave(), Result::Failed);
    EXPECT_EQ(here->file.DataPut(), Result::Failed);
    there->cover.permits = {{7, {2026, 4, 1}}};
    there->file.FaceW();
    mayBeNew = true;
    EXPECT_EQ(here->file.DataPut(), Result::Done);
    EXPECT_EQ(rivals, (QStringList{"3", "3", "3 approved by 7"}));
    EXPECT_EQ(stored(), "there");
    EXPECT_EQ(FileHead::FaceRead(path + "0")->fields, FileHead::FaceRead(path)->fields);

    const auto after = opened();
    opened()->file.FaceW(); // somebody only looked at it
    after->estm(0).Name(1, Side::Estimate, "again");
    EXPECT_EQ(after->file.DataPut(), Result::Done);
}

TEST_F(Saves, JoinTheApprovalsOfAllWhoSawTheSameText)
{
    const QDate day(2026, 4, 1);
    const auto stamps = [&] {
        QList<int> numbers;
        for (const auto document = opened(); const Permit &permit : document->cover.permits)
            numbers += permit.number;
        return numbers;
    };
    filled(2, 20);
    const auto approving = opened(), closing = opened(), editing = opened(), stamping = opened(),
               late = opened(&answers);
    folders.RemoteUse = true;
    StoredEstimate remote;
    remote.file.locate(path);
    remote.file.setTempfile();
    remote.file.FaceGet();
    remote.file.FaceR();
    remote.file.ItemGet();

    approving->cover.permits = {{7, day}, {}, {}};
    approving->cover.issueDate = day;
    ASSERT_EQ(approving->file.DataPut(), Result::Done);

    closing->cover.permits.resize(3); // A window makes its empty slots.
    closing->file.FaceW();
    EXPECT_EQ(stamps(), (QList{7, 0, 0}));
    stamping->cover.permits = {{}, {8, day}, {}};
    stamping->file.FaceW();
    EXPECT_EQ(stamps(), (QList{7, 8, 0}));

    editing->estm(0).Name(1, Side::Estimate, "edited");
    EXPECT_EQ(editing->file.autoSave(), Result::Failed);
    EXPECT_EQ(editing->file.DataPut(), Result::Failed) << "under an approval stands what was approved";
    EXPECT_EQ(remote.file.DataPut(), Result::Done);
    EXPECT_EQ(remote.file.fin(true), Result::Done);
    EXPECT_EQ(stamps(), (QList{7, 8, 0}));
    EXPECT_EQ(opened()->cover.issueDate, day);

    late->cover.permits = {{9, day}, {}, {}};
    EXPECT_EQ(late->file.DataPut(), Result::Done);
    EXPECT_EQ(stamps(), (QList{7, 8, 0}));
    EXPECT_EQ(answers.told.size(), 1) << "the box was taken";

    const auto cancelling = opened(), unaware = opened();
    cancelling->cover.permits[0] = {};
    cancelling->file.FaceW();
    EXPECT_EQ(stamps(), (QList{0, 8, 0}));
    EXPECT_EQ(unaware->file.DataPut(), Result::Done);
    EXPECT_EQ(stamps(), (QList{0, 8, 0}));
}

TEST_F(Saves, GiveADocumentItsIdentityOnceAndForAll)
{
    const auto identity = [this] { return FileHead::identity(bytes()); };
    filled(2, 20);
    const auto given = identity();
    EXPECT_TRUE(given);
    const auto document = opened();
    document->estm(0).Name(1, Side::Estimate, "changed");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(identity(), given);

    File::binary(path + ".mit").put(66, "texts that an old cover had there");
    EXPECT_FALSE(identity());
    const auto older = opened();
    EXPECT_TRUE(older->file.isStoredIn({path + ".mit", path + ".mit"}));
    File::copy(path + ".mit", path + "1.mit");
    const auto approving = opened();
    approving->cover.permits = {{7, {2026, 4, 1}}, {}, {}};
    EXPECT_EQ(approving->file.DataPut(), Result::Done);
    EXPECT_TRUE(identity());
    EXPECT_TRUE(older->file.isStoredIn({path + ".mit", path + ".mit"})) << "stamped";
    EXPECT_TRUE(older->file.isStoredIn({path + "1.mit", path + "1.mit"})) << "exchanged";
    File::remove(path + ".mit");
    EXPECT_FALSE(older->file.isStoredIn({path + "1.mit", path + "1.mit"})) << "deleted, and its copy is left";
    older->file.becomeNew();
    older->estm(0).Name(1, Side::Estimate, "kept");
    EXPECT_EQ(older->file.DataPut(), Result::Done);
    EXPECT_TRUE(identity() && identity() != given);
}

TEST_F(Saves, AtTheSameMomentAreNeverBothDone)
{
    filled(2, 20);
    for (int round = 0; round < 25; ++round) {
        const auto document = opened();
        int start[2];
        ASSERT_EQ(pipe(start), 0);
        for (const char *name : {"one", "other"}) {
            if (fork() != 0)
                continue;
            document->estm(0).Name(1, Side::Estimate, name + QString::number(round));
            close(start[1]);
            char none;
            _exit(read(start[0], &none, 1) == 0 && document->file.autoSave() == Result::Done);
        }
        close(start[0]);
        close(start[1]);
        int done = 0;
        for (int status = 0; wait(&status) > 0;)
            done += WEXITSTATUS(status);
        ASSERT_EQ(done, 1) << round;
    }
}

TEST_F(Saves, TakeANumberThatIsTooLargeAsItsText)
{
    const auto document = filled(2, 0);
    document->estm(0).price(1, Side::Estimate, "922337203685478");
    EXPECT_EQ(document->file.autoSave(), Result::Done);
    EXPECT_EQ(opened()->estm(0).price(1, Side::Estimate).text(), "922337203685478");
    EXPECT_EQ(opened()->Total(Side::Estimate), 0);
}

TEST_F(Saves, OfTheTimerKeepABreakdownOfParts)
{
    const auto document = filled(2, 0), looking = opened();
    document->estm(0).hBui(PartMark::Head);
    document->flags.SameUnit = "同上";
    document->rack.insert(0, 1, 2);
    clsEstData &below = document->estm(document->ItemPush(0, 1));
    below.Unit(1, Side::Estimate, "m");
    below.Data(1, {DataColumn::Price, 1}, Side::Estimate, 100);
    below.Data(1, {DataColumn::Quantity, 1}, Side::Estimate, 2);
    below.Data(1, {DataColumn::Quantity, 2}, Side::Estimate, 3);
    EXPECT_EQ(document->file.autoSave(), Result::Done);
    looking->file.FaceW(); // It has seen no parts.

    const auto again = opened();
    again->Account();
    EXPECT_EQ(again->Total(Side::Estimate), 500);
    EXPECT_TRUE(again->estm(0).isPartHead());
    EXPECT_EQ(again->flags.SameUnit, "同上");
}

TEST_F(Saves, LeaveNothingOfWhatWasDeleted)
{
    for (const int sizeClass : {0, 2, 12}) {
        SCOPED_TRACE(sizeClass);
        const auto document = filled(sizeClass, 0);
        document->cover.Face[Cover::Remarks] = "SECRET remark";
        clsEstData &items = document->estm(0);
        for (const int line : {1, 2, 3}) {
            items.Name(line, Side::Estimate, line == 2 ? "SECRET" : "open");
            clsEstData &below = document->estm(document->ItemPush(0, line));
            for (int each = 1; each <= 40; ++each)
                below.Name(each, Side::Estimate, line == 2 ? "SECRET" : "open");
        }
        document->flags.FaceDirty = true;
        ASSERT_EQ(document->file.DataPut(), Result::Done);
        ASSERT_TRUE(bytes().contains("SECRET"));

        document->cover.Face[Cover::Remarks].clear();
        document->flags.FaceDirty = true;
        ASSERT_EQ(document->rack.remove(0, 2, 1), LineRack::Done);
        ASSERT_EQ(document->file.DataPut(), Result::Done);
        EXPECT_FALSE(bytes().contains("SECRET"));
        EXPECT_TRUE(bytes().contains("open"));
        File::remove(path + ".mit");
    }
}

TEST_F(Saves, LeaveNothingOfASheetThatStayedEmpty)
{
    const auto document = filled(2, 0);
    document->estm(0).Name(1, Side::Estimate, "line");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    const QByteArray before = bytes();
    document->ItemPush(0, 1);
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(bytes(), before);
    ASSERT_EQ(document->rack.append(0), LineRack::Done);
    document->Ewn(0).nephew = document->ItemPush(0, 2);
    document->estm(0).dirty = true;
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(opened()->estm(0).numEnd(), 1);
}

TEST_F(Saves, MoveAFullDocumentToTheNextClass)
{
    const auto document = filled(1, 100);
    const auto before = opened();
    for (int line = 1; line <= 200; ++line)
        document->estm(0).Form(line, Side::Estimate, QString(600, u'あ'));
    const QString full = listed(*document);

    EXPECT_EQ(document->file.autoSave(), Result::Failed); // leaves the question to the user's own save
    EXPECT_EQ(answers.asked, QStringList());
    answers.yes = false;
    EXPECT_EQ(document->file.DataPut(), Result::Failed);
    EXPECT_EQ(document->flags.GFLAG, FileState::Full);
    EXPECT_EQ(answers.told.takeLast(), "形式転換をしない場合はデータの削除が必要です");
    EXPECT_EQ(difference(listed(*opened()), listed(*before)), "");

    answers.yes = true;
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(document->flags.GFLAG, FileState::Sound);
    EXPECT_EQ(document->ex, 11);
    EXPECT_EQ(difference(listed(*document), full), "");
    const auto after = opened();
    EXPECT_EQ(after->ex, 11);
    EXPECT_EQ(difference(listed(*after), full), "");
    EXPECT_EQ(answers.told.last(), "形式転換は終了しました  形式転換前のデータは「" + path + ".BK1｣で保存しています。");
    File::copy(path + ".bk1", path + ".mit");
    EXPECT_EQ(difference(listed(*opened()), listed(*before)), "");
}

TEST_F(Saves, FreeTheBlocksOfDeletedLinesButNotWhileTheyCanComeBack)
{
    const auto document = filled(2, 0);
    document->estm(0).Name(1, Side::Estimate, "first");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    const int room = freeBlocks();
    addSheets(*document, 2, "kept");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(freeBlocks(), room - 3);

    const auto again = opened(&answers); // its sheets are in the file alone
    const QString all = listed(*opened());
    ASSERT_EQ(again->rack.remove(0, 2, 1), LineRack::Done);
    EXPECT_EQ(again->file.autoSave(), Result::Done);
    EXPECT_EQ(freeBlocks(), room);
    EXPECT_FALSE(bytes().contains("kept"));
    EXPECT_EQ(opened()->estm(0).numEnd(), 1);
    ASSERT_EQ(again->rack.restore(0, 2), LineRack::Done);
    EXPECT_EQ(again->file.DataPut(), Result::Done);
    EXPECT_EQ(difference(listed(*opened()), all), "");

    ASSERT_EQ(again->rack.remove(0, 2, 1), LineRack::Done);
    EXPECT_EQ(again->file.DataPut(), Result::Done);
    EXPECT_EQ(freeBlocks(), room);
    addSheets(*again, 2, "other"); // They take the blocks that have become free.
    EXPECT_EQ(again->file.DataPut(), Result::Done);
    ASSERT_EQ(again->rack.discard(0, 2, 1), LineRack::Done);
    ASSERT_EQ(again->rack.restore(0, 2), LineRack::Done);
    EXPECT_EQ(again->file.DataPut(), Result::Done);
    EXPECT_EQ(difference(listed(*opened()), all), "");
}

TEST_F(Saves, WorkOnACopyOfARemoteDocument)
{
    filled(2, 50);
    folders.RemoteUse = true;
    File::replace("C:\\EST\\etmp1.mit", "somebody else's");
    StoredEstimate document;
    document.messages = &answers;
    const auto open = [&] {
        document.InitAll();
        document.file.EstFile = path;
        document.file.setTempfile();
        EXPECT_EQ(document.file.EstFile, "C:\\EST\\etmp2");
        document.file.FaceGet();
        document.file.FaceR();
        document.file.ItemGet();
    };
    open();
    document.estm(0).Name(1, Side::Estimate, "saved");
    EXPECT_EQ(document.file.DataPut(), Result::Done);
    EXPECT_NE(opened()->estm(0).Name(1, Side::Estimate), "saved");
    EXPECT_EQ(document.file.fin(false), Result::Done); // nothing changed since the save
    EXPECT_EQ(document.file.EstFile, path);
    EXPECT_EQ(opened()->estm(0).Name(1, Side::Estimate), "saved");
    EXPECT_FALSE(File::exists("C:\\EST\\etmp2.mit"));

    open();
    document.cover.permits = {{7, QDate(2026, 4, 1)}};
    document.file.FaceW();
    EXPECT_EQ(document.file.fin(false), Result::Done);
    EXPECT_EQ(opened()->cover.permits.size(), 1);

    open();
    EXPECT_EQ(document.file.DataPut(), Result::Done);
    const auto other = opened();
    folders.RemoteUse = false;
    other->estm(0).Name(1, Side::Estimate, "of another station");
    EXPECT_EQ(other->file.DataPut(), Result::Done);
    folders.RemoteUse = true;
    answers.yes = false;
    document.estm(0).Name(1, Side::Estimate, "refused");
    EXPECT_EQ(document.file.DataPut(), Result::Done);
    EXPECT_EQ(document.file.fin(true), Result::Failed);
    EXPECT_TRUE(answers.told.last().contains("他の端末で変更されているため"));
    EXPECT_EQ(opened()->estm(0).Name(1, Side::Estimate), "of another station");
    EXPECT_TRUE(File::exists("C:\\EST\\etmp2.mit"));
    File::remove("C:\\EST\\etmp2.mit");

    open();
    document.estm(0).Name(1, Side::Estimate, "later");
    EXPECT_FALSE(document.file.wasSaved());
    EXPECT_EQ(document.file.autoSave(), Result::Done);
    EXPECT_TRUE(document.file.wasSaved());
    File::rename("C:\\EST\\DATA", "C:\\EST\\AWAY");
    EXPECT_EQ(document.file.fin(true), Result::Failed);
    EXPECT_TRUE(answers.told.last().startsWith("ﾌｧｲﾙの書き戻しができません。\rC:\\EST\\etmp2.mitという"));
    EXPECT_TRUE(File::exists("C:\\EST\\etmp2.mit"));
}

TEST_F(Saves, WorkThatCouldNotGoHomeGoesOnWhereItsDocumentIsByNow)
{
    filled(2, 50);
    const QString elsewhere = path + "7";
    StoredEstimate document;
    document.messages = &answers;
    const auto open = [&](const QString &place) {
        document.InitAll();
        document.file.locate(place);
        document.file.setTempfile();
    };
    const auto read = [&] {
        document.file.FaceGet();
        document.file.FaceR();
        document.file.ItemGet();
        return document.estm(0).Name(1, Side::Estimate);
    };
    folders.RemoteUse = true;
    open(path);
    read();
    document.estm(0).Name(1, Side::Estimate, "left");
    ASSERT_EQ(document.file.DataPut(), Result::Done);
    File::rename("C:\\EST\\DATA", "C:\\EST\\AWAY");
    EXPECT_EQ(document.file.fin(true), Result::Failed);
    File::rename("C:\\EST\\AWAY", "C:\\EST\\DATA");

    File::rename(path + ".mit", elsewhere + ".mit"); // Another station has exchanged it with its copy.
    File::copy(elsewhere + ".mit", path + ".mit");
    FileHead::renewIdentity(path + ".mit");
    open(path);
    EXPECT_TRUE(document.file.leftCopies().isEmpty());
    EXPECT_EQ(document.file.fin(false), Result::Done);

    for (const bool isRemote : {true, false}) {
        folders.RemoteUse = isRemote;
        open(elsewhere);
        ASSERT_EQ(document.file.leftCopies().size(), 1);
        EXPECT_EQ(document.file.fin(false), Result::Done) << "he did not want it";
    }
    open(elsewhere);
    document.file.goOnWith(document.file.leftCopies().first());
    EXPECT_EQ(read(), "left");
    EXPECT_EQ(document.file.fin(false), Result::Done);
    EXPECT_THAT(Folder::list("C:\\EST\\etmp*"), testing::IsEmpty());
    open(elsewhere);
    EXPECT_EQ(read(), "left");
}

// Else it would look as if somebody else had changed it, and become a second document.
TEST_F(Saves, WorkThatIsPutAsideKnowsWhatTheServerHas)
{
    const auto document = filled(2, 200);
    for (int day = 1; day <= 40; ++day) {
        random.edit(*document, 20);
        if (const int last = document->estm(0).numEnd(); day % 3 == 0 && last > 1) {
            ASSERT_EQ(document->rack.remove(0, 1, last / 2), LineRack::Done);
        }
        document->estm(0).Name(1, Side::Estimate, QString::number(day));
        ASSERT_EQ(day % 2 ? document->file.DataPut() : document->file.autoSave(), Result::Done);
        random.edit(*document, 5);
        ASSERT_EQ(document->file.putAside(), Result::Done);
        const WorkingCopy copy = WorkingCopy::all().first();
        ASSERT_EQ(Fingerprint::of({copy.before, {}}), Fingerprint::of({bytes(), {}})) << day;
        copy.remove();
    }
    const auto old = created(0);
    random.edit(*old, 30);
    ASSERT_EQ(old->file.DataPut(), Result::Done);
    old->estm(0).Name(1, Side::Estimate, "later");
    ASSERT_EQ(old->file.putAside(), Result::Done);
    EXPECT_EQ(Fingerprint::of({WorkingCopy::all().first().before, {}}), Fingerprint::of({bytes(), {}}));
}

TEST_F(Saves, ANewDocumentsFormerContentIsNotThatOfTheOneBeforeIt)
{
    const auto another = filled(2, 20);
    another->estm(0).Name(1, Side::Estimate, "again");
    ASSERT_EQ(another->file.DataPut(), Result::Done); // It lies in "Backup.mit" now.
    File::rename(path + ".mit", path + "0.mit");
    filled(2, 20);
    EXPECT_THAT(Folder::list("C:\\EST\\Former\\*"), testing::IsEmpty());
}

TEST_F(Saves, APaymentThatWasKeptHereJoinsWhatOthersHaveNotedMeanwhile)
{
    const auto note = [](StoredEstimate &bill, Money came) {
        const Payments known = bill.cover.payments();
        bill.cover.agree(known.withReceived(known.received() + came));
        bill.flags.FaceDirty = true;
    };
    filled(2, 50);
    {
        const auto bill = opened();
        bill->cover.agree({.total = 220'000});
        bill->flags.FaceDirty = true;
        ASSERT_EQ(bill->file.DataPut(), Result::Done);
    }
    const auto here = opened(), there = opened();
    note(*here, 100'000);
    EXPECT_EQ(here->file.putAside(), Result::Done);
    here->estm(0).Name(1, Side::Estimate, "here");
    EXPECT_EQ(here->file.putAside(), Result::Done);
    const QList<WorkingCopy> copies = WorkingCopy::all();
    ASSERT_EQ(copies.size(), 2);
    const auto &[more, payment] =
        copies[0].path.endsWith('2') ? std::tie(copies[0], copies[1]) : std::tie(copies[1], copies[0]);
    EXPECT_EQ(payment.paymentBeside(bytes()), 0) << "Nobody has changed the bill.";

    note(*there, 50'000);
    there->estm(0).Name(1, Side::Estimate, "there");
    ASSERT_EQ(there->file.DataPut(), Result::Done);
    EXPECT_EQ(more.paymentBeside(bytes()), 0) << "A line has changed, too.";
    ASSERT_EQ(payment.paymentBeside(bytes()), 100'000);
    const auto bill = opened();
    const WorkingCopy joined = payment.joinedWith(bytes(), 100'000);
    const QByteArray work = File::content(joined.path + ".mit");
    bill->file.goOnWith(joined);
    EXPECT_EQ(bill->file.fin(true), Result::Done);
    EXPECT_EQ(opened()->cover.payments(), (Payments{.total = 220'000, .paid = 150'000}));
    EXPECT_EQ(opened()->estm(0).Name(1, Side::Estimate), "there");
    EXPECT_EQ(WorkingCopy::all().size(), 1);

    joined.note(); // as if the program had been killed before it could remove the copy
    File::replace(joined.path + ".mit", work);
    EXPECT_EQ(opened()->file.leftCopies().size(), 1) << "The bill has this one.";
}

TEST_F(Saves, AreRefusedWithAReason)
{
    const auto document = filled(2, 50);
    const QByteArray stored = bytes();
    document->estm(0).Name(1, Side::Estimate, "new");
    document->flags.Locked = true;
    EXPECT_EQ(document->file.DataPut(), Result::Failed);
    EXPECT_EQ(document->file.autoSave(), Result::Failed);
    document->file.FaceW();
    document->flags.Locked = false;
    document->flags.GFLAG = FileState::Damaged;
    EXPECT_EQ(document->file.DataPut(), Result::Failed);
    EXPECT_EQ(answers.told,
              (QStringList{"読取専用のため保存できません。", "データが破損しているため保存できません。"}));
    EXPECT_EQ(bytes(), stored);
}

TEST_F(Saves, KeepTheStateBeforeAsBackup)
{
    const auto document = filled(2, 50);
    const QByteArray before = bytes();
    document->estm(0).Name(1, Side::Estimate, "new");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(File::content("C:\\EST\\Backup.mit"), before);
    EXPECT_NE(bytes(), before);

    File::remove("C:\\EST\\Backup.mit");
    Folder::make("C:\\EST\\Backup.mit"); // cannot be written
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(answers.told, QStringList("C:\\EST\\Backup.mitに控えを作れません。保存は続けます。"));
}

TEST_F(Saves, LeaveOutSheetsWithoutLinesAndForgetThoseThatNoPanelShows)
{
    const auto document = filled(2, 0);
    EXPECT_EQ(document->file.DataFree(), "合計 (99.2%free)");
    for (int line = 1; line <= 2; ++line) {
        document->estm(0).Name(line, Side::Estimate, "line");
        document->estm(document->ItemPush(0, line)).Name(1, Side::Estimate, "below");
    }
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    const int room = freeBlocks(), shown = document->estm(0).son(2);
    for (int line = 1; line <= 2; ++line)
        document->estm(document->estm(0).son(line)).Name(1, Side::Estimate, "");
    document->Ewn(0).nephew = shown;
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(freeBlocks(), room + 2);
    EXPECT_EQ(document->estm(0).son(1), -1);
    EXPECT_EQ(document->estm(0).son(2), shown);
    EXPECT_FALSE(document->estm(0).dirty);
    const auto again = opened();
    EXPECT_FALSE(again->estm(0).hasSheetBelow(1) || again->estm(0).hasSheetBelow(2));
}

TEST_F(Saves, OfNewSheetsInAnOpenDocumentKeepItsApprovalsAndWidths)
{
    const auto first = filled(2, 100);
    first->cover.permits = {{7, QDate(2026, 4, 1)}};
    for (int column = 0; column < 8; ++column)
        first->estm(0).colW(column, 20);
    EXPECT_EQ(first->file.DataPut(), Result::Done);

    const auto document = opened(&answers);
    listed(*document);
    document->tree.expand(0);
    document->clearSheets(12);
    document->file.FatClear();
    EXPECT_EQ(document->tree.count(), 1);
    addSheets(*document, 1, "received");
    EXPECT_EQ(document->file.autoSave(), Result::Done);

    const auto again = opened(&answers);
    EXPECT_EQ(again->ex, 12);
    EXPECT_EQ(again->estm(0).numEnd(), 1);
    EXPECT_EQ(difference(listed(*again), listed(*document)), "");
    EXPECT_EQ(again->cover.permits.size(), 1);
    EXPECT_EQ(again->estm(0).colW(1), 20);
    EXPECT_EQ(answers.asked, QStringList());
}
