#include "shell/config/base_settings.h"
#include "shell/config/cover_contents.h"
#include "shell/config/environment.h"
#include "shell/config/office_tax.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"

#include "platform/values/sjis.h"

#include "elsewhere.h"
#include "home.h"
#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <sys/resource.h>

using namespace basQuillon;

namespace {

const QString base = "C:\\EST\\Brisk.dt";

struct SettingsTest : testing::Test {
    Home home;

    void SetUp() override
    {
        startAnew();
        File::replace("C:\\EST\\Name.dt", "Quillon Data\r\n");
    }
    void TearDown() override { startAnew(); }
    static void startAnew()
    {
        folders = {.ProgPath = "C:\\EST\\"};
        books = {}, company = {}, look = {}, typing = {}, services = {}, members = {}, carried = {};
        settingsOf = 0;
    }
    static QStringList lines() { return Sjis::decode(File::content(base)).split("\r\n"); }
};

}

TEST_F(SettingsTest, AllStationsOfAnOfficeHaveOneTaxRate)
{
    const QScopedValueRollback<decltype(now)> clock(now, [] { return QDate(2026, 12, 29).startOfDay(); });
    TaxLoad();
    EXPECT_FALSE(isTaxKnown());
    folders.NetPath = "C:\\NET\\";
    Folder::makeAll(folders.NetPath);
    company.DosCompat = false;
    company.TaxRate = 100;
    company.TaxRound = Rounding::Up; // as an older version has left it
    EXPECT_TRUE(settleTax());
    EXPECT_FALSE(File::exists(WinFileName())) << "A server that is away is not founded anew.";
    {
        const QScopedValueRollback<QString> away(folders.NetPath, "N:\\EST\\DATA\\");
        saveTax({100, Rounding::Up}, {80, Rounding::Down});
        EXPECT_EQ(std::pair(company.TaxRate, company.TaxRound), std::pair(80, Rounding::Down));
        company.TaxRate = 100, company.TaxRound = Rounding::Up;
    }
    File::replace(WinFileName(), "");
    EXPECT_TRUE(settleTax());

    startAnew(); // another station, which has never had a rate
    folders.NetPath = "C:\\NET\\";
    company.DosCompat = false;
    EXPECT_TRUE(settleTax());
    EXPECT_EQ(std::pair(company.TaxRate, company.TaxRound), std::pair(100, Rounding::Up));
}

TEST_F(SettingsTest, TheUsualTaxReplacesNothingThatNewCoversBeginWith)
{
    constexpr auto kind = DocumentKind::Estimate;
    constexpr int validity = 11, remarks = 13;
    folders.NetPath = "C:\\NET\\";
    Folder::makeAll(folders.NetPath);
    company.DosCompat = false;
    File::replace(WinFileName(), "");
    GrowBookTable(1);
    const auto covers = [](int field, const char *text) {
        QStringList contents(28);
        contents[field] = text;
        return contents;
    };
    const auto begins = [](int book, int field) {
        QStringList contents;
        basEstimate::GetFaceContent(kind, book, contents);
        return contents.value(field);
    };
    exSave(NameFileName(), "[見積書表紙内容]", covers(validity, "３０日間")); // as this station has had it
    exSave(QString(WinFileName()), "[見積書表紙内容(1)]", covers(basEstimate::taxContent, "内税 税率８％"));
    saveUsualTax(kind, "外税");
    EXPECT_EQ(usualTax(kind, 0) + begins(0, validity), "外税３０日間");
    EXPECT_EQ(usualTax(kind, 1), "内税 税率８％");
    basEstimate::changeFaceContent(kind, 0, remarks, [](QString &text) { text = "別紙"; });
    saveUsualTax(kind, "税抜", "外税");
    EXPECT_EQ(usualTax(kind, 0) + begins(0, validity) + begins(0, remarks), "税抜３０日間別紙");
    EXPECT_EQ(usualTax(kind, 1), "内税 税率８％");
}

