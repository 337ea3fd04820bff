// Members, rights and time-out in one file of the data server.
#include "member_file.h"

#include "member_register.h"
#include "members.h"
#include "office_day.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/edited_text.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/text/text_conversion.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"

#include <QRandomGenerator>
#include <QScopeGuard>
#include <QThread>

using namespace basQuillon;

namespace {

const MemberRecords &known = members.known;

QString memberPath()
{
    return folders.NetPath.isEmpty() ? QString() : folders.NetPath + "Member.dt";
}

QString rememberedPath()
{
    return folders.ProgPath + "Office.dt";
}

const QString heading = "[担当]", closing = "[以上]";

// A field that has no name here does not compile. It needs its visit below as well.
[[maybe_unused]] constexpr auto named = [](const ChergeRec &member) {
    [[maybe_unused]] const auto &[number, name, code, rank, stampFile, mailAddress, mailPassword, dateFormat, dateX,
                                  dateY, dateWidth, stampFont, stampColor, retired, formerRanks] = member;
};

// Visits all that a member's line holds, in the order of the file: a new field comes last, since older files end before
// it. Whatever is read, written and merged goes this way.
template<class Visit, class... Records> void forEachField(Visit visit, Records &...r)
{
    visit(r.Number...);
    visit(r.Name...);
    visit(r.Code...);
    visit(r.Rank.letter...);
    visit(r.Retired...);
    visit(r.MailAddress...);
    visit(r.MailPassword...);
    visit(r.StampFile...);
    visit(r.DateFormat...);
    visit(r.DateX...);
    visit(r.DateY...);
    visit(r.DateWidth...);
    visit(r.StampColor...);
    visit(r.StampFont.name...);
    visit(r.StampFont.size...);
    visit(r.StampFont.italic...);
    visit(r.StampFont.bold...);
    visit(r.StampFont.underline...);
    visit(r.StampFont.color...);
    visit(r.StampFont.align...);
    visit(r.StampFont.ratio...);
    visit(r.FormerRanks...);
}

QString line(ChergeRec member)
{
    member.MailPassword = ScrambleText(member.MailPassword, Scramble::Store);
    QStringList texts;
    forEachField(
        [&]<class Field>(const Field &field) {
            if constexpr (std::is_same_v<Field, QString>)
                texts.append(EscText(field, 0));
            else
                texts.append(generalText(double(field)));
        },
        std::as_const(member));
    return texts.join(',');
}

ChergeRec record(const QString &line)
{
    const QStringList texts = line.split(',');
    qsizetype next = 0;
    ChergeRec member;
    forEachField(
        [&]<class Field>(Field &field) {
            const QString text = EscText(texts.value(next++), 1);
            if constexpr (std::is_same_v<Field, QString>)
                field = text;
            else if constexpr (std::is_same_v<Field, FontSpec::Underline>)
                field = FontSpec::underlineOf(int(leadingNumber(text)));
            else
                field = Field(leadingNumber(text));
        },
        member);
    member.MailPassword = ScrambleText(member.MailPassword, Scramble::Read);
    return member;
}

const QString copiedServer = "[控えのデータサーバ]"; // whose members the copy holds

bool worksOnServer()
{
    return isSamePath(folders.DataPath, folders.NetPath);
}

QString serverOfCopy()
{
    return File::exists(rememberedPath()) ? basBrisk::copiedServerIn(NameFileName()) : QString();
}

// Whoever works in a folder of his own is asked for his code there too, whether the server answers or not.
QString presentPath()
{
    constexpr int seconds = 2;
    if (worksOnServer() ||
        (!folders.NetPath.isEmpty() && !basBrisk::isServerStuck() && Folder::answers(memberPath(), seconds)))
        return memberPath();
    return basBrisk::rememberedServer().isEmpty() ? QString() : rememberedPath();
}

basBrisk::MemberFile readFrom(const QString &path)
{
    basBrisk::MemberFile file{.timesKnown = members.timesKnown};
    file.error = tried([&] {
        file.exists = File::exists(path);
        if (file.exists)
            file.text = asWeWrite(File::content(path));
        else if (!folders.NetPath.isEmpty() && worksOnServer() && !Folder::exists(folders.NetPath))
            fail(Err::NoPath);
    });
    return file;
}

int countInUse(const QList<ChergeRec> &table)
{
    return int(std::count_if(table.begin() + 1, table.end(), [](const ChergeRec &r) { return r.Retired.isEmpty(); }));
}

// Throws an Error when the file is there but could not be read, or its server is away.
MemberRecords parsed(const basBrisk::MemberFile &file)
{
    MemberRecords stored{.server = folders.NetPath};
    if (file.error)
        fail(file.error);
    if (!file.exists) {
        if (known.server == stored.server && countInUse(known.table) > 0)
            fail(Err::NoFile); // It was deleted: with no members, everybody would have all rights.
        return stored;
    }
    const QStringList lines = Sjis::decode(file.text).split("\r\n", Qt::SkipEmptyParts);
    if (lines.isEmpty() || lines.first() != heading || lines.last() != closing)
        fail(Err::DiskFault);
    for (const QString &entry : lines.mid(1, lines.size() - 2)) {
        if (!entry.startsWith('=')) {
            stored.table.append(record(entry));
            continue;
        }
        QList<int> numbers;
        for (const QString &number : entry.mid(1).split(','))
            numbers.append(number.toInt());
        const int value = numbers.takeLast();
        (numbers.isEmpty() ? stored.timeOut : stored.permits[numbers]) = value;
    }
    return stored;
}

QStringList linesOf(const MemberRecords &stored)
{
    QStringList lines{heading};
    for (const ChergeRec &member : stored.table.mid(1))
        lines.append(line(member));
    for (auto right = stored.permits.cbegin(); right != stored.permits.cend(); ++right) {
        QStringList numbers;
        for (int index : right.key())
            numbers.append(QString::number(index));
        lines.append('=' + numbers.join(',') + ',' + QString::number(*right));
    }
    return lines += {'=' + QString::number(stored.timeOut), closing};
}

// A member who stores a new seal must not bring back the rank that was taken from him meanwhile.
void takeChanges(ChergeRec &stored, const ChergeRec &before, const ChergeRec &mine)
{
    forEachField(
        [](auto &field, const auto &was, const auto &is) {
            if (is != was)
                field = is;
        },
        stored, before, mine);
}

// What this station changed goes over what the others have stored meanwhile. Nobody ever takes a record out, so
// one that is missing has been lost with its file, and is stored again.
void merge(MemberRecords &stored)
{
    for (qsizetype i = 1; i < members.ChergeTable.size(); ++i) {
        ChergeRec mine = members.ChergeTable[i];
        const auto same = [&](const ChergeRec &r) { return r.Number == mine.Number; };
        const auto before = std::find_if(known.table.begin() + 1, known.table.end(), same);
        if (known.server != stored.server && before != known.table.end())
            continue; // He belongs to the former server.
        const auto there = std::find_if(stored.table.begin() + 1, stored.table.end(), same);
        if (there != stored.table.end() && before != known.table.end()) {
            const MemberRank rank = there->Rank;
            takeChanges(*there, *before, mine);
            if (rank.isKnown() && there->Rank != rank)
                there->FormerRanks += rank.letter + basBrisk::officeDay().toString("yyyy/MM/dd") + ' ';
            continue;
        }
        if (there != stored.table.end()) { // two stations gave the same number
            mine.Number = stored.table.last().Number + 1;
            if (members.ChergeIndex == i)
                members.ChergeNum = mine.Number;
        }
        if (known.server != stored.server)
            mine.FormerRanks.clear();
        stored.table.append(mine);
    }
    for (const auto &[path, ranks] : members.PermitTable.asKeyValueRange()) {
        const int before = known.permits.value(path, 1);
        stored.permits[path] = basBrisk::mergedRanks(stored.permits.value(path, before), before, ranks);
    }
    if (known.timeOut != members.TimeOut)
        stored.timeOut = members.TimeOut;
}

// The file appears whole, since an empty one counts as damaged, and never in place of another station's.
void create()
{
    const QString fresh = memberPath() + '.' + QString::number(QRandomGenerator::system()->generate(), 16);
    const auto clean = qScopeGuard([&] { tried([&] { File::remove(fresh); }); });
    File::replace(fresh, Sjis::encode(heading + "\r\n" + closing + "\r\n"));
    File::setPrivate(fresh);
    if (const int error = tried([&] { File::rename(fresh, memberPath()); }); error && error != Err::FileExists)
        fail(error);
}

void becomeVisitor()
{
    members.ChergeIndex = members.ChergeNum = 0;
    members.ChergeRank = "H";
    basBrisk::ChergeEntry(basBrisk::Registration::SignIn);
}

void take(const MemberRecords &stored)
{
    const bool sameServer = stored.server == known.server;
    members.known = stored;
    ++members.timesKnown;
    const ChergeRec visitor = members.ChergeTable.value(0);
    members.ChergeTable = stored.table;
    members.ChergeTable[0] = visitor;
    members.PermitTable = stored.permits;
    members.TimeOut = stored.timeOut;
    members.ChergeMax = countInUse(stored.table);
    members.ChergeIndex = MemberIndex();
    if (members.ChergeIndex) // somebody may have changed it meanwhile
        members.ChergeRank = members.ChergeTable[members.ChergeIndex].Rank;
    members.NetWork = members.ChergeMax && (folders.DataPath.isEmpty() || worksOnServer());
    if (sameServer && !members.ChergeTable[members.ChergeIndex].Retired.isEmpty())
        becomeVisitor();
    // Whoever only looks at another server keeps the members of his own.
    if (const QString server = serverOfCopy(); server.isEmpty() || isSamePath(server, known.server))
        basBrisk::rememberMembers();
}

}

