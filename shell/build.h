// The one place that decides which windows exist. program/ fills it in; a window that is not there is null,
// and its caller skips the feature.
#pragma once

#include "platform/form.h"

#include <functional>
#include <memory>

namespace basBrisk {

using Factory = std::function<std::shared_ptr<Form>()>;
extern Factory NewPriceList, NewUnitReg, NewWeb, NewZipForm, NewCalendar, NewSettings, NewPreview, NewDicReg;
extern std::function<std::shared_ptr<Form>(int kind)> NewPickForm;             // the lists: 0 estimates, 1 bills
extern std::function<QString(Form &owner, const QString &folder, const QString &label, const QString &caption)> PickFolder; // "": cancelled
extern std::function<void()> AskDataDisk;                   // the first start's question for a data folder

struct SettingsWindow {                     // what the others ask of it: as<SettingsWindow>(form)
    virtual ~SettingsWindow() = default;
    virtual void Form_Set() = 0;            // it was shown again
    virtual void DataDisp() = 0;            // another member signed in
};

void UnloadForms();                         // at close-down: lists, opening and closing screen, search, status, preview
bool VersionCheck(int version, const QString &title);

inline int ChergeReady() { return -1; }     // asks for the sign-in
inline int CommandGuard([[maybe_unused]] int messageIcon) { return 0; }     // not 0: the command is not available
inline void DiskOkHook() {}
inline void TeleConnectSet() {}

// The register of signed-in members: 1 signs ChergeNum in, -1 out, 0 refreshes; 1 with a member only asks; 2 counts.
// Answers 1 + 2: another station is signed in under that member, an older version of the program is at work.
int ChergeEntry(int mode = 0, int member = 0);
bool ChergeSave();                          // members, rights and time-out, merged with what other stations changed
int ChergeReload();
inline void ProtectSave() { ChergeSave(); }
inline void ProtectLoad() { ChergeReload(); }

}
