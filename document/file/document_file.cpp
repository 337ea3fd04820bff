#include "document_file.h"

#include "file_head.h"
#include "put_aside.h"
#include "records.h"
#include "sheet_text.h"
#include "sheet_writer.h"
#include "working_copy.h"
#include "document/data/clsEstimate.h"
#include "document/pricing/tax.h"
#include "platform/files/file.h"
#include "platform/forms/termination.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/error_log.h"
#include "shell/files/stuck_server.h"
#include "shell/members/absent_server.h"
#include "shell/members/server_watch.h"

#include <algorithm>
#include <QScopedValueRollback>
#include <QScopeGuard>

// Opening

void DocumentFile::locate(const QString &path)
{
    EstFile = path;
    const bool isPair = !File::exists(path + ".mit") && File::exists(path + ".fc");
    xd = isPair ? ".dt" : ".mit";
    xf = isPair ? ".fc" : ".mit";
}

void DocumentFile::becomeNew()
{
    identity = {};
    known.reset();
    knownHome.reset();
}

void DocumentFile::putIdentity(QByteArray &file)
{
    if (!identity)
        identity = QUuid::createUuid();
    FileHead::putIdentity(file, *identity, members.ChergeNum);
}

// Without an identity its content has to do. A copy has the same, so the document has only moved if something else took
// its place. Where it was it may have got one meanwhile, from somebody who has stamped it.
bool DocumentFile::isStoredIn(const DocumentPaths &other) const
{
    const std::optional<Fingerprint> &last = HomeFile.isEmpty() ? known : knownHome;
    if (!last)
        return false;
    const auto found = FileHead::readIdentity(other.cover);
    if (last->identity)
        return found == last->identity;
    const QString place = home() + xf;
    const bool isAtPlace = other.cover.compare(place, Qt::CaseInsensitive) == 0;
    return (!found || isAtPlace) && File::exists(place) && Fingerprint::of(other.read()).content == last->content;
}

bool DocumentFile::isFollowedBy(const DocumentPaths &other) const
{
    const QString place = home() + xf;
    const auto cover =
        !identity && other.cover.compare(place, Qt::CaseInsensitive) == 0 ? FileHead::FaceRead(place) : std::nullopt;
    return cover && cover->fields.value(Cover::Name) == document.cover.Face[Cover::Name];
}

static const QString advice = "\r各種構成のバックアップから復元してください。";

int DocumentFile::FaceGet()
try {
    const OnError report{Answer::Report, Where("clsEstimate", "FaceGet")};
    DocumentFlags &flags = document.flags;
    const bool wasLocked = std::exchange(flags.Locked, true); // What was not read must not be written,
    hold(BlockFile());                                        // nor what was read before be shown for it.
    oldSheets.hold({});
    known.reset();
    const FileImage image = paths().read();
    const QByteArray &file = image.cover;
    dgOldStyle = recordIn<EstHeader>(file).mark != EstHeader::usualMark;
    flags.Locked = wasLocked;
    const bool hasCover = dgOldStyle || !FileHead::coverFields(file).isEmpty();
    if (!hasCover || !(OldFile::isOld(file) ? openOld(image) : openBlocks(file))) {
        flags.Locked = true;
        tell("この" + flags.estTitle + "は読込みできない形式です。" + advice, "データ破損", Messages::Critical);
        return 0;
    }
    known = Fingerprint::of(image);
    identity = known->identity;
    knownPath = EstFile;
    const int version = FileHead::FaceGet(document, file);
    notePayments();
    if (document.ex > 0 && document.flags.GFLAG != FileState::Damaged)
        reportLostParts(file);
    return version;
}
catch (const Leave &) {
    document.flags.Locked = true;
    return 0;
}

bool DocumentFile::openBlocks(const QByteArray &file)
{
    const int sizeClass = recordIn<EstHeader>(file).ex;
    if (!BlockFile::valid(sizeClass))
        return false;
    document.ex = sizeClass;
    hold(BlockFile(sizeClass, file));
    if (!SheetText::claim(stored))
        reportDamage("ファットが破損している可能性があります。");
    return true;
}

