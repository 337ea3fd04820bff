#include "shell/core/company.h"
#include "shell/files/byte_lines.h"
#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"

#include "home.h"
#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <random>

using namespace basQuillon;

static QByteArray bytes(const char *hex)
{
    return QByteArray::fromHex(hex);
}

TEST(OldNumbers, Reals)
{
    EXPECT_EQ(MKSsub(1), bytes("00000081"));
    EXPECT_EQ(MKSsub(-1), bytes("00008081"));
    EXPECT_EQ(MKDsub(0.5), bytes("0000000000000080"));
    EXPECT_EQ(MKDsub(0), QByteArray(8, '\0'));
    EXPECT_EQ(CVSsub(bytes("00000081")), 1);
    EXPECT_EQ(CVDsub(QByteArray(8, '\0')), 0);
    EXPECT_EQ(CVDsub(bytes("0102030405060700")), 0);
    EXPECT_EQ(CVDsub(bytes("00")), 0);
    EXPECT_EQ(tried([] { MKDsub(1e50); }), 6);
    EXPECT_EQ(tried([] { MKDsub(1e-50); }), 6);

    std::mt19937_64 random(5);
    for (int i = 0; i < 10000; ++i) {
        const double number = double(qint64(random()) >> (random() % 63)) / 10000;
        ASSERT_EQ(CVDrec(MKDsub(number)), number);
        ASSERT_EQ(CVSsub(MKSsub(float(number))), float(number));
    }
}

TEST(OldNumbers, WholeNumbersAndDates)
{
    EXPECT_EQ(MKIsub(-2), bytes("FEFF"));
    EXPECT_EQ(MKLsub(0x01020304), bytes("04030201"));
    EXPECT_EQ(CVIsub(bytes("FEFF")), -2);
    EXPECT_EQ(CVIsub(bytes("FE")), 0);
    EXPECT_EQ(CVLsub(bytes("04030201")), 0x01020304);

    EXPECT_EQ(Byte2Date(bytes("620503")), "1998/05/03");
    EXPECT_EQ(Byte2Date(bytes("640101")), "2000/01/01");
    EXPECT_EQ(Byte2Date(bytes("000000")), "    /  /  ");
    EXPECT_EQ(Byte2Date(bytes("6205")), "");
    EXPECT_EQ(Date2Byte("2001/02/03"), bytes("650203"));
    EXPECT_EQ(Date2Byte(QDate(2024, 4, 1)), bytes("7C0401"));
    EXPECT_EQ(Date2Byte("そのうち"), bytes("000000"));
    EXPECT_EQ(Date2Byte(""), bytes("000000"));
}

TEST(OldTexts, BecomeTexts)
{
    const QScopedValueRollback saved(company);
    for (int i = 0; i < 24; ++i)
        company.DosCodeTable[1][i] = 0xF780 + i;

    // clang-format off
    const struct { const char *hex, *text; } cases[] = {
        {"616263FFFF61", "abc"}, {"6162FE63FF", "ab"}, {"8560", "A"}, {"85E4", "ｶﾞ"}, {"85AF61", "ｱa"}, {"859B", "~"},
        {"95\x35" "C", "表"}, {"955C85AF", "表ｱ"},
        {"B1B2", "ｱｲ"}, {"FF", ""}, {"", ""}, {"619", ""},
    };
    // clang-format on
    for (const auto &[hex, text] : cases)
        if (QByteArray(hex).size() % 2 == 0) {
            EXPECT_EQ(nvCnv(bytes(hex)), text) << hex;
        }
    EXPECT_EQ(nvCnv(bytes("EBA1")), Sjis::decode(bytes("F780")));
    EXPECT_EQ(nvCnv(bytes("EBB8")), Sjis::decode(bytes("F797")));

    for (const QString &text : {HalfAscii, HalfKana, HalfVoiced}) { // every old half-width character
        const QByteArray old = text == HalfAscii ? Pc98Ascii : text == HalfKana ? Pc98Kana : Pc98Voiced;
        EXPECT_EQ(nvCnv(old), text);
    }

    EXPECT_EQ(nvCnv(bytes("004130210A0A61"), -1), QString("A亜") + "\n\n");
    EXPECT_EQ(CutFE(bytes("61FE62FF")), "a");
    EXPECT_EQ(CutFF(bytes("61FF62")), "a");
    EXPECT_EQ(CutFF(bytes("0161FF")), "");
    QString text;
    EXPECT_EQ(CleanOldText(bytes("0041004207003021"), text), 7);
    EXPECT_EQ(text, "AB");
}

TEST(ByteLines, AreReadWhateverTheirLength)
{
    Home home;
    Folder::makeAll("C:\\EST");
    const QByteArray longLine(5000, 'x');
    File::replace("C:\\EST\\a.txt", "abc\r\n\x85\x60\r\n" + longLine + "\rlast");
    File file = File::binary("C:\\EST\\a.txt", File::Read);
    QString line;
    nLineInput(file, line);
    EXPECT_EQ(line, "abc");
    EXPECT_EQ(file.position(), 6);
    EXPECT_EQ(GetLine(file), "A");
    QByteArray raw;
    nLineInput(file, raw);
    EXPECT_EQ(raw, longLine);
    nLineInput(file, line);
    EXPECT_EQ(line, "last");
    EXPECT_EQ(file.position(), file.size() + 1);
    nLineInput(file, line);
    EXPECT_EQ(line, "");

    qsizetype position = 0;
    const QByteArray text = "a\r\nb\n\rc\r";
    QStringList lines;
    while (position < text.size()) {
        bLineInput(text, line, position);
        lines.append(line);
    }
    EXPECT_EQ(lines.join('|'), "a|b\n|c");
    EXPECT_EQ(position, text.size());
}

TEST(ByteLines, ItemsEndAtCommasLinesAndTheFile)
{
    Home home;
    Folder::makeAll("C:\\EST");
    const QByteArray longItem(9000, 'y');
    File::replace("C:\\EST\\a.txt",
                  "a,b c ,\"q,\"\"x\"  , 12.5 ,-3\r\n\"open\r\n" + longItem + ",\"" + longItem + "\"\r\n,end");
    File file = File::binary("C:\\EST\\a.txt", File::Read);
    const auto text = [&] {
        QString item = "?";
        nInput(file, item);
        return item;
    };
    const auto number = [&] {
        double item = -1;
        nInput(file, item);
        return item;
    };
    EXPECT_EQ(text(), "a");
    EXPECT_EQ(text(), "b c ");
    EXPECT_EQ(text(), "q,");
    EXPECT_EQ(text(), "x");
    EXPECT_EQ(number(), 12.5);
    EXPECT_EQ(number(), -3);
    EXPECT_EQ(text(), "open");
    EXPECT_EQ(text(), QString(longItem));
    EXPECT_EQ(text(), QString(longItem));
    EXPECT_EQ(text(), "");
    EXPECT_EQ(text(), "end");
    EXPECT_EQ(text(), "?");
    EXPECT_EQ(number(), -1);
}
