#include "desk.h"

#include "document/file/file_head.h"
#include "document/peers/print_dialog.h"
#include "document/pricing/claim.h"

namespace {

// Answers with the choices that it was given, and then cancels.
struct ScriptedDialog : Form, PrintDialog {
    ScriptedDialog() : Form("ScriptedDialog", "", 1000, 1000) {}

    bool ask(PrintChoice &choice) override
    {
        calls += "ask";
        if (previews.isEmpty())
            return false;
        father = choice.father;
        document = choice.document;
        choice.preview = previews.takeFirst();
        choice.recalculate = true;
        choice.isForCustomer = isForCustomer;
        if (meanwhile)
            std::exchange(meanwhile, {})();
        choice.feature = "見積書原価印刷";
        choice.right = Right::PrintCosts(choice.wk);
        return true;
    }
    bool record(clsEstimate &printed) override
    {
        calls += "record";
        total = printed.Total(Side::Estimate);
        EXPECT_TRUE(printed.lock.isHeld());
        EXPECT_FALSE(father->enabled());
        return true;
    }
    Outcome deliver() override
    {
        calls += "deliver";
        EXPECT_FALSE(document->lock.isHeld());
        if (whenUnsent)
            return std::exchange(whenUnsent, {})(), Outcome::Unsent;
        return document->flags.noMsg ? Outcome::Kept : Outcome::GivenOut;
    }

    QList<bool> previews;
    bool isForCustomer = true;
    std::function<void()> meanwhile;  // The dialog stands open.
    std::function<void()> whenUnsent; // The mail server has refused the letter.
    QStringList calls;
    Money total;
    Form *father = nullptr;
    clsEstimate *document = nullptr;
};

struct Printing : Desk {
    const std::shared_ptr<ScriptedDialog> dialog = std::make_shared<ScriptedDialog>();
    QScopedValueRollback<basBrisk::Factory> factory{basBrisk::NewPrintDialog, [this] { return dialog; }};

    void sellElsewhereFor(Money price) const
    {
        StoredEstimate other;
        other.file.locate(window->opened().EstFile);
        other.file.FaceGet();
        other.file.FaceR();
        other.file.ItemGet();
        other.estm(0).price(1, Side::Estimate, price);
        EXPECT_EQ(other.file.DataPut(), Result::Done);
    }
};

}

TEST_F(Printing, TheDialogComesBackAfterAPreviewButNotAfterPaper)
{
    dialog->previews = {true, false, false};
    press(create(), "Ctrl+P");
    EXPECT_EQ(dialog->calls.join(' '), "ask record deliver ask record deliver");
    EXPECT_TRUE(window->enabled());
}

TEST_F(Printing, AMemberWithoutTheRightGetsNothing)
{
    create();
    add("佐藤", "B");
    signIn(1);
    members.PermitTable[Right::PrintCosts(DocumentKind::Estimate)] = 1;
    dialog->previews = {true};
    window->mnuPrint_Click();
    EXPECT_EQ(dialog->calls.join(' '), "ask");
    EXPECT_TRUE(told.contains("使用者制限の為見積書原価印刷は機能しません"));
}

TEST_F(Printing, WhoeverOnlyLooksPrintsWhatTheFileSaysByThen)
{
    using enum DocumentList::Renewal;
    for (const auto &[renewal, mayWrite] : {std::pair(TakenByOther, false), {Renewed, true}}) {
        create();
        fill(document().estm(0), 1, "足場", 1, 1000);
        window->cover.Face(Cover::Tax, "税抜");
        EXPECT_TRUE(window->unload());
        DocumentToOpen read = entry();
        read.Locked = true;
        open(read);
        list->renewal = renewal;
        sellElsewhereFor(900);
        dialog->previews = {false, false};
        dialog->calls.clear();
        told.clear();
        dialog->meanwhile = [this] { sellElsewhereFor(800); };
        press(*window, "Ctrl+P");
        EXPECT_EQ(dialog->calls.join(' '), "ask ask record deliver");
        EXPECT_EQ(dialog->total, 800);
        EXPECT_EQ(told.size(), 1) << told.join('|').toStdString();
        EXPECT_EQ(window->Protect(), !mayWrite);

        dialog->previews = {false, false, false};
        dialog->whenUnsent = [this] { sellElsewhereFor(700); };
        press(*window, "Ctrl+P");
        EXPECT_EQ(dialog->total, 700) << "A letter that is sent again has the price of its own minute.";
        window->closeUnsaved();
    }
    DocumentToOpen read = entry();
    read.Locked = true;
    open(read);
    list->renewal = Gone;
    dialog->calls.clear();
    told.clear();
    press(*window, "Ctrl+P");
    EXPECT_EQ(dialog->calls.join(' ') + told.join('|'), "この見積書は他の端末で削除されています");
}

