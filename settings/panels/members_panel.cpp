#include "members_panel.h"

#include "settings/dialogs/frmPermit.h"
#include "settings/window/settings_frame.h"

#include "shell/config/data_server.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/membership.h"
#include "shell/files/section_files.h"
#include "shell/members/member_file.h"
#include "shell/members/member_register.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/session/frmMenu.h"

#include "platform/files/file.h"

using namespace basQuillon;

namespace {

const QString ranks = "ABCDE";
constexpr int networkTopic = 41160; // This is its page of the help.

bool isSelf(int index)
{
    return index > 0 && members.ChergeTable[index].Number == members.ChergeNum;
}

bool rankARemainsWithout(int index)
{
    for (qsizetype i = 1; i < members.ChergeTable.size(); ++i)
        if (i != index && members.ChergeTable[i].Retired.isEmpty() && members.ChergeTable[i].Rank == "A")
            return true;
    return false;
}

// A member begins with the common words and an empty file for his settings.
void makeFiles(int number, bool anew)
{
    const QString own = QString::number(number) + ".dt";
    const QString words = folders.NetPath + "dic" + own;
    if (const QString common = folders.ProgPath + "dic1.dt"; (anew || !File::exists(words)) && File::exists(common))
        File::copy(common, words);
    beginSettings(folders.NetPath + "Win" + own);
}

}

MembersPanel::MembersPanel(SettingsFrame &owner, DiskPanel &diskPanel, StampPanel &stamp, MailPanel &mail)
    : SettingsPanel(owner, owner.btnNetWorkChg, "pnlNetWorkFrm", {" [ネットワーク設定]", networkTopic}), disk(diskPanel)
{
    cmbChergeName.on.change = {this, &MembersPanel::showMember};
    cmbChergeName.on.click = {this, &MembersPanel::showMember};
    cmbChergeName.on.gotFocus = [this] { window.defaultButton = nullptr; };
    cmbChergeName.on.keyDown = {this, &MembersPanel::cmbChergeName_KeyDown};
    cmbChergeName.on.keyPress = {this, &MembersPanel::cmbChergeName_KeyPress};
    txtChergeCode.on.gotFocus = {this, &MembersPanel::txtChergeCode_GotFocus};
    txtChergeCode.on.keyPress = {this, &MembersPanel::txtChergeCode_KeyPress};
    lstChergeRank.on.lostFocus = {this, &MembersPanel::takeRank};
    cmdChergeSet.on.click = {this, &MembersPanel::cmdChergeSet_Click};
    cmdChergeDel.on.click = {this, &MembersPanel::cmdChergeDel_Click};
    cmdChergePos.on.click = {this, &MembersPanel::cmdChergePos_Click};
    cmdPermission.on.click = [this, &stamp] {
        if (mayEditOwn("承認印", Right::StampSettings))
            stamp.open(cmdPermission);
    };
    cmdMailSet.on.click = [this, &mail] {
        if (mayEditOwn("メール", Right::MemberMail))
            mail.open(cmdMailSet, MailPanel::Account::Member, members.ChergeTable[MemberIndex()].Name);
    };
    cmdNetWorkOk.on.click = {this, &MembersPanel::cmdNetWorkOk_Click};
    cmdNetWorkEsc.on.click = {this, &MembersPanel::cmdNetWorkEsc_Click};
}

void MembersPanel::onLoad()
{
    for (const QChar letter : ranks)
        lstChergeRank.add(letter);
    for (const int minutes : {3, 5, 10, 20, 30, 45, 60})
        lstTimeOut.add(QString::number(minutes));
}

bool MembersPanel::mayOpen()
{
    const auto toDisk = [this](const QString &text, int topic) {
        msgBox(text, Msg::Exclamation, "ネットワーク", topic);
        close();
        disk.open();
        return false;
    };
    if (folders.NetPath.isEmpty())
        return toDisk("データサーバがまだ決まっていません。先にディスク設定をしてください。", networkTopic);
    if (folders.NetPath.compare(folders.DataPath, Qt::CaseInsensitive) != 0)
        return toDisk("データディスクをデータサーバに切り替えてください", 41170);
    if (const QString why = basBrisk::whyNobodyCanSignIn(); !why.isEmpty())
        return toDisk(why, 41170);
    if (othersCameFirst())
        return false;
    if (!basBrisk::ChergeReload()) { // other stations change them too
        msgBox("メンバー登録を読めません。\rデータサーバの電源と接続を確かめてください。", Msg::Exclamation,
               "ネットワーク", networkTopic);
        return false;
    }
    if (ChergeProtect(Right::NetworkSettings) == Access::Refused) {
        msgBox("使用者制限の為ネットワークの設定はできません", Msg::Exclamation, "ネットワーク", networkTopic);
        return false;
    }
    return true;
}

