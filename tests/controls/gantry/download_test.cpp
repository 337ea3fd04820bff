#include "controls/gantry/DownF.h"

#include "platform/controls/containers.h"
#include "platform/files/file.h"
#include "platform/forms/form.h"
#include "platform/forms/waits.h"

#include "print.h"
#include "servers.h"

#include <future>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const QString folder = "C:\\EST\\IN";
const QString failure = "取得に失敗しました。";

struct Host : Form {
    Host() : Form("Host", "", 6000, 600)
    {
        down.on.ヘッダー情報を取得しました = [this] { events.append("header"); };
        down.on.ダウンロード出来ました = [this] { end("saved"); };
        down.on.エラーメッセージです = [this](QString &text) { end(text); };
    }
    void end(const QString &how)
    {
        events.append(how);
        ended = true;
    }
    DownF down{this, "down", {0, 0, 6000, 300}};
    QStringList events;
    bool ended = false;
};

std::string eucPage(const std::string &body)
{
    return "HTTP/1.0 200 OK\r\ncontent-type: text/html; charset=EUC-JP\r\n\r\n" + body;
}

struct Download : testing::Test {
    Home home;
    const std::shared_ptr<Host> host = std::make_shared<Host>();
    DownF &down = host->down;
    std::promise<void> goOn;
    const Server server{[this](const std::string &request, int client) {
        const auto asks = [&](const std::string &name) { return request.starts_with("GET /" + name); };
        if (asks("slow")) {
            say(client, "HTTP/1.0 200 OK\r\nContent-Length: 2048\r\n\r\n" + std::string(1024, 'x'));
            goOn.get_future().wait();
            return say(client, std::string(1024, 'y'));
        }
        // clang-format off
        say(client, asks("missing") ? page("not found", "404 No")
                  : asks("short")   ? "HTTP/1.0 200 OK\r\nContent-Length: 9\r\n\r\nhalf"
                  : asks("moved")   ? "HTTP/1.0 302 Moved\r\nLocation: /a\r\nContent-Length: 2\r\n\r\nno"
                  : asks("empty")   ? page("")
                  : asks("euc")     ? eucPage("\xA4\xA2\xB0\xA1\x8E\xB1\xF4\xA6" "a\nb\r\nc\r")
                  : asks("torn")    ? eucPage("a\xA4")
                                    : page("\x8c\xa9"));
        // clang-format on
    }};

    Download() { Folder::makeAll(folder); }
    ~Download() override { host->unload(); }

    void start(const QString &page, const QString &name = {})
    {
        host->events.clear();
        host->ended = false;
        down.アドレス(server.address() + '/' + page);
        down.保存フォルダ名(folder);
        down.保存ファイル名(name);
        down.ダウンロード開始();
    }
    QString outcome()
    {
        waitUntil([this] { return host->ended; }, 120);
        return host->events.join(' ');
    }
    QString fetch(const QString &page, const QString &name = {})
    {
        start(page, name);
        return outcome();
    }
    static QStringList saved() { return Folder::list(folder + "\\*"); }
};

TEST_F(Download, EveryMemberAnswersByIdAndByNameAndIsSaved)
{
    // clang-format off
    const std::tuple<const char *, quint32, Variant> properties[] = {
        {"Enabled",        0x6803000D, false},   {"アドレス",       0x6803000C, "a"},
        {"EUCSJIS変換",    0x6803000B, true},    {"テキスト取得",   0x6803000A, true},
        {"テキストデータ", 0x68030009, "b"},     {"接続状態",       0x68030008, "c"},
        {"BackColor",      0x68030007, 0x00FF00}, {"ヘッダー情報",  0x68030006, "d"},
        {"FillColor",      0x68030005, 0xFF0000}, {"保存ファイル名", 0x68030004, "e"},
        {"保存フォルダ名", 0x68030003, "f"},     {"残り時間表示",   0x68030002, false},
        {"取得サイズ表示", 0x68030001, false},   {"ファイルサイズ", 0x68030000, 7},
    };
    // clang-format on
    EXPECT_THAT(down.properties().keys(), IsEmpty());
    QStringList names;
    for (const auto &[name, id, value] : properties) {
        down.put(id, value);
        names.append(name);
    }
    down.put(-512, Font{.name = "ＭＳ ゴシック", .size = 7.5});
    EXPECT_EQ(down.changedProperties, names + QStringList{"Font"});
    EXPECT_EQ(down.properties().keys(), down.changedProperties);

    const auto copy = std::make_shared<Host>();
    copy->down.design(down.properties());
    for (const auto &[name, id, value] : properties)
        EXPECT_EQ(copy->down.get<QString>(name), value.as<QString>()) << name;
    EXPECT_EQ(copy->down.get<Font>("Font").size, 7.5);
    copy->unload();

    for (const auto &[name, id] :
         {std::pair{"ダウンロード開始", 0x6003000EU}, {"ダウンロードキャンセル", 0x6003000FU}, {"Cls", 0x60030018U}})
        EXPECT_EQ(down.members()[name].id, id);
}

