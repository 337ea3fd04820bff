// 複写: where a document is to be copied. ﾃﾞｨｽｸ転写 turns its frames round, and asks from where all are to come.
#pragma once

#include "lists/book/shelf.h"
#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/forms/form.h"
#include "shell/windows/help_topics.h"

class frmEstCopy : public Form, public ExplainedIn<WindowHelp::List> {
public:
    struct Choice {
        QString drive; // as the list shows it: "d:" or "d: [name]"
        bool isDriveChanged = false;
        QString CopyTo; // a data folder that was picked in place of a drive
        DocumentKind wk = DocumentKind::Estimate;
        int BS = 0;
        bool coverOnly = false;
        bool withNumber = false;
        bool withChart = false;
    };
    struct Source {
        PickEntry entry;
        bool hasChart = false;
    };
    std::optional<Choice> askCopy(const Form &list, const QString &KindTitle, const BookPlace &, const Source &);
    std::optional<Choice> askTransfer(const Form &list, const BookPlace &);

    frmEstCopy();

    // clang-format off
    //                     in        name            left   top  width height  caption
    Frame     Frame3D1    {this,     "Frame3D1",    { 180,  120, 3990, 1560}, "複写元"};
    Label     lblSdrive   {Frame3D1, "lblSdrive",   { 180,  300, 3660,  255}, "ディスク:"};
    Label     lblSstyle   {Frame3D1, "lblSstyle",   { 180,  600, 3660,  255}, "形式："};
    Label     lblNumber   {Frame3D1, "lblNumber",   { 180,  900, 3660,  255}, "番号："};
    Label     lblName     {Frame3D1, "lblName",     { 180, 1200, 3660,  255}, "名称："};
    Frame     Frame3D2    {this,     "Frame3D2",    { 180, 1800, 3990, 3060}, "複写先"};
    Label     lblToDisk   {Frame3D2, "lblToDisk",   { 180,  315, 3630,  300}, "ディスク(&D)", {.border = 1}};
    DriveList cmbDrive    {Frame3D2, "cmbDrive",    {1290,  690, 2520,  330}};
    Label     lblStyle    {Frame3D2, "lblStyle",    { 180, 1170, 1050,  255}, "形式(&S)"};
    ComboBox  cmbStyle    {Frame3D2, "cmbStyle",    {1290, 1125, 2520,  330}, "", {.listOnly = true}};
    Label     lblForm     {Frame3D2, "lblForm",     { 180, 1605, 1050,  255}, "書式(&F)"};
    ComboBox  cmbForm     {Frame3D2, "cmbForm",     {1290, 1560, 2520,  330}, "", {.listOnly = true}};
    CheckBox  chkFaceOnly {Frame3D2, "chkFaceOnly", { 180, 2040, 3630,  285}, "表紙のみ(&O)"};
    CheckBox  chkProcess  {Frame3D2, "chkProcess",  { 180, 2340, 3630,  285}, "工程表(&P)"};
    CheckBox  chkNumber   {Frame3D2, "chkNumber",   { 180, 2640, 3630,  285}, "見積番号(&N)"};
    Button    Ok          {this,     "Ok",          { 180, 5010, 1935,  420}, "複写実行", {.isDefault = true}};
    Button    Esc         {this,     "Esc",         {2235, 5010, 1935,  420}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void onLoad() override { centre(); }
    std::optional<Choice> ask(const Form &list, const BookPlace &);
    void destinationChosen();
    void chkFaceOnly_Click();
    void lblToDisk_DblClick();

    BookPlace own;
    bool isTransfer = false;
    bool offersChart = false;
    bool confirmed = false;
    QString CopyTo;

    // These last as long as the program.
    QString lastFolder;
    bool transfersCharts = false;
};
