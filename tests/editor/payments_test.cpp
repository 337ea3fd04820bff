// Jobs from the first bill to the last payment, beside a ledger that knows nothing of the program.
#include "cover_clerk.h"
#include "lists/books.h"

#include "document/formats/built_in_formats.h"
#include "document/pricing/claim.h"
#include "lists/runs/document_copy.h"
#include "lists/runs/double_claims.h"
#include "platform/forms/termination.h"
#include "printing/estimate/cover_texts.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"

#include <map>
#include <random>
#include <ranges>

namespace {

struct Account {                                  // of one bill
    Money total, billed, asked, later;            // The second is what the job's earlier bills asked for.
    Money deposit, paid;                          // There is another bill for the first.
    std::optional<Money> paidAtFirst = {};        // when it was printed by itself, or by an earlier bill
    std::optional<Money> part = {};               // This was agreed to be asked for, and the rest later.
    bool isOut = false;                           // It may have been printed by itself or stood in a total bill.
    std::optional<std::array<Money, 2>> approved; // what had been received and what was open then
    std::optional<QString> approvedSums = {};

    Money received() const { return billed + deposit + paid; }
    Money open() const { return asked - paid; }
    void share()
    {
        const Money rest = total - billed - deposit;
        later = part ? std::max(rest - *part, Money()) : Money();
        asked = rest - later;
    }
    bool isUnsettled() const { return paid != paidAtFirst.value_or(Money()) && open(); }
    void goOut()
    {
        paidAtFirst = paidAtFirst && abs(*paidAtFirst) < abs(paid) ? paidAtFirst : paid;
        isOut = true;
        part = later ? std::optional(asked) : std::nullopt;
    }
};

struct Jobs : CoverClerk {
    Book bills{BookPlace::own(Bill, 0)};
    int number = 0;
    Account job;
    std::map<int, Account> earlier; // by the numbers of their bills
    Money deposits, cash;
    std::mt19937 random{qEnvironmentVariableIsSet("BRISK_SEED") ? unsigned(qEnvironmentVariableIntValue("BRISK_SEED"))
                                                                : 38};
    int questions = 0, depositQuestions = 0; // The clerk answers what he is asked, and only that.
    bool isElsewhere = false, isLast = false, isSure = true;
    const QScopedValueRollback<decltype(msgBoxReply)> answers{
        msgBoxReply, [this](const QString &text, int, const QString &) {
            ++questions;
            depositQuestions += text.contains("別の請求書");
            const bool isYes = text.contains("足して")       ? isLast
                               : text.contains("別の請求書") ? isElsewhere
                               : text.contains("このまま")   ? isSure
                                                             : false;
            return isYes ? Msg::yesPressed : Msg::noPressed;
        }};

    void SetUp() override
    {
        folders.BilPath = "C:\\EST\\DATA\\bil\\";
        Folder::makeAll(folders.BilPath);
        File::replace(bills.place().listPath(), "");
        add("社長", "A");
        members.NetWork = true;
        for (const Right::Path right : {Right::Approve(Bill), Right::EditCover(Bill)})
            members.PermitTable[right] = 0xFF;
        signIn(1);
        list->isCredit = [this](Money noted) { return noted <= credit(); };
    }

    Money upTo(Money most) { return random() % unsigned(std::max(most, Money(1)).number()) + 1; }
    bool perhaps() { return random() % 2; }

    void openBill(bool isNew)
    {
        DocumentToOpen bill = entry();
        bill.id = {.wk = Bill, .EstNum = number};
        bill.EstFile = bills.shelf().takeFileName(number);
        bill.Append = isNew;
        open(bill).menus.mnuFace.click();
    }
    void write(int field, Money amount)
    {
        const Payments before = document().cover.payments();
        enter(field, generalText(amount));
        const Payments after = document().cover.payments();
        if (before == after || perhaps())
            return;
        press(*window, "Ctrl+Z");
        EXPECT_EQ(document().cover.payments(), before);
        press(*window, "Ctrl+Q");
        EXPECT_EQ(document().cover.payments(), after);
        press(*window, "Return"); // An open field shows its figure without commas.
    }
    void setLines(Money total)
    {
        fill(document().estm(0), 1, "足場", 1, total);
        window->cover.taxAdjust();
    }

