// Quantities and prices may be written with names: "幅*高さ". They get their values from a table.
#pragma once

#include "platform/values/value.h"

#include <optional>
#include <QList>
#include <QStringList>

class clsEstimate;

namespace basEstimate {

using Variables = QList<std::pair<QString, QString>>; // name, value

void getVar(const QString &cell, QStringList &names);
QStringList VarList(clsEstimate &); // all names of the document, in order
// The cell's number with the names replaced; nothing when it has none. NET is the sum of the lines above.
std::optional<Money> accReplace(const Value &cell, const Variables &, std::optional<Money> net = {});
int applyVariables(clsEstimate &, const Variables &); // result of the recalculation that follows

}
