// Documents written and read again, and the bytes between.
#include "documents.h"

#include "document/file/file_head.h"
#include "platform/values/sjis.h"
#include "shell/core/look.h"

#include <gmock/gmock.h>

namespace {

struct SizeClasses : testing::TestWithParam<int>, Documents {};

}

TEST_P(SizeClasses, WhatIsWrittenReadsBackEqual)
{
    RandomEdits random{unsigned(GetParam())};
    auto document = created(GetParam());
    Answers answers;
    document->messages = &answers;
    for (int field = 1; field <= Cover::fields; ++field)
        document->cover.Face[field] = random.text(14);
    document->cover.issueDate = QDate(2026, 4, 1);
    for (int i = 0; i < 26; ++i)
        document->cover.permits += Permit{i, QDate(2026, 1, 1).addDays(i)};

    RandomEdits::addParts(*document, 3);

    for (int round = 0; round < 12; ++round) {
        random.edit(*document, 60);
        answers.told.clear(); // Some edits are refused.
        const QString before = listed(*document);
        ASSERT_EQ(document->file.DataPut(), Result::Done);
        EXPECT_EQ(difference(listed(*document), before), "");
        for (int id = 0; id <= document->UboundEstm(); ++id)
            EXPECT_FALSE(document->estm(id).dirty);

        const QByteArray file = File::content(path + ".mit");
        EXPECT_TRUE(FileHead::isWhole(file));
        EXPECT_FALSE(FileHead::isWhole(file.first(file.size() / 2)));

        const auto again = opened(&answers);
        ASSERT_EQ(difference(listed(*again), before), "") << round;
        EXPECT_EQ(again->Total(Side::Estimate), document->Total(Side::Estimate));
        EXPECT_EQ(again->cover.issueDate, QDate(2026, 4, 1));
        ASSERT_EQ(again->cover.permits.size(), 26);
        EXPECT_EQ(again->cover.permits[25].regdate, QDate(2026, 1, 26));
        EXPECT_EQ(answers.told, QStringList());
    }
    EXPECT_EQ(answers.asked, QStringList());
}

INSTANTIATE_TEST_SUITE_P(, SizeClasses, testing::Values(2, 4, 8, 11, 12, 18, 24));

namespace {

struct DocumentFiles : testing::Test, Documents {
    Answers answers;

    QByteArray bytes() const { return File::content(path + ".mit"); }
};

}

TEST_F(DocumentFiles, HaveTheirFixedPlaces)
{
    auto document = created(2);
    clsEstData &items = document->estm(0);
    items.Name(1, Side::Estimate, "仮設");
    items.Unit(1, Side::Estimate, "本");
    items.peace(1, Side::Estimate, Money(3));
    items.price(1, Side::Estimate, "12.34569");
    items.Note(1, Side::Cost, "a\tb\r");
    document->cover.Face[1] = "工事";
    document->cover.Face[2] = "M70000";
    document->cover.issueDate = QDate(2026, 4, 1);
    document->cover.permits = {{300, QDate(2026, 4, 2)}};
    document->layout.window = {100000, -5, 9000, 8000};
    ASSERT_EQ(document->file.DataPut(), Result::Done);

    const QByteArray file = bytes();
    // mark, class, totals of 37 and 0, date, codes, numbers, place, version
    EXPECT_EQ(file.first(18).toHex(' '), "ff 02 00 00 00 00 00 00 14 86 00 00 00 00 00 00 00 00");
    EXPECT_EQ(file.mid(22, 12).toHex(' '), "00 7e 04 01 2f 2f 30 2f 2f 30 20 31");
    EXPECT_EQ(file.mid(34, 13).toHex(' '), "01 70 11 00 00 00 00 00 00 a0 86 01 00");
    EXPECT_EQ(file.mid(256, 12), QByteArray::number(Cover::fields) + "\r\r" + Sjis::encode(u"工事") + "\rM70");
    EXPECT_EQ(file.mid(2096, 8).toHex(' '), "ff 7f fb ff 28 23 40 1f"); // what 16 bits cannot hold is cut
    EXPECT_EQ(file.mid(2171, 7).toHex(' '), "50 00 2c 01 7e 04 02");
    EXPECT_EQ(file.mid(2304, 3).toHex(' '), "ff 00 00");
    EXPECT_TRUE(
        file.mid(2560).startsWith("\x89\xBC\x90\xDD\t\t\x96\x7B\t3\t12.3456\t37\t\t\t\t\t\t0\t0\t0\ta b \t\r\r\r"));
}

