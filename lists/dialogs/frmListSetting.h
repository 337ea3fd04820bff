// 各種設定: the way to another book, to the old folder, and to the disk transfer.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"

#include <optional>

class frmListSetting : public Form, public ExplainedIn<WindowHelp::List> {
public:
    struct Settings {
        int Bisy = 0;     // the book
        int lastData = 0; // The documents up to this number lie in the old folder.
        bool doDisk = false;
    };
    static std::optional<Settings> ask(const Form &list, const QString &KindTitle, const Settings &present);

    frmListSetting();

    // clang-format off
    //                 in    name        left   top  width height  caption
    Label    lblBisy  {this, "lblBisy",  { 240,  285, 1620,  255}, "形式(&S)"};
    ComboBox cmbBisy  {this, "cmbBisy",  {1920,  240, 2640,  330}, "", {.listOnly = true}};
    Label    lblBetu  {this, "lblBetu",  { 240,  795, 1620,  255}, "別枠に移す(&B)"};
    TextBox  txtBetu  {this, "txtBetu",  {1920,  750, 1260,  330}, "", {.maxLength = 8, .align = Align::Right, .ime = Ime::Off}};
    Label    lblUpTo  {this, "lblUpTo",  {3270,  795, 1290,  255}, "番まで"};
    Label    lblHint  {this, "lblHint",  {1920, 1140, 2640,  255}, "0 で全て元に戻します"};
    CheckBox chkDisk  {this, "chkDisk",  { 240, 1560, 4320,  285}, "続けてﾃﾞｨｽｸ転写をする(&G)"};
    Button   cmdOk    {this, "cmdOk",    {1920, 2040, 1260,  390}, "Ok", {.isDefault = true}};
    Button   cmdEsc   {this, "cmdEsc",   {3300, 2040, 1260,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void cmdOk_Click();

    std::optional<Settings> chosen;
};
