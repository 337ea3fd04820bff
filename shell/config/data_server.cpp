#include "data_server.h"

#include "loaded_tables.h"
#include "office_tax.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/reading_together.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/members/member_file.h"
#include "shell/members/moved_server.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/sharing.h"

#include <optional>

namespace basQuillon {

namespace {

struct OfficeSection {
    const char *name;
    enum Owner { Office, EachBook } owner;
    void (*load)(); // A station that runs for days calls it again and again.
};

void whenNeeded() {} // Whoever needs it reads it himself.
void atStart() {}    // Lists and menus are made for these.

// The compiler refuses a row that leaves something open.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

// clang-format off
constexpr OfficeSection officeSections[] = {
    {"会社名",         OfficeSection::EachBook, [] { NameLoad(); }},
    {"支払方法",       OfficeSection::Office,   PaymentLoad},
    {"消費税",         OfficeSection::Office,   TaxLoad},
    {"別会社",         OfficeSection::Office,   atStart},
    {"SITEANALYSIS",   OfficeSection::Office,   whenNeeded},
    {"見積書表紙内容", OfficeSection::EachBook, whenNeeded},
    {"請求書表紙内容", OfficeSection::EachBook, whenNeeded},
};
// clang-format on

}

void refreshOffice()
{
    if (!File::exists(WinFileName()))
        return;
    const ReadingTogether once;
    for (const OfficeSection &section : officeSections)
        section.load();
}

bool isDataServer(const QString &folder)
{
    return !folder.isEmpty() && File::exists(folder + "Win.dt");
}

bool mayShareIn(const QString &folder)
{
    const Sharing sharing = trySharing(folder);
    if (sharing == Sharing::Works)
        return true;
    const QString lack = sharing == Sharing::KeepsLocks
                             ? "このフォルダでは、ほかの端末がロックに気づきません。\r同時に使うとデータを失います。"
                             : "このフォルダには、ファイルを安全に書き込めません。";
    return askYesNo(lack + "\r共有フォルダのマウントを確かめてください。\rそれでも使いますか",
                    Msg::Exclamation + Msg::SecondDefault, "データサーバ");
}

bool useDataServer(const QString &folder)
try {
    const OnError report;
    if (!isDataServer(folder)) {
        File::copy(NameFileName(), folder + "Win.dt");
        basBrisk::forgetCopiedServerIn(folder + "Win.dt"); // That note is this station's.
    }
    folders.NetPath = folder;
    folders.DataReady = true;
    return true;
}
catch (const Leave &) {
    return false;
}

// Somebody may have moved the price list before. The index comes last, since it makes the others a price list.
static QStringList priceFiles(const QString &newFolder)
{
    const QString index = "Price.dt";
    if (File::exists(newFolder + index))
        return {};
    QStringList files = Folder::list(folders.NetPath + "Pr*.dt");
    files.removeIf([&](const QString &file) { return file.compare(index, Qt::CaseInsensitive) == 0; });
    return files += index;
}

// "Win.dt" comes last: without it the new folder is no server yet. With "Backups.dt", each station's backup goes on.
static QStringList serverFiles(const QString &newFolder)
{
    QStringList files = QStringList{"Member.dt", "Fiorgn.mit", "Fborgn.mit", "Backups.dt"} + priceFiles(newFolder);
    for (const ChergeRec &member : members.ChergeTable.mid(1)) {
        const QString number = QString::number(member.Number), &stamp = member.StampFile;
        files += {"Win" + number + ".dt", "Dic" + number + ".dt"};
        if (!stamp.isEmpty() && !stamp.contains(':') && !stamp.contains("..") && !stamp.startsWith('\\'))
            files.append(stamp);
    }
    files.removeDuplicates();
    files.removeIf([](const QString &file) { return !File::exists(folders.NetPath + file); });
    return files += "Win.dt";
}

bool moveDataServer(const QString &folder)
{
    struct Copy {
        QString path;
        std::optional<QByteArray> before;
    };
    QList<Copy> copies;
    const QStringList files = serverFiles(folder);
    for (const QString &file : files) {
        Copy copy{folder + file, {}};
        const int error = tried([&] {
            if (File::exists(copy.path))
                copy.before = File::content(copy.path);
            Folder::makeAll(FolderPart(copy.path));
            File::copy(folders.NetPath + file, copy.path);
        });
        if (!error) {
            copies.append(copy);
            continue;
        }
        for (const Copy &made : copies)
            tried([&] { made.before ? File::replace(made.path, *made.before) : File::remove(made.path); });
        return false;
    }
    basBrisk::removeSign(folder);
    const QString old = std::exchange(folders.NetPath, folder);
    tried([&] { basBrisk::leaveSign(old, folder); });
    for (const QString &file : files)
        tried([&] { File::remove(old + file); });
    return true;
}

bool dropDataServer()
try {
    const OnError report;
    QStringList shared;
    for (const auto &[name, owner, load] : officeSections)
        for (int book = 0; book <= (owner == OfficeSection::EachBook ? books.BookMax : 0); ++book)
            shared.append(book ? QString("%1(%2)").arg(name).arg(book) : name);
    for (const QString &section : shared) {
        QStringList values;
        if (Exload(folders.NetPath + "Win.dt", section, values) < 0)
            continue;
        exSave(NameFileName(), section, values);
        QStringList kept;
        Exload(NameFileName(), section, kept);
        if (withoutEmptyEnd(kept) != withoutEmptyEnd(values))
            return false;
    }
    File::remove(folders.NetPath + "Win.dt");
    folders.NetPath.clear();
    folders.DataReady = false;
    members.LastNum = 0;
    return true;
}
catch (const Leave &) {
    return false;
}

static void loadCompatibility()
{
    QStringList flag;
    Exload(WinFileName(), "GOKAN", flag);
    flag = withoutEmptyEnd(flag);
    if (flag.size() == 1 && (flag[0].compare("False", Qt::CaseInsensitive) == 0 || flag[0] == "0"))
        company.DosCompat = false;
    else if (flag.size() != 1 && !company.DosCompat)
        exChange(QString(WinFileName()), "GOKAN", [](QStringList &stored) { stored = {"False"}; });
}

static void loadBooks()
{
    QStringList names;
    constexpr int most = 6; // Behind them the old files have other things.
    Exload(WinFileName(), "別会社", names);
    int last = int(withoutEmptyEnd(names).size()) - 1;
    if (last >= most)
        for (last = most - 1; last > 0 && names[last].isEmpty();)
            --last;
    if (last < 1)
        return;
    books.BookTable.resize(std::max<qsizetype>(books.BookTable.size(), last + 1));
    books.BookMax = last;
    for (int i = 0; i <= last; ++i)
        books.BookTable[i] = newBook(i, names[i]);
}

void loadServerSettings()
{
    if (!basBrisk::isServerStuck() && isDataServer(folders.NetPath)) // It may be away.
        loadCompatibility();
    loadBooks();
    refreshOffice();
}

}
