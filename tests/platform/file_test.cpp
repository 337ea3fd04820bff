#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/files/sharing.h"

#include "elsewhere.h"
#include "home.h"

#include <array>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <linux/magic.h>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <random>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/statfs.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

bool onFileServer = false;
pid_t neighbour = 0; // another program at this station
int removed = 0, unlocked = 0;
bool numbersNames = false; // Each program is at a station of its own, whose mount has lost the server's file numbers.
QStringList lookedFor;

bool isOpenHere(const std::string &path)
{
    for (const pid_t program : {::getpid(), neighbour}) {
        std::error_code gone;
        for (const fs::path &open : fs::directory_iterator("/proc/" + std::to_string(program) + "/fd", gone)) {
            const std::string target = fs::read_symlink(open, gone);
            if (target == path || target == path + " (deleted)")
                return true;
        }
    }
    return false;
}

}

// On a mounted file server, a file that this station still has open is removed instead of replaced.
extern "C" int rename(const char *from, const char *to) noexcept
{
    if (onFileServer && isOpenHere(to)) {
        errno = ::unlink(to) == 0 ? EACCES : ENOENT;
        ++removed;
        return -1;
    }
    return ::renameat(AT_FDCWD, from, AT_FDCWD, to);
}

extern "C" int fcntl(int file, int command, ...)
{
    va_list rest;
    va_start(rest, command);
    void *const last = va_arg(rest, void *);
    va_end(rest);
    if (command == F_OFD_SETLK && static_cast<struct flock *>(last)->l_type == F_UNLCK)
        ++unlocked;
    else if (onFileServer)
        ::usleep(200);
    return int(::syscall(SYS_fcntl, file, command, last));
}

extern "C" ssize_t pread(int file, void *bytes, size_t count, off_t offset)
{
    if (onFileServer)
        ::usleep(200);
    return ::syscall(SYS_pread64, file, bytes, count, offset);
}

extern "C" int fstat(int file, struct stat *status) noexcept
{
    const int result = ::fstatat(file, "", status, AT_EMPTY_PATH);
    if (numbersNames)
        status->st_ino = 1;
    return result;
}

extern "C" int flock(int file, int operation) noexcept
{
    return numbersNames ? 0 : int(::syscall(SYS_flock, file, operation));
}

extern "C" int access(const char *path, int mode) noexcept
{
    lookedFor.append(path);
    return ::faccessat(AT_FDCWD, path, mode, 0);
}

extern "C" int statfs(const char *path, struct statfs *disk) noexcept
{
    const int result = int(::syscall(SYS_statfs, path, disk));
    if (onFileServer)
        disk->f_type = SMB2_SUPER_MAGIC;
    return result;
}

namespace {

struct Files : testing::Test {
    Home home;
    fs::path drive = home.path().toStdString() + "/drives";

    void SetUp() override { Folder::makeAll("C:\\EST\\DATA\\est"); }
    void make(const std::string &real, const std::string &text = "x") const { std::ofstream(drive / real) << text; }
};

}

TEST_F(Files, NamesLeadWhereTheyShould)
{
    make("c/EST/DATA/est/File.mit", "1");
    make("c/EST/Win.dt", "2");
    make("c/Root.txt", "3");
    fs::create_directories(drive / "../shares/server/Data");
    make("../shares/server/Data/a.txt", "4");
    make("c/ハ\u3099ス.txt", "5"); // as a Mac writes it
    EXPECT_EQ(Paths::stored((drive / "c/ハ\u3099ス.txt").c_str()), "C:\\バス.txt");
    Folder::enter("C:\\est\\data");

    // clang-format off
    struct { const char *name, *text; } const good[] = {
        {"C:\\EST\\DATA\\est\\File.mit", "1"}, {"c:/est/data/EST/FILE.MIT", "1"}, {"est\\file.mit", "1"}, {"c:est\\file.mit", "1"},
        {".\\EST\\.\\x\\..\\file.mit", "1"}, {"..\\win.dt", "2"}, {"\\est\\WIN.DT. ", "2"}, {"C:\\..\\..\\..\\root.txt", "3"},
        {"..\\..\\..\\..\\..\\etc\\..\\root.txt", "3"}, {"\\\\SERVER\\data\\A.TXT", "4"}, {"\\\\server\\data\\..\\..\\..\\a.txt", "4"},
        {"C:\\バス.txt", "5"},
    };
    // clang-format on
    for (const auto &c : good)
        EXPECT_EQ(File::content(QString::fromUtf8(c.name)), c.text) << c.name;

    fs::create_symlink("/nowhere", drive / "d");
    fs::create_symlink("/nowhere", drive / "c/Link");
    // clang-format off
    struct { const char *name; int error; } const bad[] = {
        {"", 52}, {"C:\\a*b", 52}, {"C:\\a?b", 52}, {"C:\\a\"b", 52}, {"C:\\a<b", 52}, {"C:\\a:b", 52}, {"C:\\a\x01" "b", 52}, {"\\\\server", 52},
        {"C:\\EST\\missing.dt", 53}, {"C:\\missing\\win.dt", 76}, {"q:\\win.dt", 68}, {"\\\\server\\other\\a", 68}, {"\\\\none\\data\\a", 68},
        {"d:\\a.txt", 71}, {"C:\\Link\\a.txt", 71}, {"C:\\EST", 75},
    };
    // clang-format on
    for (const auto &c : bad)
        EXPECT_EQ(tried([&] { File::content(QString::fromUtf8(c.name)); }), c.error) << c.name;
}

