// 詳細: what a printer does with a printout that does not say so itself.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/ranges.h"
#include "platform/forms/form.h"
#include "platform/print/printer.h"

class frmPrinterSetup : public Form, public ExplainedIn<WindowHelp::Printing> {
public:
    frmPrinterSetup();
    static bool edit(Printer &); // False: cancelled, and nothing has changed.

    // clang-format off
    //                 in    name          left   top  width height  caption
    Label    lblPaper {this, "lblPaper",  { 240,  300, 1080,  240}, "用紙(&Z)"};
    ComboBox cmbPaper {this, "cmbPaper",  {1320,  240, 2520,  330}, "", {.listOnly = true}};
    Label    lblOrient{this, "lblOrient", { 240,  780, 1080,  240}, "向き(&O)"};
    ComboBox cmbOrient{this, "cmbOrient", {1320,  720, 2520,  330}, "", {.listOnly = true}};
    Label    lblColor {this, "lblColor",  { 240, 1260, 1080,  240}, "色(&L)"};
    ComboBox cmbColor {this, "cmbColor",  {1320, 1200, 2520,  330}, "", {.listOnly = true}};
    Label    lblCount {this, "lblCount",  { 240, 1740, 1080,  240}, "部数(&C)"};
    TextBox  txtCount {this, "txtCount",  {1320, 1680,  600,  330}, "1", {.maxLength = 2, .align = Align::Right, .ime = Ime::Off}};
    UpDown   updCount {this, "updCount",  {1920, 1680,  255,  330}, txtCount, 1, 99};
    Button   cmdOk    {this, "cmdOk",     {1320, 2220, 1200,  390}, "Ok", {.isDefault = true}};
    Button   cmdCancel{this, "cmdCancel", {2640, 2220, 1200,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void present(const Printer &);
    void cmdOk_Click();

    Printer chosen;
    bool toDo = false;
};
