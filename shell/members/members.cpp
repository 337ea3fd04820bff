#include "members.h"

#include "member_file.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"

#include <numeric>
#include <QRandomGenerator>

namespace basQuillon {

QList<ChergeRec> membersInUse()
{
    QList<ChergeRec> inUse = members.ChergeTable.mid(1);
    inUse.removeIf([](const ChergeRec &member) { return !member.Retired.isEmpty(); });
    return inUse;
}

int lastMember()
{
    return members.ChergeNum ? members.ChergeNum : members.LastNum;
}

bool membersSignIn()
{
    return members.NetWork ||
           (members.ChergeMax > 0 && (members.LastNum > 0 || !basBrisk::rememberedServer().isEmpty()));
}

int MemberIndex(int number)
{
    for (qsizetype i = 1; i < members.ChergeTable.size(); ++i)
        if (members.ChergeTable[i].Number == number)
            return int(i);
    return 0;
}

ChergeRec memberNumbered(int number)
{
    return members.ChergeTable.value(MemberIndex(number));
}

int MemberIndexByName(const QString &name)
{
    for (qsizetype i = 1; i < members.ChergeTable.size(); ++i)
        if (members.ChergeTable[i].Retired.isEmpty() && !members.ChergeTable[i].Name.compare(name, Qt::CaseInsensitive))
            return int(i);
    return 0;
}

static int ranksOf(const QList<int> &path)
{
    if (const auto found = members.PermitTable.constFind(path); found != members.PermitTable.constEnd())
        return *found;
    members.PermitTable[path] = 1;
    basBrisk::ProtectSave();
    if (const int ranks = members.PermitTable.value(path); ranks != 1)
        return ranks; // another station has set it meanwhile
    msgBox("Ａﾗﾝｸ以外のﾒﾝﾊﾞｰは使用者制限の再設定が必要です\rＡﾗﾝｸﾒﾝﾊﾞｰに変更を頼んでください", Msg::Exclamation,
           "使用者制限");
    return 1;
}

static bool allowed(const QList<int> &path)
{
    const MemberRank &rank = members.ChergeRank;
    if (members.Unreadable && !basBrisk::ChergeReload() && !members.ChergeMax)
        return false;
    if (!members.ChergeMax || (!members.ChergeNum && !rank.isKnown()) || rank == "A" || path.isEmpty())
        return true;
    const int ranks = ranksOf(path), bit = rank.isKnown() ? rank.letter[0].unicode() - 'A' : -1;
    return bit >= 0 && bit < 31 && ranks >> bit & 1;
}

static Access check(const QString &feature, const QList<int> &path)
try {
    const OnError report{Answer::Report, {"basQuillon", "ChergeProtect"}};
    if (allowed(path))
        return Access::Allowed;
    Screen::setPointer(Pointer::Default);
    if (feature.isEmpty())
        return Access::Refused;
    if (members.Unreadable && !members.ChergeMax)
        basBrisk::tellMembersUnreadable();
    else
        msgBox("使用者制限の為" + feature + "は機能しません", Msg::Critical, "使用者制限");
    return Access::Refused;
}
catch (const Leave &) {
    return Access::Refused;
}

Access ChergeProtect(const QString &feature, Right::Path right)
{
    return check(feature, right);
}

Access ChergeProtect(Right::Path right)
{
    return check({}, right);
}

Access ChergeProtect(const QString &feature)
{
    return check(feature, members.ProtectPath);
}

bool mayTakeCostsOut(Right::Kind kind)
{
    return ChergeProtect(Right::ShowCosts(kind)) == Access::Allowed &&
           ChergeProtect(Right::PrintCosts(kind)) == Access::Allowed;
}

bool mayCopyOut(Right::Kind kind)
{
    return ChergeProtect(Right::OpenDocument(kind)) == Access::Allowed && mayTakeCostsOut(kind);
}

bool mayCopyAllOut(const QString &deed)
{
    if (mayCopyOut(DocumentKind::Estimate) && mayCopyOut(DocumentKind::Bill))
        return true;
    msgBox("使用者制限の為" + deed + "はできません\rＡランクのメンバーに頼んでください", Msg::Critical, "使用者制限");
    return false;
}

QString GetMemberCode(int index)
{
    return ScrambleText(members.ChergeTable.value(index).Code, Scramble::Read);
}

void SetMemberCode(int index, const QString &code)
{
    if (index > 0 && index < members.ChergeTable.size())
        members.ChergeTable[index].Code = ScrambleText(code, Scramble::Store);
}

static constexpr int firstLetter = ' ', letters = 95; // what ASCII can print

static QByteArray allLetters()
{
    QByteArray all(letters, '\0');
    std::iota(all.begin(), all.end(), char(firstLetter));
    return all;
}

static char shifted(char c, qsizetype place, int direction)
{
    const int letter = c - firstLetter, shift = int((place * 37 + 29) % letters);
    return letter < 0 || letter >= letters ? c : char(firstLetter + (letter + direction * shift + letters) % letters);
}

// Other letters go as "%E3%83%91", or a code in kana could be read in the file.
QString ScrambleText(const QString &text, Scramble direction)
{
    if (text.isEmpty() || (direction == Scramble::Read && text[0] != '}'))
        return text;
    QByteArray result;
    if (direction == Scramble::Store) {
        const QByteArray plain = text.toUtf8().toPercentEncoding(allLetters());
        result = "}";
        for (qsizetype i = 0; i < plain.size(); ++i) {
            result += shifted(plain[i], i, 1);
            result += char(QRandomGenerator::global()->bounded(33, 127)); // a blank might be cut off the line's end
        }
        return QString::fromLatin1(result);
    }
    const QByteArray stored = text.toLatin1();
    for (qsizetype i = 1; i < stored.size(); i += 2)
        result += shifted(stored[i], i / 2, -1);
    return QString::fromUtf8(QByteArray::fromPercentEncoding(result));
}

}
