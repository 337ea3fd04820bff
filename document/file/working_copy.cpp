#include "working_copy.h"

#include "file_head.h"
#include "held_file.h"
#include "shell/core/folders.h"
#include "shell/members/absent_server.h"

#include <algorithm>

static QString notePath(const QString &copy)
{
    return copy + ".old";
}

QString WorkingCopy::freePath()
{
    int number = 1;
    while (File::exists(folders.ProgPath + "etmp" + QString::number(number) + ".mit"))
        number++;
    return folders.ProgPath + "etmp" + QString::number(number);
}

QList<WorkingCopy> WorkingCopy::all()
{
    QList<std::pair<QDateTime, WorkingCopy>> found;
    for (const QString &file : Folder::list(folders.ProgPath + "etmp*.mit"))
        tried([&] {
            WorkingCopy copy{.path = folders.ProgPath + file.chopped(4)};
            if (File::exists(notePath(copy.path))) { // Older versions made none.
                const QByteArray note = File::content(notePath(copy.path));
                const qsizetype end = note.indexOf('\n');
                copy.home = QString::fromUtf8(note.left(end));
                copy.before = note.mid(end + 1);
            }
            found.append({File::date(copy.path + ".mit"), copy});
        });
    std::ranges::stable_sort(found, std::greater(), [](const auto &entry) { return entry.first; });
    QList<WorkingCopy> copies;
    for (const auto &[date, copy] : found)
        copies.append(copy);
    return copies;
}

void WorkingCopy::note() const
{
    File::replace(notePath(path), home.toUtf8() + '\n' + before);
    File::setPrivate(notePath(path));
}

void WorkingCopy::remove() const
{
    for (const QString &file : {path + ".mit", notePath(path)})
        tried([&] { File::remove(file); });
}

// One that came home is left behind when the program is killed before it can remove it.
bool WorkingCopy::isChanged() const
{
    bool isSame = false;
    tried([&] {
        const Fingerprint work = Fingerprint::of({File::content(path + ".mit"), {}});
        isSame = work == Fingerprint::of({before, {}}) || (!before.isEmpty() && basBrisk::isAtOffice() &&
                                                           work == Fingerprint::of({File::content(home + ".mit"), {}}));
    });
    return !isSame;
}

// A document that had no identity yet is known by its place.
bool WorkingCopy::isOf(const QString &document, const std::optional<QUuid> &identity) const
{
    std::optional<QUuid> own;
    tried([&] { own = FileHead::readIdentity(path + ".mit"); });
    const bool hadNone = !before.isEmpty() && !FileHead::identity(before);
    return hadNone ? home.compare(document, Qt::CaseInsensitive) == 0 : own && own == identity;
}

Money WorkingCopy::paymentBeside(const QByteArray &bill) const
{
    const auto contentOf = [](const QByteArray &file) { return Fingerprint::of({file, {}}).content; };
    const QByteArray work = File::content(path + ".mit");
    auto former = FileHead::coverIn(before);
    const auto present = FileHead::coverIn(work);
    if (!former || !present || !FileHead::coverIn(bill) || Fingerprint::of({bill, {}}) == Fingerprint::of({before, {}}))
        return 0;
    const Payments known = former->payments();
    former->agree(known.withReceived(present->payments().received()));
    const bool isAll = contentOf(FileHead::withCover(before, *former)) == contentOf(work);
    return isAll ? former->payments().paid - known.paid : Money();
}

WorkingCopy WorkingCopy::joinedWith(const QByteArray &bill, Money payment) const
{
    ListedCover cover = FileHead::coverIn(bill).value();
    const Payments known = cover.payments();
    cover.agree(known.withReceived(known.received() + payment));
    const WorkingCopy joined{freePath(), home, bill};
    joined.note();
    QByteArray work = FileHead::withCover(bill, cover);
    FileHead::putUnasked(work, true); // Nobody has been asked about the job's earlier ones.
    File::replace(joined.path + ".mit", work);
    remove();
    return joined;
}
