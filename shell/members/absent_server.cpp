#include "absent_server.h"

#include "member_file.h"
#include "moved_server.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/files/document_folders.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/sharing.h"

using namespace basQuillon;

// the folder, since when, each kind's first new numbers by book, and what has come back from a backup since
static const QString loneWork = "[サーバのない日]";

bool basBrisk::hasList(const QString &dataFolder)
{
    return File::exists(dataFolder + "File.mit") || File::exists(dataFolder + "est\\File.mit");
}

QString basBrisk::officeServer()
{
    return folders.NetPath.isEmpty() ? rememberedServer() : folders.NetPath;
}

bool basBrisk::isAtOffice()
{
    const QString office = officeServer();
    return office.isEmpty() || isSamePath(office, folders.DataPath);
}

static QString diskOf(const QString &folder)
{
    return Folder::root(folder) + '\\';
}

static const QString vanishes = "\rここに新しいデータフォルダを作ると、つながったときに見えなくなります。\r\r";
const QString basBrisk::shareAdvice = "サーバの電源と、共有フォルダのマウントを確かめてください。";

// A share that is mounted lies on a disk of its own.
static bool lacksShare(const QString &disk)
{
    return !basBrisk::isOnOwnDisk(disk) && isOnThisComputer(disk) && Folder::list(disk + '*').isEmpty() &&
           Folder::folders(disk + '*').isEmpty();
}

bool basBrisk::mayMakeDataIn(const QString &folder)
{
    const QString office = officeServer(), disk = diskOf(folder), title = "データサーバ";
    if (!office.isEmpty() && !isOnOwnDisk(office) && Folder::same(disk, diskOf(office)) && !hasList(office)) {
        msgBox("事務所のデータサーバ「" + office + "」につながっていません。" + vanishes + shareAdvice +
                   "\rサーバを新しくしたときは、これまでとは違う文字のドライブにします。",
               Msg::Critical + Msg::Help, title, 41365);
        return false;
    }
    return !lacksShare(disk) || askYesNo("「" + disk + "」は空で、共有フォルダにつながっていないようです。" + vanishes +
                                             shareAdvice + "\rこのパソコンの中のフォルダとして、それでも使いますか",
                                         Msg::Exclamation + Msg::SecondDefault, title);
}

// Such a folder took its settings from a station that already knew the server by this name.
bool basBrisk::isStandIn(const QString &folder)
{
    return !folder.isEmpty() && !isOnOwnDisk(folder) && isOnThisComputer(folder) &&
           isSamePath(copiedServerIn(folder + "Win.dt"), folder);
}

// It goes as a whole: a share may drop later, and nothing must find a place below it then.
void basBrisk::leaveStandIn()
{
    const QString folder = folders.DataPath;
    if (!isStandIn(folder))
        return;
    if (askYesNo("データフォルダ「" + folder +
                     "」は、サーバにつながらなかった日に、\rこのパソコンの中に作られたもののようです。\r"
                     "事務所のほかの人も、ここを使っていますか\r\r"
                     "「いいえ」を押すと、ここに書いた書類をこのパソコンに残し、\r"
                     "サーバに戻ったときに、事務所の一覧へ加えられます。",
                 Msg::Question, "データサーバ"))
        forgetCopiedServerIn(folder + "Win.dt");
    else if (KeepForOffice(folder, {}))
        tried([&] { File::rename(folder.chopped(1), folder.chopped(1) + now().toString(".yyyyMMddhhmmss")); });
}

void basBrisk::beginLoneWork()
{
    constexpr int mostBooks = 6; // At the start, nobody has said yet how many there are.
    endLoneWork();
    QStringList note;
    const QString office = officeServer();
    if (Exload(NameFileName(), loneWork, note) >= 0 || office.isEmpty() || isOnOwnDisk(office) ||
        !isOnOwnDisk(folders.DataPath))
        return;
    note = {folders.DataPath, now().toString(Qt::ISODate)};
    for (const char *kind : {"i", "b"}) {
        QStringList numbers;
        for (int book = 0; book < mostBooks; ++book) // Not every copy needs to be in its list.
            numbers += QString::number(freeNumber(QChar(u'M' + book) + QString(kind)));
        note += numbers.join(',');
    }
    exSave(NameFileName(), loneWork, note);
}

const QString basBrisk::copyAdvice = "入金や変更は、データサーバにつながってから入れます。\r"
                                     "急ぐときは、一覧の「編集」→「複写」で新しい書類にします。";

static QStringList noteOf(const QString &dataFolder)
{
    QStringList note;
    if (folders.NetPath.isEmpty() || isSamePath(dataFolder, folders.NetPath) ||
        Exload(NameFileName(), loneWork, note) < 0 || !isSamePath(note[0], dataFolder))
        return {};
    return withoutEmptyEnd(note);
}

static constexpr int afterNumbers = 4;

basBrisk::OldCopies basBrisk::oldCopies(const QString &dataFolder, DocumentKind kind, int book)
{
    const QStringList note = noteOf(dataFolder);
    OldCopies copies{note.value(2 + int(kind)).section(',', book, book).toInt(), {}};
    for (const QString &title : note.mid(afterNumbers))
        if (kindOf(title) == kind && title[0].toUpper().unicode() - u'M' == book)
            copies.restored.insert(title.mid(2).toInt());
    return copies;
}

void basBrisk::noteOldCopy(const QString &title)
{
    if (const QStringList note = noteOf(folders.DataPath); note.size() >= afterNumbers && !note.contains(title))
        exSave(NameFileName(), loneWork, note + QStringList{title});
}

bool basBrisk::endLoneWork()
{
    QStringList note;
    if (Exload(NameFileName(), loneWork, note) < 1)
        return true;
    if (isSamePath(note[0], folders.DataPath)) {
        if (isSamePath(folders.NetPath, folders.DataPath)) // This computer has become the server.
            exSave(NameFileName(), loneWork, {});
        return true;
    }
    const QDateTime since = QDateTime::fromString(note[1], Qt::ISODate);
    if (!KeepForOffice(note[0], note.size() > 2 ? QDateTime() : since))
        return false;
    exSave(NameFileName(), loneWork, {});
    const QDateTime prices = dateOfPrices(note[0]);
    if (prices.isValid() && prices >= since && !isSamePath(folders.PricePath, note[0]))
        msgBox("サーバのない間に入れた単価は、このパソコンの「" + note[0] +
                   "」に残っています。\r事務所の単価リストには入っていないので、もう一度入れてください。",
               Msg::Exclamation, "単価リスト");
    return true;
}

static bool worksAlone()
{
    QStringList note;
    return Exload(NameFileName(), loneWork, note) >= 0 && isSamePath(note[0], folders.DataPath) &&
           !basBrisk::isAtOffice();
}

bool basBrisk::lacksOfficePrices()
{
    return worksAlone() && folders.PricePath.startsWith(folders.DataPath, Qt::CaseInsensitive);
}

// Whoever only opens the list writes into its index.
QDateTime basBrisk::dateOfPrices(const QString &folder)
{
    QDateTime newest;
    for (const QString &name : Folder::list(folder + "pr*.dt"))
        if (name[2].isDigit())
            newest = std::max(newest, File::date(folder + name));
    return newest;
}

bool basBrisk::isServerBack()
{
    return worksAlone() && !isServerStuck() && hasList(officeServer());
}
