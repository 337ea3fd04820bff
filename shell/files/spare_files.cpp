#include "spare_files.h"

#include "file_names.h"

#include "platform/files/file.h"

namespace basQuillon {

namespace {

enum class Zeros { Keep, Drop };

QString withoutExtension(const QString &path)
{
    return path.chopped(ExtPart(path).size());
}

QString freeName(const QString &path, Zeros zeros)
{
    constexpr int mostDigits = 9;
    const QString stem = withoutExtension(path);
    int digits = 0;
    while (digits < mostDigits && digits < stem.size() && like(stem.right(digits + 1).left(1), u"#"))
        ++digits;
    const int width = zeros == Zeros::Keep ? digits : 0;
    QString name = path;
    for (int number = stem.right(digits).toInt() + 1; File::exists(name); ++number)
        name = stem.chopped(digits) + QString::number(number).rightJustified(width, '0') + ExtPart(path);
    return name;
}

}

QString serFileName(const QString &path)
{
    return freeName(path, Zeros::Keep);
}

QString DelZero(const QString &path)
{
    return freeName(path, Zeros::Drop);
}

void DeleteByRenaming(const QString &path)
{
    const QString deleted = withoutExtension(path) + ".del";
    if (!File::exists(path) || deleted.compare(path, Qt::CaseInsensitive) == 0)
        return;
    if (File::exists(deleted))
        File::remove(deleted);
    File::rename(path, deleted);
}

}
