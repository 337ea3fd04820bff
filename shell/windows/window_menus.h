// Menus that several windows have, each as one row of the window's own table. They do their work themselves
// where it is the same everywhere.
#pragma once

#include "help_topics.h"
#include "shell/core/field_mode.h"

#include "platform/forms/menu.h"

struct EditMenu { // These items stand at the start of 編集.
    explicit EditMenu(MenuItem &head);
    MenuItem mnuUndo, mnuRedo, line, mnuCut, mnuCopy, mnuPaste;
};

struct ConversionMenu { // 変換: what the focused field takes
    ConversionMenu(MenuItem &head, const QString &thirdMode = "ﾛｰﾏ字数字(&R)", bool withDates = true);
    MenuItem mnuXfer;
    Array<MenuItem> mnuXferSW;
};

struct BarMenu { // These items stand at the end of a main window's 表示.
    explicit BarMenu(MenuItem &head, bool withStatusBar = true);
    MenuItem mnuToolBox, mnuToolBoxText, mnuToolBoxNotext, mnuToolBoxSmall, mnuToolBoxLarge, mnuStatus;

private:
    void choose(const MenuItem &size);
};

struct HelpMenu {
    explicit HelpMenu(In form, WindowHelp = WindowHelp::Contents);
    MenuItem mnuHelp, mnuHelpIndex, mnuHelpSearch, mnuHelpTopic;
};

namespace basQuillon {

// The window's mnuXferSW item was chosen. Gives back the mode for the input method; true while it has its cells.
bool MenuXferG(Form &, int index, FieldMode &mode);
bool ModeMatches(int menuIndex, FieldMode inputMode); // The index is one of mnuXferSW.

void enableMenu(Form *, const char *item, bool); // passed over when the window has none, or is gone
void EditMenuEnable(Form &, bool);               // what works on the focused text; pasting hangs on the clipboard

}
