// Picks a folder, or makes one.
#pragma once

#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"

class frmPath : public Form, public ExplainedIn<WindowHelp::Trouble> {
public:
    frmPath();
    static QString pick(Form &owner, const QString &folder, const QString &label,
                        const QString &caption = {}); // "": cancelled

    Form *father = nullptr;
    QString PathName() const { return txtPath.text(); }
    void PathName(QString folder);

    // clang-format off
    //                        in    name             left   top  width height
    Label      lblMsg        {this, "lblMsg",        { 120,  105, 4710,  480}, "", {.wordWrap = true}};
    TextBox    txtPath       {this, "txtPath",       { 120,  645, 4710,  330}};
    DriveList  drvPath       {this, "drvPath",       { 120, 1095, 3330,  330}};
    FolderList dirPath       {this, "dirPath",       { 120, 1500, 3330, 2580}};
    Button     cmdOk         {this, "cmdOk",         {3570, 1095, 1260,  375}, "Ok", {.isDefault = true}};
    Button     cmdEsc        {this, "cmdEsc",        {3570, 1590, 1260,  375}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    Button     BackupMakeDir {this, "BackupMakeDir", {3570, 3705, 1260,  375}, "Dir作成"};
    // clang-format on

private:
    void onLoad() override;
    void onQueryUnload(bool &cancel, CloseBy) override;
    void drvPath_Change();
    void dirPath_Change() { txtPath.setText(dirPath.path()); }
    void BackupMakeDir_Click();
    void cmdEsc_Click();

    QString startFolder; // without its drive: another drive opens at the same folder
};
