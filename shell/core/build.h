// The one place that decides which windows exist. program/ fills it in; a window that is not there is null,
// and its caller skips the feature.
#pragma once

#include "platform/forms/form.h"

#include <array>
#include <functional>
#include <memory>

namespace basBrisk {

using Factory = std::function<std::shared_ptr<Form>()>;
extern Factory NewPriceList, NewUnitReg, NewWeb, NewZipForm, NewCalendar, NewSettings, NewPreview;
extern std::function<std::shared_ptr<Form>(int kind)> NewPickForm; // the lists: 0 estimates, 1 bills
extern std::function<QString(Form &owner, const QString &folder, const QString &label, const QString &caption)>
    PickFolder;                           // "": cancelled
extern std::function<void()> AskDataDisk; // the first start's question for a data folder

struct SettingsWindow { // what the others ask of it: as<SettingsWindow>(form)
    virtual ~SettingsWindow() = default;
    virtual void Form_Set() = 0; // it was shown again
    virtual void DataDisp() = 0; // another member signed in
};

enum List { Estimates, Bills, Objects, Sites, Customers, Urges }; // ledgers come after the lists

struct ListWindow { // what the main menu asks of lists and ledgers
    virtual ~ListWindow() = default;
    int wk = 0, BS = 0;           // kind and book
    int fileNum = 0, fileEnd = 0; // current and last document
    int MergeFlag = 0;            // -1 while documents are being merged
    bool unUse = true;            // must be set up before it is shown
    Form *father = nullptr;
    virtual void Form_Set() = 0;
    virtual void Form_Resize() = 0;
    virtual QString getDiskName(int /*kind*/) { return {}; }
    virtual void putDiskName(int /*kind*/, const QString &) {}
    virtual void forgetWindows() {} // that were opened from another ledger
    virtual void shown() {}         // by the menu: puts the focus where the work begins
};
extern std::array<std::shared_ptr<Form>, 6> PickForms;
extern std::array<bool, 6> offered; // which of them the program has

struct WebWindow {
    virtual ~WebWindow() = default;
    virtual void setURL(const QString &) = 0;
};

void UnloadForms(); // at close-down: lists, opening and closing screen, search, status, preview
bool VersionCheck(int version, const QString &title);

// Hooks, for editions of the program that differ here.
inline int ChergeReady()
{
    return -1;
} // 0: nobody is asked who he is
inline int CommandGuard([[maybe_unused]] int messageIcon)
{
    return 0;
} // not 0: the command is not available
inline void DiskOkHook() {}
inline void TeleConnectSet() {}

// The register of signed-in members: 1 signs ChergeNum in, -1 out, 0 refreshes; 1 with a member only asks; 2 counts.
// Answers 1 + 2: another station is signed in under that member, an older version of the program is at work.
int ChergeEntry(int mode = 0, int member = 0);
bool ChergeSave(); // members, rights and time-out, merged with what other stations changed
int ChergeReload();
inline void ProtectSave()
{
    ChergeSave();
}
inline void ProtectLoad()
{
    ChergeReload();
}

}

namespace basQuillon {

void ShowWeb(const QString &address); // in the program's web window; where there is none, in the system's browser

}
