#include "shell/config/loaded_tables.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/files/section_files.h"
#include "shell/windows/window_place.h"

#include "platform/forms/form.h"
#include "platform/forms/menu.h"
#include "platform/forms/screen.h"
#include "platform/values/sjis.h"

#include "home.h"
#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

struct Window : Form {
    explicit Window(Border border = Border::Sizable) : Form("Window", "Test", 6000, 3000, border) {}
    // clang-format off
    MenuItem mnuView{this, "mnuView", "View"};
    MenuItem mnuToolBox{mnuView, "mnuToolBox", "Tools", {.checked = true}};
    MenuItem mnuStatus{mnuView, "mnuStatus", "Status", {.checked = true}};
    MenuItem mnuToolBoxSmall{mnuView, "mnuToolBoxSmall", "Small", {.checked = true}};
    MenuItem mnuToolBoxLarge{mnuView, "mnuToolBoxLarge", "Large"};
    // clang-format on
};

struct WindowPlace : testing::Test {
    Home home;
    QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    QScopedValueRollback<Company> keptCompany{company};

    void SetUp() override { File::replace("C:\\EST\\Name.dt", "Quillon Data\r\n"); }
};

}

TEST_F(WindowPlace, ComesBackWithBarsAndOwnValues)
{
    Window first, second;
    EXPECT_EQ(FormLoad(first, "[窓]"), QStringList());
    first.place({1500, 900, 7500, 4500});
    first.mnuStatus.setChecked(false);
    first.mnuToolBoxLarge.setChecked(true);
    FormSave(first, "[窓]", {"a", "", ""});

    EXPECT_EQ(FormLoad(second, "[窓]"), QStringList{"a"});
    EXPECT_EQ(second.place(), Place(1500, 900, 7500, 4500));
    EXPECT_TRUE(second.mnuToolBox.checked() && second.mnuToolBoxLarge.checked());
    EXPECT_FALSE(second.mnuStatus.checked() || second.mnuToolBoxSmall.checked());

    second.setWindowState(WindowState::Maximised);
    FormSave(second, "[窓]");
    Window third;
    EXPECT_EQ(FormLoad(third, "[窓]"), QStringList());
    EXPECT_EQ(third.windowState(), WindowState::Maximised);
    third.setWindowState(WindowState::Normal);
    EXPECT_EQ(third.place(), Place(1500, 900, 7500, 4500));
    QStringList values;
    Exload("C:\\EST\\Name.dt", "窓", values);
    EXPECT_EQ(values.mid(0, 5), (QStringList{"2", "1500", "900", "7500", "4500"}));
}

TEST_F(WindowPlace, StaysOnTheScreenAndKeepsAFixedSize)
{
    exSave("C:\\EST\\Name.dt", "窓", {"0", "200000", "-30", "9000", "9000", "3"});
    Window fixed(Border::Fixed);
    const Place before = fixed.place();
    FormLoad(fixed, "[窓]");
    EXPECT_EQ(fixed.place(), Place(0, 0, before.width, before.height));

    const Place screen = Screen::around(fixed);
    const auto text = [](Twips value) { return QString::number(qRound(value)); };
    exSave("C:\\EST\\Name.dt", "窓", {"0", text(screen.width - 600), text(screen.height - 600), "6000", "3000", "3"});
    Window partlyOut;
    FormLoad(partlyOut, "[窓]");
    EXPECT_EQ(partlyOut.place(), Place(screen.width - 6000, screen.height - 3000, 6000, 3000));

    exSave("C:\\EST\\Name.dt", "窓", {"0", "300", "300", "9000", "9000"});
    Window window;
    window.move(600, 600);
    FormLoad(window, "[窓]");
    EXPECT_EQ(window.left(), 600);
}

TEST_F(WindowPlace, CompanyDetails)
{
    NameLoad(0);
    EXPECT_EQ(company.CompanyData, QStringList(4));
    exSave("C:\\EST\\Name.dt", "会社名", {"見本", "東京", "", "", "", "a@example.com", "secret"});
    exSave("C:\\EST\\Name.dt", "会社名(1)", {"支店"});
    NameLoad(0);
    EXPECT_EQ(company.CompanyData, (QStringList{"見本", "東京", "", ""}));
    EXPECT_EQ(company.MailAddress, "a@example.com");
    EXPECT_EQ(company.MailPassword, "secret");
    NameLoad(1);
    EXPECT_EQ(company.CompanyData, (QStringList{"支店", "", "", ""}));
    EXPECT_EQ(company.MailAddress + company.MailPassword, "");
}

TEST_F(WindowPlace, Units)
{
    UnitLoad();
    const QStringList builtIn = company.UnitTable;
    EXPECT_EQ(builtIn[0].size(), 30);
    EXPECT_EQ(builtIn[1].split('\t').size(), 30);
    EXPECT_EQ(Sjis::foreign(builtIn[1]), -1);
    company.UnitTable = {};
    UnitLoad();
    EXPECT_EQ(company.UnitTable, builtIn);

    exSave("C:\\EST\\Name.dt", "単位", {"ｱｲ", "㌃\\tkg"});
    UnitLoad();
    EXPECT_EQ(company.UnitTable, (QStringList{"ｱｲ", "㌃\tkg", "0"}));

    File::replace("C:\\EST\\Name.dt", QByteArray("[\x92\x50\x88\xCA]\r\n\xB1\xB2\xB3\r\nkg\xFF\xFF") +
                                          Sjis::encode(u"人工ｾｯﾄ") + "\xFF\r\n");
    for (int i = 0; i < 2; ++i) {
        UnitLoad();
        EXPECT_EQ(company.UnitTable, (QStringList{"ｱｲｳ", "kg\t人工\tｾｯﾄ", "0"}));
    }
    EXPECT_FALSE(File::content("C:\\EST\\Name.dt").contains('\xFF'));
}
