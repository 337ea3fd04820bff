// The name and the three lines of address that papers and letters have. A company that was given none can go out under
// those of the first one: the user is asked before it prints, and what he has agreed to holds for the day.
#pragma once

#include <QStringList>

namespace basQuillon {

QStringList sender();
void settleSender(const QString &title);

}