bool DocumentFile::openOld(const FileImage &image)
{
    const auto file = OldFile::of(image);
    if (!file)
        return false;
    document.ex = 0;
    stored.head = file->head.leftJustified(BlockFile::headSize, 0);
    oldSheets.hold(file->items);
    if (const auto item = std::ranges::find_if(file->items, &OldFile::Item::isDamaged); item != file->items.end())
        reportDamage("この" + document.flags.estTitle + "の" + OldSheets::textOf(item->name) + "は一部破損しています");
    return true;
}

// It has a cover, and perhaps the empty table of its blocks.
static bool isNew(const QByteArray &file)
{
    const auto cover = FileHead::coverIn(file);
    if (!cover || cover->rawSums != BySide<Money>() || !BlockFile::valid(cover->ex))
        return false;
    return file.size() <= BlockFile::headSize || file.size() == BlockFile(cover->ex).bytes().size();
}

// There are none if its chains run into each other.
static std::optional<BlockFile> blocksOf(const QByteArray &file)
{
    const int sizeClass = recordIn<EstHeader>(file).ex;
    if (!BlockFile::valid(sizeClass))
        return {};
    BlockFile blocks(sizeClass, file);
    return SheetText::claim(blocks) ? std::optional(blocks) : std::nullopt;
}

bool DocumentFile::isWhole(const FileImage &image)
{
    if (OldFile::isOld(image.cover)) {
        const auto file = OldFile::of(image);
        return file && std::ranges::none_of(file->items, &OldFile::Item::isDamaged);
    }
    const auto blocks = blocksOf(image.cover);
    const QByteArray breakdown = blocks ? blocks->read(0) : QByteArray();
    return blocks && (isNew(image.cover) ||
                      (SheetText::isWhole(breakdown) && SheetText::areWhole(*blocks, SheetText::links(breakdown))));
}

QByteArray DocumentFile::withoutRemains(const QByteArray &file)
{
    const auto blocks = OldFile::isOld(file) ? std::nullopt : blocksOf(file);
    return blocks ? SheetText::withoutRemains(*blocks).bytes() : file;
}

// What can still be read is shown, but the file stays as it is.
void DocumentFile::reportDamage(const QString &text)
{
    DocumentFlags &flags = document.flags;
    flags.GFLAG = FileState::Damaged;
    if (flags.noMsg)
        return;
    flags.Locked = true;
    tell(text + "\rこの" + flags.estTitle + "は修正できません。" + advice, "データ破損", Messages::Critical);
}

// A sheet below the breakdown that lost a part stays closed, and the line above it keeps its price.
void DocumentFile::reportLostParts(const QByteArray &file)
{
    const QString name = "この" + document.flags.estTitle + "「" + document.cover.Face[Cover::Name] + "」";
    const QByteArray breakdown = stored.read(0);
    if (!SheetText::isWhole(breakdown) && !isNew(file))
        reportDamage(name + "の内訳書は一部破損しています。");
    else if (!SheetText::areWhole(stored, SheetText::links(breakdown)))
        tell(name + "の明細書は一部破損しています。\r破損した明細書は開けません。印刷と複写もできません。" + advice,
             "データ破損");
}

void DocumentFile::FaceR()
{
    FileHead::FaceR(document, stored.head);
}

void DocumentFile::FatClear()
{
    BlockFile empty(BlockFile::valid(document.ex) ? document.ex : 1);
    if (std::exchange(knownPath, EstFile) == EstFile)
        empty.head = stored.head;
    else
        known.reset(), identity = {};
    hold(std::move(empty));
    oldSheets.hold({});
}

void DocumentFile::ItemGet()
{
    clsEstData &items = document.estm(0);
    items.estEX(document.ex);
    const QScopedValueRollback reading(items.unCalc, true);
    items.missing = !read(items);
    items.dirty = false;
    if (dgOldStyle) // Its cover has no field for the total.
        document.coverView->taxAdjust();
}

void DocumentFile::reload(int sheet, Conversion conversion)
{
    if (document.ex == 0)
        oldSheets.reload(sheet, conversion);
}

