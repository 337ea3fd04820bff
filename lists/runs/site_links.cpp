#include "site_links.h"

#include "shell/core/build.h"
#include "shell/text/number_format.h"

#include <functional>

using namespace basQuillon;

namespace {

// The fields of a site's record. Those that list documents hold a count and then the numbers: "2,15,18".
enum SiteField { EstimateNumbers = 13, BillNumbers = 14, Claimed = 26, Outstanding = 27 };

void change(int site, DocumentKind kind, const std::function<void(QStringList &)> &edit)
{
    auto record = basBrisk::SiteRead(site);
    if (record.isEmpty())
        return;
    const int field = kind == DocumentKind::Estimate ? EstimateNumbers : BillNumbers;
    record.resize(std::max<qsizetype>(record.size(), field + 1));
    QStringList numbers = record[field].text().split(u',');
    if (ToLong(numbers.takeFirst()) < 1)
        numbers.clear();
    const QStringList before = numbers;
    edit(numbers);
    if (numbers == before)
        return;
    numbers.prepend(QString::number(numbers.size()));
    record[field] = numbers.join(u',');
    basBrisk::SiteWrite(site, record);
}

}

void SiteLinks::add(int site, DocumentKind kind, int number)
{
    change(site, kind, [number](QStringList &numbers) { numbers.append(QString::number(number)); });
}

void SiteLinks::remove(int site, DocumentKind kind, int number)
{
    const auto isMeant = [number](const QString &text) { return ToLong(text) == number; };
    change(site, kind, [&](QStringList &numbers) { numbers.removeIf(isMeant); });
}

bool SiteLinks::isCollected(int site)
{
    const auto record = basBrisk::SiteRead(site);
    return ToCurrency(record.value(Claimed)) && !ToCurrency(record.value(Outstanding));
}
