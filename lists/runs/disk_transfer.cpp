#include "disk_transfer.h"

#include "document/file/approvals.h"
#include "shell/core/folders.h"
#include "shell/files/file_names.h"

#include <QCryptographicHash>
#include <QSet>

static constexpr qsizetype halfOfIdentity = 8;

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

// It names the document that was copied and the state that this was in, so both are known when the disk comes again.
QUuid DiskTransfer::arrivalOf(const QByteArray &file) const
{
    const auto digest = [](const QByteArray &data) {
        return QCryptographicHash::hash(data, QCryptographicHash::Sha1).first(halfOfIdentity);
    };
    const auto identity = FileHead::identity(file);
    const QByteArray origin = identity ? identity->toRfc4122() : file;
    const BookPlace &place = book.place();
    return QUuid::fromRfc4122(digest(QByteArray::number(int(place.wk)) + char('0' + place.BS) + origin) + digest(file));
}

DiskTransfer::Ending DiskTransfer::look(const ListProgress &goOn)
{
    const bool hasList = !source.isOlderDisk && Folder::exists(source.place.kindFolder);
    if (hasList && Book(source.place).shelf().isOutOfReach(1))
        return Ending::OldFolderAway;
    const auto found = step([this] { return std::optional(source.isOlderDisk ? onOlderDisk() : listed()); });
    if (!found)
        return Ending::Failed;
    documents = *found;
    if (!source.isOlderDisk && documents.isEmpty())
        return Ending::Empty;

    const ListImage list = book.read().image();
    const Shelf::Inventory here = book.shelf().inventory();
    const int all = list.count() + int(documents.size());
    QHash<QUuid, QString> present;
    QSet<QByteArray> origins;
    int done = 0;
    for (int index = 1; index <= list.count(); ++index) {
        if (!goOn(++done, all))
            return Ending::Stopped;
        if (const auto files = here.find(list.number(index)); files != here.end())
            tried([&] {
                const QString path = files->second.coverFile();
                const auto stored = FileHead::readIdentity(path);
                const QUuid identity = stored ? *stored : arrivalOf(File::content(path));
                present.insert(identity, path);
                origins.insert(identity.toRfc4122().first(halfOfIdentity));
            });
    }
    for (Document &document : documents) {
        if (!goOn(++done, all))
            return Ending::Stopped;
        tried([&] {
            const QByteArray file = File::content(document.files.coverFile());
            const QUuid arrival = arrivalOf(file);
            const QString twin = present.value(FileHead::identity(file).value_or(QUuid()));
            if (present.contains(arrival) || (!twin.isEmpty() && File::content(twin) == file))
                document.state = Document::Known;
            else if (!twin.isEmpty() || origins.contains(arrival.toRfc4122().first(halfOfIdentity)))
                document.state = Document::Changed;
        });
    }
    return Ending::Completed;
}

DiskTransfer::Ending DiskTransfer::run(Choice wanted, const ListProgress &goOn)
{
    choice = wanted;
    if (choice == Choice::New)
        documents.removeIf([](const Document &document) { return document.state == Document::Known; });
    for (int done = 0; const Document &document : documents) {
        currentBase = document.files.base;
        switch (bring(document)) {
        case ListOutcome::Done: break;
        case ListOutcome::Taken: failures.append(document.number); break;
        case ListOutcome::Full: return Ending::Full;
        case ListOutcome::Damaged: return Ending::Damaged;
        case ListOutcome::Failed:
        case ListOutcome::Gone:
        case ListOutcome::Locked:
        case ListOutcome::Refused:
        case ListOutcome::Approved:
        case ListOutcome::Away: return Ending::Failed;
        }
        if (!goOn(++done, int(documents.size())) && done < documents.size())
            return Ending::Stopped;
    }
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
ListOutcome DiskTransfer::bring(const Document &document)
{
    int arrival = 0;
    const ListOutcome outcome = book.add([&](int next, const Shelf &shelf, FileMoves &moves) {
        const int number = source.isOlderDisk ? next : std::max(next, document.number);
        arrival = number;
        std::optional<PickEntry> entry;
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
    if (outcome == ListOutcome::Done && document.state == Document::Changed)
        newer.append(arrival);
    return outcome;
}

void DiskTransfer::copyCover(const QString &from, const QString &to, FileMoves &moves) const
{
    QByteArray file = File::content(from);
    const QUuid identity = choice == Choice::New ? arrivalOf(file) : QUuid::createUuid();
    dropStampsOfStrangers(file, source.members);
    FileHead::putIdentity(file, identity);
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

static QString pathFor(const BookPlace &destination)
{
    return destination.listPath(".TRN");
}

TransferRecord::TransferRecord(const BookPlace &destination)
    : file(File::binary(pathFor(destination), File::WriteAlone))
{}

TransferRecord::~TransferRecord()
{
    const QString path = file.path();
    tried([this] { file.close(); });
    tried([&] { File::remove(path); });
}

bool TransferRecord::isInUse(const BookPlace &destination)
{
    return tried([&] { File::binary(pathFor(destination), File::Change); }) == Err::Locked;
}
