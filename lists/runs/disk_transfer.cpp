#include "disk_transfer.h"

#include "document/file/approvals.h"
#include "shell/core/folders.h"
#include "shell/files/file_names.h"
#include "shell/members/moved_server.h"

#include <algorithm>

std::optional<TransferSource> TransferSource::on(const QString &drive, DocumentKind kind, int book)
{
    const QString root = drive.left(2) + '\\';
    const QString programFolder = basQuillon::AddSlash(drive.left(2) + folders.ProgFolder);
    for (const QString &data : {programFolder + "DATA\\", root + "EST\\DATA\\"})
        if (File::exists(data + "EST\\file.mit"))
            return TransferSource{BookPlace::below(data, kind, book)};
    if (const QString all = root + "EST\\"; File::exists(all + "file.mit"))
        return TransferSource{{all, all, kind, book}};
    if (File::exists(root + "file") || File::exists(root + "file.bas"))
        return TransferSource{.place = {root, root, kind, book}, .isOlderDisk = true};
    return {};
}

DiskTransfer::DiskTransfer(TransferSource from, Book &destination, Book::Charts withCharts)
    : source(std::move(from)), book(destination), charts(withCharts)
{}

bool DiskTransfer::hasStopped(const TransferRecord &record) const
{
    return record.last().arrival > 0 && record.last().BS == source.place.BS &&
           record.last().source.compare(source.place.kindFolder, Qt::CaseInsensitive) == 0;
}

// The last one was noted before it came, so the list says whether it has.
bool DiskTransfer::hasCome(const Document &document, const TransferRecord::Step &last) const
{
    return document.number < last.number || (document.number == last.number && book.find({last.arrival}));
}

DiskTransfer::Ending DiskTransfer::run(TransferRecord &record, Begin begin, const ListProgress &goOn)
{
    const bool hasList = !source.isOlderDisk && Folder::exists(source.place.kindFolder);
    if (hasList && Book(source.place).shelf().isOutOfReach(1))
        return Ending::OldFolderAway;
    auto documents = step([this] { return std::optional(source.isOlderDisk ? onOlderDisk() : listed()); });
    if (!documents)
        return Ending::Failed;
    if (!source.isOlderDisk && documents->isEmpty())
        return Ending::Empty;
    if (begin == Begin::WhereItStopped)
        documents->removeIf([this, last = record.last()](const Document &each) { return hasCome(each, last); });
    membersThere = basBrisk::membersIn(source.place.dataFolder);
    for (int done = 0; const Document &document : *documents) {
        currentBase = document.files.base;
        switch (bring(document, record)) {
        case ListOutcome::Done: break;
        case ListOutcome::Taken: failures.append(document.number); break;
        case ListOutcome::Full: return Ending::Full;
        case ListOutcome::Damaged: return Ending::Damaged;
        default: return Ending::Failed;
        }
        if (!goOn(++done, int(documents->size())) && done < documents->size())
            return Ending::Stopped;
    }
    record.clear();
    return Ending::Completed;
}

QList<DiskTransfer::Document> DiskTransfer::listed() const
{
    QList<Document> documents;
    if (!Folder::exists(source.place.kindFolder))
        return documents;
    const ListImage list = Book(source.place).read().image();
    const Shelf::Inventory present = Shelf(source.place, list.header()).inventory();
    for (int index = 1; index <= list.count(); ++index)
        if (const auto files = present.find(list.number(index)); files != present.end())
            documents.append({files->first, files->second});
    return documents;
}

QList<DiskTransfer::Document> DiskTransfer::onOlderDisk() const
{
    constexpr int gap = 100;
    QList<Document> documents;
    for (int number = 0, misses = 0; misses < gap; ++number) {
        const auto files = DocumentFiles::pair(source.place.kindFolder + "Mi" + QString::number(number));
        misses = File::exists(files.coverFile()) ? 0 : misses + 1;
        if (misses == 0)
            documents.append({number, files});
    }
    return documents;
}

// A document that cannot be read or copied gets no entry, and the others still come.
ListOutcome DiskTransfer::bring(const Document &document, TransferRecord &record)
{
    return book.add([&](int next, const Shelf &shelf, FileMoves &moves) {
        const int number = source.isOlderDisk ? next : std::max(next, document.number);
        std::optional<PickEntry> entry;
        record.note({source.place.kindFolder, source.place.BS, document.number, number});
        tried([&] {
            const auto cover = document.files.cover();
            if (!cover)
                return;
            copyFiles(document, number, shelf, moves);
            entry = EntryRules::entryOf(book.place().wk, number, *cover);
            entry->site = false;
        });
        return entry;
    });
}

void DiskTransfer::copyCover(const QString &from, const QString &to, FileMoves &moves) const
{
    QByteArray file = File::content(from);
    dropStampsOfStrangers(file, membersThere);
    FileHead::putIdentity(file, QUuid::createUuid());
    moves.write(to, file);
}

void DiskTransfer::copyFiles(const Document &document, int number, const Shelf &shelf, FileMoves &moves) const
{
    const DocumentFiles &files = document.files;
    const QString base = shelf.takeFileName(number);
    shelf.makeRoom(number, moves);
    if (files.isPair() && File::exists(files.detailFile()))
        moves.copy(files.detailFile(), base + ".dt");
    copyCover(files.coverFile(), base + (files.isPair() ? ".fc" : ".mit"), moves);

    const Shelf origin(source.place, {});
    if (charts == Book::Charts::Follow && !source.isOlderDisk && origin.hasCharts() && shelf.hasCharts())
        tried([&] { shelf.takeChart(origin.chart(document.number), number, moves); });
}
