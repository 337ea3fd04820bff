#include "shell/network/postal_codes.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/pick_window.h"
#include "shell/network/map_program.h"
#include "shell/text/company_names.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/menu.h"
#include "platform/values/sjis.h"

#include "home.h"
#include "print.h"
#include "user.h"
#include "shell/dialogs/frmInput.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

// Takes the last line.
struct Picker : Form, basBrisk::PickWindow {
    explicit Picker(QStringList &seen) : Form("Picker", "", 100, 100), shown(seen) {}
    std::optional<int> pick(const QStringList &lines) override
    {
        shown = lines;
        return int(lines.size()) - 1;
    }
    QStringList &shown;
};

struct PostalCodes : testing::Test {
    Home home;
    QStringList shown;
    QStringList said;
    int answer = Msg::noPressed;
    QScopedValueRollback<QString> folder{folders.ProgPath, "C:\\EST\\"};
    QScopedValueRollback<basBrisk::Factory> picker{basBrisk::NewZipForm,
                                                   [this] { return std::make_shared<Picker>(shown); }};
    QScopedValueRollback<decltype(msgBoxReply)> replies{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said.append(text);
                                                            return answer;
                                                        }};

    static void install(const QString &name)
    {
        File::replace("C:\\EST\\" + name, Sjis::encode(u"0010001,その他\r\n"
                                                       "1090021,東京都見本区本町(1～3丁目)\r\n"
                                                       "1090034,東京都見本区本町(４～６丁目)\r\n"
                                                       "\"1090300\", \"東京都見本区緑が丘\"\r\n"
                                                       "1090412,東京都見本区栄町12番\r\n"
                                                       "1090413,東京都見本区栄町1番\r\n"
                                                       "2590001,神奈川県港見市旭町\r\n"
                                                       "2590002,神奈川県府見市元町\r\n"
                                                       "7260001,広島県府見市元町\r\n\x1a"));
    }
    static void installOld()
    {
        File::replace("C:\\EST\\Ziptel.txt", Sjis::encode(u"\"109\",\"東京都見本区\",\"03\"\r\n"
                                                          "\"10901\",\"東京都見本区ﾆｭｰﾀｳﾝ\",\"03\"\r\n"));
    }

    // "code|address|number of lines offered|messages"
    QString search(QString find)
    {
        shown.clear();
        said.clear();
        const QString address = ZipSearch(find);
        return QStringList{find, address, QString::number(shown.size()), said.join('+')}.join('|');
    }
};

TEST_F(PostalCodes, FindsAddressesAndCodes)
{
    install("ZIPCEL.TXT");
    // clang-format off
    const std::pair<const char *, const char *> cases[] = {
        {"109-0300",               "109-0300|東京都見本区緑が丘|1|"},
        {"１０９０４１",           "109-0413|東京都見本区栄町1番|2|"},
        {"1099999",                "1099999||0|住所は見つかりません"},
        {"109",                    "109-0413|東京都見本区栄町1番|5|"},
        {"10",                     "10||0|郵便番号が不正です。"},
        {"10903001",               "10903001||0|郵便番号が不正です。"},
        {"見本区 緑ヶ丘2-1",       "109-0300|見本区 緑ヶ丘2-1|1|"},
        {"見本区本町",             "109-0034|東京都見本区本町(４～６丁目)|2|"},
        {"見本区本町3-9",          "109-0021|見本区本町3-9|1|"},
        {"見本区本町５",           "109-0034|見本区本町５|1|"},
        {"見本区本町7",            "109-0034|東京都見本区本町(４～６丁目)|2|"},
        {"栄町1",                  "109-0413|栄町1|1|"},
        {"港見市旭町あさひビル",   "259-0001|港見市旭町あさひビル|1|"},
        {"広島県府見市元町1-2",    "726-0001|広島県府見市元町1-2|1|"},
        {"どこにもない町",         "どこにもない町||0|郵便番号は見つかりません"},
        {"の",                     "の||0|郵便番号は見つかりません"},
        {"",                       "||0|"},
    };
    // clang-format on
    for (const auto &[find, outcome] : cases)
        EXPECT_EQ(search(find), outcome);
}

