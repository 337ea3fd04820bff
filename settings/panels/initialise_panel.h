// The panel 初期化 prepares a new data folder. The station goes on using the one that it has.
#pragma once

#include "settings/window/settings_panel.h"

class InitialisePanel final : public SettingsPanel {
public:
    explicit InitialisePanel(SettingsFrame &);

    // clang-format off
    //                        in     name               left   top  width height  caption
    Label     lblFormatDrive {panel, "lblFormatDrive", { 120,  195, 4395,  240}, "初期化するドライブ(&D)"};
    DriveList drvFormat      {panel, "drvFormat",      { 120,  480, 3015,  330}};
    Label     lblFormatPath  {panel, "lblFormatPath",  { 120, 1020, 4395,  240}, "ﾊﾟｽ名(&P)"};
    TextBox   txtFormat      {panel, "txtFormat",      { 120, 1305, 3015,  330}};
    Button    cmdPathMake    {panel, "cmdPathMake",    {3255, 1275, 1260,  390}, "ﾊﾟｽ変更"};
    Label     lblFormatNote  {panel, "lblFormatNote",  { 120, 1995, 4395,  720}, "注）この初期化はクイロンのためのデータディスクを作る作業でありフォーマットはしません。", {.wordWrap = true}};
    Button    cmdFormatOk    {panel, "cmdFormatOk",    {1890, 3135, 1260,  390}, "初期化(&F)"};
    Button    cmdFormatEsc   {panel, "cmdFormatEsc",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onOpen() override;
    void showOwnDrive();
    void showUsualPath() { txtFormat.setText(drvFormat.drive().left(2) + "\\EST\\DATA\\"); }
    void drvFormat_Change();
    void cmdPathMake_Click();
    void cmdFormatOk_Click();
};
