#include "editors.h"

#include "input/clsKeyin.h"
#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "shell/members/members.h"

namespace Prices {

Editors::Editors(PriceFrame &window, PriceBook &prices, PriceView &view)
    : detail(window, prices, view), itemName(window, prices, view, textMode), lineNames(window, prices, view, textMode),
      frame(window), book(prices)
{
    frame.text.mnuCopy.on.click = {this, &Editors::copy};
    frame.text.mnuCut.on.click = {this, &Editors::cut};
    frame.text.mnuPaste.on.click = {this, &Editors::paste};
    frame.text.mnuUndo.on.click = [this] { retrace(History::Undo); };
    frame.text.mnuRedo.on.click = [this] { retrace(History::Redo); };
    frame.modes.mnuXferSW.on.click = {this, &Editors::chooseMode};
    frame.mnuDicReg.on.click = [] { keyin().DicRegX(); };
    frame.mnuDicDel.on.click = [] { keyin().DicDelX(); };
    frame.spdPriceList.on.gotFocus = [this] { detail.dt2ud(); };
}

void Editors::commit()
{
    detail.dt2ud();
    itemName.close();
    lineNames.accept();
}

bool Editors::Protect()
{
    const bool isRefused = basQuillon::ChergeProtect() == Access::Refused;
    if (!isRefused && !book.isReadOnly())
        return false;
    msgBox(isRefused ? "使用者制限の為修正できません" : book.told("この単価リストは書込み禁止です"), Msg::Critical,
           "単価リスト");
    return true;
}

void Editors::copy()
{
    if (const auto *box = dynamic_cast<TextBox *>(frame.activeControl()))
        Clipboard::setText(box->selText());
}

void Editors::cut()
{
    if (Protect())
        return;
    copy();
    keyin().SelText("");
}

void Editors::paste()
{
    if (!Protect())
        Clipboard::paste([](const QString &text) { keyin().SelText(text); });
}

// What was typed in the box itself goes first, then the boxes and cells before it.
void Editors::retrace(History way)
{
    if (!dynamic_cast<TextBox *>(frame.activeControl()) || keyin().undo(way))
        return;
    if (frame.editing() == PriceFrame::Editing::Detail)
        detail.retrace(way);
    if (frame.editing() == PriceFrame::Editing::ItemName)
        itemName.retrace(way);
}

void Editors::chooseMode(int index)
{
    if (Protect())
        return;
    frame.KanaOn = basQuillon::MenuXferG(frame, index, textMode);
    keyin().nfl(textMode);
}

}