TEST_F(Printing, TextThatTheOfficesDocumentLacksGoesOutUnderANumberOfItsOwn)
{
    for (const auto &[reply, calls, number] :
         {std::tuple(Msg::noPressed, "ask", 1), {Msg::yesPressed, "ask ask record deliver", 99}}) {
        create();
        fill(document().estm(0), 1, "足場", 1, 1000);
        EXPECT_EQ(document().file.DataPut(), Result::Done);
        sellElsewhereFor(900); // The lock had been taken off.
        list->renewal = DocumentList::Renewal::TakenByOther;
        document().estm(0).price(1, Side::Estimate, 1100);
        answer = reply;
        dialog->previews = {false, false};
        dialog->calls.clear();
        press(*window, "Ctrl+P");
        EXPECT_EQ(dialog->calls.join(' '), calls);
        EXPECT_EQ(window->opened().id.EstNum, number);
        EXPECT_TRUE(told.join('|').contains("新しい見積書として保存しますか")) << told.join('|').toStdString();
        window->closeUnsaved();
        told.clear();
    }
}

TEST_F(Printing, WhatWasApprovedIsPrintedAsItWas)
{
    create();
    fill(document().estm(0), 1, "足場", 3, 1000);
    const auto printedTotal = [&] {
        document().estm(0).raw().setData(1, DataColumn::Amount, Side::Estimate,
                                         "2999"); // as another version counted it
        document().history.settle();
        dialog->previews = {true};
        window->mnuPrint_Click();
        return document().Total(Side::Estimate);
    };
    EXPECT_EQ(printedTotal(), 3000);
    document().cover.permits = {{.number = 1}};
    EXPECT_EQ(printedTotal(), 2999);
}

TEST_F(Printing, NoLeavesTheDocumentAsItWasAgreed)
{
    create();
    fill(document().estm(0), 1, "足場", 3, 1000);
    document().estm(0).raw().setData(1, DataColumn::Amount, Side::Estimate, "2999"); // as another version counted it
    for (const auto &[reply, total] : {std::pair(Msg::noPressed, 2999), {Msg::yesPressed, 3000}}) {
        answer = reply;
        dialog->previews = {true};
        window->mnuPrint_Click();
        EXPECT_EQ(document().Total(Side::Estimate), total);
    }
}

TEST_F(Printing, AnOldCopyIsNotTakenForTheOfficesDocument)
{
    create();
    window->source.isOldCopy = window->source.Locked = document().flags.Locked = true;
    window->source.holder = "1月5日の写しです";
    answer = Msg::noPressed;
    dialog->previews = {false};
    window->mnuPrint_Click();
    EXPECT_TRUE(told.join('|').startsWith("この見積書は、1月5日の写しです。")) << told.join('|').toStdString();
    EXPECT_TRUE(window->source.Locked);
}

TEST_F(Printing, WhatHasGoneOutIsKeptAsItWentOut)
{
    for (const auto &[kind, isReadOnly, kept] : {std::tuple(DocumentKind::Estimate, false, "改修"),
                                                 {DocumentKind::Bill, false, "改修"},
                                                 {DocumentKind::Bill, true, ""}}) {
        create(1, kind);
        window->cover.Face(Cover::Name, "改修");
        document().flags.Locked = isReadOnly;
        dialog->previews = {false};
        told.clear();
        window->mnuPrint_Click();
        const auto stored = FileHead::FaceRead(document().file.EstFile);
        EXPECT_EQ(stored ? stored->fields.value(Cover::Name) : QString(), kept) << int(kind);
        EXPECT_EQ(told.join('|') + window->pctStatus.lasting, "") << int(kind);
    }
}