bool DocumentFile::read(clsEstData &sheet)
{
    if (document.ex == 0) {
        oldSheets.read(sheet);
        return true;
    }
    const int level = sheet.mLebel(), block = level == 0 ? 0 : sheet.hSec(level);
    if (level == 0 && stored.size() == 0 && document.flags.GFLAG != FileState::Damaged) { // a new document
        sheet.raw().numEnd(1);
        return true;
    }
    const QByteArray text = stored.read(block);
    // Two lines may lead to one sheet; from now on each has its own. Damage can repeat sheets without end.
    const int reader = readers.value(block, -1);
    const clsEstData *const first =
        reader > 0 && reader != sheet.id && reader <= document.UboundEstm() ? &document.estm(reader) : nullptr;
    const bool isRepeated = first && !first->NonUse() && first->hSec(first->mLebel()) == block;
    if (isRepeated && (repeated += text.size()) > stored.size())
        return false;
    if (!SheetText::read(sheet, text)) {
        if (level == 0) // The document is read-only, and this is where the rest was.
            sheet.raw().setData(sheet.numEnd() + 1, DataColumn::Name, Side::Estimate, "◆◆◆データ不良◆◆◆");
        return false;
    }
    if (isRepeated || !stored.isUsed(block))
        sheet.hSec(level, 0);
    else if (block > 0 && block < readers.size())
        readers[block] = sheet.id;
    sheet.ReNumber();
    return true;
}

void DocumentFile::hold(BlockFile file)
{
    stored = std::move(file);
    repeated = 0;
    readers.fill(-1, stored.entries());
    for (const clsEstData &sheet : document.sheetsInMemory())
        if (const int block = sheet.hSec(sheet.mLebel()); block > 0 && block < readers.size())
            readers[block] = sheet.id;
}

bool DocumentFile::isWhole() const
{
    const bool isUnread = document.flags.Locked && !known;
    return !isUnread && document.flags.GFLAG != FileState::Damaged &&
           (document.ex == 0 || SheetWriter(document, stored).isWhole());
}

QString DocumentFile::DataFree() const
{
    if (document.ex == 0 || document.ex > 10)
        return "合計";
    return format(stored.freeBlocks() / 256.0, R"(合計 \(##0.0%\f\r\e\e\))");
}

// Saving

bool DocumentFile::isChanged() const
{
    const QList<Permit> &stamps = document.cover.permits; // There are none before the settings are read.
    const bool hasNewStamps =
        known && !stamps.isEmpty() && Approvals{known->approvals.issueDate, stamps} != known->approvals;
    return hasNewStamps || change() == Change::Text;
}

bool DocumentFile::isBehind() const
{
    const FileImage found = DocumentPaths{home() + xf, home() + xd}.read();
    return (HomeFile.isEmpty() ? known : knownHome) != Fingerprint::of(found) ||
           FileHead::sheetSettings(found.cover) != FileHead::sheetSettings(stored.head);
}

static Where saving(const QString &path)
{
    return Where("clsEstimate", qUtf8Printable("DataPut (" + path + ')'));
}

Result DocumentFile::DataPut()
try {
    const OnError report{Answer::Report, saving(EstFile + xd)};
    const auto lock = document.WaitForSaving(EditingLock::Saving);
    if (!lock)
        return refuse(toldUse(lock.reason()));
    if (document.flags.Locked && !(findAgain && isChanged()))
        return refuse("読取専用のため");
    if (document.flags.Locked && !findAgain({}))
        return Result::Failed;
    if (document.flags.GFLAG == FileState::Damaged)
        return refuse("データが破損しているため");
    if (!document.flags.noMsg && !isWithinReach() && basBrisk::serverHangs()) {
        if (!Unattended::now()) // Waiting for it would hold all that is open here.
            basBrisk::tellServerMissing();
        return Result::Failed;
    }
    const QScopedValueRollback filing(document.flags.FilingMsg, QString("保存中..."));
    backUp();
    const Result result = save(Extent::Full);
    if (document.delayed.showTotals) // Their caption tells how much of the file is free.
        document.delayed.showTotals();
    return result;
}
catch (const Leave &) {
    return Result::Failed;
}

bool DocumentFile::isWithinReach() const
{
    return !HomeFile.isEmpty() || basBrisk::isServerThere();
}

Result DocumentFile::autoSave()
try {
    if (!isChanged())
        return Result::Done;
    const OnError leave{Answer::Leave};
    const Unattended nobodyIsAsked;
    const auto lock = document.WaitForSaving(EditingLock::Saving);
    if (!lock || document.flags.Locked || document.flags.GFLAG == FileState::Damaged)
        return Result::Failed;
    if (!isSaved)
        backUp();
    return save(Extent::Automatic);
}
catch (const Leave &) {
    return Result::Failed;
}

