#include "close_down.h"

#include "hook_calls.h"
#include "updater.h"
#include "shell/config/base_settings.h"
#include "shell/config/environment.h"
#include "shell/core/build.h"
#include "shell/core/closing.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/services.h"
#include "shell/core/unsaved_work.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/members/member_register.h"
#include "shell/members/server_watch.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

namespace basQuillon {

static bool closesWith(const Form &form, Closes moment)
{
    const auto *window = dynamic_cast<const ClosingWindow *>(&form);
    return window && window->closes() == moment;
}

static bool staysOpen(const Form &form)
{
    return closesWith(form, Closes::WithSettings) || closesWith(form, Closes::WithProgram);
}

static void unloadAll(Closes moment)
{
    for (const auto &form : Form::all())
        if (closesWith(*form, moment))
            form->unload();
}

// Some windows only hide until the program ends.
static bool goes(Form &form)
{
    return form.unload() || !form.visible();
}

static bool allGo(Closes moment)
{
    for (const auto &form : Form::all()) {
        if (!closesWith(*form, moment))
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

Result CloseAllLedgers(const QString &title)
{
    qsizetype count = 0;
    for (const auto &form : Form::all())
        if (!staysOpen(*form)) {
            const auto *list = as<HoldsWindows>(form.get());
            count += list ? list->heldWindows().size() : 1;
        }
    if (count == 0)
        return Result::Done;
    if (!askOkCancel("今開いている台帳をすべてクローズします\r実行しますか", Msg::Question, title))
        return Result::Failed;
    for (const auto &form : Form::all()) {
        if (staysOpen(*form))
            continue;
        if (const auto *list = as<HoldsWindows>(form.get()))
            for (const auto &held : list->heldWindows())
                held->unload();
        form->unload();
    }
    return Result::Done;
}

bool CloseDocuments()
{
    return allGo(Closes::WithDocuments);
}

bool CloseListWindows()
{
    return CloseDocuments() && allGo(Closes::WithLists);
}

bool closeUnasked(bool (*close)())
{
    const bool areClosed = [&] {
        const Unattended memberIsAway;
        return close();
    }();
    if (!areClosed)
        msgBox("作業中の画面があるため、閉じることができません。\r少し待ってから、もう一度押してください。",
               Msg::Exclamation, "クイロン");
    return areClosed;
}

void CloseDown()
{
    const OnError skip{Answer::Next};
    const SavingTogether together;
    if (services.DialUp && askOkCancel("電話の接続を終了します", Msg::Question, "接続"))
        basBrisk::TeleDisconnect();
    CloseListWindows();
    unloadAll(Closes::WithSettings);
    DicSave();
    if (!company.RateTable.isEmpty()) // Otherwise the start has not come to the settings yet.
        EnvironSave();
    BaseSave();
    if (services.LogMode & MailErrorLog && File::exists(folders.ProgPath + "error.dt"))
        basBrisk::ErrorMail();
    analyseSites(AnalysisAt::End);
    basBrisk::UnloadForms();
    basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
    doEvents();
    for (int pass = 0; pass < 3; ++pass) // a window may open another one while it goes
        for (const auto &form : Form::all())
            form->unload();
    basBrisk::CloseHook();
    startUpdater();
}

bool saveOpenWork()
try {
    const OnError skip{Answer::Next};
    const Unattended nobodyWaits;
    for (const auto &form : Form::all())
        if (auto *window = as<ClosingWindow>(form.get()))
            window->saveNow();
    return std::ranges::none_of(Form::all(), [](const auto &form) {
        const auto *holder = as<HoldsWork>(form.get());
        return holder && holder->hasUnsavedWork();
    });
}
catch (const Leave &) {
    return false;
}

// A list in which a command still runs stays open, and has nothing to lose.
void endWithSystem()
try {
    const OnError skip{Answer::Next};
    const Unattended nobodyWaits;
    if (!basBrisk::isServerThere() && basBrisk::serverHangs()) {
        for (const auto &form : Form::all())
            if (auto *window = as<ClosingWindow>(form.get()))
                window->keepHere();
        App::end();
    }
    unloadAll(Closes::WithDocuments);
    unloadAll(Closes::WithLists);
    basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
    if (!company.RateTable.isEmpty()) { // Otherwise the start has not come to the settings yet.
        DicSave();
        EnvironSave();
        BaseSave();
    }
    App::end();
}
catch (const Leave &) {
}

}

void basBrisk::UnloadForms()
{
    for (const Closes moment : {Closes::WithDocuments, Closes::WithLists, Closes::WithHelpers})
        basQuillon::unloadAll(moment);
}