TEST_F(DocumentFiles, KeepReservedBytesAndTheSettingsOfOthers)
{
    ASSERT_EQ(created(2)->file.DataPut(), Result::Done);
    QByteArray changed = bytes();
    changed.replace(21, 1, "a").replace(59, 3, "bcd").replace(70, 5, "spare");
    File::replace(path + ".mit", changed);
    const auto document = opened();
    document->estm(0).Name(1, Side::Estimate, "x");
    ASSERT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(bytes().mid(21, 1) + bytes().mid(59, 3) + bytes().mid(70, 5), "abcdspare");
}

// A class of one sector: cells over several blocks, and texts that end before, at and behind the end of a block.
TEST_F(DocumentFiles, SplitCellsAnywhere)
{
    auto document = created(1);
    ASSERT_EQ(document->file.DataPut(), Result::Done);
    for (int length = 180; length < 300; ++length) {
        document->estm(0).Name(1, Side::Estimate, QString("工").repeated(length % 7) + QString(length, u'x'));
        document->estm(0).Name(2, Side::Estimate, length % 3 ? "last" : "");
        ASSERT_EQ(document->file.DataPut(), Result::Done);
        ASSERT_EQ(difference(listed(*opened()), listed(*document)), "") << length;
    }
}

TEST_F(DocumentFiles, LeaveOutCoverFieldsOnlyWhenToldTo)
{
    auto document = created(2);
    document->messages = &answers;
    document->cover.Face[1] = "old";
    ASSERT_EQ(document->file.DataPut(), Result::Done);

    for (int field = 1; field <= Cover::fields; ++field)
        document->cover.Face[field] = QString(40, u'長');
    answers.yes = false;
    EXPECT_EQ(document->file.DataPut(), Result::Failed);
    EXPECT_EQ(opened()->cover.Face[1], "old");
    answers.yes = true;
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_EQ(answers.asked, QStringList(2, "表紙ﾃﾞｰﾀの22番目以降が書込みできません\r以降を削除しますか\r「" +
                                                QString(20, u'長') + "…」"));
    const auto again = opened();
    EXPECT_EQ(again->cover.Face[21], QString(40, u'長'));
    for (int field = 22; field <= Cover::fields; ++field)
        EXPECT_EQ(again->cover.Face[field], "");
}

TEST_F(DocumentFiles, KeepCoverFieldsBeyondTheUsualOnes)
{
    const auto document = created(2);
    document->cover.extendTo(30);
    document->cover.Face[30] = "thirty";
    ASSERT_EQ(document->file.DataPut(), Result::Done);
    ASSERT_EQ(opened()->file.DataPut(), Result::Done);
    EXPECT_EQ(opened()->cover.Face, document->cover.Face);

    File::replace(path + ".mit", bytes().replace(256, 2, "99"));
    EXPECT_EQ(opened()->cover.maxFaces(), 30);
}

TEST_F(DocumentFiles, OfTwentySevenFieldsHaveNoFourth)
{
    QStringList fields(28);
    for (int field = 1; field < fields.size(); ++field)
        fields[field] = QString::number(field);
    QByteArray file(BlockFile::headSize, 0);
    FileHead::putFields(file, fields);
    const QStringList read = FileHead::coverFields(file);
    EXPECT_EQ(read.size(), Cover::fields + 1);
    EXPECT_EQ(read.mid(3, 3), (QStringList{"3", "", "4"}));
    EXPECT_EQ(read[28], "27");
}

