#include "driver.h"
#include "home.h"
#include "print.h"
#include "user.h"

#include "shell/core/folders.h"
#include "shell/core/typing.h"
#include "shell/dialogs/frmInput.h"
#include "shell/dialogs/input_box.h"
#include "shell/windows/main_window.h"

#include "platform/controls/text_box.h"
#include "platform/files/file.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class frmList : public MainWindow {
public:
    frmList() : MainWindow("frmList", "見積書一覧", 9000, 5000) {}
    Closes closes() const override { return Closes::WithLists; }
    // clang-format off
    Button btnNew    {toolBox, "btnNew",    {}, "新規", tool("new")};
    Button btnSee    {toolBox, "btnSee",    {}, "参照", {.visible = false}};
    Button btnSearch {toolBox, "btnSearch", {}, "検索", tool("find")};
    Button btnReturn {toolBox, "btnReturn", {}, "復帰", tool("return")};

    MenuItem       mnuEdit {this, "mnuEdit", "編集(&E)"};
    EditMenu       edit    {mnuEdit};
    MenuItem       mnuView {this, "mnuView", "表示(&V)"};
    ConversionMenu xfer    {mnuView};
    BarMenu        bars    {mnuView};
    HelpMenu       help    {this};
    TextBox        txtName {pctClient, "txtName", {100, 100, 3000, 300}};
    // clang-format on

    using MainWindow::loadPlace, MainWindow::savePlace;
};

struct Main : testing::Test {
    void SetUp() override
    {
        folders.ProgPath = "C:\\EST\\";
        File::replace("C:\\EST\\Name.dt", "Quillon Data\r\n");
        window->show();
    }
    void TearDown() override
    {
        window->unload();
        typing = {};
        folders = {};
    }
    Home home;
    const std::shared_ptr<frmList> window = std::make_shared<frmList>();
    frmList &w = *window;
};

TEST_F(Main, BarsAndClientAreaShareTheWindow)
{
    const auto isFilled = [this] {
        const Twips top = w.toolBox.visible() ? w.toolBox.height() : 0,
                    bottom = w.pctStatus.visible() ? w.pctStatus.height() : 0;
        const Place all = w.pctClient.place();
        return all.top == top && std::abs(all.top + all.height + bottom - w.innerHeight()) < 1 &&
               all.width == Twips(w.innerWidth());
    };
    EXPECT_TRUE(isFilled());
    EXPECT_EQ(w.btnSearch.left(), 570); // the hidden one takes no place
    w.setWidth(12000);
    EXPECT_EQ(w.btnReturn.left() + w.btnReturn.width(), Twips(w.innerWidth()));
    EXPECT_TRUE(isFilled());
    w.bars.mnuToolBoxNotext.click();
    EXPECT_THAT((QStringList{w.btnNew.caption(), w.btnNew.toolTip()}), ElementsAre("", "新規"));
    w.bars.mnuToolBoxLarge.click();
    EXPECT_EQ(w.btnNew.caption(), "新規");
    EXPECT_EQ(w.toolBox.height(), 725);
    EXPECT_TRUE(isFilled());
    w.bars.mnuToolBox.click();
    w.bars.mnuStatus.click();
    EXPECT_FALSE(w.toolBox.visible() || w.pctStatus.visible() || w.bars.mnuToolBoxText.enabled());
    EXPECT_TRUE(isFilled());
    w.ConstMsg = "複写先を選んでください";
    w.Form_Resize();
    EXPECT_TRUE(w.pctStatus.visible() && isFilled());
}

TEST_F(Main, F1InItsQuestionExplainsIt)
{
    int explained = 0;
    w.help.mnuHelpTopic.on.click = [&] { ++explained; };
    w.txtName.setFocus();
    QString name;
    answerTo<frmInput>([&] { return basQuillon::AskInput("ディスク名の入力", "ディスク名", name), 0; },
                       [](auto &box) {
                           press(box, "F1");
                           press(box, "Esc");
                       });
    EXPECT_EQ(explained, 1);
}

TEST_F(Main, ComesBackWithItsBars)
{
    w.loadPlace("[見積書一覧]");
    w.place({600, 700, 8000, 6000});
    w.bars.mnuToolBoxLarge.click();
    w.bars.mnuStatus.click();
    w.savePlace({"1", "900"});
    w.unload();
    w.show();
    EXPECT_THAT(w.loadPlace("[見積書一覧]"), ElementsAre("1", "900"));
    EXPECT_EQ(w.place(), Place(600, 700, 8000, 6000));
    EXPECT_EQ(w.btnNew.height(), 700);
    EXPECT_FALSE(w.pctStatus.visible());
}

TEST_F(Main, TheConversionMenuPreparesTheField)
{
    // clang-format off
    struct { int index, mode; bool own, cells; QString before, after; } cases[] = {
        {0, 1, true, true, "abc", "abc"},          {1, -1, false, false, "abc", "abc"}, {2, 2, true, true, "", ""},
        {3, -2, false, false, "", ""},             {4, 3, true, false, "12", "12"},     {5, 4, true, false, "2026/04/01", "2026/04/01"},
        {5, 4, true, false, "26/04/01", "26/04/01"}, {5, 4, true, false, "2026/4/1", "    /  /  "},
        {6, 6, true, false, "12:30", "12:30"},     {6, 6, true, false, "", "  :  "},
    };
    // clang-format on
    w.txtName.setFocus();
    for (const auto &c : cases) {
        w.txtName.setText(c.before);
        FieldMode mode = FieldMode::None;
        typing.InputReset = false;
        EXPECT_EQ(basQuillon::MenuXferG(w, c.index, mode), c.cells);
        EXPECT_EQ(int(mode), c.mode);
        EXPECT_EQ(w.KanaOn, c.cells);
        EXPECT_EQ(typing.InputFep, c.own);
        EXPECT_TRUE(typing.InputReset);
        EXPECT_EQ(w.txtName.text(), c.after);
        for (const MenuItem &item : w.xfer.mnuXferSW.each())
            EXPECT_EQ(item.checked(), item.index() == c.index);
    }
}

}
