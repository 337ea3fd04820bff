#include "status_box.h"

#include "frmStatus.h"
#include "platform/forms/waits.h"
#include "shell/windows/screen_font.h"

static constexpr Twips margin = 70;

static bool isQuestion(int buttons)
{
    return buttons == Msg::Ok || buttons == Msg::OkCancel || buttons == Msg::YesNo;
}

frmStatus::frmStatus() : Form("frmStatus", "", 6105, 1185, Border::Fixed)
{
    setFont({.name = "System", .size = 13.5});
    setMinBox(false);
    setMaxBox(false);
    setInTaskbar(false);
    setPointer(Pointer::Arrow);
    overModal = true;
    on.resize = [this] { centre(); };
    cmdOK.on.click = [this] { choose(cmdOK.caption() == "はい" ? Msg::yesPressed : Msg::okPressed); };
    cmdCancel.on.click = [this] { choose(cmdCancel.caption() == "いいえ" ? Msg::noPressed : Msg::cancelPressed); };
    timLimit.on.tick = [this] { unload(); };
}

void frmStatus::onLoad()
{
    ans = 0;
    basQuillon::ApplyUserFont(*this);
}

// The title bar's button answers like the button for "no"; without one the work goes on.
void frmStatus::onQueryUnload(bool &cancel, CloseBy by)
{
    if (by != CloseBy::ControlMenu)
        return;
    cancel = true;
    if (cmdCancel.visible())
        cmdCancel.press();
    else if (cmdOK.visible())
        cmdOK.press();
}

void frmStatus::choose(int answer)
{
    ans = answer;
    hide();
}

// Answers the room that they need.
QSizeF frmStatus::arrangeButtons(int buttons, Twips top)
{
    const bool both = buttons == Msg::OkCancel || buttons == Msg::YesNo;
    const bool ok = both || buttons == Msg::Ok, cancel = both || buttons == Box::Cancel;
    if (ok || cancel || buttons == Box::NoButtons) {
        cmdOK.setVisible(ok);
        cmdCancel.setVisible(cancel);
    }
    if (!ok && !cancel)
        return {};
    cmdOK.setCaption(buttons == Msg::YesNo ? "はい" : "Ok");
    cmdCancel.setCaption(buttons == Msg::YesNo ? "いいえ" : "ｷｬﾝｾﾙ");
    const Twips high = std::max(cmdOK.height(), Twips(1.7 * font().height()));
    cmdOK.place({cmdOK.left(), top, cmdOK.width(), high});
    cmdCancel.place({cmdCancel.left(), top, cmdCancel.width(), high});
    cancelButton = cancel ? &cmdCancel : &cmdOK;
    const Twips width = both ? cmdOK.width() + cmdCancel.width() + margin : ok ? cmdOK.width() : cmdCancel.width();
    return {width + 2 * margin, top + high + margin};
}

void frmStatus::arrange(const QString &text, int kind, const QString &title)
{
    timLimit.setRunning(false);
    static constexpr int signs[] = {Msg::Information, Msg::Question, Msg::Exclamation, Msg::Critical};
    const int buttons = kind & 15, sign = kind & 240;
    bool hasIcon = false;
    for (Image &icon : imgIcon.each()) {
        icon.setVisible(signs[icon.index()] == sign);
        hasIcon |= icon.visible();
    }
    const Twips iconEnd = hasIcon ? imgIcon[0].top() + imgIcon[0].height() : 0;
    lblStatus.setLeft(hasIcon ? imgIcon[0].left() + imgIcon[0].width() + margin : margin);
    lblStatus.setCaption(QString(text).replace('&', "&&"));

    const Twips textEnd = lblStatus.top() + lblStatus.height();
    QSizeF needed = arrangeButtons(buttons, textEnd + margin);
    if (needed.isEmpty())
        needed.setHeight(textEnd + lblStatus.top() / 2);
    needed = needed.expandedTo({lblStatus.width() + 2 * lblStatus.left(), iconEnd + margin});
    if (!title.isEmpty()) {
        ans = 0;
        setCaption(title);
    }
    else {
        if (caption().isEmpty())
            setCaption("クイロン");
        needed = needed.expandedTo(innerSize());
    }
    setInnerSize(Twips(needed.width()), Twips(needed.height()));

    const Twips middle = Twips(innerSize().width() / 2);
    if (cmdOK.visible() && cmdCancel.visible()) {
        cmdOK.setLeft(middle - (cmdOK.width() + margin + cmdCancel.width()) / 2);
        cmdCancel.setLeft(cmdOK.left() + cmdOK.width() + margin);
    }
    else {
        cmdOK.setLeft(middle - cmdOK.width() / 2);
        cmdCancel.setLeft(middle - cmdCancel.width() / 2);
    }
    Button &first = cmdCancel.visible() && (!cmdOK.visible() || kind & Msg::SecondDefault) ? cmdCancel : cmdOK;
    defaultButton = &first;
    if (first.visible() && isQuestion(buttons))
        first.setFocus();
}

void frmStatus::closeAfter(double seconds)
{
    timLimit.setInterval(int(seconds * 1000));
    timLimit.setRunning(seconds > 0);
}

int frmStatus::ask(double seconds, int otherwise)
{
    ans = 0;
    hide(); // it may stand there as a progress box
    closeAfter(seconds);
    showModal();
    return ans ? ans : otherwise;
}

int basQuillon::StatusBox(const QString &text, int kind, const QString &title, double seconds, int otherwise)
try {
    const OnError report;
    frmStatus &box = the<frmStatus>();
    if (kind == Box::Close) {
        box.ans = 0;
        box.unload();
        return 0;
    }
    box.arrange(text, kind, title);
    if (isQuestion(kind & 15)) {
        const int answer = box.ask(seconds, otherwise);
        box.unload();
        return answer;
    }
    box.closeAfter(seconds); // The user works on meanwhile.
    box.show();
    box.refresh();
    breatheStoppably(&box);
    return box.ans;
}
catch (const Leave &) {
    return 0;
}