TEST_F(SettingsTest, BaseFileHasItsLinesInOrder)
{
    company.CompanyName = "見本建設";
    folders.DataPath = "C:\\EST\\DATA\\";
    BaseSave();
    const QStringList stored = lines();
    ASSERT_EQ(stored.size() - 1, 88);
    EXPECT_EQ(stored[0], "Quillon:見本建設");
    EXPECT_EQ(stored[1], " 1             0             0             0 ");
    EXPECT_EQ(stored.mid(8, 6), (QStringList{"通 常", "M", ".mit", " 0  0  0  0 ", "", "=== BA1U"}));
    EXPECT_EQ(stored.mid(14, 3), (QStringList{"C:\\EST\\", "C:\\EST\\DATA\\", " 0             0 "}));
    EXPECT_TRUE(stored.contains("//0,//0,0"));
    EXPECT_TRUE(stored.contains(" 1 ,昭和, 1925 ,平成, 1983 ,, 0 ,"));
    EXPECT_EQ(
        stored[40],
        "-2176 -2175 -2174 -2173 -2172 -2171 -2170 -2169 -2168 -2167 -2166 -2165 -2164 -2163 -2162 -2161 -2160 -2159 -2158 "
        "-2157 -2156 -2155 -2154 -2153  10 ");
    books.BookMax = 2;
    books.BookTable[2].label = "支店";
    BaseSave();
    EXPECT_EQ(lines().size() - 1, 94);
}

TEST_F(SettingsTest, BaseFileComesBackWithCommasQuotesAndBlanks)
{
    company.CompanyName = "見本, \"建設\" : 東京";
    folders.DataPath = "D:\\A, B\\DATA\\", folders.BackupFrom = "D:\\A, B\\DATA\\", folders.BackupTo = "E:\\B,C",
    folders.NetPath = "\\\\SRV\\A B\\";
    folders.PricePath = "D:\\\"P\", Q\\";
    services.BrowserPath = "C:\\Web, x\\web.exe -a \"b c\", d";
    services.FtpUser = "user, \"x\"", services.FtpPassword = " pass, \"word\" ";
    services.DialUp = false, folders.RemoteUse = true, services.AutoSave = 25;
    company.TaxRate = 100, company.TaxRound = Rounding::Up;
    typing.SpaceX = true, typing.ComInput = false;
    typing.FuncKeys[2] = {121, 2, "^F10"};
    look.EstFont = {.name = "ＭＳ ゴシック", .size = 12};
    carried.text39 = "a, b", carried.eras.append({"令和", 2018}), carried.eraNumber = 256, carried.station = 77;
    members.ChergeNum = 12;
    BaseSave();
    const QStringList stored = lines();
    EXPECT_FALSE(stored.join("\n").contains("pass,"));

    const auto saved = std::tuple(
        company.CompanyName, folders.DataPath, folders.BackupFrom, folders.BackupTo, folders.NetPath, folders.PricePath,
        services.BrowserPath, services.FtpUser, services.FtpPassword, folders.RemoteUse, services.AutoSave,
        company.TaxRate, company.TaxRound, typing.SpaceX, typing.ComInput, typing.FuncKeys[2].label, look.EstFont);
    startAnew();
    SetBase(BaseChecks::Apply);
    EXPECT_EQ(saved,
              std::tuple(company.CompanyName, folders.DataPath, folders.BackupFrom, folders.BackupTo, folders.NetPath,
                         folders.PricePath, services.BrowserPath, services.FtpUser, services.FtpPassword,
                         folders.RemoteUse, services.AutoSave, company.TaxRate, company.TaxRound, typing.SpaceX,
                         typing.ComInput, typing.FuncKeys[2].label, look.EstFont));
    EXPECT_EQ(members.ChergeNum, 0);
    EXPECT_EQ(members.LastNum, 12);
    QStringList again = lines();
    ASSERT_EQ(again.size(), stored.size());
    for (qsizetype i = 0; i < stored.size(); ++i)
        EXPECT_TRUE(again[i] == stored[i] || again[i].startsWith('}')) << i; // the password is scrambled anew
}

