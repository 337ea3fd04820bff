#include "input/calendar_window.h"
#include "input/clsKeyin.h"
#include "input/frmDicto.h"

#include "driver.h"
#include "user.h"
#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "shell/core/build.h"
#include "shell/core/membership.h"
#include "shell/core/typing.h"
#include "shell/dialogs/frmInput.h"

#include <array>
#include <gmock/gmock.h>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <random>

namespace {

class frmHost : public Form {
public:
    frmHost() : Form("frmHost", "", 6000, 4000)
    {
        cmdOk.on.click = [this] { ++entered; };
        defaultButton = &cmdOk;
    }
    int entered = 0;
    // clang-format off
    MenuItem        mnuEdit   {this,    "mnuEdit",   "編集"};
    MenuItem        mnuUndo   {mnuEdit, "mnuUndo",   "元に戻す", {"Ctrl+Z"}};
    Array<MenuItem> mnuXferSW {mnuEdit, "mnuXferSW", {{0, "自動"}}};
    TextBox         txt       {this,    "txt",       {100, 100, 2000, 300}};
    TextBox         other     {this,    "other",     {100, 500, 2000, 300}};
    ComboBox        cmb       {this,    "cmb",       {100, 900, 2000, 300}, "", {.listOnly = true}};
    Button          cmdOk     {this,    "cmdOk",     {100, 1300, 900, 300}, "Ok"};
    // clang-format on
};

class KeyinTest : public testing::Test {
protected:
    KeyinTest()
    {
        typing = {}, members = {}, dictionary = {};
        for (const auto &[reading, word, flags] :
             std::initializer_list<std::tuple<const char *, const char *, int>>{{"ﾎﾝ", "本", DicWord::Number},
                                                                                {"ﾎﾝ", "翻", 0},
                                                                                {"ﾎﾝ", "品", 0},
                                                                                {"ﾐﾂﾓﾘ", "見積", 0},
                                                                                {"ﾊｲｶﾝ", "配管", 0},
                                                                                {"ｺ", "個", DicWord::Forced},
                                                                                {"ｻｲﾔ", "才", DicWord::Manual},
                                                                                {"ﾅｶﾞｲ", "長い言葉", 0}})
            dictionary.DicAppend(reading, {word, (flags & DicWord::Manual) > 0, (flags & DicWord::Forced) > 0,
                                           (flags & DicWord::Number) > 0});
        msgBoxReply = [this](const QString &text, int, const QString &) {
            messages += text;
            return Msg::okPressed;
        };
        form->show();
    }
    ~KeyinTest() override
    {
        form->unload();
        msgBoxReply = {};
        typing = {}, members = {}, dictionary = {};
    }

