// 各種構成: the one window in which all settings are changed, a panel for each subject.
#pragma once

#include "settings/panels/backup_panel.h"
#include "settings/panels/base_panel.h"
#include "settings/panels/characters_panel.h"
#include "settings/panels/company_panel.h"
#include "settings/panels/dictionary_panel.h"
#include "settings/panels/disk_panel.h"
#include "settings/panels/initialise_panel.h"
#include "settings/panels/input_panel.h"
#include "settings/panels/log_panel.h"
#include "settings/panels/mail_panel.h"
#include "settings/panels/members_panel.h"
#include "settings/panels/printer_panel.h"
#include "settings/panels/screen_panel.h"
#include "settings/panels/stamp_panel.h"
#include "settings/panels/tax_panel.h"
#include "settings/window/settings_frame.h"

#include "platform/forms/explained.h"

class frmUtility : public SettingsFrame, public Explained {
public:
    frmUtility();
    bool unUse = false; // Its last closing has hidden it.

    void Form_Set() override { unUse = false; }
    void DataDisp() override;
    void explain() const override;
    void NetLock(bool take) { pnlNetWorkFrm.NetLock(take); }

    MailPanel pnlMailSet{*this};
    StampPanel pnlPermission{*this};
    BasePanel pnlBaseFrm{*this};
    CompanyPanel pnlMyName{*this, pnlMailSet};
    InputPanel pnlInputFrm{*this};
    ScreenPanel pnlEnvironment{*this};
    PrinterPanel pnlPrinter{*this};
    DictionaryPanel pnlDictionary{*this};
    BackupPanel pnlBackUpFrm{*this, pnlMailSet};
    DiskPanel pnlDiskFrm{*this};
    MembersPanel pnlNetWorkFrm{*this, pnlDiskFrm, pnlPermission, pnlMailSet};
    InitialisePanel pnlFormatFrm{*this};
    CharactersPanel pnlGaiji{*this};
    LogPanel pnlErrFrm{*this};
    TaxPanel pnlTaxFrm{*this};

private:
    void onLoad() override;
    void onActivate() override;
    void onUnload(bool &cancel) override;
    void form_KeyUp(Key &);
    void showHeader() override;

    Font loadedWith;
    int member = 0; // for whom the panels were opened
};
