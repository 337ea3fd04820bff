#include "print_command.h"

#include "document/pricing/tax.h"
#include "editor/rules/formula_doubts.h"
#include "platform/forms/message.h"
#include "shell/config/sender.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/text/plain_number.h"

#include <QScopeGuard>

using basQuillon::yen;

static const QString unreadable = "読み込めない明細書があるため印刷できません";

PrintCommand::PrintCommand(const EstimateParts &parts, Editors &boxes) : EstimateParts(parts), editors(boxes)
{
    window.menus.mnuPrint.on.click = {this, &PrintCommand::mnuPrint_Click};
    window.menus.mnuPrintForm.on.click = {this, &PrintCommand::mnuPrintForm_Click};
}

void PrintCommand::mnuPrint_Click()
{
    if (!cEst.file.isWhole())
        return notices.refuse(unreadable, window.estTitle() + "印刷");
    const std::shared_ptr<Form> form = basBrisk::NewPrintDialog();
    auto *dialog = as<PrintDialog>(form.get());
    if (!dialog || !runner.mayRun({.name = "mnuPrint_Click", .changes = false, .right = std::nullopt}))
        return;
    if (auto &own = *as<DocumentWindow>(&window); cEst.flags.Locked && own.catchUp() == News::Gone) {
        (void)basEstimate::mayGoOut(News::Gone, own, window.estTitle());
        return editors.resume();
    }
    const DocumentId &id = window.source.id;
    PrintChoice choice{.father = &window,
                       .document = &cEst,
                       .wk = id.wk,
                       .book = id.BS,
                       .SEE = window.SEE,
                       .DetailTitle = window.source.DetailTitle};
    // The member's time can run out, and the window be closed for him, while the dialog or the preview stands open.
    const std::shared_ptr<Form> kept = window.shared_from_this();
    isUnchecked = false;
    Then next = Then::AskAgain;
    while (next == Then::AskAgain && window.isLoaded()) {
        choice.EstNum = id.EstNum;
        next = dialog->ask(choice) && window.isLoaded() ? print(*dialog, choice) : Then::End;
    }
    if (!window.isLoaded())
        return;
    tried([this] { window.show(); });
    editors.resume();
}

// The strip that tells how far a run is lets clicks through; none of them is to reach the document.
static auto disabled(Form &window)
{
    window.setEnabled(false);
    return qScopeGuard([&window] {
        if (window.isLoaded())
            window.setEnabled(true);
    });
}

// Nothing had been received when the bill first went out. What is taken off it now may be a deposit that was forgotten.
// So may what is left of a sum that was mistyped then.
static void giveOut(clsEstimate &bill, Notices &notices)
{
    const Payments now = bill.cover.payments();
    const auto &then = bill.cover.givenOut;
    const Message::Unforeseen question;
    const bool isNew = then == Money() || (then && abs(*then) > abs(now.paid));
    if (isNew && !now.before && !isApproved(bill.cover.permits) && !bill.flags.Locked &&
        notices.isAskedElsewhere(now)) {
        bill.cover.agree(now.withoutAsked(now.paid));
        bill.flags.FaceDirty = true;
    }
    bill.giveOut();
}

PrintCommand::Then PrintCommand::print(PrintDialog &dialog, const PrintChoice &choice)
{
    isUnchecked |= choice.recalculate;
    auto &own = *as<DocumentWindow>(&window);
    const News news = own.catchUp();
    if (!basEstimate::mayGoOut(news, own, window.estTitle()))
        return Then::End;
    if (news == News::Own) // It has another number now.
        return Then::AskAgain;
    if (news == News::Arrived ||
        choice.EstNum != window.source.id.EstNum) { // A format may ask for an approval, and a mail tell of the total.
        notices.tell("この" + window.estTitle() +
                         "は他の端末で変更されたので、読み直しました。\r"
                         "もう一度確かめてから印刷してください。",
                     window.estTitle());
        return Then::AskAgain;
    }
    std::optional<bool> recorded;
    runner.run({.name = "mnuPrint_Click", .changes = false, .right = NeededRight{choice.right, choice.feature}}, [&] {
        if (!isSound(std::exchange(isUnchecked, false) && mayCorrect(), choice.isForCustomer)) {
            cEst.history.takeBack();
            return;
        }
        const auto waiting = disabled(window);
        recorded = dialog.record(cEst);
    });
    if (!recorded)
        return Then::End;
    if (!*recorded)
        return Then::AskAgain;
    const auto waiting = disabled(window);
    const PrintDialog::Outcome outcome = dialog.deliver();
    if (outcome == PrintDialog::Outcome::GivenOut)
        keepAsItWentOut();
    // A letter that has not gone is sent with what the document holds by then.
    return choice.preview || outcome == PrintDialog::Outcome::Unsent ? Then::AskAgain : Then::End;
}

