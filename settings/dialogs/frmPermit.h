// 使用者制限: which ranks may use which feature. Rank A may use them all.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/forms/form.h"
#include "platform/grid/grid.h"

#include <QMap>

class frmPermit : public Form, public ExplainedIn<WindowHelp::Members> {
public:
    frmPermit();
    Form *father = nullptr;

    // clang-format off
    //                  in    name          left   top  width height  caption
    Label    lblGroup  {this, "lblGroup",  { 120,  165,  900,  240}, "機能(&K)"};
    ComboBox cmbGroup  {this, "cmbGroup",  {1020,  120, 2400,  330}, "", {.listOnly = true}};
    Grid     spdRights {this, "spdRights", { 120,  540, 6000, 4590}, "", {.border = 1}};
    Label    lblHint   {this, "lblHint",   { 120, 5235, 3300,  450}, "○はクリックかスペースで切り替えます\r見出しをクリックすると列の全部です"};
    Button   cmdOk     {this, "cmdOk",     {3495, 5250, 1260,  390}, "Ok", {.isDefault = true}};
    Button   cmdEsc    {this, "cmdEsc",    {4860, 5250, 1260,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void showGroup();
    void spdRights_Click() { toggle(spdRights.mouseRow(), spdRights.mouseCol()); }
    void spdRights_KeyPress(char16_t &);
    void cmdOk_Click();
    void toggle(int row, int col); // row 0: all that are shown
    void showRow(int row);

    QMap<QList<int>, int> shown;
    QMap<QList<int>, int> rights; // as they are being changed
};
