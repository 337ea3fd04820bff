// The end of the program, and of all its documents. Each window says when it closes: see closing.h.
#pragma once

#include "shell/core/result.h"

#include <QString>

namespace basQuillon {

// Asks, and then closes all but the main menu and the settings. It fails only when the user declines: a window that
// refuses to close stays unnoticed.
Result CloseAllLedgers(const QString &title);

// Closes documents, lists, ledgers and the price list, and answers false as soon as one of them stays open.
bool CloseListWindows();

// Saves the settings and unloads everything. Then the program ends.
void CloseDown();

// The system is going down. Any window may ask something as it closes, and nobody may be there to answer: so all are
// saved before the first one goes.
void saveOpenWork();
void endWithSystem(); // It gives the locks back. There is no closing screen, backup or update.

}

namespace basBrisk {

// Unloads the lists and the helper windows that are still there.
void UnloadForms();

}