// Whoever registers first has all rights: on a server that has members by now, this station signs in instead.
bool MembersPanel::othersCameFirst()
{
    if (members.ChergeMax)
        return false;
    basBrisk::ChergeReload();
    return signsInInstead();
}

bool MembersPanel::signsInInstead()
{
    if (!members.ChergeMax)
        return false;
    close();
    disk.enterServer(folders.NetPath);
    return true;
}

void MembersPanel::onOpen()
{
    window.cancelButton = &cmdNetWorkEsc;
    lock.take();
    fillNames(members.ChergeTable.value(MemberIndex()).Name);
    constexpr int usual = 30; // where none was chosen yet
    const int minutes = members.TimeOut > 0 ? members.TimeOut : usual;
    int row = 0;
    while (row < lstTimeOut.count() - 1 && lstTimeOut.item(row).toInt() < minutes)
        ++row;
    lstTimeOut.setTopIndex(row);
    shownTimeOut = members.ChergeMax ? lstTimeOut.topIndex() : -1; // The first member takes the usual time.
    chkRemoteUse.setValue(folders.RemoteUse);
    cmbChergeName.setFocus();
    if (lock.elsewhere())
        msgBox("ネットワークはロックされています 変更できません", Msg::Exclamation, "ネットワーク");
}

void MembersPanel::fillNames(const QString &chosen)
{
    cmbChergeName.clear();
    for (const ChergeRec &member : membersInUse()) {
        cmbChergeName.add(member.Name);
        if (member.Name == chosen)
            cmbChergeName.setListIndex(cmbChergeName.newIndex());
    }
    lblChergeMax.setCaption(QString::number(members.ChergeMax));
    showMember();
}

int MembersPanel::shownMember() const
{
    return MemberIndexByName(cmbChergeName.text().trimmed());
}

void MembersPanel::showMember()
{
    const int index = shownMember();
    lblcnum.setCaption(index ? "番号：" + QString::number(index) : "未定義");
    lblcnum.setAlign(index ? Align::Left : Align::Center);
    cmdChergeDel.setEnabled(index);
    txtChergeCode.setText(isSelf(index) ? GetMemberCode(index) : "");
    codeTyped = false;
    showRank(index ? members.ChergeTable[index].Rank : members.ChergeMax ? "D" : "A");
}

void MembersPanel::showRank(const MemberRank &shown)
{
    rank = shown;
    const int row = int(ranks.indexOf(rank.letter));
    lstChergeRank.setListIndex(row);
    lstChergeRank.setTopIndex(row);
}

void MembersPanel::takeRank()
{
    const MemberRank shown = lstChergeRank.item(lstChergeRank.topIndex());
    if (shown != rank)
        showRank(ChergeProtect("ランク", Right::ChangeRank) == Access::Refused ? rank : shown);
}

bool MembersPanel::refuse(const QString &text, const QString &title)
{
    msgBox(text, Msg::Critical, title);
    return false;
}

bool MembersPanel::isLocked(const QString &text, const QString &title)
{
    return lock.elsewhere() && !refuse(text, title);
}

void MembersPanel::cmbChergeName_KeyDown(Key &key)
{
    if (key.code != Keys::Enter)
        return;
    key.code = Keys::None;
    txtChergeCode.setFocus();
}

void MembersPanel::cmbChergeName_KeyPress(char16_t &letter)
{
    if (isLocked("ネットワークはロックされています"))
        letter = 0;
}

void MembersPanel::txtChergeCode_GotFocus()
{
    window.defaultButton = &cmdChergeSet;
    txtChergeCode.selectAll();
}

