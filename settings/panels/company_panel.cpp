#include "company_panel.h"

#include "settings/window/settings_frame.h"

#include "document/file/bank_account.h"
#include "input/clsKeyin.h"

#include "shell/config/loaded_tables.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/members/members.h"
#include "shell/text/text_parts.h"

#include "platform/controls/text_drag.h"

using namespace basQuillon;

namespace {

constexpr int homeBox = 4; // The name and the three lines of address stand before it.
constexpr int bankBox = 5;

}

CompanyPanel::CompanyPanel(SettingsFrame &owner, MailPanel &accounts)
    : SettingsPanel(owner, owner.btnMyNameChg, "pnlMyName", {" [会社名設定]", 41020, "会社名", Right::CompanySettings}),
      mail(accounts)
{
    txtMyName.on.gotFocus = {this, &CompanyPanel::txtMyName_GotFocus};
    txtMyName.on.lostFocus = {this, &CompanyPanel::txtMyName_LostFocus};
    txtMyName.on.keyDown = {this, &CompanyPanel::txtMyName_KeyDown};
    txtMyName.on.keyUp = {this, &CompanyPanel::txtMyName_KeyUp};
    txtMyName.on.keyPress = [](char16_t &letter) { keyin().Press(letter); };
    txtMyName.on.click = [] { keyin().MouseClick(); };
    txtMyName.on.drop = {this, &CompanyPanel::txtMyName_DragDrop};
    cmdCorpMail.on.click = [this] {
        if (ChergeProtect("メール", Right::CompanyMail) == Access::Allowed)
            mail.open(cmdCorpMail, MailPanel::Account::Company, txtMyName[0].text());
    };
    mail.storeCompany = [this](const QString &address, const QString &password) { storeMail(address, password); };
    cmdMyNameOk.on.click = {this, &CompanyPanel::cmdMyNameOk_Click};
    cmdMyNameEsc.on.click = [this] {
        cancel();
        if (!isOpen())
            showCompany();
    };
}

// A label's access key leads to the control behind it in the tab order.
void CompanyPanel::onLoad()
{
    for (int box = 0; const Label *label : {&lblMyName, &lblAddress1, &lblAddress2, &lblAddress3, &lblHome, &lblBank})
        txtMyName[box++].setTabIndex(label->tabIndex() + 1);
    for (int box = 0; box < homeBox; ++box)
        allowDraggingOut(txtMyName[box]);
}

CompanyPanel::Source CompanyPanel::presentSource()
{
    return {books.CurBook, members.ChergeNum, folders.NetPath};
}

void CompanyPanel::showCompany()
{
    shown = presentSource();
    stored = companyLines();
    for (int box = 0; box < homeBox; ++box)
        txtMyName[box].setText(company.CompanyData.value(box));
    txtMyName[homeBox].setText(company.CompanyHome);
    txtMyName[bankBox].setText(storedBank = basEstimate::bankAccount(books.CurBook));
    undo.init(txtMyName);
}

void CompanyPanel::followCompany()
{
    if (shown == presentSource())
        return;
    if (isOpen())
        window.closeSubPanels();
    showCompany();
}

// What was typed or set here and is not stored yet stays, unless another station has changed just that.
void CompanyPanel::takeChanges()
{
    refreshCompany();
    const QStringList before = std::exchange(stored, companyLines());
    for (int box = 0; box <= homeBox; ++box)
        if (stored[box] != before[box])
            txtMyName[box].setText(stored[box]);
    if (const QString bank = basEstimate::bankAccount(books.CurBook); std::exchange(storedBank, bank) != bank)
        txtMyName[bankBox].setText(bank);
}

// The names and addresses that are typed here wait for their own Ok.
void CompanyPanel::storeMail(const QString &address, const QString &password)
{
    if (shown != presentSource())
        return followCompany();
    takeChanges();
    company.MailAddress = address;
    company.MailPassword = password;
    saveCompany(stored);
    stored = companyLines();
}

void CompanyPanel::onOpen()
{
    window.cancelButton = &cmdMyNameEsc;
    followCompany();
    takeChanges();
    undo.init(txtMyName);
    txtMyName[0].setFocus();
}

void CompanyPanel::txtMyName_GotFocus(int index)
{
    window.defaultButton = index == bankBox ? &cmdMyNameOk : nullptr;
    members.ProtectPath = Right::ChangeCompany;
    keyin().GotFocus(txtMyName[index], {.mode = index == homeBox ? FieldMode::Alphanumeric : FieldMode::Ime,
                                        .readOnly = ChergeProtect() == Access::Refused});
    window.nextIndex = -1;
}

void CompanyPanel::txtMyName_LostFocus(int index)
{
    const QString before = keyin().PreData();
    if (keyin().LostFocus() && txtMyName[index].text() != before)
        undo.UndoPush(index, before);
    if (isOpen() && txtMyName.has(window.nextIndex))
        txtMyName[window.nextIndex].setFocus();
}

void CompanyPanel::txtMyName_KeyDown(Key &key)
{
    if (key.shift != Keys::Ctrl || !isOneOf(key.code, 'Z', 'Q'))
        return keyin().Down(key);
    const History way = std::exchange(key.code, Keys::None) == 'Q' ? History::Redo : History::Undo;
    if (!keyin().undo(way))
        way == History::Redo ? undo.mnuRedo() : undo.mnuUndo();
}

void CompanyPanel::txtMyName_KeyUp(int index, const Key &key)
{
    const TextBox &box = txtMyName[index];
    const bool endedComposition = box.imeMode() != Ime::Off && box.text().size() != keyin().Leng;
    if (key.code == Keys::Up && index > 0)
        window.nextIndex = index - 1;
    else if (key.code == Keys::Down || (key.code == Keys::Enter && !endedComposition))
        window.nextIndex = index + 1;
    else
        return;
    cmdMyNameOk.setFocus();
}

void CompanyPanel::txtMyName_DragDrop(int index, const Drop &drop)
{
    if (index == homeBox || drop.text.isEmpty() || ChergeProtect(Right::ChangeCompany) == Access::Refused)
        return;
    TextBox &box = txtMyName[index];
    if (!box.hasFocus())
        undo.UndoPush(index, box.text());
    box.setSelText(QString(drop.text).remove('\r').remove('\n').remove('\t'));
}

void CompanyPanel::cmdMyNameOk_Click()
{
    if (shown != presentSource())
        return followCompany();
    cmdMyNameOk.setFocus();
    keyin().LostFocus(); // A reading that is still pending becomes text.
    if (ChergeProtect(Right::ChangeCompany) == Access::Allowed) {
        company.CompanyData.clear();
        for (int box = 0; box < homeBox; ++box)
            company.CompanyData.append(withoutEnd(txtMyName[box].text()));
        company.CompanyHome = withoutEnd(txtMyName[homeBox].text());
        if (const QString bank = withoutEnd(txtMyName[bankBox].text()); bank != storedBank)
            basEstimate::saveBankAccount(books.CurBook, bank);
        saveCompany(stored);
    }
    window.DataDisp();
    close();
}
