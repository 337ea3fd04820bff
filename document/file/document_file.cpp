#include "document_file.h"

#include "file_head.h"
#include "records.h"
#include "sheet_text.h"
#include "sheet_writer.h"
#include "document/data/clsEstimate.h"
#include "platform/files/file.h"
#include "shell/core/folders.h"
#include "shell/files/error_log.h"

#include <QScopedValueRollback>

// Of all that a save would take from others: the header and the window's settings are left out.
static size_t fingerprint(const QByteArray &file)
{
    constexpr int cover = 256, settings = EstSettings::position - 1;
    return qHashMulti(1, file.mid(cover, settings - cover), file.mid(BlockFile::headSize));
}

// Opening

int DocumentFile::FaceGet()
try {
    const OnError report{Answer::Report, Where("clsEstimate", "FaceGet")};
    DocumentFlags &flags = document.flags;
    const bool wasLocked = std::exchange(flags.Locked, true); // what was not read must not be written
    hold(BlockFile());                                        // nor what was read before be shown for it
    const QByteArray file = File::content(EstFile + xf);
    const auto header = recordIn<EstHeader>(file);
    if (header.mark != 255 || !BlockFile::valid(header.ex) || FileHead::coverFields(file).isEmpty()) {
        tell("この" + flags.estTitle + "は読込みできない形式です。", "データ破損", Messages::Critical);
        return 0;
    }
    flags.Locked = wasLocked;
    known = fingerprint(file);
    knownPath = EstFile;
    document.ex = header.ex;
    hold(BlockFile(header.ex, file));
    const int version = FileHead::FaceGet(document, file);
    const QList<int> sheets = SheetText::sheets(stored, SheetText::links(stored.read(0)));
    if (!stored.isCrossLinked(sheets)) {
        stored.claim(sheets);
        return version;
    }
    if (flags.noMsg) {
        flags.GFLAG = FileState::Damaged;
        return version;
    }
    tell("ファットが破損している可能性があります。\rこの" + flags.estTitle + "は修正できません。", "データ破損",
         Messages::Critical);
    flags.Locked = true;
    return version;
}
catch (const Leave &) {
    return 0;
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
        known = 0;
    hold(std::move(empty));
}

void DocumentFile::ItemGet()
{
    clsEstData &items = document.estm(0);
    items.estEX(document.ex);
    const QScopedValueRollback reading(items.unCalc, true);
    read(items);
    items.dirty = false;
}

