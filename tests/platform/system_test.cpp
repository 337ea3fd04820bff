#include "platform/system/system.h"

#include "home.h"
#include "print.h"
#include "platform/dialogs/dialogs.h"
#include "platform/dialogs/help.h"
#include "platform/files/file.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

// A program that writes down what it was called with.
void makeWitness(const fs::path &program, const fs::path &notes)
{
    std::ofstream(program) << "#!/bin/sh\nfor a; do echo \"<$a>\"; done > " << notes << ".new\nmv " << notes << ".new "
                           << notes << "\n";
    fs::permissions(program, fs::perms::owner_all);
}

std::string read(const fs::path &notes)
{
    for (int i = 0; i < 3000 && !fs::exists(notes); ++i)
        ::usleep(10'000);
    std::ifstream in(notes);
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    fs::remove(notes);
    return text;
}

}

TEST(Programs, StartWithTheirArgumentsUntouched)
{
    const Home home;
    Folder::makeAll("C:\\EST");
    const fs::path notes = home.path().toStdString() + "/notes";
    makeWitness(home.path().toStdString() + "/drives/c/EST/Tool.exe", notes);
    run("c:\\est\\tool.exe", {"a b", "$(id)", "; ls"});
    EXPECT_EQ(read(notes), "<a b>\n<$(id)>\n<; ls>\n");
    EXPECT_EQ(tried([] { run("C:\\EST\\none.exe"); }), 53);
    EXPECT_EQ(tried([] { run("no-such-program"); }), 53);
}

TEST(Programs, OnlyPagesAndDocumentsOpen)
{
    const Home home;
    const fs::path notes = home.path().toStdString() + "/notes";
    makeWitness(home.path().toStdString() + "/xdg-open", notes);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", home.path().toUtf8() + ':' + path);

    File::replace("C:\\EST\\図 1.PDF", "%PDF");
    File::replace("C:\\EST\\tool.desktop", "[Desktop Entry]");
    fs::create_symlink("tool.desktop", home.path().toStdString() + "/drives/c/EST/link.pdf");
    openAddress("www.example.jp/a?b=c d");
    EXPECT_EQ(read(notes), "<http://www.example.jp/a?b=c%20d>\n");
    openAddress("c:\\est\\図 1.pdf");
    EXPECT_EQ(read(notes), "<file://" + home.path().toStdString() + "/drives/c/EST/%E5%9B%B3%201.PDF>\n");
    for (const char *const refused : {"C:\\EST\\tool.desktop", "C:\\EST\\link.pdf", "C:\\EST"})
        EXPECT_EQ(tried([&] { openAddress(refused); }), 5) << refused;
    EXPECT_EQ(tried([] { openAddress("C:\\EST\\none.pdf"); }), 53);
    EXPECT_NE(tried([] { openAddress("javascript:alert(1)"); }), 0);
    qputenv("PATH", path);
}

TEST(Programs, AnotherCopyIsSeenUntilItEnds)
{
    const Home home;
    Folder::makeAll("C:\\EST");
    int ready[2], stop[2];
    ASSERT_EQ(::pipe(ready) | ::pipe(stop), 0);
    const auto copy = [] {
        const pid_t child = ::fork();
        if (child == 0)
            ::_exit(App::runsTwice());
        int status = 0;
        ::waitpid(child, &status, 0);
        return WEXITSTATUS(status);
    };
    const pid_t first = ::fork();
    if (first == 0) {
        char c = App::runsTwice() ? 'y' : 'n';
        (void)!::write(ready[1], &c, 1);
        (void)!::read(stop[0], &c, 1);
        ::_exit(0);
    }
    char c = 0;
    ASSERT_EQ(::read(ready[0], &c, 1), 1);
    EXPECT_EQ(c, 'n');
    EXPECT_EQ(copy(), 1);
    (void)!::write(stop[1], "x", 1);
    ::waitpid(first, nullptr, 0);
    EXPECT_EQ(copy(), 0);
}

TEST(ClipboardTest, LinesAreCrLfWhateverWasWritten)
{
    for (const char *const written : {"a\nb\nc", "a\r\nb\r\nc", "a\rb\rc", "a\r\nb\nc"}) {
        Clipboard::setText(written);
        EXPECT_TRUE(Clipboard::hasText());
        EXPECT_EQ(Clipboard::text(), "a\r\nb\r\nc");
    }
    Clipboard::setText("");
    EXPECT_TRUE(Clipboard::hasText()) << "nothing was selected";
    Clipboard::clear();
    EXPECT_FALSE(Clipboard::hasText());
}

TEST(Help, TopicsStandInTheOrderOfTheContents)
{
    const Home home;
    const std::string folder = home.path().toStdString();
    std::ofstream(folder + "/41010.md") << "# 見積書一覧\n\n一覧の使い方。[ディスク](41170)";
    std::ofstream(folder + "/41170.md") << "# ディスクの変更\n\n見積書 のフォルダ。";
    std::ofstream(folder + "/1.md") << "# 目次\n\n[はじめに](41300)";
    std::ofstream(folder + "/41300.md") << "# はじめに\n\nﾃﾞｰﾀｻｰﾊﾞ";
    const QList<HelpTopic> topics = helpTopics(home.path());
    const auto numbers = [](const QList<HelpTopic> &list) {
        std::vector<int> result;
        for (const HelpTopic &t : list)
            result.push_back(t.number);
        return result;
    };
    EXPECT_THAT(numbers(topics), ElementsAre(1, 41300, 41010, 41170));
}