TEST_F(DocumentFiles, APaymentIsKnownUntilAnOlderProgramChangesTheAmounts)
{
    const Payments bill{.total = 3'300'000, .before = 1'100'000, .paid = 1'100'000, .elsewhere = 600'000};
    ListedCover cover{.fields = QStringList(Cover::fields + 1), .ex = 1, .givenOut = 400'000};
    cover.agree(bill);
    QByteArray file = FileHead::withCover({}, cover);
    EXPECT_EQ(FileHead::coverIn(file)->payments(), bill);
    EXPECT_EQ(FileHead::coverIn(file)->givenOut, Money(400'000));
    cover.fields[Cover::Received] = "1100000";
    FileHead::putFields(file, cover.fields);
    EXPECT_EQ(FileHead::coverIn(file)->payments().open(), 2'200'000);
}

TEST_F(DocumentFiles, APartIsAgreedOnUntilAnOlderProgramChangesTheAmounts)
{
    const Payments part{.total = 907'783, .later = 607'783};
    const auto fileWith = [&](const Payments &now) {
        ListedCover cover{.fields = QStringList(Cover::fields + 1), .ex = 1};
        cover.agree(now);
        cover.agreed = part;
        return FileHead::withCover({}, cover);
    };
    const Payments cut = part.withTotal(200'000);
    EXPECT_EQ(std::tuple(FileHead::coverIn(fileWith(cut))->payments(), FileHead::coverIn(fileWith(cut))->agreed),
              std::tuple(cut, part));
    for (const Payments &since : {cut.withTotal(907'783), cut.withOpen(150'000), cut.withReceived(1000).withOpen(0)})
        EXPECT_EQ(FileHead::coverIn(fileWith(since))->agreed, since);
}

TEST_F(DocumentFiles, CoversAreReadAndWrittenWithoutTheSheets)
{
    EXPECT_NE(tried([&] { FileHead::FileLock(path + ".mit", 255); }), 0);
    EXPECT_FALSE(File::exists(path + ".mit"));
    File::replace(path + ".fc", QByteArray(256, 'x'));
    FileHead::FileLock(path + ".fc", 255);
    EXPECT_EQ(File::content(path + ".fc"), QByteArray(256, 'x'));

    ListedCover cover{.fields = QStringList(Cover::fields + 1),
                      .issueDate = QDate(2026, 4, 1),
                      .rawSums = {Money(1000), Money(-2)},
                      .ex = 4};
    cover.fields[28] = "髙橋";
    const auto before = created(4);
    before->estm(0).Name(1, Side::Estimate, "仮設");
    ASSERT_EQ(before->file.DataPut(), Result::Done);
    FileHead::FaceWrite(path + ".mit", cover);
    const auto document = opened(&answers);
    EXPECT_EQ(document->ex, 4);
    EXPECT_EQ(document->estm(0).numEnd(), 1);
    document->estm(0).Name(1, Side::Estimate, "足場");
    ASSERT_EQ(document->file.DataPut(), Result::Done);

    cover.fields[1] = "件名";
    FileHead::FaceWrite(path + ".mit", cover);
    FileHead::FileLock(path + ".mit", 255);
    EXPECT_EQ(quint8(bytes()[22]), 255);
    const auto read = FileHead::FaceRead(path);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->fields, cover.fields);
    EXPECT_EQ(read->issueDate, cover.issueDate);
    EXPECT_EQ(read->rawSums, cover.rawSums);
    EXPECT_EQ(opened()->estm(0).Name(1, Side::Estimate), "足場");
    EXPECT_EQ(answers.told, QStringList());
}

TEST_F(DocumentFiles, BringBackTheLayoutAsFarAsItFits)
{
    auto document = created(2);
    Layout &layout = document->layout;
    layout.window = {3000, 2000, 12000, 9000};
    layout.mdiFace = {500, 600, 20000, 5000};
    layout.amountPos = 3;
    layout.mnuAmount = false;
    layout.mnuTreeOn = true;
    layout.ColFore = {0x112233, 0x8000000F};
    layout.madoScale = 1.25;
    document->Ewn(-1).mds = 7;
    document->estm(0).colW(0, 30);
    document->flags.SameUnit = "同上";
    document->flags.NumberSkip = true;
    ASSERT_EQ(document->file.DataPut(), Result::Done);

    const auto again = std::make_unique<StoredEstimate>();
    Layout &read = again->layout;
    read.screen = {0, 0, 20000, 2400};
    read.client = {0, 0, 11000, 8000};
    again->file.EstFile = path;
    again->file.FaceGet();
    again->file.FaceR();
    EXPECT_EQ(read.window.left, 3000);
    EXPECT_EQ(read.window.top, 0); // beyond the screen
    EXPECT_EQ(read.window.width, 12000);
    EXPECT_EQ(read.mdiFace.width, 10500);
    EXPECT_TRUE(read.mnuTreeOn);
    EXPECT_EQ(read.ColFore, (BySide<Color>{0x112233, look.ForeColors[1]}));
    EXPECT_EQ(read.madoScale, 1.25f);
    EXPECT_EQ(again->Ewn(-1).mds, 1);
    EXPECT_EQ(again->estm(0).colW(0), 4);
    EXPECT_EQ(again->flags.SameUnit, "同上");
    EXPECT_TRUE(again->flags.NumberSkip);

    const auto underFixedFormat = std::make_unique<StoredEstimate>();
    underFixedFormat->flags.ColFix = true;
    underFixedFormat->file.EstFile = path;
    underFixedFormat->file.FaceGet();
    underFixedFormat->file.FaceR();
    EXPECT_TRUE(underFixedFormat->layout.mnuTreeOn);
}
