// 新規: which type of document is to be made and, for those who unfold it, under which number.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"

#include <optional>

class frmEstNew : public Form, public ExplainedIn<WindowHelp::List> {
public:
    struct Choice {
        int ex = 2; // the capacity of a hierarchical document; 0: the old-style type
        int num = 0;
    };
    static std::optional<Choice> ask(const Form &list, const QString &KindTitle, int proposedNumber);

    frmEstNew();

    // clang-format off
    //                     in    name            left   top  width height  caption
    Label    Label1       {this, "Label1",       { 240,  210, 3600,  255}, "作成する見積書は？"};
    Button   cmdHierarchy {this, "cmdHierarchy", { 240,  780, 1860,  420}, "階層型(&H)", {.isDefault = true}};
    Label    Label2       {this, "Label2",       {2340,  555,  900,  225}, "容量(&C)"};
    ListBox  lstEx        {this, "lstEx",        {2340,  825,  900,  330}};
    Button   cmdFormer    {this, "cmdFormer",    { 240, 1320, 1860,  420}, "従来型(&F)"};
    Button   cmdEsc       {this, "cmdEsc",       { 240, 1860, 1860,  420}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    Button   cmdEx        {this, "cmdEx",        {2340, 1860,  900,  420}, ">>"};
    Label    Label3       {this, "Label3",       {3480,  555, 1260,  225}, "番号(&N)", {.visible = false}};
    TextBox  txtNumber    {this, "txtNumber",    {3480,  825, 1260,  330}, "", {.visible = false, .maxLength = 9, .ime = Ime::Off}};
    // clang-format on

private:
    void onLoad() override;
    void choose(int ex);
    void cmdEx_Click();

    std::optional<Choice> ans;
};
