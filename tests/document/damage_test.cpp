// Damaged and hostile files: told, never a crash, a hang or a silent loss.
#include "documents.h"

#include "document/file/block_file.h"

#include <ctime>
#include <fstream>
#include <gmock/gmock.h>
#include <iostream>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::ResultOf;

namespace {

struct Damage : testing::Test, Documents {
    Answers answers;

    QByteArray bytes() const { return File::content(path + ".mit"); }

    void put(const QByteArray &file) const
    {
        File::remove(path + ".mit");
        File::binary(path + ".mit").put(1, file);
    }

    // Line 1 leads to a sheet that leads to another; line 2 to one more. Their blocks: 2, 1 and 3.
    QByteArray threeSheets(int sizeClass = 1) const
    {
        auto document = created(sizeClass);
        document->estm(0).Name(1, Side::Estimate, "a");
        document->estm(0).Name(2, Side::Estimate, "b");
        const int first = document->ItemPush(0, 1);
        document->estm(first).Name(1, Side::Estimate, "a1");
        document->estm(document->ItemPush(first, 1)).Name(1, Side::Estimate, "a11");
        document->estm(document->ItemPush(0, 2)).Name(1, Side::Estimate, "b1");
        EXPECT_EQ(document->file.DataPut(), Result::Done);
        return bytes();
    }

    static auto startsWith(const QString &text)
    {
        return ResultOf([text](const QString &told) { return told.startsWith(text); }, true);
    }

    static BySide<Money> totals(const StoredEstimate &document)
    {
        return {document.Total(Side::Estimate), document.Total(Side::Cost)};
    }

    // As a lost sector or a broken transfer leaves a file: cut short, or with a run of zeros or of anything.
    static void loseBytes(QByteArray &file, RandomEdits &random)
    {
        const int kind = random.number(0, 2);
        const int from = random.number(kind == 0 ? 1 : BlockFile::headSize, int(file.size()) - 1);
        if (kind == 0)
            return file.truncate(from);
        for (int at = from, end = qMin(from + random.number(12, 600), int(file.size())); at < end; ++at)
            file[at] = char(kind == 1 ? 0 : random.number(0, 255));
    }

    static void link(QByteArray &file, int block, int next) { file[BlockFile::headSize + block] = char(next); }

    static void damage(QByteArray &file, RandomEdits &random)
    {
        const auto place = [&] {
            return qMin(random.number(0, 2) ? random.number(2304, int(file.size())) : random.number(0, 2600),
                        int(file.size()) - 1);
        };
        for (int change = random.number(1, 12); change > 0; --change) {
            const int from = place(), to = place();
            switch (random.number(0, 6)) {
            case 0: file.truncate(random.number(2600, int(file.size()))); break;
            case 1: file.replace(to, 30, file.mid(from, 30)); break;
            case 2: file[2304 + random.number(0, 60)] = char(random.number(0, 60)); break;
            case 3: file[to] = "\t\r<\xFF\xFE\0 0A=%"[random.number(0, 11)]; break;
            case 4: file.insert(to, file.mid(from, random.number(1, 300))); break;
            default: file[to] = char(random.number(0, 255));
            }
        }
    }

    void damageAtRandom(int seed)
    {
        RandomEdits random{unsigned(seed)};
        std::vector<QByteArray> whole;
        for (const int sizeClass : {1, 2, 8, 11, 12}) {
            auto document = created(sizeClass);
            if (sizeClass % 10 == 2)
                RandomEdits::addParts(*document, 1);
            random.edit(*document, 120);
            ASSERT_EQ(document->file.DataPut(), Result::Done);
            whole.push_back(bytes());
        }
        for (int round = 0; round < 50 && !HasFailure(); ++round) {
            QByteArray file = whole[size_t(random.number(0, int(whole.size()) - 1))];
            damage(file, random);
            put(file);
            const std::clock_t began = std::clock(); // of this process alone, however busy the machine
            const auto document = opened(&answers);
            listed(*document);
            if (round % 2) {
                document->Account();
                for (int sheet = 0; sheet <= document->UboundEstm(); ++sheet)
                    document->estm(sheet).dirty = !document->estm(sheet).missing && !document->estm(sheet).NonUse();
            }
            if (!document->flags.Locked && document->file.DataPut() == Result::Done) {
                EXPECT_EQ(difference(listed(*opened(&answers)), listed(*document)), "") << round;
            }
            EXPECT_LT((std::clock() - began) / CLOCKS_PER_SEC, 10) << round;
            if (HasFailure())
                std::ofstream("damaged.mit", std::ios::binary).write(file.constData(), file.size());
        }
    }
};

}

