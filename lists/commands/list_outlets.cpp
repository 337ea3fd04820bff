#include "list_outlets.h"

#include "platform/system/system.h"
#include "shell/core/build.h"
#include "shell/core/home_page.h"
#include "shell/core/services.h"
#include "shell/core/settings_window.h"
#include "shell/core/unit_dialog.h"
#include "shell/session/frmMenu.h"

ListOutlets::ListOutlets(const ListParts &parts, EntryCommands &ofEntries) : ListCommands(parts), entries(ofEntries)
{
    activity.offer(frame.mnuRedisp, std::nullopt, [this] { view.pickDisp(); });
    activity.offer(frame.mnuUnit, std::nullopt, [this] { mnuUnit_Click(); });
    activity.offer(frame.mnuForm,
                   NeededRight{.path = Right::SetPrintFormat(frame.wk),
                               .refusal = "使用者制限の為印刷書式の設定はできません",
                               .caption = title()},
                   [this] { mnuForm_Click(); });
    activity.offer(frame.mnuSee, std::nullopt, [this] { basBrisk::SeeEstimate(frame, basBrisk::List(frame.wk)); });
    activity.offer(frame.mnuUtility, std::nullopt, mnuUtility_Click);
    activity.offer(frame.mnuInformation, std::nullopt, mnuInformation_Click);
    frame.mnuReturn.on.click = [this] { frame.unload(); };
    frame.pctStatus.on.click = [this] { entries.endSwap(); };

    // clang-format off
    wireButton(frame.btnNew,    frame.mnuNew,       "%1の新規作成");
    wireButton(frame.btnModal,  frame.mnuModal,     "反転行の%1を開く");
    wireButton(frame.btnPrint,  frame.mnuListPrint, "%1一覧のﾘｽﾄ印刷");
    wireButton(frame.btnCopy,   frame.mnuCopy,      "反転行の%1を末尾に複写");
    wireButton(frame.btnSearch, frame.mnuSearch,    "%1一覧の中から目的の%1を探す");
    wireButton(frame.btnSee,    frame.mnuSee,       "参照見積書一覧を開く");
    wireButton(frame.btnReturn, frame.mnuReturn,    "クイロンバーに戻る");
    // clang-format on
}

// The keys go on working in the list after a button has been pressed. A search may help to find a swap's second entry.
void ListOutlets::wireButton(Button &button, MenuItem &command, const QString &hint)
{
    button.takesNoFocus = true;
    button.on.mouseMove = [this, hint] { frame.StatusDisp(QString(hint).replace("%1", title())); };
    button.on.click = [this, &command] {
        if (&command != &frame.mnuSearch && !activity.isBusy())
            entries.endSwap();
        command.click();
    };
}

void ListOutlets::mnuUnit_Click()
{
    if (const auto form = basBrisk::NewUnitReg())
        as<UnitDialog>(form.get())->edit(frame, frame.wk);
}

void ListOutlets::mnuForm_Click()
{
    if (const auto form = basBrisk::PaperForm())
        form->showModal();
}

void ListOutlets::mnuUtility_Click()
{
    const auto form = basBrisk::NewSettings();
    auto *const settings = as<basBrisk::SettingsWindow>(form.get());
    if (!settings)
        return;
    form->restoreIfMinimised();
    form->show();
    settings->Form_Set();
}

void ListOutlets::mnuInformation_Click()
{
    if (!askOkCancel("インターネット経由で単価データの更新をします", Msg::Question, "クイロン"))
        return;
    const auto browse = [] { run(services.BrowserPath, {HomePage}); };
    if (tried(browse) == 0)
        return;
    the<frmMenu>().getIEpath();
    tried(browse);
}
