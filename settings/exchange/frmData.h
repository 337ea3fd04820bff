// ﾃﾞｰﾀ転送: a document leaves as a transfer file, by mail or to the data server, and such files come in.
#pragma once

#include "data_server_client.h"
#include "transfer_files.h"

#include "document/peers/transfer_dialog.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/forms/array.h"

class frmData : public Form, public TransferDialog, public ExplainedIn<WindowHelp::Transfer> {
public:
    frmData();
    void send(DocumentWindow &) override;
    void exchange(DocumentList &, DocumentWindow *marked) override;

    enum Tab { Sending, Receiving };

    // clang-format off
    //                          in                    name              left   top  width height  caption
    TabControl tabData        {this,                 "tabData",        { 120,  120, 6720, 3120}, {"送信", "受信"}};
    Label      lblDataCap     {{tabData, Sending},   "lblDataCap",     { 240,  585, 1560,  240}, "名称"};
    Label      lblSouseName   {{tabData, Sending},   "lblSouseName",   {1800,  585, 4680,  240}};
    Label      lblNameCap     {{tabData, Sending},   "lblNameCap",     { 240, 1020, 1560,  240}, "転送先(&F)"};
    Label      Label3         {{tabData, Receiving}, "Label3",         { 240,  585, 1560,  240}, "名称"};
    Label      lblRecieveName {{tabData, Receiving}, "lblRecieveName", {1800,  585, 4680,  240}};
    Label      Label1         {{tabData, Receiving}, "Label1",         { 240, 1020, 1560,  240}, "転送元(&F)"};
    Array<ComboBox> cmbFileName{this, "cmbFileName", {{Sending,   {1800, 960, 4200, 345}, "",    {}, In(tabData, Sending)},
                                                      {Receiving, {1800, 960, 4200, 345}, "",    {}, In(tabData, Receiving)}}};
    Array<Button>   cmdFileOpen{this, "cmdFileOpen", {{Sending,   {6060, 960,  420, 345}, "...", {}, In(tabData, Sending)},
                                                      {Receiving, {6060, 960,  420, 345}, "...", {}, In(tabData, Receiving)}}};
    CheckBox   chkGenka       {{tabData, Sending},   "chkGenka",       {1800, 1500, 2280,  285}, "原価も送る(&C)"};
    CheckBox   chkMail        {{tabData, Sending},   "chkMail",        {4200, 1500, 2280,  285}, "メール送信(&M)"};
    CheckBox   chkProcess     {{tabData, Sending},   "chkProcess",     {1800, 1860, 2280,  285}, "工程表も送る(&P)"};
    CheckBox   chkN88Style    {{tabData, Sending},   "chkN88Style",    {4200, 1860, 2280,  285}, "Quillon3形式(&D)"};
    CheckBox   chkPriceCut    {{tabData, Sending},   "chkPriceCut",    {1800, 2220, 2280,  285}, "単価は送らない(&E)", {.visible = false}};
    Button     cmdSend        {{tabData, Sending},   "cmdSend",        {3480, 2520, 1440,  390}, "送信(&S)"};
    Button     cmdDataserver  {{tabData, Sending},   "cmdDataserver",  {5040, 2520, 1440,  390}, "データサーバ"};
    CheckBox   chkOverWrite   {{tabData, Receiving}, "chkOverWrite",   {1800, 1500, 4680,  285}, "現在行に取り込み(&C)"};
    CheckBox   chkProcReject  {{tabData, Receiving}, "chkProcReject",  {1800, 1860, 4680,  285}, "工程表は取り込まない(&P)"};
    Button     cmdRecieve     {{tabData, Receiving}, "cmdRecieve",     {5040, 2520, 1440,  390}, "受信(&R)"};
    Label      lblMessage     {this,                 "lblMessage",     { 240, 3435, 4800,  240}};
    Button     cmdEsc         {this,                 "cmdEsc",         {5160, 3360, 1440,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void run(Form *father);
    void onLoad() override;
    void onQueryUnload(bool &cancel, CloseBy by) override { cancel = working && by == CloseBy::ControlMenu; }
    void onUnload(bool &cancel) override;
    void Form_KeyDown(Key &);
    void turnPage();
    void perform(void (frmData::*command)());
    void cmdFileOpen_Click(int tab);
    void chkMail_Click();
    void RememberFileName(Tab);
    void tell(const QString &message);
    QString kindWord() const { return wk == DocumentKind::Estimate ? "見積書" : "請求書"; }

    void cmdSend_Click();
    bool maySend(); // The user has heard what the other firm could not know.
    void sendFile();
    void sendMail();
    Result write(const QString &path, const TransferOptions &);
    TransferOptions chosenOptions() const;

    void cmdDataserver_Click();
    std::optional<ServerCompany> choose(const QList<ServerCompany> &);
    void upload(const ServerCompany &);

    void cmdRecieve_Click();
    bool mayOverwrite();
    News catchUp();
    bool agreesToReplace();
    QString markedFile() const { return fEstm->opened().EstFile + ".mit"; }
    bool mayAdd();
    // than the documents of this list
    bool isOtherKind(const ReceivedFile &file) const { return file.isBill && wk == DocumentKind::Estimate; }
    std::optional<ReceivedFile> confirmed(const QString &path, bool overwrites);
    QString receiveAll(const QStringList &paths); // Answers which of them failed; empty: none.
    Result receiveOne(ReceivedFile &);
    std::shared_ptr<Form> newDocument(int sizeClass);
    enum class Entry { New, Marked };
    Result store(Form &window, ReceivedFile &, Entry);

    DocumentWindow *fEstm = nullptr;
    DocumentList *list = nullptr;
    DocumentKind wk = DocumentKind::Estimate;
    bool working = false; // While a server is waited for, clicks still arrive.
};
