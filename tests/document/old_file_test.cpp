// Documents of size class 0. Their files are made here byte by byte, without the program's writers.
#include "documents.h"
#include "print.h"

#include "document/file/file_head.h"
#include "platform/values/sjis.h"
#include "shell/text/old_data.h"

#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

using testing::IsEmpty;

namespace {

enum class Stored { Pair, SavedPair, OneFile };

void put(QByteArray &file, int position, const QByteArray &bytes)
{
    file = file.leftJustified(position - 1 + bytes.size(), 0).replace(position - 1, bytes.size(), bytes);
}

QByteArray item(const QString &name, double cost, double amount, int lines = 0, int sector = 0)
{
    return (Sjis::encode(name) + '\xFE').leftJustified(32, 0) + basQuillon::MKDsub(cost) + basQuillon::MKDsub(amount) +
           char(lines) + basQuillon::MKIsub(qint16(sector));
}

QByteArray line(const QByteArray &texts, const QString &unit, float quantity, float price)
{
    return texts.leftJustified(65, 0) + (Sjis::encode(unit) + '\xFE').leftJustified(4, 0, true) +
           basQuillon::MKSsub(quantity) + basQuillon::MKSsub(price) + basQuillon::MKSsub(quantity) +
           basQuillon::MKSsub(price / 2);
}

struct OldDocuments : testing::Test, Documents {
    Answers answers;
    QByteArray cover, data;

    // Six lines. The first has a sheet of three lines, the second one of a single line, the last an amount of its own.
    void make(Stored layout)
    {
        cover = data = {};
        if (layout == Stored::Pair) {
            put(cover, 1, '\x06' + basQuillon::MKDsub(2000) + "\x62\x05\x03" + Sjis::encode(u"山田様") + '\xFF');
            put(cover, 131, Sjis::encode(u"新築工事") + '\xFE' + "left over");
            put(cover, 249, basQuillon::MKIsub(21));
            put(cover, 255, " 0");
            put(cover, 1209, basQuillon::MKDsub(1000));
            put(cover, 1793 + 180, Sjis::encode(u"鈴木"));
        }
        else {
            put(cover, 1, QByteArray("\xFF\0", 2) + basQuillon::MKDsub(2000) + basQuillon::MKDsub(1000));
            put(cover, 19, '\x06' + basQuillon::MKIsub(21));
            put(cover, 24, QByteArray("\x62\x05\x03") + "old text");
            put(cover, 257, Sjis::encode("28\r\r新築工事\r\r\r\r山田様" + QString(23, u'\r') + "鈴木\r"));
        }
        put(cover, 2049, item("仮設", 600, 1200, 3, 19) + item("基礎", 250, 500, 1, 20));
        put(cover, 2305, item("諸経費", 150, 300));
        put(data, 4609,
            line("a\xFFspec\xFEnote", "本", 2.5, 200) + line("b", "〃", 3, 200) + line("c\xFF\xFE", "式", 0, 100));
        put(data, 4865, line("d", "箇所", 5, 100));
        store(layout);
    }

    void store(Stored layout) const
    {
        for (const char *extension : {".mit", ".fc", ".dt"})
            tried([&] { File::remove(path + extension); });
        if (layout == Stored::OneFile)
            return File::replace(path + ".mit", cover + data.mid(cover.size()));
        File::replace(path + ".fc", cover);
        File::replace(path + ".dt", data);
    }

    QByteArray files() const
    {
        QByteArray all;
        for (const char *extension : {".mit", ".fc", ".dt"})
            all += File::exists(path + extension) ? File::content(path + extension) : QByteArray();
        return all;
    }
};

struct OldLayouts : OldDocuments, testing::WithParamInterface<Stored> {
    OldLayouts() { make(GetParam()); }
    QString coverPath() const { return path + (GetParam() == Stored::OneFile ? ".mit" : ".fc"); }
    QString dataPath() const { return path + (GetParam() == Stored::OneFile ? ".mit" : ".dt"); }
};

}

INSTANTIATE_TEST_SUITE_P(, OldLayouts, testing::Values(Stored::Pair, Stored::SavedPair, Stored::OneFile));

