#include "cover_titles.h"

#include "document/data/cover.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

using namespace basQuillon;

namespace basEstimate {

static constexpr int titles = Cover::fields;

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
    QStringList usual{"名　　称", "工事番号", "工事場所", "物件番号", "宛　　名", "顧客番号", "部　　署",
                      "担当者",   "電　話",   "別途工事", "",         "有効期限", "支払条件", "備　　考",
                      "合計金額", "予定工期", "既入金額", "実行工期", "今回見積", "工事内容", "次回以降",
                      "",         "消 費 税", "紹 介 者", "",         "担当部署", "",         "担　　当"};
    if (kind == DocumentKind::Bill) {
        usual[titleOf(Cover::ExcludedWork)] = usual[titleOf(Cover::Validity)] = usual[titleOf(Cover::PaymentTerms)] =
            "";
        usual[titleOf(Cover::Bank)] = "振 込 先";
        usual[titleOf(Cover::ThisTime)] = "今回請求";
    }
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
    if (list.size() < titles)
        list = read(NameFileName(book), name);
    if (list.value(0).isEmpty() && list.value(1).isEmpty())
        list = read(NameFileName(0), name);
    if (list.isEmpty())
        list = usualTitles(kind);
    while (list.size() < titles)
        list += "";
    if (list[titleOf(Cover::ObjectNumber)] != "物件番号") { // lists of older versions lack it
        list.insert(titleOf(Cover::ObjectNumber), "物件番号");
        list.removeLast();
    }
    return list;
}

QString processChartPath(DocumentKind kind, int number)
{
    return KindPath(kind) + "PE" + QString::number(number) + ".mit";
}

}