Result DocumentFile::refuse(const QString &why) const
{
    tell(why + "保存できません。", "データ保存");
    return Result::Failed;
}

void DocumentFile::tell(const QString &text, const QString &caption, Messages::Icon icon) const
{
    if (!Unattended::now() && !document.flags.noMsg)
        document.messages->tell(text, caption, icon);
}

void DocumentFile::backUp() const
{
    const auto keep = [&](const QString &path, const QString &backup) {
        const bool isThere = File::exists(path);
        const bool isKept = isThere && tried([&] { File::copy(path, backup); }) == 0;
        if (isThere && !isKept)
            tell(backup + "に控えを作れません。保存は続けます。", "データ保存");
        return isKept;
    };
    const bool isKept = keep(EstFile + xd, folders.ProgPath + "Backup.mit"); // Else that one is another document.
    if (xf != xd) // The sheets of a pair are nothing without their breakdown.
        keep(EstFile + xf, folders.ProgPath + "Backup" + xf);
    else if (isKept && !isSaved && change() == Change::Text) // Whoever has written over a document wants it back.
        PutAside::keepFormer(folders.ProgPath + "Backup.mit", home());
}

Result DocumentFile::save(Extent extent)
{
    document.flags.Esc = false;
    document.messages->status(document.flags.FilingMsg);
    const QScopedValueRollback quiet(document.flags.EndlessNomsg, true);
    document.history.keepSoFar();
    const auto done = qScopeGuard([&] {
        document.history.settle();
        document.messages->progress({});
    });
    return document.ex == 0 ? saveOld(extent) : saveBlocks(extent);
}

Result DocumentFile::saveBlocks(Extent extent)
{
    DocumentFlags &flags = document.flags;
    const bool full = extent == Extent::Full;
    SheetWriter writer(document, stored);
    if (full)
        writer.freeUnreached();
    const QString before = QString::number(stored.sizeClass()), copy = EstFile + ".bk" + before;
    const bool fits = writer.write();
    if (!fits && (!full || !convert(writer, copy)))
        return Result::Failed;

    QByteArray &head = writer.file.head;
    const bool coverFits = putHead(head, extent);
    if (full)
        FileHead::FaceW(document, head);
    else
        FileHead::putSheetSettings(document, head);
    const auto write = [&](HeldFile &file) { file.replace(SheetText::withoutRemains(writer.file).bytes()); };
    if ((!coverFits && dgOldStyle) || !replaceFile(head, write))
        return Result::Failed;

    writer.take();
    document.ex = writer.file.sizeClass();
    if (full)
        document.rack.leaveFile();
    hold(std::move(writer.file));
    flags.FaceDirty = !coverFits;
    if (!fits) {
        flags.GFLAG = FileState::Sound;
        tell("形式転換は終了しました  形式転換前のデータは「" + EstFile + ".BK" + before + "｣で保存しています。",
             flags.estTitle, Messages::Information);
    }
    return coverFits ? Result::Done : Result::Failed;
}

Result DocumentFile::saveOld(Extent extent)
{
    OldFile next{.head = stored.head.left(OldFile::headSize), .items = oldSheets.written()};
    const bool coverFits = putHead(next.head, extent);
    // The oldest cover cannot stay as it is below the usual header.
    if ((!coverFits && dgOldStyle) || !replaceFile(next.head, [&](HeldFile &file) { file.replace(next); }))
        return Result::Failed;

    oldSheets.take(std::move(next.items));
    stored.head = next.head.leftJustified(BlockFile::headSize, 0);
    document.flags.FaceDirty = !coverFits;
    return coverFits ? Result::Done : Result::Failed;
}

bool DocumentFile::putHead(QByteArray &head, Extent extent) const
{
    FileHead::FacePut(document, head);
    QStringList fields = document.cover.Face;
    fields[Cover::Tax] = basEstimate::taxWithRate(company, document.cover);
    const int first = FileHead::firstWithoutRoom(fields);
    const QString question = "表紙ﾃﾞｰﾀの" + QString::number(first) +
                             "番目以降が書込みできません\r以降を削除しますか\r" + "「" + fields.value(first).left(20) +
                             "…」";
    if (first > 0 && (extent == Extent::Automatic || !document.messages->confirmLoss(question, "Quillon")))
        return false;
    FileHead::putFields(head, fields, first);
    FileHead::putUnasked(head, news.isReceivedEntered);
    return true;
}

