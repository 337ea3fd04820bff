// What start and sign-in load beside the settings: the own company's details and the units.
#pragma once

#include "shell/core/books.h"

#include <QStringList>

namespace basQuillon {

void NameLoad(int book = books.CurBook);
void UnitLoad();
QStringList builtInUnits(); // They have the form of UnitTable.

}
