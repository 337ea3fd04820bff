// Says good-bye, and makes the backup if there is one to make.
#pragma once

#include "exit_backup.h"

#include "shell/core/closing.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/timer.h"
#include "platform/forms/form.h"

class frmClose : public Form, public ClosingWindow, public ExplainedIn<WindowHelp::Backup> {
public:
    frmClose();
    Closes closes() const override { return Closes::WithHelpers; }
    bool fin = false; // the user wants to end the program

    static constexpr Twips pictureWidth = 7200, pictureHeight = 4500;
    // clang-format off
    Image  Image1      {this, "Image1",       {   0,    0, pictureWidth, pictureHeight}, "", {.stretch = true, .picture = ":/pictures/closing.svg"}};
    Label  lblTitle    {this, "lblTitle",     {   0,  600, pictureWidth,  600}, "Quillon brisk", over(24)};
    Label  lblClose    {this, "lblClose",     {   0, pictureHeight * 3 / 7, pictureWidth, 360}, "", over(14)};
    Image  imgWarning  {this, "imgWarning",   {pictureWidth / 2 - 270, 1305, 540, 540}, "", {.visible = false, .stretch = true, .picture = ":/pictures/warning.svg"}};
    Label  lblFailure  {this, "lblFailure",   { 240, 2400, pictureWidth - 480, 690}, "", over(10)};
    Button cmdOk       {this, "cmdOk",        {1350, 3150, 1425,  390}, "はい"};
    Button cmdNo       {this, "cmdNo",        {2895, 3150, 1425,  390}, "いいえ"};
    Button cmdBack     {this, "cmdBack",      {4440, 3150, 1425,  390}, "中止"};
    Label  lblSampleMsg{this, "lblSampleMsg", { 240, 4620,    0,    0}, "", {.autoSize = true}};
    Label  lblHarrow   {this, "lblHarrow",    {   0, 4890,    0,    0}, "", {.autoSize = true}};
    Label  lblTelephone{this, "lblTelephone", {   0, 4620,    0,    0}, "", {.autoSize = true}};
    Label  lblHomepage {this, "lblHomepage",  { 240, 4890,    0,    0}, "", {.autoSize = true}};
    // clang-format on

private:
    static Extra over(double size)
    {
        return {.transparent = true,
                .align = Align::Center,
                .fore = White,
                .font = {.name = "ＭＳ Ｐゴシック", .size = size}};
    }
    void onLoad() override;
    void onShow() override { timSlide.setRunning(true); } // The buttons do not wait for it.
    void onQueryUnload(bool &cancel, CloseBy) override;
    void showOwnPicture(const Picture &);
    void askForBackup();
    Twips fullHeight() const { return lblHomepage.top() + lblHomepage.height() + 150; }
    void ContactPanel();
    void SampleDisp();
    void Greeting();
    void showFailure();
    void cmdOk_Click();
    void cmdNo_Click();
    void cmdBack_Click();

    // clang-format off
    Timer tmrClose{this, "tmrClose", 5000, false};
    Timer timSlide{this, "timSlide", 15, false};
    Timer timUnread{this, "timUnread", 1000, false}; // It runs while a failure is too new to have been read.
    // clang-format on
    basQuillon::ExitBackup backup;
    bool asks = false; // whether to make the backup
    bool hasAsked = false;
    bool working = false; // Clicks and keys come through while the backup waits for a server.
};