void MembersPanel::txtChergeCode_KeyPress(char16_t &letter)
{
    const int index = shownMember();
    if (letter >= ' ' && index && !isSelf(index) && !lock.elsewhere())
        refuse("本人以外のメンバーは暗証番号を変更できません", "クイロン");
    if (lock.elsewhere() || (index && !isSelf(index)))
        letter = 0;
    else
        codeTyped = true;
}

void MembersPanel::cmdChergeSet_Click()
{
    if (othersCameFirst() || ChergeProtect("メンバーの変更・削除", Right::ChangeMembers) == Access::Refused ||
        isLocked("ネットワークはロックされています"))
        return;
    takeRank();
    Change change{shownMember(), cmbChergeName.text().trimmed(), txtChergeCode.text(), rank};
    if (change.index && members.ChergeTable[change.index].Rank.outranks(members.ChergeRank)) {
        refuse("自分より上位のメンバーの変更はできません");
        return;
    }
    if (members.ChergeNum > 0 && change.rank.outranks(members.ChergeRank))
        showRank(change.rank = members.ChergeRank);
    const bool sameRank = change.index && change.rank == members.ChergeTable[change.index].Rank;
    const bool onlyOwnCode = isSelf(change.index) && sameRank && !change.code.isEmpty();
    if (!onlyOwnCode && !mayStore(change))
        return;
    if (const bool first = !members.ChergeMax; !store(change)) {
        basBrisk::ChergeReload();
        if (first && !members.ChergeNum && signsInInstead())
            return;
        return cmbChergeName.setFocus(); // What was typed stays for the next try.
    }
    fillNames(change.name);
    txtChergeCode.setText("");
    codeTyped = false;
    cmbChergeName.setFocus();
}

// Whatever is refused leaves the table as it is.
bool MembersPanel::mayStore(const Change &change)
{
    enum Code { KeepCode, ForgetCode };
    const auto back = [&](const QString &text, Code code) {
        refuse(text);
        if (code == ForgetCode)
            txtChergeCode.setText("");
        cmbChergeName.setFocus();
        return false;
    };
    const ChergeRec member = change.index ? members.ChergeTable[change.index] : ChergeRec();
    for (qsizetype i = 1; i < members.ChergeTable.size(); ++i)
        if (i != change.index && members.ChergeTable[i].Retired.isEmpty() && members.ChergeTable[i].Name == change.name)
            return back("同じ名前のメンバーの登録はできません", KeepCode);
    if (members.ChergeMax && change.rank != "A" && !rankARemainsWithout(change.index))
        return back("ランクＡのメンバーがいなくなる設定はできません", ForgetCode);
    if (change.name.isEmpty())
        return back("メンバー名が必要です", ForgetCode);
    if (isSelf(change.index) && !member.Rank.isKnown() && change.code.isEmpty()) {
        txtChergeCode.setFocus();
        return false;
    }
    if (change.index && !isSelf(change.index) && !change.code.isEmpty())
        return back("本人以外では暗証コードの変更はできません", ForgetCode);
    if (ChergeProtect("メンバー登録", Right::RegisterMember) == Access::Refused) {
        cmbChergeName.setListIndex(cmbChergeName.count() - 1);
        cmbChergeName.setFocus();
        return false;
    }
    if (!change.index && change.code.isEmpty()) {
        refuse("暗証コードを入力しないとメンバーの登録はできません");
        txtChergeCode.setFocus();
        return false;
    }
    return true;
}

bool MembersPanel::store(const Change &change)
try {
    const OnError report;
    const bool first = !members.ChergeMax;
    int index = change.index;
    if (!index) {
        index = int(members.ChergeTable.size());
        members.ChergeTable.append(ChergeRec{.Number = basBrisk::numberForNewMember()});
        ++members.ChergeMax;
    }
    ChergeRec &member = members.ChergeTable[index];
    member.Name = change.name;
    member.Rank = first ? "A" : change.rank;
    if (!change.code.isEmpty())
        SetMemberCode(index, change.code);
    if (!basBrisk::ChergeSave())
        return false;

    index = MemberIndexByName(change.name); // the other stations' members have come in
    const int number = members.ChergeTable[index].Number;
    if (first) {
        DicSave();
        members.ChergeIndex = index;
        members.ChergeNum = number;
        members.ChergeRank = members.ChergeTable[index].Rank;
        members.NetWork = folders.DataReady = true;
        basBrisk::ChergeEntry(basBrisk::Registration::SignIn);
        lock.take();
        window.DataDisp();
        the<frmMenu>().View();
    }
    makeFiles(number, !change.index);
    return true;
}
catch (const Leave &) {
    return false;
}

