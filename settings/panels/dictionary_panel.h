// The panel 辞書 edits, prints, loads, writes and merges the words of the program's own input method.
#pragma once

#include "settings/window/settings_panel.h"

class DictionaryPanel final : public SettingsPanel {
public:
    explicit DictionaryPanel(SettingsFrame &);

    // clang-format off
    //                       in     name              left   top  width height  caption
    Label     lblDicCaption {panel, "lblDicCaption", { 120,  135, 4395,  240}, "", {.font = {.bold = true}}};
    Button    cmdDicMake    {panel, "cmdDicMake",    { 480,  630, 1740,  540}, "辞書登録"};
    Button    cmdDicDel     {panel, "cmdDicDel",     { 480, 1350, 1740,  540}, "辞書削除"};
    Button    cmdDicPrint   {panel, "cmdDicPrint",   { 480, 2070, 1740,  540}, "辞書印刷"};
    Button    cmdDicLoad    {panel, "cmdDicLoad",    {2415,  630, 1740,  540}, "辞書読込"};
    Button    cmdDicWrite   {panel, "cmdDicWrite",   {2415, 1350, 1740,  540}, "辞書書込"};
    Button    cmdDicAppend  {panel, "cmdDicAppend",  {2415, 2070, 1740,  540}, "辞書合体"};
    Label     lblDicComment {panel, "lblDicComment", { 480,  630, 3675,  240}};
    DriveList drvDicDrive   {panel, "drvDicDrive",   { 480,  990, 3675,  330}};
    CheckBox  chkCherge     {panel, "chkCherge",     { 480, 1530, 3675,  300}, "ネットワーク(&N)"};
    ComboBox  cmbCherge     {panel, "cmbCherge",     { 480, 1905, 3675,  330}, "", {.listOnly = true}};
    Label     lblDicBegin   {panel, "lblDicBegin",   { 480, 1110, 1020,  240}, "はじめ(&B)"};
    TextBox   txtDicBegin   {panel, "txtDicBegin",   {1530, 1050, 1800,  330}};
    Label     lblDicUntil   {panel, "lblDicUntil",   { 480, 1560, 1020,  240}, "おわり(&T)"};
    TextBox   txtDicUntil   {panel, "txtDicUntil",   {1530, 1500, 1800,  330}};
    CheckBox  chkPreview    {panel, "chkPreview",    {1530, 2025, 1800,  300}, "ﾌﾟﾚﾋﾞｭｰ(&V)"};
    Button    cmdDicOk      {panel, "cmdDicOk",      {1005, 3135, 1260,  390}, "Ok"};
    Button    cmdDicEsc     {panel, "cmdDicEsc",     {2370, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    // The dictionary editor knows these numbers as the window's DicMode.
    enum class Mode { Menu, Register, Delete, Print, Load, Write, Merge, Merging = 10 };
    Mode mode() const;
    void setMode(Mode);

    void wireRange();
    void onOpen() override;
    void onClose() override { setMode(Mode::Menu); }
    void showMode(Mode, const QString &caption, const QString &comment);
    void showMenu();
    void chkCherge_Click();
    void edit(Mode);
    void cmdDicOk_Click();
    void cmdDicEsc_Click();
    int chosenMember() const; // 0: the dictionary of a disk
    QString chosenFile() const;
    void showProgress(const QString &);
    void load(const QString &file);
    void write(const QString &file);
    void DicMerge(const QString &file);
    void DicPrint();
};