    void begin()
    {
        job = {};
        earlier.clear();
        deposits = cash = 0;
        EXPECT_EQ(bills.addNew(++number, Station::here()), ListOutcome::Done);
        EXPECT_EQ(bills.release(number, Station::here()), ListOutcome::Done); // as when it is closed
        openBill(true);
        window->Face(Cover::Name, QString("工事%1号").arg(number));
        window->Face(Cover::Customer, QString("施主%1号").arg(number));
        window->Face(Cover::Tax, "税抜");
        changeLines(3'519'000);
    }
    void changeLines(Money by)
    {
        job.total += by;
        job.share();
        setLines(job.total);
    }
    void askForPart()
    {
        const Money part = upTo(job.open() + job.later);
        write(Cover::ThisTime, part);
        if (part == job.open())
            return;
        job.part = job.paid + part;
        job.share();
        if (!job.later)
            job.part.reset();
    }
    void sendPart()
    {
        if (job.open() + job.later <= 0 || perhaps())
            return;
        askForPart();
        goOut();
    }
    void goOut()
    {
        if (perhaps()) {
            job.isOut = true; // Only a total bill asks for it.
            return;
        }
        document().giveOut();
        if (!job.approved)
            job.goOut();
    }
    void receive(Money came) // He enters the sum, or what the bill still asks for.
    {
        const Payments before = document().cover.payments();
        if (perhaps()) { // A slip of the pen, which he sees.
            isLast = isElsewhere = isSure = perhaps();
            write(Cover::Received, perhaps() ? 10 * (job.received() + came) : came);
            if (document().cover.payments() != before)
                press(*window, "Ctrl+Z");
            press(*window, "Return");
            EXPECT_EQ(document().cover.payments(), before);
        }
        questions = depositQuestions = 0;
        isSure = true;
        isElsewhere = !job.isOut && perhaps();
        const bool isTooMuch = job.asked && job.paid + came > std::max(job.asked, Money());
        const bool mayBeDeposit = !job.paidAtFirst && !job.paid && came < job.open() && came > credit();
        isLast = came == job.open() && perhaps();
        const Money typed = isLast ? came : sumWith(came);
        const bool mayBeBoth = typed == job.received() || (typed == job.open() && job.paid > 0);
        write(Cover::Received, typed);
        cash += came;
        EXPECT_EQ(depositQuestions, mayBeDeposit);
        EXPECT_EQ(questions, isTooMuch + mayBeDeposit + mayBeBoth);
        if (isElsewhere && mayBeDeposit)
            return comesFromElsewhere(came);
        job.paid += came;
    }
    // Where a shortage that was taken along stands, what came is added to it.
    Money sumWith(Money came) const { return std::max(job.received(), Money()) + came; }
    Money credit() const
    {
        Money sum;
        for (const auto &[bill, account] : earlier)
            if (account.isUnsettled())
                sum -= std::min(account.open(), Money());
        return sum;
    }
    void deductByHand()
    {
        Money left = std::min(credit(), job.open());
        if (job.isOut || left <= 0)
            return;
        left = std::min(left, upTo(left));
        depositQuestions = 0;
        isLast = false;
        write(Cover::Received, sumWith(left));
        EXPECT_EQ(depositQuestions, 0);
        job.paid += left;
        EXPECT_TRUE(window->unload());
        EXPECT_EQ(bills.settle(DoubleClaims::creditsIn(bills, *list->row, number, left)), ListOutcome::Done);
        for (auto &[bill, account] : earlier)
            if (account.isUnsettled() && account.open() < 0) {
                const Money moved = std::min(left, -account.open());
                account.paid -= moved;
                left -= moved;
            }
        openBill(false);
    }
    // What an earlier bill asks for may come weeks later, and not to the yen.
    void payLate()
    {
        const auto late = std::ranges::find_if(earlier, [](const auto &it) { return it.second.open() > 0; });
        if (late == earlier.end() || random() % 2)
            return;
        EXPECT_TRUE(window->unload());
        const int last = std::exchange(number, late->first);
        std::swap(job, late->second);
        openBill(false);
        receive(perhaps() ? job.open() : upTo(job.open() + 50'000));
        EXPECT_TRUE(window->unload());
        std::swap(job, late->second);
        number = last;
        openBill(false);
    }
    void comesFromElsewhere(Money came)
    {
        cash -= came;
        job.deposit += came;
        job.part = job.later ? std::optional(job.asked - came) : std::nullopt;
        job.share();
    }
    void nextBill()
    {
        {
            const QScopedValueRollback alone(members.NetWork, false); // A copy of this process would ask the server.
            window->saveNow();
        }
        const bool staysOpen = perhaps();
        EXPECT_TRUE(staysOpen || window->unload());
        auto copy = *DocumentCopy::of(bills.shelf(), number, bills.place(), {});
        EXPECT_TRUE(copy.isOfParts());
        copy.claimNext();
        earlier[number] = job;
        deposits += job.deposit;
        job = {.total = job.total, .billed = job.billed + job.deposit + job.asked, .asked = job.later};
        const auto differences = staysOpen ? QList<Book::Account>() : takeAlong(copy);
        EXPECT_EQ(copy.addTo(bills, ++number, differences), ListOutcome::Done);
        Account &last = earlier[number - 1];
        const Money by = staysOpen && !last.approved && last.open() > 0 ? askForLess(last) : Money();
        EXPECT_TRUE(!staysOpen || window->unload());
        followed(by);
        openBill(false);
    }
    QList<Book::Account> takeAlong(DocumentCopy &copy)
    {
        const auto found = DoubleClaims::unsettled(bills, copy.cover(), number);
        EXPECT_EQ(found.size(), std::ranges::count_if(earlier, [](const auto &it) { return it.second.isUnsettled(); }));
        QList<Book::Account> differences;
        for (Book::Account it : perhaps() ? found : QList<Book::Account>()) {
            copy.takeAlong(it);
            differences.append(it);
            Account &bill = earlier[it.bill.number];
            const Money moved = std::max(bill.open(), -job.open());
            bill.paid += moved;
            job.paid -= moved;
            job.paidAtFirst = job.paid;
        }
        return differences;
    }
    // Whoever closes an earlier bill that asks for less by now has the next one follow.
    void followed(Money by)
    {
        QList<Money> formerEnds;
        for (const Payments &each : list->news.former)
            formerEnds.append(each.next().before);
        const auto later =
            DoubleClaims::following(bills, *list->row, number - 1, formerEnds, list->row->payments().next().before);
        EXPECT_EQ(!later.isEmpty(), by != 0);
        EXPECT_EQ(bills.settle(later), ListOutcome::Done);
        job.billed -= by;
        job.share();
    }
    Money askForLess(Account &bill)
    {
        const Money by = upTo(bill.open());
        bill.asked -= by;
        bill.later += by;
        write(Cover::ThisTime, bill.open());
        return by;
    }
    bool mayCorrectLast() const
    {
        const auto last = earlier.find(number - 1);
        const bool isClear = job.isOut ? !job.approved : !job.paid;
        return isClear && last != earlier.end() && !last->second.approved && last->second.open() > 0;
    }
    void correctLast() // The earlier bill had asked for too much.
    {
        EXPECT_TRUE(window->unload());
        --number;
        openBill(false);
        const Money by = askForLess(earlier[number]);
        EXPECT_TRUE(window->unload());
        ++number;
        followed(by);
        openBill(false);
    }
    void takeBack() // as the help says
    {
        isElsewhere = false;
        const Money moved = job.paid;
        if (moved)
            write(Cover::Received, 0);
        write(Cover::ThisTime, 0);
        EXPECT_TRUE(window->unload());
        auto copy = *DocumentCopy::of(bills.shelf(), number, bills.place(), {});
        copy.claimNext();
        EXPECT_EQ(copy.cover().payments().before, job.billed + job.deposit);
        EXPECT_EQ(copy.addTo(bills, number + 1), ListOutcome::Done);
        earlier[number++] = {.total = job.total, .later = job.later + job.asked};
        openBill(false);
        deposits += job.deposit;
        job.billed += std::exchange(job.deposit, 0);
        job.goOut();
        job.paidAtFirst.reset();
        job.isOut = false;
        if (job.later)
            write(Cover::ThisTime, job.asked);
        isLast = false;
        if (moved)
            write(Cover::Received, job.received());
    }

    void check()
    {
        const Cover &cover = document().cover;
        const Claim claim =
            Claim::of(company, Bill, cover.Face, cover.payments(), {document().Total(Side::Estimate), 0});
        const auto text = [](Money amount) { return format(amount, "#########,###"); };
        EXPECT_EQ(
            (QStringList{shown(Cover::Total), shown(Cover::Received), shown(Cover::ThisTime), shown(Cover::Later)}),
            (QStringList{text(job.total), text(job.received()), text(job.open()), text(job.later)}));
        EXPECT_EQ(std::tuple(claim.amount, claim.open), std::tuple(job.asked, job.open()));

        const PrintedDocument printed{document(), Bill};
        const PrintFormat form = basEstimate::builtInFormat(basEstimate::standardA4, Bill);
        const PrintOptions options{.thisTime = true};
        const CoverTexts paper(printed, form, options);
        const auto [received, open] = job.approved.value_or(std::array{job.received(), job.open()});
        if (received || job.later) {
            EXPECT_EQ((QStringList{paper.value(FaceItem::Received), paper.value(FaceItem::ThisTime)}),
                      (QStringList{format(received, "#,##0"), format(open, "#,##0")}));
        }
        const QString sums = paper.freeText("<ESTTOTAL> <ESTCOST> <ESTTAX>");
        if (job.approved) {
            EXPECT_EQ(sums, job.approvedSums.value_or(sums)) << "What was approved is printed as it was.";
            job.approvedSums = sums;
        }
    }

    // Whoever makes the next bill of an earlier one would bill the same money again.
    void copyEach()
    {
        earlier[number] = job;
        const Money end = job.total - job.later;
        bool isAsked = false;
        for (const auto &[bill, account] : earlier | std::views::reverse) {
            auto copy = *DocumentCopy::of(bills.shelf(), bill, bills.place(), {});
            EXPECT_EQ(copy.cover().payments(), Payments{.total = account.total}) << "It may be for another customer.";
            copy.claimNext();
            const bool isTwice = isAsked && account.later > 0 && end > account.total - account.later;
            EXPECT_EQ(DoubleClaims::in(bills, copy.cover()).isEmpty(), !isTwice) << bill;
            isAsked |= account.asked > 0;
        }
    }
    Money sumOf(int first, Money Claim::*figure) const
    {
        Money sum;
        for (int bill = first; bill <= number; ++bill) {
            const ListedCover cover = *bills.shelf().find(bill)->cover();
            sum += cover.claim(Bill).*figure;
        }
        return sum;
    }
};

}

TEST_F(Jobs, AreWhatTheLedgerSays)
{
    for (int round = 0; round < 25 && !HasFailure(); ++round) {
        begin();
        sendPart();
        const int first = number;
        for (int step = 0; step < 20 && !HasFailure(); ++step) {
            const int event = int(random() % 20);
            SCOPED_TRACE(testing::Message() << "round " << round << ", step " << step << ", event " << event);
            payLate();
            switch (event) {
            case 0:
                if (!job.approved)
                    changeLines(upTo(400'000) - (job.later > 200'000 ? 200'000 : 0));
                break;
            case 1:
            case 2:
                if (!job.approved && job.open() + job.later > 0)
                    askForPart();
                break;
            case 3:
            case 4: receive(upTo(std::max(job.open(), Money(50'000)))); break;
            case 5:
            case 6: goOut(); break;
            case 7:
                if (!job.approved) {
                    stamp(0, "1234");
                    job.approved = {job.received(), job.open()};
                    job.paidAtFirst = job.paid;
                    job.isOut = true;
                }
                break;
            case 8:
                EXPECT_TRUE(window->unload());
                openBill(false);
                break;
            case 9:
                if (job.isOut && !job.approved && job.paidAtFirst.value_or(Money()) >= 0)
                    takeBack();
                break;
            case 10:
            case 11:
            case 12:
            case 13:
                if (job.later && job.isOut) {
                    nextBill();
                    sendPart();
                }
                break;
            default:
                if (event > 16)
                    deductByHand();
                else if (mayCorrectLast())
                    correctLast();
            }
            check();
        }
        EXPECT_TRUE(window->unload());
        EXPECT_EQ(sumOf(first, &Claim::amount), job.total - job.later - deposits - job.deposit)
            << "Each job counts once.";
        EXPECT_EQ(sumOf(first, &Claim::open), sumOf(first, &Claim::amount) - cash) << "So does each payment.";
        copyEach();
    }
}

TEST_F(Jobs, APartOutlivesTheNightInWhichItsLinesAreMissing)
{
    begin();
    write(Cover::ThisTime, 300'000);
    document().giveOut();
    const Payments part = document().cover.payments();
    for (const Money left : {200'000, 0}) {
        setLines(left);
        EXPECT_TRUE(window->unload());
        openBill(false);
        EXPECT_EQ(shown(Cover::ThisTime), format(left, "#########,###"));
    }
    enter(Cover::Received, "10000");
    setLines(job.total);
    EXPECT_EQ(document().cover.payments(), part.withReceived(10'000)) << "A payment changes nothing that was agreed.";
    setLines(200'000);
    document().giveOut();
    setLines(job.total);
    EXPECT_EQ(document().cover.payments(), Payments{.total = job.total}.withReceived(10'000))
        << "The paper asked for all that there was.";
    EXPECT_TRUE(window->unload());
}

TEST(Payments, ABillAsksForWhatItDidWhenAnEarlierOneIsReplaced)
{
    const Money asked = 250'000;
    for (const Money paid : {0, 30'000})
        for (const Money later : {199'014, 0})
            for (const Money by : {-80'000, 60'000, -500'000}) {
                SCOPED_TRACE(testing::Message() << paid.number() << ' ' << later.number() << ' ' << by.number());
                const Payments bill{.total = 500'000 + asked + later, .before = 500'000, .later = later, .paid = paid};
                const Payments now = bill.beginningAt(bill.before + by);
                const Money rest = asked + later - by;
                const Money still = later ? std::min(asked, rest) : rest; // The last one takes it all.
                EXPECT_EQ(std::tuple(now.asked(), now.paid, now.later), std::tuple(still, paid, rest - still));
            }
}

TEST_F(Jobs, WhatAnEarlierBillNoLongerAsksForIsAskedForByTheNext)
{
    begin();
    askForPart();
    document().giveOut();
    nextBill();
    correctLast();
    check();
    receive(10'000);
    check();
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(sumOf(1, &Claim::amount), job.total - job.deposit);
}

TEST_F(Jobs, AMistypedDepositCanBeTakenBack)
{
    begin();
    isElsewhere = true;
    enter(Cover::Received, "3400000");
    document().giveOut();
    enter(Cover::Received, "0");
    enter(Cover::Received, "340000");
    job.paid = 340'000;
    check();
    EXPECT_TRUE(window->unload());
}

TEST_F(Jobs, WhatIsEnteredAsReceivedIsTheSumUnlessItIsWhatTheBillAsksFor)
{
    const struct {
        const char *what;
        Money before, asked, paid, typed;
        int answer;
        Money received;
    } cases[] = {
        {"a correction", 0, 900'000, 300'000, 310'000, 0, 310'000},
        {"a correction downwards", 0, 900'000, 300'000, 250'000, 0, 250'000},
        {"the sum on a further bill", 900'000, 2'000'000, 50'000, 2'800'000, 0, 2'800'000},
        {"the sum of all", 900'000, 2'000'000, 0, 2'900'000, 0, 2'900'000},
        {"what the bill asks for", 2'000'000, 900'000, 0, 900'000, 0, 2'900'000},
        {"once more", 2'000'000, 900'000, 900'000, 900'000, 0, 2'900'000},
        {"what it still asks for", 900'000, 2'000'000, 50'000, 1'950'000, Msg::yesPressed, 2'900'000},
        {"a sum that looks like that", 0, 900'000, 300'000, 600'000, Msg::noPressed, 600'000},
        {"the other half", 0, 900'000, 450'000, 450'000, Msg::yesPressed, 900'000},
        {"what stands there", 0, 900'000, 30'000, 30'000, Msg::noPressed, 30'000},
        {"a bill that was paid twice", 0, 900'000, 900'000, 900'000, Msg::yesPressed, 1'800'000},
        {"a payment taken back", 0, 900'000, 900'000, 0, 0, 0},
        {"the first payment", 0, 900'000, 0, 400'000, 0, 400'000},
    };
    for (const bool isOut : {true, false})
        for (const auto &[what, before, asked, paid, typed, answer, received] : cases) {
            SCOPED_TRACE(testing::Message() << what << (isOut ? ", printed" : ""));
            begin();
            const Payments bill{.total = job.total, .before = before, .later = job.total - before - asked};
            document().cover.agree(bill);
            if (isOut)
                document().giveOut();
            document().cover.agree(bill.withReceived(before + paid));
            int asks = 0;
            Payments meanwhile;
            const QScopedValueRollback reply(msgBoxReply, {[&](const QString &text, int style, const QString &) {
                                                 if (text.contains("別の請求書"))
                                                     return Msg::noPressed;
                                                 EXPECT_TRUE(text.contains("足して")) << text.toStdString();
                                                 EXPECT_EQ(style / Msg::SecondDefault, typed != asked - paid);
                                                 ++asks;
                                                 meanwhile = document().cover.payments();
                                                 return answer;
                                             }});
            window->cover.txtFace[Cover::Received].setFocus();
            type(*window, generalText(typed));
            window->saveNow();
            EXPECT_EQ(document().cover.payments().received(), before + paid ? before + paid : typed);
            press(*window, "Return");
            EXPECT_EQ(document().cover.payments().received(), received);
            EXPECT_EQ(asks, answer != 0);
            EXPECT_EQ(meanwhile.received(), asks ? before + paid : Money()) << "It is stored before the answer.";
            window->cover.txtFace[Cover::Received].setFocus();
            type(*window, "5");
            press(*window, "Ctrl+Z");
            press(*window, "Return");
            EXPECT_EQ(asks, answer != 0) << "Nothing was entered.";
            EXPECT_TRUE(window->unload());
        }
}

TEST_F(Jobs, ASumThatCannotBeMeantIsAskedAboutOnce)
{
    const QString sure = "このまま記録しますか", sum = "既入金額には、受け取った分を足した合計を入れます。";
    const struct {
        const char *what;
        Money before, paid;
        bool isOut;
        const char *typed;
        QString question;
        Money elsewhere = {}; // Another bill has asked for the deposit.
    } cases[] = {
        {"a 0 too many", 0, 0, true, "8800000", sum + sure},
        {"and before it goes out", 0, 0, false, "8800000", sum + sure},
        {"another bill's money, too", 0, 0, true, "900000", sum + sure},
        {"typed as a sum in the wrong field", 0, 0, true, "39560-440", sum + sure},
        {"a further payment alone", 960'000, 0, true, "500000",
         sum + "500,000円を受け取ったのなら、1,460,000円です。" + sure},
        {"earlier ones lack something", 960'000, 0, false, "959560", ""},
        {"nothing came after all", 960'000, 440, true, "0", ""},
        {"a further payment behind a deposit", 960'000, 0, true, "500000",
         sum + "500,000円を受け取ったのなら、1,460,000円です。" + sure, 960'000},
    };
    for (const auto &[what, before, paid, isOut, typed, question, elsewhere] : cases)
        for (const int reply : {Msg::noPressed, Msg::yesPressed}) {
            SCOPED_TRACE(what);
            begin();
            document().cover.agree(
                {.total = job.total, .before = before, .later = job.total - before - 880'000, .elsewhere = elsewhere});
            if (isOut)
                document().giveOut();
            document().cover.agree(document().cover.payments().withReceived(before + paid));
            QStringList asked;
            const QScopedValueRollback<decltype(msgBoxReply)> noting(msgBoxReply,
                                                                     [&](const QString &text, int, const QString &) {
                                                                         asked.append(text);
                                                                         return reply;
                                                                     });
            const Payments seen = document().cover.payments();
            enter(Cover::Received, typed);
            EXPECT_EQ(asked.join('|'), question);
            EXPECT_EQ(document().cover.payments() == seen, reply == Msg::noPressed && !question.isEmpty());
            EXPECT_TRUE(window->unload());
        }
}

TEST_F(Jobs, ADepositThatGoesBackIsNotedWithOrWithoutAPaper)
{
    for (const bool isOut : {true, false}) {
        begin();
        document().cover.agree({.total = job.total, .before = 300'000});
        setLines(0);
        if (isOut)
            document().giveOut();
        questions = 0;
        enter(Cover::Received, "-200000");
        EXPECT_EQ(std::tuple(questions, document().cover.payments().open()), std::tuple(0, -100'000)) << isOut;
        EXPECT_TRUE(window->unload());
    }
}

TEST_F(Jobs, WhatCanBeNotedOnAnApprovedBillIsNotCopied)
{
    const auto copied = [&] {
        EXPECT_TRUE(window->unload());
        return DocumentCopy::of(bills.shelf(), number, bills.place(), {})->cover().fields;
    };
    begin();
    const QStringList before = copied();
    openBill(false);
    QList<int> payments;
    for (int field = Cover::Name; field <= Cover::fields; ++field) {
        document().cover.permits = {{1, {2026, 5, 11}}};
        enter(field, "20240401");
        if (isApproved(document().cover.permits))
            payments += field;
    }
    EXPECT_TRUE(payments.contains(Cover::Received));
    const QStringList after = copied();
    for (const int field : payments)
        EXPECT_EQ(after[field], before[field])
            << "Field " << field << " tells of a payment for this bill: CoverField::WhatCame.";
}

TEST_F(Jobs, APaymentThatWasKeptHereIsAddedToThatOfAnotherStation)
{
    begin();
    EXPECT_TRUE(window->unload());
    openBill(false);
    isSure = true;
    enter(Cover::Received, "100000");
    EXPECT_EQ(document().file.putAside(), Result::Done);
    press(*window, "Ctrl+Z");
    EXPECT_TRUE(window->unload());

    const QString path = bills.shelf().takeFileName(number) + ".mit";
    ListedCover cover = FileHead::FaceRead(path).value();
    cover.agree(cover.payments().withReceived(50'000));
    FileHead::FaceWrite(path, cover);
    QStringList asked;
    const QScopedValueRollback<decltype(msgBoxReply)> yes(msgBoxReply, [&](const QString &text, int, const QString &) {
        asked.append(text);
        return Msg::yesPressed;
    });
    openBill(false);
    EXPECT_TRUE(window->unload());
    ASSERT_EQ(asked.size(), 1);
    EXPECT_TRUE(asked[0].contains("入金の 100,000円だけです。")) << asked[0].toStdString();
    EXPECT_EQ(FileHead::FaceRead(path)->payments().paid, 150'000);
}

TEST_F(Jobs, APaymentThatIsBeingTypedAtALogOutIsDropped)
{
    for (const Money before : {0, 300'000}) {
        begin();
        if (before)
            enter(Cover::Received, generalText(before));
        EXPECT_TRUE(window->unload());
        openBill(false);
        window->cover.txtFace[Cover::Received].setFocus();
        type(*window, "400000");
        {
            const Unattended loggedOut;
            window->saveNow();
            EXPECT_TRUE(window->unload());
        }
        EXPECT_EQ(FileHead::FaceRead(bills.shelf().takeFileName(number) + ".mit")->payments().paid, before);
    }
}

TEST_F(Jobs, ABillKnowsThatNobodyWasThereToBeAskedAboutEarlierOnes)
{
    begin();
    EXPECT_TRUE(window->unload());
    const QString path = bills.shelf().takeFileName(number) + ".mit";
    for (const bool isThere : {false, true}) {
        openBill(false);
        enter(Cover::Received, isThere ? "200000" : "100000");
        {
            const auto loggedOut = isThere ? nullptr : std::make_unique<Unattended>();
            EXPECT_TRUE(window->unload());
        }
        EXPECT_EQ(FileHead::takeUnasked(path), !isThere);
    }
}
