#include "driver.h"
#include "home.h"
#include "print.h"
#include "servers.h"
#include "user.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/waits.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/files/backup_journal.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"
#include "shell/network/file_transfer.h"
#include "shell/session/frmClose.h"
#include "shell/session/frmMenu.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

using namespace basQuillon;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<QString> told;

class frmEstimatePick : public Form, public basBrisk::ListWindow { // a list with one changed document
public:
    frmEstimatePick() : Form("frmEstimatePick", "見積書", 5000, 3000) { fileEnd = 7; }
    bool refuses = false;

private:
    void Form_Set() override { told.push_back(QString("set %1 %2").arg(int(wk)).arg(fileNum)); }
    void Form_Resize() override {}
    void onUnload(bool &cancel) override
    {
        cancel = refuses;
        if (refuses)
            return;
        File::replace(folders.EstPath + "Mi1.mit", "saved at last");
        Done(folders.EstPath + "Mi1.mit");
    }
};

struct MainMenu : testing::Test {
    Home home;
    QScopedValueRollback<decltype(msgBoxReply)> answers{msgBoxReply, [](const QString &text, int, const QString &) {
                                                            told.push_back(text);
                                                            return Msg::okPressed;
                                                        }};
    frmMenu &menu = the<frmMenu>();

    void SetUp() override
    {
        told.clear();
        folders = {.ProgPath = "C:\\EST\\"};
        members = {};
        look = {};
        company.TaxRate = 100;
        MakeProgramFolder();
        EstDataDir("C:\\EST\\DATA\\");
        useDataFolder("C:\\EST\\DATA\\");
        folders.DataReady = true;
        basBrisk::NewPickForm = [](basBrisk::List) { return std::make_shared<frmEstimatePick>(); };
    }
    void TearDown() override
    {
        for (const auto &form : Form::all())
            if (form.get() != &menu)
                form->unload();
        const User<frmClose> user([](frmClose &closing) { closing.fin = true, closing.hide(); });
        menu.unload();
        basBrisk::PickForms = {};
        basBrisk::NewPickForm = nullptr;
    }
};

void dragTo(Control &handle, double x, double y) // of the screen, in twips
{
    mouseDown(handle, {.x = 100, .y = 100});
    const Form &form = handle.form();
    for (int step = 4; step >= 0; --step)
        mouseMove(handle,
                  {.x = 100 + (x - form.left() - 100) / (step + 1), .y = 100 + (y - form.top() - 100) / (step + 1)});
    mouseUp(handle, {.x = 100, .y = 100});
}

}

TEST_F(MainMenu, ShowsItsDownloaderWhileAFileComes)
{
    const Server server([](const std::string &request, int client) {
        say(client, request.starts_with("GET /new") ? page("new") : page("sorry", "404 No"));
    });
    menu.show();
    bool seen = false;
    menu.dflDownload.on.ヘッダー情報を取得しました = [&] { seen = menu.dflDownload.visible(); };
    File::replace("C:\\EST\\a.dt", "old");
    EXPECT_EQ(FileTrans(server.address() + "/gone.dt", "C:\\EST\\a.dt"), Result::Failed);
    EXPECT_EQ(File::content("C:\\EST\\a.dt"), "old");
    EXPECT_EQ(FileTrans(server.address() + "/new.dt", "C:\\EST\\a.dt"), Result::Done);
    EXPECT_EQ(File::content("C:\\EST\\a.dt"), "new");
    EXPECT_TRUE(seen);
    EXPECT_FALSE(menu.dflDownload.visible());
    menu.dflDownload.on.ヘッダー情報を取得しました = nullptr;
}

