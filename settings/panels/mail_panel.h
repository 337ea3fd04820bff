// This panel edits one account: the mail of the company or of the member, or the FTP account of the backup.
#pragma once

#include "settings/window/sub_panel.h"

#include <functional>

class MailPanel final : public SubPanel {
public:
    enum class Account { Company, Member, Ftp };
    explicit MailPanel(SettingsFrame &);
    void open(Button &caller, Account, const QString &whose);

    // clang-format off
    //                        in     name                left   top  width height  caption
    Label    lblMailName     {panel, "lblMailName",     { 120,  480, 4395,  300}, "", {.border = 1}};
    Label    lblMailAddress  {panel, "lblMailAddress",  { 120, 1020, 1620,  240}, "ﾒｰﾙｱﾄﾞﾚｽ(&A)"};
    TextBox  txtMailAddress  {panel, "txtMailAddress",  {1755,  960, 2760,  330}, "", {.ime = Ime::Off}};
    Label    lblMailPassword {panel, "lblMailPassword", { 120, 1470, 1620,  240}, "ﾊﾟｽﾜｰﾄﾞ(&P)"};
    TextBox  txtMailPassword {panel, "txtMailPassword", {1755, 1410, 2760,  330}, "", {.ime = Ime::Off, .passwordChar = u'*'}};
    CheckBox chkUseOutLook   {panel, "chkUseOutLook",   { 120, 1980, 4395,  300}, "OutLookを使用する(&O)"};
    Button   cmdMailOk       {panel, "cmdMailOk",       {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdMailCancel   {panel, "cmdMailCancel",   {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

    std::function<void(const QString &address, const QString &password)> storeCompany; // That panel knows which it is.

private:
    std::pair<QString &, QString &> nameAndPassword();
    void enableBoxes();
    void cmdMailOk_Click();

    Account account = Account::Company;
};
