#include "held_file.h"

#include "block_file.h"
#include "file_head.h"
#include "records.h"

#include <QHashFunctions>

// Each attempt to open waits a tenth of a second.
static constexpr int attemptsToHold = 30;

FileImage DocumentPaths::read() const
{
    FileImage image{File::content(cover), {}};
    if (data == cover)
        return image;
    for (;;) { // A save in between would give us the sheets of another breakdown.
        image.data = File::exists(data) ? File::content(data) : QByteArray();
        const QByteArray before = std::exchange(image.cover, File::content(cover));
        if (before == image.cover)
            return image;
    }
}

Fingerprint Fingerprint::of(const FileImage &image)
{
    const QByteArray &file = image.cover;
    const bool hasOldHeader = recordIn<EstHeader>(file).mark != EstHeader::usualMark;
    const int texts = hasOldHeader ? 0 : OldFile::sector;
    Fingerprint print{FileHead::identity(file), qHash(file.mid(texts, OldFile::headSize - texts)), Approvals::in(file)};
    const auto old = OldFile::isOld(file) ? OldFile::of(image) : std::nullopt;
    if (!old) {
        print.content = qHashMulti(print.content, file.mid(BlockFile::headSize));
        return print;
    }
    for (const OldFile::Item &item : old->items) // It does not matter in which sectors they lie.
        print.content =
            qHashMulti(print.content, item.name, item.amount.estimate.raw(), item.amount.cost.raw(), item.lines);
    return print;
}

HeldFile::HeldFile(DocumentPaths documentPaths) : paths(std::move(documentPaths))
{
    for (int attempt = 1; !file; attempt++) {
        const int error = tried([&] { file = File::binary(paths.cover, File::Change); });
        if (error == Err::NoFile)
            return;
        if (error != 0 && (error != Err::Locked || attempt == attemptsToHold))
            fail(error);
    }
    now = paths.read();
}

void HeldFile::replace(const QByteArray &bytes)
{
    if (file)
        file.renew(bytes);
    else
        File::replace(paths.cover, bytes);
    now.cover = bytes;
}

void HeldFile::overwrite(qint64 position, const QByteArray &bytes)
{
    file.put(position, bytes);
    now.cover = now.cover.leftJustified(position - 1, 0).replace(position - 1, bytes.size(), bytes);
}

void HeldFile::replaceData(const QByteArray &bytes)
{
    File::replace(paths.data, bytes);
    now.data = bytes;
}

static QByteArray overlaid(const QByteArray &front, const QByteArray &rest)
{
    return front + rest.mid(front.size());
}

// Two files cannot be replaced at once. So the new sheets are first laid behind the old ones, and the cover file
// changes over to them; then they are laid where they belong, and it changes over again.
void HeldFile::replace(const OldFile &next)
{
    if (paths.data == paths.cover)
        return replace(next.asOneFile());
    const FileImage last = next.asPair();
    const auto before = OldFile::of(now);
    if (!before || last.data == now.data) {
        replaceData(*last.data);
        return replace(last.cover);
    }
    const FileImage aside = next.asPair(std::max(before->secEnd, int(last.data->size() / OldFile::sector) + 1));
    replaceData(overlaid(now.data->left(qsizetype(before->secEnd - 1) * OldFile::sector), *aside.data));
    replace(aside.cover);
    tried([&] { // The document is saved by now, whatever becomes of this.
        replaceData(overlaid(*last.data, *now.data));
        replace(last.cover);
        replaceData(*last.data);
    });
}
