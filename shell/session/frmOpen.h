// Greets while the program starts and asks who is there. Later it changes the member.
#pragma once

#include "hook_calls.h"
#include "shell/core/closing.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/controls/timer.h"
#include "platform/forms/form.h"

class frmOpen : public Form, public ClosingWindow, public ExplainedIn<WindowHelp::Members> {
public:
    frmOpen();
    Closes closes() const override { return Closes::WithHelpers; }
    bool JobBegin = false; // set before it loads: to change the member; afterwards: somebody has signed in
    void ChergeSet();
    enum class Motion { Step, ToCentre };
    void DoWork(Motion = Motion::Step); // The message runs along its line.

    // clang-format off
    PictureBox pctForm      {this,    "pctForm",       {   0,    0, 9000, 5175}, "", {.border = 0, .picture = ":/pictures/frame.svg"}};
    PictureBox pctBord      {pctForm, "pctBord",       { 930,  630, 7275, 3990}, "", {.border = 0, .picture = ":/pictures/board.svg"}};
    Image      imgPlate     {pctBord, "imgPlate",      {   0,    0,    0,    0}, "", {.stretch = true, .picture = ":/pictures/plate.svg"}};
    Label      lblOpen      {pctBord, "lblOpen",       {   0,    0,    0,    0}, "Quillon", label(22, 0xC0FFFF)};
    Label      lblWindows   {pctBord, "lblWindows",    {   0,    0,    0,    0}, "brisk", label(36, 128)};
    Label      lblMessage   {pctBord, "lblMessage",    {   0,    0,    0,    0}, "", label(12, Black)};
    Label      lblSince     {pctForm, "lblSince",      {   0,    0,    0,    0}, "建設業の見積書と請求書", label(9, 0x68584A)};
    Label      lblName      {pctBord, "lblName",       {   0,    0,    0,    0}, "メンバー", label(10, 0x4A3A2B)};
    Label      lblCode      {pctBord, "lblCode",       {   0,    0,    0,    0}, "暗証コード", label(10, 0x4A3A2B)};
    ComboBox   cmbChergeName{this,    "cmbChergeName", {   0,    0, 2700,  315}, "", {.visible = false}};
    TextBox    txtChergeCode{this,    "txtChergeCode", {   0,    0, 2700,  315}, "", {.visible = false, .maxLength = 6, .ime = Ime::Off, .passwordChar = u'*'}};
    Button     cmdOk        {this,    "cmdOk",         {   0,    0, 1215,  345}, "Ok", {.visible = false, .isDefault = true}};
    Button     cmdVisitor   {this,    "cmdVisitor",    {   0,    0, 1365,  345}, "ビジター", {.visible = false}};
    // clang-format on

private:
    static Extra label(double size, Color color)
    {
        return {.autoSize = true,
                .transparent = true,
                .align = Align::Center,
                .fore = color,
                .font = {.name = "ＭＳ Ｐゴシック", .size = size}};
    }
    void onLoad() override;
    void onActivate() override;
    void onUnload(bool &cancel) override;
    void layOut();
    void layOutTitle(Twips left, Twips top);
    void listMembers(int proposed);
    void offerVisitor();
    void showSignIn(bool visible);
    void askNext();
    bool mayTakeOver(int member) const;
    bool enter(int member);
    void enterAndClose(int member);

    void cmdOk_Click();
    void lblWindows_Click();
    void cmbChergeName_KeyDown(Key &);
    void txtChergeCode_KeyDown(Key &);

    Timer timSlide{this, "timSlide", 30, false};
    bool changes = false;    // the member, while the program runs
    bool asks = false;       // nobody has answered yet
    bool interrupts = false; // The time-out has come while a dialog was open.
    basQuillon::DayWatch day;
};

bool isSigningIn(); // The station is locked, or has just begun its day.
