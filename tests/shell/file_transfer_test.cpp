#include "print.h"
#include "servers.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "shell/core/folders.h"
#include "shell/core/services.h"
#include "shell/network/file_transfer.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

namespace {

using namespace basQuillon;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

struct FileTransfer : Ftp {
    const QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    const QScopedValueRollback<Services> keptServices{services};

    void SetUp() override
    {
        Ftp::SetUp();
        File::replace("C:\\EST\\new.dt", "new");
        File::replace("C:\\EST\\old.dt", "old");
    }
    void TearDown() override
    {
        Ftp::TearDown();
        downloader = {};
        fileReply = {};
    }
};

TEST_F(FileTransfer, AFailedCopyLeavesTheTargetAndALineInTheLog)
{
    EXPECT_EQ(FileTrans("C:\\EST\\gone.dt", "C:\\EST\\old.dt"), Result::Failed);
    EXPECT_EQ(FileTrans("C:\\EST\\old.dt", "c:\\est\\OLD.dt"), Result::Failed);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "old");
    const QByteArray log = File::content("C:\\EST\\error.dt");
    EXPECT_TRUE(log.contains("basQuillon FileTrans:C:\\EST\\gone.dt>>C:\\EST\\old.dt 53-130")) << log.toStdString();
    EXPECT_EQ(log.count("\r\n"), 2);
    EXPECT_EQ(FileTrans("C:\\EST\\new.dt", "C:\\EST\\old.dt"), Result::Done);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "new");
}

TEST_F(FileTransfer, UploadsComeBackFromTheServer)
{
    const QString backup = address() + "/backup\\2026/";
    for (const char *name : {"a.mit", "b.mit", "c.dt"}) // each one begins in the login folder again
        EXPECT_EQ(FileTrans("C:\\EST\\new.dt", backup + name), Result::Done);
    EXPECT_EQ(content(root / "backup/2026/b.mit"), "new");
    EXPECT_THAT(FTPDir(backup + "*.MIT"), UnorderedElementsAre("a.mit", "b.mit"));
    EXPECT_THAT(FTPDir(address() + "/nowhere/*"), ElementsAre());
    EXPECT_EQ(FileTrans(backup + "a.mit", "C:\\EST\\old.dt"), Result::Done);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "new");
    EXPECT_EQ(FileTrans(backup + "missing.mit", "C:\\EST\\old.dt"), Result::Failed);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "new");
    EXPECT_EQ(FileTrans("C:\\EST\\new.dt", address() + "/\\top.mit"), Result::Done);
    EXPECT_EQ(content(root / "top.mit"), "new");
    for (const char *noFile : {"", "/", "/backup/"})
        EXPECT_EQ(FileTrans("C:\\EST\\new.dt", address() + noFile), Result::Failed) << noFile;
    QStringList shown;
    const QScopedValueRollback reporter(reportError, std::function([&](const Error &error, const Where &, int) {
                                            shown << error.text;
                                            return Answer::Next; // Ignored, it has still not arrived.
                                        }));
    EXPECT_EQ(FileTrans("C:\\EST\\gone.dt", backup + "a.mit"), Result::Failed);
    EXPECT_THAT(shown, ElementsAre("C:\\EST\\gone.dt"));
    EXPECT_EQ(FileTrans(address(), "C:\\EST\\old.dt"), Result::Failed);
}

TEST_F(FileTransfer, ACommandLineReportsWhatTheServerRefuses)
{
    int reports = 0;
    const QScopedValueRollback reporter(reportError, std::function([&](const Error &, const Where &, int) {
                                            return ++reports == 1 ? Answer::Retry : Answer::Stop;
                                        }));
    EXPECT_EQ(FTPCmd(address(), "PUT C:\\EST\\new.dt /a.dt"), 0);
    EXPECT_EQ(FTPCmd(address(), "GET /a.dt C:\\EST\\old.dt"), 0);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "new");
    FtpCommand(address(), "CD nowhere");
    EXPECT_EQ(InetResult, "!ERROR!");
    EXPECT_EQ(reports, 0);
    EXPECT_NE(FTPCmd(address(), "CD nowhere"), 0);
    EXPECT_EQ(reports, 2);
}

TEST_F(FileTransfer, TheWebIsReadWithTheDownloaderIfThereIsOne)
{
    const Server server([](const std::string &request, int client) {
        say(client, request.starts_with("GET /a") ? page("\x8c\xa9") : page("", "404 no"));
    });
    EXPECT_EQ(GetUrlText(server.address() + "/a?b=1"), "見");
    EXPECT_NE(tried([&] { GetUrlText(server.address() + "/x"); }), 0);
    EXPECT_EQ(FileTrans(server.address() + "/a.dt", "C:\\EST\\old.dt"), Result::Done);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "\x8c\xa9");

    bool works = false;
    downloader = [&](const QString &, const QString &folder, const QString &name) {
        EXPECT_FALSE(File::exists(folder + name));
        File::replace(folder + name, works ? "whole" : "half");
        return works;
    };
    EXPECT_EQ(FileTrans("www.example.jp/a.dt", "C:\\EST\\old.dt"), Result::Failed);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "\x8c\xa9");
    works = true;
    EXPECT_EQ(FileTrans("www.example.jp/a.dt", "C:\\EST\\old.dt"), Result::Done);
    EXPECT_EQ(File::content("C:\\EST\\old.dt"), "whole");
    EXPECT_THAT(Folder::list("C:\\EST\\old.*"), ElementsAre("old.dt"));
}

TEST_F(FileTransfer, TheOpenDialogRemembersItsFolder)
{
    QList<std::pair<QString, QString>> asked;
    fileReply = [&](const FileQuestion &q) { return asked << std::pair(q.filter, q.folder), std::optional<QString>(); };
    EXPECT_EQ(TakeFile("読込み"), "");
    TakeFile("読込み", "*.bmp", "D:\\IMG\\");
    TakeFile("読込み", "絵|*.bmp");
    EXPECT_THAT(asked, ElementsAre(std::pair("全て|*.*", "C:\\EST\\"), std::pair(" |*.bmp", "D:\\IMG\\"),
                                   std::pair("絵|*.bmp", "D:\\IMG\\")));
}

}