bool basBrisk::MemberFile::isAway() const
{
    return error == Err::NoPath || error == Err::NotReady;
}

basBrisk::MemberFile basBrisk::readMemberFile()
{
    return readFrom(presentPath());
}

bool basBrisk::ChergeReload(const MemberFile &file)
{
    if (file.timesKnown != members.timesKnown)
        return !members.Unreadable;
    if (file.isAway() && members.ChergeMax && known.server == folders.NetPath)
        return true; // The members go on by what is known, and sign in by it.
    MemberRecords stored{.server = folders.NetPath};
    const bool wasUnreadable = std::exchange(members.Unreadable, tried([&] { stored = parsed(file); }) != 0);
    const bool hasNobody = countInUse(stored.table) == 0; // The file is damaged, away or lost.
    if (hasNobody && members.ChergeMax && known.server == stored.server)
        stored = known; // The member stays who he is, and nothing is stored while the file cannot be read.
    take(stored);
    if (wasUnreadable && members.NetWork && !members.ChergeRank.isKnown())
        becomeVisitor(); // The start could not ask who is there.
    return !members.Unreadable;
}

MemberRank basBrisk::rankOn(int member, QDate day)
{
    const ChergeRec record = members.ChergeTable.value(MemberIndex(member));
    QList<MemberRank> ranks;
    const auto highest = [&] { return std::ranges::min(ranks, &MemberRank::outranks); };
    for (const QString &former : record.FormerRanks.split(' ', Qt::SkipEmptyParts)) {
        const QDate last = QDate::fromString(former.mid(1), "yyyy/MM/dd");
        if (day <= last)
            ranks.append(former.left(1));
        if (day < last)
            return highest();
    }
    ranks.append(record.Rank);
    return highest(); // On the day of a change the higher one counts.
}

