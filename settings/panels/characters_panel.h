// The panel 外字 shows the user-defined characters, and installs the office's font of them.
#pragma once

#include "settings/window/settings_panel.h"

#include "platform/grid/grid.h"

class CharactersPanel final : public SettingsPanel {
public:
    explicit CharactersPanel(SettingsFrame &);

    // clang-format off
    //                    in     name              left   top  width height  caption
    Grid   spdGaijitable {panel, "spdGaijitable", { 120,  120, 2010, 2880}, "", {.border = 1}};
    Label  lblGaijiMsg   {panel, "lblGaijiMsg",   {2280,  165, 2235,  960}, "インストール後外字コピーを実行し、外字エディタで登録をします。", {.wordWrap = true}};
    Button cmdGaijiCopy  {panel, "cmdGaijiCopy",  {2280, 1245, 2235,  390}, "外字ｺﾋﾟｰ(&C)"};
    Button cmdGaijiCall  {panel, "cmdGaijiCall",  {2280, 1755, 2235,  390}, "外字ｴﾃﾞｨﾀ(&E)"};
    Button cmdGaijiOk    {panel, "cmdGaijiOk",    {1890, 3135, 1260,  390}, "Ok"};
    Button cmdGaijiEsc   {panel, "cmdGaijiEsc",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onLoad() override;
    void onOpen() override;
    void cmdGaijiCopy_Click();
    void cmdGaijiCall_Click();
};