void PrintCommand::keepAsItWentOut()
{
    if (window.wk() == DocumentKind::Bill)
        giveOut(cEst, notices);
    auto &[tax, sum] = cEst.cover.typedTax;
    const Money now = floor(cEst.Total(Side::Estimate));
    if (tax && mayCorrect() && std::exchange(sum, now) != now) // The user has been told.
        cEst.flags.FaceDirty = true;
    window.saveNow();
}

// There is none, or a sum that could be meant as a rate.
static QString missingTax(const clsEstimate &document)
{
    const QString tax = document.cover.Face.value(Cover::Tax);
    if (!document.Total(Side::Estimate) || !(basEstimate::lacksTax(tax) || document.cover.typedTax.tax))
        return {};
    return !tax.trimmed().isEmpty()
               ? basEstimate::doubtAbout(company, tax)
               : "この" + document.flags.estTitle +
                     "には、消費税が付いていません。\r付けるときは、表紙の「書式」→「消費税」→「外税」を選びます。";
}

static QString oldTax(const clsEstimate &document)
{
    const auto &[tax, sum] = document.cover.typedTax;
    const Money now = floor(document.Total(Side::Estimate));
    if (!tax || now == sum)
        return {};
    return "表紙の消費税は、明細の合計が" + yen(sum) + "だったときの" + yen(tax) + "のままです。\rいまの合計は" +
           yen(now) + "です。直すときは、表紙の「消費税」に入れ直します。";
}

static QString excess(const clsEstimate &bill)
{
    const Payments job = bill.cover.payments();
    if (!job.isBeyondJob())
        return {};
    return "表紙の「今回請求」までを足すと" + yen(job.total - job.later) + "になり、合計金額の" + yen(job.total) +
           "を超えます。";
}

// False: something is not as it should be, and the user wants to look at it first.
bool PrintCommand::isSound(bool recalculates, bool isForCustomer)
{
    QStringList doubts;
    if (recalculates) {
        const Money before = cEst.Total(Side::Estimate);
        (void)cEst.Account();
        panels.DetailAllDisp();
        panels.follow(); // The cover's amounts are printed too.
        if (const Money now = cEst.Total(Side::Estimate); now != before)
            doubts += "検算で合計が" + yen(before) + "から" + yen(now) + "に変わりました。";
    }
    const auto sheets = cEst.allSheets();
    if (!sheets) {
        notices.refuse(unreadable, window.estTitle() + "印刷");
        return false;
    }
    QStringList lasting{FormulaDoubts::in(*sheets)}, wrongSums;
    if (isForCustomer) {
        wrongSums = {oldTax(cEst), excess(cEst)};
        lasting += wrongSums;
        lasting += missingTax(cEst);
    }
    basQuillon::settleSender(window.estTitle());
    if (basQuillon::sender().value(0).isEmpty() && !company.CompanyName.isEmpty())
        lasting += "この会社の名前がないので、差出人が印刷されません。\r各種構成の「会社名」で入れます。";
    const std::pair state(cEst.history.steps(), cEst.Total(Side::Estimate));
    if (std::exchange(acceptedFor, state) != state)
        accepted.clear();
    const auto isSettled = [this](const QString &doubt) { return doubt.isEmpty() || accepted.contains(doubt); };
    lasting.removeIf(isSettled);
    wrongSums.removeIf(isSettled);
    doubts += lasting;
    const QString question = doubts.join("\r") + "\r印刷しますか";
    const Message::Unforeseen doubt;
    const bool goesOn = doubts.isEmpty() || (wrongSums.isEmpty() ? notices.confirm(question, "検算")
                                                                 : notices.confirmLoss(question, "検算"));
    if (goesOn)
        accepted += lasting;
    return goesOn;
}

void PrintCommand::mnuPrintForm_Click()
{
    const NeededRight right{.path = Right::SetPrintFormat(window.source.id.wk),
                            .refusal = "使用者制限の為印刷書式の設定はできません",
                            .caption = window.estTitle()};
    if (protection.refuses(right))
        return;
    if (const std::shared_ptr<Form> form = basBrisk::PaperForm())
        form->showModal();
}
