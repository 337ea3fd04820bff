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

}

QStringList DoubleClaims::in(const Book &book, const ListedCover &bill)
{
    const Part part = Part::of(bill);
    const QString customer = bill.fields[Cover::Customer], site = bill.fields[Cover::SiteNumber];
    const QString label = book.place().BS ? books.BookTable.value(book.place().BS).label + ' ' : QString();
    const Shelf shelf = book.shelf();
    const ListImage list = book.read().image();
    const Station here = Station::here();
    QStringList claims;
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
        if (part.isClaimedBy(other) && (isSameSite || mayBeOne(customer, fields[Cover::Customer])) &&
            (part.isLike(other) || isSimilarName(bill.fields[Cover::Name], fields[Cover::Name])))
            claims.append(label + QString::number(entry.number) + "番 " + fields[Cover::Name] + "　" +
                          format(other.to - other.from, "#,##0") + "円" +
                          (EntryRules::isEditedByOther(entry, here) ? "（" + EntryRules::holder(entry) + "）" : ""));
    }
    return claims;
}
