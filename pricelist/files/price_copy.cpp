#include "price_copy.h"

#include "platform/files/file.h"
#include "shell/files/file_names.h"

namespace Prices {

namespace {

QStringList filesOf(const PriceFolder &folder, const QList<int> &lists)
{
    QStringList files;
    for (const int number : lists)
        files += PriceList::fileName(number);
    if (File::exists(folder.indexPath()))
        files += basQuillon::FilePart(folder.indexPath());
    return files;
}

// Nobody has the copy open.
void writeIndex(QByteArray file, const QString &to)
{
    if (PriceHeader(file).isDayLock())
        file.replace(0, PriceHeader::length, PriceHeader::free().bytes());
    File::replace(to, file);
}

void copyFile(const PriceFolder &folder, const QString &file, const QString &target)
{
    const QString from = folder.path() + file;
    from == folder.indexPath() ? writeIndex(File::content(from), target + file) : File::copy(from, target + file);
}

// It is a price list like any other, which can be opened and copied back.
QString keepFormer(const PriceFolder &folder)
{
    const std::optional<QList<int>> lists = folder.lists();
    if (!lists)
        fail(Err::NoPath);
    const QString former = folder.path() + "Former\\Price" + now().toString("yyyyMMdd-HHmmss") + '\\';
    Folder::makeAll(former);
    for (const QString &file : filesOf(folder, *lists))
        copyFile(folder, file, former);
    return former;
}

void bringBack(const QString &former, const PriceFolder &folder)
{
    for (const QString &file : filesOf(folder, folder.lists().value_or(QList<int>())))
        File::exists(former + file) ? File::copy(former + file, folder.path() + file)
                                    : File::remove(folder.path() + file);
}

// All in one opening, or two stations could both find the place free.
Copied claim(const CopyTarget &target)
{
    Copied claimed{Copied::Whole};
    const int error = tried([&] {
        File held = File::binary(target.folder().indexPath(), File::WriteAlone);
        const QByteArray found = held.get(1, int(held.size()));
        if (!target.isAsSeen(found))
            claimed.state = Copied::Changed;
        else if (PriceHeader(found).isTodaysLock())
            claimed.state = Copied::Refused;
        if (claimed.state != Copied::Whole)
            return;
        if (target.holdsPrices())
            claimed.former = keepFormer(target.folder());
        held.renew(PriceHeader::dayLock().bytes());
    });
    return error ? Copied{Copied::Refused, error} : claimed;
}

Copied copyFiles(const PriceFolder &folder, const QStringList &files, const QString &target, CopyWatcher &watcher)
{
    Copied copied{Copied::Whole};
    for (int i = 0; i < files.size(); ++i) {
        if (!watcher.mayCopy(i, int(files.size()) - 1))
            return {Copied::Stopped};
        const int error = tried([&] { copyFile(folder, files[i], target); });
        if (error == 0)
            continue;
        copied = {Copied::Failed, error};
        if (!watcher.mayPassOver(files[i], error))
            break;
    }
    return copied;
}

}

CopyTarget::CopyTarget(const QString &path, PriceQuestions &user)
    : place(path, user), seen(File::exists(place.indexPath()) ? File::content(place.indexPath()) : QByteArray()),
      index(PriceIndex::ofBytes(seen))
{}

// The header changes with every station that comes and goes.
bool CopyTarget::isAsSeen(const QByteArray &file) const
{
    const auto content = [](const QByteArray &whole) { return whole.mid(PriceHeader::length); };
    return content(file) == content(seen);
}

Copied CopyListFiles(const PriceFolder &folder, const CopyTarget &target, CopyWatcher &watcher)
{
    const std::optional<QList<int>> lists = folder.lists();
    if (!lists)
        return {Copied::Stopped};
    const Copied claimed = claim(target);
    if (claimed.state != Copied::Whole)
        return claimed;
    const PriceFolder &place = target.folder();
    Copied copied = copyFiles(folder, filesOf(folder, *lists), place.path(), watcher);
    copied.former = claimed.former;
    if (copied.state == Copied::Whole)
        return copied;
    if (copied.former.isEmpty())
        tried([&] {
            if (File::size(place.indexPath()) == PriceHeader::length)
                File::remove(place.indexPath());
        });
    else if (tried([&] { bringBack(copied.former, place); }) == 0)
        copied.former.clear();
    return copied;
}

void removePriceFiles(const PriceFolder &folder)
{
    const QStringList files = filesOf(folder, folder.lists().value_or(QList<int>()));
    for (auto file = files.rbegin(); file != files.rend(); ++file)
        File::remove(folder.path() + *file);
}

}