TEST_F(PostalCodes, OldCodesAreSearchedWhenAskedForOrWhenThereAreNoOthers)
{
    const QString noFile = "新郵便番号ﾌｧｲﾙが無いか又は番号が不正です。";
    EXPECT_EQ(search("109"), "109||0|" + noFile);
    EXPECT_EQ(search("見本区"), "見本区||0|" + noFile);

    installOld();
    EXPECT_EQ(search("109-0300"), "109-0300||0|" + noFile);
    EXPECT_EQ(search("109-01"), "109-01|東京都見本区ﾆｭｰﾀｳﾝ|1|");
    EXPECT_EQ(search(" 見本区ニュータウン３丁目"), "10901|見本区ﾆｭｰﾀｳﾝ|1|");

    install("ZIPALL.TXT");
    const QString question = "旧郵便番号ﾌｧｲﾙで検索します。いいえを選択すると新郵便番号ﾌｧｲﾙで検索します。";
    EXPECT_EQ(search("109"), "109-0413|東京都見本区栄町1番|5|" + question);
    answer = Msg::yesPressed;
    EXPECT_EQ(search("109"), "109|東京都見本区|1|" + question);
    answer = Msg::cancelPressed;
    EXPECT_EQ(search("109"), "109||0|" + question);
}

TEST(CompanyNames, AreShortenedAndLookedUp)
{
    EXPECT_EQ(ShortCorp("株式会社ＡＢＣ\r\n代表取締役 株式会社"), "㈱ABC..㈹ 株式会社");
    EXPECT_EQ(ShortCorp("（有）山田 合資会社"), "㈲山田 (資)");
    EXPECT_EQ(CustomText("7") + CustomHeadText("7"), "7");

    const QScopedValueRollback<decltype(basBrisk::CustomHeader)> ledger(basBrisk::CustomHeader, [](const QString &key) {
        return key == "@x" ? throw Error(Err::NoFile) : basBrisk::LedgerFields{"見本建設"};
    });
    EXPECT_EQ(CustomHeadText("7") + CustomHeadText("山田") + CustomHeadText("@x"), "見本建設山田@x");
}

TEST(CompanyNames, HaveTheirHonorific)
{
    // clang-format off
    const char *const cases[][3] = {
        {"山田工業(株)",      "自動", "山田工業(株)御中"}, {"（株）若松工業", "自動", "（株）若松工業御中"},
        {"医療法人 清和会",   "自動", "医療法人 清和会御中"}, {"田中", "自動", "田中様"}, {"田中先生 ", "自動", "田中先生 "},
        {"若葉台団地管理組合", "自動", "若葉台団地管理組合御中"}, {"若葉台団地管理組合 理事長 森", "自動", "若葉台団地管理組合 理事長 森様"},
        {"桜木団地自治会 ", "自動", "桜木団地自治会 御中"}, {"青葉歯科医院", "自動", "青葉歯科医院御中"}, {"森クリニック", "自動", "森クリニック御中"},
        {"(資)みなと",        "自動", "(資)みなと御中"}, {"（同） ひかり",     "自動", "（同） ひかり御中"},
        {"（合）若松",        "自動", "（合）若松御中"},
        {"田中様",            "自動", "田中様"}, {"田中", "なし", "田中"}, {"田中", "殿", "田中殿"}, {"", "自動", ""},
    };
    // clang-format on
    for (const auto &[name, choice, addressed] : cases)
        EXPECT_EQ(Honorific(name, choice), addressed);

    // The most frequent surnames, and those that end as offices, schools and temples do
    const QString surnames =
        "佐藤 鈴木 高橋 田中 伊藤 渡辺 山本 中村 小林 加藤 吉田 山田 佐々木 山口 松本 井上 木村 林 斎藤 清水 山崎 森 池田 "
        "橋本 阿部 石川 山下 中島 石井 小川 前田 岡田 長谷川 藤田 後藤 近藤 村上 遠藤 青木 坂本 斉藤 福田 太田 西村 藤井 "
        "金子 岡本 藤原 三浦 中野 中川 原田 松田 竹内 小野 田村 中山 和田 石田 森田 上田 原 内田 柴田 酒井 宮崎 横山 高木 "
        "安藤 宮本 大野 小島 工藤 谷口 今井 高田 丸山 増田 杉山 村田 大塚 新井 小山 平野 藤本 河野 上野 野口 武田 松井 千葉 "
        "菅原 岩崎 久保 木下 佐野 野村 松尾 市川 菊地 杉本 古川 大西 島田 水野 桜井 高野 吉川 山内 西田 飯田 服部 渡部 岡部 "
        "園部 磯部 矢部 土屋 小宮 大宮 二宮 小野寺 西園寺 本堂 御堂 新堂 宮城 花園 御園 古館 大館 会田 組田 別所 田所 新庄 "
        "国府 公文 市原 町田 村井";
    for (const QString &surname : surnames.split(u' '))
        for (const QString &person : {surname, surname + " 一郎"})
            EXPECT_EQ(Honorific(person, "自動"), person + "様");
}

