// ディスク: where this station's data lie, and whether that folder is a data server.
#pragma once

#include "settings/window/settings_panel.h"

#include "shell/core/folders.h"

class DiskPanel final : public SettingsPanel {
public:
    explicit DiskPanel(SettingsFrame &);
    void enterServer(const QString &folder);

    // clang-format off
    //                          in     name               left   top  width height  caption
    DriveList  drvDataDisk     {panel, "drvDataDisk",     { 120,  120, 2730,  330}};
    FolderList dirDataDisk     {panel, "dirDataDisk",     { 120,  510, 2730, 2070}};
    Label      DiskMsg         {panel, "DiskMsg",         { 180,  570, 2610,  300}, "ドライブが準備されていません", {.visible = false, .back = White, .fore = rgb(192, 0, 0)}};
    CheckBox   chkDataServer   {panel, "chkDataServer",   {3000,  135, 1515,  300}, "ﾃﾞｰﾀｻｰﾊﾞ(&S)"};
    Label      lblDiskName     {panel, "lblDiskName",     {3000,  570, 1515,  240}, "ディスク名(&N)"};
    TextBox    txtDiskName     {panel, "txtDiskName",     {3000,  825, 1515,  330}};
    Button     cmdZipSub       {panel, "cmdZipSub",       {3000, 1770, 1515,  375}, "郵便番号分県"};
    Button     cmdTeleConnect  {panel, "cmdTeleConnect",  {3000, 2205, 1515,  375}, "電話接続(&T)", {.visible = false}};
    TextBox    txtDataPath     {panel, "txtDataPath",     { 120, 2670, 4395,  330}};
    Button     cmdDiskOk       {panel, "cmdDiskOk",       {1890, 3135, 1260,  390}, "Ok"};
    Button     cmdDiskEsc      {panel, "cmdDiskEsc",      {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onOpen() override;
    void onClose() override;
    void drvDataDisk_Change();
    void dirDataDisk_Change();
    void chkDataServer_Click();
    void cmdDiskOk_Click();
    void cmdTeleConnect_Click();
    void cmdZipSub_Click();

    QString chosenFolder() const;
    void showDataPath();
    void storeDiskName();
    bool makesServer() const;
    bool isToReplaceServer() const;
    void makeData();
    void keepFolder();
    void changeFolder(const QString &);
    void workAlone(const QString &);
    void useFolder(const QString &);
    enum class Move { None, StationOnly, Whole };
    Move moveServer(const QString &);
    void finish();
    void offerWayBack(const Folders &, int member);

    bool nameEdited = false;
};
