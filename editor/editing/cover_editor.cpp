#include "cover_editor.h"

#include "document/data/cover_field.h"
#include "document/pricing/tax.h"
#include "input/clsKeyin.h"
#include "platform/forms/message.h"
#include "platform/forms/termination.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/files/section_files.h"
#include "shell/text/plain_number.h"

#include <QScopeGuard>

using basQuillon::yen;
using CoverFields::Step;

static const QString modesSection = "[表紙入力]";

CoverEditor::CoverEditor(EstimateWindow &owner, Notices &messages, Protection &guard, DetailPanels &details,
                         CoverPanel &coverPanel, FormerText &formerText)
    : window(owner), cEst(owner.cEst), notices(messages), protection(guard), panels(details), cover(coverPanel),
      former(formerText)
{
    auto &on = cover.txtFace.on;
    on.gotFocus = {this, &CoverEditor::txtFace_GotFocus};
    on.lostFocus = {this, &CoverEditor::txtFace_LostFocus};
    on.keyDown = {this, &CoverEditor::txtFace_KeyDown};
    on.keyPress = {this, &CoverEditor::txtFace_KeyPress};
    on.click = {this, &CoverEditor::txtFace_Click};
    on.dblClick = [] { keyin().MouseDblClick(); };
}

void CoverEditor::loadModes()
{
    basQuillon::InputMode(modesSection, fPos);
}

void CoverEditor::saveModes() const
{
    QStringList modes;
    for (int each = 0; each <= cEst.cover.maxFaces(); ++each)
        modes += QString::number(int(modeOf(each)));
    basQuillon::WorkSave(modesSection, modes);
}

void CoverEditor::setMode(FieldMode mode)
{
    fPos.resize(std::max(int(fPos.size()), field() + 1));
    fPos[field()] = int(mode);
}

FieldMode CoverEditor::modeOf(int of) const
{
    const auto mode = FieldMode(fPos.value(of));
    const bool isKnown = mode >= FieldMode::Alphanumeric && mode <= FieldMode::Time && mode != FieldMode::None;
    return isKnown ? mode : CoverField::of(of).mode;
}

void CoverEditor::resume()
{
    tried([this] { cover.txtFace[field()].setFocus(); }); // A window that works unseen has no focus to give.
}

bool CoverEditor::openNow()
{
    if (!isOpen())
        txtFace_GotFocus(field());
    return isOpen();
}

void CoverEditor::txtFace_GotFocus(int focused)
{
    if (keyin().isSuspended() && focused == cover.typedField)
        return keyin().GotFocus(cover.txtFace[focused], {});
    if (focused == cover.typedField)
        return;
    if (!commit())
        return resume();
    if (panels.current() != coverPanel)
        panels.makeCurrent(coverPanel);
    open(focused);
}

void CoverEditor::txtFace_LostFocus()
{
    if (!keyin().isSuspended())
        (void)commit(); // While the document is busy the field stays open, and the next commit takes its text.
}

void CoverEditor::open(int opened)
{
    const Right::Path right = Right::EditCover(protection.EstTyp());
    cover.findex = opened;
    writable = opened != Cover::Total && (takesPayment() || !protection.isProtected()) && !protection.lacks(right);
    amounts = cEst.cover.payments();
    cover.typedField = opened;
    isFresh = true;
    isTyped = false;
    cover.reveal(opened);
    const QString hint = opened == Cover::Received && window.wk() == DocumentKind::Bill
                             ? "受け取った合計を入れます　この請求書への入金 " + yen(amounts.paid)
                             : "表紙入力";
    notices.hint(writable ? hint : hint + " > 入力できません <");

    TextBox &box = cover.txtFace[opened];
    if (writable)
        box.setText(CoverFields::entered(cEst, opened));
    const auto kind = CoverFields::isAmount(opened) ? FormerText::Price
                      : opened == Cover::IssueDate  ? FormerText::Figure
                                                    : FormerText::Text;
    former.open(whereabouts(), kind, CoverFields::entered(cEst, opened));
    left.comeTo(whereabouts(), box);
    keyin().GotFocus(box,
                     {.mode = cEst.flags.mEnglish ? FieldMode::Alphanumeric : modeOf(opened), .readOnly = !writable});
    members.ProtectPath = right;
}

bool CoverEditor::commit()
{
    if (!isOpen())
        return true;
    const auto hold = cEst.WaitForSaving();
    if (!hold)
        return false;
    const auto ended = qScopeGuard([this] { former.close(CoverFields::entered(cEst, field()), left.endStep()); });
    isTyped = isTyped && keyin().CheckUndoEnabled(History::Undo); // Ctrl+Z may have taken it back.
    const bool isChanged = keyin().LostFocus();
    const QString text = cover.txtFace[field()].text();
    const QDate dateBefore = cEst.cover.issueDate;
    const bool isNoDate = isChanged && field() == Cover::IssueDate && !CoverFields::issueDate(text);
    if (isChanged)
        store();
    left.leave(whereabouts(), cover.txtFace[field()]);
    close();
    if (takesPayment() && (isTyped || cEst.cover.payments() != amounts) && !settlePayment())
        return false;
    if (isNoDate)
        notices.refuse(text + " という日付はありません");
    if (isChanged && field() == Cover::Tax)
        if (const QString doubt = basEstimate::doubtAbout(company, text); !doubt.isEmpty())
            notices.tell(doubt, window.estTitle());
    if (cEst.cover.issueDate != dateBefore)
        cover.datedAnew();
    return true;
}

void CoverEditor::storeSoFar()
{
    const auto hold = cEst.WaitForSaving();
    const bool isAsked = takesPayment() && (amounts.received() || Unattended::now()); // when the field is left
    if (hold && isWritable() && !isAsked && cover.txtFace[field()].text() != CoverFields::entered(cEst, field()))
        store();
}

