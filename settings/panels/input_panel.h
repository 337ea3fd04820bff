// The panel 入力 has the switches and the function keys of the program's own input method.
#pragma once

#include "settings/window/settings_panel.h"

class InputPanel final : public SettingsPanel {
public:
    explicit InputPanel(SettingsFrame &);

    // clang-format off
    //                         in     name                 left   top  width height  caption
    CheckBox chkInputFep      {panel, "chkInputFep",      { 120,  120, 2400,  300}, "クイロン自動変換(&A)"};
    CheckBox chkInputAuto     {panel, "chkInputAuto",     { 360,  465, 1500,  300}, "自動(&X)"};
    Label    lblExwInp        {panel, "lblExwInp",        {2280,  510,  960,  240}, "文字数(&N)"};
    TextBox  txtExwInp        {panel, "txtExwInp",        {3255,  450,  450,  330}, "", {.maxLength = 1, .align = Align::Right}};
    CheckBox chkInputRoma     {panel, "chkInputRoma",     { 360,  810, 1800,  300}, "ローマ字(&R)"};
    CheckBox chkSpaceX        {panel, "chkSpaceX",        {2280,  810, 2100,  300}, "ｽﾍﾟｰｽ変換(&P)"};
    Label    lblKeyFunction   {panel, "lblKeyFunction",   { 120, 1305,  840,  240}, "機能(&F)"};
    ComboBox cmbKeyFunction   {panel, "cmbKeyFunction",   { 960, 1245, 2175,  330}, "", {.listOnly = true}};
    Label    lblShortCutTitle {panel, "lblShortCutTitle", { 120, 1725, 1440,  240}, "ｼｮｰﾄｶｯﾄｷｰ(&S)"};
    Label    lblShortCut      {panel, "lblShortCut",      {1590, 1680, 1545,  300}, "", {.border = 1, .align = Align::Center}};
    ListBox  lstKeyList       {panel, "lstKeyList",       {3255, 1245, 1260, 1815}};
    Frame    Frame3D1         {panel, "Frame3D1",         { 120, 2055, 3015, 1005}};
    Array<OptionButton> optShiftKey {Frame3D1, "optShiftKey", {{0, { 150, 240, 1350, 300}, "なし(&-)", {.value = 1}},
                                                               {1, { 150, 585, 1350, 300}, "ｼﾌﾄ(&+)"},
                                                               {2, {1530, 240, 1425, 300}, "ｺﾝﾄﾛｰﾙ(&^)"},
                                                               {3, {1530, 585, 1425, 300}, "ALT(&~)"}}};
    Button   cmdInputOk       {panel, "cmdInputOk",       {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdInputEsc      {panel, "cmdInputEsc",      {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onLoad() override;
    void onOpen() override;
    void chkInputFep_Click();
    void cmbKeyFunction_Click();
    void showKey();
    void takeKey();
    void cmdInputOk_Click();

    int edited = 0;       // This is the function whose key is shown.
    bool showing = false; // The controls are being filled, and their clicks are not the user's.
};
