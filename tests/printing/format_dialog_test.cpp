#include "printing/dialogs/frmEstFormat.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/files/section_files.h"

#include "home.h"
#include "print.h"
#include "user.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

struct SheetFormatDialog : testing::Test {
    Home home;
    QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    QScopedValueRollback<bool> keptMode{company.DosCompat, false};
    QStringList told;
    FormatSettings settings{.estTitle = "請求書",
                            .shown = FormatSettings::Shown::Detail,
                            .SetUnit = "式",
                            .widths = {4, 20, 20, 4, 8, 9, 11, 10}};

    SheetFormatDialog()
    {
        Folder::makeAll("C:\\EST");
        beginSettings(MemberFileName());
        msgBoxReply = [this](const QString &text, int style, const QString &) {
            told += text;
            return style & Msg::YesNo ? Msg::yesPressed : Msg::okPressed;
        };
    }
    ~SheetFormatDialog() override { msgBoxReply = {}; }

    bool ask(const std::function<void(frmEstFormat &)> &act)
    {
        const User<frmEstFormat> user(act);
        return std::make_shared<frmEstFormat>()->ask(settings);
    }
};

}

TEST_F(SheetFormatDialog, KeysAloneChangeWidthsAndDecimals)
{
    settings.zoom = 1.234;
    EXPECT_TRUE(ask([](frmEstFormat &dialog) {
        press(dialog, "Alt+O");
        doEvents();
        type(dialog, "14");
        press(dialog, "Down");
        type(dialog, "25");
        press(dialog, "Down");
        press(dialog, "Down");
        press(dialog, "Delete");
        press(dialog, "Alt+B");
        press(dialog, "Return");
    }));
    EXPECT_EQ(settings.widths[7], 14);
    EXPECT_EQ(settings.sheetDecimals.estimate, "2//");
    EXPECT_EQ(settings.sheetDecimals.cost, "//0");
    EXPECT_EQ(settings.printing, FormatSettings::Printing::Inline);
    EXPECT_EQ(settings.zoom, 1.234);
}

TEST_F(SheetFormatDialog, AUnitThatIsTooLongDoesNotGetThrough)
{
    settings.shown = FormatSettings::Shown::Cover;
    EXPECT_FALSE(ask([](frmEstFormat &dialog) {
        dialog.txtSetUnit.setText("一式一式一");
        dialog.cmdOk.press();
        EXPECT_TRUE(dialog.visible());
        dialog.cmdEsc.press();
    }));
    EXPECT_THAT(told, testing::ElementsAre("文字数は半角で8文字以内にしてください"));
    EXPECT_EQ(settings.SetUnit, "式");
}

TEST_F(SheetFormatDialog, TheCommonFormatIsStoredAndRemoved)
{
    settings.wk = DocumentKind::Bill;
    exSave(MemberFileName(), "請求明細", {"0", "0", "0", "0", "1", "five", "six"});
    ask([](frmEstFormat &dialog) {
        dialog.txtStdScale.setText("150");
        dialog.cmdAllSet.press();
        EXPECT_FALSE(dialog.txtWidth[0].enabled());
        dialog.cmdOk.press();
    });
    EXPECT_TRUE(settings.ColFix);
    QStringList stored;
    ExWork("[請求明細]", stored);
    ASSERT_EQ(withoutEmptyEnd(stored).size(), 35);
    EXPECT_EQ(stored.mid(4, 4).join(','), "1.5,five,six,1");
    EXPECT_EQ(stored[16], "10");
    EXPECT_EQ(stored[19], "0");
    EXPECT_EQ(stored[31], "式");

    settings.ex = 0;
    ask([](frmEstFormat &dialog) {
        dialog.cmdAllReset.press();
        EXPECT_TRUE(dialog.txtWidth[0].enabled());
        EXPECT_FALSE(dialog.txtFig[0].enabled());
        dialog.cmdOk.press();
    });
    EXPECT_FALSE(settings.ColFix);
    stored.clear();
    EXPECT_LT(ExWork("[請求明細]", stored), 0);
}
