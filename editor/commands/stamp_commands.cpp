#include "stamp_commands.h"

#include "platform/dialogs/dialogs.h"
#include "shell/dialogs/input_box.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"

#include <algorithm>

using namespace basQuillon;

namespace {

const QString caption = "承認";
constexpr int mostSlots = 8;

ChergeRec signedIn()
{
    return memberNumbered(members.ChergeNum);
}

bool isConfirmed(const QString &text, int preset = 0)
{
    return askOkCancel(text, Msg::Exclamation + preset, caption);
}

}

StampCommands::StampCommands(const EstimateParts &parts, Editors &boxes)
    : EstimateParts(parts), permits(parts.cEst.cover.permits), editors(boxes)
{
    window.menus.mnuPermissionRegNum.on.click = [this] {
        sign("mnuPermissionRegnum_Click", [this] { return askSlot(); });
    };
    window.menus.mnuPermissionRegOrder.on.click = {this, &StampCommands::mnuPermissionRegOrder_Click};
    window.menus.mnuPermissionCancel.on.click = {this, &StampCommands::mnuPermissionCancel_Click};
}

void StampCommands::mnuPermissionRegOrder_Click(int slot)
{
    if (const Permit stamp = permits.value(slot); stamp.number != 0)
        return notices.tell("承認済み #" + QString::number(slot + 1) + "\r\r承認者 " +
                                memberNumbered(stamp.number).Name + "\r承認日 " + stamp.regdate.toString("yyyy/MM/dd"),
                            caption, Messages::Information);
    sign("mnuPermissionRegOrder_Click", [slot] { return slot; });
}

void StampCommands::sign(const char *command, const std::function<std::optional<int>()> &chooseSlot)
{
    const NeededRight right{Right::Approve(protection.EstTyp()), "承認"};
    if (isReadOnly() || members.ChergeNum == 0 || !runner.mayRun({.name = command, .changes = false, .right = right}))
        return;
    if (std::ranges::count(permits, members.ChergeNum, &Permit::number) > 0)
        notices.tell(signedIn().Name + "は承認済みです", caption);
    else if (const Permit *higher = stampOfHigherRank())
        notices.tell(memberNumbered(higher->number).Name + "によって承認済みです", caption);
    else if (const std::optional<int> slot = chooseSlot())
        PermissionDisp(*slot);
    editors.resume();
}

std::optional<int> StampCommands::askSlot()
{
    QString proposal = "1";
    const int number =
        ToInteger(AskInput("承認印鑑枠の番号を入力してください (1～8)", caption, proposal, FieldMode::Number));
    if (proposal == "Cancel" || number < 1 || number > mostSlots)
        return {};
    if (permits.value(number - 1).number == 0)
        return number - 1;
    notices.refuse(QString::number(number) + "番の承認は登録済みです", caption);
    return {};
}

void StampCommands::PermissionDisp(int slot)
{
    QString typed;
    const QString code = AskInput("承認印を設定します。\r" + signedIn().Name + "の暗証コードを入力してください",
                                  "承認印", typed, FieldMode::Password);
    if (typed == "Cancel" && code != typed)
        return;
    if (code.compare(GetMemberCode(MemberIndex()), Qt::CaseInsensitive) != 0)
        return notices.refuse("暗証コードが間違えています。", caption);
    change([&] {
        if (!isApproved(permits)) // The paper will say what the first one to stamp it sees now.
            cEst.cover.givenOut.reset();
        cEst.giveOut();
        permits.resize(std::max(int(permits.size()), slot + 1));
        permits[slot] = {members.ChergeNum, now().date()};
    });
}

void StampCommands::mnuPermissionCancel_Click()
{
    if (isReadOnly() || members.ChergeNum == 0 ||
        !runner.mayRun({.name = "mnuPermissionCancel_Click", .changes = false, .right = std::nullopt}))
        return;
    const ChergeRec member = signedIn();
    const auto own = std::ranges::find(permits, member.Number, &Permit::number) - permits.begin();
    if (const Permit *higher = stampOfHigherRank()) {
        notices.refuse(memberNumbered(higher->number).Name + "により承認済みです。取り消しはできません", caption);
    }
    else if (own < permits.size()) {
        if (isConfirmed(member.Name + "の承認を取り消します"))
            change([&] { permits[own] = {}; });
    }
    else if (std::ranges::count(permits, 0, &Permit::number) == permits.size()) {
        notices.tell("承認はありません", caption, Messages::Information);
    }
    else if (member.Rank != "A") {
        notices.refuse(member.Name + "の承認はありません", caption);
    }
    else if (isConfirmed("すべての承認を取り消します", Msg::SecondDefault)) {
        change([this] { permits = QList<Permit>(usualStampSlots); });
    }
    editors.resume();
}

const Permit *StampCommands::stampOfHigherRank() const
{
    for (const Permit &stamp : std::as_const(permits))
        if (stamp.number != 0 && stamp.number != members.ChergeNum &&
            basBrisk::rankOn(stamp.number, stamp.regdate).outranks(signedIn().Rank))
            return &stamp;
    return nullptr;
}

void StampCommands::change(const std::function<void()> &work)
{
    runner.run({.name = "PermissionDisp", .changes = false, .right = std::nullopt}, work);
}