TEST_F(SettingsTest, ShortAndOddBaseFilesAreCompleted)
{
    struct {
        const char *text;
        std::function<void()> expect;
    } const cases[] = {
        {"Quillon:A\n 0  0  0  0 \n見 積\ni\nFile\n大・阪\nM\n.mit\n",
         [] { EXPECT_EQ(books.BookTable[0].label, "大 阪"); }},
        {"Quillon:A\n 0  0 -1 -1 \n", [] { EXPECT_EQ(books.CurBook + books.CurKind, 0); }},
        {"no colon\n", [] { EXPECT_EQ(company.CompanyName, ""); }},
        {"Quillon:A\n 0  9  0  8 \n見 積\ni\nFile\n1\nM\n.mit\n2\nx\nx\n3\n\n\n4\nP\np.mit\n5\n\n\n6\n\n\n7\n\n\n8\n\n\n9\n\n\n10\n\n\n 1  2  3  4 \nPrinter\nA4\n",
         [] {
             EXPECT_EQ(books.BookMax, 6);
             EXPECT_EQ(books.BookTable.size(), 7);
             EXPECT_EQ(books.BookTable[1].extension, "n.mit");
             EXPECT_EQ(books.CurBook, 0);
             EXPECT_EQ(services.PrinterName, "Printer");
             EXPECT_EQ(services.PrintDefault, "A4      ");
         }},
        {"\n 30000  30000 ", [] { EXPECT_LE(books.KindMax, 1); }},
    };
    for (const auto &c : cases) {
        startAnew();
        File::replace(base, Sjis::encode(QString::fromUtf8(c.text).replace("\n", "\r\n")));
        SetBase(BaseChecks::Apply);
        c.expect();
        EXPECT_GE(lines().size() - 1, 85);
    }

    startAnew();
    company.DosCodeTable[1][23] = 0xF7FF;
    carried.eraText = "a, b";
    BaseSave();
    File::replace(base, Sjis::encode(lines().mid(0, 40).join("\r\n") + "\r\n" + lines()[40].chopped(4)));
    startAnew();
    SetBase(BaseChecks::Apply);
    EXPECT_EQ(company.DosCodeTable[1][23], 0xF7FF);
    EXPECT_EQ(carried.eraText, "a, b");
    EXPECT_EQ(services.AutoSave, 10);

    company.TaxRound = Rounding(9); // of a later version
    BaseSave();
    startAnew();
    SetBase(BaseChecks::Apply);
    EXPECT_EQ(company.TaxRound, Rounding::Down);

    File::remove(base);
    startAnew();
    company.TaxRate = 0, folders.BackupTo = "A:\\BACK UP", look.ScreenFont = {.name = "System", .size = 9};
    SetBase(BaseChecks::Apply);
    EXPECT_FALSE(File::exists(base));
    EXPECT_EQ(company.TaxRate, 50);
    EXPECT_EQ(folders.BackupTo, "A:\\BACK UP");
    EXPECT_EQ(look.ScreenFont, FontSpec::standard());
    EXPECT_EQ(folders.PricePath, "C:\\EST\\");
}

TEST_F(SettingsTest, ABaseFileThatWasRefusedIsNotWrittenOver)
{
    File::replace(base, "Quillon:A\r\n");
    const QScopedValueRollback<decltype(reportError)> goOn(
        reportError, [](const Error &, const Where &, int) { return Answer::Next; });
    rlimit limit;
    ::getrlimit(RLIMIT_NOFILE, &limit);
    const rlimit none{0, limit.rlim_max};
    ::setrlimit(RLIMIT_NOFILE, &none);
    SetBase(BaseChecks::Apply);
    ::setrlimit(RLIMIT_NOFILE, &limit);
    BaseSave();
    EXPECT_EQ(File::content(base), "Quillon:A\r\n");
}

