// 単位設定: which unit each kana key gives in the unit column.
#pragma once

#include "unit_matrix.h"

#include "shell/core/unit_dialog.h"
#include "shell/windows/help_topics.h"
#include "shell/windows/status_bar.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"

class frmUnitReg : public Form, public UnitDialog, public ExplainedIn<WindowHelp::Document> {
public:
    frmUnitReg();
    void edit(Form &father, DocumentKind) override;

    DocumentKind wk = DocumentKind::Estimate;

    // clang-format off
    //                        in         name             left   top  width height  caption
    PictureBox   pctUnitMx   {this,      "pctUnitMx",    { 180, 1290, 8820, 3630}, "", {.border = 1, .back = White, .font = {"ＭＳ ゴシック", 10}}};
    Shape        shpCsr      {pctUnitMx, "shpCsr",       {   0,    0,  840,  390}, Shape::Rectangle, {.border = 0}};
    TextBox      txtUnit     {pctUnitMx, "txtUnit",      {   0,    0,  750,  330}, "", {.visible = false, .border = 0}};
    Button       cmdOk       {this,      "cmdOk",        {6180,  240, 1350,  390}, "登録(&R)", {.enabled = false}};
    Button       cmdEsc      {this,      "cmdEsc",       {7650,  240, 1350,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    Button       cmdPrint    {this,      "cmdPrint",     {6180,  750, 1350,  390}, "印刷(&P)"};
    Button       cmdReset    {this,      "cmdReset",     {7650,  750, 1350,  390}, "初期化(&F)"};
    // The chosen option hands the focus on to the matrix, so Tab must meet the buttons before it.
    Frame        fraStyle    {this,      "fraStyle",     { 180,  120, 5400, 1020}, "入力方法"};
    OptionButton optOneLetter{fraStyle,  "optOneLetter", { 180,  300, 1800,  270}, "一文字入力(&O)"};
    OptionButton optString   {fraStyle,  "optString",    { 180,  630, 1800,  270}, "文字列入力(&L)"};
    Label        lblAuto     {fraStyle,  "lblAuto",      {2280,  660, 1260,  240}, "自動変換(&A)"};
    TextBox      txtUnitAuto {fraStyle,  "txtUnitAuto",  {3540,  600,  540,  330}, "", {.maxLength = 2, .align = Align::Right, .ime = Ime::Off}};
    Label        lblLetters  {fraStyle,  "lblLetters",   {4170,  660,  600,  240}, "文字"};
    StatusBar    pctStatus   {this};
    // clang-format on

private:
    void onLoad() override;
    void onUnload(bool &cancel) override;
    void wireMatrix();
    void wireEditor();

    QPointF pointAt(double column, double row) const;
    Place placeInCell(double left, double top, double width, double height) const;
    void DrawUnitMatrix();
    void moveCursor(int cell);
    void pctUnitMx_MouseDown(const Mouse &);
    void pctUnitMx_KeyDown(Key &);

    void openEditor();
    void txtUnit_GotFocus();
    void txtUnit_KeyDown(Key &);
    void txtUnit_LostFocus();
    void takeUnit();

    void optOneLetter_Click();
    void optString_Click();
    void cmdOk_Click();
    void cmdReset_Click();
    void cmdPrint_Click();

    UnitMatrix units;
    int unitCursor = 0;
    int editedCell = 0; // A click moves the cursor before the editor hears that it has lost the focus.
};