// Stamps and the date of issue may come from several stations, as long as all of them saw the same text.
static bool isRivalled(const Fingerprint &found, const Fingerprint &known, bool changesText)
{
    const bool isSame = !known.identity || found.identity == known.identity;
    return !isSame || found.content != known.content ||
           (changesText && !found.approvals.stampsSince(known.approvals).isEmpty());
}

// A lock ends with its day, and does not keep a member from working at two stations. Nothing is held during the search
// and while the user thinks about the question, so the file is looked at again after them. The search may change the
// place, and what is expected there.
std::optional<HeldFile> DocumentFile::holdToReplace(const QString &place, const std::optional<Fingerprint> &expected,
                                                    Change change) const
{
    for (bool isSought = document.flags.noMsg || !findAgain;; isSought = true) {
        std::optional<Rival> rival;
        {
            HeldFile file({place + xf, place + xd});
            const QByteArray &cover = file.image().cover;
            if (!expected)
                return file;
            const Fingerprint found = cover.isEmpty() ? Fingerprint() : Fingerprint::of(file.image());
            if (!cover.isEmpty() && !isRivalled(found, *expected, change == Change::Text))
                return file;
            if (basBrisk::isStandIn(folders.DataPath)) // The share has dropped while the document was open.
                fail(Err::NoPath);
            if (cover.isEmpty() && isSought)
                return file;
            if (isSought)
                rival = {FileHead::writer(cover), found.approvals.stampsSince(expected->approvals)};
        }
        if (document.flags.noMsg || !findAgain || !findAgain(rival))
            return {};
    }
}

DocumentFile::Change DocumentFile::change() const
{
    return document.hasUnwrittenText() ? Change::Text : Change::Stamps;
}

// The new file takes the old one's place only when it stands whole on the disk.
bool DocumentFile::replaceFile(QByteArray &head, const std::function<void(HeldFile &)> &write)
try {
    Cover &cover = document.cover;
    for (;;) {
        std::optional<Approvals> written;
        QList<Permit> tooLate; // Somebody else had their slot first.
        const int error = tried([&] {
            auto file = holdToReplace(EstFile, known, change());
            if (!file)
                return;
            Approvals approvals{cover.issueDate, cover.permits};
            if (known && !file->image().cover.isEmpty()) {
                const QList<Permit> own = approvals.stampsSince(known->approvals);
                approvals = approvals.joined(known->approvals, Approvals::in(file->image().cover));
                tooLate = Approvals{{}, own}.stampsSince(approvals);
            }
            approvals.putInto(head);
            putIdentity(head);
            write(*file);
            known = Fingerprint::of(file->image());
            written = approvals;
        });
        if (written) {
            isSaved = true;
            notePayments();
            dgOldStyle = false;
            cover.permits = written->permits;
            if (std::exchange(cover.issueDate, written->issueDate) != written->issueDate)
                document.coverView->dateArrived();
        }
        if (!tooLate.isEmpty())
            document.messages->tell("同じ番号に先に別の承認印が押されたため、承認は保存されていません。\r"
                                    "別の番号でもう一度承認してください。",
                                    "承認");
        if (error == 0)
            return written.has_value();
        markAllChanged();
        if (!Unattended::now() && !document.flags.noMsg && basBrisk::isServerMissing()) {
            basBrisk::tellServerMissing();
            return false;
        }
        const QString question =
            "エラー発生:" + errorText(error) + " in " + EstFile + xd +
            "\r\nここでエラーが起きたとき無視して継続を押すとデータが回復できなくなることがあります\r\n保存を中止しますか";
        if (Unattended::now() || document.flags.noMsg || document.messages->confirm(question, "データ保存")) {
            basQuillon::ErrorSave("clsEstimate", "DataPut", error, __LINE__, errorText(error));
            return false;
        }
        if (ask(Error(error), __LINE__) != Answer::Retry)
            return false;
    }
}
catch (const Leave &) {
    return false;
}

