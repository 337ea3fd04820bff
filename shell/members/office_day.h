// Locks last for a day, so all stations must live in the same one, whatever their own clocks and time zones say: that
// of the data server's clock, in Japan.
#pragma once

#include <optional>
#include <QDate>

namespace basBrisk {

QDate officeDay();

// So many milliseconds the server's clock is ahead of our own, by the time that it gives to a new file.
std::optional<qint64> readServerClock();
void followServerClock(std::optional<qint64> ahead = readServerClock()); // Until then our own clock counts.

}
