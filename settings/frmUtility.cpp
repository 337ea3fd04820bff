#include "frmUtility.h"

#include "document/file/bank_account.h"
#include "shell/config/base_settings.h"
#include "shell/config/office_tax.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/home_page.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/dialogs/show_web.h"
#include "shell/files/reading_together.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/session/frmMenu.h"
#include "shell/windows/screen_font.h"
#include "shell/windows/window_place.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/system/system.h"

using namespace basQuillon;

static const QString placeSection = "[各種構成表示]";

frmUtility::frmUtility()
{
    keyPreview = true;
    on.keyUp = &frmUtility::form_KeyUp;
    btnQuit.on.click = [this] {
        if (btnQuit.pressed())
            unload();
    };
    cmdHomepage.on.click = [] {
        const BusyPointer busy;
        ShowWeb(HomePage);
    };
    // The second half of a double click must not press the button that the first has uncovered.
    for (Control *button : controls())
        if (button->isButton() && !button->on.dblClick)
            button->on.dblClick = [] {};
}

void frmUtility::onLoad()
{
    const OnError report;
    FrameVisibleFalse();
    for (SettingsPanel *panel : panels)
        panel->onLoad();
    ApplyUserFont(*this);
    loadedWith = look.ScreenFont;
    setCaption(title);
    lblVersion.setCaption("Ver " + App::version());
    lblDate.setCaption(App::fileDate().toString("yyyy/MM/dd"));
    lblVersion.move(lblProgram.left() + lblDate.width() + 40, lblDate.top());
    DataDisp();
    FormLoad(*this, placeSection);
    Form_Set();
}

// A list may have turned to another book meanwhile.
void frmUtility::onActivate()
{
    showHeader();
    pnlMyName.followCompany();
}

// What a new office lacks for its first bill.
static QString nextStep()
{
    if (members.Unreadable)
        return {};
    if (!members.ChergeMax && (folders.NetPath.isEmpty() || !basBrisk::whyNobodyCanSignIn().isEmpty()))
        return "はじめに下の左から3番目「ディスク」を押します";
    if (!members.ChergeMax)
        return "次に下の左から2番目「ネットワーク」を押します";
    if (members.ChergeRank.isKnown() && members.ChergeRank != "A")
        return {}; // The others may not change all this.
    const ReadingTogether once;
    if (company.CompanyData.value(0).isEmpty())
        return "次に上の左から2番目「会社名」を押します";
    if (basEstimate::bankAccount(books.CurBook).isEmpty())
        return "次に上の左から2番目「会社名」に振込先を入れます";
    if (!isTaxKnown())
        return "次に下の右端「消費税」を押します";
    if (services.PrinterName.isEmpty())
        return "次に上の左から5番目「プリンタ」を押します";
    return folders.BackupTo.isEmpty() ? "次に下の左端「バックアップ」を押します" : QString();
}

void frmUtility::DataDisp()
{
    if (const int before = std::exchange(member, members.ChergeNum); before != member) {
        closeSubPanels();
        // The open panel was allowed by the previous member's rights and may show that member's code.
        if (before)
            FrameVisibleFalse();
    }
    pnlMyName.showCompany();
    showHeader();
}

void frmUtility::showHeader()
{
    const auto show = [](Label &label, const QString &text) {
        label.setCaption(text);
        label.setToolTip(text); // long paths do not fit
    };
    lblUserName.setCaption(company.CompanyName);
    lblUserName.setVisible(!company.CompanyName.isEmpty());
    show(lblServerName, folders.NetPath.toUpper());
    show(lblPathName, folders.DataPath.toUpper());
    show(lblCorpName, books.BookTable.value(books.CurBook).label);
    lblMember.setCaption(members.ChergeTable.value(MemberIndex()).Name);
    lblFirstStep.setCaption(nextStep());
    lblFirstStep.setVisible(!lblFirstStep.caption().isEmpty());
}

void frmUtility::form_KeyUp(Key &key)
{
    if (key.code == Keys::Escape && std::ranges::none_of(panels, &SettingsPanel::isOpen))
        unload();
}

void frmUtility::explain() const
{
    constexpr int noPanel = 41005;
    const auto open = std::ranges::find_if(panels, &SettingsPanel::isOpen);
    showHelp(open == panels.end() ? noPanel : (*open)->texts.helpTopic);
}

// A closed window waits, hidden, for its next use, unless that is to show another font.
void frmUtility::onUnload(bool &cancel)
{
    if (unUse)
        return;
    cancel = true;
    if (isWorking())
        return;
    const BusyPointer busy;
    FormSave(*this, placeSection);
    NetLock(false);
    FrameVisibleFalse();
    btnQuit.setPressed(false);
    BaseSave();
    hide();
    unUse = true;
    cancel = look.ScreenFont == loadedWith;
    if (frmMenu &menu = the<frmMenu>(); menu.isLoaded() && menu.visible())
        tried([&] { menu.show(); }); // not while the closing screen asks
}
