#include "cover_titles.h"

#include "document/data/cover_field.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

using namespace basQuillon;

namespace basEstimate {

// A firm's own list is whole with these. Fields that came after it have their usual titles.
static constexpr int leastTitles = Cover::PersonInCharge;

// The list has no title for the issue date.
static constexpr int titleOf(Cover::Field field)
{
    return field - 1;
}

QString KindPath(DocumentKind kind)
{
    return kind == DocumentKind::Estimate ? folders.EstPath : folders.BilPath;
}

static QStringList usualTitles(DocumentKind kind)
{
    QStringList usual;
    for (const CoverField &field : CoverField::all.subspan(Cover::Name))
        usual += field.title(kind);
    return usual;
}

QStringList GetEstFaceTitle(DocumentKind kind, int book)
{
    const QString name = kind == DocumentKind::Estimate ? "見積書表紙" : "請求書表紙";
    const auto read = [](const QString &path, const QString &section) {
        QList<QString> found;
        Exload(path, section, found);
        return QStringList(found);
    };
    QStringList list = read(WinFileName(), book > 0 ? QString("[%1(%2)]").arg(name).arg(book) : name);
    if (list.isEmpty() && book > 0 && members.NetWork)
        list = read(WinFileName(), name);
    if (list.isEmpty())
        list = read(MemberFileName(book), name);
    if (list.size() < leastTitles)
        list = read(NameFileName(book), name);
    if (list.value(0).isEmpty() && list.value(1).isEmpty())
        list = read(NameFileName(0), name);
    if (list.isEmpty())
        list = usualTitles(kind);
    while (list.size() < leastTitles)
        list += "";
    if (list[titleOf(Cover::ObjectNumber)] != "物件番号") { // lists of older versions lack it
        list.insert(titleOf(Cover::ObjectNumber), "物件番号");
        list.removeLast();
    }
    const QStringList usual = usualTitles(kind);
    list.resize(std::max(list.size(), usual.size()));
    for (qsizetype title = leastTitles; title < usual.size(); ++title)
        if (list[title].isEmpty())
            list[title] = usual[title];
    return list;
}

QString processChartPath(DocumentKind kind, int number)
{
    return KindPath(kind) + "PE" + QString::number(number) + ".mit";
}

}
