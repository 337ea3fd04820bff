#include "home.h"
#include "print.h"

#include "platform/files/file.h"
#include "platform/forms/waits.h"
#include "shell/config/data_folder.h"
#include "shell/core/folders.h"
#include "shell/files/section_files.h"
#include "shell/session/updater.h"

#include <filesystem>
#include <gmock/gmock.h>

using namespace basQuillon;
namespace fs = std::filesystem;

namespace {

struct Updater : testing::Test {
    Home home;
    const fs::path drive = home.path().toStdString() + "/drives/c";
    const QString from = "C:\\NEW FILES\\", told = "C:\\told.txt";

    void SetUp() override
    {
        folders = {.ProgPath = "C:\\EST\\"};
        MakeProgramFolder();
        Folder::makeAll(from);
        const std::string script = "#!/bin/sh\necho \"$#:$1\" > \"" + (drive / "part").string() + "\"; mv \"" +
                                   (drive / "part").string() + "\" \"" + (drive / "told.txt").string() + "\"\n";
        File::replace(from + "renew.exe", QByteArray::fromStdString(script));
        fs::permissions(drive / "NEW FILES/renew.exe", fs::perms(0755));
        fs::permissions(drive / "NEW FILES", fs::perms(0755));
        exSave(NameFileName(), "[自動更新]", {from, "1"});
    }
    void TearDown() override { folders = {}; }
    bool starts(double patience = 30)
    {
        if (File::exists(told))
            File::remove(told);
        startUpdater();
        return waitUntil([&] { return File::exists(told); }, patience) == Wait::Done;
    }
};

}

TEST_F(Updater, GetsFoldersAndFilesAsOneArgument)
{
    EXPECT_TRUE(starts());
    EXPECT_EQ(File::content(told), "1:C:\\NEW FILES\\,C:\\EST\\,BRISK.EXE,Mdi.OCX,Gantry.ocx\n");

    exSave(NameFileName(), "[自動更新]", {from, "0"});
    EXPECT_FALSE(starts(0.5));
}

TEST_F(Updater, TakesNothingThatOthersCouldHaveWritten)
{
    for (const char *const path : {"", "NEW FILES", "NEW FILES/renew.exe"}) {
        const fs::perms before = fs::status(drive / path).permissions();
        fs::permissions(drive / path, fs::perms(0777));
        EXPECT_FALSE(starts(0.5)) << path;
        EXPECT_FALSE(File::exists("C:\\EST\\renew.exe"));
        fs::permissions(drive / path, before);
    }
    EXPECT_TRUE(File::exists("C:\\EST\\error.dt"));
    EXPECT_TRUE(starts());
}
