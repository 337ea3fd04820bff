#include "frmError.h"

#include "platform/forms/screen.h"
#include "platform/system/system.h"

static constexpr Color DarkTeal = rgb(0, 64, 64);

frmError::frmError() : Form("frmError", "エラー", 4440, 3240, Border::Dialog)
{
    cmdRetray.on.click = [this] { choose(Retry); };
    cmdIgnore.on.click = [this] { choose(Ignore); };
    cmdExit.on.click = [this] { choose(Stop); };
    cmdFin.on.click = [this] { choose(EndProgram); };
    lblErPoint.on.dblClick = &frmError::lblErPoint_DblClick;
    keyPreview = true;
    on.keyPress = &frmError::form_KeyPress;
}

void frmError::onLoad()
{
    static int loads = 0;
    ans = None;
    setCaption("エラー " + App::version());
    setControlBox(false);
    setInTaskbar(false);
    setBackColor(DarkTeal);
    move(0, 0);
    Screen::setPointer(Pointer::Default);
    defaultButton = ++loads > 10 ? &cmdFin : &cmdRetray; // whoever leans on Enter gets out at last
    cancelButton = &cmdIgnore;
}

// As in a message box, the letters do without Alt.
void frmError::form_KeyPress(char16_t typed)
{
    for (Button *button : {&cmdRetray, &cmdIgnore, &cmdExit, &cmdFin})
        if (button->caption().contains("(&" + QString(QChar(typed).toUpper()) + ')'))
            return button->press();
}

void frmError::choose(Choice choice)
{
    ans = choice;
    unload();
}

void frmError::lblErPoint_DblClick()
{
    Clipboard::setText(lblErrorMsg.caption() + ">>" + lblErPoint.caption());
}