TEST_P(OldLayouts, Open)
{
    const auto document = opened(&answers);
    EXPECT_EQ(document->ex, 0);
    EXPECT_EQ(document->cover.issueDate, QDate(1998, 5, 3));
    const QStringList &fields = document->cover.Face;
    EXPECT_EQ(fields[Cover::Name] + fields[Cover::Customer] + fields[Cover::PersonInCharge], "新築工事山田様鈴木");
    EXPECT_EQ(document->cover.entry.decimals.estimate, "//0");
    EXPECT_EQ(document->estm(0).Name(6, Side::Estimate), "諸経費");
    EXPECT_EQ(document->Total(Side::Estimate), 2000);
    EXPECT_EQ(document->Total(Side::Cost), 1000);

    const clsEstData &sheet = document->estm(document->LinePush(0, 1));
    EXPECT_EQ(sheet.Name(1, Side::Estimate) + sheet.Form(1, Side::Estimate) + sheet.Note(1, Side::Estimate),
              "aspecnote");
    EXPECT_EQ(sheet.fUnit(2, Side::Cost), "本");
    EXPECT_EQ(sheet.LTotal(3, Side::Cost), 50) << "a lump sum counts once";
    EXPECT_EQ(document->Account(), Recalculation::Consistent);
    EXPECT_FALSE(document->file.isChanged());
    EXPECT_EQ(document->ItemPush(sheet.id, 1), -1);
    EXPECT_THAT(answers.told, IsEmpty());
}

TEST_P(OldLayouts, MoveLaterSheetsWhenOneGrows)
{
    const auto document = opened(&answers);
    clsEstData &sheet = document->estm(document->LinePush(0, 1));
    sheet.Name(4, Side::Estimate, "x" + QString(40, u'長'));
    sheet.Name(3, Side::Estimate, QString(40, u'長'));
    sheet.price(4, Side::Estimate, "1234.56");
    ASSERT_EQ(document->file.DataPut(), Result::Done);

    const QByteArray head = File::content(coverPath()), sheets = File::content(dataPath());
    EXPECT_EQ(head.left(2).toHex() + head.mid(18, 3).toHex(), "ff00061600");
    EXPECT_EQ(head.mid(2048 + 48, 3).toHex() + head.mid(2048 + 51 + 48, 3).toHex(), "041300011500");
    EXPECT_EQ(sheets.size(), 21 * 256);
    EXPECT_EQ(sheets.mid(4864, 1), "x");
    EXPECT_EQ(sheets.mid(5120, 85), data.mid(4864)) << "untouched, it keeps its bytes";
    const auto again = opened(&answers);
    const clsEstData &read = again->estm(again->LinePush(0, 1));
    EXPECT_EQ(read.Name(3, Side::Estimate), QString(32, u'長'));
    EXPECT_EQ(read.price(4, Side::Estimate).text(), "1234.5601");
    EXPECT_EQ(again->cover.Face, document->cover.Face);
}

TEST_F(OldDocuments, ShowAndSumFromTheStartWhatTheFileCanHold)
{
    make(Stored::OneFile);
    const auto document = opened(&answers);
    clsEstData &sheet = document->estm(document->LinePush(0, 1));
    sheet.price(1, Side::Estimate, "18,251,435");
    sheet.price(2, Side::Estimate, "=18251434+1");
    sheet.price(3, Side::Estimate, "900000000000000");
    document->rack.insert(sheet.id, 4, 1);
    sheet.fill(4, {{{.unit = "本", .peace = 1, .price = 18251435}, {.unit = "％", .peace = 5, .price = 100}}});
    for (const int line : {1, 2, 4})
        EXPECT_EQ(sheet.ePRICE(line, Side::Estimate).text(), "18251436") << line;
    sheet.price(1, Side::Cost, -1); // The file keeps no amounts, and this one is rounded down.
    document->Account();
    ASSERT_EQ(document->file.DataPut(), Result::Done);

    const auto again = opened(&answers);
    EXPECT_EQ(again->Account(), Recalculation::Consistent);
    for (const Side side : bothSides)
        EXPECT_EQ(again->Total(side), document->Total(side));
    EXPECT_THAT(answers.told, IsEmpty());
}

TEST_F(OldDocuments, CountTheirLumpSumsWhateverUnitTheCommonFormatNames)
{
    make(Stored::Pair);
    StoredEstimate document;
    document.flags.ColFix = true;
    document.flags.SetUnit = "一式";
    document.file.locate(path);
    document.file.FaceGet();
    document.file.FaceR();
    document.file.ItemGet();
    EXPECT_EQ(document.Account(), Recalculation::Consistent);
    EXPECT_EQ(document.Total(Side::Estimate), 2000);
}

