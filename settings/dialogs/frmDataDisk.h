// Asked at the first start: where the data shall lie.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/forms/form.h"

class frmDataDisk : public Form, public ExplainedIn<WindowHelp::FirstSteps> {
public:
    frmDataDisk();

    // clang-format off
    //                       in    name            left   top  width height  caption
    Label     Label2        {this, "Label2",       { 240,  210, 5880,  285}, "", {.font = {.size = 11, .bold = true}}};
    Label     Label1        {this, "Label1",       { 240,  600, 5880,  510}, "", {.wordWrap = true}};
    Button    cmdProgDrive  {this, "cmdProgDrive", { 240, 1230, 3180,  420}, "ﾌﾟﾛｸﾞﾗﾑﾃﾞｨｽｸをﾃﾞｰﾀﾃﾞｨｽｸにする"};
    Button    cmdNow        {this, "cmdNow",       {3540, 1230, 1230,  420}, "今設定する"};
    Button    cmdLater      {this, "cmdLater",     {4890, 1230, 1230,  420}, "後で設定する"};
    DriveList drvDataDisk   {this, "drvDataDisk",  { 240, 1275, 3180,  330}};
    Button    cmdOk         {this, "cmdOk",        {3540, 1230, 1230,  420}, "Ok"};
    Button    cmdCancel     {this, "cmdCancel",    {4890, 1230, 1230,  420}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onLoad() override;
    void onUnload(bool &cancel) override;
    enum class Page { Question, Drives };
    void showPage(Page);
    void use(const QString &folder);
    void cmdProgDrive_Click();
    void cmdLater_Click();
    void cmdOk_Click();
};
