#include "moved_server.h"

#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/features.h"
#include "shell/members/members.h"
#include "shell/text/text_conversion.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/inquiry.h"
#include "platform/values/sjis.h"

using namespace basQuillon;

static QString signPath(const QString &folder)
{
    return folder + "Moved.txt";
}

static QStringList linesOf(const QString &path)
{
    QByteArray bytes;
    tried([&] { bytes = File::content(path); });
    return Sjis::decode(bytes).split("\r\n");
}

void basBrisk::leaveSign(const QString &oldFolder, const QString &newFolder)
{
    QStringList lines{newFolder};
    for (const ChergeRec &member : members.ChergeTable.mid(1))
        lines.append(QString::number(member.Number) + ',' + EscText(member.Name, 0));
    File::replace(signPath(oldFolder), Sjis::encode(lines.join("\r\n") + "\r\n"));
}

void basBrisk::removeSign(const QString &folder)
{
    tried([&] { File::remove(signPath(folder)); });
}

QString basBrisk::movedTo(const QString &folder)
{
    if (folder.isEmpty() || !File::exists(signPath(folder)))
        return {};
    const QString target = linesOf(signPath(folder)).first();
    return isOnOwnDisk(target) ? QString() : target;
}

bool basBrisk::isOnOwnDisk(const QString &folder)
{
    return !folders.ProgPath.isEmpty() && folder.startsWith(folders.ProgPath.left(2), Qt::CaseInsensitive);
}

static const QString deadServer = "[前のデータサーバ]"; // its folder, and when it was left

void basBrisk::leaveIfDead(const QString &oldFolder)
{
    constexpr int seconds = 2;
    if (oldFolder.isEmpty() || oldFolder.compare(folders.NetPath, Qt::CaseInsensitive) == 0 ||
        isOnOwnDisk(folders.NetPath) || !members.ChergeNum || Folder::answers(oldFolder, seconds) ||
        ChergeProtect(Right::ChangeDrive) == Access::Refused ||
        !askYesNo(
            "これまでのデータサーバ「" + oldFolder +
                "」につながりません。\r故障などで、事務所ではもう使わないサーバですか。\r\r"
                "「はい」を押すと、そのサーバがまた動いたときに、\rまだそこを使うパソコンへ移動先をお知らせします。",
            Msg::Question + Msg::SecondDefault, "データサーバ"))
        return;
    exSave(NameFileName(), deadServer, {oldFolder, now().toString(Qt::ISODate)});
}

void basBrisk::signDeadServer()
{
    static Inquiry inquiry;
    const std::optional<QByteArray> answer = inquiry.answer();
    QStringList dead;
    if (inquiry.isOpen() || Exload(NameFileName(), deadServer, dead) < 1)
        return;
    const QString folder = dead[0], list = folder + "est\\File.mit";
    if (folder.compare(folders.NetPath, Qt::CaseInsensitive) == 0 || isOnOwnDisk(folders.NetPath) ||
        (answer && !answer->isEmpty()))
        return void(exSave(NameFileName(), deadServer, {}));
    inquiry.ask([=] {
        if (!File::exists(list))
            return QByteArray();
        if (File::date(list) < QDateTime::fromString(dead[1], Qt::ISODate))
            leaveSign(folder, folders.NetPath);
        return QByteArray("answers");
    });
}

// Away from the office, a notebook may work in a folder of its own.
QString basBrisk::whyNobodyCanSignIn()
{
    if (folders.DataPath.compare(folders.NetPath, Qt::CaseInsensitive) != 0)
        return {};
    const QString advice = "\r各種構成の「ディスク」でデータサーバのフォルダを選んでください。";
    if (const QString target = movedTo(folders.NetPath); !target.isEmpty())
        return "データサーバは「" + folders.NetPath + "」から「" + target + "」へ移動しました。" + advice;
    if (!members.ChergeMax && !members.Unreadable && members.LastNum > 0 && !folders.NetPath.isEmpty())
        return "データサーバ「" + folders.NetPath + "」にメンバーデータがありません。" + advice;
    return {};
}

// Both files begin a member's line with his number and name; no other line begins with a number.
QMap<int, QString> basBrisk::membersIn(const QString &folder)
{
    const QString registered = folder + "Member.dt";
    QMap<int, QString> names;
    for (const QString &line : linesOf(File::exists(registered) ? registered : signPath(folder)))
        if (const int number = line.section(',', 0, 0).toInt(); number > 0)
            names[number] = EscText(line.section(',', 1, 1), 1);
    return names;
}
