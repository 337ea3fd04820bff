// Edits a stored font, with a sample in its true size.
#pragma once

#include "shell/core/font_spec.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"
#include "platform/print/page_view.h"

class frmFont : public Form, public ExplainedIn<WindowHelp::Printing> {
public:
    frmFont();
    static bool FontDialog(FontSpec &, const QString &caption); // False: cancelled, and nothing has changed.

    bool toDo = false;

    // clang-format off
    //                    in    name             left   top  width height  caption
    Label    lblFontName {this, "lblFontName",  { 240,  300, 1080,  240}, "ﾌｫﾝﾄ名"};
    ComboBox cmbFontName {this, "cmbFontName",  {1320,  240, 2940,  330}, "", {.sorted = true}};
    Label    lblFontSize {this, "lblFontSize",  {4500,  300,  660,  240}, "ｻｲｽﾞ"};
    ComboBox cmbFontSize {this, "cmbFontSize",  {5160,  240, 1020,  330}, "", {.ime = Ime::Off}};
    Label    lblAlignment{this, "lblAlignment", { 240,  780, 1080,  240}, "配置"};
    ComboBox cmbAlignment{this, "cmbAlignment", {1320,  720, 1560,  330}, "", {.listOnly = true}};
    Label    lblUnderline{this, "lblUnderline", { 240, 1260, 1080,  240}, "ｱﾝﾀﾞｰﾗｲﾝ"};
    ComboBox cmbUnderline{this, "cmbUnderline", {1320, 1200, 1560,  330}, "", {.listOnly = true}};
    Label    lblColor    {this, "lblColor",     { 240, 1740, 1080,  240}, "色"};
    ComboBox cmbColor    {this, "cmbColor",     {1320, 1680, 1560,  330}};
    Label    lblFontWidth{this, "lblFontWidth", {3420,  780,  840,  240}, "横倍率"};
    TextBox  txtFontWidth{this, "txtFontWidth", {4260,  720,  780,  330}, "100", {.align = Align::Right}};
    Label    lblPercent  {this, "lblPercent",   {5130,  780,  300,  240}, "%"};
    CheckBox chkBold     {this, "chkBold",      {3420, 1230, 1500,  270}, "太字"};
    CheckBox chkItalic   {this, "chkItalic",    {3420, 1710, 1500,  270}, "ｲﾀﾘｯｸ"};
    PageView pctSample   {this, "pctSample",    { 240, 2220, 5940, 1500}, "", {.border = 1}};
    Button   cmdOk       {this, "cmdOk",        {3660, 3930, 1200,  390}, "Ok", {.isDefault = true}};
    Button   cmdCancel   {this, "cmdCancel",    {4980, 3930, 1200,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void present(const FontSpec &);
    FontSpec chosen() const;
    void drawSample();
    void txtFontWidth_KeyPress(char16_t &);
    void txtFontWidth_LostFocus();
    void cmdOk_Click();

    FontSpec record;
};
