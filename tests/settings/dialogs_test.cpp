#include "driver.h"
#include "options.h"
#include "station.h"

#include "settings/dialogs/frmDataDisk.h"
#include "settings/dialogs/frmPath.h"
#include "settings/dialogs/frmPermit.h"

#include "input/dictionary_file.h"
#include "input/frmDicto.h"
#include "input/frmUnitReg.h"
#include "shell/config/loaded_tables.h"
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
    EXPECT_EQ(said.join('|'), "ディレクトリの作成に異常があり初期化できません\r"
                              "共有フォルダにつながっていないのかもしれません。\r"
                              "サーバの電源と、共有フォルダのマウントを確かめてください。");
    EXPECT_TRUE(window->visible());
    window->cmdCancel.press();
    window->cmdLater.press();
    EXPECT_EQ(folders.DataPath + folders.NetPath, "");
}

TEST_F(DialogTest, NothingIsMadeUnaskedWhereAShareMayBeMissing)
{
    const auto window = std::make_shared<frmDataDisk>();
    folders.DataPath.clear();
    const QScopedValueRollback boxes(msgBoxReply,
                                     decltype(msgBoxReply)([this](const QString &text, int, const QString &) {
                                         said.append(text);
                                         return said.size() < 3 ? Msg::noPressed : Msg::yesPressed;
                                     }));
    window->show();
    window->cmdNow.press();
    window->drvDataDisk.setDrive("e:");
    window->cmdOk.press();
    InitialisePanel &initialise = the<frmUtility>().pnlFormatFrm;
    initialise.open();
    initialise.txtFormat.setText("E:\\EST\\DATA");
    initialise.cmdFormatOk.press();
    EXPECT_TRUE(window->visible());
    EXPECT_TRUE(QDir(home.path() + "/drives/e").isEmpty());
    window->cmdOk.press();
    EXPECT_EQ(folders.DataPath, "E:\\EST\\DATA\\") << "He knows better.";
    EXPECT_EQ(said.filter("つながったときに見えなくなります").size(), 3) << said.join('|').toStdString();
}

TEST_F(DialogTest, NoRightIsOutOfReachAndNoneStaysAfterCancel)
{
    OfferingDialog{.type = typeid(frmPermit),
                   .begin =
                       [] {
                           members.PermitTable = {};
                           the<frmPermit>().unload();
                       },
                   .open = [] { the<frmPermit>().showModal(); },
                   .left =
                       [] {
                           QString all;
                           for (const auto &[feature, ranks] : members.PermitTable.asKeyValueRange())
                               all += QString::number(ranks);
                           return all;
                       },
                   .accept =
                       [](Form &dialog) {
                           auto &form = dynamic_cast<frmPermit &>(dialog);
                           form.spdRights.setFocus();
                           press(form, "Space");
                           form.cmdOk.press();
                       }}
        .tryEach();
}

TEST_F(DialogTest, UnitsHaveNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    OfferingDialog{.type = typeid(frmUnitReg),
                   .begin = [] { company.UnitTable = builtInUnits(); },
                   .open = [] { std::make_shared<frmUnitReg>()->edit(the<frmUtility>(), DocumentKind::Estimate); },
                   .left = [] { return company.UnitTable.join(u'\n'); },
                   .accept = [](Form &dialog) { dynamic_cast<frmUnitReg &>(dialog).cmdOk.press(); }}
        .tryEach();
}

TEST_F(DialogTest, WordsHaveNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    frmDicto &editor = the<frmDicto>();
    OfferingDialog{.type = typeid(frmDicto),
                   .begin =
                       [] {
                           dictionary = {};
                           File::replace("C:\\EST\\Dic1.dt", DicFile({}));
                       },
                   .open =
                       [&] {
                           editor.open(the<frmUtility>(), frmDicto::Word, "ﾎﾝ");
                           editor.showModal();
                           editor.unload();
                       },
                   .left = [] { return QString(DicFile(dictionary.DicTable()).toHex()); },
                   .prepare = [&](Form &) { editor.txtDicWord.setText("本"); },
                   .accept = [&](Form &) { editor.cmdOk.press(); }}
        .tryEach();
}
