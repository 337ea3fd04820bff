#include "station.h"

#include "shell/config/data_server.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"

#include "driver.h"

struct SettingsWindowTest : StationTest {
    frmUtility &window = the<frmUtility>();
};

TEST_F(SettingsWindowTest, ShowsOnePanelAtATime)
{
    useDataServer(folders.DataPath);
    EXPECT_FALSE(window.btnBaseChg.enabled());
    click(window.btnNetWorkChg);
    EXPECT_TRUE(window.pnlNetWorkFrm.isOpen());
    EXPECT_EQ(window.caption(), "各種構成 [ネットワーク設定]");
    click(window.btnDiskChg);
    EXPECT_FALSE(window.pnlNetWorkFrm.isOpen() || window.btnNetWorkChg.pressed());
    EXPECT_EQ(window.caption(), "各種設定 [ディスク変更]");
    EXPECT_EQ(window.defaultButton, &window.pnlDiskFrm.cmdDiskOk);
    click(window.btnDiskChg);
    EXPECT_EQ(window.caption(), "各種構成");
}

TEST_F(SettingsWindowTest, WithoutAServerTheDiskComesFirst)
{
    click(window.btnNetWorkChg);
    EXPECT_EQ(said.join('|'), "データサーバがまだ決まっていません。先にディスク設定をしてください。");
    EXPECT_TRUE(window.pnlDiskFrm.isOpen());
    said.clear();
    press(window, "Return");
    EXPECT_EQ(said.join('|'), "メンバーの登録が必要です");
    EXPECT_TRUE(window.pnlNetWorkFrm.isOpen());
}

TEST_F(SettingsWindowTest, WhoeverPutOffTheFirstQuestionIsAskedAgain)
{
    const QScopedValueRollback dataDisk(basBrisk::AskDataDisk, Hook<void()>([] { useDataFolder("C:\\EST\\DATA\\"); }));
    folders.DataPath.clear();
    click(window.btnDiskChg);
    window.pnlDiskFrm.txtDataPath.setText("C:\\");
    File::remove("C:\\EST\\DATA\\est\\file.mit");
    press(window, "Return");
    EXPECT_EQ(folders.NetPath, "C:\\EST\\DATA\\");
    EXPECT_TRUE(window.pnlNetWorkFrm.isOpen());
}

TEST_F(SettingsWindowTest, AnOpenPanelIsAllThereIs)
{
    click(window.btnDiskChg);
    for (int i = 0; i < 20; ++i) {
        press(window, "Tab");
        EXPECT_NE(window.activeControl(), &window.cmdHomepage);
    }
    click(window.btnNetWorkChg); // refused
    EXPECT_EQ(window.caption(), "各種構成 [ディスク変更]");
    click(window.btnDiskChg);
    EXPECT_TRUE(window.cmdHomepage.visible());
}

TEST_F(SettingsWindowTest, EscapeHidesItAndKeepsTheSettings)
{
    keyUp(window, "Escape"); // was pressed in a message box
    EXPECT_TRUE(window.visible());
    click(window.btnDiskChg);
    press(window, "Escape");
    EXPECT_FALSE(window.visible() || window.pnlDiskFrm.isOpen());
    EXPECT_TRUE(window.isLoaded() && window.unUse);
    EXPECT_TRUE(File::exists("C:\\EST\\Brisk.dt"));
    EXPECT_FALSE(the<frmMenu>().visible());
}