TEST_F(Damage, IsToldWhereItIs)
{
    const QByteArray whole = threeSheets();
    const auto told = [&](const QByteArray &file) {
        put(file);
        answers.told.clear();
        const auto document = opened(&answers);
        EXPECT_EQ(document->file.isWhole(), DocumentFile::isWhole({file, {}})) << "printed, but not copied";
        listed(*document);
        return answers.told;
    };
    EXPECT_THAT(told(whole), IsEmpty());
    EXPECT_THAT(told(whole.first(2560 + 3 * 256)),
                ElementsAre(startsWith("この見積書「」の明細書は一部破損しています")));
    EXPECT_THAT(told(whole.first(2560 + 256)), ElementsAre(startsWith("この見積書「」の明細書は一部破損しています")));
    for (const int size : {2560 + 2, 2400})
        EXPECT_THAT(told(whole.first(size)), ElementsAre(startsWith("この見積書「」の内訳書は一部破損しています")));

    QByteArray file;
    for (const int sizeClass : {0, 10, 20, 130, 255}) {
        file = whole;
        file[1] = char(sizeClass);
        EXPECT_THAT(told(file), ElementsAre(startsWith("この見積書は読込みできない形式です。"))) << sizeClass;
    }
    EXPECT_THAT(told(whole.first(280)),
                ElementsAre(startsWith("この見積書は読込みできない形式です。"))); // within the cover
    file = whole;
    link(file, 8, 7);
    link(file, 9, 7);
    EXPECT_THAT(told(file), ElementsAre("ファットが破損している可能性があります。\rこの見積書は修正できません。"
                                        "\r各種構成のバックアップから復元してください。"));
}

TEST_F(Damage, ShowsNothingOfTheDocumentBefore)
{
    QByteArray file = threeSheets();
    const auto document = opened(&answers);
    file[1] = 10;
    put(file);
    document->InitAll(); // its window opens the next one
    document->file.FaceGet();
    document->file.ItemGet();
    EXPECT_EQ(document->estm(0).Name(1, Side::Estimate), "");
    EXPECT_TRUE(document->flags.Locked);
}

// Older versions could give back the blocks of sheets that were still there.
TEST_F(Damage, BlocksThatCountAsFreeStayWithTheirSheets)
{
    QByteArray file = threeSheets();
    link(file, 2, 0);
    link(file, 1, 0);
    put(file);
    const auto document = opened(&answers);
    document->estm(0).Name(3, Side::Estimate, "c");
    document->estm(document->ItemPush(0, 3)).Name(1, Side::Estimate, "c1");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    const auto again = opened(&answers);
    const int first = again->LinePush(0, 1);
    EXPECT_EQ(again->estm(first).Name(1, Side::Estimate), "a1");
    EXPECT_EQ(again->estm(again->LinePush(first, 1)).Name(1, Side::Estimate), "a11");
    EXPECT_EQ(again->estm(again->LinePush(0, 3)).Name(1, Side::Estimate), "c1");
    EXPECT_THAT(answers.told, IsEmpty());
}

// Some programs left zeros in the texts that they filled in, and disks in the blocks that they lost.
TEST_F(Damage, BehindZerosTheRestIsStillRead)
{
    QByteArray file = threeSheets();
    auto document = opened();
    document->cover.Face[1] = "one?";
    document->cover.Face[2] = "two";
    document->estm(0).Name(1, Side::Estimate, "a?");
    ASSERT_EQ(document->file.DataPut(), Result::Done);
    file = bytes();
    for (const char *text : {"one?", "a?"})
        file[file.indexOf(text) + qsizetype(strlen(text)) - 1] = 0;
    put(file);
    document = opened(&answers);
    EXPECT_EQ(document->cover.Face[1], "one");
    EXPECT_EQ(document->cover.Face[2], "two");
    EXPECT_EQ(document->estm(0).Name(1, Side::Estimate), "a");
    EXPECT_EQ(document->estm(0).Name(2, Side::Estimate), "b");
    EXPECT_THAT(answers.told, IsEmpty());
}

TEST_F(Damage, OfLinksIsRemovedOnlyWhenToldTo)
{
    QByteArray file = threeSheets();
    file.replace(file.indexOf("\t01//0", 2560 + 2 * 256) + 1, 2, "02"); // leads back to where it comes from
    put(file);
    for (const bool yes : {false, true}) {
        const auto document = opened(&answers);
        const int below = document->LinePush(0, 1);
        ASSERT_LT(document->LinePush(below, 1), 0);
        document->estm(below).Name(1, Side::Estimate, "new");
        answers.yes = yes;
        answers.asked.clear();
        EXPECT_EQ(document->file.DataPut(), Result::Done);
        EXPECT_THAT(answers.asked, ElementsAre(testing::ResultOf(
                                       [](const QString &text) {
                                           return text.startsWith("データ異常につき下位項を削除します\rnew ｢02//0");
                                       },
                                       true)));
        EXPECT_EQ(document->estm(below).LSec(1), yes ? 0 : 2);
    }
}