TEST_F(SettingsTest, EnvironmentFollowsTheMember)
{
    Folder::make("C:\\NET");
    folders.NetPath = "C:\\NET\\";
    members.NetWork = true;
    File::replace("C:\\NET\\Win1.dt", "Quillon Data\r\n");
    File::replace("C:\\NET\\Win2.dt", "Quillon Data\r\n");
    members.ChergeNum = 1;
    look.PrintFont = {.name = "ＭＳ ゴシック", .size = 10.5};
    look.MenuStyle = BarMenuStyle, look.iSize = 1;
    services.FtpUser = "u", services.FtpPassword = "secret ";
    services.AutoSave = 0;
    typing.InputRoma = false;
    company.RateTable = {Money(110), "0.X"};
    EnvironSave();
    EXPECT_FALSE(File::content("C:\\NET\\Win1.dt").contains("secret"));

    members.ChergeNum = 2;
    look = {}, services = {}, typing = {};
    EnvironSave();
    members.ChergeNum = 1;
    EnvironLoad();
    EXPECT_EQ(look.PrintFont.size, 10.5);
    EXPECT_EQ(look.MenuStyle, BarMenuStyle);
    EXPECT_EQ(services.FtpPassword, "secret ");
    EXPECT_EQ(services.AutoSave, 0);
    EXPECT_FALSE(typing.InputRoma);
    EXPECT_EQ(typing.FuncKeys[2].label, " F6");
    members.ChergeNum = 2;
    EnvironLoad();
    EXPECT_EQ(services.FtpPassword, "secret "); // It belongs to the station's backup.
    EXPECT_TRUE(typing.InputRoma);
}

TEST_F(SettingsTest, AMemberAtTwoStationsKeepsWhatHeSetAtEither)
{
    Folder::make("C:\\NET");
    folders.NetPath = "C:\\NET\\";
    members.NetWork = true;
    members.ChergeNum = 1;
    services.FtpPassword = "secret";
    EnvironSave();
    EnvironLoad();
    elsewhere([] { services.AutoSave = 33, EnvironSave(); });
    look.PrintFont.size = 8;
    EnvironSave();
    const QByteArray stored = File::content("C:\\NET\\Win1.dt");
    EnvironSave();
    EXPECT_EQ(File::content("C:\\NET\\Win1.dt"), stored);
    EnvironLoad();
    EXPECT_EQ(services.AutoSave, 33);
    EXPECT_EQ(look.PrintFont.size, 8);
}

// A further one stands behind the others, and an older file leaves it as it is at first.
TEST_F(SettingsTest, WhatEarlierVersionsStoredOfAMemberIsReadAndStoredAgain)
{
    const auto stored = [] {
        QStringList values;
        Exload("C:\\EST\\Name.dt", "ENVIRON", values);
        return withoutEmptyEnd(values);
    };
    EnvironSave();
    const QStringList atFirst = stored();
    const QStringList earlier{"1",  "4",    "2",   "Gothic", "8",    "Mincho", "9",     "Meiryo", "10.5", "False", "25",
                              "1",  "2",    "3",   "1",      "2",    "^F1",    "3",     "4",      "+F2",  "5",     "0",
                              "F3", "7",    "1",   "F4",     "9",    "3",      "~F5",   "11",     "5",    "G6",    "13",
                              "6",  "G7",   "15",  "7",      "G8",   "True",   "False", "7",      "0",    "False", "5",
                              "",   "True", "PDF", "7",      "user", "",       "text"};
    exSave("C:\\EST\\Name.dt", "ENVIRON", earlier);
    startAnew();
    books.BookMax = 2;
    EnvironLoad();
    EXPECT_EQ(std::tuple(look.MenuStyle, look.iSize, services.UseOutlook, services.PdfPrinter),
              std::tuple(0, 5, true, QString("PDF")));
    EnvironSave();
    EXPECT_EQ(stored().mid(0, earlier.size()), earlier);
    EXPECT_EQ(stored().mid(earlier.size()), atFirst.mid(earlier.size()));
}

