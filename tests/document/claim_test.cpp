#include "print.h"
#include "tax_texts.h"

#include "document/data/cover.h"
#include "document/pricing/claim.h"
#include "document/pricing/tax.h"
#include "shell/core/company.h"

#include <gmock/gmock.h>
#include <random>

void PrintTo(const Payments &it, std::ostream *out)
{
    for (const Money amount : {it.total, it.before, it.later, it.paid, it.elsewhere})
        *out << generalText(amount).toStdString() << ' ';
}

namespace {

constexpr Money job = 3'200'000;

}

TEST(Payments, TypingChangesWhatItNames)
{
    const Payments whole{.total = job}, part = whole.withOpen(960'000), second = part.next().withOpen(1'280'000);
    const Payments last = second.next(), deposit = whole.withReceived(500'000);
    // clang-format off
    const struct { const char *what; Payments got, wanted; Money open; } cases[] = {
        {"a part",                part,                                   {job, 0, 2'240'000}, 960'000},
        {"a further line",        part.withTotal(job + 10'000),           {job + 10'000, 0, 2'250'000}, 960'000},
        {"lines that come later", Payments().withOpen(960'000).withTotal(job), part, 960'000},
        {"a deposit before them", Payments().withReceived(500'000).withTotal(job), deposit, 2'700'000},
        {"the second part",       second,                                 {job, 960'000, 960'000}, 1'280'000},
        {"the last part",         last,                                   {job, 2'240'000}, 960'000},
        {"a change order",        last.withTotal(job + 228'855),          {job + 228'855, 2'240'000}, 1'188'855},
        {"less than was agreed",  second.withTotal(2'000'000),            {2'000'000, 960'000}, 1'040'000},
        {"a part of nothing",     whole.withOpen(0),                      {job, 0, job}, 0},
        {"after all the whole",   whole.withOpen(0).withLater(0),         whole, job},
        {"paid",                  part.withReceived(960'000),             {job, 0, 2'240'000, 960'000}, 0},
        {"a 0 too many",          part.withReceived(9'600'000),           {job, 0, 2'240'000, 9'600'000}, -8'640'000},
        {"a payment here and in the field beside", part.withReceived(960'000).withOpen(0), {job, 0, 2'240'000, 960'000}, 0},
        {"less than the others have asked for", second.withReceived(900'000), {job, 960'000, 960'000, -60'000}, 1'340'000},
        {"all is paid, and then a further line", whole.withReceived(job).withTotal(job + 5000), {job + 5000, 0, 0, job}, 5000},
        {"less than what the others lack, and then fewer lines", second.withReceived(900'000).withOpen(20'000).withTotal(910'000), {910'000, 960'000, 0, -60'000}, 10'000},
        {"the deposit had its own bill", deposit.withoutAsked(500'000), {job, 500'000, 0, 0, 500'000}, 2'700'000},
        {"only the deposit, not the earlier bill", second.withReceived(1'000'000).withoutAsked(40'000), {job, 1'000'000, 960'000, 0, 40'000}, 1'240'000},
        {"a whole bill is taken back", whole.withTotal(-job),             {-job}, -job},
        {"one in parts, too",     part.withTotal(-job),                   {-job}, -job},
    };
    // clang-format on
    for (const auto &[what, got, wanted, open] : cases) {
        EXPECT_EQ(got, wanted) << what;
        EXPECT_EQ(got.open(), open) << what;
    }
}

TEST(Payments, FilesOfOlderVersionsAskForWhatTheyDid)
{
    const struct {
        const char *what;
        QStringList stored; // total, received, this time, later
        Money open, later;
    } cases[] = {
        {"the oldest names no amount", {"1100000", "", "", ""}, 1'100'000, 0},
        {"nor beside a deposit", {"1100000", "100000", "", ""}, 1'000'000, 0},
        {"what is open", {"1100000", "300000", "200000", "600000"}, 200'000, 600'000},
        {"what was asked for, although it is paid", {"1100000", "300000", "300000", "800000"}, 0, 800'000},
        {"less than the total", {"1100000", "", "1000000", ""}, 1'000'000, 100'000},
        {"and that is paid", {"1100000", "999560", "1000000", ""}, 440, 100'000},
        {"nothing this time", {"1100000", "", "", "1100000"}, 0, 1'100'000},
    };
    for (const auto &[what, stored, open, later] : cases) {
        QStringList Face(Cover::fields + 1);
        for (int i = 0; const int field : Cover::amounts)
            Face[field] = stored[i++];
        const Payments bill = Payments::in(Face, {});
        EXPECT_EQ(std::tuple(bill.open(), bill.later, bill.total), std::tuple(open, later, Money(1'100'000))) << what;
    }
}

TEST(Payments, TheirPartsMakeTheWhole)
{
    const Company office{.TaxRate = 100, .TaxRound = Rounding::Down};
    std::mt19937 random(45);
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    for (size_t round = 0; round < 20 * std::size(taxExamples); ++round) {
        const BySide<Money> sums{1'000'000 + upTo(9'000'000), upTo(9'000'000)};
        QStringList Face(Cover::fields + 1);
        Face[Cover::Tax] = taxExamples[round % std::size(taxExamples)].text;
        SCOPED_TRACE(Face[Cover::Tax].toStdString());
        const auto [total, netOfAll] = basEstimate::coverTotal(office, sums.estimate, Face[Cover::Tax], {});
        Payments bill{.total = total};
        Money amounts, open, costs, net, unpaid;
        for (int part = upTo(3); part >= 0; --part) {
            if (part > 0)
                bill = bill.withOpen(Money(10'000 + upTo(200'000)));
            const Money claimed = bill.asked();
            if (const int fee = upTo(1) * 440; upTo(1)) // Some note the payment in the bill, others do not.
                bill = bill.withReceived(bill.before + claimed - fee), unpaid += fee;
            else
                unpaid += claimed;
            bill.putInto(Face);
            EXPECT_EQ(Payments::in(Face, {}), bill) << "files of earlier versions";
            const Claim claim = Claim::of(office, DocumentKind::Bill, Face, bill, sums);
            amounts += claim.amount;
            open += claim.open;
            costs += claim.cost.value();
            net += claim.net;
            bill = bill.next();
        }
        EXPECT_EQ(std::tuple(amounts, open, costs), std::tuple(total, unpaid, sums.cost));
        EXPECT_LE(abs(net - netOfAll), 4) << "Its parts bear another tax than the whole. Both follow taxBy.";
    }
}

TEST(Payments, EachPartHasItsShareOfATaxThatWasTypedAsASum)
{
    QStringList Face(Cover::fields + 1);
    Face[Cover::Tax] = "90000";
    const Payments bill{.total = 1'090'000};
    for (const auto &[now, net] : {std::pair(bill, 1'000'000),
                                   {bill.withReceived(1'090'000), 1'000'000},
                                   {bill.withReceived(500'000), 1'000'000},
                                   {bill.withReceived(545'000).withoutAsked(545'000), 500'000}}) {
        now.putInto(Face);
        EXPECT_EQ(Claim::of({}, DocumentKind::Bill, Face, now, {1'000'000, 0}).net, net);
    }
}
