#include "double_claims.h"

#include "shell/core/books.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"

using namespace basQuillon;

namespace {

struct Part { // of what a job costs
    Money from, to, total;

    static Part of(const ListedCover &bill)
    {
        const Payments payments = bill.payments();
        const Money to = payments.before + bill.claim(DocumentKind::Bill).amount;
        return {payments.before, to, to + payments.later};
    }
    // Where the job has grown since, a later bill may begin even behind the end of this one.
    bool isClaimedBy(const Part &other) const { return from < to && other.from < other.to && from < other.to; }
    // The next bill begins where the last one ended, whatever has been written into its name.
    bool isLike(const Part &other) const { return total == other.total || (from && from == other.from); }
};

// Whoever has not been filled in yet may be anybody.
bool mayBeOne(const QString &customer, const QString &other)
{
    return customer.isEmpty() || other.isEmpty() || isSameCustomer(customer, other) ||
           isSimilarCustomer(customer, other);
}

// Many add "第2回" to the name.
bool isSimilarName(const QString &one, const QString &other)
{
    const QString name = plainName(one), otherName = plainName(other);
    if (name.isEmpty() || otherName.isEmpty())
        return name == otherName;
    return name.startsWith(otherName) || otherName.startsWith(name);
}

struct Relative {
    Part part;
    QString name; // "7番 山田邸改修"
    QString holder;
};

// The bills that may be of the same job, but for those that the caller has no use for.
template<class Filter> QList<Relative> relativesOf(const ListedCover &bill, const Book &book, Filter isWanted)
{
    const Part part = Part::of(bill);
    const QString customer = bill.fields[Cover::Customer], site = bill.fields[Cover::SiteNumber];
    const QString label = book.place().BS ? books.BookTable.value(book.place().BS).label + ' ' : QString();
    const Shelf shelf = book.shelf();
    const ListImage list = book.read().image();
    const Station here = Station::here();
    QList<Relative> relatives;
    for (int index = 1; index <= list.count(); ++index) {
        const PickEntry entry = list.entry(index);
        if (!mayBeOne(customer, entry.customer) && (site.isEmpty() || !entry.site))
            continue; // Only the others' files are read.
        const auto files = shelf.find(entry.number);
        const auto cover = files ? files->cover() : std::nullopt;
        if (!cover)
            continue;
        const Part other = Part::of(*cover);
        const QStringList &fields = cover->fields;
        const bool isSameSite = !site.isEmpty() && fields[Cover::SiteNumber] == site;
        if (isWanted(other) && (isSameSite || mayBeOne(customer, fields[Cover::Customer])) &&
            (part.isLike(other) || isSimilarName(bill.fields[Cover::Name], fields[Cover::Name])))
            relatives.append({other, label + QString::number(entry.number) + "番 " + fields[Cover::Name],
                              EntryRules::isEditedByOther(entry, here) ? "（" + EntryRules::holder(entry) + "）" : ""});
    }
    return relatives;
}

}

QStringList DoubleClaims::in(const Book &book, const ListedCover &bill)
{
    const Part part = Part::of(bill);
    QStringList claims;
    for (const auto &[other, name, holder] :
         relativesOf(bill, book, [&](const Part &it) { return part.isClaimedBy(it); }))
        claims.append(name + "　" + format(other.to - other.from, "#,##0") + "円" + holder);
    return claims;
}

QStringList DoubleClaims::leftBehind(const Book &book, const ListedCover &bill, QList<Money> formerEnds)
{
    // A bill that begins there goes on from others, or from none.
    formerEnds.removeAll(Part::of(bill).from);
    formerEnds.removeAll(0);
    if (formerEnds.isEmpty())
        return {};
    const auto relatives = relativesOf(bill, book, [&](const Part &it) {
        return it.from < it.to && (formerEnds.contains(it.from) || formerEnds.contains(it.to));
    });
    QStringList later;
    for (const auto &[other, name, holder] : relatives)
        if (formerEnds.contains(other.from) &&
            std::ranges::none_of(relatives, [&](const Relative &it) { return it.part.to == other.from; }))
            later.append(name + "　既入金額 " + format(other.from, "#,##0") + "円" + holder);
    return later;
}
