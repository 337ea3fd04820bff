#include "status_box.h"

#include "frmStatus.h"
#include "platform/forms/waits.h"
#include "shell/windows/screen_font.h"

static constexpr Twips margin = 70;

frmStatus::frmStatus() : Form("frmStatus", "", 6105, 1185, Border::Fixed)
{
    setFont({.name = "System", .size = 13.5});
    setMinBox(false);
    setMaxBox(false);
    setInTaskbar(false);
    setPointer(Pointer::Arrow);
    overModal = true;
    on.resize = [this] { centre(); };
    cmdOK.on.click = [this] { hide(); };
    cmdCancel.on.click = [this] {
        ans = Msg::cancelPressed;
        hide();
    };
    timLimit.on.tick = [this] { unload(); };
}

void frmStatus::onLoad()
{
    ans = 0;
    basQuillon::ApplyUserFont(*this);
}

// The title bar's button answers like the one that is there; without one the work goes on.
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

// Answers the room that they need.
QSizeF frmStatus::arrangeButtons(int buttons, Twips top)
{
    const bool ok = buttons == Msg::Ok, cancel = buttons == Box::Cancel;
    if (ok || cancel || buttons == Box::NoButtons) {
        cmdOK.setVisible(ok);
        cmdCancel.setVisible(cancel);
    }
    if (!ok && !cancel)
        return {};
    Button &button = ok ? cmdOK : cmdCancel;
    const Twips high = std::max(button.height(), Twips(1.7 * font().height()));
    button.place({button.left(), top, button.width(), high});
    defaultButton = cancelButton = &button;
    return {button.width() + 2 * margin, top + high + margin};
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

    for (Button *const button : {&cmdOK, &cmdCancel})
        button->setLeft(Twips(innerSize().width() - button->width()) / 2);
}

void frmStatus::closeAfter(double seconds)
{
    timLimit.setInterval(int(seconds * 1000));
    timLimit.setRunning(seconds > 0);
}

int basQuillon::StatusBox(const QString &text, int kind, const QString &title, double seconds)
try {
    const OnError report;
    frmStatus &box = the<frmStatus>();
    if (kind == Box::Close) {
        box.ans = 0;
        box.unload();
        return 0;
    }
    box.arrange(text, kind, title);
    box.closeAfter(seconds);
    if ((kind & 15) == Msg::Ok) {
        box.hide(); // it may stand there as a progress box
        box.showModal();
        box.unload();
        return 0;
    }
    box.show(); // The user works on meanwhile.
    box.refresh();
    breatheStoppably(&box);
    return box.ans;
}
catch (const Leave &) {
    return 0;
}