void MembersPanel::cmdChergeDel_Click()
{
    const QString title = "メンバー削除";
    const int index = shownMember();
    if (isLocked("ネットワークはロックされています", title) ||
        ChergeProtect("メンバー削除", Right::ChangeMembers) == Access::Refused || !index)
        return;
    const ChergeRec member = members.ChergeTable[index];
    const auto refusal = [&]() -> QString {
        if (isSelf(index))
            return "自分自身を削除できません";
        if (member.Rank.outranks(members.ChergeRank))
            return "自分より上位のメンバーの変更はできません";
        if (basBrisk::ChergeEntry(basBrisk::Registration::Ask, member.Number).sameMember)
            return "このメンバーは使用中のため削除できません";
        if (member.Rank == "A" && !rankARemainsWithout(index))
            return "他にランクＡのメンバーがいない為、Ａランクのメンバーを削除できません";
        return {};
    }();
    if (!refusal.isEmpty()) {
        refuse(refusal, title);
        return;
    }
    if (!askYesNo(
            "他のメンバーがクイロンを使用中にメンバーの削除をするとメンバーデータが破損し読み出しできなくなることがあります。\r"
            "誰も使用していないことを確認してください\r実行しますか",
            Msg::Exclamation, title) ||
        !askYesNo("メンバー" + member.Name + "を削除します", Msg::Question + Msg::SecondDefault, title))
        return;
    members.ChergeTable[MemberIndex(member.Number)].Retired = now().date().toString("yyyy/MM/dd");
    --members.ChergeMax;
    if (!basBrisk::ChergeSave())
        basBrisk::ChergeReload();
    fillNames({});
    cmbChergeName.setFocus();
}

void MembersPanel::cmdChergePos_Click()
{
    if (isLocked("ネットワークはロックされています") ||
        ChergeProtect("使用者制限", Right::ChangeRights) == Access::Refused)
        return;
    frmPermit &rights = the<frmPermit>();
    rights.father = &window;
    rights.showModal();
    othersCameFirst();
}

// The visitor's record is never stored, so only a member can have a stamp or a mail account.
bool MembersPanel::mayEditOwn(const QString &feature, Right::Path right)
{
    if (ChergeProtect(feature, right) == Access::Refused)
        return false;
    return MemberIndex() > 0 || refuse("メンバーの登録が必要です", feature);
}

void MembersPanel::cmdNetWorkOk_Click()
{
    if (codeTyped) { // It has not been registered yet.
        cmdChergeSet_Click();
        if (std::exchange(codeTyped, false) || !isOpen())
            return; // He has been told why it is not stored. The next Ok leaves it out.
    }
    if (!members.ChergeMax)
        return releaseServer();
    if (ChergeProtect("ネットワーク書込み", Right::ChangeMembers) == Access::Refused ||
        isLocked("ネットワークはロックされています 変更できません"))
        return close();
    if (lstTimeOut.topIndex() != shownTimeOut) // Older data may hold a time that the list lacks, such as never.
        members.TimeOut = lstTimeOut.item(lstTimeOut.topIndex()).toInt();
    if (const bool remote = chkRemoteUse.value(); remote != std::exchange(folders.RemoteUse, remote))
        if (const auto customers = basBrisk::PickForms[basBrisk::Customers])
            customers->unload();
    basBrisk::ChergeSave();
    window.DataDisp();
    the<frmMenu>().View();
    close();
}

void MembersPanel::releaseServer()
{
    if (!askOkCancel("使用者の登録がされていません。サーバー設定を解除しますか？", Msg::NoSign, "ネットワーク") ||
        othersCameFirst())
        return;
    if (!members.Unreadable && dropDataServer()) {
        window.DataDisp();
        the<frmMenu>().View();
    }
    close();
}

void MembersPanel::cmdNetWorkEsc_Click()
{
    if (!members.ChergeMax) {
        window.lblServerName.setCaption("");
        window.lblMember.setCaption("");
    }
    cancel();
}

bool MembersPanel::holdsTyped() const
{
    return codeTyped || (!shownMember() && !cmbChergeName.text().trimmed().isEmpty());
}