TEST_F(Printing, ABillThatAsksForLessThanItsFirstPaperMayHaveHadADeposit)
{
    using enum DocumentKind;
    bool isOfOther = false;
    const QScopedValueRollback<decltype(msgBoxReply)> replies{
        msgBoxReply, [&](const QString &text, int, const QString &) {
            return isOfOther || !text.contains("別の請求書") ? Msg::yesPressed : Msg::noPressed;
        }};
    create(1, Bill);
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    window->cover.taxAdjust();
    Cover &cover = document().cover;
    for (const auto &[received, isDeposit, asked] : {std::tuple(0, true, 1'000'000),
                                                     {4'000, false, 1'000'000}, // a slip
                                                     {400, true, 999'600},
                                                     {900'000, true, 999'600}}) {
        isOfOther = isDeposit;
        cover.agree(cover.payments().withReceived(received));
        dialog->previews = {false};
        window->mnuPrint_Click();
        EXPECT_EQ(cover.payments().asked(), asked) << received;
    }
}

TEST_F(Printing, APaperWithoutTaxSaysSoOnceAndSoDoesACompanyWithoutAName)
{
    using enum DocumentKind;
    int warnings = 0;
    const QScopedValueRollback<decltype(msgBoxReply)> answer{
        msgBoxReply, [&](const QString &text, int, const QString &) {
            warnings += text.contains("消費税が付いていません") + text.contains("消費税を計算しません") +
                        text.contains("「10」は、10円の消費税として計算します") +
                        text.contains("差出人が印刷されません");
            return Msg::yesPressed;
        }};
    const QScopedValueRollback nameOfFirm(company.CompanyName);
    for (const auto &[kind, tax, firm, expected] : {std::tuple(Bill, "", "", 1),
                                                    {Bill, "外税10%", "", 0},
                                                    {Bill, "外税10%", "見本建設", 1},
                                                    {Bill, "別途10%", "", 1},
                                                    {Estimate, "", "", 1},
                                                    {Estimate, "10", "", 1},
                                                    {Estimate, "税抜", "", 0}}) {
        company.CompanyName = firm;
        create(1, kind);
        fill(document().estm(0), 1, "足場", 1, 1'000'000);
        document().cover.Face[Cover::Tax] = tax;
        window->cover.taxAdjust();
        warnings = 0;
        dialog->previews = {true, true};
        window->mnuPrint_Click();
        EXPECT_EQ(warnings, expected) << int(kind) << tax;
    }
}

TEST_F(Printing, AMissingTaxIsAskedForOnceOnAPaperThatShowsTheTotalAndAgainWhenTheDocumentHasChanged)
{
    int questions = 0;
    const QScopedValueRollback<decltype(msgBoxReply)> yes{msgBoxReply, [&](const QString &text, int, const QString &) {
                                                              questions += text.contains("消費税が付いていません");
                                                              return Msg::yesPressed;
                                                          }};
    create();
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    const auto asked = [&](bool isForCustomer) {
        questions = 0;
        dialog->isForCustomer = isForCustomer;
        dialog->previews = {false};
        window->mnuPrint_Click();
        return questions;
    };
    EXPECT_EQ(asked(false), 0);
    EXPECT_EQ(asked(true), 1);
    EXPECT_EQ(asked(false), 0);
    EXPECT_EQ(asked(true), 0);
    fill(document().estm(0), 1, "足場", 1, 2'000'000);
    EXPECT_EQ(asked(true), 1);
    window->cover.Face(Cover::Name, "改修");
    document().history.endStep();
    EXPECT_EQ(asked(true), 1);
}

TEST_F(Printing, ATaxThatWasTypedForOtherLinesIsToldUntilItHasGoneOut)
{
    int questions = 0;
    const QScopedValueRollback<decltype(msgBoxReply)> yes{msgBoxReply, [&](const QString &text, int, const QString &) {
                                                              questions += text.contains(
                                                                  "合計が890,910円だったときの89,090円のまま");
                                                              return Msg::yesPressed;
                                                          }};
    const auto printing = [&] {
        questions = 0;
        dialog->previews = {false};
        window->mnuPrint_Click();
        return questions;
    };
    for (const auto kind : {DocumentKind::Estimate, DocumentKind::Bill}) {
        create(1, kind);
        fill(document().estm(0), 1, "足場", 1, 890'910);
        window->cover.Face(Cover::Tax, "89090");
        EXPECT_EQ(printing(), 0);
        fill(document().estm(0), 2, "追加", 1, 47'840);
        reopen();
        EXPECT_EQ(printing(), 1);
        reopen();
        EXPECT_EQ(printing(), 0);
        fill(document().estm(0), 2, "追加", 1, 50'000);
        window->cover.Face(Cover::Tax, "94091");
        EXPECT_EQ(printing(), 0);
        EXPECT_TRUE(window->unload());
    }
}

TEST_F(Printing, ABillThatAsksForMoreThanTheJobSaysSo)
{
    int questions = 0;
    const QScopedValueRollback<decltype(msgBoxReply)> yes{msgBoxReply, [&](const QString &text, int, const QString &) {
                                                              questions +=
                                                                  text.contains("合計金額の1,100,000円を超えます");
                                                              return Msg::yesPressed;
                                                          }};
    for (const Money asked : {300'000, 1'100'000, 3'000'000}) {
        create(1, DocumentKind::Bill);
        fill(document().estm(0), 1, "足場", 1, 1'100'000);
        window->cover.Face(Cover::Tax, "税抜");
        window->cover.Face(Cover::ThisTime, generalText(asked));
        questions = 0;
        dialog->previews = {false};
        window->mnuPrint_Click();
        EXPECT_EQ(questions, asked > 1'100'000) << generalText(asked).toStdString();
        EXPECT_TRUE(window->unload());
    }
}
