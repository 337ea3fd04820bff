#include "document/formats/format_file.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/values/sjis.h"
#include "shell/core/folders.h"

#include "home.h"
#include "print.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

using namespace basEstimate;

namespace {

const QString path = "C:\\EST\\NEW\\fiOrgn.mit"; // The folder's name is also the mark of an old layout.
constexpr auto estimate = DocumentKind::Estimate;

struct Formats : testing::Test {
    Home home;
    QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    int answer = Msg::noPressed, asked = 0;

    Formats()
    {
        Folder::makeAll("C:\\EST\\NEW");
        msgBoxReply = [this](const QString &, int, const QString &) {
            ++asked;
            return answer;
        };
    }
    ~Formats() override { msgBoxReply = {}; }

    static void write(QString text) { File::replace(path, Sjis::encode(text.replace("\n", "\r\n"))); }

    // Something of every section, and only what the file gives back.
    static PrintFormat ownFormat(const QString &name)
    {
        PrintFormat format = builtInFormat(firstUserFormat, estimate);
        format.Name = name;
        format.NumberFont = {};
        format.setStyle(0xD36D);
        format.TopMargin = Money(12.5);
        format.Measures[8] = 0.5;
        format.Honorific = "殿";
        format.HalvesRows = format.SkipZeroQuantity = true;
        format.FaceTitles += 8;
        format.FaceParts += FaceItem{{.Shown = 1, .X = -0.25, .Text = "電話, 内線"}, {.Spare = 7, .Text = "第*号"}};
        format.FaceParts[1].label.Font = {"ＭＳ ゴシック", 26, true, true, FontSpec::Underline::Double};
        format.FaceRules += FaceRule{1, 0, 3, 4, 50, 6, FaceRule::Solid, "枠", 0x8000000F, 5};
        format.FaceTexts = {{.Shown = 1, .Width = 80, .Text = "一行目\r\n二行目"}, {}};
        format.FaceImages = {{}, {1, 0, 1, 2, 30, 0, "ORG:社印.bmp", 1}};
        format.StampTexts = {"社長", "", "担当"};
        format.DetailTitles[2] = "規格";
        format.RowFill[1] = 0xEEEEEE;
        format.FaceSep = " ";
        format.CustCapText = "*, 様";
        format.ItemCapFont.italic = true;
        format.PrintEnable = "B";
        return format;
    }
    static QList<PrintFormat> someFormats()
    {
        return {builtInFormat(standardA4, estimate), builtInFormat(standardB5, estimate), ownFormat("甲"),
                ownFormat("乙")};
    }
};

}

TEST_F(Formats, WithoutAFileTheBuiltInOnesStandIn)
{
    const FormatSet set = pfLoad(path, estimate);
    ASSERT_EQ(set.formats.size(), 3);
    EXPECT_EQ(set.formats[0].Name, "標準A4");
    EXPECT_EQ(set.formats[1].Name, "標準B5");
    EXPECT_EQ(set.formats[2].Name, "指定用紙");
    EXPECT_EQ(set.formats[2].PaperSize, "");

    const PrintFormat a4 = pfGet(path, "A4").format;
    EXPECT_EQ(a4.FaceRules[0].Width, 250);
    EXPECT_EQ(a4.FaceParts[FaceItem::Title].label.X, 105);
    EXPECT_FALSE(a4.FaceParts[FaceItem::Title].value.Shown);
    EXPECT_EQ(a4.FaceParts[FaceItem::Site].label.Text, "工事場所");
    EXPECT_TRUE(a4.CondensesTexts);
    EXPECT_EQ(asked, 0);
}

TEST_F(Formats, WhatWasWrittenComesBack)
{
    pfPut(path, someFormats());
    const FormatSet set = pfLoad(path, estimate);
    ASSERT_EQ(set.formats.size(), 4);
    EXPECT_TRUE(set.whole);
    EXPECT_TRUE(set.formats[2] == ownFormat("甲"));
    EXPECT_EQ(set.formats[0].MainFont.name, "");
    EXPECT_EQ(pfGet(path, "甲").sequel, FoundFormat::More);
    EXPECT_EQ(pfGet(path, 3).sequel, FoundFormat::Last);
    EXPECT_TRUE(pfGet(path, 4).format.isEmpty());

    const QByteArray bytes = File::content(path);
    for (const char *expected : {"[Style]\r\n 20 \r\n-11411 \r\n 12.5 \r\n", "\r\n .5 \r\n", "\r\n-.25 \r\n",
                                 "[FaceTitle]\r\n 27            1 \r\n", "[StampData]\r\n 7 , 3 \r\n"})
        EXPECT_TRUE(bytes.contains(expected)) << expected;
}

TEST_F(Formats, ThreeBackupsAreKept)
{
    for (const char *name : {"1", "2", "3", "4", "5"}) {
        QList<PrintFormat> formats = someFormats();
        formats[2].Name = name;
        pfPut(path, formats);
    }
    EXPECT_EQ(pfGet(path.chopped(3) + "bak", 2).format.Name, "4");
    EXPECT_EQ(pfGet(path.chopped(3) + "bk3", 2).format.Name, "2");
}

TEST_F(Formats, AFileThatEndsEarlyIsNeverTakenForWhole)
{
    pfPut(path, someFormats());
    const QByteArray whole = File::content(path);
    for (const qsizetype length : {qsizetype(0), qsizetype(5), whole.indexOf("[Form]") + 200,
                                   whole.lastIndexOf("[Form]"), whole.lastIndexOf("[ItemCap]") + 16}) {
        File::replace(path, whole.left(length));
        asked = 0;
        const FormatSet set = pfLoad(path, estimate);
        EXPECT_FALSE(set.whole) << length;
        EXPECT_GE(set.formats.size(), 3);
        EXPECT_LE(asked, 1);
        EXPECT_EQ(File::size(path), length);
    }
}

