#include "cover_fields.h"

#include "document/data/clsEstimate.h"
#include "document/pricing/tax.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"

using namespace basQuillon;

namespace CoverFields {

namespace {

void storeAmount(Cover &cover, int field, Money amount)
{
    const OnError skip{Answer::Next}; // A figure too large to reckon with counts as 0.
    const Payments now = cover.payments();
    amount = floor(amount);
    if (field == Cover::Received)
        cover.agree(now.withReceived(amount));
    else if (field == Cover::ThisTime)
        cover.agree(now.withOpen(amount));
    else if (field == Cover::Later)
        cover.agree(now.withLater(amount));
}

int stepDown(int field)
{
    if (field == Cover::CustomerDepartment || field == Cover::Remarks)
        return 3;
    const bool hasPartner = (field >= Cover::Name && field <= Cover::Customer) || field == Cover::Contact ||
                            (field >= Cover::Total && field < Cover::PersonInCharge);
    return hasPartner ? 2 : 1;
}

int stepUp(int field)
{
    if (field == Cover::Telephone)
        return -4;
    if (field == Cover::Contact || field == Cover::ExcludedWork || field == Cover::Received)
        return -3;
    const bool hasPartner = (field >= Cover::SiteNumber && field <= Cover::Customer) ||
                            field == Cover::CustomerDepartment ||
                            (field >= Cover::ActualPeriod && field <= Cover::PersonInCharge);
    return hasPartner ? -2 : -1;
}

}

bool isAmount(int field)
{
    return std::ranges::count(Cover::amounts, field) > 0;
}

QString stored(const Cover &cover, int field)
{
    if (field == Cover::IssueDate)
        return cover.issueDate.toString("yyyy/MM/dd");
    if (field == Cover::ThisTime)
        return generalText(cover.payments().open());
    return isAmount(field) ? CleanNumberText(cover.Face[field]) : cover.Face.value(field);
}

QString shown(const clsEstimate &document, int field)
{
    const Cover &cover = document.cover;
    if (field == Cover::IssueDate && cover.issueDate.isValid())
        return format(cover.issueDate, document.layout.mnuDateNengo ? "ggge年mm月dd日" : "yyyy年mm月dd日");
    return isAmount(field) ? format(ToCurrency(stored(cover, field)), "#########,###") : stored(cover, field);
}

QString entered(const clsEstimate &document, int field)
{
    return shown(document, field).isEmpty() ? QString() : stored(document.cover, field);
}

void store(clsEstimate &document, int field, const QString &text)
{
    Cover &cover = document.cover;
    if (field == Cover::IssueDate) {
        cover.issueDate = issueDate(text).value_or(cover.issueDate);
    }
    else if (isAmount(field)) {
        storeAmount(cover, field, ToCurrency(plainNumber(text).value_or(text)));
    }
    else {
        cover.extendTo(field);
        cover.Face[field] = CtrlEscape(text);
    }
    if (field == Cover::Tax || isAmount(field))
        taxAdjust(document);
}

void taxAdjust(clsEstimate &document)
{
    const OnError skip{Answer::Next};
    Cover &cover = document.cover;
    if (const Payments now = cover.payments(); now != cover.followed)
        cover.agreed = now;
    const Money sum = document.Total(Side::Estimate);
    basEstimate::noteTypedTax(cover, sum);
    cover.followed = cover.agreed.withTotal(basEstimate::coverTotal(company, cover, sum).total);
    cover.followed.putInto(cover.Face);
}

QString taxText(Tax tax)
{
    const QString rate = " 税率" + A2Z(generalText(Money(company.TaxRate) / 10)) + "％";
    switch (tax) {
    case Tax::Added: return "外税" + rate;
    case Tax::Included: return "内税" + rate;
    case Tax::Without: return "税抜";
    case Tax::None: break;
    }
    return {};
}

std::optional<QDate> issueDate(const QString &text)
{
    if (QString(text).remove(u'/').trimmed().isEmpty())
        return QDate();
    const auto date = toDate(text);
    const int year = date ? date->date().year() : 0;
    return year >= 1950 && year <= 2155 ? std::optional(date->date()) : std::nullopt; // The file has one byte for it.
}

int neighbour(int field, Step direction, int maxFaces)
{
    const int distance = direction == Step::Down   ? stepDown(field)
                         : direction == Step::Up   ? stepUp(field)
                         : direction == Step::Next ? 1
                                                   : -1;
    const int target = field + distance == Cover::Total ? field + 2 * distance : field + distance;
    return target < 0 || target > maxFaces ? field : target;
}

}
