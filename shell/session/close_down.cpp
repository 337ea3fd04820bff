#include "close_down.h"

#include "updater.h"
#include "shell/config/base_settings.h"
#include "shell/config/environment.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/input_seam.h"
#include "shell/core/services.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/waits.h"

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
    if (msgBox("今開いている台帳をすべてクローズします\r実行しますか", Msg::OkCancel + Msg::Question, title) !=
        Msg::okPressed)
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

bool CloseListWindows()
{
    static const QStringList types{"frmSitePick", "frmEstimatePick", "frmCustomPick",
                                   "frmUrgeReg",  "frmPriceList",    "frmObjectPick"};
    const auto goes = [](Form &form) { return form.unload() || !form.visible(); }; // some only hide until the end
    for (const auto &form : Form::all()) {
        if (!types.contains(form->typeName()))
            continue;
        if (const auto *list = as<HoldsWindows>(form.get()))
            for (const auto &held : list->heldWindows())
                if (!goes(*held))
                    return false;
        if (!goes(*form))
            return false;
    }
    return true;
}

void CloseDown()
{
    const OnError skip{Answer::Next};
    if (services.DialUp)
        msgBox("電話の接続を終了します", Msg::OkCancel + Msg::Question, "接続");
    CloseListWindows();
    for (const auto &form : Form::all())
        if (as<basBrisk::SettingsWindow>(form.get()))
            form->unload();
    DicSave();
    if (!company.RateTable.isEmpty()) // else the start has not come to the settings yet
        EnvironSave();
    BaseSave();
    basBrisk::UnloadForms();
    basBrisk::ChergeEntry(-1);
    doEvents();
    for (int pass = 0; pass < 3; ++pass) // a window may open another one while it goes
        for (const auto &form : Form::all())
            form->unload();
    startUpdater();
}

}