TEST_F(Formats, TheBackupReplacesADamagedFileOnRequest)
{
    pfPut(path, someFormats());
    pfPut(path, someFormats());
    const QByteArray damaged = File::content(path).left(900);
    File::replace(path, damaged);
    answer = Msg::yesPressed;
    EXPECT_TRUE(pfLoad(path, estimate).whole);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(File::content("C:\\EST\\NEW\\fpOld.bak"), damaged);
}

TEST_F(Formats, WithoutABackupNothingIsOfferedAgainAndAgain)
{
    answer = Msg::yesPressed;
    for (const char *text : {"", "PRINT FORM Ex3:\n{A4}\n[Style]\n", "some other file"}) {
        write(text);
        asked = 0;
        EXPECT_FALSE(pfLoad(path, estimate).whole);
        EXPECT_EQ(asked, 1) << text;
    }
}

TEST_F(Formats, CountsFromTheFileSizeNothing)
{
    pfPut(path, someFormats());
    const QByteArray whole = File::content(path);
    File::replace(path, whole + "[Style]\r\n 40 \r\n" + QByteArray(" 1 \r\n").repeated(41) +
                            "[DetailTitle]\r\n 30 \r\n" + QByteArray("x\r\n").repeated(31));
    EXPECT_EQ(pfGet(path, 3).format.Measures[9], 0);
    EXPECT_EQ(asked, 0);

    File::replace(path, whole + "[Form]\r\n 32000  30 \r\n");
    EXPECT_EQ(pfGet(path, 3).sequel, FoundFormat::Damaged);
}

// Colours and handles of another program have stood in the place of widths.
TEST_F(Formats, AMeasureThatNoSheetHasCountsAsMissing)
{
    pfPut(path, someFormats());
    File::replace(path, File::content(path) +
                            "[FaceText]\r\n15\r\n1,20,30,1000000000,5,font,4000000000,0,0,0\r\n"
                            "text\r\n0\r\n0\r\n0\r\n16777215\r\n"
                            "[FaceLine]\r\n 1  8 \r\n1\r\n10\r\n20\r\n999999999\r\n0\r\n1\r\nline\r\n0\r\n");
    const PrintFormat format = pfGet(path, 3).format;
    EXPECT_EQ(format.FaceTexts.value(0),
              (PrintPart{.Shown = 1, .X = 20, .Y = 30, .Height = 5, .Text = "text", .Font = {.name = "font"}}));
    EXPECT_EQ(format.FaceRules.value(0).Width, 0);
    EXPECT_EQ(FontSpec{.ratio = 16777215}.wide(), 1);
}

TEST_F(Formats, AWeightPrintsBoldOnlyWhenItIsHeavy)
{
    pfPut(path, someFormats());
    const QByteArray whole = File::content(path);
    const std::pair<QByteArray, bool> cases[] = {
        {"0", false}, {"-1", true}, {"1", true}, {"400", false}, {"700", true}};
    for (const auto &[stored, bold] : cases) {
        File::replace(path, whole + "[FaceText]\r\n10\r\n1,0,0,0,0,font,9," + stored + ",0,0\r\n");
        EXPECT_EQ(pfGet(path, 3).format.FaceTexts.value(0).Font.bold, bold) << stored.data();
    }
}

TEST_F(Formats, OldFilesGiveTheirOneFormat)
{
    const QString rows = " 0  10  2  250 \n 160  10  0  250 \n 12  100  23  0 \n" +
                         QString(" 35  230  1  9 \n").repeated(24) + " 88  150  9  9 ";
    const QString style = " 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 \n";
    for (const QString printer : {"", "レーザー 1"}) {
        write("PRINT FORM NEW\n 1035" + style + rows + printer + "\n=== BA1U\n\n枠\n御見積\n");
        const FormatSet set = pfLoad(path, estimate);
        ASSERT_EQ(set.formats.size(), 3);
        EXPECT_EQ(set.formats[0].Name, "標準A4");
        const PrintFormat &old = set.formats[2];
        EXPECT_EQ(old.Printer, printer);
        EXPECT_EQ(old.PrinterSetup, "=== BA1U");
        EXPECT_EQ(old.FaceRules[0].Name, "上線");
        EXPECT_FALSE(old.FaceRules[1].Shown);
        EXPECT_EQ(old.FaceParts[1].label.Text, "御見積");
        EXPECT_EQ(old.FaceParts[1].label.Font.ratio, 4);
        EXPECT_TRUE(old.FaceParts[1].label.Font.bold);
        EXPECT_EQ(old.FaceParts[FaceItem::Later].value.Font.underline, FontSpec::Underline::Solid);
    }

    write("PRINT FORM\n 6" + style + QString(" 1 1 1 1\n").repeated(24));
    const PrintFormat oldest = pfGet(path, 2).format;
    EXPECT_EQ(oldest.style(), 8 + 16 + 32 + 64);
    EXPECT_EQ(oldest.TopMargin, 0);
    EXPECT_EQ(oldest.Measures[0], 7);

    write("PRINT FORM Ex\n[Form]\n28 4\n" + QString("5,6,2,9,12\n").repeated(28) + "[FaceName]\n3\n上\n下\n表題\n");
    const PrintFormat sections = pfGet(path, 2).format;
    EXPECT_EQ(sections.Name, "指定用紙");
    EXPECT_EQ(sections.FaceRules[1].Width, 9);
    EXPECT_EQ(sections.FaceParts[1].label.Text, "表題");
    EXPECT_EQ(sections.FaceParts[26].label.Font.size, 12);
    EXPECT_EQ(asked, 0);
}
