#include "platform/transfer.h"

#include "home.h"
#include "platform/file.h"
#include "platform/form.h"
#include "print.h"

#include <arpa/inet.h>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using testing::ElementsAre;
using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

int freePort()
{
    const int s = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in a{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t length = sizeof a;
    ::bind(s, reinterpret_cast<sockaddr *>(&a), length);
    ::getsockname(s, reinterpret_cast<sockaddr *>(&a), &length);
    ::close(s);
    return ntohs(a.sin_port);
}

// Answers one connection after the other; the work gets the request's first line and the socket.
class Server {
public:
    const int port = freePort();
    explicit Server(std::function<void(const std::string &, int)> work)
    {
        listener = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in a{.sin_family = AF_INET, .sin_port = htons(uint16_t(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        const int yes = 1;
        ::setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        ::bind(listener, reinterpret_cast<sockaddr *>(&a), sizeof a);
        ::listen(listener, 8);
        thread = std::thread([this, work] {
            for (int client; (client = ::accept(listener, nullptr, nullptr)) >= 0; ::close(client)) {
                char bytes[4096];
                const ssize_t n = ::read(client, bytes, sizeof bytes);
                const std::string all(bytes, size_t(std::max<ssize_t>(n, 0)));
                work(all.substr(0, all.find("\r\n")), client);
            }
        });
    }
    ~Server()
    {
        ::shutdown(listener, SHUT_RDWR);
        thread.join();
        ::close(listener);
    }
    QString address() const { return QString("http://127.0.0.1:%1").arg(port); }

private:
    int listener;
    std::thread thread;
};

void say(int client, const std::string &text)
{
    (void)!::write(client, text.data(), text.size());
}
std::string page(const std::string &body, const std::string &status = "200 OK")
{
    return "HTTP/1.0 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\nX-Mark: 1\r\n\r\n" + body;
}

struct Ftp : testing::Test {
    Home home;
    const fs::path folder = home.path().toStdString() + "/ftp", root = folder / "root";
    const int port = freePort();
    pid_t server = 0;

    void SetUp() override
    {
        fs::create_directories(root / "in");
        const std::string me = std::getenv("USER") ? std::getenv("USER") : "root";
        std::ofstream(folder / "conf") << "listen=YES\nlisten_address=127.0.0.1\nlisten_port=" << port << "\nbackground=NO\n"
            << "run_as_launching_user=YES\nftp_username=" << me << "\nanonymous_enable=YES\nno_anon_password=YES\nanon_root=" << root.string()
            << "\nwrite_enable=YES\nanon_upload_enable=YES\nanon_mkdir_write_enable=YES\nanon_other_write_enable=YES\nanon_umask=022\n"
            << "anon_world_readable_only=NO\nallow_writeable_chroot=YES\nconnect_from_port_20=NO\nseccomp_sandbox=NO\nisolate=NO\n"
            << "isolate_network=NO\nxferlog_enable=NO\nsecure_chroot_dir=" << root.string() << "\n";
        server = ::fork();
        if (server == 0) {
            ::execl("/usr/sbin/vsftpd", "vsftpd", (folder / "conf").c_str(), nullptr);
            ::_exit(1);
        }
        for (int i = 0; i < 200 && !listening(); ++i)
            ::usleep(10'000);
    }
    void TearDown() override
    {
        ::kill(server, SIGTERM);
        ::waitpid(server, nullptr, 0);
        fs::remove_all(folder);             // names that Qt cannot spell
    }
    bool listening() const
    {
        const int s = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in a{.sin_family = AF_INET, .sin_port = htons(uint16_t(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        const bool answers = ::connect(s, reinterpret_cast<sockaddr *>(&a), sizeof a) == 0;
        ::close(s);
        return answers;
    }
    QString address() const { return QString("ftp://127.0.0.1:%1").arg(port); }
};

std::string content(const fs::path &file)
{
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
}

}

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
    std::ofstream(root / "in/top.txt") << "from the root";
    EXPECT_EQ(done([&] { ftp.text(QString::fromStdString(root / "in/top.txt")); }), 0);
    EXPECT_EQ(ftp.answer(), "from the root");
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
    EXPECT_FALSE(ftp.busy());
    ftp.enter("nowhere");
    EXPECT_TRUE(ftp.wait(10));
    EXPECT_EQ(ftp.error(), 35759);
}

TEST(Http, HeaderAndPiecesComeWhileEventsRun)
{
    const Server server([](const std::string &, int client) {
        say(client, "HTTP/1.0 200 OK\r\nContent-Length: 6\r\n\r\nabc");
        ::usleep(150'000);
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
    struct { const char *address, *name, *line; } const cases[] = {
        {"/a/b.asp?x=1&y=2", "", "GET /a/b.asp?x=1&y=2 HTTP/1.1"},
        {"", "s.asp?name=表 店", "GET /s.asp?name=%95%5C%20%93X HTTP/1.1"},
        {"/dir", "file", "GET /dir/file HTTP/1.1"},
        {"/dir/", "/other", "GET /other HTTP/1.1"},
        {"\\dir\\", "sub\\file", "GET /dir/sub/file HTTP/1.1"},
    };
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
        ::sleep(2);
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

TEST(SocketTest, SpeaksUntilTheServerCloses)
{
    const Server server([](const std::string &line, int client) { say(client, "answer to " + line); });
    Socket socket;
    QByteArray got;
    bool closed = false;
    int error = 0;
    EXPECT_EQ(tried([&] { socket.send("x"); }), 35754);
    socket.connected = [&] { socket.send("POST\r\n"); };
    socket.data = [&](const QByteArray &bytes) { got += bytes; };
    socket.closed = [&] { closed = true; };
    socket.failed = [&](int number) { error = number; };
    socket.connect("127.0.0.1", server.port);
    EXPECT_EQ(waitUntil([&] { return closed; }, 10), Wait::Done);
    EXPECT_EQ(got, "answer to POST");
    socket.connect("127.0.0.1", freePort());
    EXPECT_EQ(waitUntil([&] { return error != 0; }, 10), Wait::Done);
}
