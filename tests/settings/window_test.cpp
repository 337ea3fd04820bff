#include "station.h"

#include "document/data/cover.h"
#include "shell/config/cover_contents.h"
#include "shell/config/data_server.h"
#include "shell/config/environment.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/services.h"

#include "driver.h"

struct SettingsWindowTest : StationTest {
    frmUtility &window = the<frmUtility>();
};

TEST_F(SettingsWindowTest, ShowsOnePanelAtATime)
{
    useDataServer(folders.DataPath);
    click(window.btnNetWorkChg);
    EXPECT_TRUE(window.pnlNetWorkFrm.isOpen());
    EXPECT_EQ(window.caption(), "各種構成 [ネットワーク設定]");
    click(window.btnDiskChg);
    EXPECT_FALSE(window.pnlNetWorkFrm.isOpen() || window.btnNetWorkChg.pressed());
    EXPECT_EQ(window.caption(), "各種構成 [ディスク変更]");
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
    EXPECT_TRUE(window.pnlDiskFrm.isOpen());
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

TEST_F(SettingsWindowTest, EscapeAsksBeforeItThrowsAwayWhatWasTyped)
{
    answers["入力した内容を保存せずに閉じますか"] = Msg::noPressed;
    click(window.btnMyNameChg);
    const TextBox &name = window.pnlMyName.txtMyName[0];
    type(window, "7");
    const QString typed = name.text();
    press(window, "Tab");
    press(window, "Escape");
    EXPECT_TRUE(window.visible() && window.pnlMyName.isOpen());
    EXPECT_EQ(name.text(), typed);
    answers.clear();
    press(window, "Escape");
    EXPECT_FALSE(window.visible() || window.pnlMyName.isOpen());
}

TEST_F(SettingsWindowTest, KeysAloneReachEveryPanelAndComeBack)
{
    useDataServer(folders.DataPath);
    QSet<const SettingsPanel *> reached;
    for (int i = 0; i < 14; ++i, press(window, "Right")) {
        Control *const button = window.activeControl();
        if (button == &window.btnQuit)
            continue;
        press(window, "Space");
        const auto open = std::ranges::find_if(window.panels, &SettingsPanel::isOpen);
        ASSERT_NE(open, window.panels.end()) << i;
        reached.insert(*open);
        EXPECT_NE(window.activeControl()->container(), &window) << button->name().toStdString();
        static_cast<Button *>(window.cancelButton)->press();
        ASSERT_EQ(window.activeControl(), button);
    }
    EXPECT_EQ(reached.size(), 13);
    press(window, "Down");
    EXPECT_EQ(window.activeControl(), &window.btnBackupChg);
}

TEST_F(SettingsWindowTest, ADoubleClickOpensAPanelAndLeavesItOpen)
{
    doubleClick(window.btnTaxChg);
    EXPECT_TRUE(window.pnlTaxFrm.isOpen());
    EXPECT_EQ(window.activeControl(), &window.pnlTaxFrm.txtTaxrate);
}

TEST_F(SettingsWindowTest, SaysWhatToPressUntilTheFirstBillCanGoOut)
{
    EXPECT_TRUE(window.lblFirstStep.visible() && window.lblFirstStep.caption().contains("ディスク"));
    useDataServer(folders.DataPath);
    window.DataDisp();
    EXPECT_TRUE(window.lblFirstStep.caption().contains("ネットワーク"));
    add("山田", "A");
    window.DataDisp();
    EXPECT_TRUE(window.lblFirstStep.caption().contains("会社名"));
    window.pnlMyName.open();
    window.pnlMyName.txtMyName[0].setText("山田建設");
    window.pnlMyName.txtMyName[5].setText("見本銀行 本店 普通 1234567");
    window.pnlMyName.cmdMyNameOk.press();
    QStringList contents;
    basEstimate::GetFaceContent(DocumentKind::Bill, 0, contents);
    EXPECT_EQ(contents.value(Cover::Bank - 1), "見本銀行 本店 普通 1234567");
    EXPECT_TRUE(window.lblFirstStep.caption().contains("消費税"));
    window.pnlTaxFrm.open();
    EXPECT_EQ(window.pnlTaxFrm.txtTaxrate.text(), "10");
    window.pnlTaxFrm.cmdTaxOk.press();
    EXPECT_EQ(usualTax(DocumentKind::Estimate, 0) + usualTax(DocumentKind::Bill, 0), "外税外税");
    EXPECT_TRUE(window.lblFirstStep.caption().contains("プリンタ"));
    services.PrinterName = "PDF";
    window.DataDisp();
    EXPECT_TRUE(window.lblFirstStep.caption().contains("バックアップ"));
    folders.BackupTo = "D:\\";
    window.DataDisp();
    EXPECT_FALSE(window.lblFirstStep.visible());
    members.ChergeRank = "C"; // who may not set all this
    folders.BackupTo.clear();
    window.DataDisp();
    EXPECT_FALSE(window.lblFirstStep.visible());
}

TEST_F(SettingsWindowTest, AnotherFolderLosesNeitherWordsNorSettings)
{
    int saves = 0;
    const QScopedValueRollback words(DicSave, std::function<void()>([&] { ++saves; }));
    EnvironSave();
    services.AutoSave = 33;
    company.RateTable = {85, "   "};
    RatesSave();
    ASSERT_EQ(EstDataDir("C:\\OTHER\\"), "");
    click(window.btnDiskChg);
    window.pnlDiskFrm.txtDataPath.setText("C:\\OTHER");
    press(window, "Return");
    EXPECT_EQ(folders.DataPath, "C:\\OTHER\\DATA\\");
    EXPECT_EQ(saves, 1);
    EXPECT_EQ(services.AutoSave, 33);
    EXPECT_EQ(company.RateTable[0].text(), "85");
}