void DocumentFile::notePayments()
{
    if (const Payments now = document.cover.payments(); !news.former.contains(now))
        news.former.append(now);
}

void DocumentFile::markAllChanged()
{
    for (clsEstData &sheet : document.sheetsInMemory())
        sheet.dirty = !sheet.missing;
    document.flags.FaceDirty = true;
}

// A full table of blocks: the sheets move into a file of the next class

bool DocumentFile::convert(SheetWriter &writer, const QString &copy)
{
    DocumentFlags &flags = document.flags;
    const QString &title = flags.estTitle;
    const auto fail = [&](const QString &text, Messages::Icon icon) {
        tell(text, title, icon);
        flags.GFLAG = FileState::Full;
        return false;
    };
    const QString caption = title + ' ' + document.cover.Face[Cover::Name];
    if (!Unattended::now() && !document.messages->confirm("データ領域がいっぱいになりました。\r形式転換しますか",
                                                          caption, Messages::Exclamation))
        return fail("形式転換をしない場合はデータの削除が必要です", Messages::Exclamation);

    return rewrite(writer, copy) || fail("形式転換に失敗しました。データの削除が必要です", Messages::Critical);
}

bool DocumentFile::rewrite(SheetWriter &writer, const QString &copy)
{
    const QScopedValueRollback filing(document.flags.FilingMsg, QString("形式転換中..."));
    document.messages->askToWait("形式転換を行いますのでお待ちください ");
    const auto done = qScopeGuard([&] { document.messages->askToWait({}); });
    if (!document.allSheets() || tried([&] { File::copy(EstFile + xf, copy); }) != 0)
        return false;
    for (int next = document.ex + 10; BlockFile::valid(next); next += 10) {
        writer.file = BlockFile(next);
        writer.file.head = stored.head;
        if (writer.write(SheetWriter::Sheets::All))
            return true;
    }
    return false;
}

// Settings alone

void DocumentFile::FaceW()
{
    if (document.flags.Locked || document.ex == 0)
        return;
    for (int attempt = 1; attempt <= 3; attempt++) {
        const int error = tried([&] {
            HeldFile file(paths());
            putSettings(file);
        });
        if (error == 0 || attempt == 3)
            return;
        tell(error == Err::NotReady ? "ディスクが用意されていません" : "索引に書込みできません",
             document.flags.estTitle + "書込み");
    }
}

// What another station has saved meanwhile keeps its own settings, since they say how its sheets are to be read. So
// does an approved document, whoever looks at it.
void DocumentFile::putSettings(HeldFile &file)
{
    if (file.image().cover.isEmpty())
        fail(Err::NoFile);
    if (OldFile::isOld(file.image().cover))
        return;
    const Fingerprint found = Fingerprint::of(file.image()), base = known.value_or(found);
    QByteArray head = file.image().cover.leftJustified(BlockFile::headSize, 0, true);
    const bool isAsKnown =
        found.content == base.content && FileHead::sheetSettings(head) == FileHead::sheetSettings(stored.head);
    if (isAsKnown && !isApproved(document.cover.permits + found.approvals.permits))
        FileHead::FaceW(document, head);
    const Approvals approvals =
        Approvals{base.approvals.issueDate, document.cover.permits}.joined(base.approvals, found.approvals);
    approvals.putInto(head);
    file.overwrite(EstSettings::position, head.mid(EstSettings::position - 1));

    if (isAsKnown)
        stored.head = head;
    if (known && found.approvals == base.approvals)
        known->approvals = approvals;
    // Of the settings, only approvals are worth the way home from a working copy.
    isSaved = isSaved || approvals != found.approvals;
}

// Working copy

void DocumentFile::setTempfile()
{
    HomeFile.clear();
    isSaved = false;
    if (!folders.RemoteUse || xd != ".mit" || xf != ".mit")
        return;
    WorkingCopy copy{.path = WorkingCopy::freePath(), .home = EstFile};
    const int error = tried([&] {
        File::copy(EstFile + ".mit", copy.path + ".mit");
        copy.before = File::content(copy.path + ".mit");
        copy.note();
    });
    if (error != 0)
        return copy.remove();
    knownHome = Fingerprint::of({copy.before, {}});
    HomeFile = std::exchange(EstFile, copy.path);
}

