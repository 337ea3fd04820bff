#include "shelf.h"

#include "document/file/approvals.h"
#include "document/file/block_file.h"
#include "document/file/cover_titles.h"
#include "platform/values/sjis.h"
#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/files/file_names.h"

#include <QRegularExpression>

using namespace basQuillon;

namespace {

QString lastFolder(const QString &path)
{
    return path.section(u'\\', -1, -1, QString::SectionSkipEmpty) + '\\';
}

// Another station may know the same disk under another letter, so the folder beside the data goes first.
QString resolved(const QString &stored, const QString &dataFolder)
{
    if (stored.isEmpty())
        return {};
    const QString beside = dataFolder + lastFolder(stored);
    const bool isShortForm = AddSlash(stored) == lastFolder(stored) && !stored.contains(u':');
    return isShortForm || Folder::exists(beside) ? beside : AddSlash(stored);
}

QString backUpName(const QString &base, const QString &extension)
{
    return base + (extension.compare(".mit", Qt::CaseInsensitive) == 0 ? QString() : extension) + ".bak";
}

void setAside(const QString &base, FileMoves &moves)
{
    for (const char *extension : {".mit", ".fc", ".dt"})
        moves.putAside(base + extension, backUpName(base, extension));
}

void renameExisting(const QString &from, const QString &to, FileMoves &moves)
{
    if (File::exists(from))
        moves.rename(from, to);
}

QString passingName(int from, int to)
{
    return QString("SWAP%1-%2").arg(from).arg(to);
}

}

BookPlace BookPlace::own(DocumentKind kind, int book)
{
    return {folders.DataPath, basEstimate::KindPath(kind), kind, book};
}

BookPlace BookPlace::below(const QString &dataFolder, DocumentKind kind, int book)
{
    return {dataFolder, dataFolder + (kind == DocumentKind::Estimate ? "est\\" : "bil\\"), kind, book};
}

QString BookPlace::listPath(const QString &ListExt) const
{
    QString suffix = books.BookTable.value(BS, newBook(BS)).extension;
    if (suffix.endsWith(".mit", Qt::CaseInsensitive))
        suffix.chop(4);
    return kindFolder + books.KindTable.value(int(wk)).listName + suffix + ListExt;
}

bool BookPlace::isSame(const BookPlace &other) const
{
    return wk == other.wk && BS == other.BS &&
           (kindFolder == other.kindFolder || Folder::same(kindFolder, other.kindFolder));
}

std::optional<DocumentFiles> DocumentFiles::at(const QString &base)
{
    if (File::exists(base + ".mit"))
        return DocumentFiles{base};
    if (File::exists(base + ".fc"))
        return pair(base);
    return {};
}

bool DocumentFiles::isApproved() const
{
    return ::isApproved(Approvals::in(File::binary(coverFile(), File::Read).get(1, BlockFile::headSize)).permits);
}

bool DocumentFiles::isWritable() const
{
    return tried([this] { File::output(coverFile()); }) == 0;
}

Shelf::Shelf(BookPlace place, const PickHeader &header)
    : book(std::move(place)), oldFolder(resolved(header.OldFolder, book.dataFolder)), oldLast(header.OldLast)
{}

QString Shelf::storedForm(const QString &folder) const
{
    return Sjis::length(folder) <= ListFile::oldFolderWidth ? folder : lastFolder(folder);
}

std::optional<DocumentFiles> Shelf::find(int number) const
{
    for (const QString &folder : foldersFor(number))
        if (const auto files = DocumentFiles::at(baseIn(folder, QString::number(number))))
            return files;
    return {};
}

bool Shelf::isOutOfReach(int number) const
{
    return number <= oldLast && !oldFolder.isEmpty() && !Folder::exists(oldFolder);
}

QStringList Shelf::findDeleted(int number) const
{
    QStringList found;
    for (const QString &folder : foldersFor(number))
        if (const QString deleted = baseIn(folder, QString::number(number)) + ".del"; File::exists(deleted))
            found.append(deleted);
    return found;
}

Shelf::Inventory Shelf::inventory() const
{
    Inventory all = inventoryOf(book.kindFolder);
    for (const auto &[number, files] : inventoryOf(oldFolder))
        if (number <= oldLast || !all.contains(number))
            all[number] = files;
    return all;
}