TEST_F(MainMenu, OpensAListWhenItsDataAreThereAndTheMemberMay)
{
    look.MenuStyle = BarMenuStyle;
    folders.DataReady = false;
    menu.show();
    EXPECT_FALSE(menu.btnEstimate.enabled());
    EXPECT_TRUE(menu.btnEstimate.toolTip().contains("メンバー登録"));
    press(menu, "s"); // This ledger is not offered.
    press(menu, "e");
    EXPECT_THAT(told, ElementsAre("見積書は今は使えません。\r各種構成のネットワークでメンバー登録をしてください。"));

    folders.DataReady = true;
    menu.View();
    EXPECT_TRUE(menu.btnEstimate.enabled());
    EXPECT_EQ(menu.btnEstimate.toolTip(), "見積書");
    members.ChergeMax = 1;
    members.ChergeRank = "C";
    members.PermitTable[{3, 1, 17}] = 1;
    told.clear();
    press(menu, "e");
    EXPECT_THAT(told, ElementsAre("使用者制限の為見積書一覧の呼び出しは機能しません"));

    members = {};
    File::remove("C:\\EST\\DATA\\est\\file.mit");
    told.clear();
    press(menu, "e");
    EXPECT_THAT(told, ElementsAre("データドライブの設定が不良です。 各種構成でデータドライブを確認してください。"));
    File::replace("C:\\EST\\DATA\\est\\file.mit", "");

    told.clear();
    press(menu, "e");
    press(menu, "b");
    EXPECT_THAT(told, ElementsAre("set 0 7", "set 1 7"));
    ASSERT_TRUE(basBrisk::PickForms[0]);
    EXPECT_TRUE(basBrisk::PickForms[0]->visible());
    as<basBrisk::ListWindow>(basBrisk::PickForms[1].get())->fileNum = 3;
    press(menu, "b"); // only comes forward
    EXPECT_EQ(as<basBrisk::ListWindow>(basBrisk::PickForms[1].get())->fileNum, 3);
}

TEST_F(MainMenu, StandsAtTheSidesAndLiesAboveAndBelow)
{
    look.MenuStyle = BarMenuStyle;
    menu.show();
    menu.move(3000, 3000);
    EXPECT_EQ(menu.innerSize(), QSizeF(5490, 1050));
    dragTo(menu.Quillon, 0, 3000);
    EXPECT_EQ(menu.innerSize(), QSizeF(915, 315 + 6 * 735 + 300));
    EXPECT_EQ(menu.Quillon.caption(), "brisk");
    EXPECT_GE(menu.left(), 0);
    dragTo(menu.Quillon, 4000, 0);
    EXPECT_EQ(menu.innerSize(), QSizeF(5490, 1050));
    EXPECT_EQ(menu.top(), 0);
}

TEST_F(MainMenu, StaysMinimisedWhenTheHourChanges)
{
    QDateTime clock(QDate(2024, 5, 1), QTime(10, 59));
    const QScopedValueRollback<decltype(now)> hours(now, [&] { return clock; });
    look.MenuStyle = RoundMenuStyle;
    menu.show();
    menu.setWindowState(WindowState::Minimised);
    clock = clock.addSecs(60);
    menu.timChergeTimeOut.on.tick.raise(menu.timChergeTimeOut);
    EXPECT_EQ(menu.windowState(), WindowState::Minimised);
}

TEST(RoundLook, HitsWhatIsDrawnThere)
{
    for (const int size : {1, 3, 8}) {
        const double width = (500 * size + 1200) / 15., height = (510 * size + 1200) / 15.;
        const RoundLook round(width, height);
        const double ring = 0.34 * width, ball = 0.45 * ring;
        EXPECT_EQ(round.hit(width / 2, ball), RoundLook::Objects);
        EXPECT_EQ(round.hit(width / 2 - ring * 0.951, height / 2 - ring * 0.309), RoundLook::Estimates);
        EXPECT_EQ(round.hit(width / 2 - ring * 0.588, height / 2 + ring * 0.809), RoundLook::Sites);
        EXPECT_EQ(round.hit(width / 2 + ring * 0.588, height / 2 + ring * 0.809), RoundLook::Customers);
        EXPECT_EQ(round.hit(width / 2 + ring * 0.951, height / 2 - ring * 0.309), RoundLook::Bills);
        EXPECT_EQ(round.hit(width / 2, height / 2), RoundLook::Plate);
        EXPECT_EQ(round.hit(width / 10 + 1, height / 20 + 1), RoundLook::Square);
        EXPECT_EQ(round.hit(width / 2, height * 0.7), -1);
        EXPECT_EQ(round.hit(width / 10, height / 20), -1); // the edge itself counts as outside
    }
}

TEST_F(MainMenu, EndsWithTheLastChangesSavedAndBackedUp)
{
    Folder::makeAll("C:\\BACK");
    folders.BackupFrom = folders.DataPath;
    folders.BackupTo = "C:\\BACK";
    folders.BackupOn = true;
    menu.show();
    menu.btnEstimate_Click();
    auto &list = static_cast<frmEstimatePick &>(*basBrisk::PickForms[0]);

    const auto quit = [&](std::function<void(frmClose &)> answer) {
        const User<frmClose> user(std::move(answer));
        return menu.unload();
    };
    EXPECT_FALSE(quit([](auto &closing) { click(closing.cmdBack); }));
    EXPECT_TRUE(list.isLoaded());

    list.refuses = true;
    EXPECT_FALSE(quit([](auto &closing) { press(closing, "y"); }));
    EXPECT_TRUE(menu.visible());
    EXPECT_THAT(Folder::list("C:\\BACK\\*"), IsEmpty());

    list.refuses = false;
    EXPECT_TRUE(quit([](auto &closing) {
        EXPECT_EQ(closing.lblClose.caption(), "バックアップしますか");
        press(closing, "y");
    }));
    EXPECT_EQ(File::content("C:\\BACK\\Mi1.mit"), "saved at last");
    EXPECT_TRUE(File::exists("C:\\EST\\Brisk.dt"));
    EXPECT_THAT(Form::all(), IsEmpty());
}

