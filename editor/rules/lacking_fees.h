// In a sheet with parts the rate of a percentage is that of all, but each part has the price that it is taken of. A fee
// that was entered in one part only is missing in the others, and their paper doesn't show it.
#pragma once

#include <QString>
#include <vector>

class clsEstData;

QString lackingFees(const std::vector<clsEstData *> &); // Names them and their parts.
