#include "data_folder.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/section_files.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/form.h"
#include "platform/forms/screen.h"

#include <QThread>

namespace basQuillon {

namespace {

struct Starter {
    const char *file, *source;
    int code; // 0: may be missing
};
// clang-format off
constexpr Starter ledgerFiles[] = {
    {"object\\Object.mdb", "Object.mdb", 1}, {"Estimate.ini", "Estimate.ini", 0}, {"Object.ini", "Object.ini", 3}, {"Urge.ini", "Urge.ini", 4},
    {"object\\Op1.TXT", "Op1.TXT", 0},       {"Site.ini", "site.ini", 5},         {"Custom.ini", "custom.ini", 6},
};
// clang-format on

void bring(const QString &name, const QString &folder)
{
    if (!File::exists(folder + name) && File::exists(folders.ProgPath + name))
        File::copy(folders.ProgPath + name, folder + name);
}

// An edition with ledgers may bring the links between objects and customers up to date in an old file.
void completeOldLinks(const QString &folder, const QString &file, const QString &section, QStringList &values)
{
    using basBrisk::LedgerLink;
    const bool toCustomer = file.toLower() == "object.ini" && section.contains("顧客リンク");
    const bool toObject = file.toLower() == "custom.ini" && section.contains("物件リンク");
    if ((toCustomer || toObject) && File::date(folder + file).date() < QDate(2000, 7, 1))
        basBrisk::DataInitMore(toCustomer ? LedgerLink::ObjectToCustomer : LedgerLink::CustomerToObject, values);
}

}

void MakeProgramFolder()
try {
    const OnError report;
    Folder::makeAll(folders.ProgPath);
    for (const char *name : {"Name.dt", "Object.mdb", "Object.ini", "Urge.ini", "Site.ini", "Custom.ini"})
        beginSettings(folders.ProgPath + name);
}
catch (const Leave &) {
}

QString EstDataDir(const QString &path)
try {
    const OnError rule{[](int error) {
        if (error == Err::BadFile)
            msgBox("ディスクがフォーマットされていない可能性があります.", Msg::Critical, "初期化");
        return error == Err::BadFile || error == Err::NotReady || error == Err::NoAccess ? Answer::Leave
                                                                                         : Answer::Report;
    }};
    QString data = path.endsWith('\\') ? path.chopped(1) : path;
    if (FilePart(data).toUpper() != "DATA")
        data += "\\Data";
    data += '\\';
    for (const char *kind : {"est", "bil", "custom", "site", "object"})
        Folder::makeAll(data + kind);

    if (const int code = NewObject(data))
        return QString("物件台帳または初期化ファイル(%1)").arg(code);
    bring("Fiorgn.mit", data);
    for (const QString &picture : Folder::list(folders.ProgPath + "*.bmp")) {
        bring(picture, data);
        if (!folders.DataPath.isEmpty())
            bring(picture, folders.DataPath);
    }
    if (tried([&] { File::binary(data + "est\\File.MIT").close(); }))
        return "見積書インデックスファイル";
    if (tried([&] { File::binary(data + "bil\\Bill.MIT").close(); }))
        return "請求書インデックスファイル";
    return {};
}
catch (const Leave &) {
    return "ディレクトリの作成";
}

// Whoever only visits another folder would find no prices there, while his own can still be had.
static void takePricesAlong(const QString &left)
{
    const QString index = "Price.dt";
    const bool hasNone = isSamePath(folders.PricePath, folders.ProgPath) && !File::exists(folders.PricePath + index);
    if (hasNone && File::exists(folders.DataPath + index)) // A new computer joins an office that shares its prices.
        folders.PricePath = folders.DataPath;
    if (left.isEmpty() || !folders.PricePath.startsWith(left, Qt::CaseInsensitive))
        return;
    const QString here = folders.DataPath + folders.PricePath.mid(left.size());
    if (File::exists(here + index) || !Folder::answers(folders.PricePath + index))
        folders.PricePath = here;
}

void useDataFolder(const QString &path, int layout)
{
    // Whoever has put off the choice of a new folder has none, but his backup still names the last one.
    const QString left = folders.DataPath.isEmpty() ? folders.BackupFrom : folders.DataPath;
    folders.DataPath = TrimPathSlash(path);
    if (!left.isEmpty() && folders.BackupFrom.compare(left, Qt::CaseInsensitive) == 0)
        folders.BackupFrom = folders.DataPath;
    takePricesAlong(left);
    const auto below = [&](const char *kind) {
        return layout == Folders::ByKind ? folders.DataPath + kind : folders.DataPath;
    };
    folders.EstPath = below("est\\");
    folders.BilPath = below("bil\\");
    folders.SitePath = below("site\\");
    folders.CustomPath = below("custom\\");
    folders.ObjectPath = below("object\\");
    folders.DiskState = layout;
}

QString dataExist(const QString &path)
{
    constexpr int tries = 3, pause = 100;
    for (int i = 0; i < tries; ++i) {
        const int error = tried([&] { File::size(path); });
        if (!error && File::exists(path))
            return path.mid(1, 1) == ":" || path.startsWith('\\') ? path.left(1) : Folder::current().left(1);
        if (!error || error == Err::NoFile || error == Err::NoPath)
            break;
        QThread::msleep(pause); // the drive is not ready yet
    }
    return {};
}

int NewObject(const QString &folder)
try {
    const OnError report;
    if (folder.isEmpty() || folder.compare(folders.ProgPath, Qt::CaseInsensitive) == 0)
        return 0;
    if (!Folder::exists(folder))
        return ledgerFiles[0].code;
    for (const Starter &starter : ledgerFiles) {
        if (File::exists(folder + starter.file))
            continue;
        if (File::exists(folders.ProgPath + starter.source)) {
            Folder::makeAll(FolderPart(folder + starter.file));
            File::copy(folders.ProgPath + starter.source, folder + starter.file);
        }
        if (starter.code && !File::exists(folder + starter.file))
            return starter.code;
    }
    return 0;
}
catch (const Leave &) {
    return ledgerFiles[0].code;
}

int DataInit(const QString &folder, const QString &file, const QString &section, QStringList &values,
             IfMissing ifMissing)
try {
    const OnError report;
    values.clear();
    int last = Exload(folder + file, section, values);
    if (last < 0 && File::exists(folders.ProgPath + file)) {
        last = Exload(folders.ProgPath + file, section, values);
        if (last >= 0 && File::exists(folder + file))
            exSave(folder + file, section, values); // The file's other sections stay.
        else if (last >= 0)
            File::copy(folders.ProgPath + file, folder + file);
    }
    if (last >= 0)
        completeOldLinks(folder, file, section, values);
    if (last < 0 && ifMissing == IfMissing::Tell) {
        Screen::setPointer(Pointer::Default);
        StatusBox(section + "の基礎データがありません", Msg::Critical, section);
    }
    return last;
}
catch (const Leave &) {
    return -1;
}

QString setDataFile(const QString &prefix, int number, const QString &extension)
{
    const QString plain = QString::number(number);
    for (const QString &digits : {plain.rightJustified(6, '0'), plain.rightJustified(5, '0'), '0' + plain})
        if (File::exists(prefix + digits + extension))
            return prefix + digits + extension;
    return prefix + plain + extension;
}

void checkDrive()
{
    const auto use = [](QChar drive) {
        const QString path = drive + folders.ProgPath.mid(1);
        if (!File::exists(path + folders.BaseFileName))
            return false;
        folders.ProgPath = path;
        return tried([=] { Folder::setDrive(drive); }) == 0;
    };
    if (folders.ProgPath.isEmpty() || use(folders.ProgPath[0]))
        return;
    for (const QChar drive : Folder::drives())
        if (use(drive))
            return;
}

QString AskPath(Form &owner, const QString &path, const QString &label, const QString &caption)
{
    for (QString folder = path; basBrisk::PickFolder;) {
        folder = basBrisk::PickFolder(owner, folder, label, caption);
        if (folder.isEmpty() || Folder::exists(folder))
            return folder;
        StatusBox("パスがありません", Msg::Critical, "クイロン");
    }
    return {};
}

int MdiVersionMessage()
{
    const QStringList lines{
        "MDI.OCXのバージョンが一致していない可能性があります。",
        "クイロン５とクイロンブリスクのように２つ以上のクイロンを", "インストールすると動作できないことがあります。",
        "", "最新のクイロンをハロウ株式会社のホームページからダウンロードするかクイロンを再インストールしてください。"};
    msgBox(lines.join("\r\n"), Msg::Critical, "クイロン");
    return 0;
}

}
