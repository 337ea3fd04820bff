// "error.dt" in the program folder: one line for each error, while that log is switched on.
#pragma once

#include <QString>

namespace basQuillon {

void ErrorSave(const QString &object, const QString &procedure, int number, int line, const QString &message);

}
