// From a postal code to its address and back, by the text files that an office puts into the program folder.
#pragma once

#include <QStringList>

namespace basQuillon {

// Searches by code when `find` begins with two digits, else by address, and lets the user confirm the hit.
// Answers the address, or "" when none was chosen; `find` becomes the code.
QString ZipSearch(QString &find);

// The same in one file of seven-digit codes. Answers the chosen line, "100-0001  address", or "".
QString ZipList(const QString &find, const QString &file);

enum class AddressMatch { One = 1, Several, ByHouseNumber, NoAddress, None };

// Adds a line for each record that may be meant. `code` is that of a single match, with its hyphen.
AddressMatch Convert(QStringList &pickList, const QString &address, QString &code, const QString &file);

// What follows the prefecture; nothing when the address does not begin with one.
QStringView SplitPref(QStringView address);

}