QList<WorkingCopy> DocumentFile::leftCopies() const
{
    QList<WorkingCopy> copies = xf == ".mit" ? WorkingCopy::all() : QList<WorkingCopy>();
    if (copies.isEmpty()) // Looking into the document may take a server's time.
        return {};
    std::optional<QUuid> own;
    tried([&] { own = FileHead::readIdentity(EstFile + xf); });
    copies.removeIf([&](const WorkingCopy &copy) {
        bool isLeft = false;
        tried([&] {
            isLeft = copy.isOf(home(), own) && copy.isChanged() && isWhole({File::content(copy.path + ".mit"), {}});
        });
        return !isLeft;
    });
    return copies;
}

void DocumentFile::goOnWith(const WorkingCopy &left)
{
    if (HomeFile.isEmpty())
        HomeFile = EstFile;
    else
        WorkingCopy{.path = EstFile}.remove();
    EstFile = left.path;
    knownHome = Fingerprint::of({left.before, {}});
    isSaved = true;
    if (const auto before = FileHead::coverIn(left.before))
        news.former.append(before->payments());
    news.isReceivedEntered = FileHead::isUnasked(File::content(EstFile + ".mit"));
}

// A save leaves out of the file what no line leads to, but lines that were deleted may still come back with it.
QByteArray DocumentFile::asWritten() const
{
    if (document.ex == 0)
        return OldFile{.head = stored.head.left(OldFile::headSize), .items = oldSheets.stored()}.asOneFile();
    const QByteArray held = stored.bytes();
    return Fingerprint::of({held, {}}).content == known->content ? held : SheetText::withoutRemains(stored).bytes();
}

Result DocumentFile::putAside()
try {
    if (!HomeFile.isEmpty() || document.flags.GFLAG == FileState::Damaged)
        return Result::Failed;
    const OnError leave{Answer::Leave};
    const QScopedValueRollback writable(document.flags.Locked, false);
    const WorkingCopy copy{WorkingCopy::freePath(), EstFile, known ? asWritten() : QByteArray()};
    const QScopedValueRollback elsewhere(EstFile, copy.path);
    const QScopedValueRollback unknown(known, std::optional<Fingerprint>());
    const QScopedValueRollback ownFile(isSaved);
    const Unattended nobodyIsAsked;
    const Result kept = save(Extent::Full);
    if (kept == Result::Done)
        copy.note();
    return kept;
}
catch (const Leave &) {
    return Result::Failed;
}

DocumentFile::WayHome DocumentFile::bringHome()
{
    auto way = WayHome::Done;
    const int error = tried([&] {
        QByteArray bytes = File::content(EstFile + ".mit");
        const bool changesText = knownHome && Fingerprint::of({bytes, {}}).content != knownHome->content;
        auto home = holdToReplace(HomeFile, knownHome, changesText ? Change::Text : Change::Stamps);
        if (!home) { // Approvals of the former text are worth nothing.
            way = changesText ? WayHome::Refused : WayHome::Done;
            return;
        }
        if (knownHome && !home->image().cover.isEmpty())
            Approvals::in(bytes).joined(knownHome->approvals, Approvals::in(home->image().cover)).putInto(bytes);
        putIdentity(bytes);
        home->replace(bytes);
    });
    return error == 0 ? way : WayHome::Broken;
}

Result DocumentFile::fin(bool writeBack)
{
    if (HomeFile.isEmpty())
        return Result::Done;
    const WayHome way = writeBack || isSaved ? bringHome() : WayHome::Done;
    const QString &title = document.flags.estTitle;
    if (way == WayHome::Done)
        WorkingCopy{.path = EstFile}.remove();
    else if (way == WayHome::Broken)
        tell("ﾌｧｲﾙの書き戻しができません。\r" + EstFile +
                 ".mitというファイル名で保存しています。\r再接続ができたら、この" + title +
                 "を開いて下さい。続きから始められます。",
             "復帰");
    else
        tell("この" + title +
                 "は他の端末で変更されているため、ここでの変更は書き戻していません。\r次に開いたときに、"
                 "続きから始めるか、削除するかを選べます。",
             "復帰");
    EstFile = std::exchange(HomeFile, QString());
    return way == WayHome::Done ? Result::Done : Result::Failed;
}
