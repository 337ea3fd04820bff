// The panel 基本 keeps the terms of payment, and the folder from which the program updates itself.
#pragma once

#include "settings/window/settings_panel.h"

#include "shell/config/loaded_tables.h"

class BasePanel final : public SettingsPanel {
public:
    explicit BasePanel(SettingsFrame &);

    // clang-format off
    //                     in         name             left   top  width height  caption
    Frame    fraPayWay    {panel,     "fraPayWay",    { 120,  150, 4395, 1380}, "支払方法"};
    Label    lblPayClose  {fraPayWay, "lblPayClose",  { 180,  405, 1080,  240}, "締め日(&C)"};
    TextBox  txtPayClose  {fraPayWay, "txtPayClose",  {1275,  345,  600,  330}, "", {.align = Align::Right, .ime = Ime::Off}};
    Label    lblCloseUnit {fraPayWay, "lblCloseUnit", {1935,  405,  240,  240}, "日"};
    Label    lblPay       {fraPayWay, "lblPay",       { 180,  885, 1080,  240}, "支払い(&P)"};
    ComboBox cmbPayDay    {fraPayWay, "cmbPayDay",    {1275,  825, 1320,  330}, "", {.listOnly = true}};
    TextBox  txtPayDay    {fraPayWay, "txtPayDay",    {2715,  825,  600,  330}, "", {.align = Align::Right, .ime = Ime::Off}};
    Label    lblDayUnit   {fraPayWay, "lblDayUnit",   {3375,  885,  240,  240}, "日"};
    Label    Label5       {panel,     "Label5",       { 300, 1620, 4215,  240}, "※月末は31とします"};
    CheckBox chkAutoCopy  {panel,     "chkAutoCopy",  { 120, 2265, 3000,  300}, "クイロンを自動更新する"};
    Button   cmdAutoCopy  {panel,     "cmdAutoCopy",  {3255, 2220, 1260,  390}, "更新パス", {.toolTip = "ﾈｯﾄﾜｰｸを組んでいるｸｲﾛﾝのﾌﾟﾛｸﾞﾗﾑを自動的に更新する"}};
    Button   cmdBaseOk    {panel,     "cmdBaseOk",    {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdBaseEsc   {panel,     "cmdBaseEsc",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onLoad() override { cmbPayDay.addAll({"当月", "翌月", "翌々月", "3ヶ月後"}); }
    void onOpen() override;
    void cmdBaseOk_Click();
    void chkAutoCopy_Click();
    void cmdAutoCopy_Click();

    basQuillon::PaymentTerms shown{};
};
