#include "station.h"

#include "settings/dialogs/frmDataDisk.h"
#include "settings/dialogs/frmPath.h"

#include "shell/core/folders.h"

#include <QDir>

struct DialogTest : StationTest {
    void SetUp() override
    {
        StationTest::SetUp();
        QDir(home.path()).mkpath("drives/d/EST");
        QDir(home.path()).mkpath("drives/e");
    }
};

TEST_F(DialogTest, PicksTheSameFolderOnAnotherDrive)
{
    const auto window = std::make_shared<frmPath>();
    window->PathName("C:\\EST\\");
    EXPECT_EQ(window->PathName(), "C:\\EST");
    window->drvPath.setDrive("d:");
    EXPECT_EQ(window->PathName(), "D:\\EST");
    window->drvPath.setDrive("e:");
    EXPECT_EQ(window->PathName(), "E:\\");
    window->txtPath.setText("C:\\typed");
    window->cmdOk.press();
    EXPECT_EQ(window->PathName(), "C:\\typed");
    window->cmdEsc.press();
    EXPECT_EQ(window->PathName(), "");
    window->unload();
}

TEST_F(DialogTest, TheFirstStartMakesADataDisk)
{
    const auto window = std::make_shared<frmDataDisk>();
    folders.DataPath.clear();
    window->show();
    window->cmdNow.press();
    window->drvDataDisk.setDrive("d:");
    window->cmdOk.press();
    EXPECT_FALSE(window->isLoaded());
    EXPECT_EQ(folders.BilPath, "D:\\EST\\DATA\\bil\\");
    EXPECT_TRUE(File::exists("D:\\EST\\DATA\\est\\file.mit"));

    EXPECT_EQ(folders.NetPath, "");
    File::replace("D:\\EST\\DATA\\Win.dt", "Quillon Data\r\n"); // others work there
    window->show();
    window->drvDataDisk.setDrive("d:");
    window->cmdOk.press();
    EXPECT_EQ(folders.NetPath, folders.DataPath);

    File::replace("E:\\EST", ""); // where a folder should be
    window->show();
    window->drvDataDisk.setDrive("e:");
    window->cmdOk.press();
    EXPECT_EQ(said.join('|'), "ディレクトリの作成に異常があり初期化できません");
    EXPECT_TRUE(window->visible());
    window->cmdCancel.press();
    window->cmdLater.press();
    EXPECT_EQ(folders.DataPath + folders.NetPath, "");
}
