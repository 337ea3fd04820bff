// The panel バックアップ says where the data are copied when the program ends, and brings them back from there.
#pragma once

#include "mail_panel.h"
#include "settings/window/settings_panel.h"

class Restore;
struct BackupTarget;

class BackupPanel final : public SettingsPanel {
public:
    BackupPanel(SettingsFrame &, MailPanel &);

    // clang-format off
    //                         in     name                 left   top  width height  caption
    Label    lblBackupCaption {panel, "lblBackupCaption", { 120,  135, 4395,  240}, "", {.font = {.bold = true}}};
    Label    lblBackupTo      {panel, "lblBackupTo",      { 120,  480, 4395,  240}};
    Array<TextBox> txtBackUpPath {panel, "txtBackUpPath", {{0, { 120,  750, 3900, 330}},
                                                           {1, { 120, 1470, 3900, 330}}}};
    Array<Button>  cmdBackupDir  {panel, "cmdBackupDir",  {{0, {4095,  750,  420, 330}, "..."},
                                                           {1, {4095, 1470,  420, 330}, "..."}}};
    Label    lblBackupFrom    {panel, "lblBackupFrom",    { 120, 1200, 4395,  240}, "データドライブ(&S)"};
    CheckBox chkBackupMsg     {panel, "chkBackupMsg",     { 120, 2010, 3000,  300}, "終了時ﾊﾞｯｸｱｯﾌﾟ優先(&X)", {.value = 1}};
    CheckBox chkBackupPrice   {panel, "chkBackupPrice",   { 120, 2385, 3000,  300}, "単価表のﾊﾞｯｸｱｯﾌﾟ(&P)", {.toolTip = "このパソコンで使っている単価リストも写します"}};
    Button   cmdFTP           {panel, "cmdFTP",           {3255, 1965, 1260,  390}, "&FTP"};
    Button   cmdReverce       {panel, "cmdReverce",       { 120, 3135, 1260,  390}, "復元(&R)"};
    ListBox  lstReverce       {panel, "lstReverce",       { 120,  750, 2400, 2325}, "", {.multiple = true}};
    Label    lblRevNumber     {panel, "lblRevNumber",     {2700,  810,  480,  240}, "番号"};
    TextBox  txtRevNumber     {panel, "txtRevNumber",     {3255,  750, 1260,  330}, "", {.ime = Ime::Off}};
    Label    lblRevSource     {panel, "lblRevSource",     {2700, 1290, 1815, 1680}, "", {.wordWrap = true}};
    Button   cmdBackupOk      {panel, "cmdBackupOk",      {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdBackupEsc     {panel, "cmdBackupEsc",     {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    enum Box { Target, Data };
    enum class Layout { Settings, Restore };

    void onLoad() override;
    void onOpen() override;
    void showLayout(Layout);
    void showSettings();
    void cmdBackupDir_Click(int index);
    void txtBackUpPath_DragDrop(int index, const Drop &);
    void cmdBackupEsc_Click();
    void saveSettings();
    void restore();
    QStringList chosenCategories() const;
    bool bringBack(Restore &, const QStringList &chosen, const QString &number);
    bool isWanted(Restore &);
    bool mayUse(const BackupTarget &);
    void waitFor(const std::function<void()> &work, std::function<void()> cancelling);

    Layout layout = Layout::Settings;
    std::function<void()> stopWaiting; // It is there while a server is being waited for.
};