// Who may mail from here does not depend on who has ticked the box.
TEST_F(SettingsTest, AStationMailsPdfForWhoeverWorksThere)
{
    Folder::make("C:\\NET");
    folders.NetPath = "C:\\NET\\";
    members.NetWork = true;
    const auto signIn = [](int member) {
        members.ChergeNum = member;
        EnvironLoad();
        EnvironSave();
        return services.PdfPrinter;
    };
    members.ChergeNum = 1;
    EnvironSave();
    exChange(MemberFileName(), "ENVIRON", [](QStringList &values) { values[46] = "PDF"; }); // by an earlier version
    BaseSave();
    startAnew();
    folders.NetPath = "C:\\NET\\";
    members.NetWork = true;
    EXPECT_EQ(signIn(2), "");
    EXPECT_EQ(signIn(1), "PDF");
    EXPECT_EQ(signIn(2), "PDF");
    services.PdfPrinter.clear(); // He takes the tick off.
    BaseSave();
    startAnew();
    SetBase(BaseChecks::Apply);
    EXPECT_EQ(signIn(1), "");
}

TEST_F(SettingsTest, WhatAMemberHasNotStoredIsAsTheStationHasItAndNotAsAnotherMember)
{
    Folder::make("C:\\NET");
    folders.NetPath = "C:\\NET\\";
    members.NetWork = true;
    books.BookMax = 2;
    look.MenuStyle = RoundMenuStyle;
    const auto save = [](int member, const QStringList &values) {
        members.ChergeNum = member;
        File::replace(MemberFileName(), "Quillon Data\r\n");
        exSave(MemberFileName(), "ENVIRON", values);
    };
    const auto load = [&](int member) {
        members.ChergeNum = member;
        EnvironLoad();
        save(3, {});
        EnvironSave(); // as all that somebody else has
        QStringList values;
        Exload(MemberFileName(), "ENVIRON", values);
        // Among them are what belongs to the station, and a text without use.
        return values.mid(0, 46) + values.mid(47, 1) + values.mid(51);
    };
    services.AutoSave = 20;
    EnvironSave();
    const QStringList stations = load(0);

    QStringList others = stations, damaged = stations;
    for (QString &value : others)
        value = value == "True" ? "False" : value == "False" ? "True" : isNumeric(value) ? value + "1" : value + "x";
    for (QString &value : damaged)
        if (value == "True" || value == "False" || isNumeric(value))
            value = "?";
    QList<QStringList> cases{damaged};
    for (qsizetype length = 0; length < stations.size(); length += 3)
        cases.append(stations.mid(0, length));
    for (const QStringList &stored : cases) {
        save(1, others);
        EXPECT_NE(load(1), stations);
        save(2, stored);
        EXPECT_EQ(load(2), stations) << stored.size();
    }
}

TEST_F(SettingsTest, EnvironmentTakesWhatIsThere)
{
    typing.FuncKeys[0].code = 99;
    services.LogMode = 0;
    look.MenuStyle = BarMenuStyle;
    exSave("C:\\EST\\Name.dt", "ENVIRON", {"1", "0", "5", "", "0", "Gothic", "x", "MS Serif", "9"});
    look.EstFont.size = 0;
    EnvironLoad();
    EXPECT_TRUE(typing.SpaceX);
    EXPECT_EQ(typing.ExwInp, 3);
    EXPECT_EQ(books.DetailMax[0], 3);
    EXPECT_EQ(look.ScreenFont, FontSpec::standard());
    EXPECT_EQ(look.EstFont.name, "Gothic");
    EXPECT_EQ(look.EstFont.size, 10);
    EXPECT_EQ(look.PrintFont.name, "ＭＳ 明朝");
    EXPECT_EQ(look.PrintFont.size, 9);
    EXPECT_EQ(look.MenuStyle, RoundMenuStyle);
    EXPECT_EQ(look.iSize, 2);
    EXPECT_EQ(typing.FuncKeys[0].code, 99);
    EXPECT_EQ(services.LogMode, ErrorLog);

    exSave("C:\\EST\\Name.dt", "ENVIRON", QStringList(10) + QStringList{"-1", "1.5", "7", "4"});
    EnvironLoad();
    EXPECT_EQ(services.AutoSave, 10);
    EXPECT_EQ(look.ScreenScale, 1);
    EXPECT_EQ(books.CurBook, 0);
    EXPECT_EQ(books.DetailMax[1], 3);
}
