// The window of StatusBox.
#pragma once

#include "shell/core/closing.h"

#include "platform/controls/buttons.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/timer.h"
#include "platform/forms/array.h"
#include "platform/forms/message.h"

class frmStatus : public Form, public ClosingWindow, public Message {
public:
    frmStatus();
    Closes closes() const override { return Closes::WithHelpers; }
    int ans = 0; // Msg::cancelPressed once the user wants the work to stop

    // clang-format off
    Label        lblStatus {this, "lblStatus", { 840, 180,    0,   0}, "", {.autoSize = true, .transparent = true}};
    Array<Image> imgIcon   {this, "imgIcon", {{0, { 225,  45,  510, 480}, "", sign("information")},
                                              {1, { 240,  45,  480, 480}, "", sign("question")},
                                              {2, { 240,  45,  480, 480}, "", sign("exclamation")},
                                              {3, { 240,  45,  480, 480}, "", sign("critical")}}};
    Button       cmdOK     {this, "cmdOK",     {1440, 720, 1215, 315}, "Ok"};
    Button       cmdCancel {this, "cmdCancel", {2730, 720, 1275, 315}, "ｷｬﾝｾﾙ"};
    // clang-format on

    void arrange(const QString &text, int kind, const QString &title);
    void closeAfter(double seconds); // With 0 seconds it stays.

private:
    static Extra sign(const char *name)
    {
        return {.visible = false, .stretch = true, .picture = QString(":/icons/%1.svg").arg(name)};
    }
    void onLoad() override;
    void onQueryUnload(bool &cancel, CloseBy) override;
    QSizeF arrangeButtons(int buttons, Twips top);
    Timer timLimit{this, "timLimit", 0, false};
};
