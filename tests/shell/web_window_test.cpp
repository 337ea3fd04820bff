#include "print.h"
#include "servers.h"

#include "platform/files/file.h"
#include "platform/forms/waits.h"
#include "shell/config/data_folder.h"
#include "shell/core/folders.h"
#include "shell/dialogs/frmWeb.h"

#include <gtest/gtest.h>
#include <QFile>

using namespace basQuillon;

TEST(WebWindow, ShowsThePageItIsSentToUnderItsTitle)
{
    const Home home;
    folders = {.ProgPath = "C:\\EST\\"};
    MakeProgramFolder();
    std::atomic<int> pictures = 0;
    const Server server([&](const std::string &line, int client) {
        pictures += line.find("/a/plan.png") != std::string::npos;
        say(client, "HTTP/1.0 200 OK\r\nContent-Type: text/html; charset=Shift_JIS\r\n\r\n"
                    "<html><head><title>\x92\x50\x89\xbf</title></head><body><img src=plan.png><p>x</body></html>");
    });
    const auto window = std::make_shared<frmWeb>();
    window->show();
    EXPECT_EQ(window->caption(), "WEB");
    window->setURL(server.address() + "/a/prices.html?x=1");
    EXPECT_EQ(waitUntil([&] { return window->caption() == "単価" && pictures; }, 10), Wait::Done);
    EXPECT_EQ(window->caption(), "単価");

    ASSERT_TRUE(QFile::remove(home.path() + "/drives/z")); // An office need not offer the whole machine as a drive.
    File::replace("C:\\EST\\メモ.txt", "text");
    window->setURL("C:\\EST\\メモ.txt");
    EXPECT_TRUE(window->caption().endsWith("メモ.txt"));

    window->setWidth(7500);
    EXPECT_EQ(window->brwWeb.width(), window->innerSize().width());
    window->unload();
    EXPECT_EQ(window->width(), 7500); // where it was
    window->unload();
    folders = {};
}
