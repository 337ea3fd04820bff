// For whoever looks for a fault, here or in other editions: traces that do nothing unless the program was started with
// "DEBUG".
#pragma once

#include <QString>

namespace basQuillon {

void DebugMessage(const QString &text);
void DebugLog(const QString &line); // It goes to "QuilErr.log" in the program folder.
void BugPrint(const QString &line); // It goes to "BugPrint.log", even before the program folder is known.

}
