// The window of AskInput.
#pragma once

#include "shell/core/field_mode.h"
#include "shell/windows/status_bar.h"

#include "platform/controls/buttons.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"

class frmInput : public Form {
public:
    frmInput();
    FieldMode Flag = FieldMode::Text;
    bool CarryOut = false; // Ok was pressed
    int helpTopic = 0;
    Form *asker = nullptr; // Without a topic F1 explains its window.

    // clang-format off
    Label     lblInput {this, "lblInput", { 120, 120,    0,   0}, "", {.autoSize = true}};
    TextBox   txtInput {this, "txtInput", { 120, 420, 3600, 300}};
    Button    cmdOk    {this, "cmdOk",    {3840, 420, 1200, 330}, "Ok", {.isDefault = true}};
    Button    cmdEsc   {this, "cmdEsc",   {3840, 770, 1200, 330}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on
    StatusBar pctStatus{this};

    void arrange();

private:
    void onLoad() override;
    void close(bool carryOut);
    void explain() const;
    bool InputFep = true; // The setting is kept here while the box is open.
};