TEST_F(Files, TwinsAndChangingFolders)
{
    make("c/EST/b.TXT", "lower");
    make("c/EST/B.txt", "upper");
    EXPECT_EQ(File::content("C:\\EST\\b.TXT"), "lower");
    EXPECT_EQ(File::content("C:\\EST\\b.txt"), "upper");
    fs::last_write_time(drive / "c/EST", fs::file_time_type::clock::now() - std::chrono::hours(1));
    for (int i = 0; i < 20; ++i) {
        const QString name = QString("C:\\EST\\New%1.txt").arg(i);
        EXPECT_FALSE(File::exists(name.toUpper()));
        File::replace(name, "x");
        EXPECT_TRUE(File::exists(name.toUpper()));
        File::remove(name.toLower());
        EXPECT_FALSE(File::exists(name));
    }
}

TEST_F(Files, ALargeFolderFollowsOwnChanges)
{
    for (int i = 0; i < 1100; ++i)
        make("c/EST/old" + std::to_string(i));
    for (int i = 0; i < 20; ++i) {
        const QString name = QString("C:\\EST\\New%1").arg(i);
        EXPECT_FALSE(File::exists(name.toUpper()));
        File::replace(name, "x");
        File::rename(name.toUpper(), name + "b");
        EXPECT_FALSE(File::exists(name.toLower()));
        File::remove(name.toLower() + "B");
        EXPECT_EQ(tried([&] { File::content(name + "B"); }), 53);
        File::binary(name + "c").close();
        EXPECT_TRUE(File::exists(name + "C"));

        // Another station acts just before this one does.
        make("c/EST/Theirs" + std::to_string(i));
        fs::remove(drive / ("c/EST/old" + std::to_string(i)));
        File::remove(name + "c");
        EXPECT_TRUE(File::exists(QString("C:\\est\\Theirs%1").arg(i)));
        EXPECT_EQ(tried([&] { File::content(QString("C:\\EST\\OLD%1").arg(i)); }), Err::NoFile);
    }
}

TEST_F(Files, RenewingKeepsTheHold)
{
    File::replace("a.rec", "old content");
    File held = File::binary("a.rec", File::Change);
    held.renew("new");
    EXPECT_EQ(elsewhere([] { return tried([] { File::binary("a.rec", File::WriteAlone); }); }), 70);
    held.put(4, "er");
    EXPECT_EQ(File::content("a.rec"), "newer");
    held.close();
    EXPECT_EQ(tried([] { File::binary("a.rec", File::Write).renew("shared"); }), 54);
    EXPECT_EQ(File::content("a.rec"), "newer");
}

