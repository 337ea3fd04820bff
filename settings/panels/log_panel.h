// The panel 記録 switches the logs of printouts, mails and errors, and shows or deletes their files.
#pragma once

#include "settings/window/settings_panel.h"

class LogPanel final : public SettingsPanel {
public:
    explicit LogPanel(SettingsFrame &);

    // clang-format off
    //                     in     name             left   top  width height  caption
    Label    lblFiles     {panel, "lblFiles",     {2385,  195, 2130,  240}, "ﾌｧｲﾙの参照と削除", {.align = Align::Center}};
    Array<CheckBox> chkRegist   {panel, "chkRegist",   {{0, { 120,  555, 2100, 300}, "印刷記録"},
                                                        {1, { 120, 1065, 2100, 300}, "メール送信記録"},
                                                        {2, { 120, 1575, 2100, 300}, "エラー記録", {.enabled = false}}}};
    Array<Button>   cmdRegPrint {panel, "cmdRegPrint", {{0, {2385,  510, 1005, 375}, "参照"},
                                                        {1, {2385, 1020, 1005, 375}, "参照"},
                                                        {2, {2385, 1530, 1005, 375}, "参照"}}};
    Array<Button>   cmdRegClear {panel, "cmdRegClear", {{0, {3510,  510, 1005, 375}, "削除"},
                                                        {1, {3510, 1020, 1005, 375}, "削除"},
                                                        {2, {3510, 1530, 1005, 375}, "削除"}}};
    CheckBox chkErrorMail {panel, "chkErrorMail", { 120, 2235, 4395,  300}, "ｴﾗｰをﾒｰﾙ送信する(&M)"};
    Button   cmdErrOK     {panel, "cmdErrOK",     {1890, 3135, 1260,  390}, "OK"};
    Button   cmdErrEsc    {panel, "cmdErrEsc",    {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    struct Switch;
    QList<Switch> switches();

    void onLoad() override;
    void onOpen() override;
    void show(const Switch &);
    void checkRight(const Switch &);
    void cmdRegPrint_Click(int index);
    void cmdRegClear_Click(int index);
    void cmdErrOK_Click();

    bool showing = false;
    int shown = 0; // the logs that were on when the panel opened
};
