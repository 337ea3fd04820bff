#include "close_down.h"

#include "platform/dialogs.h"

namespace basQuillon {

static bool staysOpen(const Form &form)
{
    const QString type = form.typeName();
    return type == "frmMenu" || type == "frmUtility";
}

int CloseAllLedgers(const QString &title)
{
    qsizetype count = 0;
    for (const auto &form : Form::all())
        if (!staysOpen(*form)) {
            const auto *list = as<HoldsWindows>(form.get());
            count += list ? list->heldWindows().size() : 1;
        }
    if (count == 0)
        return 0;
    if (msgBox("今開いている台帳をすべてクローズします\r実行しますか", Msg::OkCancel + Msg::Question, title) != Msg::okPressed)
        return -1;
    for (const auto &form : Form::all()) {
        if (staysOpen(*form))
            continue;
        if (const auto *list = as<HoldsWindows>(form.get()))
            for (const auto &held : list->heldWindows())
                held->unload();
        form->unload();
    }
    return 0;
}

}
