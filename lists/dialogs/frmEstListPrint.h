// Which entries are meant, and how their list is to be printed or exported. An extraction takes a fresh dialog; list
// printing keeps the default one, so that its settings last from one print to the next.
#pragma once

#include "lists/runs/list_report.h"
#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/text_box.h"
#include "platform/forms/array.h"
#include "shell/config/printers.h"
#include "shell/core/field_mode.h"
#include "shell/windows/help_topics.h"

class frmEstListPrint : public Form, public ExplainedIn<WindowHelp::List> {
public:
    struct Question {
        enum Purpose { Extraction, Printing };

        Purpose purpose = Printing;
        DocumentKind wk = DocumentKind::Estimate;
        int BS = 0;
        QString KindTitle;
        Picture icon;
        int EstBegin = 0; // the numbers of the list's first and last entry
        int EstEnd = 0;
        std::set<int> extracted; // the numbers that the list shows after an extraction
    };
    std::optional<ListRequest> ask(const Question &);

    frmEstListPrint();

    // clang-format off
    //                        in    name            left   top  width height  caption
    Label          lblNum    {this, "lblNum",     {1605,  150, 1065,  240}, "番号", {.align = Align::Center}};
    Label          lblDate   {this, "lblDate",    {2730,  150, 2085,  240}, "日付", {.align = Align::Center}};
    Label          lblBegin  {this, "lblBegin",   { 240,  465, 1320,  240}, "はじめ(&B)"};
    Array<TextBox> txtNum    {this, "txtNum",  {{0, {1605,  420, 1065,  330}}, {1, {1605,  810, 1065,  330}}}};
    Array<TextBox> txtDate   {this, "txtDate", {{0, {2730,  420, 2085,  330}}, {1, {2730,  810, 2085,  330}}}};
    Label          lblEnd    {this, "lblEnd",     { 240,  855, 1320,  240}, "おわり(&E)"};
    Label          lblEstName{this, "lblEstName", { 240, 1335, 1320,  240}, "工事名(&N)"};
    TextBox        txtEstName{this, "txtEstName", {1605, 1290, 3210,  330}};
    Label          lblCustom {this, "lblCustom",  { 240, 1725, 1320,  240}, "顧客名(&C)"};
    TextBox        txtCustom {this, "txtCustom",  {1605, 1680, 3210,  330}};
    Label          lblStyle  {this, "lblStyle",   { 240, 2115, 1320,  240}, "内容(&F)"};
    TextBox        txtStyle  {this, "txtStyle",   {1605, 2070, 3210,  330}};
    Label          lblBranch {this, "lblBranch",  { 240, 2505, 1320,  240}, "担当部署(&R)"};
    TextBox        txtBranch {this, "txtBranch",  {1605, 2460, 3210,  330}};
    Label          lblCherge {this, "lblCherge",  { 240, 2895, 1320,  240}, "担当者(&G)"};
    TextBox        txtCherge {this, "txtCherge",  {1605, 2850, 3210,  330}};

    CheckBox chkSite            {this, "chkSite",            { 240, 3360, 1620, 270}, "成約(&S)",   {.toolTip = "工事台帳が作られている"}};
    CheckBox chkCost            {this, "chkCost",            { 240, 3660, 1620, 270}, "原価表(&K)", {.toolTip = "原価も印刷する"}};
    CheckBox chkUnIncome        {this, "chkUnIncome",        { 240, 3960, 1620, 270}, "未入金(&I)", {.enabled = false, .toolTip = "工事台帳が発生していないか、工事未収金が残っているもの"}};
    CheckBox chkTotal           {this, "chkTotal",           { 240, 4260, 1620, 270}};
    CheckBox chkPatternMatching {this, "chkPatternMatching", {1935, 3360, 2880, 270}, "ﾊﾟﾀｰﾝﾏｯﾁﾝｸﾞを使う(&M)"};
    CheckBox chkPreview         {this, "chkPreview",         {1935, 3660, 2880, 270}, "ﾌﾟﾚﾋﾞｭｰ(&V)"};
    Button   cmdPrint           {this, "cmdPrint",           {1935, 4110, 1380, 420}, "印刷", {.isDefault = true}};
    Button   Esc                {this, "Esc",                {3435, 4110, 1380, 420}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    Button   cmdFile            {this, "cmdFile",            { 240, 4650, 1380, 375}, "ファイル(&J)"};
    Button   cmdPrinter         {this, "cmdPrinter",         {1935, 4650, 1380, 375}, "ﾌﾟﾘﾝﾀ設定(&P)"};
    Button   cmdFont            {this, "cmdFont",            {3435, 4650, 1380, 375}, "ﾌｫﾝﾄ設定(&O)"};
    // clang-format on

private:
    enum Limit { Begin, End };
    struct Neighbours {
        TextBox *up;
        TextBox *down;
        TextBox *enter;
    };

    void onLoad() override;
    void serve(const Question &);
    void reset();
    std::array<TextBox *, 5> textBoxes() { return {&txtEstName, &txtCustom, &txtStyle, &txtBranch, &txtCherge}; }
    void enter(TextBox &, FieldMode);
    void leave();
    void keyDown(TextBox &, Key &);
    Neighbours neighbours(const TextBox &);
    void keepInsideList(int limit);

    void cmdPrint_Click();
    void cmdFile_Click();
    void cmdFont_Click();
    std::optional<QString> askFileName();
    bool setsNoLimit(const TextBox &date) const;
    bool readBoxes(); // False: a date does not exist, as the user has been told.
    ListRequest request();

    Question question;
    bool isServing = false; // The boxes hold what was typed for that list.
    QString untouched;      // A date box that still reads so sets no limit.
    int lastStart = 0;
    std::optional<ListRequest> CarryOut;

    Font dspFont;
    QString dspPrinter = configuredPrinter;
    int intBin = 0;
    QString exportFolder;
};
