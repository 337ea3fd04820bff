// 詳細: what this station wants of a printer in all its jobs.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/forms/form.h"
#include "platform/print/printer.h"

class frmPrinterSetup : public Form, public ExplainedIn<WindowHelp::Printing> {
public:
    frmPrinterSetup();
    static bool edit(Printer &); // False: cancelled, and nothing has changed.

    // clang-format off
    //                 in    name          left   top  width height  caption
    Label    lblSides {this, "lblSides",  { 240,  300, 1080,  240}, "両面(&D)"};
    ComboBox cmbSides {this, "cmbSides",  {1320,  240, 2520,  330}, "", {.listOnly = true}};
    Label    lblColor {this, "lblColor",  { 240,  780, 1080,  240}, "色(&L)"};
    ComboBox cmbColor {this, "cmbColor",  {1320,  720, 2520,  330}, "", {.listOnly = true}};
    Button   cmdOk    {this, "cmdOk",     {1320, 1260, 1200,  390}, "Ok", {.isDefault = true}};
    Button   cmdCancel{this, "cmdCancel", {2640, 1260, 1200,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void present(const Printer &);
    void cmdOk_Click();

    Printer chosen;
    bool toDo = false;
};
