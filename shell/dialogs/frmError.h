// Tells an error and asks how to go on.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/forms/form.h"
#include "platform/forms/message.h"

class frmError : public Form, public ExplainedIn<WindowHelp::Trouble>, public Message {
public:
    frmError();
    enum Choice { None, Retry, Stop, Ignore, EndProgram };
    Choice ans = None;

    // clang-format off
    Label  lblErrorMsg {this, "lblErrorMsg", {   0,  180, 4440,  915}, "", {.transparent = true, .align = Align::Center, .fore = White}};
    Label  lblErPoint  {this, "lblErPoint",  { 240, 1200, 3960,  615}, "", {.wordWrap = true, .border = 1, .back = White}};
    Button cmdRetray   {this, "cmdRetray",   { 540, 1980, 2115,  375}, "再試行(&R)"};
    Button cmdIgnore   {this, "cmdIgnore",   { 540, 2400, 2115,  315}, "無視して継続(&I)"};
    Button cmdExit     {this, "cmdExit",     { 540, 2760, 2115,  315}, "作業の中止(&X)"};
    Button cmdFin      {this, "cmdFin",      {2700, 1980, 1500, 1095}, "Quillonの終了(&Q)", {.back = White}};
    // clang-format on

private:
    void onLoad() override;
    void form_KeyPress(char16_t typed);
    void choose(Choice);
    void lblErPoint_DblClick();
};