bool DocumentFile::read(clsEstData &sheet)
{
    const int level = sheet.mLebel(), block = level == 0 ? 0 : sheet.hSec(level);
    const QByteArray text = stored.read(block);
    if (level == 0 && text.isEmpty()) { // a new document has a cover only
        sheet.raw().numEnd(1);
        return true;
    }
    // Two lines may lead to one sheet; from now on each has its own. Damage can repeat sheets without end.
    const int reader = readers.value(block, -1);
    const clsEstData *const first =
        reader > 0 && reader != sheet.id && reader <= document.UboundEstm() ? &document.estm(reader) : nullptr;
    const bool isRepeated = first && !first->NonUse() && first->hSec(first->mLebel()) == block;
    if (isRepeated && (repeated += text.size()) > stored.size())
        return false;
    if (!SheetText::read(sheet, text)) {
        tell("この" + document.flags.estTitle + "の" + sheet.hTitle(level, Side::Estimate) + "は一部破損しています",
             document.flags.estTitle);
        sheet.raw().setData(sheet.numEnd() + 1, DataColumn::Name, Side::Estimate, "◆◆◆データ不良◆◆◆");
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
    for (int id = 1; id <= document.UboundEstm(); id++) {
        const clsEstData &sheet = document.estm(id);
        if (const int block = sheet.hSec(sheet.mLebel()); block > 0 && block < readers.size() && !sheet.NonUse())
            readers[block] = id;
    }
}

QString DocumentFile::DataFree() const
{
    return document.ex > 10 ? QString() : format(stored.freeBlocks() / 256.0, R"(合計 \(##0.0%\f\r\e\e\))");
}

// Saving

static QString busyWith(EditingLock::Use use)
{
    switch (use) {
    case EditingLock::Recalculating: return "検算中または合体中のため";
    case EditingLock::Typing: return "入力中のため";
    default: return "保存中のため";
    }
}

bool DocumentFile::isChanged() const
{
    bool changed = document.flags.FaceDirty;
    for (int id = 0; id <= document.UboundEstm() && !changed; id++)
        changed = document.estm(id).dirty;
    return changed;
}

Result DocumentFile::DataPut()
try {
    const OnError report{Answer::Report, Where("clsEstimate", "DataPut")};
    const auto lock = document.WaitForSaving(EditingLock::Saving);
    if (!lock)
        return refuse(busyWith(lock.reason()));
    if (document.flags.Locked)
        return refuse("読取専用のため");
    if (document.flags.GFLAG == FileState::Damaged)
        return refuse("データが破損しているため");
    const QScopedValueRollback filing(document.flags.FilingMsg, QString("保存中..."));
    backUp();
    return save(Extent::Full);
}
catch (const Leave &) {
    return Result::Failed;
}

Result DocumentFile::autoSave()
try {
    if (!isChanged())
        return Result::Done;
    const OnError report{Answer::Report, Where("clsEstimate", "DataPut")};
    const auto lock = document.WaitForSaving(EditingLock::Saving);
    if (!lock || document.flags.Locked || document.flags.GFLAG == FileState::Damaged)
        return Result::Failed;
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
    if (!document.flags.noMsg)
        document.messages->tell(text, caption, icon);
}

void DocumentFile::backUp() const
{
    const QString backup = folders.ProgPath + "Backup.mit";
    if (File::exists(EstFile + xd) && tried([&] { File::copy(EstFile + xd, backup); }) != 0)
        tell(backup + "に控えを作れません。保存は続けます。", "データ保存");
}

Result DocumentFile::save(Extent extent)
{
    const bool full = extent == Extent::Full;
    DocumentFlags &flags = document.flags;
    flags.Esc = false;
    document.messages->status(flags.FilingMsg);
    if (!mayReplace(EstFile + xd, known))
        return Result::Failed;

    SheetWriter writer(document, stored);
    if (full)
        writer.freeUnreached();
    const QString before = QString::number(stored.sizeClass()), copy = EstFile + ".bk" + before;
    const bool fits = writer.write();
    if (!fits && !full) {
        tell("データ領域がいっぱいのため自動保存できません。保存してください。", flags.estTitle);
        return Result::Failed;
    }
    if (!fits && !convert(writer, copy))
        return Result::Failed;

    QByteArray &head = writer.file.head;
    FileHead::FacePut(document, head);
    const bool coverFits = putCover(head, extent);
    if (full)
        FileHead::FaceW(document, head);
    if (!replaceFile(writer.file.bytes())) {
        markAllChanged();
        return Result::Failed;
    }

    writer.take();
    document.ex = writer.file.sizeClass();
    if (full)
        document.rack.RackErase();
    hold(std::move(writer.file));
    isSaved = true;
    flags.FaceDirty = !coverFits;
    if (!fits) {
        flags.GFLAG = FileState::Sound;
        tell("形式転換は終了しました  形式転換前のデータは「" + EstFile + ".BK" + before + "｣で保存しています。",
             flags.estTitle, Messages::Information);
    }
    return coverFits ? Result::Done : Result::Failed;
}

bool DocumentFile::putCover(QByteArray &head, Extent extent) const
{
    const QStringList &fields = document.cover.Face;
    const int first = FileHead::firstWithoutRoom(fields);
    const QString question = "表紙ﾃﾞｰﾀの" + QString::number(first) + "番目以降が書込みできません\r以降を削除しますか";
    if (first > 0 && (extent == Extent::Automatic || document.flags.noMsg ||
                      !document.messages->confirm(question, "Quillon", Messages::Exclamation)))
        return false;
    FileHead::putFields(head, fields, first);
    return true;
}

// A lock ends with its day, and does not keep a member from working at two stations.
bool DocumentFile::mayReplace(const QString &path, size_t known) const
{
    size_t found = known;
    tried([&] { found = fingerprint(File::content(path)); });
    return known == 0 || found == known ||
           (!document.flags.noMsg &&
            document.messages->confirm(path + "は開いた後に他の端末で変更されています。\r上書きしますか", "データ保存",
                                       Messages::Exclamation));
}

// The new file takes the old one's place only when it stands whole on the disk.
bool DocumentFile::replaceFile(const QByteArray &bytes)
try {
    for (;;) {
        const int error = tried([&] { File::replace(EstFile + xd, bytes); });
        if (error == 0) {
            known = fingerprint(bytes);
            return true;
        }
        const QString question =
            "エラー発生:" + errorText(error) + " in " + EstFile + xd +
            "\r\nここでエラーが起きたとき無視して継続を押すとデータが回復できなくなることがあります\r\n保存を中止しますか";
        if (document.flags.noMsg || document.messages->confirm(question, "データ保存")) {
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

void DocumentFile::markAllChanged()
{
    for (int id = 0; id <= document.UboundEstm(); id++)
        document.estm(id).dirty = !document.estm(id).NonUse() && !document.estm(id).missing;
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
    if (!document.messages->confirm("データ領域がいっぱいになりました。\r形式転換しますか", caption,
                                    Messages::Exclamation))
        return fail("形式転換をしない場合はデータの削除が必要です", Messages::Exclamation);

    document.messages->status("形式転換を行いますのでお待ちください ");
    bool done = loadAll(0) && tried([&] { File::copy(EstFile + xd, copy); }) == 0;
    for (int next = document.ex + 10; done; next += 10) {
        done = BlockFile::valid(next);
        if (!done)
            break;
        writer.file = BlockFile(next);
        writer.file.head = stored.head;
        if (writer.write(true))
            return true;
    }
    return fail("形式転換に失敗しました。データの削除が必要です", Messages::Critical);
}

bool DocumentFile::loadAll(int above)
{
    for (int line = 1; line <= document.estm(above).numEnd(); line++) {
        if (!document.estm(above).hasSheetBelow(line))
            continue;
        const int below = document.estm(above).son(line);
        const bool isLoaded = below > 0 && !document.estm(below).missing;
        const int sheet = isLoaded ? below : document.LinePush(above, line);
        if (sheet < 0 || !loadAll(sheet))
            return false;
        if (document.estm(above).isPartHead())
            break; // all its lines lead to the same sheet
    }
    return true;
}

// Settings alone

void DocumentFile::FaceW()
{
    if (document.flags.Locked || document.ex == 0)
        return;
    constexpr int approvals = EstSettings::position - 1 + int(offsetof(EstSettings, permitMark));
    const QByteArray before = stored.head.mid(approvals);
    FileHead::FaceW(document, stored.head);
    for (int attempt = 1; attempt <= 3; attempt++) {
        const int error = tried([&] {
            File::binary(EstFile + xf, File::Change)
                .put(EstSettings::position, stored.head.mid(EstSettings::position - 1));
        });
        if (error == 0) // of the settings, only approvals are worth the way home from a working copy
            isSaved = isSaved || stored.head.mid(approvals) != before;
        if (error == 0 || attempt == 3)
            return;
        tell(error == Err::NotReady ? "ディスクが用意されていません" : "索引に書込みできません",
             document.flags.estTitle + "書込み");
    }
}

// Working copy

void DocumentFile::setTempfile()
{
    HomeFile.clear();
    isSaved = false;
    if (!folders.RemoteUse || xd != ".mit" || xf != ".mit")
        return;
    for (int number = 1; number <= 999; number++) {
        const QString copy = folders.ProgPath + "etmp" + QString::number(number);
        if (File::exists(copy + ".mit"))
            continue;
        const int error = tried([&] {
            File::copy(EstFile + ".mit", copy + ".mit");
            knownHome = fingerprint(File::content(copy + ".mit"));
        });
        if (error == 0)
            HomeFile = std::exchange(EstFile, copy);
        return;
    }
}

Result DocumentFile::fin(bool writeBack)
{
    if (HomeFile.isEmpty())
        return Result::Done;
    const QString copy = EstFile + ".mit", home = HomeFile + ".mit";
    const bool isWanted = writeBack || isSaved;
    const bool isStuck = isWanted && (!mayReplace(home, knownHome) || tried([&] { File::copy(copy, home); }) != 0);
    if (isStuck)
        tell("ﾌｧｲﾙの書き戻しができません。\r" + copy + "というファイル名で保存しています。\r再接続ができたら" + home +
                 "へコピーして下さい。",
             "復帰");
    else
        tried([&] { File::remove(copy); });
    EstFile = std::exchange(HomeFile, QString());
    return isStuck ? Result::Failed : Result::Done;
}
