#include "driver.h"
#include "print.h"
#include "user.h"

#include "shell/core/input_seam.h"
#include "shell/core/typing.h"
#include "shell/dialogs/frmInput.h"
#include "shell/dialogs/frmStatus.h"
#include "shell/dialogs/input_box.h"
#include "shell/dialogs/status_box.h"

#include <gmock/gmock.h>

namespace {

using namespace basQuillon;
using testing::ElementsAre;

TEST(StatusBox, ANoticeWaitsUntilItIsReadOrTheTimeIsOver)
{
    for (const auto &read : {std::function([](frmStatus &box) { press(box, "Return"); }),
                             std::function([](frmStatus &box) { press(box, "Esc"); }),
                             std::function([](frmStatus &box) { box.unload(CloseBy::ControlMenu); })}) {
        answerTo<frmStatus>([] { return StatusBox("終了しました", Msg::Ok, "検算"); }, read);
        EXPECT_FALSE(the<frmStatus>().isLoaded());
    }
    StatusBox("終了しました", Msg::Ok, "検算", 0.05);
    EXPECT_FALSE(the<frmStatus>().isLoaded());
}

TEST(StatusBox, ACancelledTaskIsToldUntilTheNextOneBegins)
{
    frmStatus &box = the<frmStatus>();
    EXPECT_EQ(StatusBox("読込み中", Box::Cancel + Msg::Information, "検算"), 0);
    EXPECT_TRUE(box.visible());
    click(box.cmdCancel);
    EXPECT_EQ(StatusBox("もう少し", Box::Cancel), Msg::cancelPressed);
    EXPECT_EQ(StatusBox("もう少し", Box::Cancel), Msg::cancelPressed);

    EXPECT_EQ(StatusBox("書込み中", Box::NoButtons + Msg::Information, "保存"), 0);
    EXPECT_FALSE(box.cmdOK.visible() || box.cmdCancel.visible());
    const Twips width = box.width();
    StatusBox(QString(60, u'長'), Box::NoButtons);
    EXPECT_GT(box.width(), width);
    EXPECT_FALSE(box.unload(CloseBy::ControlMenu));
    EXPECT_EQ(StatusBox("", Box::Close), 0);
    EXPECT_FALSE(box.isLoaded());
}

TEST(AskInput, GivesTheTextOrTheOldOne)
{
    QString value = "甲", answer;
    const auto ask = [&](FieldMode flag) {
        return [&, flag] { return answer = AskInput("ディスク名の入力", "ディスク名", value, flag), 0; };
    };
    answerTo<frmInput>(ask(FieldMode::Ime), [](auto &box) {
        EXPECT_FALSE(box.pctStatus.visible());
        box.txtInput.select(0, 9);
        type(box, "abc");
        press(box, "Return");
    });
    EXPECT_EQ(answer, "abc");
    EXPECT_EQ(value, "甲");
    answerTo<frmInput>(ask(FieldMode::Text), [](auto &box) {
        EXPECT_TRUE(box.pctStatus.visible());
        type(box, "abc");
        press(box, "Esc");
    });
    EXPECT_EQ(answer, "甲");
    EXPECT_EQ(value, "Cancel");

    value = "1,234.50";
    answerTo<frmInput>(ask(FieldMode::Number), [](auto &box) { press(box, "Return"); });
    EXPECT_EQ(answer, "1234.5");
    answerTo<frmInput>(ask(FieldMode::Password), [](auto &box) {
        EXPECT_EQ(box.txtInput.passwordChar(), u'*');
        press(box, "Return");
    });
    EXPECT_EQ(answer, "1,234.50");
}

struct Heard : InputMethod {
    QList<int> kana;
    void setKana(Kana to) override { kana << int(to); }
};

TEST(StatusBar, CellsSwitchTheInputMethod)
{
    class Window : public Form {
    public:
        Window() : Form("Window", "", 9000, 3000) {}
        StatusBar pctStatus{this};
    };
    Heard heard;
    InputMethod *const before = std::exchange(inputMethod, &heard);
    const auto window = std::make_shared<Window>();
    window->show();
    StatusBar &bar = window->pctStatus;
    Control &cells = *window->control("pctKana");
    const auto clickCell = [&](int cell) { click(cells, {.x = cells.width() * (cell + 0.5) / 5}); };
    EXPECT_FALSE(cells.visible());
    StatusResize(bar);
    ASSERT_TRUE(bar.KanaOn && cells.visible());

    clickCell(2);
    clickCell(0);
    EXPECT_THAT(heard.kana, ElementsAre(2, 0));
    typing.InputRoma = typing.InputEisu = false;
    QList<std::pair<bool, bool>> modes;
    for (int i = 0; i < 3; ++i) {
        clickCell(3);
        modes << std::pair(typing.InputRoma, typing.InputEisu);
    }
    EXPECT_THAT(modes, ElementsAre(std::pair(true, false), std::pair(true, true), std::pair(false, false)));
    clickCell(4);
    EXPECT_FALSE(typing.InputAuto);

    QList<double> rightClicks;
    bar.on.mouseDown = [&](const Mouse &m) {
        if (m.button == 2)
            rightClicks << m.x;
    };
    click(cells, {.x = 30, .button = 2});
    click(bar.lblStatus, {.x = 30, .button = 2});
    EXPECT_THAT(rightClicks, ElementsAre(cells.left() + 30, bar.lblStatus.left() + 30));

    typing.InputFep = false;
    StatusResize(bar);
    EXPECT_FALSE(bar.KanaOn || cells.visible());

    StatusMessage(*window, "表紙の表示");
    EXPECT_EQ(bar.lblStatus.caption(), "表紙の表示");
    bar.ConstMsg = "合体する見積書を選んでください";
    StatusMessage(*window, "");
    EXPECT_EQ(bar.lblStatus.caption(), bar.ConstMsg);
    StatusAlert("応答しません");
    StatusMessage(*window, "表紙の表示");
    EXPECT_EQ(bar.lblStatus.caption(), "応答しません");
    StatusAlert("");
    EXPECT_EQ(bar.lblStatus.caption(), bar.ConstMsg);
    window->unload();
    inputMethod = before;
    typing = {};
}

}
