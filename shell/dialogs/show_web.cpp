#include "show_web.h"

#include "shell/core/build.h"
#include "shell/core/closing.h"
#include "shell/core/web_window.h"

#include "platform/files/file.h"
#include "platform/network/web_page.h"
#include "platform/system/system.h"

static Picture menuIcon()
{
    for (const auto &form : Form::all())
        if (const auto *window = as<ClosingWindow>(form.get()); window && window->closes() == Closes::WithProgram)
            return form->icon();
    return {};
}

void basQuillon::ShowWeb(const QString &address)
{
    if (!WebPage::shows(address) && File::exists(address))
        return openAddress(address);
    static std::shared_ptr<Form> window; // one for the whole run
    if (!window)
        window = basBrisk::NewWeb();
    auto *page = as<basBrisk::WebWindow>(window.get());
    if (!page)
        return openAddress(address);
    page->setURL(address);
    window->show();
    window->setIcon(menuIcon());
}