    TextBox &field(const InputMethod::Field &f, const QString &text = {})
    {
        form->other.setFocus();
        form->txt.setText(text);
        keyin().serve(form->txt, f);
        form->txt.setFocus();
        return form->txt;
    }
    void keys(const QStringList &all) // "kana" is typed, "<Enter>" pressed
    {
        for (const QString &key : all)
            key.size() > 2 && key.startsWith('<') ? press(*form, key.mid(1, key.size() - 2).toUtf8())
                                                  : type(*form, key);
    }
    std::shared_ptr<frmHost> form = std::make_shared<frmHost>();
    QStringList messages;
};

TEST_F(KeyinTest, TurnsReadingsIntoWords)
{
    struct Case {
        QStringList keys;
        const char *text, *selected;
        bool spaceConverts = false;
    };
    // clang-format off
    const Case cases[] = {
        {{"mitumori"}, "見積", ""},                                         // long enough: by itself
        {{"ko"}, "個", ""},                                                 // forced
        {{"hon"}, "ﾎn", "ﾎn"},                                              // the n is still open
        {{"honn"}, "ﾎﾝ", "ﾎﾝ"},                                             // too short
        {{"hon", "<Henkan>"}, "本", ""},
        {{"hon", "<Henkan>", "<Henkan>"}, "翻", ""},
        {{"hon", "<Henkan>", "<Henkan>", "<Henkan>", "<Henkan>"}, "ﾎﾝ", "ﾎﾝ"},
        {{"hon", "<Henkan>", "<Henkan>", "<Henkan>", "<Henkan>", "<Henkan>"}, "本", ""},
        {{"12hon", "<Henkan>"}, "12本", ""},
        {{"hon", "<Enter>"}, "本", ""},
        {{"kana", "<Enter>"}, "ｶﾅ", ""},                                    // unknown
        {{"kanji", "<F2>"}, "カンジ", ""},
        {{"kanji", "<F3>"}, "かんじ", ""},
        {{"kanji", "<F4>"}, "ｶﾝｼﾞ", ""},
        {{"kanji", "<Muhenkan>"}, "ｶﾝｼﾞ", ""},
        {{"saiya"}, "ｻｲﾔ", "ｻｲﾔ"},                                          // manual
        {{"saiya", "<Henkan>"}, "才", ""},
        {{"hon", "<Backspace>"}, "ﾎ", "ﾎ"},
        {{"kana", "<Left>"}, "ｶ", "ｶ"},
        {{"kana", "<Home>", "a", "<F4>"}, "ｱ", ""},
        {{"kana", "<End>", "a", "<F4>"}, "ｶﾅｱ", ""},
        {{"kana", "<F6>"}, "kana", "kana"},
        {{"kana", "<F6>", "<F6>"}, "ｶﾅ", "ｶﾅ"},
        {{"hon "}, "ﾎﾝ", ""},                                               // Space takes it as it is
        {{"hon "}, "本", "", true},
        {{"hon  "}, "翻", "", true},
        {{"hon", "<Shift+Space>"}, "ﾎﾝ", "", true},
        {{" "}, " ", "", true},
        {{"hon", "<Henkan>", "kana", "<F4>", "<Henkan>"}, "本ｶﾅ", "ｶﾅ"},    // the words of ﾎﾝ are no answer to ｶﾅ
        {{"hon", "<Henkan>", "n", "<Enter>"}, "本ﾝ", ""},
        {{"hon", "<F6>", "<F6>"}, "ﾎﾝ", "ﾎﾝ"},
        {{"kak", "<F6>"}, "kak", "kak"},
        {{"valve", "<F6>"}, "valve", "valve"},                              // Its l makes no kana, and ends no word.
        {{"elbow", "<F6>"}, "elbow", "elbow"},
        {{"k", "<F6>"}, "k", "k"},                                          // a letter is as good as a reading
        {{"kan", "<Shift+F6>", "<Shift+F6>"}, "ｶﾝ", "ｶﾝ"},
        {{"kan", "<Eisu toggle>", "1", "<Eisu toggle>", "<Eisu toggle>"}, "ｶﾝﾇ", "ｶﾝﾇ"},
        {{"kana", "<F4>", "k", "<Shift+Left>", "a"}, "ｶﾅｱ", "ｱ"},
        {{"kana", "<F4>", "k", "<Backspace>"}, "ｶﾅ", ""},                   // only what was typed last
        {{"LEDmitumori"}, "LED見積", ""},
        {{"haikanVP50", "<Enter>"}, "配管VP50", ""},                        // What is no small letter ends the word.
        {{"haikan25A", "<Enter>"}, "配管25A", ""},
        {{"kagu", "<Henkan>", "ko"}, "ｶｸﾞ個", ""},                          // An unknown word stays, and the next one comes.
        {{"kan", "<Ctrl+F6>", "<Ctrl+F6>", "a"}, "ｱ", "ｱ"},
        {{"hon", "<Henkan>", "mitumori"}, "本見積", ""},
    };
    // clang-format on
    for (const Case &c : cases) {
        typing.SpaceX = c.spaceConverts;
        const TextBox &box = field({.mode = FieldMode::Text});
        keys(c.keys);
        EXPECT_EQ(box.text(), c.text) << c.keys.join(' ').toStdString();
        EXPECT_EQ(box.selText(), c.selected) << c.keys.join(' ').toStdString();
    }
    EXPECT_EQ(form->entered, 0); // each Enter ended a reading
    press(*form, "Enter");
    EXPECT_EQ(form->entered, 1);
}

TEST_F(KeyinTest, LeavingTheFieldEndsTheReading)
{
    const TextBox &box = field({.mode = FieldMode::Text}, "あ");
    EXPECT_EQ(box.selText(), "あ");
    keys({"<End>", "saiya", "<Tab>"});
    EXPECT_EQ(box.text(), "あｻｲﾔ"); // Tab takes no manual word
    field({.mode = FieldMode::Text});
    keys({"saiya"});
    EXPECT_EQ(box.foreColor(), typing.InputColor);
    form->other.setFocus();
    EXPECT_EQ(box.text(), "才");
    EXPECT_NE(box.foreColor(), typing.InputColor);
}

TEST_F(KeyinTest, ALookAtAnotherWindowInterruptsNoWord)
{
    const TextBox &box = field({.mode = FieldMode::Text}, "あ");
    const auto lookAway = [&] {
        keyin().LostFocus();
        keyin().GotFocus(form->txt, {.mode = FieldMode::Text});
    };
    lookAway();
    EXPECT_EQ(box.selText(), "あ");
    keys({"kana"});
    lookAway();
    keys({"yuka", "<F4>"});
    EXPECT_EQ(box.text(), "ｶﾅﾕｶ");
    form->other.setFocus();
    form->txt.setFocus();
    EXPECT_EQ(box.selText(), "ｶﾅﾕｶ");
    keys({"<End>"});
    form->hide(); // as a search that is done
    form->show();
    EXPECT_EQ(box.selText(), "ｶﾅﾕｶ");
}

TEST_F(KeyinTest, ALastLetterIsNeverLost)
{
    for (const FieldMode mode : {FieldMode::Text, FieldMode::Kana}) {
        const TextBox &box = field({.mode = mode}, "ab");
        keys({"<Home>", "kan"});
        click(form->txt, {.x = 1900});
        EXPECT_EQ(box.text(), "ｶﾝab") << int(mode);
        EXPECT_EQ(box.selStart(), 4) << int(mode);
        keys({"kan"});
        keyin().nfl(FieldMode::Ime);
        EXPECT_EQ(box.text(), "ｶﾝabｶﾝ") << int(mode);
        EXPECT_EQ(box.selText(), "") << int(mode);
        typing = {};
    }
}

TEST_F(KeyinTest, LettersThatMakeNoKanaStandAsTheyWereTyped)
{
    for (const FieldMode mode : {FieldMode::Text, FieldMode::Kana})
        for (const char *text : {"VP100", "EPS", "SUS304", "m2", "C", "t=12.5", "H-200x100", "W=900 H=2000"}) {
            for (const QStringList &end : {QStringList{"<Enter>"}, {"<Down>"}, {" "}, {}}) {
                const TextBox &box = field({.mode = mode}, "ab");
                keys({text});
                EXPECT_EQ(box.text(), text) << "while it is typed";
                keys(end);
                form->other.setFocus();
                EXPECT_EQ(box.text(), text) << int(mode) << end.join(' ').toStdString();
            }
            typing = {};
        }
}

TEST_F(KeyinTest, AFocusThatIsToldTwiceInterruptsNoWord)
{
    const TextBox &box = field({.mode = FieldMode::Number}, "5");
    keys({"78"});
    keyin().GotFocus(form->txt, {.mode = FieldMode::Number});
    keys({"9"});
    EXPECT_EQ(box.text(), "789");
}

TEST_F(KeyinTest, CopiesAndPastesWithoutAMenu)
{
    const TextBox &box = field({.mode = FieldMode::Text}, "見積");
    keys({"<Ctrl+C>", "<End>", "<Ctrl+V>", "<Shift+Ins>"});
    EXPECT_EQ(box.text(), "見積見積見積");
    keys({"<Shift+Left>", "<Ctrl+X>", "<Home>", "<Ctrl+V>"});
    EXPECT_EQ(box.text(), "積見積見積見");
    keyin().undo(History::Undo);
    keyin().undo(History::Undo);
    keys({"<Ctrl+Q>"});
    EXPECT_EQ(box.text(), "見積見積見");
    field({.mode = FieldMode::Number}, "12");
    keys({"<Ctrl+V>"});
    EXPECT_EQ(box.text(), "12");
    field({.mode = FieldMode::None}, "56");
    keys({"<Ctrl+X>", "<Ctrl+V>"});
    EXPECT_EQ(box.text(), "56");
    field({.mode = FieldMode::Ime}, "34");
    keys({"<Ctrl+V>"});
    EXPECT_EQ(box.text(), "積");
    form->txt.setPasswordChar('*');
    keys({"<Ctrl+V>", "<Shift+Left>", "<Ctrl+X>"});
    EXPECT_EQ(Clipboard::text(), "積");
    form->txt.setPasswordChar(0);
}

TEST_F(KeyinTest, OverwritesAsManyCharactersAsAreTyped)
{
    const TextBox &box = field({.mode = FieldMode::Text}, "abcdef");
    keys({"<Home>", "<Insert>", "kana"});
    EXPECT_EQ(box.text(), "ｶﾅcdef");
    keys({"<Backspace>"});
    EXPECT_EQ(box.text(), "ｶbcdef");
    keys({"na", "<F4>"});
    EXPECT_EQ(box.text(), "ｶﾅcdef");
    keys({"hon", "<Henkan>", "<Henkan>", "<Henkan>", "<Henkan>"});
    EXPECT_EQ(box.text(), "ｶﾅﾎﾝef"); // nothing more is lost by trying all words
}

TEST_F(KeyinTest, KeepsTheRulesOfEachField)
{
    struct Case {
        InputMethod::Field field;
        const char *before;
        QStringList keys;
        const char *after;
    };
    // clang-format off
    const Case cases[] = {
        {{.mode = FieldMode::Kana}, "", {"honya-"}, "ﾎﾆｬｰ"},
        {{.mode = FieldMode::Kana}, "", {"hon", "<Enter>"}, "ﾎﾝ"},
        {{.mode = FieldMode::Alphanumeric}, "", {"<Ctrl+F6>", "Ab1"}, "Ab1"},
        {{.mode = FieldMode::Number}, "123", {"-"}, "-123"},
        {{.mode = FieldMode::Number}, "123", {"<End>", "-+"}, "+123"},
        {{.mode = FieldMode::Number}, "123", {"-5"}, "-5"},
        {{.mode = FieldMode::Number}, "-123", {"-5"}, "-5"},
        {{.mode = FieldMode::Number}, "-123", {"5-"}, "-5"},
        {{.mode = FieldMode::Number}, "-2", {"<Home>", "<Shift+Right>", "-3"}, "-32"},
        {{.mode = FieldMode::Number}, "=RL(1,5)*0.1", {"-5"}, "-5"},
        {{.mode = FieldMode::Number}, "=RL(1,5)", {"<Home>", "-3"}, "=RL(1,5)"},
        {{.mode = FieldMode::Number}, "=RL(1,5)", {"<End>", "-3"}, "=RL(1,5)-3"},
        {{.mode = FieldMode::Number}, "", {"1a.5.2"}, "1.52"},
        {{.mode = FieldMode::Number}, "", {"－１２．５"}, "-12.5"},
        {{.mode = FieldMode::Number}, "", {"100*20"}, "100"},
        {{.mode = FieldMode::Number}, "", {"100000-5000"}, "-100000"},
        {{.mode = FieldMode::Number}, "", {"100+20", "<Backspace>", "5"}, "+105"},
        {{.mode = FieldMode::Number}, "", {"<Ctrl+F6>", "1a2"}, "12"},
        {{.mode = FieldMode::Number, .max = 3}, "", {"12345"}, "123"},
        {{.mode = FieldMode::Date}, "2024/01/31", {"0512"}, "2024/05/12"},
        {{.mode = FieldMode::Date}, "令和6年05月01日", {"07"}, "2024/07/01"},
        {{.mode = FieldMode::Date}, "2024/01/31", {"20270105"}, "2027/01/05"},
        {{.mode = FieldMode::Date}, "2024/10/31", {"2027/1/5"}, "2027/01/5 "},
        {{.mode = FieldMode::Date}, "2024/10/31", {"5/6"}, "2024/05/6 "},
        {{.mode = FieldMode::Date}, "2024/10/31", {"<Right>", "/"}, "2024/10/31"},
        {{.mode = FieldMode::Date}, "24/05/01", {"<Backspace>"}, "202 /05/01"},
        {{.mode = FieldMode::Date}, "2024/05/01", {"<Delete>", "<Delete>"}, "    /  /  "},
        {{.mode = FieldMode::Date}, "未定", {"2"}, "2   /  /  "},
        {{.mode = FieldMode::Time}, "9:30", {"1"}, "19:30"},
        {{.mode = FieldMode::Time}, "12:30:00", {"<Right>", "<Right>", "45"}, "12:45:00"},
        {{.mode = FieldMode::Choice, .choices = {"上", "中", "下"}}, "中", {" "}, "下"},
        {{.mode = FieldMode::Choice, .choices = {"上", "中", "下"}}, "中", {"  a", "<Backspace>", "<Delete>"}, "上"},
        {{.mode = FieldMode::None}, "x", {"a", "<Backspace>"}, "x"},
    };
    // clang-format on
    for (const Case &c : cases) {
        const TextBox &box = field(c.field, c.before);
        keys(c.keys);
        EXPECT_EQ(box.text(), c.after) << c.before << ' ' << c.keys.join(' ').toStdString();
    }
    EXPECT_EQ(messages, QStringList());
    EXPECT_EQ(form->entered, 1); // the Enter that ended "hon" was the window's as well

    int ret = 0;
    field({.mode = FieldMode::Date}, "令和6年05月01日");
    EXPECT_FALSE(keyin().LostFocus(&ret));
    EXPECT_EQ(form->txt.text(), "令和6年05月01日");
    field({.mode = FieldMode::Date}, "2024/05/01");
    keys({"5/6"});
    EXPECT_TRUE(keyin().LostFocus(&ret));
    EXPECT_EQ(ret, 0);
    field({.mode = FieldMode::Date}, "2024/05/01");
    keys({"13"});
    EXPECT_TRUE(keyin().LostFocus(&ret));
    EXPECT_EQ(ret, 12);
}

TEST_F(KeyinTest, ADateIsTypedWholeWhereverTheMouseHasPutTheCaret)
{
    const QScopedValueRollback<decltype(now)> clock(now, [] { return QDate(2026, 12, 30).startOfDay(); }); // 令和8年
    const struct {
        const char *keys, *date;
    } ways[] = {
        {"20270105", "2027/01/05"}, {"2027/1/5", "2027/01/05"}, {"27/1/5", "2027/01/05"},
        {"2027.1.5", "2027/01/05"}, {"2027-1-5", "2027/01/05"}, {"1/5", "2020/01/05"},
        {"11/05", "2020/11/05"},    {"0105", "2020/01/05"},     {"２０２７／１／５", "2027/01/05"},
        {"R9.4.1", "2027/04/01"},   {"r10/4/1", "2028/04/01"},  {"H31/4/30", "2019/04/30"},
        {"8/12/28", "2026/12/28"},  {"08.12.28", "2026/12/28"}, {"9/1/5", "2027/01/05"},
        {"10/4/1", "2010/04/01"},
    };
    for (int place = 0; place <= 10; ++place)
        for (const auto &[typed, date] : ways) {
            TextBox &box = field({.mode = FieldMode::Date}, "2020/12/27");
            box.select(place, 0);
            keyin().MouseClick();
            keys({typed});
            keyin().LostFocus();
            EXPECT_EQ(box.text(), date) << typed << " at " << place << ": " << box.text().toStdString();
        }
}

TEST_F(KeyinTest, ADateWithoutAYearIsTheNearest)
{
    const QDate today = now().date();
    for (int month = -5; month <= 5; ++month)
        for (const char *style : {"M/d", "MMdd"}) {
            const QDate meant = today.addMonths(month);
            const TextBox &box = field({.mode = FieldMode::Date}, today.toString("yyyy/MM/dd"));
            keys({meant.toString(style)});
            keyin().LostFocus();
            EXPECT_EQ(box.text(), meant.toString("yyyy/MM/dd")) << style;
        }
    for (const char *emptied : {"yyyy/  /  ", "    /  /  "})
        for (int month = -5; month <= 5; ++month) {
            const QDate meant = today.addMonths(month);
            const TextBox &box = field({.mode = FieldMode::Date}, today.toString(emptied));
            keys({meant.toString("M/d")});
            keyin().LostFocus();
            EXPECT_EQ(box.text(), meant.toString("yyyy/MM/dd")) << emptied;
        }
    for (const char *left : {"    /  /  ", "2001/01/31"}) { // by another question
        const TextBox &past = field({.mode = FieldMode::Date, .until = today}, left);
        keys({today.addDays(9).toString("M/d")});
        keyin().LostFocus();
        EXPECT_EQ(past.text(), today.addDays(9).addYears(-1).toString("yyyy/MM/dd")) << left;
    }
}

TEST_F(KeyinTest, NothingPassesALimitOrAProtection)
{
    const auto everyWay = [this] {
        keys({"a", "<Backspace>", "<Delete>", "<Ctrl+V>", "mitumori", "<Henkan>", "<F2>", "<F8>"});
        keyin().SelText("語");
        keyin().undo(History::Undo);
        keyin().undo(History::Redo);
        drop(form->txt, "落");
    };
    for (const FieldMode mode :
         {FieldMode::Text, FieldMode::Ime, FieldMode::Kana, FieldMode::Number, FieldMode::Date, FieldMode::Choice}) {
        const TextBox &box = field({.mode = mode, .readOnly = true, .choices = {"a", "b"}}, "令和6年05月01日");
        everyWay();
        EXPECT_EQ(box.text(), "令和6年05月01日") << int(mode);
        form->txt.setSelText("直接");
        EXPECT_FALSE(keyin().LostFocus());
        EXPECT_EQ(box.text(), "令和6年05月01日") << int(mode);
    }
    EXPECT_TRUE(messages.contains("書込み禁止です"));
    for (const FieldMode mode : {FieldMode::Text, FieldMode::Date}) {
        field({.mode = mode, .readOnly = true}, "2024/05/01");
        form->txt.setText("2024/06/01"); // the program has a new value
        form->txt.setSelText("x");
        EXPECT_FALSE(keyin().LostFocus());
        EXPECT_EQ(form->txt.text(), "2024/06/01");
    }

    messages.clear();
    for (const FieldMode mode : {FieldMode::Text, FieldMode::Kana, FieldMode::Ime}) {
        const TextBox &box = field({.mode = mode, .max = 5}, "1234");
        keys({"<End>"});
        keyin().SelText("長い");
        keys({mode == FieldMode::Kana ? "fa" : "nagai", "<F4>"});
        EXPECT_LE(box.text().size(), 5) << int(mode);
        keyin().SelText("");
        keys({"<End>", "<Backspace>", "<Backspace>", "an", "<Enter>", "<F6>", "<F4>", "ka", "<F6>", "<F4>", "n",
              "<Enter>"});
        EXPECT_LE(box.text().size(), 5) << int(mode);
    }
    EXPECT_THAT(messages, testing::Each(QString("文字制限一杯です")));
    field({.mode = FieldMode::Number}, "12");
    keyin().SelText("abc");
    keyin().SelText("3\t\r\n4");
    EXPECT_EQ(form->txt.text(), "12");
    keyin().SelText("34\t");
    EXPECT_EQ(form->txt.text(), "34");
}

TEST_F(KeyinTest, NoOrderOfKeysBreaksAField)
{
    const QStringList all{"<Backspace>",
                          "<Delete>",
                          "<Left>",
                          "<Right>",
                          "<Shift+Left>",
                          "<Shift+Right>",
                          "<Home>",
                          "<End>",
                          "<Shift+Home>",
                          "<Insert>",
                          "<Muhenkan>",
                          "<F2>",
                          "<F4>",
                          "<F6>",
                          "<Shift+F6>",
                          "<Ctrl+F6>",
                          "<Eisu toggle>",
                          "<Ctrl+C>",
                          "<Ctrl+V>",
                          "<Ctrl+X>",
                          "<Enter>",
                          "<Up>",
                          " ",
                          "a",
                          "i",
                          "u",
                          "e",
                          "o",
                          "k",
                          "h",
                          "n",
                          "n",
                          "m",
                          "t",
                          "y",
                          "1",
                          "2",
                          "-",
                          "."};
    const QRegularExpression number("^[-+]?[0-9]*[.]?[0-9]*(e[0-9]+)?$"), date("^[ 0-9]{4}/[ 0-9]{2}/[ 0-9]{2}$"),
        any("^[^\\x00-\\x1f]{0,7}$");
    std::mt19937 random(6);
    for (int round = 0; round < 150; ++round) {
        const FieldMode mode = std::array{FieldMode::Text,   FieldMode::Text, FieldMode::Kana,
                                          FieldMode::Number, FieldMode::Date, FieldMode::Ime}[size_t(round) % 6];
        typing.InsertMode = true;
        const TextBox &box =
            field({.mode = mode, .max = mode == FieldMode::Date ? 0 : 7}, mode == FieldMode::Number ? "12"
                                                                          : mode == FieldMode::Date ? "2024/05/01"
                                                                                                    : "ｶﾍﾞ");
        QStringList pressed;
        for (int i = 0; i < 60; ++i) {
            pressed += all[int(random() % size_t(all.size()))];
            keys({pressed.last()});
            ASSERT_TRUE((mode == FieldMode::Number ? number
                         : mode == FieldMode::Date ? date
                                                   : any)
                            .match(box.text())
                            .hasMatch())
                << int(mode) << ' ' << box.text().toStdString() << ": " << pressed.join(' ').toStdString();
        }
        form->other.setFocus();
        ASSERT_NE(box.foreColor(), typing.InputColor);
    }
}

TEST_F(KeyinTest, UndoGoesBackByWordsAndDeletions)
{
    const TextBox &box = field({.mode = FieldMode::Text}, "先");
    keys({"<End>", "mitumori", "<Backspace>", "ko"});
    ASSERT_EQ(box.text(), "先見個");
    QStringList back, forth;
    while (keyin().undo(History::Undo))
        back += box.text();
    while (keyin().undo(History::Redo))
        forth += box.text();
    EXPECT_EQ(back, QStringList({"先見", "先見積", "先"}));
    EXPECT_EQ(forth, QStringList({"先見積", "先見", "先見個"}));
    EXPECT_TRUE(form->mnuUndo.enabled());
}

TEST_F(KeyinTest, TheSystemsOwnMethodHasFieldsToItself)
{
    const TextBox &box = field({.mode = FieldMode::Ime});
    EXPECT_EQ(box.imeMode(), Ime::Hiragana);
    compose(*form, "みつもり");
    commit(*form, "見積り");
    keys({"a"});
    EXPECT_EQ(box.text(), "見積りa");
    EXPECT_TRUE(keyin().LostFocus());
    field({.mode = FieldMode::Text});
    EXPECT_EQ(box.imeMode(), Ime::Off);
    commit(*form, "x");
    keys({"<Ctrl+F6>"});
    EXPECT_EQ(box.imeMode(), Ime::Hiragana);
    keys({"ka", "<Ctrl+F6>", "ka", "<Ctrl+F6>", "b"});
    EXPECT_EQ(box.text(), "kab");
}

TEST_F(KeyinTest, KeyModesFollowEachOther)
{
    const TextBox &box = field({.mode = FieldMode::Kana});
    keys({"ka", "<Eisu toggle>", "t1", "<Eisu toggle>", "ka1", "<Eisu toggle>", "ka"});
    EXPECT_EQ(box.text(), "ｶｶﾇka1ｶ");
    for (int i = 0; i < 3; ++i)
        form->cmb.add(QString::number(i));
    keyin().serve(form->cmb, {});
    form->cmb.setFocus();
    keys({"    ", "<Down>", "<Up>", "<Up>"});
    EXPECT_EQ(form->cmb.listIndex(), 0);
}

}

