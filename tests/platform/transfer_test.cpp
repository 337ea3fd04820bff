#include "platform/network/transfer.h"

#include "print.h"
#include "servers.h"
#include "platform/files/file.h"
#include "platform/forms/waits.h"

#include <future>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(Ftp, UploadsIntoFoldersMadeOnTheWay)
{
    File::replace("C:\\EST\\表.txt", "estimate");
    Transfer ftp(address());
    const auto done = [&](auto request) {
        request();
        EXPECT_TRUE(ftp.wait(10));
        return ftp.error();
    };
    for (const char *const step : {"見積", "2024"}) {
        EXPECT_EQ(done([&] { ftp.makeFolder(QString::fromUtf8(step)); }), 0);
        EXPECT_EQ(done([&] { ftp.enter(QString::fromUtf8(step)); }), 0);
    }
    EXPECT_EQ(done([&] { ftp.put("C:\\est\\表.txt", "表 #1%.txt"); }), 0);
    const std::string sjis = "\x8c\xa9\x90\xcf", name = "\x95\x5c #1%.txt";
    EXPECT_EQ(content(root / sjis / "2024" / name), "estimate");

    EXPECT_EQ(done([&] { ftp.size("表 #1%.txt"); }), 0);
    EXPECT_EQ(ftp.answer(), "8");
    EXPECT_EQ(done([&] { ftp.list(""); }), 0);
    EXPECT_THAT(ftp.answer().toStdString(), HasSubstr(name));
    EXPECT_EQ(done([&] { ftp.get("表 #1%.txt", "C:\\EST\\back.txt"); }), 0);
    EXPECT_EQ(File::content("C:\\EST\\back.txt"), "estimate");
    for (const char *const state : {"second", "third"}) {
        File::replace("C:\\EST\\表.txt", state);
        EXPECT_EQ(done([&] { ftp.put("C:\\est\\表.txt", "表 #1%.txt", "earlier.txt"); }), 0);
    }
    EXPECT_EQ(content(root / sjis / "2024" / name) + content(root / sjis / "2024/earlier.txt"), "thirdsecond");
    std::ofstream(root / "in/top.txt") << "from the root";
    EXPECT_EQ(done([&] { ftp.text(QString::fromStdString(root / "in/top.txt")); }), 0);
    EXPECT_EQ(ftp.answer(), "from the root");
}