// The names are kept as the folder spells them, so that each file is found at the first try.
Shelf::Inventory Shelf::inventoryOf(const QString &folder) const
{
    Inventory found;
    if (folder.isEmpty() || (folder == oldFolder && !Folder::exists(folder)))
        return found;
    const QString letters = prefix();
    for (const QString &name : Folder::list(folder + letters + '*')) {
        const qsizetype dot = name.indexOf(u'.');
        const QString digits = name.left(dot).mid(letters.size());
        const QString extension = name.mid(dot);
        const int number = digits.toInt();
        if (dot < 0 || number < 1 || number > PickEntry::highestNumber || digits != QString::number(number))
            continue;
        const QString base = folder + name.left(dot);
        if (extension.compare(".mit", Qt::CaseInsensitive) == 0)
            found[number] = {base, extension, extension};
        else if (extension.compare(".fc", Qt::CaseInsensitive) == 0)
            found.try_emplace(number, DocumentFiles{base, extension, ".dt"});
    }
    return found;
}

void Shelf::makeRoom(int number, FileMoves &moves) const
{
    for (const QString &folder : foldersFor(number))
        setAside(baseIn(folder, QString::number(number)), moves);
}

void Shelf::takeChart(const QString &source, int number, FileMoves &moves) const
{
    if (!File::exists(source))
        return;
    moves.putAside(chart(number), chart(number).chopped(4) + ".bak");
    moves.copy(source, chart(number));
}

void Shelf::setOut(int first, int second, Exchanged what, FileMoves &moves) const
{
    for (const auto &[from, to] : {std::pair(first, second), {second, first}}) {
        const QString name = passingName(from, to);
        if (what == Exchanged::Charts)
            renameExisting(chart(from), book.kindFolder + "PE" + name + ".mit", moves);
        else if (const auto files = find(from))
            for (const char *extension : {".fc", ".dt", ".mit"})
                renameExisting(files->base + extension, baseIn(book.kindFolder, name) + extension, moves);
    }
}

void Shelf::setOut(int number, const QByteArray &cover, FileMoves &moves) const
{
    moves.write(baseIn(book.kindFolder, passingName(0, number)) + ".mit", cover);
}

void Shelf::arrive(Way way, QStringList &arrived) const
{
    static const QRegularExpression passing(R"(^([A-Z]+)SWAP(\d+)-(\d+)(\.\w+)$)",
                                            QRegularExpression::CaseInsensitiveOption);
    int error = 0;
    for (const QString &name : Folder::list(book.kindFolder + "*SWAP*-*")) {
        const QRegularExpressionMatch parts = passing.match(name);
        const int number = parts.captured(way == Way::On ? 3 : 2).toInt();
        const bool isDocument = parts.captured(1).compare(prefix(), Qt::CaseInsensitive) == 0;
        const bool isChart = hasCharts() && parts.captured(1) == "PE";
        if (!isDocument && !isChart)
            continue;
        const int failed = tried([&] {
            if (parts.captured(2) != "0") {
                const QString target = isDocument ? takeFileName(number) + parts.captured(4) : chart(number);
                File::rename(book.kindFolder + name, target);
                return arrived.append(target);
            }
            if (const auto former = find(number)) { // There is none on the way back.
                File::replace(former->coverFile(), File::content(book.kindFolder + name));
                arrived.append(former->coverFile());
            }
            File::remove(book.kindFolder + name);
        });
        error = error ? error : failed;
    }
    if (error)
        fail(error);
}

// The details of a pair are in both folders while its cover moves, so that it opens whenever this is cut short.
QStringList Shelf::move(int number, const QString &folder) const
{
    const auto files = find(number);
    const QString target = baseIn(folder, QString::number(number));
    if (!files || files->base == target || Folder::same(FolderPart(files->base), folder))
        return {};
    const bool hasDetails = files->isPair() && File::exists(files->detailFile());
    FileMoves moves;
    setAside(target, moves);
    if (hasDetails)
        moves.copy(files->detailFile(), target + files->xd);
    moves.rename(files->coverFile(), target + files->xf);
    if (hasDetails)
        File::remove(files->detailFile());
    return moves.keep();
}

QStringList Shelf::foldersFor(int number) const
{
    if (oldFolder.isEmpty())
        return {book.kindFolder};
    if (number > 0 && number <= oldLast)
        return {oldFolder, book.kindFolder};
    return {book.kindFolder, oldFolder};
}

QString Shelf::prefix() const
{
    return books.BookTable.value(book.BS, newBook(book.BS)).letter + books.KindTable.value(int(book.wk)).letter;
}
