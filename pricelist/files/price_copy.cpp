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
void copyIndex(const QString &from, const QString &to)
{
    QByteArray file = File::content(from);
    if (PriceHeader(file).isDayLock())
        file.replace(0, PriceHeader::length, PriceHeader::free().bytes());
    File::replace(to, file);
}

}

Copied CopyListFiles(const PriceFolder &folder, const QString &target, CopyWatcher &watcher)
{
    const std::optional<QList<int>> lists = folder.lists();
    if (!lists)
        return {Copied::Failed, Err::NoPath};
    const QStringList files = filesOf(folder, *lists);
    Copied copied{Copied::Whole};
    for (int i = 0; i < files.size(); ++i) {
        if (!watcher.mayCopy(i, int(files.size()) - 1))
            return {Copied::Stopped};
        const QString from = folder.path() + files[i];
        const QString to = target + files[i];
        const int error = tried([&] { from == folder.indexPath() ? copyIndex(from, to) : File::copy(from, to); });
        if (error == 0)
            continue;
        copied = {Copied::Failed, error};
        if (!watcher.mayPassOver(files[i], error))
            break;
    }
    return copied;
}

void removePriceFiles(const PriceFolder &folder)
{
    const QStringList files = filesOf(folder, folder.lists().value_or(QList<int>()));
    for (auto file = files.rbegin(); file != files.rend(); ++file)
        File::remove(folder.path() + *file);
}

}