TEST_F(Download, SavesUnderAFreeName)
{
    // clang-format off
    const std::array<const char *, 3> cases[] = {
        // page        given          saved as
        {"",           "",            "sample.htm"},
        {"photo.JPEG", "",            "photo.jpg"},
        {"photo.JPEG", "photo.jpeg",  "photo.jpeg"},
        {"a.tar.gz",   "",            "a.tar.gz"},
        {"a.tar.gz",   "",            "a.tar_(1).gz"},
        {"moved",      "a.tar.gz",    "a.tar_(2).gz"},
        {"a",          "data.backup", "data.backup"},
        {"a",          "data.backup", "data_(1)."},
    };
    // clang-format on
    for (const auto &[page, given, name] : cases) {
        EXPECT_EQ(fetch(page, given), "header saved") << name;
        EXPECT_EQ(down.保存ファイル名(), name);
        EXPECT_EQ(File::content(down.保存フォルダ名() + name), "\x8c\xa9");
        EXPECT_EQ(down.ファイルサイズ(), 2);
    }
    EXPECT_EQ(down.接続状態(), "12_データの受信を開始します。");
    EXPECT_EQ(fetch("empty"), "header saved");
    EXPECT_EQ(fetch("empty"), "header " + failure); // A name without a dot cannot be numbered.
}

TEST_F(Download, WhatFailsSavesNothing)
{
    EXPECT_EQ(fetch("missing.dt"), "11_通信中にエラーが発生しました。");
    EXPECT_TRUE(fetch("short.dt").endsWith("11_通信中にエラーが発生しました。"));
    EXPECT_EQ(fetch("x/..\\out.dt"), "header " + failure);
    EXPECT_EQ(fetch("a", "none\\a.dt"), "header " + failure);
    down.テキスト取得(true);
    EXPECT_EQ(fetch("torn.htm"), "header " + failure);
    EXPECT_THAT(saved(), IsEmpty());
    EXPECT_FALSE(File::exists("C:\\EST\\out.dt"));
}

TEST_F(Download, AnEucPageIsConvertedOnlyWhenItsTextIsWanted)
{
    fetch("euc1.htm");
    EXPECT_TRUE(down.EUCSJIS変換());
    EXPECT_TRUE(File::content(folder + "\\euc1.htm").startsWith("\xA4\xA2"));
    down.テキスト取得(true);
    EXPECT_EQ(fetch("euc2.htm"), "header saved");
    EXPECT_EQ(down.テキストデータ(), "あ亜ｱ熙a\r\nb\r\nc\r\n");
    EXPECT_TRUE(File::content(folder + "\\euc2.htm").startsWith("\x82\xA0\x88\x9F\xB1"));
    down.EUCSJIS変換(false);
    fetch("a");
    EXPECT_EQ(down.テキストデータ(), "見");
}

TEST_F(Download, ShowsHowFarItIsAndCanBeCancelled)
{
    constexpr Color blue = rgb(0, 0, 255);
    down.FillColor(blue);
    const auto &bar = dynamic_cast<PictureBox &>(*down.contained().front());
    start("slow.dt");
    waitUntil([&] { return bar.drawing().pixel(10, 10) == blue; }, 120);
    EXPECT_EQ(bar.drawing().pixel(195, 3), blue);
    EXPECT_EQ(bar.drawing().pixel(390, 10), plain(SystemColor::ButtonHighlight));

    down.ダウンロードキャンセル();
    goOn.set_value();
    EXPECT_EQ(outcome(), "header キャンセルしました。");
    EXPECT_THAT(saved(), IsEmpty());
    EXPECT_EQ(fetch("a.dt"), "header saved");
}

TEST_F(Download, TheHostMayBeginAnewInsideAnEvent)
{
    down.on.ヘッダー情報を取得しました = [this] {
        if (down.アドレス().endsWith("first.dt"))
            start("second.dt");
    };
    EXPECT_EQ(fetch("first.dt"), "saved");
    EXPECT_THAT(saved(), ElementsAre("second.dt"));
}

}
