#include "input/clsKeyin.h"
#include "input/frmUnitReg.h"

#include "driver.h"
#include "office.h"
#include "pdf.h"
#include "printing/print_room.h"

#include "shell/config/loaded_tables.h"
#include "shell/core/company.h"

#include "platform/forms/waits.h"
#include "platform/system/system.h"

using namespace basQuillon;
using testing::ElementsAre;

namespace {

struct Units : PrintRoom {
    Units()
    {
        installInputMethod();
        company.UnitTable = {"ｲｼ", "kg\t式", "0"};
        exSave(MemberFileName(), "単位", company.UnitTable);
    }
    ~Units() override { window.unload(); }

    void open()
    {
        window.show();
        doEvents();
    }
    void enter(const QString &unit)
    {
        press(window, "Return");
        doEvents();
        window.txtUnit.select(0, 99);
        type(window, unit);
        press(window, "Return");
        doEvents();
    }
    static QStringList afterRestart()
    {
        company.UnitTable.clear();
        UnitLoad();
        return company.UnitTable;
    }

    frmUnitReg &window = the<frmUnitReg>();
};

}

TEST_F(Units, AUnitTypedWithKeysAloneIsThereAtOnceAndAfterARestart)
{
    open();
    EXPECT_FALSE(window.cmdOk.enabled());
    press(window, "Left");
    enter("cm");
    press(window, "Down");
    press(window, "Down");
    press(window, "Return");
    EXPECT_FALSE(window.txtUnit.visible());
    press(window, "Alt+R");
    EXPECT_THAT(company.UnitTable, ElementsAre("ｲｼﾜ", "kg\t式\tcm", "0"));
    EXPECT_THAT(afterRestart(), ElementsAre("ｲｼﾜ", "kg\t式\tcm", "0"));
}

TEST_F(Units, TabLeadsFromTheMatrixToTheButtons)
{
    open();
    press(window, "Tab");
    doEvents();
    EXPECT_TRUE(window.cmdEsc.hasFocus());
}

TEST_F(Units, EscapeLeavesTheCellFirstAndThenTheWindow)
{
    open();
    press(window, "Return");
    doEvents();
    type(window, "x");
    press(window, "Escape");
    doEvents();
    ASSERT_TRUE(window.isLoaded());
    EXPECT_FALSE(window.cmdOk.enabled());
    press(window, "Escape");
    EXPECT_FALSE(window.isLoaded());
}

TEST_F(Units, AClickOnAnotherCellLeavesThePastedTextWhereItWasPut)
{
    open();
    doubleClick(window.pctUnitMx, {.x = 700, .y = 700});
    doEvents();
    Clipboard::setText("袋\t\r\n");
    press(window, "Ctrl+V");
    click(window.pctUnitMx);
    doEvents();
    window.cmdOk.press();
    EXPECT_THAT(company.UnitTable, ElementsAre("ｱｲｼ", "袋\tkg\t式", "0"));
}

TEST_F(Units, AFirstUnitThatWouldEndTheSectionIsRefused)
{
    open();
    enter("[m]");
    window.cmdOk.press();
    EXPECT_EQ(messages.size(), 1);
    EXPECT_TRUE(window.isLoaded());
    EXPECT_EQ(company.UnitTable[0], "ｲｼ");
}

TEST_F(Units, ResetGivesTheBuiltInUnitsAndStringInputProposesALength)
{
    open();
    window.cmdReset.press();
    press(window, "Alt+L");
    EXPECT_FALSE(window.pctUnitMx.enabled());
    window.cmdOk.press();
    EXPECT_EQ(afterRestart(), builtInUnits().first(2) << "3");
}

TEST_F(Units, AMemberWithoutTheRightChangesNoUnit)
{
    members.NetWork = true;
    add("新人", "G");
    signIn(1);
    members.PermitTable[Right::EditUnits(DocumentKind::Estimate)] = 1;
    open();
    enter("x");
    press(window, "Return");
    doEvents();
    Clipboard::setText("袋");
    for (const char *keys : {"Ctrl+V", "Shift+Ins", "Return"})
        press(window, keys);
    doEvents();
    window.cmdReset.press();
    EXPECT_FALSE(window.cmdOk.enabled());
}

TEST_F(Units, ThePrintoutGoesToThePrinterThatTheQuestionNames)
{
    printer.name = "Other";
    open();
    window.cmdPrint.press();
    EXPECT_THAT(messages, ElementsAre("単位表を印刷します\r\nPDF"));
    EXPECT_THAT(readPdf(realPdf()).value(0).words, testing::Contains(testing::Field(&PdfPage::Word::text, "kg")));
}