TEST_F(KeyinTest, ADropDownListTellsWhetherItWasChanged)
{
    form->cmb.add("a");
    form->cmb.add("b");
    form->cmb.setListIndex(0);
    keyin().GotFocus(form->cmb, {});
    EXPECT_FALSE(keyin().LostFocus());
    keyin().GotFocus(form->cmb, {});
    form->cmb.setListIndex(1);
    EXPECT_EQ(keyin().PreData(), "a");
    EXPECT_TRUE(keyin().LostFocus());
}

TEST_F(KeyinTest, TheInputBoxShowsItsIndicatorWhateverFieldCameBefore)
{
    typing.InputFep = false;
    const auto box = std::make_shared<frmInput>();
    box->load();
    keyin().GotFocus(box->txtInput, {});
    EXPECT_TRUE(box->pctStatus.KanaOn);
    keyin().LostFocus();
    box->unload();
}

TEST_F(KeyinTest, ADateFieldTakesTheCalendarsDateWhereThereIsOne)
{
    struct Calendar : Form, CalendarWindow {
        Calendar() : Form("Calendar", "", 2000, 2000) {}
    };
    keyin().GotFocus(form->txt, {.mode = FieldMode::Date});
    EXPECT_EQ(keyin().MouseDblClick(), "");
    const QScopedValueRollback<basBrisk::Factory> factory(basBrisk::NewCalendar,
                                                          [] { return std::make_shared<Calendar>(); });
    const User<Calendar> user([](Calendar &calendar) {
        calendar.Does = true;
        calendar.thisMonth = "2024/05/01";
        calendar.hide();
    });
    char16_t key = u'/';
    keyin().Press(key);
    EXPECT_EQ(form->txt.text(), "2024/05/01");
    EXPECT_TRUE(keyin().LostFocus());
}
