#include "frmError.h"

#include "basMDI.h"
#include "platform/system/system.h"

namespace mdi {

frmError::frmError() : Form("frmError", "異常発生", 5880, 1995, Border::Dialog)
{
    defaultButton = &cmdIgnore;
    cancelButton = &cmdExit;
    const auto answers = [this](Answer answer) {
        return [this, answer] {
            ans = answer;
            unload();
        };
    };
    cmdRetray.on.click = cmdFin.on.click = answers(Answer::Retry); // A control never ends the program.
    cmdExit.on.click = answers(Answer::Leave);
    cmdIgnore.on.click = cmdResumeNext.on.click = answers(Answer::Next);
    cmdExpand.on.click = &frmError::cmdExpand_Click;
    lblErPoint.on.dblClick = &frmError::lblErPoint_DblClick;
}

void frmError::setError(const QString &text)
{
    lblErrorMsg.setCaption(text);
    if (text.size() > 50)
        lblErrorMsg.setFont({"ＭＳ ゴシック", 10});
}

void frmError::onLoad()
{
    ans = Answer::Leave;
    move(0, 0);
    Screen::setPointer(Pointer::Default);
    if (++shown > 10)
        defaultButton = &cmdFin;
    lblMessage[1].setCaption(
        "このメッセージが繰り返し発生する場合はハロウまでご連絡ください。\r\n無視して継続しますか");
    setCaption(QString("エラー ") + basMDI::version);
}

void frmError::cmdExpand_Click()
{
    const bool expands = cmdExpand.caption() == "6";
    setInnerSize(Twips(innerSize().width()), expands ? cmdFin.top() + cmdFin.height() + 100 : lblErrorMsg.top() - 50);
    cmdExpand.setCaption(expands ? "5" : "6");
}

void frmError::lblErPoint_DblClick()
{
    Clipboard::setText(lblErrorMsg.caption() + ">>" + lblErPoint.caption());
}

}
