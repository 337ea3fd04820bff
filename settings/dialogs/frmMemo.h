// ﾒﾓ: a plain editor for a text file, and for a mail before it is sent.
#pragma once

#include "shell/core/closing.h"
#include "shell/core/memo_window.h"
#include "shell/windows/help_topics.h"
#include "shell/windows/status_bar.h"

#include "platform/controls/buttons.h"
#include "platform/controls/text_box.h"
#include "platform/forms/form.h"
#include "platform/forms/menu.h"

class frmMemo : public Form, public basBrisk::MemoWindow, public ClosingWindow, public ExplainedIn<WindowHelp::Memo> {
public:
    frmMemo();
    Closes closes() const override { return Closes::WithHelpers; }
    void saveNow() override;
    std::optional<QString> editMemo(const QString &text, const QString &caption, Form *caller, Saving) override;
    std::optional<MailText> editMail(const MailText &, Form &caller) override;

    Form *father = nullptr;
    int Index = 0; // It goes back to the father with the text.
    bool dirty = false;
    bool MailStyle = false; // It is cleared when the user gives the mail up.
    bool Denies = false;    // Changes may be made, but are not saved.

    // clang-format off
    //                        in    name               left  top  width height  caption
    Label     lblMailAddress {this, "lblMailAddress", {  10,  45,   600,  240}, "送信", {.visible = false, .align = Align::Center}};
    TextBox   txtMailAddress {this, "txtMailAddress", { 600,   0,  7500,  345}, "", {.visible = false, .ime = Ime::Off}};
    Label     lblTitle       {this, "lblTitle",       {  10, 420,   600,  240}, "表題", {.visible = false, .align = Align::Center}};
    TextBox   txtTitle       {this, "txtTitle",       { 600, 375,  7500,  345}, "", {.visible = false}};
    TextBox   txtMemo        {this, "txtMemo",        {   0,   0,  9000, 6000}, "", {.multiLine = true, .font = {.name = "ＭＳ ゴシック", .size = 10}}};
    Button    cmdSent        {this, "cmdSent",        {8100,   0,   900,  345}, "送信", {.visible = false}};
    Button    cmdCancel      {this, "cmdCancel",      {8100, 375,   900,  345}, "中止", {.visible = false, .isCancel = true}};
    StatusBar pctStatus      {this};

    MenuItem mnuFile       {this,    "mnuFile",       "ﾌｧｲﾙ(&F)"};
    MenuItem mnuRead       {mnuFile, "mnuRead",       "別ﾌｧｲﾙの取り込み(&L)..."};
    MenuItem mnuSaveAs     {mnuFile, "mnuSaveAs",     "名前をつけて保存(&S)..."};
    MenuItem mnuMailSend   {mnuFile, "mnuMailSend",   "送信(&M)", {.visible = false}};
    MenuItem mnuPrint      {mnuFile, "mnuPrint",      "印刷(&P)"};
    MenuItem mnuReturn     {mnuFile, "mnuReturn",     "復帰(&R)"};
    MenuItem mnuEdit       {this,    "mnuEdit",       "編集(&E)"};
    MenuItem mnuCut        {mnuEdit, "mnuCut",        "切り取り(&T)", {"Ctrl+X"}};
    MenuItem mnuCopy       {mnuEdit, "mnuCopy",       "ｺﾋﾟｰ(&C)", {"Ctrl+C"}};
    MenuItem mnuPaste      {mnuEdit, "mnuPaste",      "貼り付け(&P)", {"Ctrl+V"}};
    MenuItem mnuSign       {mnuEdit, "mnuSign",       "署名(&S)"};
    MenuItem mnuStatus     {mnuEdit, "mnuStatus",     "ｽﾃｰﾀｽﾊﾞｰ(&B)"};
    MenuItem mnuHelp       {this,    "mnuHelp",       "ﾍﾙﾌﾟ(&H)"};
    MenuItem mnuHelpIndex  {mnuHelp, "mnuHelpIndex",  "目次(&I)"};
    MenuItem mnuHelpSearch {mnuHelp, "mnuHelpSearch", "ｷｰﾜｰﾄﾞで検索(&S)"};
    // clang-format on

private:
    void onLoad() override;
    // Another program may have filled the clipboard.
    void onActivate() override { MenuState(); }
    void onQueryUnload(bool &cancel, CloseBy) override;
    void onUnload(bool &cancel) override;
    void run(const QString &text, const QString &caption);
    QStringList texts() const { return {txtMailAddress.text(), txtTitle.text(), txtMemo.text()}; }
    void goOnWithDraft();
    void Form_Resize();
    Twips layOutMailHead();

    TextBox &focusedBox();
    void MenuState();
    void mnuCut_Click();
    void mnuCopy_Click();
    void mnuSign_Click();
    void mnuRead_Click();
    void mnuSaveAs_Click();
    void mnuPrint_Click();
    void mnuReturn_Click();
    void cmdSent_Click();
    void cmdCancel_Click();

    bool hasAddress() const { return !txtMailAddress.text().trimmed().isEmpty(); }
    void leaveMail();
    void sendMail();
    void leaveMemo();
    void giveMailUp();
    void handBack();

    QStringList given;
    QString draft; // If the program ends, what was written waits in this file.
};
