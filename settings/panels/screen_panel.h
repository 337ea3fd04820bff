// The panel 画面 chooses the font of lists and documents, and the look of the main menu.
#pragma once

#include "settings/window/settings_panel.h"

#include "shell/core/font_spec.h"

#include <array>

class ScreenPanel final : public SettingsPanel {
public:
    explicit ScreenPanel(SettingsFrame &);

    // clang-format off
    //                      in             name              left   top  width height  caption
    Frame    Frame1        {panel,         "Frame1",        { 120,  150, 4395, 1290}, "ﾌｫﾝﾄ"};
    Label    lblStrFont    {Frame1,        "lblStrFont",    { 180,  375, 4035,  240}, "漢字入力(&I)"};
    ComboBox cmbStrFont    {Frame1,        "cmbStrFont",    { 180,  690, 2940,  330}, "", {.sorted = true}};
    TextBox  txtStrSize    {Frame1,        "txtStrSize",    {3240,  690,  600,  330}, "", {.maxLength = 4, .align = Align::Right, .ime = Ime::Off}};
    Label    lblStrUnit    {Frame1,        "lblStrUnit",    {3900,  750,  360,  240}, "pt."};
    ComboBox cmbCapFont    {Frame1,        "cmbCapFont",    {   0,    0, 2940,  330}, "", {.visible = false}};
    TextBox  txtCapSize    {Frame1,        "txtCapSize",    {   0,    0,  600,  330}, "", {.visible = false}};
    ComboBox cmbNumFont    {Frame1,        "cmbNumFont",    {   0,    0, 2940,  330}, "", {.visible = false}};
    TextBox  txtNumsize    {Frame1,        "txtNumsize",    {   0,    0,  600,  330}, "", {.visible = false}};
    TextBox  txtScale      {Frame1,        "txtScale",      {   0,    0,  600,  330}, "", {.visible = false}};
    Frame    fraQuillonbar {panel,         "fraQuillonbar", { 120, 1620, 4395, 1260}, "起動メニュー"};
    CheckBox chkOldMenu    {fraQuillonbar, "chkOldMenu",    { 180,  360, 4035,  300}, "クイロンバー(&B)"};
    CheckBox chkTopMostBar {fraQuillonbar, "chkTopMostBar", { 180,  750, 4035,  300}, "常に最前面に表示(&T)"};
    Button   cmdEnvOk      {panel,         "cmdEnvOk",      {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdEnvEsc     {panel,         "cmdEnvEsc",     {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    struct FontRow {
        FontSpec &font;
        ComboBox &name;
        TextBox &size;
    };
    std::array<FontRow, 3> fontRows();

    void onOpen() override;
    void chkOldMenu_Click();
    void cmdEnvOk_Click();
};
