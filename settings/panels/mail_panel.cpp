#include "mail_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"

using namespace basQuillon;

MailPanel::MailPanel(SettingsFrame &owner) : SubPanel(owner, "pnlMailSet")
{
    for (TextBox *box : {&txtMailAddress, &txtMailPassword})
        box->selectAllOnFocus();
    chkUseOutLook.on.click = {this, &MailPanel::enableBoxes};
    cmdMailOk.on.click = {this, &MailPanel::cmdMailOk_Click};
    cmdMailCancel.on.click = [this] { close(); };
}

std::pair<QString &, QString &> MailPanel::nameAndPassword()
{
    if (account == Account::Ftp)
        return {services.FtpUser, services.FtpPassword};
    if (account == Account::Company)
        return {company.MailAddress, company.MailPassword};
    ChergeRec &member = members.ChergeTable[MemberIndex()];
    return {member.MailAddress, member.MailPassword};
}

void MailPanel::open(Button &caller, Account edited, const QString &whose)
{
    account = edited;
    const bool ftp = account == Account::Ftp;
    const bool readOnly = ftp && ChergeProtect("FTP", Right::ChangeFtp) == Access::Refused;
    const auto [name, password] = nameAndPassword();
    lblMailName.setCaption(QString(whose).replace('&', "&&"));
    lblMailAddress.setCaption(ftp ? "ユーザーID" : "メールアドレス(&A)");
    txtMailAddress.setText(name);
    txtMailAddress.setReadOnly(readOnly);
    txtMailPassword.setText(password);
    txtMailPassword.setReadOnly(readOnly);
    chkUseOutLook.setVisible(!ftp);
    chkUseOutLook.setValue(services.UseOutlook);
    enableBoxes();
    openFrom(caller, ftp ? "FTP" : "メール", cmdMailOk, cmdMailCancel);
    if (txtMailAddress.enabled())
        txtMailAddress.setFocus();
    else
        chkUseOutLook.setFocus();
}

void MailPanel::enableBoxes()
{
    for (TextBox *box : {&txtMailAddress, &txtMailPassword})
        box->setEnabled(account == Account::Ftp || !chkUseOutLook.value());
}

void MailPanel::cmdMailOk_Click()
{
    if (txtMailAddress.readOnly())
        return close();
    if (txtMailAddress.hasFocus() && !txtMailAddress.text().isEmpty() && txtMailPassword.text().isEmpty())
        return txtMailPassword.setFocus(); // He has pressed Enter behind the address.
    const auto [name, password] = nameAndPassword();
    if (account == Account::Ftp && txtMailAddress.text() != name && !mayCopyAllOut("バックアップ先の変更"))
        return; // Each account has a folder of its own.
    if (account == Account::Company)
        storeCompany(txtMailAddress.text(), txtMailPassword.text());
    else
        std::tie(name, password) = std::tuple(txtMailAddress.text(), txtMailPassword.text());
    if (account != Account::Ftp)
        services.UseOutlook = chkUseOutLook.value();
    if (account == Account::Member && !basBrisk::ChergeSave()) {
        basBrisk::ChergeReload();
        return;
    }
    close();
}