TEST(CompanyNames, OfOneCustomerAreOneAndOfTwoAreTwo)
{
    const QStringList customers[] = {
        {"株式会社桜台建設", "㈱桜台建設", "（株）桜台建設", "(株) 桜台　建設 御中", "株式会社　桜台建設様"},
        {"桜台建設㈱"},
        {"桜台建設"},
        {"㈱桜台建設工業"},
        {"○○", "○○様", "○○ 殿", "○○先生"},
        {"○○一郎"},
        {"さくら", "さくら様"},
        {"旅館湯", "旅館湯様"},
        {"旅館湯殿", "旅館湯殿様"},
        {"TOTO設備", "ＴＯＴＯ設備", "Toto設備", "ｔｏｔｏ設備"},
        {"サクラ", "ｻｸﾗ"},
        {"（有）ＡＢＣ", "㈲ABC", "有限会社 ABC"},
        {"霞ヶ丘町内会", "霞ケ丘町内会", "霞ｹ丘町内会様"},
        {"髙橋電設", "高橋電設"},
        {"エーワン電装㈱", "エ－ワン電装㈱", "エ―ワン電装(株)", "ｴ-ﾜﾝ電装 株式会社 御中"},
        {"サン・エステート", "サンエステート様"},
        {"渡邊設備"},
        {"渡邉設備"},
        {"渡辺設備"},
    };
    for (const QStringList &customer : customers)
        for (const QStringList &other : customers)
            for (const QString &name : customer)
                for (const QString &written : other)
                    EXPECT_EQ(isSameCustomer(name, written), &customer == &other) << qPrintable(name + ' ' + written);

    const struct {
        const char *one, *other;
        bool isSimilar;
    } pairs[] = {
        {"桜台建設", "㈱桜台建設 御中", true},
        {"桜台建設㈱", "(株)桜台建設北支店", true},
        {"さくら", "サクラ様", true},
        {"澤田設備", "沢田設備", true},
        {"渡邊設備", "渡邉設備", true},
        {"サーバー工業", "サーバ工業", true},
        {"キヤノン設備", "キャノン設備", true},
        {"医療法人社団 梅の会", "梅の会", true},
        {"医療法人社団青葉会", "社会福祉法人青葉会", true},
        {"学校法人青葉学園\r\nみどり幼稚園", "みどり幼稚園", true},
        {"青葉税理士法人", "税理士法人青葉", true},
        {"桜台建設 法人営業部", "桜台建設", true},
        {"桜台建設 法人営業部", "青葉建設 法人営業部", false},
        {"桜台管理組合法人 理事長", "青葉管理組合法人 理事長", false},
        {"佐藤 一郎", "鈴木 一郎", false},
        {"霞が丘町内会", "霞ヶ丘町内会", true},
        {"佐々木設備", "佐佐木設備", true},
        {"藪内工業", "薮内工業", true},
        {"兒玉建設", "児玉建設", true},
        {"桜台建設", "北桜台建設", false},
        {"株式会社", "株式会社桜台建設", false},
        {"森", "大森", false},
    };
    for (const auto &[one, other, isSimilar] : pairs)
        EXPECT_EQ(isSimilarCustomer(one, other) && isSimilarCustomer(other, one), isSimilar) << one << other;
}

struct Map : MapProgram {
    void show() override { done += "show "; }
    void moveTo(double, double) override { done += "move "; }
    int addText(double, double, const QString &) override { return 5; }
    void deleteText(int id) override { done += QString("delete%1 ").arg(id); }
    void showAddedTexts() override { done += "texts "; }
    QString done;
};

struct Site : Form {
    Site() : Form("Site", "", 100, 100) {}
    MenuItem mnuMapDel{this, "mnuMapDel", "", {.enabled = false}};
};

TEST_F(PostalCodes, TheMapKeepsItsProgramUntilAnotherOneAnswers)
{
    const auto site = std::make_shared<Site>();
    EXPECT_FALSE(MapOpen(*site));
    EXPECT_EQ(said.last(), "地図を使うためには地図プログラムが必要です。");
    EXPECT_EQ(MapProgId(), "Map.Application");

    const auto map = std::make_shared<Map>();
    const QScopedValueRollback<MapLink> link(
        mapLink, {.attach = [&](const QString &progId) { return progId == "East" ? map : nullptr; }});
    answer = Msg::yesPressed;
    const User<frmInput> user([](frmInput &box) {
        box.txtInput.setText("East");
        box.cmdOk.press();
    });
    ASSERT_TRUE(MapOpen(*site));
    EXPECT_EQ(MapProgId(), "East");
    EXPECT_TRUE(site->mnuMapDel.enabled());

    int id = 0;
    MapView(*map, 0, 1, "現場", id);
    MapView(*map, 1, 1, "現場", id);
    MapDelete(*map, id);
    EXPECT_EQ(map->done, "show move texts delete5 ");
    site->unload();
}

}
