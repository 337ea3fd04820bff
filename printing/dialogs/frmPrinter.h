// ﾌﾟﾘﾝﾀ設定: the printer, its paper source and the number of copies.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/ranges.h"
#include "platform/forms/form.h"

class frmPrinter : public Form, public ExplainedIn<WindowHelp::Printing> {
public:
    frmPrinter();
    // Copies below 1 say that the caller prints only one. The arguments change when the answer is true.
    static bool setPrinter(QString &name, int &bin, int &copies);

    QString PrName;
    int PrCount = 1;
    int intBin = 0;
    bool toDo = false;

    // clang-format off
    //                  in    name           left   top  width height  caption
    Label    lblPrinter{this, "lblPrinter", { 240,  300, 1080,  240}, "ﾌﾟﾘﾝﾀ機種"};
    ComboBox cmbPrinter{this, "cmbPrinter", {1320,  240, 3300,  330}, "", {.listOnly = true}};
    Button   cmdPrinter{this, "cmdPrinter", {4740,  225, 1200,  360}, "詳細(&P)"};
    Label    lblCasset {this, "lblCasset",  { 240,  780, 1080,  240}, "給紙"};
    ComboBox cmbCasset {this, "cmbCasset",  {1320,  720, 3300,  330}, "", {.listOnly = true}};
    Label    lblCount  {this, "lblCount",   { 240, 1260, 1080,  240}, "部数"};
    TextBox  txtCount  {this, "txtCount",   {1320, 1200,  600,  330}, "1", {.maxLength = 2, .align = Align::Right, .ime = Ime::Off}};
    UpDown   updCount  {this, "updCount",   {1920, 1200,  255,  330}, txtCount, 1, 99};
    Button   cmdOk     {this, "cmdOk",      {3420, 1740, 1200,  390}, "Ok", {.isDefault = true}};
    Button   cmdCancel {this, "cmdCancel",  {4740, 1740, 1200,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void cmdPrinter_Click();
    void cmdOk_Click();
};
