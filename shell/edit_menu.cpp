#include "edit_menu.h"

#include "platform/system.h"

namespace basQuillon {

void enableMenu(Form *form, const char *item, bool enabled)
{
    if (auto *found = form ? form->find<MenuItem>(item) : nullptr)
        found->setEnabled(enabled);
}

void EditMenuEnable(Form &form, bool enabled)
{
    for (const char *item : {"mnuCopy", "mnuCut", "mnuDic", "mnuXfer"})
        enableMenu(&form, item, enabled);
    enableMenu(&form, "mnuPaste", Clipboard::hasText());
}

}
