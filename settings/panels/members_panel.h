// The panel ネットワーク keeps the members of the data server, with their codes, ranks and rights.
#pragma once

#include "disk_panel.h"
#include "mail_panel.h"
#include "network_lock.h"
#include "stamp_panel.h"
#include "settings/window/settings_panel.h"

#include "shell/core/member_rank.h"
#include "shell/members/rights.h"

class MembersPanel final : public SettingsPanel {
public:
    MembersPanel(SettingsFrame &, DiskPanel &, StampPanel &, MailPanel &);
    void NetLock(bool take) { take ? lock.take() : lock.release(); }

    // clang-format off
    //                      in     name              left   top  width height  caption
    Label    lblName       {panel, "lblName",       { 120,  165, 1215,  240}, "担当者名(&M)"};
    ComboBox cmbChergeName {panel, "cmbChergeName", {1365,  120, 2100,  330}};
    Label    lblcnum       {panel, "lblcnum",       {3555,  165,  960,  240}, "番号:"};
    Label    lblCode       {panel, "lblCode",       { 120,  585, 1215,  240}, "暗証ｺｰﾄﾞ(&C)"};
    TextBox  txtChergeCode {panel, "txtChergeCode", {1365,  540, 2100,  330}, "", {.maxLength = 6, .ime = Ime::Off, .passwordChar = u'*'}};
    Label    lblRank       {panel, "lblRank",       { 120, 1005, 1215,  240}, "ﾗﾝｸ(&R)"};
    ListBox  lstChergeRank {panel, "lstChergeRank", {1365,  975,  675,  300}};
    Button   cmdChergeSet  {panel, "cmdChergeSet",  {2205,  960, 1110,  360}, "登録(&A)"};
    Button   cmdChergeDel  {panel, "cmdChergeDel",  {3405,  960, 1110,  360}, "削除(&D)"};
    Label    lblMembers    {panel, "lblMembers",    {3555,  585,  540,  240}, "人数:"};
    Label    lblChergeMax  {panel, "lblChergeMax",  {4095,  585,  420,  240}};
    ::Line   linLower      {panel, "linLower",        120, 1485, 4515, 1485, SystemColor::Shadow};
    Label    lblTimeOut    {panel, "lblTimeOut",    { 120, 1680, 1215,  240}, "ﾀｲﾑｱｳﾄ(&T)"};
    ListBox  lstTimeOut    {panel, "lstTimeOut",    {1365, 1650,  675,  300}};
    Label    lblMinutes    {panel, "lblMinutes",    {2085, 1680,  240,  240}, "分"};
    CheckBox chkRemoteUse  {panel, "chkRemoteUse",  {2610, 1650, 1905,  300}, "遠隔地ｻｰﾊﾞｰ(&W)", {.toolTip = "ﾃﾞｰﾀの整合性が壊れることがあるため遠隔ｻｰﾊﾞのとき以外使わないように"}};
    Button   cmdChergePos  {panel, "cmdChergePos",  { 120, 2190, 1395,  375}, "使用者制限(&P)"};
    Button   cmdPermission {panel, "cmdPermission", {1620, 2190, 1395,  375}, "承認印(&S)"};
    Button   cmdMailSet    {panel, "cmdMailSet",    {3120, 2190, 1395,  375}, "ﾒｰﾙ設定(&L)"};
    Button   cmdNetWorkOk  {panel, "cmdNetWorkOk",  {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdNetWorkEsc {panel, "cmdNetWorkEsc", {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onLoad() override;
    void onOpen() override;
    void onClose() override { lock.release(); }
    bool mayOpen() override;
    bool holdsTyped() const override;

    void cmbChergeName_KeyDown(Key &);
    void cmbChergeName_KeyPress(char16_t &);
    void txtChergeCode_GotFocus();
    void txtChergeCode_KeyPress(char16_t &);
    void cmdChergeSet_Click();
    void cmdChergeDel_Click();
    void cmdChergePos_Click();
    bool mayEditOwn(const QString &feature, Right::Path);
    void cmdNetWorkOk_Click();
    void cmdNetWorkEsc_Click();

    struct Change {
        int index; // It is 0 for a new member.
        QString name;
        QString code;
        MemberRank rank;
    };
    bool mayStore(const Change &);
    bool store(const Change &);
    // Shows the reason and answers false, so that a check can end with `return refuse(…)`.
    bool refuse(const QString &text, const QString &title = "ネットワーク");
    // Shows the text when another station holds the lock on the members.
    bool isLocked(const QString &text, const QString &title = "ネットワーク");
    int shownMember() const;
    bool othersCameFirst();
    bool signsInInstead();
    void fillNames(const QString &chosen);
    void showMember();
    void showRank(const MemberRank &);
    void takeRank();
    void releaseServer();

    DiskPanel &disk;
    NetworkLock lock;
    // The rank that will be stored. The row that the list shows becomes it only if the member may change ranks.
    MemberRank rank;
    bool codeTyped = false;
    int shownTimeOut = 0;
};