void CoverEditor::store()
{
    const QString before = cover.Face(field());
    if (CoverFields::isAmount(field()))
        cEst.cover.agree(amounts); // The figure may have been stored before it was complete.
    cover.Face(field(), cover.txtFace[field()].text());
    if (cover.Face(field()) == before)
        return;
    if (!takesPayment())
        protection.takeStampsOff();
}

// The sum received so far. Only what the bill still asks for, and what goes back, may be typed as it is.
std::optional<Payments> CoverEditor::meant(Money typed)
{
    const Money before = amounts.received();
    Payments unpaid = amounts;
    unpaid.paid = cEst.cover.givenOut.value_or(Money());
    if (!unpaid.isShort()) // That has been taken along from an earlier bill.
        unpaid.paid = 0;
    if (amounts == unpaid && abs(typed) < abs(before)) // There is only a deposit left to be corrected.
        unpaid = amounts.withoutAsked(-amounts.elsewhere).withReceived(before - amounts.elsewhere);
    if (!typed)
        return unpaid;
    if (amounts.before && !amounts.open() && typed == amounts.asked()) // He enters it once more.
        return amounts;
    const Payments sum = unpaid.withReceived(typed), more = amounts.withReceived(before + typed);
    const bool isOpen = typed == amounts.open();
    if (typed == before || (isOpen && haveOneSign(amounts.paid, typed)))
        return isFurther(typed, isOpen) ? more : sum;
    const Payments now = isOpen || haveOneSign(typed, -before) ? more : sum;
    return isSure(now, more) ? std::optional(now) : std::nullopt;
}

// The figure may be a further payment, or the sum.
bool CoverEditor::isFurther(Money typed, bool isLikely)
{
    const QString question = yen(typed) + "を足して、「既入金額」を" + yen(amounts.received() + typed) +
                             "にしますか。\r「いいえ」なら、受け取った合計が" + yen(typed) + "です。";
    return isLikely ? notices.confirm(question, window.estTitle()) : notices.confirmLoss(question);
}

// A nought too many, another bill's money, or a further payment alone.
bool CoverEditor::isSure(const Payments &now, const Payments &more)
{
    const Money asked = now.asked(), change = now.received() - amounts.received();
    const Money beyondOthers = now.received() - amounts.before; // even if it takes the place of a deposit
    const bool isTooMuch = haveOneSign(now.open(), -asked) && haveOneSign(change, asked);
    const bool isTooLittle = haveOneSign(beyondOthers, -asked) && haveOneSign(change, -asked);
    if (!isTooMuch && !(isTooLittle && (cEst.cover.givenOut || !haveOneSign(beyondOthers, -now.total))))
        return true;
    const QString advice =
        more.isOdd() ? QString()
                     : yen(more.paid - amounts.paid) + "を受け取ったのなら、" + yen(more.received()) + "です。";
    return notices.confirmLoss("既入金額には、受け取った分を足した合計を入れます。" + advice + "このまま記録しますか");
}

bool CoverEditor::settlePayment()
{
    const Payments typed = cEst.cover.payments();
    cEst.cover.agree(amounts); // Nothing is stored before he has said what it is.
    const Message::Unforeseen questions;
    auto now = Unattended::now() ? std::nullopt : meant(typed.received()); // It may be half a figure.
    if (now) {
        if (!cEst.cover.givenOut && !amounts.paid && notices.isAskedElsewhere(*now))
            now = now->withoutAsked(now->paid);
        cEst.cover.agree(*now);
        window.cEst.file.noteReceived(typed.received());
        cEst.flags.FaceDirty = cEst.flags.FaceDirty || now != amounts;
    }
    cover.taxAdjust();
    return now.has_value();
}

void CoverEditor::drop()
{
    if (!isOpen())
        return;
    keyin().LostFocus();
    close();
}

void CoverEditor::close()
{
    cover.typedField.reset();
    cover.showFields();
    if (window.activeControl() == &cover.txtFace[field()])
        panels.restFocus();
}

// As in the cells, the first click takes a whole amount, and the next one sets the caret. What is typed for the tax
// replaces it too: behind the old text nobody would read it.
void CoverEditor::txtFace_Click(int clicked)
{
    TextBox &box = cover.txtFace[clicked];
    const bool isFigure = CoverFields::isAmount(clicked) || clicked == Cover::Tax;
    if (std::exchange(isFresh, false) && isFigure && !box.selLength())
        box.select(0, int(box.text().size()));
    keyin().MouseClick();
}

void CoverEditor::txtFace_KeyDown(Key &key)
{
    isFresh = false;
    if (isOneOf(key.code, Keys::Back, Keys::Delete) && refusesKeys()) {
        key.code = Keys::None;
        return;
    }
    keyin().Down(key);
    switch (key.code) {
    case Keys::Enter:
    case Keys::Tab: move(key.shift ? Step::Previous : Step::Next); break;
    case Keys::Down: move(Step::Down); break;
    case Keys::Up: move(Step::Up); break;
    default: return;
    }
    key.code = Keys::None;
}

void CoverEditor::txtFace_KeyPress(char16_t &typed)
{
    if (typed != u'\r' && refusesKeys()) {
        typed = 0;
        return;
    }
    isTyped = isTyped || typed >= u' ';
    keyin().Press(typed);
    if (!keyin().remark.isEmpty())
        notices.lastWord(keyin().remark);
}

void CoverEditor::move(Step step)
{
    if (!commit())
        return resume();
    cover.findex = CoverFields::neighbour(field(), step, cover.txtFace.highest());
    resume();
}
