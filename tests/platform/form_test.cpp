#include "platform/buttons.h"
#include "platform/form.h"
#include "platform/label.h"

#include <gmock/gmock.h>

namespace {

class frmHello : public Form {
public:
    frmHello() : Form("frmHello", "挨拶", 4000, 2000)
    {
        cmdOk.on.click = &frmHello::cmdOk_Click;
    }
    int clicks = 0, loads = 0;
    Label  lblText {this, "lblText", { 200,  200, 3000,  300}, "こんにちは"};
    Button cmdOk   {this, "cmdOk",   { 200, 1000, 1500,  400}, "はい(&Y)", {.isDefault = true}};

private:
    void onLoad() override { ++loads; }
    void cmdOk_Click() { ++clicks; }
};

TEST(Form, TouchLoadsAndUnloadBringsBackTheDesign)
{
    const auto form = std::make_shared<frmHello>();
    EXPECT_EQ(form->loads, 0);
    EXPECT_EQ(form->lblText.caption(), "こんにちは");
    EXPECT_EQ(form->loads, 1);
    EXPECT_FALSE(form->visible());
    form->lblText.setCaption("さようなら");
    form->cmdOk.press();
    EXPECT_TRUE(form->unload());
    EXPECT_FALSE(form->isLoaded());
    EXPECT_EQ(form->clicks, 1);
    EXPECT_EQ(form->loads, 1);
    EXPECT_EQ(form->lblText.caption(), "こんにちは");
    EXPECT_EQ(form->loads, 2);
    form->unload();
}

}
