#include "double_claims.h"

#include "shell/core/books.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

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
    // The job may have grown since. Below 0 this gives back what others have claimed there.
    Money claimedBehind(Money start) const { return std::max(to, start) - std::max(from, start); }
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
    PickEntry entry;
    QString name;
    ListedCover cover;
};

// Only the files of bills that may be this customer's are read.
template<class Filter> QList<Relative> relativesOf(const ListedCover &bill, const Book &book, Filter isWanted)
{
    const QString customer = bill.fields[Cover::Customer], site = bill.fields[Cover::SiteNumber];
    const QString label = book.place().BS ? books.BookTable.value(book.place().BS).label + ' ' : QString();
    const Shelf shelf = book.shelf();
    const ListImage list = book.read().image();
    QList<Relative> relatives;
    for (int index = 1; index <= list.count(); ++index) {
        const PickEntry entry = list.entry(index);
        if (!mayBeOne(customer, entry.customer) && (site.isEmpty() || !entry.site))
            continue;
        const auto files = shelf.find(entry.number);
        if (const auto cover = files ? files->cover() : std::nullopt; cover && isWanted(entry, *cover))
            relatives.append(
                {entry, label + QString::number(entry.number) + "番 " + cover->fields[Cover::Name], *cover});
    }
    return relatives;
}

bool mayBeOfOneJob(const ListedCover &bill, const ListedCover &other)
{
    const QString site = bill.fields[Cover::SiteNumber];
    const bool isSameSite = !site.isEmpty() && other.fields[Cover::SiteNumber] == site;
    return (isSameSite || mayBeOne(bill.fields[Cover::Customer], other.fields[Cover::Customer])) &&
           (Part::of(bill).isLike(Part::of(other)) ||
            isSimilarName(bill.fields[Cover::Name], other.fields[Cover::Name]));
}

// Where this bill has ended, and no longer does. A bill that begins where this one does goes on from others.
QList<Money> formerEndsOf(const ListedCover &bill, QList<Money> ends, Money end)
{
    for (const Money other : {end, Part::of(bill).from, Money()})
        ends.removeAll(other);
    return ends;
}

// A bill that begins elsewhere may also end there, and then the next one follows it.
void follow(QList<Relative> relatives, const ListedCover &bill, const QList<Money> &ends, Money end,
            QList<Book::Account> &following)
{
    relatives.removeIf([&](const Relative &other) { return !mayBeOfOneJob(bill, other.cover); });
    QList<Money> left = formerEndsOf(bill, ends, end);
    for (const Relative &other : relatives)
        left.removeAll(Part::of(other.cover).to);
    for (Relative &next : relatives) {
        const bool isDone = std::ranges::any_of(
            following, [&](const Book::Account &done) { return done.bill.number == next.entry.number; });
        if (isDone || !left.contains(Part::of(next.cover).from))
            continue;
        const Payments seen = next.cover.payments(), now = seen.beginningAt(end);
        following.append({next.entry, next.name, seen, now});
        next.cover.agree(now);
        follow(relatives, next.cover, {seen.next().before}, now.next().before, following);
    }
}

}

QStringList DoubleClaims::in(const Book &book, const ListedCover &bill)
{
    const Part part = Part::of(bill);
    const Station here = Station::here();
    const auto isOfJob = [&](const PickEntry &, const ListedCover &other) { return mayBeOfOneJob(bill, other); };
    Money claimed;
    QStringList claims;
    for (const auto &[entry, name, cover] : relativesOf(bill, book, isOfJob)) {
        const Part other = Part::of(cover);
        claimed += other.claimedBehind(part.from);
        if (other.claimedBehind(part.from) > 0)
            claims.append(name + "　" + format(other.to - other.from, "#,##0") + "円" +
                          (EntryRules::isEditedByOther(entry, here) ? "（" + EntryRules::holder(entry) + "）" : ""));
    }
    return part.from < part.to && claimed > 0 ? claims : QStringList();
}

QString DoubleClaims::doubt(const QStringList &claims)
{
    return "同じ工事らしい請求書が、もうあります。\r" + firstOf(claims).join('\r') +
           "\r同じ金額を二度請求するかもしれません。";
}

QList<Book::Account> DoubleClaims::following(const Book &book, const ListedCover &bill, const QList<Money> &formerEnds,
                                             Money end)
{
    QList<Book::Account> found;
    if (formerEndsOf(bill, formerEnds, end).isEmpty())
        return found;
    const auto asksOrGivesBack = [](const PickEntry &, const ListedCover &other) {
        return other.claim(DocumentKind::Bill).amount != 0;
    };
    follow(relativesOf(bill, book, asksOrGivesBack), bill, formerEnds, end, found);
    return found;
}

QList<Book::Account> DoubleClaims::unsettled(const Book &book, const ListedCover &bill, int former)
{
    const QString customer = bill.fields[Cover::Customer];
    const auto isUnsettled = [&](const PickEntry &entry, const ListedCover &other) {
        const Payments payments = other.payments();
        if (payments.paid == other.givenOut.value_or(Money()))
            return false;
        if (payments.open() > 0)
            return entry.number == former || mayBeOfOneJob(bill, other);
        return payments.open() < 0 && !customer.isEmpty() && isSameCustomer(customer, other.fields[Cover::Customer]);
    };
    QList<Book::Account> found;
    for (const auto &[entry, name, cover] : relativesOf(bill, book, isUnsettled))
        found.append({entry, name, cover.payments(), cover.payments()});
    std::ranges::stable_partition(found, [](const Book::Account &it) { return it.seen.open() > 0; });
    return found;
}

QList<Book::Account> DoubleClaims::creditsIn(const Book &book, const ListedCover &bill, int number, Money noted)
{
    QList<Book::Account> credits;
    for (Book::Account it : unsettled(book, bill, 0)) {
        if (it.seen.open() > 0 || it.bill.number == number || !noted)
            continue;
        const Money moved = std::min(noted, -it.seen.open());
        it.now.paid -= moved;
        noted -= moved;
        credits.append(it);
    }
    return credits;
}
