// For other editions, which have a table of variables: quantities and prices may be written with names, "幅*高さ", and
// get their values from it.
#pragma once

#include "platform/values/value.h"

#include <optional>
#include <QList>
#include <QStringList>

class clsEstimate;
struct Company;

namespace basEstimate {

using Variables = QList<std::pair<QString, QString>>; // name, value

void getVar(const QString &cell, QStringList &names);
QStringList VarList(clsEstimate &); // all names of the document, in order
// The cell's number with the names replaced; nothing when it has none. NET is the sum of the lines above.
std::optional<Money> accReplace(const Company &, const Value &cell, const Variables &, std::optional<Money> net = {});
int applyVariables(const Company &, clsEstimate &, const Variables &); // result of the recalculation that follows

}