TEST_F(MainMenu, TheBackupIsOfferedForADocumentThatWasOpenUntilTheEnd)
{
    Folder::makeAll("C:\\BACK");
    folders.BackupFrom = folders.DataPath;
    folders.BackupTo = "C:\\BACK";
    ASSERT_TRUE(basQuillon::ExitBackup().playBackup([](const QString &) {}));
    menu.show();
    menu.btnEstimate_Click();
    const User<frmClose> user([](frmClose &closing) {
        EXPECT_EQ(closing.cmdOk.caption(), "終了");
        click(closing.cmdOk);
        ASSERT_EQ(closing.lblClose.caption(), "バックアップしますか");
        click(closing.cmdOk);
    });
    EXPECT_TRUE(menu.unload());
    EXPECT_TRUE(File::exists("C:\\BACK\\Mi1.mit"));
}

TEST_F(MainMenu, AFailedBackupOutlastsASecondKeyAndEscapeGoesBack)
{
    folders.BackupFrom = folders.DataPath;
    folders.BackupTo = "C:\\GONE";
    folders.BackupOn = true;
    File::replace(folders.EstPath + "Mi1.mit", "");
    menu.show();
    const User<frmClose> user([](frmClose &closing) {
        press(closing, "Return");
        press(closing, "Return");
        EXPECT_TRUE(closing.imgWarning.visible());
        EXPECT_TRUE(closing.lblFailure.caption().contains("見積書1"));
        press(closing, "Escape");
    });
    EXPECT_FALSE(menu.unload());
}

TEST_F(MainMenu, ADoubleClickOnTheSquareQuits)
{
    look.MenuStyle = RoundMenuStyle;
    menu.show();
    const User<frmClose> user([](frmClose &closing) { closing.fin = true, closing.hide(); });
    doubleClick(menu.pctClient, {.x = menu.width() / 6, .y = menu.height() / 8});
    EXPECT_FALSE(menu.isLoaded());
    menu.load();
}

TEST_F(MainMenu, AClickDoesNotReachItOnceItIsHidden)
{
    look.MenuStyle = BarMenuStyle;
    menu.show();
    menu.hide();
    click(menu.btnEstimate);
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(MainMenu, WritingThroughTheSystemsInputMethodIsNotIdling)
{
    menu.show();
    folders.NetPath = folders.DataPath;
    members.ChergeTable.append({.Number = 1, .Name = "佐藤", .Rank = "A"});
    members.TimeOut = 30;
    basBrisk::ChergeSave();
    members.ChergeNum = 1;
    for (int minute = 0; minute < 4; ++minute) {
        compose(menu, "あ");
        menu.timChergeTimeOut.on.tick.raise(menu.timChergeTimeOut);
    }
    EXPECT_LE(members.IdleCount, 1);
    members = {};
}

TEST_F(MainMenu, HearsAtOnceThatTheServerIsBack)
{
    menu.show();
    folders.NetPath = folders.DataPath;
    members.ChergeTable.append({.Number = 1, .Name = "佐藤", .Rank = "A"});
    basBrisk::ChergeSave();
    const auto second = [&] {
        menu.timServer.on.tick.raise(menu.timServer);
        ::usleep(10'000);
        return menu.timServer.running();
    };
    const auto hasAnswered = [&] {
        int seconds = 0;
        while (second() && seconds < 500)
            ++seconds;
        return seconds < 500;
    };
    ASSERT_TRUE(hasAnswered()); // what was asked before
    File::rename("C:\\EST\\DATA", "C:\\EST\\AWAY");
    menu.awaitServer();
    for (int seconds = 0; seconds < 20; ++seconds)
        EXPECT_TRUE(second()) << "Nobody asks any more.";
    File::rename("C:\\EST\\AWAY", "C:\\EST\\DATA");
    EXPECT_TRUE(hasAnswered());
    members = {};
}
