// 各種構成: the one window in which all settings are changed, a panel for each subject.
#pragma once

#include "settings/panels/disk_panel.h"
#include "settings/panels/members_panel.h"
#include "settings/window/settings_frame.h"

class frmUtility : public SettingsFrame {
public:
    frmUtility();
    bool unUse = false; // hidden by its last closing

    void Form_Set() override;
    void DataDisp() override;
    void NetLock(bool take) { pnlNetWorkFrm.NetLock(take); }

    DiskPanel pnlDiskFrm{*this};
    MembersPanel pnlNetWorkFrm{*this, pnlDiskFrm};

private:
    void onLoad() override;
    void onActivate() override;
    void onUnload(bool &cancel) override;
    void form_KeyUp(Key &);
    void showMember();
    void cmdHomepage_Click();

    int member = 0; // for whom the panels were opened
};
