#include "backup_table.h"

#include "document_folders.h"
#include "file_names.h"
#include "station_mark.h"

#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"

#include "platform/files/file.h"

#include <algorithm>

namespace {

// A document is one file, or the older pair of a cover and its details.
bool holds(const QString &folder, const QString &title)
{
    return std::ranges::any_of(QStringList{".mit", ".fc", ".dt"},
                               [&](const QString &extension) { return File::exists(folder + title + extension); });
}

const QString anyMark = "-[0-9a-f]{8}";

QRegularExpression written(const QString &pattern, const QString &number, const QString &mark)
{
    const QString digits = number == "*" ? ".*" : QRegularExpression::escape(number);
    const QString title = QRegularExpression::escape(basQuillon::TitlePart(pattern)).replace("\\%", digits);
    return QRegularExpression('^' + title + mark + QRegularExpression::escape(basQuillon::ExtPart(pattern)) + '$',
                              QRegularExpression::CaseInsensitiveOption);
}

}

QRegularExpression BackupSet::names(const QString &number) const
{
    return written(pattern, number, "(?<!" + anyMark + ')');
}

QRegularExpression BackupSet::copies(const QString &number) const
{
    return owner == Office ? names(number) : written(pattern, number, '-' + stationMark());
}

QRegularExpression BackupSet::copiesOfAnybody(const QString &number) const
{
    return owner == Office ? names(number) : written(pattern, number, '(' + anyMark + ")?");
}

QString BackupSet::folderOf(const QString &name) const
{
    const QString title = basQuillon::TitlePart(name);
    const auto place =
        std::find_if(from.rbegin(), from.rend(), [&](const QString &folder) { return holds(folder, title); });
    return place == from.rend() ? to : *place;
}

namespace basQuillon {

// Each row says what a restore does to what is newer.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

QList<BackupCategory> backupTable(const BackupTarget &target)
{
    using Set = BackupSet;
    const Folders &f = folders;
    const QString prices = f.PricePath.isEmpty() ? f.ProgPath : AddSlash(f.PricePath);
    // Until an office moves its price list among the data, each station has one for itself.
    const bool hasOwnPrices = members.NetWork && prices.compare(f.DataPath, Qt::CaseInsensitive) != 0;
    const QString sharedPrices = hasOwnPrices ? f.DataPath : prices;
    const auto only = [](bool condition, const QString &folder) {
        return condition ? QStringList{folder} : QStringList();
    };

    QList<BackupCategory> all;
    const auto addBooks = [&](const QString &name, const QString &letter, DocumentKind kind) {
        const QStringList from = documentFolders(kind);
        for (int book = 0; const QChar first : QString("MNOPQR")) {
            const QString title = first + letter + '%';
            const bool isInUse = book <= books.BookMax;
            const QString company = isInUse ? books.BookTable.value(book).label : QString();
            all.append({book == 0 ? name : name + '(' + (company.isEmpty() ? QString::number(book + 1) : company) + ')',
                        {{title + ".mit", from, from.last(), Set::Plain},
                         {title + ".dt", from, from.last(), Set::Plain},
                         {title + ".fc", from, from.last(), Set::Covers}},
                        isInUse});
            ++book;
        }
    };
    addBooks("見積書", "i", DocumentKind::Estimate);
    addBooks("請求書", "b", DocumentKind::Bill);
    const auto in = [](const QString &pattern, const QString &folder, Set::Kind kind) {
        return Set{pattern, {folder}, folder, kind};
    };
    // clang-format off
    all += QList<BackupCategory>{
        {"工事台帳",       {in("Si%.mit", f.SitePath, Set::Plain), in("Co%.mit", f.SitePath, Set::Plain), in("Po%.mit", f.SitePath, Set::Plain), in("Or%.mit", f.SitePath, Set::Plain)}},
        {"顧客台帳",       {in("Cust1.mit", f.CustomPath, Set::Ledger), in("Cx%.mit", f.CustomPath, Set::Records)}},
        {"物件台帳",       {in("Object.mdb", f.ObjectPath, Set::Ledger)}},
        {"工事工程表",     {in("Pa%.mit", f.SitePath, Set::Plain), in("Pe%.mit", f.EstPath, Set::Plain)}},
        {"見積書印刷書式", {in("Fiorgn.mit", f.DataPath, Set::Plain)}},
        {"請求書印刷書式", {in("Fborgn.mit", f.DataPath, Set::Plain)}},
        {"単価表",         {{"Pr%.dt", only(target.withPrices, sharedPrices), sharedPrices, Set::Plain}}},
        {"辞書",           {{"Dic1.dt", only(target.hasPriority, f.ProgPath), f.ProgPath, Set::Words, Set::Station}}},
        {"見積書一覧",     {in("File%.mit", f.EstPath, Set::List)}, false},
        {"請求書一覧",     {in("Bill%.mit", f.BilPath, Set::List)}, false},
        {"注文書",         {{"Order%.mit", {f.EstPath, f.BilPath}, f.BilPath, Set::Plain}}, false},
        {"",               {in("Pd%.mit", f.DataPath, Set::Plain), in("Se%.mit", f.DataPath, Set::Plain)}, false},
    };
    // clang-format on
    if (hasOwnPrices)
        std::ranges::find(all, "単価表", &BackupCategory::name)
            ->sets.append({"Pr%.dt", only(target.withPrices, prices), prices, Set::Prices, Set::Station});
    return all;
}

QString nameOfStation(const QString &file)
{
    return TitlePart(file) + '-' + stationMark() + ExtPart(file);
}

QString withoutStation(const QString &copy)
{
    static const QRegularExpression mark(anyMark + "(?=\\.)", QRegularExpression::CaseInsensitiveOption);
    return QString(copy).remove(mark);
}

QString spokenName(const QString &file)
{
    for (const BackupCategory &category : backupTable())
        for (const BackupSet &set : category.sets) {
            if (category.name.isEmpty() || !set.copiesOfAnybody().match(file).hasMatch())
                continue;
            const qsizetype start = set.pattern.indexOf('%');
            const int number = start < 0 ? 0 : TitlePart(file).mid(start).toInt();
            const qsizetype book = category.name.indexOf('(');
            return number
                       ? QString(category.name).insert(book < 0 ? category.name.size() : book, QString::number(number))
                       : category.name;
        }
    return file;
}

bool isDocument(const QString &file)
{
    static const QRegularExpression document("^[M-R][ib][0-9]+\\.mit$", QRegularExpression::CaseInsensitiveOption);
    return document.match(file).hasMatch();
}

}
