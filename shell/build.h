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

void UnloadForms();                         // at close-down: lists, opening and closing screen, search, status, preview
bool VersionCheck(int version, const QString &title);

inline int ChergeReady() { return -1; }     // asks for the sign-in
int ChergeEntry(int mode);                  // register of signed-in members: 1 sign in, -1 out, 0 refresh, 2 count
void ChergeSave();
int ChergeReload();

}
