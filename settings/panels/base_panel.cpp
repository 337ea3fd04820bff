#include "base_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/config/data_folder.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"

#include "platform/system/system.h"
#include "platform/values/value.h"

using namespace basQuillon;

namespace {

const QString updateSection = "[自動更新]";
enum UpdateElement { UpdateFolder, UpdateSwitch };

QStringList updateSetting()
{
    QStringList setting;
    Exload(NameFileName(), updateSection, setting);
    return withoutEmptyEnd(setting);
}

void checkDay(const TextBox &box)
{
    if (const double day = leadingNumber(box.text()); day < 1 || day > 31)
        StatusBox("日付は1から31までです。", Msg::Critical, "支払日");
}

// A number that is too large to be stored leaves the day as it was.
void takeDay(const TextBox &box, int &day)
{
    if (box.hasFocus())
        checkDay(box);
    tried([&] { day = toInteger(leadingNumber(box.text())); });
}

}

BasePanel::BasePanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnBaseChg, "pnlBaseFrm", {" [基本設定]", 41010, "基本設定", Right::BaseSettings})
{
    for (TextBox *box : {&txtPayClose, &txtPayDay}) {
        box->selectAllOnFocus();
        box->on.lostFocus = [this, box] {
            if (isOpen() && !cmdBaseEsc.hasFocus())
                checkDay(*box);
        };
    }
    chkAutoCopy.on.click = {this, &BasePanel::chkAutoCopy_Click};
    cmdAutoCopy.on.click = {this, &BasePanel::cmdAutoCopy_Click};
    cmdBaseOk.on.click = {this, &BasePanel::cmdBaseOk_Click};
    cmdBaseEsc.on.click = [this] { cancel(); };
}

void BasePanel::onOpen()
{
    window.defaultButton = &cmdBaseOk;
    window.cancelButton = &cmdBaseEsc;
    if (const QStringList setting = updateSetting(); setting.size() > UpdateSwitch)
        chkAutoCopy.setValue(leadingNumber(setting[UpdateSwitch]) != 0);
    PaymentLoad();
    shown = paymentTerms();
    txtPayClose.setText(QString::number(shown.closingDay));
    cmbPayDay.setListIndex(shown.month);
    txtPayDay.setText(QString::number(shown.day));
    txtPayClose.setFocus();
}

void BasePanel::cmdBaseOk_Click()
{
    PaymentTerms edited = shown;
    takeDay(txtPayClose, edited.closingDay);
    if (cmbPayDay.listIndex() >= 0)
        edited.month = cmbPayDay.listIndex();
    takeDay(txtPayDay, edited.day);
    savePayment(shown, edited);
    close();
}

void BasePanel::chkAutoCopy_Click()
{
    QStringList setting = updateSetting();
    const bool on = chkAutoCopy.value();
    if (on && setting.size() <= UpdateSwitch)
        return cmdAutoCopy_Click();
    if (setting.isEmpty())
        return;
    if (setting.size() <= UpdateSwitch)
        setting.append(QString());
    setting[UpdateSwitch] = on ? "1" : "0";
    exSave(NameFileName(), updateSection, setting);
}

void BasePanel::cmdAutoCopy_Click()
{
    const QStringList setting = updateSetting();
    const QString chosen = AskPath(window, setting.size() > UpdateSwitch ? setting[UpdateFolder] : QString(),
                                   "クイロンが入っているサーバーのパス名を指定してください。", "クイロンの自動更新");
    if (chosen.isEmpty())
        return;
    const QString folder = AddSlash(chosen);
    if (!File::exists(folder + App::name) && !File::exists(folder + App::name + ".exe"))
        return;
    exSave(NameFileName(), updateSection, {folder, "1"});
    chkAutoCopy.setValue(true);
    if (!File::exists(folder + "renew.exe") && !File::exists(folders.ProgPath + "renew.exe"))
        msgBox("更新を行う「renew.exe」がないため、自動更新は行われません。", Msg::Exclamation, "クイロンの自動更新");
}