// Copies of one disk back up at the same moment.
TEST_F(Ftp, UploadsSideBySideKeepToTheirOwnFiles)
{
    Transfer lines[] = {Transfer(address()), Transfer(address())};
    for (int round = 0; round < 10; ++round) {
        for (int station = 0; station < 2; ++station) {
            const QString name = QString::number(station);
            File::replace(name, QByteArray(30'000, char('a' + station)));
            lines[station].put(name, name);
        }
        for (int station = 0; station < 2; ++station) {
            lines[station].wait();
            EXPECT_EQ(lines[station].error(), 0);
        }
        for (int station = 0; station < 2; ++station)
            EXPECT_EQ(content(root / std::to_string(station)), std::string(30'000, char('a' + station))) << round;
    }
}

TEST_F(Ftp, AnUploadThatIsCancelledLeavesNothingThere)
{
    File::replace("C:\\EST\\large.txt", QByteArray(100'000'000, 'a'));
    const auto names = [this] {
        std::set<std::string> all;
        for (const auto &entry : fs::directory_iterator(root / "in"))
            all.insert(entry.path().filename());
        return all;
    };
    Transfer ftp(address());
    for (int round = 0; round < 3; ++round) {
        ftp.put("C:\\EST\\large.txt", "in/large.txt");
        EXPECT_EQ(waitUntil([&] { return !names().empty(); }, 10), Wait::Done);
        ftp.cancel();
        EXPECT_THAT(names(), testing::IsEmpty()) << round;
    }
}

TEST_F(Ftp, RefusalsAreNumbersAndLeaveTheFileAlone)
{
    File::replace("C:\\EST\\old.txt", "old");
    Transfer ftp(address());
    ftp.get("missing.txt", "C:\\EST\\old.txt");
    EXPECT_EQ(tried([&] { ftp.text("x"); }), 35764);
    EXPECT_TRUE(ftp.wait(10));
    EXPECT_EQ(ftp.error(), 35759);
    EXPECT_EQ(File::content("C:\\EST\\old.txt"), "old");

    EXPECT_EQ(tried([&] { ftp.put("C:\\EST\\missing.txt", "x"); }), 53);
    EXPECT_EQ(tried([&] { ftp.makeFolder("x\r\nDELE y"); }), 35752);
    ftp.enter("nowhere");
    EXPECT_TRUE(ftp.wait(10));
    EXPECT_EQ(ftp.error(), 35759);
}

TEST(Http, HeaderAndPiecesComeWhileEventsRun)
{
    std::promise<void> arrived;
    const Server server([&](const std::string &, int client) {
        say(client, "HTTP/1.0 200 OK\r\nContent-Length: 6\r\n\r\nabc");
        arrived.get_future().wait_for(std::chrono::seconds(10));
        say(client, "def");
    });
    Transfer http(server.address());
    std::vector<int> states;
    std::vector<qint64> pieces;
    int ends = 0;
    http.changed = [&](Transfer::State s) { states.push_back(s); };
    http.progress = [&](qint64 done, qint64 all) {
        EXPECT_EQ(all, 6);
        EXPECT_THAT(http.header().toStdString(), HasSubstr("Content-Length: 6"));
        pieces.push_back(done);
        if (done == 3)
            arrived.set_value();
    };
    http.finished = [&] { ++ends; };
    http.text("/page");
    EXPECT_TRUE(http.wait(10));
    EXPECT_EQ(http.answer(), "abcdef");
    EXPECT_THAT(pieces, ElementsAre(3, 6));
    EXPECT_THAT(states, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 12));
    EXPECT_EQ(ends, 1);
}

TEST(Http, AsksForWhatWasWritten)
{
    const Server server([](const std::string &line, int client) {
        say(client, line.find("missing") != std::string::npos ? page("<body>no", "404 Not Found") : page(line));
    });
    // clang-format off
    struct { const char *address, *name, *line; } const cases[] = {
        {"/a/b.asp?x=1&y=2", "", "GET /a/b.asp?x=1&y=2 HTTP/1.1"},
        {"", "s.asp?name=表 店", "GET /s.asp?name=%95%5C%20%93X HTTP/1.1"},
        {"/dir", "file", "GET /dir/file HTTP/1.1"},
        {"/dir/", "/other", "GET /other HTTP/1.1"},
        {"\\dir\\", "sub\\file", "GET /dir/sub/file HTTP/1.1"},
    };
    // clang-format on
    for (const auto &c : cases) {
        Transfer http(server.address() + c.address);
        http.text(QString::fromUtf8(c.name));
        EXPECT_TRUE(http.wait(10));
        EXPECT_EQ(http.answer(), c.line);
    }
    Transfer http(server.address());
    http.text("missing");
    EXPECT_TRUE(http.wait(10));
    EXPECT_EQ(http.error(), 35759);
    EXPECT_EQ(http.answer(), "<body>no");
}

TEST(Http, SilenceCancellingAndRefusedConnections)
{
    const Server server([](const std::string &, int client) {
        say(client, "HTTP/1.0 200 OK\r\nContent-Length: 6\r\n\r\nabc");
        untilClosed(client);
    });
    Transfer http(server.address());
    http.patience = 1;
    http.text("x");
    EXPECT_TRUE(http.wait(10));
    EXPECT_EQ(http.error(), 35761);

    http.patience = 20;
    std::vector<int> states;
    http.changed = [&](Transfer::State s) { states.push_back(s); };
    http.progress = [&](qint64, qint64) { http.cancel(); };
    http.text("x");
    EXPECT_TRUE(http.wait(10));
    EXPECT_EQ(http.error(), 35756);
    EXPECT_EQ(states.back(), Transfer::Disconnected);

    Transfer nobody(QString("http://127.0.0.1:%1").arg(freePort()));
    nobody.text("x");
    EXPECT_TRUE(nobody.wait(10));
    EXPECT_EQ(nobody.error(), 35754);
    Transfer wrong("nothing://x");
    wrong.text("x");
    EXPECT_TRUE(wrong.wait(10));
    EXPECT_EQ(wrong.error(), 35752);
}

TEST(Http, ATransferMayEndInItsOwnEvent)
{
    const Server server([](const std::string &, int client) { say(client, page("abc")); });
    auto http = std::make_unique<Transfer>(server.address());
    http->finished = [&] { http.reset(); };
    http->text("x");
    EXPECT_EQ(waitUntil([&] { return !http; }, 10), Wait::Done);
}