TEST_F(Files, AServerThatReplacesNoOpenFileLosesNone)
{
    const QScopedValueRollback<bool> server(onFileServer, true);
    File::replace("a.txt", "old");
    File::replace("b.txt", "copied");
    const auto output = [] {
        File file = File::output("a.txt");
        file.put(1, "printed");
        file.close();
    };
    const auto renew = [] {
        File file = File::binary("a.txt", File::Change);
        file.renew("renewed");
        file.renew("again");
        EXPECT_EQ(elsewhere([] { return tried([] { File::binary("a.txt", File::WriteAlone); }); }), 70);
    };
    const std::pair<std::function<void()>, QByteArray> ways[] = {
        {[] { File::replace("a.txt", "new"); }, "new"},
        {output, "printed"},
        {renew, "again"},
        {[] { File::copy("b.txt", "a.txt"); }, "copied"},
    };
    for (const auto &[change, content] : ways) {
        const QByteArray before = File::content("a.txt");
        File reader = File::binary("a.txt", File::Read);
        const int other = ::open((drive / "c/EST/a.txt").c_str(), O_RDONLY); // another program at this station
        const pid_t station = ::fork();
        if (station == 0) {
            int error = 0;
            for (int i = 0; i < 100 && !error; ++i, ::usleep(500))
                error = tried([] { File::content("a.txt"); });
            ::_exit(error);
        }
        std::thread closing([=] { ::usleep(20'000), ::close(other); });
        EXPECT_EQ(tried(change), 0);
        closing.join();
        int missed = -1;
        ::waitpid(station, &missed, 0);
        EXPECT_EQ(missed, 0);
        EXPECT_EQ(File::content("a.txt"), content);
        EXPECT_EQ(reader.get(1, int(before.size())), before);
    }
}

TEST_F(Files, ProgramsAtOneStationLoseNothingOnAServer)
{
    const QScopedValueRollback<bool> server(onFileServer, true);
    File::replace("a.txt", "0");
    const pid_t reader = ::fork();
    if (reader == 0) {
        int missed = 0;
        for (int i = 0; i < 300; ++i)
            missed += tried([] { File::content("a.txt"); }) != 0;
        ::_exit(missed);
    }
    const QScopedValueRollback<pid_t> beside(neighbour, reader);
    removed = 0;
    for (int i = 1; i <= 50; ++i)
        File::replace("a.txt", QByteArray::number(i));
    int missed = -1;
    ::waitpid(reader, &missed, 0);
    EXPECT_EQ(missed, 0);
    EXPECT_EQ(removed, 0);

    // Both may have the same handle at the server, with one lock.
    const File held = File::binary("a.txt", File::Change);
    unlocked = 0;
    EXPECT_EQ(tried([] { File::binary("a.txt", File::Change); }), Err::Locked);
    EXPECT_EQ(unlocked, 0);
}

TEST_F(Files, ALockHoldsWhereTheMountHasLostTheFileNumbers)
{
    const QScopedValueRollback<bool> server(onFileServer, true), names(numbersNames, true);
    File::replace("a.txt", "");
    constexpr int lines = 100;
    std::array<pid_t, 3> writers{};
    for (pid_t &writer : writers) {
        if ((writer = ::fork()) != 0)
            continue;
        for (int written = 0, tries = 0; written < lines && tries < 30 * lines; ++tries) {
            written += tried([] {
                           File held = File::binary("a.txt", File::Change);
                           held.renew(held.get(1, int(held.size())) + '+');
                       }) == 0;
        }
        ::_exit(0);
    }
    for (const pid_t writer : writers)
        ::waitpid(writer, nullptr, 0);
    EXPECT_EQ(File::content("a.txt").size(), lines * int(writers.size()));
}

// The mount would take two spellings of a folder for two folders, and then number names.
TEST_F(Files, AFolderOnAServerIsLookedForInItsOwnLetters)
{
    fs::create_directories(drive / "c/EST/DATA/Bil");
    fs::create_directories(drive / "c/EST/DATA/BIL");
    make("c/EST/DATA/Bil/a.txt", "first");
    make("c/EST/DATA/BIL/a.txt", "second");
    make("c/EST/DATA/est/a.txt", "only");
    const QScopedValueRollback<bool> server(onFileServer, true);
    lookedFor.clear();
    EXPECT_EQ(File::content("C:\\est\\data\\EST\\a.txt"), "only");
    EXPECT_TRUE(Folder::exists("C:\\EST\\Data\\Est\\"));
    EXPECT_EQ(Folder::list("C:\\EST\\DATA\\EST\\*"), QStringList{"a.txt"});
    EXPECT_FALSE(File::exists("C:\\EST\\DATA\\EST\\b.txt"));
    EXPECT_EQ(lookedFor.filter(QRegularExpression("/est/DATA|DATA/E|/data/")), QStringList());
    EXPECT_EQ(File::content("C:\\EST\\DATA\\Bil\\a.txt"), "first");
    EXPECT_EQ(File::content("C:\\EST\\DATA\\BIL\\a.txt"), "second");
}

TEST_F(Files, WhoeverLooksFirstFinishesWhatAKilledProgramLeftOnAServer)
{
    const QScopedValueRollback<bool> server(onFileServer, true);
    const fs::path real = drive / "c/EST/a.txt";
    const std::function<bool()> looks[] = {
        [] { return File::exists("a.txt"); },
        [] { return File::content("A.TXT") == "new"; },
        [] { return Folder::list("*.txt") == QStringList{"a.txt"}; },
        [] { return File::binary("a.txt", File::Write).size() == 3; },
        [] { return tried([] { File::rename("a.txt", "b.txt"), File::rename("b.txt", "a.txt"); }) == 0; },
    };
    for (const auto &look : looks) {
        File::replace("a.txt", "old");
        const int reader = ::open(real.c_str(), O_RDONLY);
        const pid_t writer = ::fork();
        if (writer == 0)
            ::_exit(tried([] { File::replace("a.txt", "new"); }));
        while (fs::exists(real) && ::waitpid(writer, nullptr, WNOHANG) == 0)
            ::usleep(1000);
        ::kill(writer, SIGKILL);
        ::waitpid(writer, nullptr, 0);
        ::close(reader);
        EXPECT_FALSE(fs::exists(real));
        EXPECT_EQ(elsewhere([&] { return look(); }), 1);
        EXPECT_EQ(File::content("a.txt"), "new");
        EXPECT_EQ(std::distance(fs::directory_iterator(drive / "c/EST"), {}), 2);
    }
    fs::rename(real, drive / "c/EST/.~a.txt"); // It may be half a file.
    EXPECT_EQ(tried([] { File::content("a.txt"); }), Err::NoFile);
}

TEST_F(Files, ADiskSaysWhetherStationsCanShareIt)
{
    EXPECT_EQ(trySharing("C:\\EST\\"), Sharing::Works);
    EXPECT_EQ(trySharing("C:\\none\\"), Sharing::RefusesFiles);
    EXPECT_EQ(Folder::list("C:\\EST\\*"), QStringList());
}

TEST_F(Files, OneFolderUnderTwoNames)
{
    fs::create_symlink(drive / "c/EST", drive / "d");
    EXPECT_TRUE(Folder::same("D:\\data\\", "C:\\EST\\DATA"));
    EXPECT_FALSE(Folder::same("D:\\", "C:\\EST\\DATA"));
    EXPECT_FALSE(Folder::same("C:\\none", "C:\\none"));
}

TEST_F(Files, BytesAndRecords)
{
    struct Pair {
        qint16 a;
        qint32 b;
    } __attribute__((packed));

    File file = File::binary("a.bin");
    file.put(5, Pair{1, -2});
    EXPECT_EQ(file.size(), 10);
    EXPECT_EQ(file.get(1, 6), QByteArray("\0\0\0\0\1\0", 6));
    EXPECT_EQ(file.get<Pair>(5).b, -2);
    EXPECT_EQ(file.get(9, 4), QByteArray("\xFF\xFF\0\0", 4));
    File copy = file;
    copy.close();
    EXPECT_FALSE(file);
    EXPECT_EQ(tried([&] { file.get(1, 1); }), 52);
    EXPECT_EQ(tried([] { File::binary("none.bin", File::Read); }), 53);
    EXPECT_EQ(tried([] { File::binary("none.bin", File::Change); }), 53);
}

TEST_F(Files, TextsByFieldsAndLines)
{
    File file = File::output("base.dt");
    file.print("Quillon:", "見本,建設");
    file.print(1, File::zone, -2, File::zone, 3);
    file.print(5, 6, 7);
    file.print(1, ",昭和,", 1925, ",", true);
    file.printLine("\"a,b\",2.5,\"\"");
    EXPECT_FALSE(File::exists("base.dt"));
    file.close();
    EXPECT_EQ(QString::fromUtf8(File::content("base.dt")).section("\r\n", 1, 2),
              " 1            -2             3 \r\n 5  6  7 ");

    file = File::input("BASE.DT");
    QString text, quoted, rest;
    int a, b, c;
    bool flag;
    double number;
    EXPECT_EQ(file.line(), "Quillon:見本,建設");
    file.read(a, b, c);
    EXPECT_THAT((std::array{a, b, c}), ElementsAre(1, -2, 3));
    file.read(a);
    EXPECT_EQ(file.line(), "6  7 ");
    file.read(a, text, c, flag);
    EXPECT_EQ(text, "昭和");
    EXPECT_EQ(c, 1925);
    EXPECT_TRUE(flag);
    file.read(quoted, number, rest);
    EXPECT_EQ(quoted, "a,b");
    EXPECT_EQ(number, 2.5);
    EXPECT_TRUE(file.atEnd());
    EXPECT_EQ(tried([&] { file.line(); }), 62);

    QScopedValueRollback<decltype(reportError)> reporter(reportError, [](const Error &, const Where &where, int line) {
        EXPECT_EQ(line, where.line);
        return Answer::Next;
    });
    const OnError report;
    file.read(text);

    make("c/EST/unix.txt", "one\ntwo\n\nlast");
    QStringList lines;
    for (File unix = File::input("unix.txt"); !unix.atEnd();)
        lines.append(unix.line());
    EXPECT_EQ(lines, (QStringList{"one", "two", "", "last"}));
}

TEST_F(Files, AnOutputThatIsDroppedChangesNothing)
{
    File::replace("a.txt", "old");
    fs::permissions(drive / "c/EST/a.txt", fs::perms(0640));
    {
        File half = File::output("a.txt");
        half.print("new");
        EXPECT_EQ(File::content("a.txt"), "old");
    }
    EXPECT_EQ(File::content("a.txt"), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator(drive / "c/EST"), {}), 2);

    File whole = File::output("a.txt");
    whole.put(3, "bytes");
    whole.close();
    EXPECT_EQ(File::content("a.txt"), QByteArray("\0\0bytes", 7));
    EXPECT_EQ(fs::status(drive / "c/EST/a.txt").permissions(), fs::perms(0640));
}

TEST_F(Files, KilledWritersLeaveTheOldFileOrTheNewOne)
{
    const auto text = [](int round) { return QByteArray(200'000, char('a' + round % 26)); };
    File::replace("a.txt", text(0));
    std::mt19937 random(7);
    int killed = 0;
    for (int round = 1; round <= 60 || (killed == 0 && round < 5000); ++round) {
        int running[2];
        ASSERT_EQ(::pipe(running), 0);
        const pid_t writer = ::fork();
        if (writer == 0) {
            File::replace("a.txt", text(round));
            ::close(running[1]);
            for (int i = round + 1;; ++i)
                File::replace("a.txt", text(i));
        }
        // On a busy machine the writer would be killed before it has begun, so its first write is awaited.
        ::close(running[1]);
        char nothing;
        EXPECT_EQ(::read(running[0], &nothing, 1), 0);
        ::close(running[0]);
        ::usleep(random() % 8000);
        ::kill(writer, SIGKILL);
        ::waitpid(writer, nullptr, 0);
        const QByteArray left = File::content("a.txt");
        ASSERT_EQ(left, QByteArray(200'000, left.isEmpty() ? '?' : left[0])) << round;
        killed += fs::exists(drive / "c/EST/.~a.txt");
    }
    EXPECT_GT(killed, 0);
    EXPECT_EQ(Folder::list("*"), QStringList{"a.txt"});
    File::replace("a.txt", "at last");
    EXPECT_EQ(File::content("a.txt"), "at last");
}

TEST_F(Files, StationsAndHandlesExcludeEachOther)
{
    const auto open = [](File::Use use) { return tried([=] { File::binary("list.mit", use); }); };
    File::replace("list.mit", "x");
    // clang-format off
    struct { File::Use held; int read, readAlone, write, writeAlone, change; } const cases[] = {
        {File::Read, 0, 0, 0, 0, 0}, {File::ReadAlone, 0, 0, 70, 70, 70}, {File::Write, 0, 70, 0, 70, 70},
        {File::WriteAlone, 0, 70, 70, 70, 70}, {File::Change, 0, 70, 70, 70, 70},
    };
    // clang-format on
    for (const auto &c : cases) {
        File held = File::binary("list.mit", c.held);
        const auto results = [&] {
            return std::array{open(File::Read), open(File::ReadAlone), open(File::Write), open(File::WriteAlone),
                              open(File::Change)};
        };
        const std::array expected{c.read, c.readAlone, c.write, c.writeAlone, c.change};
        EXPECT_EQ(results(), expected) << c.held;
        EXPECT_EQ(elsewhere([&] { return results() == expected; }), 1) << c.held;
        const int refused = c.held == File::Read ? 0 : 70;
        EXPECT_EQ(tried([] { File::replace("list.mit", "y"); }), refused);
        EXPECT_EQ(tried([] { File::rename("list.mit", "b"), File::rename("b", "list.mit"); }), refused);
        EXPECT_EQ(tried([] { File::remove("list.mit"), File::replace("list.mit", "x"); }), refused);
    }
    EXPECT_EQ(open(File::WriteAlone), 0);
}

TEST_F(Files, ReadingAfterOutputIsASafeChange)
{
    File::replace("count.txt", "0\r\n");
    const auto add = [] {
        for (int i = 0; i < 25;) {
            i += tried([] {
                     File next = File::output("count.txt");
                     int count;
                     File::input("count.txt").read(count);
                     next.print(count + 1);
                     next.close();
                 }) == 0;
        }
        return 0;
    };
    std::vector<pid_t> stations(4);
    for (pid_t &station : stations)
        if (station = ::fork(); station == 0)
            ::_exit(add());
    for (const pid_t station : stations)
        ::waitpid(station, nullptr, 0);
    EXPECT_EQ(File::content("count.txt"), " 100 \r\n");
}

TEST_F(Files, StationsAppendWholeLines)
{
    make("c/EST/log.txt", "broken");
    std::vector<pid_t> stations(4);
    for (pid_t &station : stations) {
        if (station = ::fork(); station == 0) {
            for (int i = 0; i < 100; ++i)
                File::appendLine("log.txt", QString(50, u'記'));
            ::_exit(0);
        }
    }
    for (const pid_t station : stations)
        ::waitpid(station, nullptr, 0);
    File log = File::input("log.txt");
    EXPECT_EQ(log.line(), "broken");
    int lines = 0;
    for (; !log.atEnd(); ++lines)
        ASSERT_EQ(log.line(), QString(50, u'記'));
    EXPECT_EQ(lines, 400);
}

TEST_F(Files, CopiesMovesAndAttributes)
{
    File::replace("a.txt", "text");
    fs::last_write_time(drive / "c/EST/a.txt", fs::file_time_type::clock::now() - std::chrono::hours(1000));
    File::setPrivate("a.txt");
    File::copy("a.txt", "B.txt");
    EXPECT_EQ(File::date("b.txt"), File::date("a.txt"));
    EXPECT_EQ(fs::status(drive / "c/EST/B.txt").permissions() & fs::perms(0007), fs::perms::none);
    EXPECT_EQ(tried([] { File::copy("a.txt", "A.TXT"); }), 70);
    EXPECT_EQ(tried([] { File::copy("none", "a.txt"); }), 53);
    EXPECT_EQ(File::content("a.txt"), "text");

    EXPECT_EQ(tried([] { File::rename("a.txt", "b.TXT"); }), 58);
    File::rename("a.txt", "A.TXT");
    File::rename("b.txt", "DATA\\c.txt");
    EXPECT_EQ(Folder::list("C:\\EST\\*.*"), QStringList{"A.TXT"});
    EXPECT_EQ(tried([] { File::rename("none", "x"); }), 53);
    EXPECT_EQ(tried([] { File::rename("a.txt", "none\\x"); }), 76);

    File::setReadOnly("a.txt", true);
    EXPECT_TRUE(File::readOnly("a.txt"));
    for (const auto &change : std::initializer_list<std::function<void()>>{
             [] { File::replace("a.txt", ""); }, [] { File::remove("a.txt"); }, [] { File::binary("a.txt"); },
             [] { File::copy("data\\c.txt", "a.txt"); }})
        EXPECT_EQ(tried(change), 75);
    File::setReadOnly("a.txt", false);
    File::remove("a.txt");
}

TEST_F(Files, WhatAnotherUserLeftUnfinishedIsNotInTheWay)
{
    if (::geteuid() != 0)
        GTEST_SKIP() << "needs a second user";
    fs::permissions(home.path().toStdString(), fs::perms(0777));
    fs::permissions(drive / "c/EST", fs::perms(0777));
    make("c/EST/a.txt", "old");
    fs::permissions(drive / "c/EST/a.txt", fs::perms(0666));
    make("c/EST/.~a.txt", "left");
    const auto asOther = [] {
        return elsewhere([] {
            constexpr int nobody = 65534;
            return ::setuid(nobody) ? 1 : tried([] { File::replace("a.txt", "new"); });
        });
    };
    {
        const File writing = File::output("a.txt");
        EXPECT_EQ(asOther(), 70);
    }
    make("c/EST/.~a.txt", "left");
    EXPECT_EQ(asOther(), 0);
    EXPECT_EQ(File::content("a.txt"), "new");
}

TEST_F(Files, FullDisks)
{
    File::replace("a.txt", "old");
    EXPECT_EQ(elsewhere([] {
                  ::signal(SIGXFSZ, SIG_IGN);
                  const rlimit small{1000, 1000};
                  ::setrlimit(RLIMIT_FSIZE, &small);
                  return tried([] { File::replace("a.txt", QByteArray(5000, 'x')); });
              }),
              61);
    EXPECT_EQ(File::content("a.txt"), "old");
}

TEST_F(Files, FoldersAreListedFoundAndMade)
{
    for (const char *name : {"a.olb", "b.TLB", "c.lib", "Pe1.mit", "noext", ".~left"})
        make(std::string("c/EST/DATA/") + name);
    EXPECT_EQ(Folder::list("C:\\EST\\DATA\\*.?lb"), (QStringList{"a.olb", "b.TLB"}));
    EXPECT_EQ(Folder::list("C:\\est\\data\\pe*.MIT"), QStringList{"Pe1.mit"});
    EXPECT_EQ(Folder::list("DATA\\*.*").size(), 5);
    EXPECT_EQ(Folder::folders("c:\\est\\data\\"), QStringList{"est"});
    EXPECT_TRUE(Folder::list("C:\\none\\*").isEmpty());

    fs::create_directory_symlink("..", drive / "c/EST/DATA/est/up");
    make("c/EST/DATA/est/deep.txt");
    EXPECT_EQ(Folder::find("DEEP.txt", "C:\\"), "C:\\EST\\DATA\\est\\DEEP.txt");
    EXPECT_EQ(Folder::find("none.txt", "C:\\"), "");

    EXPECT_EQ(tried([] { Folder::make("C:\\a\\b"); }), 76);
    Folder::makeAll("C:\\a\\b\\c\\");
    EXPECT_EQ(tried([] { Folder::make("C:\\A"); }), 75);
    EXPECT_EQ(tried([] { Folder::remove("C:\\a"); }), 75);
    Folder::remove("C:\\A\\b\\c");
    EXPECT_EQ(tried([] { Folder::enter("C:\\a\\b\\c"); }), 76);
    EXPECT_EQ(tried([] { Folder::setDrive('q'); }), 68);
    Folder::enter("C:\\a");
    EXPECT_EQ(Folder::current(), "C:\\a");
    EXPECT_EQ(Folder::current('Z'), "Z:\\");
    EXPECT_EQ(Folder::drives(), (QList<QChar>{'C', 'Z'}));
    EXPECT_TRUE(Folder::exists(Folder::temporary()));
}

TEST(AnotherMachine, HasAllDrivesWhereTheOldOnesFilesCameFirst)
{
    const Home home;
    QDir(home.path()).mkpath("drives/c/EST");
    EXPECT_EQ(Folder::drives(), (QList<QChar>{'C', 'Z'}));
}

TEST_F(Files, AnswersInTime)
{
    EXPECT_TRUE(Folder::answers("C:\\EST", 10));
    EXPECT_FALSE(Folder::answers("Q:\\", 10));
}

TEST_F(Files, StationsMakeTheSameFoldersAtOnce)
{
    const auto makeAll = [] {
        for (int number = 0; number < 300; ++number)
            if (const int error = tried([&] { Folder::makeAll(QString("C:\\EST\\%1\\old").arg(number)); }))
                return error;
        return 0;
    };
    std::array<pid_t, 6> stations{};
    for (pid_t &station : stations)
        if ((station = ::fork()) == 0)
            ::_exit(makeAll());
    for (const pid_t station : stations) {
        int status = 0;
        ::waitpid(station, &status, 0);
        EXPECT_EQ(WEXITSTATUS(status), 0);
    }
}
