// The days without the office's server. Its name stays its own, and whoever goes on in a folder of this computer is led
// back, with what he has written.
#pragma once

#include "shell/core/document_kind.h"
#include "shell/core/hook.h"

#include <QDateTime>
#include <QSet>
#include <QString>

namespace basBrisk {

bool hasList(const QString &dataFolder);
QString officeServer(); // also while it is away. Nothing: this station knows none.
bool isAtOffice();      // The data folder is that server, or this station knows none.

// Where a share is missing, a folder that is made in its place looks like the server, and vanishes below it later. The
// user has been told so, or asked, when it answers false.
bool mayMakeDataIn(const QString &folder);
extern const QString shareAdvice;
// Earlier versions have made such folders. One may be the data folder now, or may become it when the share drops.
bool isStandIn(const QString &dataFolder);
void leaveStandIn();

void beginLoneWork(); // Call it when the data folder was chosen because the server is away.
bool endLoneWork();   // Call it when somebody has signed in, perhaps in another folder. False: not all could be kept.
bool isServerBack();  // It is there, and this station still works alone.

bool lacksOfficePrices();                      // They lie on the server, and those here may be of another year.
QDateTime dateOfPrices(const QString &folder); // when one of them was last changed; none where there are none

// What the folder held when the server went away are old copies, and so is what has come back from a backup since: they
// are only looked at, and never go to the office.
struct OldCopies {
    int firstNewNumber = 0; // New documents have this number or a higher one. It is 0 when there are no copies.
    QSet<int> restored;     // They may have any number.
    bool has(int number) const { return number < firstNewNumber || restored.contains(number); }
};
OldCopies oldCopies(const QString &dataFolder, DocumentKind, int book);
void noteOldCopy(const QString &title); // "MI7" has come back. It notes nothing while the server is there.
extern const QString copyAdvice;

// All new documents of the folder wait on this computer for the office's lists. An earlier version knows only since
// when they are new. False: they could not all be kept.
inline Hook<bool(const QString &folder, const QDateTime &since)> KeepForOffice;
inline Hook<void()> TellOfLeftWork; // to whoever has signed in

}