TEST_P(OldLayouts, ReadBackEqualWhateverIsDone)
{
    RandomEdits random{unsigned(GetParam())};
    auto document = opened(&answers);
    for (int round = 0; round < 40; ++round) {
        for (int edit = 0; edit < 8; ++edit) {
            const int item = random.number(1, document->estm(0).numEnd());
            const int id = std::max(document->ItemPush(0, item), random.number(0, 1) ? document->LinePush(0, item) : 0);
            clsEstData &sheet = document->estm(id);
            const int line = random.number(1, sheet.numEnd() + 1);
            switch (random.number(0, 6)) {
            case 0: document->rack.remove(id, line, sheet.numEnd() > 1); break;
            case 1: document->rack.restore(id, line); break;
            default:
                document->rack.insert(id, line, 1);
                sheet.Name(line, Side::Estimate, "n" + random.text(10));
                if (id > 0) {
                    sheet.Unit(line, Side::Estimate, random.number(0, 1) ? "㎡" : "本");
                    sheet.peace(line, Side::Estimate, Money::ofRaw(random.number(1, 999) * 1000));
                    sheet.price(line, Side::Estimate, random.number(1, 99'999));
                }
            }
        }
        ASSERT_EQ(round % 2 ? document->file.autoSave() : document->file.DataPut(), Result::Done);
        EXPECT_FALSE(document->file.isChanged());
        auto again = opened(&answers);
        if (round % 4 != 3) // Otherwise unread sheets go on into the next round.
            continue;
        document->Account();
        again->Account();
        ASSERT_EQ(difference(listed(*again), listed(*document)), "") << round;
        document = opened(&answers);
    }
    EXPECT_THAT(answers.told + answers.asked, IsEmpty());
}

TEST_P(OldLayouts, AreLeftAloneWhenDamaged)
{
    const QString unreadable = "この見積書は読込みできない形式です。\r各種構成のバックアップから復元してください。";
    const QString inPart = "この見積書の基礎は一部破損しています\rこの見積書は修正できません。"
                           "\r各種構成のバックアップから復元してください。";
    const struct {
        std::function<void()> damage;
        QString told;
    } cases[] = {
        {[&] { cover.truncate(2310), data.clear(); }, unreadable},
        {[&] { cover.fill(0); }, unreadable},
        {[&] { data.chop(1); }, inPart},
        {[&] { put(cover, 2049 + 48, "\x04"); }, inPart}, // The first sheet reaches into the second.
        {[&] { put(data, 4865 + 72, "\xFF"); }, inPart},
    };
    for (const auto &c : cases) {
        make(GetParam());
        c.damage();
        store(GetParam());
        const QByteArray before = files();
        answers.told.clear();
        const auto document = opened(&answers);
        ASSERT_EQ(answers.told.size(), 1) << &c - cases;
        EXPECT_EQ(answers.told[0].replace("仮設", "基礎"), c.told) << &c - cases;
        listed(*document);
        EXPECT_EQ(document->file.DataPut(), Result::Failed);
        EXPECT_EQ(files(), before);
    }
}

TEST_P(OldLayouts, HaveCoversThatListsReadAndWrite)
{
    const QString before = listed(*opened()).section("cover ", -1);
    auto listedCover = FileHead::FaceRead(coverPath());
    ASSERT_TRUE(listedCover);
    EXPECT_EQ(listedCover->fields[Cover::Customer], "山田様");
    EXPECT_EQ(listedCover->rawSums, (BySide<Money>{2000, 1000}));
    EXPECT_EQ(listedCover->MidleEnd, 6);
    listedCover->fields[Cover::Name] = "複写";
    FileHead::FaceWrite(coverPath(), *listedCover);
    EXPECT_EQ(File::content(coverPath()).mid(18, 3).toHex(), "061500");
    EXPECT_EQ(opened()->cover.Face[Cover::Name], "複写");
    EXPECT_EQ(listed(*opened()).section("cover ", -1), before);

    File::replace(coverPath(), File::content(coverPath()).left(265));
    EXPECT_FALSE(FileHead::FaceRead(coverPath()));
}

TEST_P(OldLayouts, NeverReplaceWhatAnotherStationSaved)
{
    const auto here = opened(), there = opened();
    there->estm(there->LinePush(0, 2)).Name(1, Side::Estimate, "there");
    ASSERT_EQ(there->file.DataPut(), Result::Done);
    EXPECT_EQ(here->file.DataPut(), Result::Failed);
}

TEST_F(OldDocuments, KilledAtAnyMomentLeaveAPairThatBelongsTogether)
{
    make(Stored::Pair);
    RandomEdits random{1};
    const auto save = [&](StoredEstimate &document, int version) {
        for (const int item : {1, 2}) {
            clsEstData &sheet = document.estm(document.LinePush(0, item));
            sheet.raw().numEnd(0);
            for (int line = 1; line <= 1 + version * 5 % 11; ++line)
                sheet.Name(line, Side::Estimate, QString::number(version));
            document.estm(0).Name(item, Side::Estimate, QString::number(version));
        }
        return document.file.autoSave();
    };
    ASSERT_EQ(save(*opened(), 0), Result::Done);
    const auto expectWhole = [&] {
        const auto left = opened(&answers);
        for (const int item : {1, 2}) {
            const clsEstData &sheet = left->estm(std::max(left->LinePush(0, item), 0));
            for (int line = 1; line <= sheet.numEnd(); ++line)
                ASSERT_EQ(sheet.Name(line, Side::Estimate), left->estm(0).Name(1, Side::Estimate));
        }
    };
    Folder::make("C:\\EST\\DATA\\est\\.~MI1.fc"); // The sheets can be written, the cover cannot.
    EXPECT_EQ(save(*opened(&answers), 1), Result::Failed);
    expectWhole();
    Folder::remove("C:\\EST\\DATA\\est\\.~MI1.fc");
    for (int round = 0; round < 40 && !HasFailure(); ++round) {
        const auto document = opened();
        const QByteArray before = File::content(path + ".dt");
        const pid_t station = fork();
        if (station == 0)
            for (int version = 1000 * round + 2;; ++version)
                (void)save(*document, version);
        while (File::content(path + ".dt") == before && waitpid(station, nullptr, WNOHANG) == 0)
            usleep(50); // From here on the two files would differ.
        usleep(unsigned(round % 2 * random.number(0, 5000)));
        kill(station, SIGKILL);
        waitpid(station, nullptr, 0);
        expectWhole();
    }
    EXPECT_THAT(answers.told, IsEmpty());
}

TEST_F(OldDocuments, KeepTheOldestCoverUntilTheNewOneHasRoom)
{
    make(Stored::Pair);
    const QByteArray before = files();
    const auto document = opened(&answers);
    document->cover.Face[Cover::Remarks] = QString(1000, u'長');
    document->flags.FaceDirty = true;
    EXPECT_EQ(document->file.autoSave(), Result::Failed);
    EXPECT_EQ(files(), before);
}

TEST_F(OldDocuments, AreReadAgainAsJisPairs)
{
    make(Stored::Pair);
    put(cover, 2049 + 51, QByteArray("\x34\x70\0A\xFE", 5));
    put(data, 4865, QByteArray("\x42\x2D\0B\xFF", 5));
    store(Stored::Pair);
    const auto document = opened(&answers);
    clsEstData &sheet = document->estm(document->LinePush(0, 2));
    document->estm(0).Name(6, Side::Estimate, "changed");
    ASSERT_EQ(document->file.DataPut(), Result::Done); // What was not understood is not lost by that.

    sheet.price(1, Side::Estimate, 1);
    document->file.reload(sheet.id, Conversion::On);
    EXPECT_EQ(sheet.Name(1, Side::Estimate), "足B");
    EXPECT_EQ(document->Total(Side::Estimate), 2000);
    document->file.reload(0, Conversion::On);
    EXPECT_EQ(document->estm(0).Name(2, Side::Estimate), "基A");
    document->file.reload(0, Conversion::Off);
    EXPECT_EQ(document->estm(0).Name(6, Side::Estimate), "changed");
}

TEST_F(OldDocuments, AreMadeAnew)
{
    const auto document = created(0);
    document->file.ItemGet();
    ASSERT_EQ(document->rack.append(0), LineRack::Done);
    clsEstData &sheet = document->estm(document->ItemPush(0, 2));
    sheet.peace(1, Side::Estimate, 2);
    sheet.price(1, Side::Estimate, "=50*3");
    ASSERT_EQ(document->file.DataPut(), Result::Done);
    const auto again = opened(&answers);
    EXPECT_EQ(again->Account(), Recalculation::Consistent);
    EXPECT_EQ(again->Total(Side::Estimate), 300);
    again->tree.expand(0);
    EXPECT_EQ(again->tree.count(), 3) << "each line has an item";
}