int basBrisk::numberForNewMember()
{
    int highest = members.ChergeTable.last().Number;
    for (const QString &settings : Folder::list(folders.NetPath + "Win*.dt"))
        highest = std::max(highest, settings.mid(3).section('.', 0, 0).toInt());
    return highest + 1;
}

void basBrisk::tellMembersUnreadable()
{
    msgBox("メンバーデータが読めません。\rデータサーバの電源と接続を確かめてください。\r" + memberPath(), Msg::Critical,
           "クイロン");
}

bool basBrisk::ChergeSave()
try {
    if (folders.NetPath.isEmpty() || members.Unreadable)
        return false;
    int tries = 0;
    const OnError rule{[&](int error) {
        if (error != Err::Locked || ++tries > 20)
            return Answer::Report;
        QThread::msleep(50); // another station is writing
        return Answer::Retry;
    }};
    const auto done = [](auto work) { return step([&] { return work(), true; }); };
    if (!File::exists(memberPath()) && !done(create))
        return false;
    File file = File::output(memberPath()); // keeps the other stations from writing
    if (!file)
        return false;
    MemberRecords stored;
    if (const int error = tried([&] { stored = parsed(readFrom(memberPath())); })) {
        members.Unreadable = true; // The file is left as it is.
        step([=] { fail(error); });
        return false;
    }
    // This station has had all rights only because it believed that there were no members yet.
    if (countInUse(known.table) == 0 && countInUse(stored.table) > 0)
        return false;
    merge(stored);
    for (const QString &each : linesOf(stored))
        file.printLine(each);
    if (!done([&] { file.close(); }))
        return false;
    take(stored);
    return true;
}
catch (const Leave &) {
    return false;
}

