#pragma once

#include <QString>

namespace basQuillon {

// Shows the page in the program's web window or, where there is none, in the system's browser.
void ShowWeb(const QString &address);

}
