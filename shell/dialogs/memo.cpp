#include "memo.h"

#include "shell/core/build.h"
#include "shell/dialogs/wait_for_station.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "platform/values/line_ends.h"
#include "platform/values/sjis.h"

#include <QSet>

namespace basQuillon {

namespace {

struct MemoFile {
    qint64 skipped = 0; // So many bytes at its start did not fit into memory.
    QByteArray bytes;
    QString text;
};

QByteArray bytesFrom(File &file, qint64 skipped)
{
    const qint64 length = std::max<qint64>(file.size() - skipped, 0);
    if (length > std::numeric_limits<int>::max())
        throw std::bad_alloc();
    return file.get(skipped + 1, int(length));
}

// Nothing when the file is too large, and the user wants no part of it.
std::optional<MemoFile> read(const QString &path)
{
    if (!File::exists(path))
        return MemoFile();
    File file = File::binary(path, File::Read);
    for (qint64 skipped = 0; file; skipped += (file.size() - skipped) / 3) {
        try {
            const BusyPointer busy;
            const QByteArray bytes = bytesFrom(file, skipped);
            return MemoFile{skipped, bytes, memoText(bytes)};
        }
        catch (const std::bad_alloc &) {
            if (!askYesNo("データが大きすぎます 先頭の一部を削除します", Msg::SecondDefault, "クイロン"))
                break;
        }
    }
    return {};
}

QByteArray gained(const QByteArray &before, const QByteArray &current)
{
    if (current.startsWith(before))
        return current.sliced(before.size());
    // Somebody else has edited or deleted the file too.
    const QStringList oldLines = memoText(before).split("\r\n");
    const QSet<QString> known(oldLines.begin(), oldLines.end());
    QString added;
    for (const QString &line : memoText(current).split("\r\n", Qt::SkipEmptyParts))
        if (!known.contains(line))
            added += line + "\r\n";
    return Sjis::encode(added);
}

QByteArray joined(const QByteArray &edited, const QByteArray &before, const QByteArray &current)
{
    QByteArray added = gained(before, current);
    if (added.startsWith("\r\n"))
        added.remove(0, 2);
    const bool needsLineEnd = !added.isEmpty() && !edited.isEmpty() && !edited.endsWith('\n');
    return edited + (needsLineEnd ? "\r\n" : "") + added;
}

void writeBack(const QString &path, const MemoFile &before, const QString &text)
{
    File file = File::binary(path, File::WriteAlone);
    file.renew(joined(Sjis::encode(text), before.bytes, bytesFrom(file, before.skipped)));
}

}

void MemoEdit(const QString &path, const QString &caption, Form *father, Saving saving)
try {
    const OnError report;
    const std::shared_ptr<Form> window = basBrisk::NewMemo();
    auto *editor = as<basBrisk::MemoWindow>(window.get());
    const std::optional<MemoFile> file = editor ? read(path) : std::nullopt;
    if (!file)
        return;
    const std::optional<QString> text = editor->editMemo(file->text, caption, father, saving);
    if (!text)
        return;
    const OnError wait{WaitForStation("ファイルに書き込めません。", caption)};
    step([&] { writeBack(path, *file, *text); });
}
catch (const Leave &) {
}

QString memoText(const QByteArray &bytes)
{
    QString text = withOwnLineEnds(Sjis::decode(bytes));
    if (text.endsWith("\r\n"))
        text.chop(2);
    return text;
}

QString memoWithNews(const QString &edited, const QString &before, const QString &current)
{
    return memoText(joined(Sjis::encode(edited), Sjis::encode(before), Sjis::encode(current)));
}

}
