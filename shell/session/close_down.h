// The end of the program, and of all its documents. Each window says when it closes: see closing.h.
#pragma once

#include "shell/core/result.h"

#include <QString>

namespace basQuillon {

// Asks, and then closes all but the main menu and the settings. It fails only when the user declines: a window that
// refuses to close stays unnoticed.
Result CloseAllLedgers(const QString &title);

// Both answer false as soon as a window stays open.
bool CloseDocuments();
bool CloseListWindows(); // after the documents also lists, ledgers and the price list

// For somebody else than the member who has opened the windows: only he could answer their questions, so they ask none.
bool closeUnasked(bool (*close)());

// Saves the settings and unloads everything. Then the program ends.
void CloseDown();

// These two ask nothing, since nobody may be there to answer.
bool saveOpenWork();  // False: something could not be saved.
void endWithSystem(); // It gives the locks back and ends the program. There is no closing screen, backup or update.

}

namespace basBrisk {

// Unloads the lists and the helper windows that are still there.
void UnloadForms();

}
