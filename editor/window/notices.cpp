#include "notices.h"

#include "document/peers/document_list.h"
#include "document/pricing/claim.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "shell/dialogs/input_box.h"
#include "shell/dialogs/status_box.h"
#include "shell/session/frmOpen.h"

#include <QScopeGuard>

Notices::Notices(EstimateWindow &owner) : window(owner)
{
    window.cEst.messages = this;
}

bool Notices::confirm(const QString &text, const QString &caption, Icon icon)
{
    return box(text, Msg::YesNo + icon, caption) == Msg::yesPressed;
}

void Notices::status(const QString &text)
{
    if (window.cEst.flags.noMsg)
        return;
    window.StatusDisp(text);
    breathe();
}

void Notices::progress(const QString &text)
{
    if (window.cEst.flags.noMsg)
        return;
    if (!text.isEmpty()) {
        displaced = displaced.value_or(window.pctStatus.message);
        window.StatusDisp(text);
    }
    else if (displaced) {
        window.StatusDisp(*std::exchange(displaced, std::nullopt));
    }
}

void Notices::askToWait(const QString &text)
{
    if (window.cEst.flags.noMsg)
        return;
    if (text.isEmpty())
        basQuillon::StatusBox({}, Box::Close);
    else
        basQuillon::StatusBox(text, Box::NoButtons + Msg::Information, window.estTitle());
}

void Notices::refuse(const QString &text, const QString &caption)
{
    tell(text, caption.isEmpty() ? window.estTitle() : caption, Critical);
}

bool Notices::confirmLoss(const QString &text, const QString &caption)
{
    return box(text, Msg::YesNo + Msg::Exclamation + Msg::SecondDefault,
               caption.isEmpty() ? window.estTitle() : caption) == Msg::yesPressed;
}

bool Notices::isAskedElsewhere(const Payments &bill)
{
    const auto owner = window.source.father.lock();
    auto *const list = as<DocumentList>(owner.get());
    return bill.paid > 0 && bill.open() > 0 &&
           !(list && list->mayBeCredit(window.source.id, window.cEst.cover.Face, bill.paid)) &&
           confirmLoss(Claim::askedElsewhere(bill.paid));
}

std::optional<bool> Notices::choose(const QString &text, const QString &caption, Preset preset)
{
    const int answer = box(text, Msg::YesNoCancel + Msg::Question + preset * Msg::SecondDefault, caption);
    return answer == Msg::cancelPressed ? std::nullopt : std::optional(answer == Msg::yesPressed);
}

int Notices::pick(const QString &question, int choices, const QString &caption)
{
    if (window.cEst.flags.noMsg || isSigningIn())
        return 0;
    for (;;) {
        QString typed;
        const QString answer = basQuillon::AskInput(question, caption, typed, FieldMode::Number).trimmed();
        const int number = answer.toInt();
        if (answer.isEmpty() || (number > 0 && number <= choices))
            return number;
    }
}

bool Notices::warn(const QString &text, const QString &caption)
{
    return box(text, Msg::OkCancel + Msg::Exclamation + Msg::SecondDefault, caption) == Msg::okPressed;
}

void Notices::hint(const QString &text)
{
    if (window.cEst.lock.nowOnSave())
        return;
    hinted = text;
    window.StatusDisp(window.pctStatus.lasting.isEmpty() ? text : QString());
}

void Notices::lastWord(const QString &text)
{
    window.pctStatus.lasting = text;
    nextLine.reset();
    hint(hinted);
}

void Notices::endLastWord()
{
    if (!std::exchange(window.pctStatus.lasting, {}).isEmpty())
        hint(hinted);
}

void Notices::tell(const ChangeAccount &account, const QString &deed, const QString &caption)
{
    if (const QString done = account.done(deed); !done.isEmpty())
        lastWord(done + "　Ctrl+Z で元に戻ります");
    if (account.leaves())
        tell(account.left(), caption);
}

void Notices::typedIn(int line)
{
    const clsEstimate &document = window.cEst;
    const std::pair place(document.dtIndex == coverPanel ? coverPanel : document.Ewn(document.dtIndex).nephew, line);
    if (nextLine.value_or(place) != place)
        endLastWord();
    nextLine = place;
}

Notices::Passing::Passing(Notices &shownBy, const QString &text) : notices(shownBy), before(shownBy.hinted)
{
    notices.window.StatusDisp(text);
}

int Notices::box(const QString &text, int style, const QString &caption)
{
    std::optional<Unattended> nobodyWatches;
    if (window.cEst.flags.noMsg || ((style & 15) != Msg::Ok && isSigningIn())) // Whoever passes by must not answer.
        nobodyWatches.emplace();
    const auto pointer = qScopeGuard([before = Screen::pointer()] { Screen::setPointer(before); });
    Screen::setPointer(Pointer::Default);
    return msgBox(text, style, caption);
}