void basBrisk::rememberMembers()
{
    if (known.server.isEmpty())
        return;
    if (!countInUse(known.table)) {
        if (known.table.size() > 1) // The office has dismissed its last member, and asks nobody any more.
            tried([] { File::remove(rememberedPath()); });
        return;
    }
    MemberRecords copy = known;
    for (ChergeRec &member : copy.table)
        member.MailPassword.clear(); // This computer may be carried away.
    const QByteArray text = Sjis::encode(linesOf(copy).join("\r\n") + "\r\n");
    tried([&] {
        if (!isSamePath(serverOfCopy(), known.server)) {
            beginSettings(NameFileName());
            exSave(NameFileName(), copiedServer, {known.server});
        }
        if (File::exists(rememberedPath()) && File::content(rememberedPath()) == text)
            return;
        File::replace(rememberedPath(), text);
        File::setPrivate(rememberedPath());
    });
}

QString basBrisk::rememberedServer()
{
    const QString server = serverOfCopy();
    return folders.NetPath.isEmpty() || isSamePath(server, folders.NetPath) ? server : QString();
}

QString basBrisk::copiedServerIn(const QString &settings)
{
    QStringList server;
    Exload(settings, copiedServer, server);
    return server.value(0);
}

void basBrisk::forgetCopiedServerIn(const QString &settings)
{
    exSave(settings, copiedServer, {});
}

// At home anybody can register his colleagues' names, but the only code that he knows is his own.
bool basBrisk::hasOurMembers(const QString &folder)
{
    const auto tableIn = [](const QString &path) {
        QList<ChergeRec> table;
        tried([&] { table = parsed(readFrom(path)).table.mid(1); });
        return table;
    };
    const auto codeOf = [](const ChergeRec &member) { return ScrambleText(member.Code, Scramble::Read); };
    const QList<ChergeRec> theirs = tableIn(folder + "Member.dt");
    const bool isNobodyAsked = !members.ChergeMax && !rememberedServer().isEmpty();
    QList<ChergeRec> ours = isNobodyAsked ? tableIn(rememberedPath()) : membersInUse();
    ours.removeIf([](const ChergeRec &own) { return !own.Retired.isEmpty(); });
    const auto isThere = [&](const ChergeRec &own) {
        return std::ranges::any_of(theirs, [&](const ChergeRec &other) {
            return other.Number == own.Number && other.Name == own.Name && codeOf(other) == codeOf(own);
        });
    };
    return std::ranges::count_if(ours, isThere) >= std::min<qsizetype>(2, ours.size());
}

// Where others say who he is he may have all rights, and could fetch our documents with all their costs.
bool basBrisk::mayJoin(const QString &server)
{
    if (hasOurMembers(server))
        return true;
    if (members.ChergeNum || members.ChergeRank.isKnown())
        return mayCopyAllOut("ほかのデータサーバへの接続");
    msgBox("「" + server +
               "」は、事務所のメンバーのいないデータサーバです。\r"
               "別のディスクで始めてから、Ａランクのメンバーに頼んで\r各種構成の「ディスク」で選んでください。",
           Msg::Critical, "データサーバ");
    return false;
}

bool basBrisk::settleMembers(const QString &folder)
{
    const QString path = folder + "Member.dt", settings = "Win.dt";
    return !File::exists(path) && !rememberedServer().isEmpty() && !tried([&] {
        File::copy(rememberedPath(), path);
        File::setPrivate(path);
        if (!File::exists(folder + settings) && File::exists(folders.ProgPath + settings))
            File::copy(folders.ProgPath + settings, folder + settings);
    });
}

int basBrisk::mergedRanks(int present, int before, int mine)
{
    const int changed = before ^ mine;
    return (present & ~changed) | (mine & changed);
}

void basBrisk::ProtectSave()
{
    if (worksOnServer()) // Elsewhere a new right counts until the program ends.
        ChergeSave();
}

void basBrisk::ProtectLoad()
{
    ChergeReload();
}
