#include "print.h"

#include "document/data/cover.h"
#include "document/pricing/claim.h"
#include "document/pricing/tax.h"
#include "shell/core/company.h"

#include <gmock/gmock.h>
#include <random>

void PrintTo(const Payments &it, std::ostream *out)
{
    for (const Money amount : {it.total, it.received, it.thisTime, it.later, it.paid})
        *out << generalText(amount).toStdString() << ' ';
}

namespace {

constexpr Money job = 3'200'000;

Payments whole()
{
    return Payments{.total = job}.anew();
}

}

TEST(Payments, AnAgreementStays)
{
    const Payments part = whole().withOpen(960'000), second = part.next().withOpen(1'280'000);
    const Payments last = second.next(), letOff = whole().withOpen(3'000'000).withLater(0);
    const Payments deposit = whole().withReceived(1'100'000);
    // clang-format off
    const struct { const char *what; Payments got, wanted; Money open; } cases[] = {
        {"a part",                part,                                       {job, 0, 960'000, 2'240'000}, 960'000},
        {"a further line",        part.withTotal(job + 10'000),               {job + 10'000, 0, 960'000, 2'250'000}, 960'000},
        {"lines that come later", Payments().withOpen(960'000).withTotal(job), part, 960'000},
        {"the second part",       second,                                     {job, 960'000, 1'280'000, 960'000}, 1'280'000},
        {"the bank kept its fee", second.withReceived(959'560),               {job, 959'560, 1'280'000, 960'440}, 1'280'000},
        {"the last part",         last,                                       {job, 2'240'000, 960'000, 0}, 960'000},
        {"a change order",        last.withTotal(job + 228'855),              {job + 228'855, 2'240'000, 1'188'855, 0}, 1'188'855},
        {"less than was agreed",  second.withTotal(2'000'000),                {2'000'000, 960'000, 1'040'000, 0}, 1'040'000},
        {"a part of nothing",     whole().withOpen(0),                        {job, 0, 0, job}, 0},
        {"after all the whole",   whole().withOpen(0).withLater(0),           whole(), job},
        {"a deposit",             deposit,                                    {job, 1'100'000, 2'100'000, 0}, 2'100'000},
        {"and as much again",     deposit.withPaid(2'200'000),                {job, 2'200'000, 2'100'000, 0, 1'100'000}, 1'000'000},
        {"that is taken back",    deposit.withPaid(2'200'000).withReceived(1'100'000), deposit, 2'100'000},
        {"paid",                  part.withReceived(960'000),                 {job, 960'000, 960'000, 2'240'000, 960'000}, 0},
        {"paid, less the fee",    part.withReceived(959'560),                 {job, 959'560, 960'000, 2'240'000, 959'560}, 440},
        {"and the fee came, too", part.withReceived(959'560).withReceived(960'000), part.withReceived(960'000), 0},
        {"no, it was another's",  part.withReceived(960'000).withReceived(0), part, 960'000},
        {"a 0 too many",          part.withReceived(9'600'000),               {job, 9'600'000, 960'000, 2'240'000, 9'600'000}, -8'640'000},
        {"and corrected",         part.withReceived(9'600'000).withReceived(960'000), part.withReceived(960'000), 0},
        {"the next after that",   part.withReceived(959'560).next(),          {job, 960'000, 2'240'000, 0}, 2'240'000},
        {"all is paid",           whole().withReceived(job),                  {job, job, job, 0, job}, 0},
        {"then a further line",   whole().withReceived(job).withTotal(job + 5000), {job + 5000, job, job + 5000, 0, job}, 5000},
        {"too much is paid",      whole().withReceived(job + 10'000),         {job, job + 10'000, job, 0, job + 10'000}, -10'000},
        {"all, in place of a part", part.withReceived(job),                   {job, job, 960'000, 2'240'000, job}, -2'240'000},
        {"a part of it is paid",  whole().withPaid(1'000'000),                {job, 1'000'000, job, 0, 1'000'000}, 2'200'000},
        {"then all",              whole().withPaid(1'000'000).withReceived(job), {job, job, job, 0, job}, 0},
        {"a part of the part",    part.withPaid(500'000),                     {job, 500'000, 960'000, 2'240'000, 500'000}, 460'000},
        {"he lets him off",       part.withPaid(500'000).withLater(0),        {job, 500'000, 960'000, 0, 500'000}, 460'000},
        {"the same bill again",   part.withReceived(960'000).withOpen(1'280'000), {job, 960'000, 2'240'000, 960'000, 960'000}, 1'280'000},
        {"let off with",          letOff,                                     {job, 0, 3'000'000, 0}, 3'000'000},
        {"and a deposit",         letOff.withReceived(1'000'000),             {job, 1'000'000, 2'000'000, 0}, 2'000'000},
        {"and a further line",    letOff.withTotal(job + 20'000),             {job + 20'000, 0, 3'000'000, 20'000}, 3'000'000},
        {"and a line for it",     letOff.withTotal(3'000'000),                {3'000'000, 0, 3'000'000, 0}, 3'000'000},
        {"and paid",              letOff.withReceived(3'000'000),             {job, 3'000'000, 3'000'000, 0, 3'000'000}, 0},
        {"and paid, less the fee", letOff.withReceived(2'999'560),            {job, 2'999'560, 3'000'000, 0, 2'999'560}, 440},
        {"and a part is paid",    letOff.withPaid(1'000'000),                 {job, 1'000'000, 3'000'000, 0, 1'000'000}, 2'000'000},
        {"and then the rest",     letOff.withPaid(1'000'000).withReceived(3'000'000), letOff.withReceived(3'000'000), 0},
        {"the last is taken back", last.withTotal(-960'000),                  {-960'000, 0, -960'000, 0}, -960'000},
        {"taken back and repaid", Payments{.total = -job}.anew().withReceived(-job), {-job, -job, -job, 0, -job}, 0},
    };
    // clang-format on
    for (const auto &[what, got, wanted, open] : cases) {
        EXPECT_EQ(got, wanted) << what;
        EXPECT_EQ(got.open(), open) << what;
    }
}

TEST(Payments, TheirPartsMakeTheWhole)
{
    company.TaxRate = 100;
    company.TaxRound = Rounding::Down;
    std::mt19937 random(45);
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    for (int round = 0; round < 200; ++round) {
        const BySide<Money> sums{1'000'000 + upTo(9'000'000), upTo(9'000'000)};
        QStringList Face(Cover::fields + 1);
        Face[Cover::Tax] = upTo(1) ? "外税" : "内税";
        Payments bill = Payments{.total = basEstimate::coverTotal(sums.estimate, Face[Cover::Tax], {}).total}.anew();
        const Money total = bill.total;
        Money amounts, open, costs, net, unpaid;
        for (int part = upTo(3); part >= 0; --part) {
            if (part > 0)
                bill = bill.withOpen(Money(10'000 + upTo(200'000)));
            const Money claimed = bill.thisTime;
            if (const int fee = upTo(1) * 440; upTo(1)) // Some note the payment in the bill, others do not.
                bill = bill.withReceived(bill.received + claimed - fee), unpaid += fee;
            else
                unpaid += claimed;
            bill.putInto(Face);
            EXPECT_EQ(Payments::in(Face, {}), bill) << "files of earlier versions";
            const Claim claim = Claim::of(DocumentKind::Bill, Face, bill, sums);
            amounts += claim.amount;
            open += claim.open;
            costs += claim.cost;
            net += claim.net;
            bill = bill.next();
        }
        EXPECT_EQ(std::tuple(amounts, open, costs), std::tuple(total, unpaid, sums.cost));
        EXPECT_LE(abs(net - (Face[Cover::Tax] == "外税" ? sums.estimate : total - trunc(total * 100 / 1100))), 4);
    }
}

TEST(Payments, EachPartHasItsShareOfATaxThatWasTypedAsASum)
{
    QStringList Face(Cover::fields + 1);
    Face[Cover::Tax] = "90000";
    const Payments bill = Payments{.total = 1'090'000}.anew();
    for (const auto &[now, net] : {std::pair(bill, 1'000'000),
                                   {bill.withReceived(1'090'000), 1'000'000},
                                   {bill.withPaid(500'000), 1'000'000},
                                   {bill.withReceived(545'000), 500'000}}) {
        now.putInto(Face);
        EXPECT_EQ(Claim::of(DocumentKind::Bill, Face, now, {1'000'000, 0}).net, net);
    }
}