TEST_F(Damage, TwoLinesToOneSheetBecomeTwoSheets)
{
    QByteArray file = threeSheets();
    const qsizetype at = file.indexOf("\t03//0", 2560);
    file.replace(at + 1, 2, "02");
    put(file);
    const auto document = opened(&answers);
    const int one = document->LinePush(0, 1), other = document->LinePush(0, 2);
    EXPECT_EQ(document->estm(other).Name(1, Side::Estimate), "a1");
    document->estm(one).Name(1, Side::Estimate, "changed");
    EXPECT_EQ(document->file.DataPut(), Result::Done);
    const auto again = opened(&answers);
    EXPECT_EQ(again->estm(again->LinePush(0, 1)).Name(1, Side::Estimate), "changed");
    EXPECT_EQ(again->estm(again->LinePush(0, 2)).Name(1, Side::Estimate), "a1");
    EXPECT_THAT(answers.told, IsEmpty());
}

// A sheet that was stored for more or fewer parts than there are now is read as it was, and then written as it is.
TEST_F(Damage, OfPartMarksLosesNoCells)
{
    const QByteArray whole = threeSheets();
    for (const QByteArray attributes : {"02//000B", "02//000b02"}) {
        const qsizetype at = whole.indexOf("\t02//0", 2560) + 1, usual = strlen("02//0");
        QByteArray file = whole;
        file.replace(at, usual, attributes);
        put(file.remove(file.indexOf('\0', at), attributes.size() - usual)); // The other blocks stay where they are.
        const auto document = opened(&answers);
        const int sheet = document->LinePush(0, 1), below = document->LinePush(sheet, 1);
        document->estm(sheet).Name(1, Side::Cost, "cost");
        document->estm(below).Name(1, Side::Cost, "cost below");
        EXPECT_EQ(document->file.DataPut(), Result::Done);
        EXPECT_EQ(difference(listed(*opened(&answers)), listed(*document)), "") << attributes.toStdString();
    }
}

// Else lines would take a mark that is another one when the document is read again.
TEST_F(Damage, OfTheDittoMarkBringsBackTheUsualOne)
{
    const QByteArray whole = threeSheets();
    struct {
        const char *stored, *mark;
    } const cases[] = {
        {"\x93\xAF      ", "同"},
        {"12345678", "〃"},
        {"\xF0"
         "1\x91\xCC\x91\xCC\x91\xCC",
         "〃"},
    };
    for (const auto &c : cases) {
        put(QByteArray(whole).replace(2160, 8, c.stored));
        EXPECT_EQ(opened()->flags.SameUnit, c.mark);
    }
}

// A cover that holds a total is no new document. What is damaged is neither counted nor saved.
TEST_F(Damage, OfAnyKindLeavesTheTotalsAlone)
{
    const int first = qEnvironmentVariableIntValue("DAMAGE_SEED");
    int refused = 0;
    for (int seed = first; seed < first + 100 && !HasFailure(); ++seed) {
        RandomEdits random{unsigned(seed)};
        auto document = created(seed % 3 ? seed % 3 : 11);
        random.edit(*document, random.number(20, 150));
        document->Account();
        ASSERT_EQ(document->file.DataPut(), Result::Done);
        const BySide<Money> before = totals(*opened());
        QByteArray file = bytes();
        loseBytes(file, random);
        put(file);

        document = opened(&answers);
        document->Account();
        document->estm(0).Note(1, Side::Estimate, "変更");
        if (document->flags.Locked) {
            ++refused;
            continue;
        }
        EXPECT_EQ(totals(*document), before) << seed;
        EXPECT_EQ(document->file.DataPut(), Result::Done) << seed;
        document = opened(&answers);
        EXPECT_FALSE(document->flags.Locked) << seed;
        document->Account();
        EXPECT_EQ(totals(*document), before) << seed;
        if (HasFailure())
            std::ofstream("damaged.mit", std::ios::binary).write(file.constData(), file.size());
    }
    EXPECT_LT(refused, 80);
}

// Documents changed at random: whatever opens must also calculate, save and read back.
// The same seeds each time; DAMAGE_SEED=n starts at another.
TEST_F(Damage, AtRandomNeverCrashesOrHangs)
{
    const int first = qEnvironmentVariableIntValue("DAMAGE_SEED");
    for (int seed = first; seed < first + 40 && !HasFailure(); ++seed) {
        std::cout << "DAMAGE_SEED=" << seed << std::endl; // known even after a crash
        damageAtRandom(seed);
    }
}
