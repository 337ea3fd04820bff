#include "double_claims.h"

#include "shell/core/books.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_parts.h"

#include <QRegularExpression>

using namespace basQuillon;

namespace {

struct Part { // of what a job costs
    Money from, to, total;
    Money elsewhere; // Another bill has asked for this before it, which may stand in no list.

    static Part of(const ListedCover &bill)
    {
        const Payments payments = bill.payments();
        const Money to = payments.before + bill.claim(DocumentKind::Bill).amount;
        return {payments.before, to, to + payments.later, payments.elsewhere};
    }
    // The job may have grown since. Below 0 this gives back what others have claimed there.
    Money claimedBehind(Money start) const { return std::max(to, start) - std::max(from - elsewhere, start); }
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
    static const QRegularExpression count(R"(\(?第?[\d一二三四五六七八九十]+回目?(請求)?分?\)?$)");
    const QString name = plainName(one).remove(count), otherName = plainName(other).remove(count);
    if (name.isEmpty() || otherName.isEmpty())
        return name == otherName;
    return name.startsWith(otherName) || otherName.startsWith(name);
}

struct Relative {
    PickEntry entry;
    QString name;
    ListedCover cover;
};

QString nameOf(const Book &book, int number, const ListedCover &bill)
{
    const int company = book.place().BS;
    return (company ? books.BookTable.value(company).label + ' ' : QString()) + QString::number(number) + "番 " +
           bill.fields[Cover::Name];
}

// Only the files of bills that may be this customer's are read.
template<class Filter> QList<Relative> relativesOf(const ListedCover &bill, const Book &book, Filter isWanted)
{
    const QString customer = bill.fields[Cover::Customer], site = bill.fields[Cover::SiteNumber];
    const Shelf shelf = book.shelf();
    const ListImage list = book.read().image();
    QList<Relative> relatives;
    for (int index = 1; index <= list.count(); ++index) {
        const PickEntry entry = list.entry(index);
        if (!mayBeOne(customer, entry.customer) && (site.isEmpty() || !entry.site))
            continue;
        const auto files = shelf.find(entry.number);
        if (const auto cover = files ? files->cover() : std::nullopt; cover && isWanted(entry, *cover))
            relatives.append({entry, nameOf(book, entry.number, *cover), *cover});
    }
    return relatives;
}

// A bill that was taken back follows none. The last one of a job takes what the others leave, even if that was nothing.
QList<Relative> othersThatAsk(const Book &book, const ListedCover &bill, int number)
{
    return relativesOf(bill, book, [&](const PickEntry &entry, const ListedCover &other) {
        const Payments payments = other.payments();
        const bool isLast = payments.before && !payments.later;
        return entry.number != number && (isLast || other.claim(DocumentKind::Bill).amount != 0);
    });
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

// Who goes on from whom is found by the amounts as they were, so whoever has moved is left out.
void follow(const QList<Relative> &relatives, const ListedCover &bill, const QList<Money> &begins, Money end,
            QList<Book::Account> &moved)
{
    const auto isLeft = [&](const Relative &other) {
        return mayBeOfOneJob(bill, other.cover) && std::ranges::none_of(moved, [&](const Book::Account &it) {
                   return it.bill.number == other.entry.number;
               });
    };
    // Another bill ends there, too. That of the next house at the same price has another name.
    const auto goesOnFromOther = [&](const Relative &next, Money begin) {
        const auto isNamedLike = [&](const ListedCover &other) {
            return isSimilarName(next.cover.fields[Cover::Name], other.fields[Cover::Name]);
        };
        return std::ranges::any_of(relatives, [&](const Relative &other) {
            const Part part = Part::of(other.cover);
            return part.from != part.to && part.to == begin && isLeft(other) &&
                   (isNamedLike(other.cover) || !isNamedLike(bill));
        });
    };
    for (const Relative &next : relatives) {
        const Payments seen = next.cover.payments();
        // A deposit that another bill asked for may have been noted on this one, and lies between the two.
        const bool isBetween = !begins.contains(seen.before) && seen.before != seen.elsewhere;
        const Money deposit = isBetween ? seen.elsewhere : Money(), begin = seen.before - deposit;
        if (!begins.contains(begin) || !isLeft(next) || goesOnFromOther(next, begin))
            continue;
        const Payments now = seen.beginningAt(end + deposit);
        if (now != seen)
            moved.append({next.entry, next.name, seen, now});
        const Money nextEnd = now.next().before;
        follow(relatives, next.cover, formerEndsOf(next.cover, {seen.next().before}, nextEnd), nextEnd, moved);
        if (!seen.asked()) // It was left nothing, so the one after it begins there, too.
            end = nextEnd;
    }
}

// He may have changed its number since, or an older program has written no identity.
bool isFormer(const ListedCover &bill, const PickEntry &entry, const ListedCover &other)
{
    return bill.formerBill ? other.identity == bill.formerBill
                           : bill.differenceOf > 0 && entry.number == bill.differenceOf;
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
            claims.append(name + "　" + yen(other.to - other.from) +
                          (EntryRules::isEditedByOther(entry, here) ? "（" + EntryRules::holder(entry) + "）" : ""));
    }
    return part.from < part.to && claimed > 0 ? claims : QStringList();
}

QString DoubleClaims::doubt(const QStringList &claims)
{
    return "同じ工事らしい請求書が、もうあります。\r" + firstOf(claims).join('\r') +
           "\r同じ金額を二度請求するかもしれません。";
}

QList<Book::Account> DoubleClaims::following(const Book &book, const ListedCover &bill, int number,
                                             const QList<Money> &formerEnds, Money end)
{
    QList<Book::Account> found;
    if (const QList<Money> ends = formerEndsOf(bill, formerEnds, end); !ends.isEmpty())
        follow(othersThatAsk(book, bill, number), bill, ends, end, found);
    return found;
}

QList<Book::Account> DoubleClaims::displaced(const Book &book, const ListedCover &bill, const PickEntry &entry,
                                             bool isAlone)
{
    const Payments seen = bill.payments();
    QList<Book::Account> found;
    if (!(seen.before || seen.later) || !seen.asked())
        return found;
    QList<Relative> job = othersThatAsk(book, bill, entry.number);
    job.removeIf([&](const Relative &other) { // The next house at the same price has a first bill, too.
        return !isSimilarName(bill.fields[Cover::Name], other.cover.fields[Cover::Name]);
    });
    const auto later = std::ranges::find_if(job, [&](const Relative &it) { return it.entry.number > entry.number; });
    const auto endsThere = [&](const Relative &it) { return Part::of(it.cover).to == seen.before; };
    Payments now = seen;
    if (isAlone && seen.before && !seen.elsewhere && later != job.begin() &&
        std::none_of(job.begin(), later, endsThere))
        if (const Part former = Part::of(std::prev(later)->cover); former.from || former.to != former.total)
            now = seen.beginningAt(former.to);
    QList<Money> begins{now.before};
    if (now != seen) {
        found.append({entry, nameOf(book, entry.number, bill), seen, now});
        begins.append(seen.next().before);
    }
    follow({later, job.end()}, bill, begins, now.next().before, found);
    return found;
}

std::optional<Book::Account> DoubleClaims::formerOf(const Book &book, const ListedCover &bill, int number)
{
    const Payments payments = bill.payments();
    const QString name = bill.fields[Cover::Name];
    // Two stations that have changed one bill leave two of it, with the same money on both.
    const auto isSame = [&](const ListedCover &other) {
        const Payments there = other.payments();
        return there.before == payments.before && there.paid == payments.paid && other.fields[Cover::Name] == name;
    };
    const auto isWanted = [&](const PickEntry &entry, const ListedCover &other) {
        const bool endsHere = other.payments().next().before == payments.before;
        return entry.number != number &&
               (isFormer(bill, entry, other) ||
                (payments.before && (endsHere || isSame(other)) && mayBeOfOneJob(bill, other)));
    };
    QList<Relative> found = payments.paid ? relativesOf(bill, book, isWanted) : QList<Relative>();
    if (found.isEmpty())
        return {};
    if (const auto same = std::ranges::find_if(found, isSame, &Relative::cover); payments.before && same != found.end())
        return Book::Account{same->entry, same->name, same->cover.payments(), same->cover.payments()};
    std::ranges::stable_partition(
        found, [&](const Relative &it) { return !isSimilarName(name, it.cover.fields[Cover::Name]); });
    const auto known =
        std::ranges::find_if(found, [&](const Relative &it) { return isFormer(bill, it.entry, it.cover); });
    const Relative &former = known == found.end() ? found.last() : *known;
    const Payments seen = former.cover.payments();
    const bool lacksItStill = known != found.end() && payments.paid < 0 && seen.open() == -payments.paid;
    return Book::Account{former.entry, former.name, seen,
                         lacksItStill ? seen : seen.withReceived(seen.received() + payments.paid)};
}

QStringList DoubleClaims::countedTwice(const Book &book, const std::optional<ListedCover> &bill)
{
    const ListedCover anybody{.fields = QStringList(Cover::fields + 1)};
    const auto isAny = [](const PickEntry &, const ListedCover &) { return true; };
    const QList<Relative> bills = relativesOf(bill.value_or(anybody), book, isAny);
    QStringList found;
    for (const Relative &next : bills) {
        const Money carried = next.cover.givenOut.value_or(Money());
        if (!carried)
            continue;
        for (const Relative &former : bills) {
            const Money open = former.cover.payments().open();
            const bool isTwice = carried < 0 ? open >= -carried : open <= -carried;
            if (isTwice && isFormer(next.cover, former.entry, former.cover))
                found.append(QString(carried < 0 ? "%1番の不足 %2は、%3番でも請求しています"
                                                 : "%1番に多く入っている %2は、%3番でも引いています")
                                 .arg(former.entry.number)
                                 .arg(yen(abs(carried)))
                                 .arg(next.entry.number));
        }
    }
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
        found.append({entry, name, cover.payments(), cover.payments(), cover.identity});
    std::ranges::stable_partition(found, [](const Book::Account &it) { return it.seen.open() > 0; });
    return found;
}

QList<Book::Account> DoubleClaims::openBefore(const Book &book, const ListedCover &bill, int number)
{
    const Money begin = bill.payments().before;
    const auto isOfJob = [&](const PickEntry &entry, const ListedCover &other) {
        return entry.number != number && mayBeOfOneJob(bill, other);
    };
    QList<Relative> earlier = begin ? relativesOf(bill, book, isOfJob) : QList<Relative>();
    Money furthest = begin; // The one before it may ask for less than it had taken along.
    for (const Relative &it : earlier)
        if (const Part part = Part::of(it.cover); part.to == begin)
            furthest = std::max(furthest, part.from);
    earlier.removeIf([&](const Relative &it) {
        return it.cover.payments().next().before > (it.entry.number < number ? furthest : begin);
    });
    const auto isNamedLike = [&](const Relative &it) {
        return isSimilarName(bill.fields[Cover::Name], it.cover.fields[Cover::Name]);
    };
    // The next house at the same price has a bill of its own for the same part.
    const auto isOfOtherJob = [&](const Relative &it) {
        const Part part = Part::of(it.cover);
        return !isNamedLike(it) && std::ranges::any_of(earlier, [&](const Relative &own) {
            const Part other = Part::of(own.cover);
            return isNamedLike(own) && other.from < part.to && part.from < other.to;
        });
    };
    QList<Book::Account> found;
    for (const Relative &it : earlier)
        if (const Payments seen = it.cover.payments(); seen.open() > 0 && !isOfOtherJob(it))
            found.append({it.entry, it.name, seen, seen.withReceived(seen.before + seen.asked())});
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
