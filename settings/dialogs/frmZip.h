// 郵便検索: the user picks one line of a list. What the lines mean is the caller's business.
#pragma once

#include "shell/core/pick_window.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/lists.h"
#include "platform/forms/form.h"

class frmZip : public Form, public basBrisk::PickWindow, public ExplainedIn<WindowHelp::Document> {
public:
    frmZip();
    std::optional<int> pick(const QStringList &lines) override;

    int ZipIndex = 0; // -1: nothing was chosen

    // clang-format off
    //               in    name       left   top  width height  caption
    ListBox lstZip {this, "lstZip", { 120,  120, 6960, 3090}};
    Button  cmdOk  {this, "cmdOk",  {4560, 3330, 1260,  390}, "引用", {.isDefault = true}};
    Button  cmdEsc {this, "cmdEsc", {5840, 3330, 1260,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override;
    void onUnload(bool &) override { ZipIndex = -1; }
    void Form_Resize();
    void cmdOk_Click();
    void cmdEsc_Click();
};
